/*
 * Evaluates text conditions against the player's variables. Check() cuts the text into words, and
 * Evaluation puts them in postfix order with a stack of operators, then computes them with a stack
 * of values. A word is looked up as a variable first and read as a literal otherwise. Each step
 * overwrites `error`, so the last one decides the returned code, while `hasWrongTypes` collects
 * mismatches from all comparisons for the log.
 */
#include "app/conditions/ConditionsChecker.h"

#include "base/Numbers.h"
#include "base/Text.h"
#include "engine/app/Log.h"
#include "sdk/values/Version.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <map>
#include <optional>
#include <tuple>

namespace Dodi {

using Error = ExpressionProcessorErrorCode;

namespace {

enum class Operation { Bracket, Or, And, Not, More, MoreEqual, Equal, NotEqual, LessEqual, Less, Divide, Remainder };

// An operator with a higher priority is applied first. The brackets have the lowest ones, so that
// ")" at 1 releases everything back to "(" at 0, but not the bracket itself.
struct Operator {
    std::string_view text;
    Operation operation;
    int priority;
};
// Comparisons share a priority with "/" and "%" and are applied from left to right. "Level % 5 ==
// 0" is therefore (Level % 5) == 0, while "0 == Level % 5" is (0 == Level) % 5. "not" comes after
// them: "not A > 3" is not (A > 3).
constexpr Operator Operators[] = {
    {"(", Operation::Bracket, 0},    {")", Operation::Bracket, 1}, {"or", Operation::Or, 2},
    {"and", Operation::And, 3},      {"not", Operation::Not, 4},   {">", Operation::More, 5},
    {">=", Operation::MoreEqual, 5}, {"==", Operation::Equal, 5},  {"!=", Operation::NotEqual, 5},
    {"<=", Operation::LessEqual, 5}, {"<", Operation::Less, 5},    {"/", Operation::Divide, 5},
    {"%", Operation::Remainder, 5},
};

// The case of letters matters: "AND" is no operator and is treated as a value.
const Operator* FindOperator(std::string_view text) {
    const auto* found = std::ranges::find(Operators, text, &Operator::text);
    return found == std::end(Operators) ? nullptr : found;
}

// Takes only ten characters with dots in the third and sixth place, such as 31.12.2026. A shorter
// text such as 1.2.2026 is left for ToLiteral() to try as a version.
std::optional<Base::DateTime> ToDate(const std::string& text) {
    const auto parts = Modules::General::ParseVersion(text);
    if (!parts || parts->size() != 3 || text.size() != 10 || text[2] != '.' || text[5] != '.') return {};
    const auto [day, month, year] = std::tuple((*parts)[0], (*parts)[1], (*parts)[2]);
    // The day is checked against the start of the next month. For 31.04.2026, 1 April plus 30 days
    // is 1 May, which isn't before 1 May, so there is no such date. The range checks come first
    // and keep a month such as 13 away from DateTime.
    const bool isDate = year > 0 && month >= 1 && month <= 12 && day >= 1 && day <= 31 &&
                        Base::DateTime(year, month, 1).AddMonths(1) >
                            Base::DateTime(year, month, 1) + Base::TimeSpan::FromDays(day - 1);
    return isDate ? std::optional(Base::DateTime(year, month, day)) : std::nullopt;
}

// The order decides between readings. "20" is an integer and "1.5" a number, not a version. Dates
// are tried before versions because each text that ToDate() accepts is also a version.
ConditionValue ToLiteral(const std::string& text) {
    if (const auto integer = Base::ParseNumber<std::int32_t>(text)) return *integer;
    if (const auto number = Base::ParseNumber<float>(text)) return *number;
    const std::string word = Base::Lower(text);
    if (word == "true" || word == "false") return word == "true";
    if (const auto date = ToDate(text)) return *date;
    if (auto version = Modules::General::ParseVersion(text)) return VersionNumbers{*std::move(version)};
    return text;
}

// Gives nothing for true and false, so they never count as 1 and 0. Integers above 16777216 may be
// rounded: 16777217 becomes 16777216.
std::optional<float> ToFloat(const ConditionValue& value) {
    if (const auto* integer = std::get_if<std::int32_t>(&value)) return static_cast<float>(*integer);
    if (const auto* number = std::get_if<float>(&value)) return *number;
    return {};
}

bool IsClose(float a, float b) {
    return a == b || Base::NearlyEqual(a, b); // also when both are infinite
}

/// Evaluates one condition. Only an error in the outermost operation makes the result an error. Inside of it, values
/// that can't be compared make a comparison false, but "!=" true. A calculation with anything but numbers gives
/// the lowest number.
class Evaluation {
public:
    Evaluation(const ConditionVariables& variables, const ConditionData& data) : variables(variables), data(data) {}

