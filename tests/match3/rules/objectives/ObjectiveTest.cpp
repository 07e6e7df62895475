/*
 * Runs small levels to check how goals count removed pieces, when they change state, and what the
 * level checks report about goals that don't fit the board. The fixture builds a player around one
 * goal, records its updates and compares a short text of progress and state after pieces die and
 * time runs. The remaining tests build their own players, mostly to look goals up, change them or
 * collect the texts of reported problems. Rules and level data are changed before the player is
 * built from them.
 */
#include "match3/rules/objectives/GoalParameters.h"
#include "match3/rules/objectives/GoalSource.h"
#include "match3/rules/objectives/GoalsControl.h"
#include "match3/rules/spawning/GlobalEmitConfigure.h"
#include "puzzle/diagnostics/ProblemList.h"
#include "tests/match3/rules/playing/Play.h"

#include <gmock/gmock.h>

namespace Play {
namespace {

using testing::ElementsAre;

/// Returns "progress of initial value, state". The states are 1: in progress, 2: completed in the region, 3: completed.
std::string Describe(const ILevelObjective& objective) {
    return std::to_string(objective.Progress()) + " of " + std::to_string(objective.InitialValue()) + ", " +
           std::to_string(static_cast<int>(objective.State()));
}

class ObjectiveTest : public testing::Test {
protected:
    // Can be called again within a test: the new player replaces the old one, and the objective
    // pointer and the connection are then taken from the new one. The level has three moves.
    // Recorded update sizes are not cleared, so they add up over several calls.
    void Begin(const std::vector<std::string>& rows, std::shared_ptr<ILevelObjectiveData> goal) {
        player = std::make_unique<Player>(MakeLevel(rows, {std::move(goal)}, {Moves(3)}));
        objective = player->objectives.ObjectivesToWin()[0];
        connection = objective->Updated.Subscribe([this](auto&, const LevelObjectiveUpdateData* data) {
            // An update without data is recorded as -1, which keeps it apart from an update whose
            // list of pieces is empty, recorded as 0.
            updateSizes.push_back(data ? static_cast<int>(data->ReasonToIncrement.size()) : -1);
        });
    }

    void Kill(int x, int y) { player->At(x, y).FindTopObject()->Die(); }

