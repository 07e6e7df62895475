/*
 * Collects findings as text in the order they are reported, so a check can go on after the first
 * one.
 */
#pragma once

#include <cstdint>
#include <exception>
#include <string>
#include <utility>
#include <vector>

namespace Puzzle {

/// Problems that a check of a level or a feature has found.
class ProblemList {
public:
    enum class ProblemType : std::uint8_t { Error, Exception };

    struct Problem {
        ProblemType Type;
        std::string Text;
    };

    ProblemList& Error(std::string text) { return Add(ProblemType::Error, std::move(text)); }
    // Keeps only a copy of the what() text, so the exception need not outlive this call.
    ProblemList& Exception(const std::exception& error) { return Add(ProblemType::Exception, error.what()); }

    bool HasProblems() const { return !problems.empty(); }
    const std::vector<Problem>& AllProblems() const { return problems; }

private:
    ProblemList& Add(ProblemType type, std::string text) {
        problems.push_back({type, std::move(text)});
        // Returning the list lets calls be chained.
        return *this;
    }

    std::vector<Problem> problems;
};

} // namespace Puzzle
