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

#include <gtest/gtest.h>

using namespace Play;
using enum InGameBoosterType;

namespace {

using Steps = std::vector<std::shared_ptr<GuideStepData>>;

std::shared_ptr<Match3GuideStepData> Step(std::vector<FixedVector2> swap = {}, std::vector<FixedVector2> tap = {}) {
    auto step = std::make_shared<Match3GuideStepData>();
    step->SwapPositions = std::move(swap);
    step->TapPositions = std::move(tap);
    return step;
}
std::shared_ptr<GuideStepData> Say(std::string_view id) {
    auto step = std::make_shared<CustomGuideStepData>();
    step->Id = id;
    return step;
}
std::shared_ptr<GuideStepData> Show(std::string_view id, std::vector<FixedVector2> cells = {}, bool isLater = false) {
    auto step = std::make_shared<CustomM3GuideStepData>();
    step->Id = id;
    step->SelectionPositions = std::move(cells);
    step->IsAdditional = isLater;
    return step;
}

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
    GuidedPlayer(const std::vector<std::string>& rows, Steps steps)
        : game(MakeRules(), LevelWith(rows, std::move(steps))) {
        connections +=
            Guide.ActivateGuideStep.Subscribe([this](auto& step) { Told += std::string(step.GuideId()) + " "; });
        connections += Guide.TutorialStepFinished.Subscribe([this] { Told += "next "; });
        connections += Guide.TutorialFinished.Subscribe([this] { Told += "end "; });
        game.Start();
        Do<StartGameplayCommand>();
        while (Told.empty() && game.CurrentTime() < Time(5000)) Run(10);
    }

    template <class T, class... Args>
    void Do(const Args&... args) {
        game.Action(std::make_shared<T>(args...));
        Run(10);
    }
    void Run(int milliseconds) {
        for (int time = 0; time < milliseconds; time += 10) game.Tick(DeltaTime(10));
    }
    std::string WhatIsTold() { return std::exchange(Told, {}); }
    int MovesLeft() { return board.GetComponent<ILevelObjectivesBoardComponent>()->UserActionObjective()->Progress(); }

    Game game;
    Board& board = game.Board();
    IGuideBoardComponent& Guide = *board.GetComponent<IGuideBoardComponent>();
    const IInGameBoostersBoardComponent& Boosters = *board.GetComponent<IInGameBoostersBoardComponent>();

private:
    std::string Told;
    Base::Connections connections;
};

const std::vector<std::string> Rows = {"gbrgb", "rrgbb", "bggrg"};
const CellPosition Up{2, 2}, Middle{2, 1}, Right{3, 1};

} // namespace

TEST(Guide, AllowsOnlyTheMoveThatItShows) {
    GuidedPlayer player(Rows, {Step({{2, 2}, {2, 1}}), Say("Goal")});
    EXPECT_EQ(player.WhatIsTold(), "Match3 ");
    player.Do<SwipeCommand>(Middle, Right);
    player.Do<TapCommand>(Up);
    player.Do<ClickTutorialCommand>(true);
    player.Run(1000);
    EXPECT_EQ(player.WhatIsTold(), "");
    EXPECT_EQ(player.MovesLeft(), 5);

    player.Do<SwipeCommand>(Up, Middle);
    EXPECT_EQ(player.WhatIsTold(), "next ");
    EXPECT_TRUE(player.Guide.HasActiveTutorialStep());
    player.Run(3000); // the board has come to rest
    EXPECT_EQ(player.WhatIsTold(), "Goal ");
    EXPECT_EQ(player.MovesLeft(), 4);

    player.Do<ClickTutorialCommand>(false);
    EXPECT_EQ(player.WhatIsTold(), "end ");
    player.Run(200);
    player.Do<SwipeCommand>(Middle, Right); // any move, even one that goes back
    EXPECT_FALSE(player.Guide.HasActiveTutorialStep());
}

TEST(Guide, QuickTapsDoNotSkipSteps) {
    GuidedPlayer player(Rows, {Say("Goal"), Say("Moves")});
    player.WhatIsTold();
    const auto click = [&](int after) {
        player.Run(after);
        player.Do<ClickTutorialCommand>(true);
        return player.WhatIsTold();
    };
    EXPECT_EQ(click(0), "");
    EXPECT_EQ(click(600), "next Moves ");
    EXPECT_EQ(click(600), "");
    EXPECT_EQ(click(600), "end ");
}

TEST(Guide, CanBeSwitchedOffAtAnyTime) {
    GuidedPlayer player(Rows, {Step({{2, 2}, {2, 1}}), Say("Goal"), Show("BonusActivate", {}, true)});
    player.WhatIsTold();
    player.Do<DisableTutorialCommand>();
    EXPECT_EQ(player.WhatIsTold(), "end ");
    player.Do<SwipeCommand>(Middle, Right);
    player.Run(3000);
    player.Do<SwipeCommand>(Up, Middle);
    player.Run(3000);
    EXPECT_EQ(player.WhatIsTold(), "");
    EXPECT_EQ(player.MovesLeft(), 4);
}

