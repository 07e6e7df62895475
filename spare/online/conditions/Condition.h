#pragma once

#include "base/EnumNames.h"
#include "spare/online/conditions/Formula.h"

namespace ZephOnline {

enum class TypeOfCondition { Unknown, Formula, String, Int, Float, Bool };
enum class ConditionOperation { Below, BelowOrEquals, Equals, AboveOrEquals, Above, Formula, Contains, NotEquals };

/// Condition as the server stores it with remote configs: a formula, or a value of the player that is compared with
/// another value.
struct ConditionDescription {
    TypeOfCondition conditionType = TypeOfCondition::Unknown;
    std::string parameter; // name of the player's value, or the formula
    ConditionOperation operation = ConditionOperation::Below;
    std::string Value;

    void Describe(Base::Fields& f) { FIELDS(f, conditionType, parameter, operation, Value); }
};

/// Condition that is ready for evaluation.
class Condition {
public:
    /// Adds possible mistakes of the condition's author to `warnings`.
    static Base::Result<Condition> FromDescription(ConditionDescription description,
                                                   std::vector<std::string>* warnings = nullptr);

    /// Returns false if the player has no such value, or if the type of the condition is unknown. In formulas, missing
    /// values count as 0.
    bool Evaluate(const ConditionInput& input) const;

private:
    ConditionDescription description;
    Formula formula;
};

/// Returns whether all conditions are true.
bool Evaluate(const std::vector<Condition>& conditions, const ConditionInput& input);

} // namespace ZephOnline
