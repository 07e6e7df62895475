/*
 * Plays short guides on small boards and checks which step appears when, which input moves it on,
 * and what happens to steps that can't be carried out. GuidedPlayer writes the guide's signals
 * into one string in the order of their arrival: a step's id when it starts, "next " when the
 * guide moves on, and "end " when it is over. Tests send commands, let time pass, and compare the
 * signals since the last look. The tests of CheckGuide compare messages instead, and the last two
 * tests play through the levels of the game and store a guide as bytes.
 */
#include "match3/rules/boosters/JesterCap.h"
#include "match3/rules/composition/Rules.h"
#include "match3/rules/guide/GuideCheck.h"
#include "match3/rules/guide/GuideSteps.h"
#include "match3/rules/playing/GameCommands.h"
#include "puzzle/diagnostics/ProblemList.h"
#include "puzzle/levels/DataSerializer.h"
#include "serializer/DataClasses.h"
#include "tests/match3/rules/composition/SeededPlayer.h"
#include "tests/match3/rules/playing/Play.h"

#include <gmock/gmock.h>

using namespace Play;
using enum InGameBoosterType;

namespace {

using Steps = std::vector<std::shared_ptr<GuideStepData>>;

std::shared_ptr<Match3GuideStepData> MoveStep(std::vector<FixedVector2> swap = {}, std::vector<FixedVector2> tap = {}) {
    auto step = std::make_shared<Match3GuideStepData>();
    step->SwapPositions = std::move(swap);
    step->TapPositions = std::move(tap);
    return step;
}
std::shared_ptr<GuideStepData> ScreenStep(std::string_view id) {
    auto step = std::make_shared<CustomGuideStepData>();
    step->Id = id;
    return step;
}
// An additional step doesn't hold the guide up: if the board has nothing to show for it yet, the
// guide goes on or ends, and the step can still appear later.
std::shared_ptr<GuideStepData> BoardStep(std::string_view id, std::vector<FixedVector2> cells = {},
                                         bool isAdditional = false) {
    auto step = std::make_shared<CustomM3GuideStepData>();
    step->Id = id;
    step->SelectionPositions = std::move(cells);
    step->IsAdditional = isAdditional;
    return step;
}

// The guide is part of the board's data, so it has to be added before a game is made from the
// level.
std::shared_ptr<LevelData> LevelWith(const std::vector<std::string>& rows, Steps steps) {
    auto level = MakeLevel(rows);
    auto guide = std::make_shared<GuideBoardComponentData>();
    guide->StepDatas = std::move(steps);
    level->GameData->BoardData->BoardComponents.push_back(guide);
    return level;
}

/// Game at the first step of its guide. Records the guide's signals.
class GuidedPlayer {
public:
    // The subscriptions come before the start of the game, so that signals sent while it starts
    // are recorded too.
    GuidedPlayer(const std::vector<std::string>& rows, Steps steps)
        : game(MakeRules(), LevelWith(rows, std::move(steps))) {
        connections +=
            Guide.ActivateGuideStep.Subscribe([this](auto& step) { signals += std::string(step.GuideId()) + " "; });
        connections += Guide.TutorialStepFinished.Subscribe([this] { signals += "next "; });
        connections += Guide.TutorialFinished.Subscribe([this] { signals += "end "; });
        game.Start();
        // The first step may take a while to appear. The limit of 5000 ms ends the wait for a
        // guide that sends nothing.
        Do<StartGameplayCommand>();
        while (signals.empty() && game.CurrentTime() < Time(5000)) Run(10);
    }

    // Runs a single tick after the command. Signals expected right after Do() therefore have to
    // come within 10 ms, without waiting for the board to rest.
    template <class T, class... Args>
    void Do(const Args&... args) {
        game.Action(std::make_shared<T>(args...));
        Run(10);
    }
    void Run(int milliseconds) {
        // Time passes in whole ticks of 10 ms, so other durations are rounded up.
        for (int time = 0; time < milliseconds; time += 10) game.Tick(DeltaTime(10));
    }
    // Empties the record as well, so each comparison covers only what has happened since the
    // previous one.
    std::string TakeSignals() { return std::exchange(signals, {}); }
    int MovesLeft() { return board.GetComponent<ILevelObjectivesBoardComponent>()->UserActionObjective()->Progress(); }

