#pragma once

#include "base/Result.h"
#include "online/configs/ConditionInput.h"

#include <memory>
#include <vector>

namespace ZephOnline {

/// For the server of configs. A condition as designers write it: a few typed values, and what decides.
///
///     int next = level + 1; return (next >= 10) & !hasPurchases;
///
/// The types are int, float, bool, string and datetime; dates are written 2025Y12M31D18h. From the tightest to the
/// loosest bind * / %, then ^, then + -, &, |, then > >= < <=, then == !=, so comparisons stand in brackets. Values
/// of the player have no type before they come; a number beside them gives them one: level * 1.0.
class Formula {
public:
    /// What stands behind the decision is worth a warning.
    static Base::Result<Formula> Parse(std::string_view text, std::vector<std::string>* warnings = nullptr);

    bool IsTrue(const ConditionInput& input) const;

    enum class Type { Unknown, Int, Float, String, Bool, DateTime };
    struct Node;

private:
    struct Line {
        std::string name;
        Type type;
        std::shared_ptr<const Node> expression;
    };
    std::vector<Line> lines; // the last one decides
};

} // namespace ZephOnline
