#pragma once

#include "base/DateTime.h"
#include "base/EnumNames.h"

#include <functional>
#include <map>
#include <set>
#include <string>
#include <variant>
#include <vector>

namespace Dodi {

class ContextSingleOffer;

/// Version such as "1.10.0", as numbers.
struct VersionNumbers {
    std::vector<int> Parts;
    friend auto operator<=>(const VersionNumbers&, const VersionNumbers&) = default;
};

using ConditionValue =
    std::variant<std::monostate, std::int32_t, float, Base::DateTime, bool, std::string, VersionNumbers>;

/// Context of a condition, for variables that depend on it.
struct ConditionData {
    std::string triggerId;
    const ContextSingleOffer* offer = nullptr;
};

/// Returns the present value of a variable. Called for each condition that has it.
using ConditionVariable = std::function<ConditionValue(const ConditionData&)>;
using ConditionVariables = std::map<std::string, ConditionVariable, std::less<>>;

enum class ExpressionProcessorErrorCode {
    Ok = 0,
    CanNotParse = 100,
    UnknownVariable = 200,
    InternalError = 300,
    VariableAdaptersDictionaryIsNull = 301,
    WrongOperandsType = 302,
    ConditionNullOrEmpty = 303,
};
ENUM_NAMES(ExpressionProcessorErrorCode, Ok, CanNotParse, UnknownVariable, InternalError,
           VariableAdaptersDictionaryIsNull, WrongOperandsType, ConditionNullOrEmpty);

/// Evaluates conditions that decide which settings a player gets, such as "MaxPurchase > 0 and MainLevelNumber >= 20".
/// Words are separated by blanks. A word that is no variable is read as a number, a date like 31.12.2026, a version,
/// true or false, or else as text. Each condition with a part that can't be evaluated is logged once.
class ConditionsChecker {
public:
    explicit ConditionsChecker(const ConditionVariables& variables) : variables(variables) {}

    struct Result {
        ExpressionProcessorErrorCode Code;
        bool IsTrue = false; // only without an error
    };
    Result Check(std::string_view condition, const ConditionData& data = {}) const;

private:
    const ConditionVariables& variables;
    mutable std::set<std::string, std::less<>> faulty;
};

} // namespace Dodi