    Game game;
    Board& board = game.Board();
    IGuideBoardComponent& Guide = *board.GetComponent<IGuideBoardComponent>();
    const IInGameBoostersBoardComponent& Boosters = *board.GetComponent<IInGameBoostersBoardComponent>();

private:
    std::string signals;
    Base::Connections connections;
};

// The top row is y = 2. Swapping Up with Middle puts the red chip into rrgbb, which becomes rrrbb
// and matches. Swapping Middle with Right gives rrbgb and matches nothing.
const std::vector<std::string> Rows = {"gbrgb", "rrgbb", "bggrg"};
const CellPosition Up{2, 2}, Middle{2, 1}, Right{3, 1};

} // namespace

TEST(Guide, AllowsOnlyTheMoveThatItShows) {
    GuidedPlayer player(Rows, {MoveStep({{2, 2}, {2, 1}}), ScreenStep("Goal")});
    EXPECT_EQ(player.TakeSignals(), "Match3 ");
    // A wrong swipe, a tap and a click: none of them may finish the step or cost a move, even
    // though the game has a second to react.
    player.Do<SwipeCommand>(Middle, Right);
    player.Do<TapCommand>(Up);
    player.Do<ClickTutorialCommand>(true);
    player.Run(1000);
    EXPECT_EQ(player.TakeSignals(), "");
    EXPECT_EQ(player.MovesLeft(), 5);

    player.Do<SwipeCommand>(Up, Middle);
    // The step is over as soon as the swipe is accepted, but the next one has to wait for the
    // falling chips. In between the guide still counts as active.
    EXPECT_EQ(player.TakeSignals(), "next ");
    EXPECT_TRUE(player.Guide.HasActiveTutorialStep());
    player.Run(3000); // the board has come to rest
    EXPECT_EQ(player.TakeSignals(), "Goal ");
    EXPECT_EQ(player.MovesLeft(), 4);

    player.Do<ClickTutorialCommand>(false);
    EXPECT_EQ(player.TakeSignals(), "end ");
    player.Run(200);
    player.Do<SwipeCommand>(Middle, Right); // any move, even one that goes back
    EXPECT_FALSE(player.Guide.HasActiveTutorialStep());
}

TEST(Guide, QuickTapsDoNotSkipSteps) {
    GuidedPlayer player(Rows, {ScreenStep("Goal"), ScreenStep("Moves")});
    player.TakeSignals();
    const auto click = [&](int after) {
        player.Run(after);
        player.Do<ClickTutorialCommand>(true);
        return player.TakeSignals();
    };
    // Clicks are ignored for 500 ms after the first step appears, and for 1000 ms after each later one.
    EXPECT_EQ(click(0), "");
    EXPECT_EQ(click(600), "next Moves ");
    // The wait is counted from the appearance of the step, not from the last click. This click
    // comes about 600 ms after "Moves" and is ignored; the next, at about 1200 ms, counts although
    // only 600 ms have passed since the ignored one.
    EXPECT_EQ(click(600), "");
    EXPECT_EQ(click(600), "end ");
}

TEST(Guide, CanBeSwitchedOffAtAnyTime) {
    GuidedPlayer player(Rows, {MoveStep({{2, 2}, {2, 1}}), ScreenStep("Goal"), BoardStep("BonusActivate", {}, true)});
    player.TakeSignals();
    player.Do<DisableTutorialCommand>();
    EXPECT_EQ(player.TakeSignals(), "end ");
    // Without the guide this swipe is allowed, but it matches nothing and costs no move. The next
    // one matches, which leaves 4 of 5, and the additional step stays silent as well.
    player.Do<SwipeCommand>(Middle, Right);
    player.Run(3000);
    player.Do<SwipeCommand>(Up, Middle);
    player.Run(3000);
    EXPECT_EQ(player.TakeSignals(), "");
    EXPECT_EQ(player.MovesLeft(), 4);
}

