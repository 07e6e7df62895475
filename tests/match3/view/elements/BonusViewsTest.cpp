/*
 * Checks the views of boosters, bombs, seekers and the screen flash while their effects run.
 * Boosters that the usual rules lack are added to a copy of the rules, and tests then activate
 * them through the board component of the game and watch the matching view. Most checks depend on
 * time: a test plays a short while, looks at what is active or where it stands, and plays on.
 * Effects that may come and go between two looks are searched for after each small step.
 */
#include "match3/rules/composition/FeatureTable.h"
#include "match3/rules/pieces/Bomb.h"
#include "match3/rules/pieces/Cargo.h"
#include "match3/rules/pieces/SeekerInstance.h"
#include "match3/view/board/BoardEffectViews.h"
#include "match3/view/bonuses/BoosterViews.h"
#include "match3/view/pieces/CellObjectView.h"
#include "puzzle/game/GameRules.h"
#include "tests/match3/view/ElementsOnScreen.h"

using namespace Puzzle;
using namespace Puzzle::Match3;

namespace {

struct BonusViewsTest : ElementsOnScreen {
    /// Opens a level with all boosters, including those that the game's rules lack.
    void OpenWithAllBoosters(std::string_view level) {
        // Copies the rules, so that the table adds its features to this copy. They have to be in
        // it before the game is built from it.
        const auto rules = std::make_shared<GameRules>(*ConstructRules(settings));
        FeatureTable table(*rules);
        table.Add<GloveBoosterBoardComponentFeature>();
        table.Add<JackHammerBoosterBoardComponentFeature>();
        game = std::make_unique<Puzzle::Game>(rules, ReadLevelText(level));
        game->Start();
        Show(*game);
    }
};

} // namespace

TEST_F(BonusViewsTest, SwapToolCarriesAPieceToItsNeighbour) {
    OpenWithAllBoosters("moves 9\ngoal 9 red\nr = chip red\nb = chip blue\nboard\nrb\nbr\n");
    auto& glove = *view.Board().GetBoardComponent<GloveBoardView>();
    Engine::SceneObject& hand = *glove.Object().FindDescendant("Glove");
    const auto& piece = *ViewAt<CellObjectView>(0, 0);
    // Kept for comparison: the piece gets another order while it is carried and has to return to
    // this one.
    const int order = piece.Sorter.GetOrder();
    EXPECT_FALSE(hand.IsActive());
    game->Board().GetComponent<IGloveBoosterBoardComponent>()->ActivateBooster({0, 0}, {1, 0});
    Play(0.2);
    EXPECT_TRUE(hand.IsActive());
    EXPECT_NE(piece.Sorter.GetOrder(), order) << "the carried piece has to be above its neighbours";
    // Taken 0.2 seconds after the start, before the glove sets off at about 0.34. At 0.84 it has
    // to be half a cell further, and at 1.54 a whole one.
    const float start = glove.Object().LocalPosition().x;
    Play(0.64); // half a second after it has come in
    EXPECT_NEAR(glove.Object().LocalPosition().x, start + 0.5f, 0.1f);
    Play(0.7);
    EXPECT_NEAR(glove.Object().LocalPosition().x, start + 1, 0.01f);
    EXPECT_TRUE(hand.IsActive()) << "the glove has to be seen while it leaves";
    EXPECT_NE(piece.Sorter.GetOrder(), order);
    // By now 2.04 seconds have passed, and the hand has to be hidden and the order of the piece
    // restored.
    Play(0.5);
    EXPECT_FALSE(hand.IsActive());
    EXPECT_EQ(piece.Sorter.GetOrder(), order);
}

TEST_F(BonusViewsTest, CellToolHitsTheTappedCell) {
    OpenWithAllBoosters("moves 9\ngoal 9 red\nr = chip red\nb = chip blue\nboard\nrbr\nbrb\nrbr\n");
    auto& booster = *game->Board().GetComponent<IJackHammerBoosterBoardComponent>();
    // Finds the view through the component of the rules, so the test need not name the type of the
    // view.
    const auto& tool = view.Board().FindBoardComponent(booster)->Object();
    const Engine::SceneObject& hammer = *tool.FindDescendant("Hammer");
    EXPECT_FALSE(hammer.IsActive());
    booster.ActivateBooster({1, 1});
    Play(0.1);
    EXPECT_TRUE(hammer.IsActive());
    // The tool already stands on the tapped cell here, and 0.8 seconds after the tap its hammer
    // has to be hidden again.
    EXPECT_EQ(tool.LocalPosition(), view.Board().CellPositionToViewPosition({1, 1}));
    Play(0.7);
    EXPECT_FALSE(hammer.IsActive());
}