    // The ordered words and the keys of `values` point into `words`, which has to stay alive as
    // long as this object is used.
    ConditionsChecker::Result Run(const std::vector<std::string>& words) {
        std::vector<ConditionValue> results;
        for (const std::string_view word : InPostfixOrder(words)) {
            const Operator* found = FindOperator(word);
            if (!found) {
                results.push_back(ValueOf(word));
                continue;
            }
            const bool isUnary = found->operation == Operation::Not;
            // A bracket that is left has no partner, and too few values mean a missing operand, as
            // in "Level >".
            if (found->operation == Operation::Bracket || results.size() < (isUnary ? 1 : 2))
                return {Error::InternalError};
            const ConditionValue right = std::move(results.back());
            // "not" keeps its operand's place for the result. `true` serves as its left operand,
            // because Combine() would take an empty one for a missing value.
            if (!isUnary) results.pop_back();
            results.back() = Combine(found->operation, isUnary ? true : results.back(), right);
        }
        // There is no value for an empty condition, and more than one if an operator is missing,
        // as in "Level 5".
        if (results.size() != 1) return {Error::InternalError};
        // In "Typo > 5 or true" the comparison fails, but "or" then sets the error back to Ok and
        // the result is true.
        if (error != Error::Ok) return {error};
        const bool* value = std::get_if<bool>(&results.front());
        return value ? ConditionsChecker::Result{Error::Ok, *value} : ConditionsChecker::Result{Error::InternalError};
    }

    /// True if values of different types were compared, for example because the name of a variable is misspelled.
    bool HasWrongTypes() const { return hasWrongTypes; }

private:
    /// Returns the words with each operator behind its operands. Brackets remain only where they don't match.
    static std::vector<std::string_view> InPostfixOrder(const std::vector<std::string>& words) {
        std::vector<std::string_view> ordered;
        std::vector<const Operator*> operators;
        // Operators of equal priority are released too, which keeps them in the written order: "10
        // / 5 / 2" becomes "10 5 / 2 /", which is 1.
        const auto popDownTo = [&](int priority) {
            for (; !operators.empty() && operators.back()->priority >= priority; operators.pop_back())
                ordered.push_back(operators.back()->text);
        };
        for (const std::string_view word : words) {
            const Operator* found = FindOperator(word);
            if (!found) {
                ordered.push_back(word);
                continue;
            }
            // "(" releases nothing, since the operators before it still wait for the value in the
            // brackets.
            if (word != "(") popDownTo(found->priority);
            // If an operator is left here, it is "(". Otherwise ")" has no partner and is pushed
            // itself, so that it reaches the output and Run() rejects it.
            if (word == ")" && !operators.empty())
                operators.pop_back(); // the opening bracket
            else
                operators.push_back(found);
        }
        // Priority 0 also releases a "(" that was never closed.
        popDownTo(0);
        return ordered;
    }

    ConditionValue ValueOf(std::string_view word) {
        error = Error::Ok;
        const auto variable = variables.find(word);
        if (variable == variables.end()) return ToLiteral(std::string(word));
        // A variable without a value stays empty here, so its second use in the condition doesn't
        // call it again and reports UnknownVariable too.
        const auto [entry, isNew] = values.try_emplace(word);
        ConditionValue& value = entry->second;
        if (isNew)
            Engine::Guarded("the condition's variable", variable->first, [&] { value = variable->second(data); });
        // Drops the time of day, so that 31.12.2026 15:30 equals the literal 31.12.2026.
        if (auto* date = std::get_if<Base::DateTime>(&value)) *date = date->Date();
        if (std::holds_alternative<std::monostate>(value)) error = Error::UnknownVariable;
        return value;
    }

    ConditionValue Combine(Operation operation, const ConditionValue& left, const ConditionValue& right) {
        const bool isMissing = left.index() == 0 || right.index() == 0;
        error = isMissing ? Error::InternalError : Error::Ok;
        if (operation == Operation::Divide || operation == Operation::Remainder) {
            const auto a = ToFloat(left), b = ToFloat(right);
            if (!a || !b) return std::numeric_limits<float>::lowest();
            // Integers are divided as floats too: 7 / 2 is 3.5. Division by zero gives infinity or
            // not a number, and a remainder has the sign of the left operand: -7 % 5 is -2.
            return operation == Operation::Divide ? *a / *b : std::fmod(*a, *b);
        }
        const auto result = isMissing ? std::nullopt : Compare(operation, left, right);
        // Also replaces the InternalError set above, so that one remains only for calculations
        // with a missing value.
        if (!result) error = Error::WrongOperandsType;
        hasWrongTypes |= !result && !isMissing;
        return result.value_or(operation == Operation::NotEqual && !isMissing);
    }