TEST(Guide, SkipsImpossibleMoves) {
    const auto swapThatMatchesNothing = MoveStep({{2, 1}, {3, 1}}), tapOnOrdinaryPiece = MoveStep({}, {{2, 2}});
    // In this order: cells that aren't neighbours, a tap outside the board, a swap without a
    // match, a tap on a plain chip, and a tool aimed outside the board. Each gives one "next ",
    // all before the first possible move is shown.
    GuidedPlayer player(Rows,
                        {MoveStep({{2, 2}, {4, 2}}), MoveStep({}, {{7, 7}}), swapThatMatchesNothing, tapOnOrdinaryPiece,
                         BoardStep("BoosterSingleApply", {{9, 9}}), MoveStep({{2, 2}, {2, 1}})});
    EXPECT_EQ(player.TakeSignals(), "next next next next next Match3 ");
    player.Do<SwipeCommand>(Up, Middle);
    EXPECT_EQ(player.TakeSignals(), "end ");
}

TEST(Guide, SkipsUnknownSteps) {
    // "Goal" is known as a step without cells, so as a board step it is unknown too. After the
    // swipe, the finished move accounts for one "next "; the null entry and "Goal" together add
    // only one more.
    GuidedPlayer player(
        Rows, {ScreenStep("Nonsense"), MoveStep({{2, 2}, {2, 1}}), nullptr, BoardStep("Goal"), ScreenStep("Moves")});
    EXPECT_EQ(player.TakeSignals(), "next Match3 ");
    player.Do<SwipeCommand>(Up, Middle);
    player.Run(3000);
    EXPECT_EQ(player.TakeSignals(), "next next Moves ");
}

TEST(Guide, DeselectsItsToolAtTheEnd) {
    GuidedPlayer player(Rows, {BoardStep("BoosterMoveApply", {{2, 2}, {2, 1}})});
    // The step has put the tool into the player's hand without any command to select it.
    EXPECT_EQ(player.Boosters.SelectedBooster().Type, Move);
    player.TakeSignals();
    player.Run(600);
    player.Do<ClickTutorialCommand>(true); // instead of using the tool
    EXPECT_EQ(player.TakeSignals(), "end ");
    EXPECT_FALSE(player.Boosters.SelectedBooster().HasSelected());
}

TEST(Guide, GivesThePlayerAToolToTry) {
    for (const auto& [booster, takesTool] : {std::pair(Single, true), std::pair(Horizontal, false)}) {
        // Gives ids such as "BoosterSingle" for the step that offers the tool and
        // "BoosterSingleApply" for the one that uses it.
        const std::string name = "Booster" + Base::NameOf(booster);
        GuidedPlayer player(Rows, {ScreenStep(name), BoardStep(name + "Apply", {{1, 1}})});
        EXPECT_EQ(player.TakeSignals(), name + " ");
        EXPECT_EQ(player.Boosters.InfinityBooster().Type, booster);
        // An empty choice finishes the step just as taking the tool does, and the guide then
        // selects the tool itself.
        player.Do<SelectBoosterCommand>(takesTool ? BoosterChoice{booster} : BoosterChoice()); // given in both cases
        EXPECT_EQ(player.TakeSignals(), "next " + name + "Apply ");
        player.Do<SelectBoosterCommand>(); // the player can't put it down
        EXPECT_EQ(player.Boosters.SelectedBooster().Type, booster);
        player.Do<TapCommand>(CellPosition{1, 1});
        EXPECT_EQ(player.TakeSignals(), "end ");
        player.Run(3000);
        player.Do<SelectBoosterCommand>(); // as the screen does after its use
        EXPECT_TRUE(player.board.GetComponent<ISelectionBoardComponent>()->SelectionActivity());
        // Neither trying the tool nor the command that puts it down may cost a move.
        EXPECT_EQ(player.MovesLeft(), 5);
    }
}

