/*
 * Evaluates conditions written as text, with variables whose values come from functions. The first
 * test compares the code and the truth of each result with a table. The second listens to the log
 * and checks that a faulty condition is reported once, however often it is checked.
 */
#include "app/conditions/ConditionsChecker.h"

#include "engine/app/Log.h"

#include <gtest/gtest.h>

using namespace Dodi;

TEST(ConditionsCheckerTest, EvaluatesConditionsForAPlayer) {
    // Trigger takes its value from the data given to Check. Nothing has no value and Faulty
    // throws, and both must lead to a result instead of an exception.
    const ConditionVariables variables{
        {"Level", [](auto&) { return ConditionValue(25); }},
        {"Payer", [](auto&) { return ConditionValue(true); }},
        {"Name", [](auto&) { return ConditionValue(std::string("Bob")); }},
        {"Trigger", [](const ConditionData& data) { return ConditionValue(data.triggerId); }},
        {"Nothing", [](auto&) { return ConditionValue(); }},
        {"Faulty", [](auto&) -> ConditionValue { throw std::runtime_error("nobody knows"); }},
    };
    const ConditionsChecker checker(variables);
    // A comparison that fails gives 302 if it stands alone, but counts as false beside "and" or
    // "or": "Level > 5 and Name > 5" has code 0. A word that is no variable is text, so "Gold ==
    // Gold" is true. Operators need spaces around them, brackets do not. Numbers divide with
    // fractions, 25 / 2 = 12.5, and versions compare part by part: 1.2.3 is below 1.10.0 because 2
    // < 10.
    struct {
        const char* condition;
        int code; // 0: valid; 200: unknown value; 300: can't be read; 302: the operands have different types
        bool isTrue;
    } const cases[] = {
        {"Level >= 20 and Payer", 0, true},
        {"Level > 30 or not Payer", 0, false},
        {"( Level > 30 ) or (Level < 26)", 0, true},
        {"(Level>30)", 300, false},
        {"not Level > 30 and not Name == Ann", 0, true},
        {"Level % 2 == 1", 0, true},
        {"1 == Level % 2", 300, false},
        {"Level / 2 == 12.5", 0, true},
        {"Level == 25.0", 0, true},
        {"Name == Bob", 0, true},
        {"Name == bob", 0, false},
        {"Name > 5", 302, false},
        {"Name != 5", 302, false},
        {"Level > 5 and Name > 5", 0, false},
        {"Level", 300, false},
        {"TRUE", 0, true},
        {"Level\u00A0>\u20095\n", 0, true},
        {"Gold == Gold", 0, true},
        {"01.02.2024 < 15.03.2024", 0, true},
        {"1.2.3 < 1.10.0", 0, true},
        {"1.2.3 < 1.10", 302, false},
        {"Trigger == shop", 0, true},
        {"Nothing", 200, false},
        {"Nothing == 1", 302, false},
        {"Faulty > 1 or Payer", 0, true},
        {"Faulty > 1", 302, false},
        {"Level >", 300, false},
        {"( Level > 5", 300, false},
        {"Level > 5 ) and Payer", 300, false},
        {"Level Payer", 300, false},
        {"not not Payer", 300, false},
        {"Level not > 30", 0, true},
        {"Level ) > ( 5", 300, false},
        {"  ", 300, false},
    };
    for (auto& test : cases) {
        const auto result = checker.Check(test.condition, {.triggerId = "shop"});
        EXPECT_EQ(static_cast<int>(result.Code), test.code) << test.condition;
        EXPECT_EQ(result.IsTrue, test.isTrue) << test.condition;
    }
    constexpr std::size_t brackets = 1'000'000; // more than a recursive parser could read
    EXPECT_TRUE(checker.Check(std::string(brackets, '(') + " Payer " + std::string(brackets, ')')).IsTrue);
}

TEST(ConditionsCheckerTest, InvalidConditionsAreLoggedOnce) {
    std::vector<std::string> log;
    const Base::Connection connection =
        Engine::Log::Written().Subscribe([&](Engine::LogKind, auto& text, auto&) { log.push_back(text); });
    const ConditionVariables variables{{"Coins", [](auto&) { return ConditionValue(5); }}};
    const ConditionsChecker checker(variables);
    // The second round must add nothing to the log: two entries are expected, not four.
    for (int time = 0; time < 2; ++time) {
        EXPECT_TRUE(checker.Check("Coins < 10").IsTrue);
        // Coinz is no variable, so this compares a text with a number.
        EXPECT_FALSE(checker.Check("Coinz < 10").IsTrue);
        // The left side, 5 < 10, makes the condition true, but the faulty right side must still be
        // logged.
        EXPECT_TRUE(checker.Check("Coins < 10 or Coinz > 90").IsTrue);
    }
    ASSERT_EQ(log.size(), 2u);
    EXPECT_NE(log[0].find("Coinz < 10"), std::string::npos);
    EXPECT_NE(log[1].find("Coinz > 90"), std::string::npos);
}
