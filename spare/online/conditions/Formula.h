#pragma once

#include "base/Result.h"
#include "online/configs/ConditionInput.h"

#include <memory>
#include <vector>

namespace ZephOnline {

/// Condition for remote configs that designers write as a text: some typed variables, and an expression that decides.
///
///     int next = level + 1; return (next >= 10) & !hasPurchases;
///
/// The types are int, float, bool, string and datetime; dates are written 2025Y12M31D18h. The operators are, from the
/// highest precedence to the lowest: * / %, then ^, then + -, &, |, then > >= < <=, then == !=, so comparisons need
/// brackets. An expression can't begin with a minus: (-1) < level. Values of the player have no type until the
/// evaluation; a number beside them gives them one: level * 1.0.
class Formula {
public:
    /// Adds a warning if statements follow after the result.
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
    std::vector<Line> lines; // the last one is the result
};

} // namespace ZephOnline
