/*
 * Operates the window for editing rules as a user would, by pressing buttons found by name and
 * typing into text fields, and then looks at the `rules` object that the window was opened with.
 * Nested records open as pages of their own, so the position of a text field has a meaning only on
 * the page shown at that moment. One test needs no input and compares the form with the fields of
 * the rules.
 */
#include "match3/tools/RulesWindow.h"

#include "engine/content/Content.h"
#include "engine/scene/Scenes.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/TextField.h"
#include "match3/rules/composition/RulesSettings.h"
#include "tests/TestApplication.h"

#include <gtest/gtest.h>

#include <algorithm>

using namespace Puzzle::Match3;

namespace {

struct RulesWindowTest : testing::Test {
    TestApplication app{"build/content"};
    Engine::SceneObject& level = app.scenes.Add("level");
    RulesSettings rules;

    RulesWindowTest() {
        app.content.configs.Add<RulesForm>();
        level.Add<RulesWindow>().Open(rules);
        app.RunFrame(0.02);
    }
    template <class T>
    std::vector<T*> All() {
        // Collected anew in each call, because a press can replace the page: ask again after
        // Press() instead of keeping old pointers.
        std::vector<T*> all;
        for (auto& root : app.scenes.Active().Roots())
            for (T* each : root->template GetAllBelow<T>()) all.push_back(each);
        return all;
    }
    void Press(const std::string& name) {
        const auto buttons = All<Engine::Button>();
        const auto button = std::ranges::find_if(buttons, [&](auto* each) { return each->Object().Name() == name; });
        // A failed ASSERT leaves only this helper, so the calling test goes on. The frame after
        // the press lets the window react.
        ASSERT_NE(button, buttons.end()) << name;
        (*button)->Press();
        app.RunFrame(0.02);
    }
};

TEST_F(RulesWindowTest, KeepsNumbersInTheirRanges) {
    Engine::TextField& swapTime = *All<Engine::TextField>().at(0);
    swapTime.SetText("350");
    EXPECT_EQ(rules.SwapTime, 350);
    // A number above the range becomes its limit of 1000. Text that isn't a number, as below,
    // leaves the last value in place.
    swapTime.SetText("5000");
    EXPECT_EQ(rules.SwapTime, 1000);
    swapTime.SetText("soon");
    EXPECT_EQ(rules.SwapTime, 1000);

    Press("Seeker…");
    Press("helicopterPath2Settings…");
    All<Engine::TextField>().at(0)->SetText("2.5");
    EXPECT_FLOAT_EQ(rules.Seeker.helicopterPath2Settings->flyTrajectoryLoopScale, 2.5f);
    // One step back for each of the two pages opened above.
    Press("Back");
    Press("Back");
    const bool wasEnabled = rules.GlowCellsIsEnabled;
    Press("Is enabled");
    EXPECT_NE(rules.GlowCellsIsEnabled, wasEnabled);
}

TEST_F(RulesWindowTest, ListContainsTheSelectedColours) {
    Press("levelFinishSequenceSettings…");
    // A second press takes a colour out again, so Green is gone at the end.
    for (const char* color : {"Red", "Green", "Blue", "Green"}) Press(color);
    EXPECT_EQ(rules.levelFinishSequenceSettings.Colors, (std::vector{ColorEnum::Red, ColorEnum::Blue}));
}

TEST_F(RulesWindowTest, ShowsCorrectedNumbers) {
    Engine::TextField& swapTime = *All<Engine::TextField>().at(0);
    swapTime.Focus();
    swapTime.SetText("9999999");
    swapTime.Unfocus();
    EXPECT_NE(swapTime.Text(), "9999999");
}

TEST_F(RulesWindowTest, BombTimeoutCoversAllItsWaves) {
    Press("Bomb…");
    const int before = rules.Bomb.DestroyTimeoutMs;
    Engine::TextField& timePerCell = *All<Engine::TextField>().at(3);
    timePerCell.Focus();
    // Typing writes the edited value at once, but the timeout that depends on it follows only when
    // the field loses the focus. Then 3 * 200 ms and 260 ms of delays give 860.
    timePerCell.SetText("200");
    EXPECT_EQ(rules.Bomb.DamageTimePerCellMs, 200);
    EXPECT_EQ(rules.Bomb.DestroyTimeoutMs, before) << "other values must not change while the user types";
    timePerCell.Unfocus();
    EXPECT_EQ(rules.Bomb.DestroyTimeoutMs, 860); // 200 ms for each of 3 cells, and the delays of the bomb
    EXPECT_EQ(All<Engine::TextField>().at(0)->Text(), "860") << "the field has to show the corrected value";
}

/// Each row of the form names an existing field of the rules.
TEST_F(RulesWindowTest, FormContainsTheFieldsOfTheRules) {
    const auto form = app.content.Load<RulesForm>("match3/RulesForm");
    // A lambda can't name itself, so it receives itself as its first argument. ASSERT_TRUE needs
    // the return type void. The path grows with each nested record: rows below a field "Bomb" are
    // looked up as "Bomb." and their own field. This relies on no record containing itself.
    const auto check = [&](const auto& checkRecord, const std::string& record, const std::string& path) -> void {
        ASSERT_TRUE(form->records.contains(record)) << path;
        for (const RulesForm::Row& row : form->records.at(record)) {
            if (!row.heading.empty()) continue;
            EXPECT_TRUE(Base::FindField(rules, path + row.field)) << path + row.field;
            if (!row.record.empty()) checkRecord(checkRecord, row.record, path + row.field + ".");
        }
    };
    check(check, "RulesFactory", "");
}

} // namespace