TEST(Guide, SkipsImpossibleMoves) {
    GuidedPlayer player(Rows, {Step({{2, 2}, {4, 2}}), Step({}, {{7, 7}}), Show("BoosterSingleApply", {{9, 9}}),
                               Step({{2, 2}, {2, 1}})});
    EXPECT_EQ(player.WhatIsTold(), "next next next Match3 ");
    player.Do<SwipeCommand>(Up, Middle);
    EXPECT_EQ(player.WhatIsTold(), "end ");
}

TEST(Guide, SkipsUnknownSteps) {
    GuidedPlayer player(Rows, {Say("Nonsense"), Step({{2, 2}, {2, 1}}), nullptr, Show("Goal"), Say("Moves")});
    EXPECT_EQ(player.WhatIsTold(), "next Match3 ");
    player.Do<SwipeCommand>(Up, Middle);
    player.Run(3000);
    EXPECT_EQ(player.WhatIsTold(), "next next Moves ");
}

TEST(Guide, DeselectsItsToolAtTheEnd) {
    GuidedPlayer player(Rows, {Say("Goal"), Show("BoosterSingleApply", {{1, 1}}, true)});
    player.WhatIsTold();
    player.Run(600);
    player.Do<ClickTutorialCommand>(true);
    EXPECT_EQ(player.WhatIsTold(), "next end ");
    EXPECT_FALSE(player.Boosters.SelectedBooster().HasSelected());
}

TEST(Guide, GivesThePlayerAToolToTry) {
    for (const auto& [booster, takesIt] : {std::pair(Single, true), std::pair(Horizontal, false)}) {
        const std::string name = "Booster" + Base::NameOf(booster);
        GuidedPlayer player(Rows, {Say(name), Show(name + "Apply", {{1, 1}})});
        EXPECT_EQ(player.WhatIsTold(), name + " ");
        EXPECT_EQ(player.Boosters.InfinityBooster().Type, booster);
        player.Do<SelectBoosterCommand>(takesIt ? BoosterChoice{booster} : BoosterChoice()); // given in both cases
        EXPECT_EQ(player.WhatIsTold(), "next " + name + "Apply ");
        player.Do<SelectBoosterCommand>(); // the player can't put it down
        EXPECT_EQ(player.Boosters.SelectedBooster().Type, booster);
        player.Do<TapCommand>(CellPosition{1, 1});
        EXPECT_EQ(player.WhatIsTold(), "end ");
        player.Run(3000);
        player.Do<SelectBoosterCommand>(); // as the screen does after its use
        EXPECT_TRUE(player.board.GetComponent<ISelectionBoardComponent>()->SelectionActivity());
        EXPECT_EQ(player.MovesLeft(), 5);
    }
}

TEST(Guide, GivesTheNextToolWhenTheFirstIsFinished) {
    for (const auto& [booster, isGiven] : {std::pair(Single, true), {Single, false}, {Shuffle, true}}) {
        const std::string name = "Booster" + Base::NameOf(booster);
        const std::string next = isGiven ? "BoosterHorizontal" : "BoosterHorizontalApply";
        GuidedPlayer player(Rows, {Say(name), Show(name + "Apply", {{1, 1}}), Show("BonusActivate", {}, true),
                                   isGiven ? Say(next) : Show(next, {{1, 1}})});
        std::vector<BoosterApplyEvent> used;
        const Base::Connection screen =
            player.game.EventBus().Subscribe<BoosterApplyEvent>([&](const BoosterApplyEvent& event) {
                used.push_back(event);
                player.game.Action(std::make_shared<SelectBoosterCommand>());
            });
        player.Do<SelectBoosterCommand>(BoosterChoice{booster});
        player.Do<TapCommand>(CellPosition{1, 1});
        if (booster == Shuffle) player.Do<ActivateJesterCapBoosterCommand>(true);
        player.Run(3000);
        EXPECT_EQ(player.WhatIsTold(), name + " next " + name + "Apply next next " + next + " ");
        ASSERT_EQ(used.size(), 1u);
        EXPECT_TRUE(used[0].IsInfinity) << "the booster of the guide has to be free";
        EXPECT_EQ((isGiven ? player.Boosters.InfinityBooster() : player.Boosters.SelectedBooster()).Type, Horizontal);
    }
}

TEST(Guide, ContinuesWhileAToolIsStillActive) {
    GuidedPlayer player(Rows, {Say("BoosterSingle"), Show("BoosterSingleApply", {{1, 1}}), Say("Goal")});
    player.Do<SelectBoosterCommand>(BoosterChoice{Single});
    player.Do<TapCommand>(CellPosition{1, 1});
    EXPECT_EQ(player.WhatIsTold(), "BoosterSingle next BoosterSingleApply next Goal ");
}