TEST(Guide, GivesTheNextToolWhenTheFirstIsFinished) {
    // The cases differ in two ways: whether a step offers the second tool first or goes directly
    // to its use, and whether the first tool, the shuffle, needs a confirmation.
    for (const auto& [booster, isGiven] : {std::pair(Single, true), {Single, false}, {Shuffle, true}}) {
        const std::string name = "Booster" + Base::NameOf(booster);
        const std::string next = isGiven ? "BoosterHorizontal" : "BoosterHorizontalApply";
        GuidedPlayer player(Rows, {ScreenStep(name), BoardStep(name + "Apply", {{1, 1}}),
                                   BoardStep("BonusActivate", {}, true),
                                   isGiven ? ScreenStep(next) : BoardStep(next, {{1, 1}})});
        std::vector<BoosterApplyEvent> used;
        // Plays the part of the screen, which puts a tool down once it has been used. This command
        // can come after the guide has handed out the next tool, and must not take that one away.
        const Base::Connection screen =
            player.game.EventBus().Subscribe<BoosterApplyEvent>([&](const BoosterApplyEvent& event) {
                used.push_back(event);
                player.game.Action(std::make_shared<SelectBoosterCommand>());
            });
        player.Do<SelectBoosterCommand>(BoosterChoice{booster});
        player.Do<TapCommand>(CellPosition{1, 1});
        if (booster == Shuffle) player.Do<ActivateJesterCapBoosterCommand>(true);
        player.Run(3000);
        // The second "next " in a row belongs to "BonusActivate", which is passed over because the
        // board has no special piece to explain.
        EXPECT_EQ(player.TakeSignals(), name + " next " + name + "Apply next next " + next + " ");
        ASSERT_EQ(used.size(), 1u);
        EXPECT_TRUE(used[0].IsInfinity) << "the booster of the guide has to be free";
        // An offered tool is found as the infinity booster, while one that a step applies directly
        // is already selected.
        EXPECT_EQ((isGiven ? player.Boosters.InfinityBooster() : player.Boosters.SelectedBooster()).Type, Horizontal);
    }
}

TEST(Guide, ContinuesWhileAToolIsStillActive) {
    GuidedPlayer player(Rows,
                        {ScreenStep("BoosterSingle"), BoardStep("BoosterSingleApply", {{1, 1}}), ScreenStep("Goal")});
    player.Do<SelectBoosterCommand>(BoosterChoice{Single});
    player.Do<TapCommand>(CellPosition{1, 1});
    // "Goal" is there one tick after the tap. Unlike after a swipe, the guide doesn't wait for the
    // board to rest.
    EXPECT_EQ(player.TakeSignals(), "BoosterSingle next BoosterSingleApply next Goal ");
}

TEST(Guide, WaitsUntilTheBoardHasWhatItExplains) {
    for (const bool isSwitchedOff : {false, true}) {
        // After the strike of the hammer, a move can make a rocket.
        GuidedPlayer player({"gbrgb", "rrgrb", "bggbg", "yyvyv"},
                            {ScreenStep("BoosterSingle"), BoardStep("BoosterSingleApply", {{0, 0}}),
                             BoardStep("BonusCreate"), ScreenStep("Goal")});
        player.Do<SelectBoosterCommand>(BoosterChoice{Single});
        player.Do<TapCommand>(CellPosition{0, 0});
        // The hammer's step is finished, but "BonusCreate" is held back while the board is still
        // moving. The guide counts as active in the meantime.
        EXPECT_EQ(player.TakeSignals(), "BoosterSingle next BoosterSingleApply next ");
        EXPECT_TRUE(player.Guide.HasActiveTutorialStep());
        // Switching off has to cancel the waiting step as well: "end " comes, and "BonusCreate"
        // doesn't follow when the board rests.
        if (isSwitchedOff) player.Do<DisableTutorialCommand>();
        player.Run(3000);
        EXPECT_EQ(player.TakeSignals(), isSwitchedOff ? "end " : "BonusCreate ")
            << "the step has to come when the board has what it explains";
        EXPECT_EQ(player.Guide.HasActiveTutorialStep(), !isSwitchedOff);
    }
}

TEST(Guide, ExplainsSpecialPiecesWhenTheyAreCreated) {
    // The first move makes a rocket.
    GuidedPlayer player({"gbrgb", "rrgrb", "bggbg"},
                        {MoveStep({{2, 2}, {2, 1}}), BoardStep("BonusActivate", {}, true)});
    player.TakeSignals();
    // In rrgrb the red chip from above closes the gap to rrrr, and four in a row make a rocket.
    player.Do<SwipeCommand>(Up, Middle);
    player.Run(3000);
    // The guide is over before the rocket has been explained, since an additional step doesn't
    // keep it open.
    EXPECT_EQ(player.TakeSignals(), "next end ");
    player.Do<SwipeCommand>(CellPosition{0, 0}, CellPosition{0, 1}); // another move
    player.Run(3000);
    EXPECT_EQ(player.TakeSignals(), "BonusActivate ") << "the explanation has to come when the board rests again";
    player.Do<TapCommand>(CellPosition{2, 0}); // taps the rocket where it has fallen to
    EXPECT_EQ(player.TakeSignals(), "end ");
    player.Run(3000);
    // Three of 5 moves are spent: two swipes and the tap on the rocket, which costs a move like
    // any other.
    EXPECT_EQ(player.MovesLeft(), 2);
}

