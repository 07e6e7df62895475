/*
 * Checks what the composed rules promise to content and saved levels: the order of features,
 * parameters that follow their settings, errors for faulty level texts, and which groups of
 * objects share a cell. The rules come from ConstructRules on fresh settings, so the tests share
 * no state and can run in any order. Most expectations are literal values, so a deliberate change
 * of the rules has to be repeated here.
 */
#include "base/Fields.h"
#include "match3/rules/board/Chip.h"
#include "match3/rules/composition/GroupRelations.h"
#include "match3/rules/composition/LevelText.h"
#include "match3/rules/composition/Rules.h"
#include "match3/rules/composition/RulesSettings.h"
#include "match3/rules/elements/Color.h"
#include "match3/rules/movement/Gravity.h"
#include "match3/rules/spawning/GlobalEmitConfigure.h"
#include "puzzle/data/MetaData.h"
#include "puzzle/game/GameRules.h"

#include <gmock/gmock.h>

namespace Puzzle::Match3 {
namespace {

using testing::ElementsAre, testing::Contains;

std::vector<std::string> Names(const auto& features) {
    std::vector<std::string> names;
    for (const auto* feature : features) names.push_back(feature->Id().Name);
    return names;
}

/// The order of the elements is part of the rules, so a new element must come last.
TEST(CompositionTest, FeaturesAreInOrder) {
    const auto rules = ConstructRules(std::make_shared<RulesSettings>());
    // These two lists are compared in full, so a new feature here fails the test even when it
    // comes last.
    EXPECT_THAT(Names(rules->CellComponentFeatures),
                ElementsAre("Health", "Shaker", "GravityFlow", "Tap", "CellModifier", "CellType"));
    EXPECT_THAT(Names(rules->BorderObjectFeatures), ElementsAre("Wall"));
    const auto pieces = Names(rules->CellObjectFeatures);
    // A missing name gives the size of the list as its index, so it fails the comparison below
    // instead of reading past the end.
    const auto indexOf = [&](const char* name) { return std::ranges::find(pieces, name) - pieces.begin(); };
    // A few positions spread over the list stand for the whole order. An element inserted between
    // "Dart" and "Chip" would move "Chip" from 5 to 6 and all later ones with it, while one
    // appended at the end moves none.
    EXPECT_EQ(indexOf("Dart"), 0);
    EXPECT_EQ(indexOf("Chip"), 5);
    EXPECT_EQ(indexOf("Spawner"), 19);
    EXPECT_EQ(indexOf("Portal"), 35);
    EXPECT_EQ(indexOf("Shredder"), 69);
}

TEST(CompositionTest, RulesFollowTheirSettings) {
    auto settings = std::make_shared<RulesSettings>();
    const auto rules = ConstructRules(settings);
    // Both features are looked up before any setting changes, so the checks below show that
    // existing rules see later changes.
    const auto& gravity = *rules->FindFeature<GravityBoardComponentFeature>();
    const auto& chip = *rules->FindFeature<ChipCellObjectFeature>();

    // Sets a field by its name, as content does.
    const auto set = [&](const char* path, int value) {
        // A dotted path leads into nested settings. The assertion leaves only this lambda, but
        // does so before the cast, which requires that the path names a number.
        const Base::FoundField found = Base::FindField(*settings, path);
        ASSERT_TRUE(found) << path;
        static_cast<const Base::NumberType*>(found.type)->SetInteger(found.field, value);
    };
    set("GravitySpeedMax", 25);
    set("ChipDeathDuration", 77);
    set("Rocket.DamageDelay", 30);
    // The test gives up its own pointer first, so the parameters must remain readable without it.
    settings.reset();
    // The speed is set in tenths: 25 becomes 25/10, which is 5/2.
    EXPECT_EQ(gravity.SpeedMax.Value(), Fixed(5, 2));
    EXPECT_EQ(chip.DeathDuration.Value(), DeltaTime(77));
}

TEST(CompositionTest, SettingsAreConvertedAndCorrected) {
    // Conversion keeps three decimals and cuts the rest towards zero: -0.0019 becomes -0.001, not
    // -0.002, and 1.0005 becomes 1.
    EXPECT_EQ(ToFixed(2.5f), Fixed(5, 2));
    EXPECT_EQ(ToFixed(-0.0019f), Fixed(-1, 1000));
    EXPECT_EQ(ToFixed(1.0005f), Fixed(1));

    RulesSettings settings;
    // Loaded() has to run after the fields are set, because it fills in the missing path settings
    // and derives the timeout from the time per cell.
    settings.X2Bomb.DamageTimePerCellMs = 100;
    settings.Seeker.helicopterPath2Settings = nullptr;
    settings.Loaded();
    EXPECT_TRUE(settings.Seeker.helicopterPath2Settings);
    EXPECT_EQ(settings.Bomb.DestroyTimeoutMs, 500);
    EXPECT_EQ(settings.X2Bomb.DestroyTimeoutMs, 760); // the bomb has to exist until its last wave has ended
}

TEST(LevelTextTest, ErrorsNameTheLine) {
    const std::pair<const char*, const char*> texts[] = {
        {"moves\nboard\n...", "line 1: There is a word missing"},
        {"\nmoves 0\nboard\n...", "line 2: A level has at least one move"},
        {"// fine\ngoal 5 pink\nboard\n...", "line 2: \"pink\" is no colour"},
        {"x = chip, wall inside\nboard\n...", "line 1: \"inside\" means nothing here"},
        {"moves 9 // fine\ngoal 33 yellow blue\nboard\n...", "line 2: \"blue\" means nothing here"},
        {"x = fridge red red red red red\nboard\nx", "line 1: There is room for 4 colours"},
        {"x = chip, box 2\nboard\nx", "line 1: A \"chip\" without a colour must come after \"box\""},
        {"board\n..x", "The board has a 'x' without meaning"},
        {"board\n...\n..", "The rows of the board differ in length"},
        {"moves 5", "There is no board of a size that can be played"}};
    // A text that is read without an exception is a failure too. Each text has its own try, so one
    // wrong message does not hide the others.
    for (auto& [text, problem] : texts) try {
            ReadLevelText(text);
            ADD_FAILURE() << text;
        } catch (const std::exception& error) {
            EXPECT_STREQ(error.what(), problem);
        }
}

TEST(CompositionTest, ChipsDeclareWhatSpawnersCanCreate) {
    const auto rules = ConstructRules(std::make_shared<RulesSettings>());
    std::vector<Color> colors;
    for (auto& object : GetActiveCellObjectDatas(*rules))
        if (object->TypeId() == "Chip") colors.push_back(ColorOf(*object));
    // The colourless chip comes first. The match is exact, so an additional, missing or reordered
    // colour fails.
    EXPECT_THAT(colors, ElementsAre(Color(), ColorEnum::Red, ColorEnum::Yellow, ColorEnum::Green, ColorEnum::Blue,
                                    ColorEnum::Violet));
}

TEST(CompositionTest, GroupsDecideWhichObjectsShareACell) {
    const auto parameter = [](char group) {
        return GroupFeatureParameter(GroupTypeOf(group), CompatibleGroups(GroupTypeOf(group)));
    };
    EXPECT_TRUE(parameter('M').CanAttachSibling(parameter('M')));
    EXPECT_FALSE(parameter('A').CanAttachSibling(parameter('A')));
    // The relation has a direction: B accepts C beside it, but C does not accept B. Swapping the
    // two sides of a check therefore changes the rules.
    EXPECT_TRUE(parameter('B').CanAttachSibling(parameter('C')));
    EXPECT_FALSE(parameter('C').CanAttachSibling(parameter('B')));
    EXPECT_FALSE(parameter('N').CanAttachSibling(parameter('F')));
    EXPECT_FALSE(parameter('G').CanAttachSibling(parameter('F')));
    EXPECT_EQ(GroupTypeOf('I'), GroupType::I);
    EXPECT_EQ(GroupTypeOf('T'), GroupType::T);
    // A group without an entry throws instead of counting as compatible with nothing.
    EXPECT_THROW(CompatibleGroups(GroupType::None), std::out_of_range);
}

} // namespace
} // namespace Puzzle::Match3
