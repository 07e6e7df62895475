/*
 * Checks how a player's data becomes named values and how formulas and simple conditions are
 * judged against them. `Player` describes its fields to a ConditionInput, and `Known` supplies
 * this input to the tests. Formulas are parsed first and evaluated later, so errors in the text
 * come from Parse, while evaluation only tells true from false.
 */
#include "spare/online/conditions/Condition.h"

#include "engine/content/JsonFields.h"

#include <gtest/gtest.h>

using namespace ZephOnline;

namespace {

struct Player {
    int level = 5;
    // Larger than a 32-bit integer can hold, so the formulas on coins show that no digits are
    // lost.
    std::int64_t coins = 3'000'000'000;
    float skill = -2.5f;
    bool hasPurchases = true;
    // A formula below finds this name equal to 'a,b', so a comma and a dot count as the same
    // there.
    std::string Name = "a.b", empty;
    Base::DateTime created = Base::DateTime(2024, 5, 31, 12);
    // A double is not among the accepted types: AddData() leaves it out and Get() returns null for
    // it.
    double unsupported = 1;
    void Describe(Base::Fields& f) {
        f("level", level)("coins", coins)("skill", skill)("hasPurchases", hasPurchases)("Name", Name)("empty", empty);
        f("created", created)("unsupported", unsupported);
    }
};

ConditionInput Known() {
    ConditionInput input;
    input.AddData(Player());
    return input;
}

} // namespace

TEST(ConditionInputTest, CanBeSentAsText) {
    ConditionInput input;
    input.AddItem("AppVersion", std::string("1.0"));
    // Names are stored in lower case, so this item replaces the one before, including its type.
    input.AddItem("APPVERSION", 2.5f);
    EXPECT_EQ(Engine::ToJson(input).ToText(),
              R"({"data":{"items":{"appversion":{"Name":"appversion","Type":"System.Single","Value":"2.5"}}}})");
    EXPECT_EQ(Known().Get("unsupported"), nullptr);
    EXPECT_EQ(Known().Get("HasPurchases")->Value, "true");
    EXPECT_EQ(Known().Get("created")->AsDateTime(), Player().created);
}

TEST(FormulaTest, EvaluatesExpressions) {
    // Powers group from the left, so 2 ^ 3 ^ 2 is 8 ^ 2 = 64. The types of the operands matter: 7
    // / 2 is 3, and skill * 2 cuts -2.5 to -2 and gives -4, while skill * 2.0 gives -5. Dividing
    // by zero yields 0, and a remainder by zero the left number. round() takes the even neighbour
    // of a half. An unknown name counts as 0, and a variable hides a player's value of the same
    // name.
    const char* const trueFormulas[] = {
        "return level == 5;",
        "return LEVEL >= 5;",
        "return missing == 0;",
        "return 10 - 4 - 3 == 3;",
        "return 2 ^ 3 ^ 2 == 64;",
        "return 2 + 3 * 2 == 8;",
        "return (2 + 3) * 2 == 10;",
        "int bonus = 3; return bonus + 2 == 5;",
        "INT level = 9; return level == 9;",
        "int a = 2.7; return a == 2;",
        "bool b = 5; return b;",
        "return 7 / 2 == 3;",
        "return 7 / 2.0 == 3.5;",
        "return 7 / 0 == 0;",
        "return 7 % 0 == 7;",
        "return 7 % -1 == 0;",
        "return round(2.5) == 2;",
        "return round(3.5) == 4;",
        "return floor(skill) == -3;",
        "return ceil(skill) == -2;",
        "return abs(skill) == 2.5;",
        "return abs(level - 9) == 4;",
        "return 'b' > 'a';",
        "return 'abc' + \"d\" == 'abcd';",
        "return true + false;",
        "return 1 == 1.0;",
        "return 2.5;",
        "return (-2.5) < 0;",
        "return x * -2 == 0;",
        "return hasPurchases & !missing;",
        "return (level > 1) && (level < 9);",
        "return not(level > 9);",
        "return name == 'a,b';",
        "return created > 2024Y5M31D;",
        "return created < 2024Y5M31D12h1s;",
        "return 2024Y2M - 2024Y == 2678400;",
        "return 2024Y + 60 == 2024Y1M1D0h1m;",
        "return x < 1.5f;",
        "return coins * 2 == 6000000000;",
        "return coins > 2999999999;",
        "return skill * 2 == -4;",
        "return skill * 2.0 == -5;",
        "int a = 1;;\n\treturn a > 0;",
        "return '(' == '(';",
    };
    // Dates are counted in seconds: February minus January is 31 * 86400 = 2678400. For flags, +
    // works as "or" and * as "and".
    for (const char* text : trueFormulas) {
        const auto formula = Formula::Parse(text);
        ASSERT_TRUE(formula) << text << ": " << formula.GetError().text;
        EXPECT_TRUE(formula->IsTrue(Known())) << text;
    }
    // As a result, a number is true only above zero: 2.5 was true in the list before, but 0.0 and
    // -2.5 are false here. An empty text is false too, and 1 does not equal true.
    for (const char* text : {"return level > 5;", "return true * false;", "return 1 == true;", "return 0.0;",
                             "return (-2.5);", "return a > 1 & b < 2 == 0;", "return empty;", "return !level;"})
        EXPECT_FALSE(Formula::Parse(text)->IsTrue(Known())) << text;
}