TEST(Guide, ExplainsASpecialPieceInTurnIfItCanBeMade) {
    for (const bool canBeMade : {true, false}) {
        // The first board allows four reds in a row. Rows allows only three, so the step about
        // making a special piece is passed over at once.
        GuidedPlayer player(canBeMade ? std::vector<std::string>{"gbrgb", "rrgrb", "bggbg"} : Rows,
                            {BoardStep("BonusCreate"), MoveStep({{2, 2}, {2, 1}})});
        EXPECT_EQ(player.TakeSignals(), canBeMade ? "BonusCreate " : "next Match3 ");
        // The swipe that makes the rocket also finishes the step about it. "Match3" isn't reported
        // yet, as it waits for the board to rest; on the other board that swipe was the last step,
        // and the guide ends.
        player.Do<SwipeCommand>(Up, Middle);
        EXPECT_EQ(player.TakeSignals(), canBeMade ? "next " : "end ");
    }
    // Here "BonusActivate" is an ordinary step, so it keeps its place in the guide: it appears
    // before "Goal", and the guide doesn't end in between.
    GuidedPlayer player({"gbrgb", "rrgrb", "bggbg"},
                        {MoveStep({{2, 2}, {2, 1}}), BoardStep("BonusActivate"), ScreenStep("Goal")});
    player.TakeSignals();
    player.Do<SwipeCommand>(Up, Middle);
    player.Run(3000);
    EXPECT_EQ(player.TakeSignals(), "next BonusActivate ") << "the special piece exists, so it has to be explained";
}

TEST(Guide, IsSilentDuringTheCelebration) {
    GuidedPlayer player({"gbrgb", "rrgrb", "bggbg"},
                        {MoveStep({{2, 2}, {2, 1}}), BoardStep("BonusActivate", {}, true)});
    player.TakeSignals();
    player.Do<SwipeCommand>(Up, Middle);
    // The state changes while the rocket's explanation is still due. The rocket exists once the
    // board rests, but the step must not appear any more.
    player.Do<ChangeGameStateCommand>(true);
    player.Run(3000);
    EXPECT_EQ(player.TakeSignals(), "next end ");
}

TEST(Guide, PlayerCanContinueWithoutConfirmingATool) {
    for (const bool isConfirmed : {true, false}) {
        GuidedPlayer player({"royybroyy", "gbroygbrg", "rgyvbroyb", "gbroygbrg", "royybvoyy", "gbroygbrg", "rgyybroyb"},
                            {ScreenStep("BoosterShuffle"), BoardStep("BoosterShuffleApply")});
        int rowsOfFive = 0;
        // Counts matches of at least 5 cells, whatever their shape; the comparison adds 1 or 0.
        const Base::Connection matched = player.board.GetComponent<MatchBoardComponent>()->Matched.Subscribe(
            [&](auto& cells) { rowsOfFive += cells.size() >= 5; });
        player.Do<SelectBoosterCommand>(BoosterChoice{Shuffle});
        EXPECT_EQ(player.TakeSignals(), "BoosterShuffle next BoosterShuffleApply ");
        player.Do<ActivateJesterCapBoosterCommand>(isConfirmed);
        player.Run(3000);
        // Both directions are checked: with a confirmation there are at least 2 long matches,
        // without one there are fewer.
        EXPECT_EQ(rowsOfFive >= 2, isConfirmed) << "the guided reshuffle has to make long matches";
        // The step is still open here in both cases and ends only with this command, so a player
        // who declines the tool isn't stuck.
        player.Do<SelectBoosterCommand>(); // as the screen does
        EXPECT_EQ(player.TakeSignals(), "end ");
        EXPECT_TRUE(player.board.GetComponent<ISelectionBoardComponent>()->SelectionActivity());
        EXPECT_TRUE(player.Boosters.IsInteractable());
    }
}

