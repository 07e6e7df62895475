/*
 * Tests single conditions against the values of a player. FromDescription makes a Condition from
 * its stored description and parses the text of a formula there, so that syntax errors appear
 * before the first evaluation. Evaluate then either runs the parsed formula or looks up one value
 * by name and hands it to Compare, in the type that the condition names.
 */
#include "spare/online/conditions/Condition.h"

#include "base/Text.h"

#include <algorithm>

namespace ZephOnline {

namespace {

template <class T>
bool Compare(const T& item, ConditionOperation operation, const T& value) {
    switch (operation) {
    case ConditionOperation::Below: return item < value;
    case ConditionOperation::BelowOrEquals: return item <= value;
    case ConditionOperation::Equals: return item == value;
    case ConditionOperation::AboveOrEquals: return item >= value;
    case ConditionOperation::Above: return item > value;
    case ConditionOperation::NotEquals: return item != value;
    case ConditionOperation::Contains:
        // Texts are searched case-sensitively, and an empty value is found in every text. Numbers
        // and booleans have no find, so this must stay `if constexpr`.
        if constexpr (std::is_same_v<T, std::string>) return item.find(value) != value.npos;
        return false;
    case ConditionOperation::Formula: return false;
    }
    return false;
}

} // namespace

Base::Result<Condition> Condition::FromDescription(ConditionDescription description,
                                                   std::vector<std::string>* warnings) {
    Condition condition;
    condition.description = std::move(description);
    if (condition.description.conditionType == TypeOfCondition::Formula) {
        auto formula = Formula::Parse(condition.description.parameter, warnings);
        if (!formula) return formula.GetError();
        condition.formula = *std::move(formula);
    }
    return condition;
}

bool Condition::Evaluate(const ConditionInput& input) const {
    if (description.conditionType == TypeOfCondition::Formula) return formula.IsTrue(input);
    const DataItem* item = input.Get(description.parameter);
    if (!item) return false;
    // Wrapped as an item so that both sides go through the same conversions, such as AsInt.
    const DataItem value{"", "", description.Value};
    switch (description.conditionType) {
    case TypeOfCondition::String: return Compare(item->Value, description.operation, value.Value);
    case TypeOfCondition::Int: return Compare(item->AsInt(), description.operation, value.AsInt());
    case TypeOfCondition::Float: return Compare(item->AsFloat(), description.operation, value.AsFloat());
    case TypeOfCondition::Bool: return Compare(item->AsBool(), description.operation, value.AsBool());
    default: return false;
    }
}

bool Evaluate(const std::vector<Condition>& conditions, const ConditionInput& input) {
    // An empty list gives true, so a config without conditions fits everyone.
    return std::ranges::all_of(conditions, [&](auto& condition) { return condition.Evaluate(input); });
}

} // namespace ZephOnline
