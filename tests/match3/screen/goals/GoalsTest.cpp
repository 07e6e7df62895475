/*
 * Plays small levels written as text through the rules and the view, and checks what the goals
 * panel shows on the canvas. The fixture's Open() builds a game, connects it to the view and lets
 * two seconds pass; a test then swipes, damages cells or adds coins, plays on, and reads the texts
 * and items of the panel. The numbers in the rules run ahead of those on the screen, because
 * pieces fly to the panel first, so the moment of a check matters as much as its value. Tests that
 * open several levels destroy the view in between.
 */
#include "engine/text/Text.h"
#include "engine/ui/Image.h"
#include "match3/rules/blockers/Tiles.h"
#include "match3/rules/board/Chip.h"
#include "match3/rules/elements/Health.h"
#include "match3/rules/generators/Coins.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/objectives/Objective.h"
#include "match3/rules/playing/Commands.h"
#include "match3/rules/playing/GameCommands.h"
#include "match3/screen/goals/CharacterPresenter.h"
#include "match3/screen/goals/GoalItemView.h"
#include "match3/screen/goals/GoalsView.h"
#include "match3/screen/host/ContentSources.h"
#include "match3/screen/host/MetaGame.h"
#include "match3/screen/windows/RegisterWindows.h"
#include "match3/screen/windows/WindowFactories.h"
#include "match3/view/pieces/ObjectIconFactory.h"
#include "match3/view/pieces/RegisterPieces.h"
#include "tests/match3/view/BoardOnScreen.h"

using namespace Puzzle;
using namespace Puzzle::Match3;

namespace {

// The fixture is itself the source of assets for the window factory and the view context. That
// lets a test exchange the layout of the panel through Find() without touching the content.
struct GoalsTest : BoardOnScreen {
    LanguageSource texts;
    MetaGame host{std::make_shared<MetaGameSettings>()};
    ObjectIconFactory icons;
    // Name of the layout that Find() loads as the goals panel. A test has to set it before Open(),
    // which builds the panel.
    std::string panel = "GoalsPanel";
    // It is built from `host` and `texts`. Members are initialised in the order of their
    // declaration, so it has to stay below them.
    Match3UIWindowFactory windows{camera.CanvasUI()->Object(), host, *this, texts};

    GoalsTest() {
        // The component types have to be registered before Open() loads the panel that is made of
        // them.
        RegisterPieces(app.content);
        RegisterWindows(app.content);
        app.content.components.Add<GoalsPanel, GoalsView, CharacterPresenter>();
        host.SetIsEnableGoalsPanel(true);
    }
    std::shared_ptr<void> Find(Base::TypeKey kind, const AssetBundleId&, const AssetId& id) override {
        // Only the id "GoalsPanel" is exchanged: with `panel` set to "GoalsPanelBeside", it loads
        // "match3/GoalsPanelBeside", while an id such as "Candy" simply becomes "match3/Candy".
        return app.content.Load(kind, "match3/" + (id.Id == "GoalsPanel" ? panel : id.Id));
    }
    // Starts a level from its text and shows it. The previous game is replaced at the start, so a
    // view that was initialised with it has to be destroyed before the next call.
    void Open(std::string_view level) {
        game = std::make_unique<Puzzle::Game>(ConstructRules(settings), ReadLevelText(level));
        // A bare pointer, so it has to be set again with each new game.
        shown = game.get();
        game->Start();
        context.Init(false, *this, factory, pool, nullptr);
        // The context has to hold both factories and the canvas before view.Init() receives it.
        context.AddCustomObject<IUIWindowFactory>(windows);
        context.AddCustomObject<IObjectIconFactory>(icons);
        context.UiRootCanvas = camera.CanvasUI();
        view.Init(*game, context);
        view.FinishInit();
        game->Board().StartGameplay();
        Play(2);
    }
    /// Returns the text of an object, or "" if it isn't visible. "counter" is the number of the first goal, "Counter"
    /// that of the remaining moves.
    std::string Shown(const char* what) {
        // The object has to exist, since the result is used without a check. A hidden one is found
        // as well, which is how a missing number is told from a missing text object.
        const auto* text = camera.CanvasUI()->Object().FindDescendant(what)->Get<Engine::Text>();
        return text->Object().IsLive() ? text->GetText() : "";
    }
};

} // namespace