TEST(Guide, CheckPlaysStepsWithTools) {
    ProblemList problems;
    // The checker has to get through six steps with and without tools to reach the seventh, whose
    // cells are two columns apart. One single message shows that none of the earlier steps was
    // objected to.
    CheckGuide(MakeRules(),
               LevelWith(Rows, {ScreenStep("BoosterMove"), BoardStep("BoosterMoveApply", {{2, 2}, {2, 1}}),
                                ScreenStep("BoosterShuffle"), BoardStep("BoosterShuffleApply"),
                                ScreenStep("BoosterSingle"), ScreenStep("Goal"), MoveStep({{2, 2}, {4, 2}})}),
               problems);
    ASSERT_EQ(problems.AllProblems().size(), 1u);
    EXPECT_EQ(problems.AllProblems()[0].Text, "guide, step 7: this move is not possible, or matches nothing");
}

TEST(Guide, CheckReportsSwipesThatMatchNothing) {
    const auto useless = MoveStep({{2, 1}, {3, 1}});
    for (const Steps& steps :
         {Steps{ScreenStep("Goal"), useless, ScreenStep("Moves")}, {ScreenStep("Goal"), useless}}) {
        ProblemList problems;
        CheckGuide(MakeRules(), LevelWith(Rows, steps), problems);
        ASSERT_EQ(problems.AllProblems().size(), 1u);
        EXPECT_EQ(problems.AllProblems()[0].Text, "guide, step 2: this move is not possible, or matches nothing");
    }
}

TEST(Guide, CheckReportsStepsThatTheGameDoesNotKnow) {
    ProblemList problems;
    CheckGuide(MakeRules(),
               LevelWith(Rows, {ScreenStep("Goal"), ScreenStep("Tor"), BoardStep("Goal"), ScreenStep("BonusActivate"),
                                BoardStep("BonusActivate"), MoveStep({{2, 2}, {2, 1}})}),
               problems);
    std::vector<std::string> texts;
    for (auto& problem : problems.AllProblems()) texts.push_back(problem.Text);
    EXPECT_THAT(texts, testing::ElementsAre("guide, step 2: there is no step \"Tor\"",
                                            "guide, step 3: \"Goal\" is a step without cells",
                                            "guide, step 4: \"BonusActivate\" is a step with cells"));
}

/// Returns the command that a step asks for.
std::shared_ptr<const ICommand> CommandFor(const GuideStepProcessor& step) {
    // Guides store positions as fixed-point numbers, while commands take whole cells.
    const auto cell = [](FixedVector2 position) { return CellPosition{position.X.ToInt(), position.Y.ToInt()}; };
    const GuideStepCells& cells = step.Cells();
    using enum GuideStepFinishEventType;
    // Has to be asked first: a step that ends with a click may have cells too, and a swipe or tap
    // there wouldn't finish it.
    if (step.FinishCondition() == Click || step.FinishCondition() == (Click | DoubleTap))
        return std::make_shared<ClickTutorialCommand>();
    if (!cells.SwapPositions.empty())
        return std::make_shared<SwipeCommand>(cell(cells.SwapPositions[0]), cell(cells.SwapPositions[1]));
    // Cells to tap go before selected ones, which are where a tool is to be used. Only the first
    // cell is needed in either case.
    if (!cells.TapPositions.empty()) return std::make_shared<TapCommand>(cell(cells.TapPositions[0]));
    if (!cells.SelectionPositions.empty()) return std::make_shared<TapCommand>(cell(cells.SelectionPositions[0]));
    // A step without cells that a click doesn't finish is one that offers a tool, so the tool is
    // taken.
    return std::make_shared<SelectBoosterCommand>(BoosterChoice{step.BoosterType()});
}

/// Returns a swap of two chips, or null. It spends no special piece, and mostly matches nothing.
std::shared_ptr<const ICommand> AnyMove(const Board& board) {
    const auto isChip = [&](CellPosition cell) { return board.GetCell(cell)->GetFirstObject<IChipCellObject>(); };
    // Takes the first suitable swap in the board's order, so the choice is the same on each run of
    // a seed.
    for (const auto& [from, to] : board.GetComponent<MatchBoardComponent>()->GetSwaps())
        if (isChip(from) && isChip(to)) return std::make_shared<SwipeCommand>(from, to);
    return nullptr;
}