    std::unique_ptr<Player> player;
    ILevelObjective* objective = nullptr;
    std::vector<int> updateSizes; // how many pieces each update was about
    // Declared last, so it is destroyed first: the subscription ends before the vector that its
    // callback writes to and before the player that owns the objective.
    Base::Connection connection;
};

TEST_F(ObjectiveTest, CollectsTheGivenNumber) {
    Begin({"rrgrr"}, Collect(4, ColorEnum::Red));
    // Progress of this goal is what remains, so it runs down from the initial value to 0.
    EXPECT_EQ(Describe(*objective), "4 of 4, 1");
    Kill(0, 0);
    Kill(1, 0);
    Kill(2, 0); // of another colour
    player->Run(20);
    EXPECT_EQ(Describe(*objective), "2 of 4, 1");
    Kill(3, 0);
    Kill(4, 0);
    player->Run(10);
    EXPECT_EQ(Describe(*objective), "0 of 4, 3");
    // Pieces that die together arrive as one update: two kills of red pieces, then two more, give
    // the sizes 2 and 2. The green piece killed along with the first two is not in the count.
    EXPECT_THAT(updateSizes, ElementsAre(2, 2));
}

TEST_F(ObjectiveTest, RegionalGoalIsCompletedWhenNoPieceIsLeft) {
    Begin({"rg"}, Collect(2, ColorEnum::Red));
    Kill(0, 0);
    player->Run(10);
    // One of the two wanted pieces was on the board and nothing can bring another, so the goal
    // stops at 1 with the state for its region, while the level itself goes on.
    EXPECT_EQ(Describe(*objective), "1 of 2, 2");
    EXPECT_TRUE(player->state.IsPlaying());
}

TEST_F(ObjectiveTest, CollectsAllPiecesOfTheBoard) {
    Begin({"rgr"}, std::make_shared<CollectAllCellObjectsObjectiveData>(Group(CrackerData())));
    // With no cracker on the board the initial value is 0, and the goal is complete from the
    // start.
    EXPECT_EQ(Describe(*objective), "0 of 0, 3");
    Begin({"!g!"}, std::make_shared<CollectAllCellObjectsObjectiveData>(Group(CrackerData())));
    EXPECT_EQ(Describe(*objective), "2 of 2, 1");
    player->At(0, 0).FindTopObject()->Release(); // it counts however pieces disappear
    player->Run(10);
    EXPECT_EQ(Describe(*objective), "1 of 2, 1");
    Kill(2, 0);
    player->Run(10);
    EXPECT_EQ(Describe(*objective), "0 of 2, 3");
    // The initial value comes from the pieces on the board, and this goal refuses a progress set
    // from outside by throwing.
    EXPECT_THROW(objective->SetProgressExternal(1, false), std::logic_error);
}

// A bonus goal counts up from 0, unlike the other goals here. The flag passed to its data decides
// what ends it: in the first half the spent moves, in the second the lack of further pieces.
TEST_F(ObjectiveTest, BonusGoalCollectsAsManyAsTheMovesAllow) {
    Begin({"!g!!!"}, std::make_shared<BonusLevelObjectiveData>(Group(CrackerData()), false));
    EXPECT_EQ(player->objectives.BonusLevelObjective(), objective);
    for (const int x : {0, 2, 3}) {
        player->Tap({x, 0});
        player->Run(20);
    }
    // Three taps use up the three moves, so the goal is complete at 3 although a fourth cracker is
    // still at x = 4.
    EXPECT_EQ(Describe(*objective), "3 of 0, 3");

    Begin({"!g!"}, std::make_shared<BonusLevelObjectiveData>(Group(CrackerData()), true));
    // Killing a piece directly is not a tap, so no move is played in this half. After the first of
    // two crackers the goal is still in progress, and after the second it is complete.
    Kill(0, 0);
    player->Run(10);
    EXPECT_EQ(Describe(*objective), "1 of 0, 1");
    Kill(2, 0);
    player->Run(10);
    EXPECT_EQ(Describe(*objective), "2 of 0, 3");
}

TEST_F(ObjectiveTest, MovesCanBeAddedAndRemoved) {
    // There is no blue piece on the board, so neither tap makes progress on the goal while the
    // moves are being counted.
    Begin({"r!!"}, Collect(1, ColorEnum::Blue));
    std::vector<std::pair<int, bool>> moves;
    const auto spent =
        player->objectives.MoveSpend.Subscribe([&](int left, bool isPlayed) { moves.emplace_back(left, isPlayed); });
    player->Tap({1, 0});
    player->Run(10);
    // Setting the moves from outside also raises the event, but with false for the played flag.
    // The count goes from 3 to 2 by the first tap, is set to 7, and goes to 6 by the second tap.
    player->objectives.UserActionObjective()->SetProgressExternal(7, true);
    player->Tap({2, 0});
    player->Run(10);
    EXPECT_THAT(moves, ElementsAre(std::pair(2, true), std::pair(7, false), std::pair(6, true)));
}

TEST(LevelObjectivesTest, AreReadFromTheTextOfALevel) {
    // Builds a whole player for each goal text. The type is returned by value, so it outlives the
    // player local to the lambda.
    const auto kindOf = [](const std::string& goal) {
        Player player(ReadLevelText("seeds 1\nmoves 9\n" + goal + "\ni = growingice\nc = coin\nboard\n..i\n.c.\n"));
        return player.objectives.ObjectivesToWin()[0]->ObjectiveType();
    };
    EXPECT_EQ(kindOf("goal 1 coin"), LevelObjectiveType::CollectNObjects);
    EXPECT_EQ(kindOf("goal all growingice"), LevelObjectiveType::CollectAllObjects);
    EXPECT_EQ(kindOf("kind bonus\ngoal coin"), LevelObjectiveType::BonusObjective);
}

// A piece can count for a goal without being what the goal names: here crackers are given a
// parameter that links them to green chips, so they count for the green goal.
TEST(LevelObjectivesTest, KnowsWhichPiecesCountForItsGoals) {
    auto rules = MakeRules();
    // The lookup gives read access only, hence the cast. The parameter has to be in place before
    // the player is built from these rules.
    auto& cracker = const_cast<CrackerFeature&>(*rules->FindFeature<CrackerFeature>());
    auto releasesGreen = std::make_shared<GoalGroupFeatureParameter>();
    releasesGreen->GoalEntities = Group(ChipCellObjectData(ColorEnum::Green));
    cracker.AddParameter(releasesGreen);
    Player player(MakeLevel({"rg!"}, {Collect(1, ColorEnum::Green)}), rules);
    const auto isObjective = [&](int x, bool includingCompleted) {
        return player.objectives.IsObjective(*player.At(x, 0).FindTopObject(), includingCompleted);
    };
    EXPECT_FALSE(isObjective(0, true));
    EXPECT_TRUE(isObjective(1, false));
    EXPECT_TRUE(isObjective(2, false));
    // The goal asks for one green chip, so this kill completes it. From then on the cracker counts
    // only if completed goals are included.
    player.At(1, 0).FindTopObject()->Die();
    player.Run(10);
    EXPECT_FALSE(isObjective(2, false));
    EXPECT_TRUE(isObjective(2, true));

    // The lookup needs both the kind of goal and the element's id to match: a goal for a number of
    // chips is found, one for all chips is not. The cracker has no goal of its own, even though it
    // counts for the green one.
    EXPECT_TRUE(player.objectives.GetLevelWinObjectiveByTypeId<CollectNCellObjectsObjectiveData>("Chip"));
    EXPECT_FALSE(player.objectives.GetLevelWinObjectiveByTypeId<CollectAllCellObjectsObjectiveData>("Chip"));
    EXPECT_FALSE(player.objectives.GetLevelWinObjectiveByTypeId("Cracker"));

    // The red chip has a group although the goal asks for green, so colour does not decide here.
    // The token that stands for the player's moves has one as well.
    EXPECT_TRUE(LevelObjectivesRules::FindGroup(player.game, std::make_shared<ChipCellObjectData>(ColorEnum::Red)));
    EXPECT_FALSE(LevelObjectivesRules::FindGroup(player.game, std::make_shared<CrackerData>()));
    EXPECT_TRUE(LevelObjectivesRules::FindGroup(player.game, UserActionTokenCellObjectData::Instance()));
}

TEST(LevelObjectivesTest, ChangedGoalReplacesAllOfItsType) {
    const auto crackers = Group(CrackerData());
    const auto some = std::make_shared<CollectNCellObjectsObjectiveData>(3, crackers);
    // The same goal data is used twice, with a goal for violet chips between them, to show that a
    // change reaches both and leaves the other goal and the order alone.
    Player player(MakeLevel({"rg!"}, {some, Collect(99, ColorEnum::Violet), some}));
    const auto counts = [&] {
        std::vector<int> all;
        for (const ILevelObjective* goal : player.objectives.ObjectivesToWin()) all.push_back(goal->InitialValue());
        return all;
    };
    player.objectives.ChangeGoal(crackers, 5);
    EXPECT_EQ(counts(), (std::vector{5, 99, 5}));
    // A value of 0 removes the goals of this group instead of leaving them with nothing to
    // collect.
    player.objectives.ChangeGoal(crackers, 0);
    EXPECT_EQ(counts(), std::vector{99});
    // No cracker goal is left to change, so a new one is added at the end, behind the violet goal.
    player.objectives.ChangeGoal(crackers, 4);
    EXPECT_EQ(counts(), (std::vector{99, 4}));
}

TEST(LevelObjectivesTest, RulesCanRequireAGoalForAnElement) {
    auto rules = MakeRules();
    auto demand = std::make_shared<GoalFeatureParameter>();
    demand->Value = GoalStatus::Always;
    const_cast<CrackerFeature&>(*rules->FindFeature<CrackerFeature>()).AddParameter(demand);
    // Checks a level that has two crackers on the board and one more among the emitter's chances,
    // and returns the problems that mention crackers. Other problems of the level are filtered out
    // so that they can't disturb the comparison.
    const auto complaints = [&](std::shared_ptr<ILevelObjectiveData> goal) {
        auto level = MakeLevel({"!r!"}, {std::move(goal)});
        auto emission = std::make_shared<GlobalEmitConfigureBoardComponentData>();
        emission->DefaultPreset->Chances = {std::make_shared<EmitChanceData>(1, std::make_shared<CrackerData>())};
        level->GameData->BoardData->BoardComponents.push_back(emission);
        Player player(level, rules);
        ProblemList problems;
        CheckObjectives(player.objectives, problems);
        std::vector<std::string> texts;
        for (auto& problem : problems.AllProblems())
            if (problem.Text.find("Cracker") != std::string::npos) texts.push_back(problem.Text);
        return texts;
    };
    const std::string onBoard = "Cracker not found in win objectives";
    // A goal for red chips gives one complaint for each of the two crackers on the board and one
    // for the emitter's chance preset.
    EXPECT_THAT(
        complaints(Collect(1, ColorEnum::Red)),
        ElementsAre(onBoard, onBoard, "Chance preset with id Cracker with goal feature parameter has no goal set up"));
    // A goal for a single cracker settles all three complaints; its number doesn't have to cover
    // every cracker.
    EXPECT_THAT(complaints(std::make_shared<CollectNCellObjectsObjectiveData>(1, Group(CrackerData()))), ElementsAre());
}

TEST(LevelObjectivesTest, ReportsGoalsThatCannotBeReached) {
    // The board holds two red chips and one green chip and has no spawner, so the emitted element
    // is merely listed as a chance and can't reach the board. Each case pairs a goal with such an
    // element.
    const auto complaints = [](std::shared_ptr<ILevelObjectiveData> goal, std::shared_ptr<ICellObjectData> emitted) {
        auto level = MakeLevel({"rgr"}, {std::move(goal)}); // without any spawner
        auto emission = std::make_shared<GlobalEmitConfigureBoardComponentData>();
        emission->DefaultPreset->Chances = {std::make_shared<EmitChanceData>(1, std::move(emitted))};
        level->GameData->BoardData->BoardComponents.push_back(emission);
        Player player(level);
        ProblemList problems;
        CheckObjectives(player.objectives, problems);
        std::vector<std::string> texts;
        for (auto& problem : problems.AllProblems()) texts.push_back(problem.Text);
        return texts;
    };
    const auto cracker = std::make_shared<CrackerData>();
    const auto red = std::make_shared<ChipCellObjectData>(ColorEnum::Red);
    const auto all = std::make_shared<CollectAllCellObjectsObjectiveData>(Group(CrackerData()));
    EXPECT_THAT(complaints(all, red), ElementsAre("There is no objects on board and not presets in spawner and has no "
                                                  "presets for objectives with id Cracker"));
    // The crackers are now listed as a chance, which brings two other complaints: the chance is
    // not limited, as a goal for all pieces requires, and there is no spawner to deliver them.
    EXPECT_THAT(complaints(all, cracker),
                ElementsAre("objective collect all must be used with limited or not spawned object",
                            "do not have spawners with object to complete objectives"));
    // The two red chips on the board cover a goal of 2. A goal of 3 needs one more, and the two
    // cases after this differ in whether the emitter lists red: if it does, the spawner is what is
    // missing, otherwise the pieces themselves are.
    EXPECT_THAT(complaints(Collect(2, ColorEnum::Red), red), ElementsAre());
    EXPECT_THAT(complaints(Collect(3, ColorEnum::Red), red),
                ElementsAre("do not have spawners with object to complete objectives"));
    EXPECT_THAT(complaints(Collect(3, ColorEnum::Red), cracker),
                ElementsAre("not enough objects to complete objective"));
}

TEST(LevelObjectivesTest, GoalMustCountAllPieces) {
    const auto complaints = [](std::shared_ptr<ILevelObjectiveData> goal) {
        Player player(MakeLevel({"!r!"}, {std::move(goal)}));
        ProblemList problems;
        // Each cracker stands for three chips here. With two crackers on the board the goal has to
        // be 2 * 3 = 6; the red chip that is already there is not added.
        CheckCollectNObjective(player.game.Board(), problems, "Cracker", "Chip", 3);
        std::vector<std::string> texts;
        for (auto& problem : problems.AllProblems()) texts.push_back(problem.Text);
        return texts;
    };
    EXPECT_THAT(complaints(Collect(6, ColorEnum::Red)), ElementsAre());
    EXPECT_THAT(complaints(Collect(5, ColorEnum::Red)), ElementsAre("Value to collect all Chip is incorrect"));
    // A goal for all chips has no number to compare, so it is reported as the wrong type and also
    // as if there were no goal for chips.
    EXPECT_THAT(
        complaints(std::make_shared<CollectAllCellObjectsObjectiveData>(Group(ChipCellObjectData(ColorEnum::Red)))),
        ElementsAre("Incorrect goal type for Chip", "There is no Chip in goals detected"));
}

} // namespace
} // namespace Play