TEST_F(GoalsTest, CoinsReplaceGoalsDuringTheCelebration) {
    Open("moves 9\ngoal 3 red\nboard\n....\n....\n....\n");
    const auto addCoin = [&](int cost) {
        // Attaches the coin straight to a cell of the board, so the test needs no match or move to
        // earn it.
        game->Board().GetCell({1, 1})->Attach(*game->Factory().Build(CoinCellObjectData(cost)));
    };
    EXPECT_EQ(Shown("counter"), "3");
    const auto colorOfItem = [&] {
        return camera.CanvasUI()->Object().GetBelow<GoalItemView>()->Object().Get<Engine::Image>()->GetColor();
    };
    const Base::Color colorOfPieces = colorOfItem();
    // This coin comes before the reward is revealed and must leave the goal at 3. It still belongs
    // to the sum at the end: 4 + 7 + 5 = 16.
    addCoin(4);
    Play(3);
    EXPECT_EQ(Shown("counter"), "3") << "coins must not change other goals";
    EXPECT_TRUE(view.Board().GetBoardComponent<GoalsView>()->FindTargetTransform(CoinCellObjectData()))
        << "coins have to fly to the goals";
    view.Board().GetBoardComponent<GoalsView>()->RevealReward();
    Play(1);
    addCoin(7);
    Play(0.1);
    const auto& goals = *view.Board().GetBoardComponent<GoalsView>();
    EXPECT_TRUE(goals.InProgress());
    // Comes while the panel is still busy with the coin before it, so the sum has to take in coins
    // that overlap in time.
    addCoin(5);
    const auto counters = camera.CanvasUI()->Object().GetAllBelow<GoalItemView>();
    ASSERT_EQ(counters.size(), 1u);
    const auto& counter = *counters[0]->Object().FindDescendant("counter")->Get<Engine::Text>();
    // Stops at the frame in which the sum appears, because the next check needs the moment right
    // after it. The limit of 150 frames of 0.02 seconds ends the wait after 3 seconds if the sum
    // never comes.
    for (int frame = 0; frame < 150 && counter.GetText() != "16"; ++frame) Play(0.02);
    EXPECT_EQ(counter.GetText(), "16");
    EXPECT_TRUE(goals.InProgress()) << "the panel has to stay busy until the player has seen the sum";
    Play(0.5);
    EXPECT_FALSE(goals.InProgress());
    EXPECT_NE(colorOfItem(), colorOfPieces) << "coins need an item of their own";
}

TEST_F(GoalsTest, PiecesCountWhenTheyArrive) {
    Open("r = chip red\nb = chip blue\ng = chip green\nmoves 9\ngoal 3 red\nboard\ngbgb\nbgbg\ngbgb\nrrbr");
    const ILevelObjective& goal = *game->Board().GetComponent<ILevelObjectivesBoardComponent>()->ObjectivesToWin()[0];
    const auto& goals = *view.Board().GetBoardComponent<GoalsView>();
    EXPECT_EQ(Shown("counter"), "3");
    EXPECT_EQ(Shown("Counter"), "9");

    // Swaps the last two chips of the bottom row, so "rrbr" becomes "rrrb": exactly the three reds
    // that the goal asks for.
    Action(std::make_shared<SwipeCommand>(CellPosition(2, 0), CellPosition(3, 0)));
    while (goal.Progress()) Play(0.02);
    // The loop has ended with the frame in which the rules counted the third chip. On the screen
    // the goal still stands at 3, while the spent move is already taken off.
    EXPECT_EQ(Shown("counter"), "3") << "the counter has to wait for the flying pieces";
    EXPECT_TRUE(goals.InProgress());
    EXPECT_EQ(Shown("Counter"), "8");
    Play(3);
    EXPECT_FALSE(goals.InProgress());
    EXPECT_EQ(Shown("counter"), "") << "a reached goal has a mark instead of a number";
    const auto isCelebrated = [&](const char* effect) {
        return camera.CanvasUI()->Object().FindDescendant(effect) != nullptr;
    };
    EXPECT_TRUE(isCelebrated("GoalSparks(Clone)")) << "the last piece has to make sparks";
    EXPECT_TRUE(isCelebrated("GoalReached(Clone)"));

    view.Board().GetBoardComponent<GoalsView>()->RevealReward();
    Play(1);
    EXPECT_EQ(Shown("counter"), "") << "the reward has to replace the goals";
    const auto items = camera.CanvasUI()->Object().GetAllBelow<GoalItemView>();
    ASSERT_EQ(items.size(), 1u);
    // Read from the text itself, because Shown() gives "" for a text that isn't live. No coin was
    // added in this level, so the sum is 0.
    EXPECT_EQ(items[0]->Object().FindDescendant("counter")->Get<Engine::Text>()->GetText(), "0");
    view.Destroy();

    Open("r = chip red\nb = chip blue\nmoves 5\ngoal 7 blue\nboard\nrbrb\nbrbr\nrbrb");
    EXPECT_EQ(Shown("counter"), "7") << "the next level must show only its own goals";
    EXPECT_EQ(Shown("Counter"), "5");
    view.Destroy();
}