    /// Returns nullopt if these two values can't be compared this way.
    static std::optional<bool> Compare(Operation operation, const ConditionValue& left, const ConditionValue& right) {
        const bool *a = std::get_if<bool>(&left), *b = std::get_if<bool>(&right);
        switch (operation) {
        case Operation::Or: return a && b ? std::optional(*a || *b) : std::nullopt;
        case Operation::And: return a && b ? std::optional(*a && *b) : std::nullopt;
        case Operation::Not: return b ? std::optional(!*b) : std::nullopt;
        case Operation::Equal: return AreEqual(left, right);
        case Operation::NotEqual: {
            const auto areEqual = AreEqual(left, right);
            return areEqual ? std::optional(!*areEqual) : std::nullopt;
        }
        default: break;
        }
        // If one side is not a number, the order is unordered and all four comparisons below are
        // false.
        const auto order = Order(left, right);
        if (!order) return {};
        switch (operation) {
        case Operation::More: return *order > 0;
        case Operation::MoreEqual: return *order >= 0;
        case Operation::LessEqual: return *order <= 0;
        default: return *order < 0;
        }
    }

    // The tolerance applies only if a float takes part. Two integers are compared exactly, even
    // where they would be equal as floats.
    static std::optional<bool> AreEqual(const ConditionValue& left, const ConditionValue& right) {
        const bool hasReal = std::holds_alternative<float>(left) || std::holds_alternative<float>(right);
        if (const auto a = ToFloat(left), b = ToFloat(right); a && b && hasReal) return IsClose(*a, *b);
        return left.index() == right.index() ? std::optional(left == right) : std::nullopt;
    }

    // Versions are compared part by part as numbers, so 1.9.0 is below 1.10.0. Text and true or
    // false have no order, only equality.
    static std::optional<std::partial_ordering> Order(const ConditionValue& left, const ConditionValue& right) {
        if (left.index() != right.index()) {
            const auto a = ToFloat(left), b = ToFloat(right);
            return a && b ? std::optional(*a <=> *b) : std::nullopt;
        }
        const bool hasOrder = !std::holds_alternative<bool>(left) && !std::holds_alternative<std::string>(left);
        return hasOrder ? std::optional<std::partial_ordering>(left <=> right) : std::nullopt;
    }

    const ConditionVariables& variables;
    const ConditionData& data;
    std::map<std::string_view, ConditionValue> values; // each variable is evaluated once
    Error error = Error::Ok;                           // of the last operation, which is the outermost one in the end
    bool hasWrongTypes = false;
};

/// White space. Conditions that were copied from a page or a table have other kinds than a keyboard.
constexpr std::u32string_view WhiteSpace =
    U" \t\n\v\f\r\x85\xA0\x1680\x2000\x2001\x2002\x2003\x2004\x2005\x2006\x2007\x2008\x2009\x200A\x2028\x2029\x202F"
    U"\x205F\x3000";

} // namespace

// Brackets need no blanks around them, but other operators do: "A>3" is a single word.
auto ConditionsChecker::Check(std::string_view condition, const ConditionData& data) const -> Result {
    std::vector<std::string> words{""};
    for (std::string_view rest = condition; !rest.empty();) {
        const std::string_view before = rest;
        const char32_t codePoint = Base::TakeCodePoint(rest);
        // The bytes that TakeCodePoint() has removed from `rest`, so characters of several bytes
        // are copied unchanged.
        const std::string_view character = before.substr(0, before.size() - rest.size());
        if (WhiteSpace.find(codePoint) != WhiteSpace.npos)
            words.emplace_back();
        else if (codePoint == '(' || codePoint == ')')
            words.insert(words.end(), {std::string(character), ""});
        else
            words.back() += character;
    }
    // Repeated blanks and brackets leave empty words, which would otherwise count as values.
    std::erase(words, "");
    Evaluation evaluation(variables, data);
    const Result result = evaluation.Run(words);
    // Wrong types inside the condition change only what is logged; the caller still gets the
    // result with Ok.
    const Error fault = result.Code == Error::Ok && evaluation.HasWrongTypes() ? Error::WrongOperandsType : result.Code;
    if (fault != Error::Ok && faulty.emplace(condition).second)
        Engine::Log::Warning(Base::Format("Condition '{0}' - {1}", condition, fault));
    return result;
}

} // namespace Dodi