TEST(Guide, WaitsUntilTheBoardHasWhatItExplains) {
    for (const bool isSwitchedOff : {false, true}) {
        // After the strike of the hammer, a move can make a rocket.
        GuidedPlayer player(
            {"gbrgb", "rrgrb", "bggbg", "yyvyv"},
            {Say("BoosterSingle"), Show("BoosterSingleApply", {{0, 0}}), Show("BonusCreate"), Say("Goal")});
        player.Do<SelectBoosterCommand>(BoosterChoice{Single});
        player.Do<TapCommand>(CellPosition{0, 0});
        EXPECT_EQ(player.WhatIsTold(), "BoosterSingle next BoosterSingleApply next ");
        EXPECT_TRUE(player.Guide.HasActiveTutorialStep());
        if (isSwitchedOff) player.Do<DisableTutorialCommand>();
        player.Run(3000);
        EXPECT_EQ(player.WhatIsTold(), isSwitchedOff ? "end " : "BonusCreate ") << "the step has to come in its turn";
        EXPECT_EQ(player.Guide.HasActiveTutorialStep(), !isSwitchedOff);
    }
}

TEST(Guide, ExplainsSpecialPiecesWhenTheyAreCreated) {
    // The first move makes a rocket.
    GuidedPlayer player({"gbrgb", "rrgrb", "bggbg"}, {Step({{2, 2}, {2, 1}}), Show("BonusActivate", {}, true)});
    player.WhatIsTold();
    player.Do<SwipeCommand>(Up, Middle);
    player.Run(3000);
    EXPECT_EQ(player.WhatIsTold(), "next end ");
    player.Do<SwipeCommand>(CellPosition{0, 0}, CellPosition{0, 1}); // another move
    player.Run(3000);
    EXPECT_EQ(player.WhatIsTold(), "BonusActivate ") << "the explanation has to come when the board rests again";
    player.Do<TapCommand>(CellPosition{2, 0}); // taps the rocket where it has fallen to
    EXPECT_EQ(player.WhatIsTold(), "end ");
    player.Run(3000);
    EXPECT_EQ(player.MovesLeft(), 2);
}

TEST(Guide, ExplainsASpecialPieceInTurnIfItCanBeMade) {
    for (const bool canBeMade : {true, false}) {
        GuidedPlayer player(canBeMade ? std::vector<std::string>{"gbrgb", "rrgrb", "bggbg"} : Rows,
                            {Show("BonusCreate"), Step({{2, 2}, {2, 1}})});
        EXPECT_EQ(player.WhatIsTold(), canBeMade ? "BonusCreate " : "next Match3 ");
        player.Do<SwipeCommand>(Up, Middle);
        EXPECT_EQ(player.WhatIsTold(), canBeMade ? "next " : "end ");
    }
    GuidedPlayer player({"gbrgb", "rrgrb", "bggbg"}, {Step({{2, 2}, {2, 1}}), Show("BonusActivate"), Say("Goal")});
    player.WhatIsTold();
    player.Do<SwipeCommand>(Up, Middle);
    player.Run(3000);
    EXPECT_EQ(player.WhatIsTold(), "next BonusActivate ") << "the special piece exists, so it has to be explained";
}

TEST(Guide, IsSilentDuringTheCelebration) {
    GuidedPlayer player({"gbrgb", "rrgrb", "bggbg"}, {Step({{2, 2}, {2, 1}}), Show("BonusActivate", {}, true)});
    player.WhatIsTold();
    player.Do<SwipeCommand>(Up, Middle);
    player.Do<ChangeGameStateCommand>(true);
    player.Run(3000);
    EXPECT_EQ(player.WhatIsTold(), "next end ");
}

TEST(Guide, PlayerCanContinueWithoutConfirmingATool) {
    for (const bool isWanted : {true, false}) {
        GuidedPlayer player({"royybroyy", "gbroygbrg", "rgyvbroyb", "gbroygbrg", "royybvoyy", "gbroygbrg", "rgyybroyb"},
                            {Say("BoosterShuffle"), Show("BoosterShuffleApply")});
        int rowsOfFive = 0;
        const Base::Connection matched = player.board.GetComponent<MatchBoardComponent>()->Matched.Subscribe(
            [&](auto& cells) { rowsOfFive += cells.size() >= 5; });
        player.Do<SelectBoosterCommand>(BoosterChoice{Shuffle});
        EXPECT_EQ(player.WhatIsTold(), "BoosterShuffle next BoosterShuffleApply ");
        player.Do<ActivateJesterCapBoosterCommand>(isWanted);
        player.Run(3000);
        EXPECT_EQ(rowsOfFive >= 2, isWanted) << "the guided reshuffle has to make long matches";
        player.Do<SelectBoosterCommand>(); // as the screen does
        EXPECT_EQ(player.WhatIsTold(), "end ");
        EXPECT_TRUE(player.board.GetComponent<ISelectionBoardComponent>()->SelectionActivity());
        EXPECT_TRUE(player.Boosters.IsInteractable());
    }
}