TEST_F(GoalsTest, BonusGoalKeepsItsNumberAndIsCelebratedWithTheLastMove) {
    // With two moves, one is left after the swipe and the mark of a reached goal must be missing.
    // With one move, the swipe spends the last and the mark must be there. EXPECT_NE covers both:
    // for 2 it compares with true, for 1 with false.
    for (const int moves : {2, 1}) {
        Open("kind bonus\nr = chip red\nb = chip blue\ng = chip green\nmoves " + std::to_string(moves) +
             "\ngoal red\nboard\ngbgb\nbgbg\ngbgb\nrrbr");
        Action(std::make_shared<SwipeCommand>(CellPosition(2, 0), CellPosition(3, 0)));
        Play(1.5);
        // A bonus goal counts up instead of down. Chips that fall afterwards can match too, so the
        // three swiped reds are the least it may show, not the exact number.
        EXPECT_GE(std::stoi(Shown("counter")), 3);
        EXPECT_NE(camera.CanvasUI()->Object().FindDescendant("GoalReached(Clone)") != nullptr, moves > 1);
        view.Destroy();
    }
}

TEST_F(GoalsTest, OnlyBoughtMovesAreCountedUp) {
    Open("r = chip red\nb = chip blue\nmoves 5\ngoal 7 blue\nboard\nrbrb\nbrbr\nrbrb");
    using Update = UpdateLoseObjectiveCommand;
    // Adds five moves and looks after a single frame, which tells a number that jumps to its new
    // value from one that is counted up.
    const auto add = [&](Update::Reason reason) {
        Action(std::make_shared<Update>(Update::UpdateTypes::Add, 5, reason));
        Play(0.02); // one frame
    };
    // A reward goes from 5 to 10 within one frame. Bought moves run from 10 to 15 over several
    // frames, so the number is still below 15 after the first and has arrived a second later.
    add(Update::Reason::Reward);
    EXPECT_EQ(Shown("Counter"), "10");
    add(Update::Reason::Buy);
    EXPECT_LT(std::stoi(Shown("Counter")), 15);
    Play(1);
    EXPECT_EQ(Shown("Counter"), "15");
    add(Update::Reason::Buy);
    EXPECT_EQ(Shown("Counter"), "16") << "the first of the bought moves has to be shown at once";
    view.Destroy();
}

TEST_F(GoalsTest, PanelCanBeBesideTheBoard) {
    panel = "GoalsPanelBeside";
    Open("r = chip red\nb = chip blue\nmoves 5\ngoal 7 blue\ngoal 8 red\nboard\nrbrb\nbrbr\nrbrb");
    EXPECT_EQ(Shown("Title"), "0") << "the host doesn't know this level";
    const auto items = camera.CanvasUI()->Object().GetAllBelow<GoalItemView>();
    ASSERT_EQ(items.size(), 2u);
    EXPECT_EQ(items[0]->Object().Position().x, items[1]->Object().Position().x)
        << "the goals have to be one below the other";

    // GetDelay() lets pieces that fly to the same goal leave one after the other.
    auto& goals = *view.Board().GetBoardComponent<GoalsView>();
    const ChipCellObjectData blue(ColorEnum::Blue);
    // Asking has an effect: each call takes the next place in a queue, so the same question gives
    // 0, 100 and 200. A second later the queue has run out and the delay is zero again.
    for (const int delay : {0, 100, 200}) EXPECT_EQ(goals.GetDelay(blue), DeltaTime(delay));
    Play(1);
    EXPECT_EQ(goals.GetDelay(blue), DeltaTime::Zero);
    view.Destroy();
}

