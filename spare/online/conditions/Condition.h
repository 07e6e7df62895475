#pragma once

#include "base/EnumNames.h"
#include "spare/online/conditions/Formula.h"

namespace ZephOnline {

enum class TypeOfCondition { Unknown, Formula, String, Int, Float, Bool };
enum class ConditionOperation { Below, BelowOrEquals, Equals, AboveOrEquals, Above, Formula, Contains, NotEquals };

/// For the server of configs. A condition as they hold it: a formula, or something known of the player compared with a
/// value.
struct ConditionDescription {
    TypeOfCondition conditionType = TypeOfCondition::Unknown;
    std::string parameter; // the name of what is compared, or the formula
    ConditionOperation operation = ConditionOperation::Below;
    std::string Value;

    void Describe(Base::Fields& f) { FIELDS(f, conditionType, parameter, operation, Value); }
};

/// One that is ready to be asked.
class Condition {
public:
    /// What its author may have overlooked is added to the warnings.
    static Base::Result<Condition> FromDescription(ConditionDescription description,
                                                   std::vector<std::string>* warnings = nullptr);

    /// What is not known of the player holds for nobody, nor does a condition of an unknown type.
    bool Evaluate(const ConditionInput& input) const;

private:
    ConditionDescription description;
    Formula formula;
};

/// Whether all are true.
bool Evaluate(const std::vector<Condition>& conditions, const ConditionInput& input);

} // namespace ZephOnline