TEST(Guide, ShowsPossibleMovesInAllLevelsOfTheGame) {
    int guided = 0;
    for (auto& [name, level] : GameLevels())
        for (int seed = 0; seed < 5; ++seed) {
            SCOPED_TRACE(name + " " + std::to_string(seed));
            Game game(GameLevelRules(), level, {.RandomSeed = seed});
            const auto& guide = *game.Board().GetComponent<IGuideBoardComponent>();
            // Leaves only the loop over the seeds: a level without a guide has none for the other
            // seeds either.
            if (!guide.HasTutorial()) break;
            const GuideStepProcessor* step = nullptr;
            int moves = 0, spent = 0, steps = 0, ticksToWait = 0;
            const Base::Connection started = guide.ActivateGuideStep.Subscribe([&](auto& next) {
                step = &next;
                // 60 ticks of 20 ms are 1200 ms, more than the 1000 ms for which a new step
                // ignores clicks.
                ticksToWait = 60;
                ++steps;
                // Counts the steps that show a swap or a tap, each of which should cost a move.
                moves += !next.Cells().SwapPositions.empty() || !next.Cells().TapPositions.empty();
            });
            const Base::Connection spend =
                game.Board().GetComponent<ILevelObjectivesBoardComponent>()->MoveSpend.Subscribe(
                    [&](auto&&...) { ++spent; });
            game.Start();
            game.Board().StartGameplay();
            const int stepCount = static_cast<int>(guide.Data().StepDatas.size());
            int ticksAfterEnd = 0;
            // At most 1500 * 20 ms = 30 seconds per game. After the last step has been answered,
            // 100 more ticks give the guide 2 seconds to close.
            for (int tick = 0; tick < 1500 && ticksAfterEnd < 100; ++tick) {
                if (!step && steps == stepCount) {
                    ++ticksAfterEnd;
                } else if (--ticksToWait < 0) {
                    // The pointer is cleared as it is used, so each step is answered once. It is
                    // set again when the next step starts.
                    if (step)
                        game.Action(CommandFor(*std::exchange(step, nullptr)));
                    else if (const auto move = AnyMove(game.Board())) // the next step waits for a move of the player
                        game.Action(move);
                    // Gives the board 3 seconds to rest after a command, unless a new step starts
                    // sooner and sets its own wait.
                    ticksToWait = 150;
                }
                game.Tick(DeltaTime(20));
            }
            EXPECT_FALSE(guide.HasActiveTutorialStep());
            // Equality shows that each step was really displayed. One that was passed over as
            // impossible would not have been counted.
            EXPECT_EQ(steps, stepCount);
            // A swap that matches nothing costs no move and would make this fail. More moves than
            // guided ones are fine, as AnyMove() spends some in between.
            EXPECT_GE(spent, moves);
            ++guided;
        }
    // Without this the test would pass even if not one level had a guide.
    EXPECT_GT(guided, 0);
}

TEST(Guide, IsStoredWithTheLevel) {
    OrderedSerializer::DataClasses classes;
    // The steps are stored behind pointers to their base class, so the reader has to know the
    // classes in order to create the right ones.
    AddMatch3Classes(classes);
    GuideBoardComponentData guide;
    guide.StepDatas = {MoveStep({{2, 2}, {2, 1}}), ScreenStep("Goal"), BoardStep("BonusCombo", {{1, 1}}, true)};
    guide.StepDatas[0]->TextId = "swipe";
    const auto bytes = DataSerializer::Serialize(&guide);
    const auto read = DataSerializer(classes).Deserialize<GuideBoardComponentData>(bytes);
    // Writing the copy again and comparing bytes covers all stored fields at once; the checks
    // below name a few to show that the content is really there.
    EXPECT_EQ(DataSerializer::Serialize(read.get()), bytes);
    ASSERT_EQ(read->StepDatas.size(), 3u);
    EXPECT_EQ(read->StepDatas[0]->TextId, "swipe");
    EXPECT_EQ(read->StepDatas[2]->GuideId(), "BonusCombo");
}