TEST_F(BonusViewsTest, CellToolStaysOnTheScreenInOuterColumns) {
    for (const int column : {0, 2}) {
        // Opens a new level for each column, so that the first use cannot influence the second.
        OpenWithAllBoosters("moves 9\ngoal 9 red\nr = chip red\nb = chip blue\nboard\nrbr\nbrb\nrbr\n");
        auto& booster = *game->Board().GetComponent<IJackHammerBoosterBoardComponent>();
        booster.ActivateBooster({column, 1});
        Play(0.15);
        const auto& tool = view.Board().FindBoardComponent(booster)->Object();
        const float offset = tool.FindDescendant("Tool")->Position().x - tool.Position().x;
        // The sign is turned for the right column, so both cases ask for the same thing: in column
        // 0 the tool has to be to the right of its cell, in column 2 to the left, by more than
        // 0.3.
        EXPECT_GT(column == 0 ? offset : -offset, 0.3f) << "the tool has to come from the middle of the board";
    }
}

TEST_F(BonusViewsTest, ExplosionLightsTheCellOfTheBombToo) {
    Open("seeds 1\nb = bomb\nboard\n.......\n.......\n.......\n...b...\n.......\n.......\n.......\n");
    Play(0.2);
    // Copied before the hit, since the view of the bomb may be gone when the glow is searched for.
    const Base::Vector3 bomb = ViewAt(3, 3)->Object().Position();
    bool isLit = false;
    Hit(3, 3);
    // Looks every 0.02 seconds for 0.4 seconds and remembers any sighting, because the glow may
    // already be gone at a later look.
    for (int i = 0; i < 20; ++i) {
        Play(0.02);
        view.Object().Walk(Engine::Inactive::LeaveOut, [&](auto& object) {
            // Compares without depth, so a glow in front of the bomb or behind it still counts as
            // being in its cell.
            isLit |= object.Name() == "CellGlow(Clone)" && (object.Position() - bomb).XY().Length() < 0.1f;
            return false;
        });
    }
    EXPECT_TRUE(isLit);
}

/// The strike is seen before the rules remove the seeker.
TEST_F(BonusViewsTest, SeekerOfOldLevelsShowsItsHit) {
    FeedbackRecorder heard;
    feedback = &heard;
    for (const bool hasCargo : {false, true}) {
        Open("seeds 1\nr = chip red\nb = chip blue\nboard\nrbrbr\nbrbrb\nrbrbr\n");
        Play(0.5);
        heard.moments.clear();
        // A null bomb makes a seeker without cargo, so both kinds go through the same steps.
        const auto bomb = hasCargo ? std::make_shared<ColorlessSeekerCargoBombCellObjectData>(
                                         std::make_shared<ColorlessBombCellObjectData>())
                                   : nullptr;
        // A cast to a reference throws if the factory builds something else, so the test cannot go
        // on with a wrong object.
        auto& seeker = dynamic_cast<IColorlessSeekerInstanceCellObject&>(
            *game->Factory().Build(ColorlessSeekerInstanceCellObjectData(bomb)));
        At(2, 1).Attach(seeker);
        const auto countStrikes = [&] {
            // Counts moments equal to this whole text, so other moments of the seeker do not
            // matter.
            return std::ranges::count(heard.moments, "ColorlessColorlessSeekerInstance Destroy");
        };
        const auto* seekerView = view.Board().FindCellObject(seeker);
        ASSERT_TRUE(seekerView);
        const auto hasLaunched = [&] { return view.Object().FindDescendant("Launch(Clone)") != nullptr; };
        bool isSeen = false;
        // Looks after each short step, because the effect has to be seen by the time the rules
        // release the seeker.
        while (!seeker.IsReleased()) {
            Play(0.02);
            isSeen = isSeen || hasLaunched();
        }
        EXPECT_TRUE(isSeen) << "the effect at the start is missing " << (hasCargo ? "with" : "without") << " cargo";
        EXPECT_EQ(countStrikes(), hasCargo ? 0 : 1) << "with cargo, only the cargo is heard";
        view.Destroy();
    }
}

/// A flash over the whole screen lasts as long as its settings say, whatever effects it has.
TEST_F(BonusViewsTest, ScreenLightningHasADuration) {
    // Changed before the level opens, since rules are constructed from these settings.
    settings->ScreenLightningShowOnWeakDevices = true;
    Open("r = chip red\nb = chip blue\nboard\nrb\nbr\n");
    auto& lightning = *view.Board().GetBoardComponent<ScreenLightningView>();
    const auto isSeen = [&] { return view.Object().FindDescendant("ScreenFlash(Clone)") != nullptr; };
    lightning.Show({.startDelayMs = 100});
    // The looks come 0.06, 0.96 and 1.16 seconds after the call. The first falls into the delay of
    // 0.1 seconds, and the last shows that the flash itself takes less than 1.06.
    Play(0.06);
    EXPECT_FALSE(isSeen());
    Play(0.9);
    EXPECT_TRUE(isSeen());
    Play(0.2);
    EXPECT_FALSE(isSeen());
}