TEST_F(GoalsTest, FourGoalsFitInOneRow) {
    Open("r = chip red\nb = chip blue\ngoal 7 blue\ngoal 8 red\ngoal 9 green\ngoal all yellow\n"
         "board\nrbrb\nbrbr\nrbrb");
    EXPECT_EQ(Shown("Counter"), "") << "a level without a limit of moves shows no number";
    const auto items = camera.CanvasUI()->Object().GetAllBelow<GoalItemView>();
    ASSERT_EQ(items.size(), 4u);
    for (const GoalItemView* item : items) EXPECT_EQ(item->Object().Position().y, items[0]->Object().Position().y);
    const auto counter = items[3]->Object().FindDescendant("counter");
    EXPECT_FALSE(counter->IsActive());
    // A number one below the largest int still has to be taken as unlimited, so comparing with the
    // largest int alone wouldn't be enough.
    items[3]->Show(std::numeric_limits<int>::max() - 1, false);
    EXPECT_FALSE(counter->IsActive()) << "a goal without a limit shows no number";
    view.Destroy();
}

/// Designers can set four goals, and elements may add more.
TEST_F(GoalsTest, FiveGoalsFitIntoThePanel) {
    for (const char* name : {"GoalsPanel", "GoalsPanelBeside"}) {
        panel = name;
        Open("goal 1 red\ngoal 1 blue\ngoal 1 green\ngoal 1 yellow\ngoal 1 violet\nboard\n....\n....\n....");
        const auto items = camera.CanvasUI()->Object().GetAllBelow<GoalItemView>();
        ASSERT_EQ(items.size(), 5u);
        // The panel's area is two levels above an item. The corners are converted to its local
        // space, so the place and scale of the canvas don't affect the comparison.
        const auto& area = *items[0]->Object().Parent()->Parent()->Rectangle();
        for (const GoalItemView* item : items)
            for (const Base::Vector3 corner : item->Object().Rectangle()->WorldCorners())
                EXPECT_TRUE(area.OwnRect().Contains(area.Object().WorldToLocal(corner).XY())) << name;
        view.Destroy();
    }
}

TEST_F(GoalsTest, TilesCountEvenIfTheyBreakBeforeTheyAreSeen) {
    Open("p = flowerpot 1\nmoves 9\ngoal 50 purpletile\nboard\n....\n.p..\n....\n");
    const auto& goals = *view.Board().GetBoardComponent<GoalsView>();
    Cell& beside = *game->Board().GetCell({2, 1});
    const auto hasTile = [&] { return beside.GetFirstObject<ITileCellObject>() != nullptr; };
    const auto hit = [&](Cell& cell) { Hit(&cell, Damage(*game, DamageType::Explosion, 1)); };
    // Breaks the flowerpot, then plays until the rules have put a tile on the cell beside it. That
    // tile is hit until it is gone without a frame in between, so the view gets no chance to
    // follow its end step by step.
    hit(*game->Board().GetCell({1, 1}));
    while (!hasTile()) Play(0.02);
    while (hasTile()) hit(beside);
    Play(0.1);
    EXPECT_TRUE(goals.InProgress());
    Play(3);
    EXPECT_FALSE(goals.InProgress()) << "the panel must not wait for tiles that are gone, or the level would never end";
    EXPECT_LT(std::stoi(Shown("counter")), 50) << "the counter has to fall by the broken tiles";
}

TEST_F(GoalsTest, GoalsOfAllColorsShowNoSingleColor) {
    // The first entry names its type, from which the type of the whole list is deduced; the other
    // two are converted to it.
    for (const auto& [element, picture] :
         {std::pair{"colorbox", "match3/ColorBox"}, {"candy", "match3/Candy"}, {"ball", "match3/ColorBall"}}) {
        Open("moves 9\ngoal 3 " + std::string(element) + "\nboard\n....\n....\n....\n");
        const auto* icon = camera.CanvasUI()->Object().FindDescendant("icon")->Get<Engine::Image>();
        EXPECT_EQ(icon->GetSprite(), app.content.Load<Engine::Sprite>(picture)) << element;
        view.Destroy();
    }
}

TEST_F(GoalsTest, EveryGoalHasAPicture) {
    // The groups are made from a game, so some level has to be open; its own goal doesn't matter.
    // Both the usual and the bonus groups are checked, and a failure names the type of the group's
    // first element.
    Open("moves 9\ngoal 3 red\nboard\n....\n....\n....\n");
    for (const auto& groups :
         {LevelObjectivesRules::GetObjectiveGroups(*game), LevelObjectivesRules::GetBonusObjectiveGroups(*game)})
        for (auto& group : groups)
            EXPECT_TRUE(icons.ConstructObjectiveIcon(*group)) << group->CellObjectDatas().front()->TypeId();
}
