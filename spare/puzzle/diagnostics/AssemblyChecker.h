#pragma once

#include <string>
#include <vector>

namespace Puzzle {

/// For whoever keeps the libraries in order.
class AssemblyChecker {
public:
    /// Types of a library of this build that lie in none of the namespaces. Each pattern is a regular expression for a
    /// part of a namespace's name: "Puzzle$", "Puzzle::AbstractData$"; types outside all namespaces have an empty one.
    /// Only those with virtual functions are known by their names. What belongs to the compiler is left out.
    static std::vector<std::string> CheckNamespaces(const std::string& library,
                                                    const std::vector<std::string>& namespacePatterns);
};

} // namespace Puzzle