TEST(FormulaTest, ReportsErrors) {
    // The closing semicolon is required. An empty statement as in ";;" is accepted, but one that
    // holds a space is an error. A minus may follow an operator, as in x * -2, or an opening
    // bracket, but may not begin the expression.
    const struct {
        const char *text, *error;
    } cases[] = {
        {"", "Not found expression"},
        {"return level > 5", "Not found expression"},
        {"int a = 1; ; return a > 0;", "Can not parse line: ''"},
        {"long a = 1; return a;", "Can not parse Type: long"},
        {"int a; return a;", "Can not extract result name for line: 'int a'"},
        {"return 'a;", "Odd quotes count"},
        {"return (a;", "Incorrect brackets count"},
        {"return )a(;", "Can not parse binary operation ''"},
        {"return a);", "Incorrect brackets count"},
        {"return my_level > 1;", "Unrecognized expression: _level>1"},
        {"return x = 1;", "Unrecognized expression: =1"},
        {"return -1 < x;", "Binary operations flow error"},
        {"return 'it''s' == x;", "Binary operations flow error"},
        {"return abs -1 > 0;", "Binary operations flow error"},
        {"return !!flag;", "Binary operations flow error"},
        {"return 1.2.3 > x;", "Can not parse '1.2.3' to numeric"},
        {"return !;", "Unary operation ! has 0 subparts"},
        {"return 1 +;", "Can not parse binary operation ''"},
        {"return x > 2024Y13M;", "There is no date '2024Y13M'"},
        {"return x > 99999999999Y;", "There is no date '99999999999Y'"},
    };
    for (auto& [text, error] : cases) {
        const auto formula = Formula::Parse(text);
        ASSERT_FALSE(formula) << text;
        EXPECT_EQ(formula.GetError().text, error) << text;
    }
    const auto parseInBrackets = [](std::size_t brackets) {
        return Formula::Parse("return " + std::string(brackets, '(') + "1" + std::string(brackets, ')') + ";");
    };
    // Nesting is accepted up to 256 levels and refused at 257, which bounds the depth of parsing.
    EXPECT_TRUE(parseInBrackets(256));
    EXPECT_FALSE(parseInBrackets(257));

    std::vector<std::string> warnings;
    // Statements after the result are reported as a warning, and the formula stays usable.
    EXPECT_TRUE(Formula::Parse("return 1; int b = 2;", &warnings));
    EXPECT_EQ(warnings, std::vector<std::string>{"Found lines after result line"});
}

TEST(ConditionTest, ComparesKnownValues) {
    using enum TypeOfCondition;
    using Is = ConditionOperation;
    // An unknown name makes a condition false even for NotEquals, unlike in a formula, where it
    // counts as 0. The text "abc" is no error for a number but ranks below 5. Contains works for
    // texts and not for numbers, and "TRUE" matches in any case.
    const struct {
        ConditionDescription description;
        bool isTrue;
    } cases[] = {
        {{Float, "skill", Is::Above, "-3"}, true},       {{Int, "level", Is::Equals, "5"}, true},
        {{Int, "level", Is::Above, "abc"}, true},        {{Bool, "hasPurchases", Is::Equals, "TRUE"}, true},
        {{String, "name", Is::Contains, "b"}, true},     {{String, "name", Is::Equals, "b"}, false},
        {{Int, "missing", Is::NotEquals, "5"}, false},   {{Int, "level", Is::Contains, "5"}, false},
        {{Unknown, "level", Is::Equals, "5"}, false},    {{Formula, "return level < 6;"}, true},
        {{Int, "level", Is::BelowOrEquals, "4"}, false}, {{Int, "level", Is::AboveOrEquals, "5"}, true},
    };
    std::vector<Condition> all;
    // An empty list is true, so a version or test without conditions excludes nobody.
    EXPECT_TRUE(Evaluate(all, Known()));
    for (auto& [description, isTrue] : cases) {
        all = {*Condition::FromDescription(description)};
        EXPECT_EQ(Evaluate(all, Known()), isTrue) << description.parameter << " " << description.Value;
    }
    // A formula that cannot be parsed gives no condition at all, not one that is false.
    EXPECT_FALSE(Condition::FromDescription({Formula, "return"}));
}