TEST(Guide, CheckPlaysStepsWithTools) {
    ProblemList problems;
    CheckGuide(
        MakeRules(),
        LevelWith(Rows, {Say("BoosterMove"), Show("BoosterMoveApply", {{2, 2}, {2, 1}}), Say("BoosterShuffle"),
                         Show("BoosterShuffleApply"), Say("BoosterSingle"), Say("Goal"), Step({{2, 2}, {4, 2}})}),
        problems);
    ASSERT_EQ(problems.AllProblems().size(), 1u);
    EXPECT_EQ(problems.AllProblems()[0].Text, "guide, step 7: this move is not possible");
}

/// Returns the command that a step asks for.
std::shared_ptr<const ICommand> Follow(const GuideStepProcessor& step) {
    const auto cell = [](FixedVector2 position) { return CellPosition{position.X.ToInt(), position.Y.ToInt()}; };
    const GuideStepCells& cells = step.Cells();
    using enum GuideStepFinishEventType;
    if (step.FinishCondition() == Click || step.FinishCondition() == (Click | DoubleTap))
        return std::make_shared<ClickTutorialCommand>();
    if (!cells.SwapPositions.empty())
        return std::make_shared<SwipeCommand>(cell(cells.SwapPositions[0]), cell(cells.SwapPositions[1]));
    if (!cells.TapPositions.empty()) return std::make_shared<TapCommand>(cell(cells.TapPositions[0]));
    if (!cells.SelectionPositions.empty()) return std::make_shared<TapCommand>(cell(cells.SelectionPositions[0]));
    return std::make_shared<SelectBoosterCommand>(BoosterChoice{step.BoosterType()});
}

/// Returns a swap of two chips, or null. It spends no special piece, and mostly matches nothing.
std::shared_ptr<const ICommand> AnyMove(const Board& board) {
    const auto isChip = [&](CellPosition cell) { return board.GetCell(cell)->GetFirstObject<IChipCellObject>(); };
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
            if (!guide.HasTutorial()) break;
            const GuideStepProcessor* step = nullptr;
            int moves = 0, spent = 0, steps = 0, patience = 0;
            const Base::Connection started = guide.ActivateGuideStep.Subscribe([&](auto& next) {
                step = &next;
                patience = 60; // ticks
                ++steps;
                moves += !next.Cells().SwapPositions.empty() || !next.Cells().TapPositions.empty();
            });
            const Base::Connection spend =
                game.Board().GetComponent<ILevelObjectivesBoardComponent>()->MoveSpend.Subscribe(
                    [&](auto&&...) { ++spent; });
            game.Start();
            game.Board().StartGameplay();
            const int wanted = static_cast<int>(guide.Data().StepDatas.size());
            for (int tick = 0, idle = 0; tick < 1500 && idle < 100; ++tick) {
                idle = steps == wanted && !step ? idle + 1 : 0;
                if (step && --patience < 0) {
                    game.Action(Follow(*std::exchange(step, nullptr)));
                    patience = 150;
                } else if (!step && steps < wanted && --patience < 0) { // the next step waits for a move of the player
                    if (const auto move = AnyMove(game.Board())) game.Action(move);
                    patience = 150;
                }
                game.Tick(DeltaTime(20));
            }
            EXPECT_FALSE(guide.HasActiveTutorialStep());
            EXPECT_EQ(steps, wanted);
            EXPECT_GE(spent, moves);
            ++guided;
        }
    EXPECT_GT(guided, 0);
}

TEST(Guide, IsStoredWithTheLevel) {
    OrderedSerializer::DataClasses classes;
    AddMatch3Classes(classes);
    GuideBoardComponentData guide;
    guide.StepDatas = {Step({{2, 2}, {2, 1}}), Say("Goal"), Show("BonusCombo", {{1, 1}}, true)};
    guide.StepDatas[0]->TextId = "swipe";
    const auto bytes = DataSerializer::Serialize(&guide);
    const auto read = DataSerializer(classes).Deserialize<GuideBoardComponentData>(bytes);
    EXPECT_EQ(DataSerializer::Serialize(read.get()), bytes);
    ASSERT_EQ(read->StepDatas.size(), 3u);
    EXPECT_EQ(read->StepDatas[0]->TextId, "swipe");
    EXPECT_EQ(read->StepDatas[2]->GuideId(), "BonusCombo");
}
