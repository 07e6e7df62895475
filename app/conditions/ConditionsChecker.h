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

/// The numbers of a version, as "1.10.0" has them.
struct VersionNumbers {
    std::vector<int> Parts;
    friend auto operator<=>(const VersionNumbers&, const VersionNumbers&) = default;
};

using ConditionValue =
    std::variant<std::monostate, std::int32_t, float, Base::DateTime, bool, std::string, VersionNumbers>;

/// For whom a condition is checked, where a variable needs to know.
struct ConditionData {
    std::string triggerId;
    const ContextSingleOffer* offer = nullptr;
};

/// Says how things stand with the player. It is asked each time.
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

/// Decides by which settings a player plays: "MaxPurchase > 0 and MainLevelNumber >= 20". Words stand apart from each
/// other; what is no variable is a number, a date like 31.12.2026, a version, true or false, or a text. The log names
/// each one that can't be worked out, once.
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
