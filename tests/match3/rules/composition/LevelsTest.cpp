/*
 * Plays whole levels with seeded players and checks that they end, that bonus levels are won, that
 * crowded boards recover and that games are deterministic. For the last, one test records the
 * commands and tick lengths of a game, then starts this program again to replay them and compares
 * the state hashes of each tick. The two processes share only a temporary file and an environment
 * variable, and the replaying test is disabled so that it runs only on request.
 */
#include "match3/rules/board/Chip.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/objectives/LevelSettings.h"
#include "puzzle/levels/DataSerializer.h"
#include "serializer/DataClasses.h"
#include "tests/match3/rules/composition/SeededPlayer.h"

#include <gtest/gtest.h>

#include <cstdio>

namespace Puzzle::Match3 {
namespace {

TEST(LevelsTest, AllLevelsEnd) {
    std::map<LevelEnd, int> outcomes;
    for (auto& [name, level] : SomeGameLevels())
        for (int seed = 0; seed < 8; ++seed) {
            const LevelEnd end = PlayLevel(level, seed).End;
            // NeverRests and NeverEnds both count as hanging.
            EXPECT_TRUE(end == LevelEnd::Won || end == LevelEnd::Lost) << name << " hangs with seed " << seed;
            ++outcomes[end];
        }
    // Both outcomes have to occur, otherwise the check above would say little about one of the two
    // ways to end.
    EXPECT_GT(outcomes[LevelEnd::Won], 20);
    EXPECT_GT(outcomes[LevelEnd::Lost], 2);
}

TEST(LevelsTest, BonusLevelsCannotBeLost) {
    for (auto& [name, level] : GameLevels()) {
        // This game is never started; it only gives access to the type and the objectives of the
        // level.
        const Game game(GameLevelRules(), level);
        if (game.Board().GetComponent<ILevelSettingsBoardComponent>()->Type() != LevelType::Bonus) continue;
        ASSERT_TRUE(game.Board().GetComponent<ILevelObjectivesBoardComponent>()->BonusLevelObjective()) << name;
        for (int seed = 0; seed < 3; ++seed) EXPECT_EQ(PlayLevel(level, seed).End, LevelEnd::Won) << name;
    }
    // A bonus level with moves and a counted goal is refused, and so is an ordinary level whose
    // goal has no count.
    EXPECT_THROW(ReadLevelText("kind bonus\nmoves 9\ngoal 20 coin\nboard\n***\n...\n"), std::runtime_error);
    EXPECT_THROW(ReadLevelText("moves 9\ngoal coin\nboard\n***\n...\n"), std::runtime_error);
}

TEST(LevelsTest, CrowdedBoardsAreReshuffledAndContinue) {
    // Six colours on 4 by 3 cells leave few possible matches, so moves run out often.
    const auto level = ReadLevelText("moves 30\ngoal 25 red\ncolors red orange yellow green blue violet\n"
                                     "board\n****\n....\n....");
    int reshuffles = 0;
    for (int seed = 0; seed < 20; ++seed) {
        const SeededGame game = PlayLevel(level, seed);
        EXPECT_TRUE(game.End == LevelEnd::Won || game.End == LevelEnd::Lost) << "hangs with seed " << seed;
        reshuffles += game.Reshuffles;
    }
    // Over 20 games this demands more than one reshuffle per game on average.
    EXPECT_GT(reshuffles, 20);
}

TEST(LevelsTest, CellsWithPortalsStartWithAPiece) {
    const Game game(GameLevelRules(), ReadLevelText("1 = chip, portal in 1\na = chip, portal out 1\nmoves 9\n"
                                                    "goal 9 red\nboard\n****\n....\n1...\n####\na...\n....\n"));
    // Comparing the two conditions checks both directions: active cells have a chip, and inactive
    // ones have none. The game has not started, so this is the initial filling.
    for (const Cell& cell : game.Board().AllCells())
        EXPECT_EQ(cell.GetFirstObject<IChipCellObject>() != nullptr, cell.IsActive()) << cell.Position().ToString();
}

/// One step of a recorded game: a command, which may be null, and then a tick of so many milliseconds.
struct RecordedStep {
    std::int32_t Milliseconds = 0;
    std::shared_ptr<ICommand> Command;

    // Writing and reading both use this list, so the order of the fields is the format.
    void Serialize(OrderedSerializer::IOrderedSerializer& s) { s.AddAny(Milliseconds, Command); }
};

class RecordedGame : public OrderedSerializer::DataClass<RecordedGame> {
public:
    static constexpr std::string_view Guid = "B4B1E6B0-6E0E-4A0C-9A63-0B0C5B2F6A11";
    std::shared_ptr<LevelData> Level;
    std::vector<RecordedStep> Steps;

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(Level, Steps); }
};

/// Returns the path of the file that passes a recorded game to the other process.
std::string FileForChild(const std::string& name) {
    // Parent and child build the same path from the name alone, so only the name has to be passed
    // on.
    return std::filesystem::temp_directory_path() / ("recorded-game-" + name);
}

/// Plays a level for `steps` ticks, and returns the hash of its state after each, one a line. `beforeTick` may send a
/// command, and returns the length of the tick in milliseconds.
template <class BeforeTick>
std::string Replay(const std::shared_ptr<const LevelData>& level, std::size_t steps, BeforeTick&& beforeTick) {
    // No seed is passed here, so a repeatable game needs a level that fixes its own.
    Game game(GameLevelRules(), level);
    game.Start();
    game.Board().StartGameplay();
    std::string hashes;
    for (std::size_t i = 0; i < steps; ++i) {
        // The callback runs before the tick, so a command it sends already affects the hash of
        // this step.
        game.Tick(DeltaTime(beforeTick(game, i)));
        hashes += std::to_string(game.StateHash()) + "\n";
    }
    return hashes;
}

// Run by the next test in another process.
TEST(LevelsTest, DISABLED_PrintsTheHashesOfARecordedGame) {
    OrderedSerializer::DataClasses classes;
    AddMatch3Classes(classes);
    classes.Add<RecordedGame>();
    // RECORDED_GAME must be set, which the parent does in its command line.
    std::ifstream file(FileForChild(std::getenv("RECORDED_GAME")), std::ios::binary);
    const std::vector<std::uint8_t> bytes(std::istreambuf_iterator<char>(file), {});
    const auto recorded = DataSerializer(classes).Deserialize<RecordedGame>(bytes);
    const std::string hashes = Replay(recorded->Level, recorded->Steps.size(), [&](Game& game, std::size_t i) {
        // Steps without a command still count, because their ticks move the game on.
        if (auto& command = recorded->Steps[i].Command) game.Action(command);
        return recorded->Steps[i].Milliseconds;
    });
    std::fputs(hashes.c_str(), stdout);
}

TEST(LevelsTest, RecordedGameIsIdenticalInAnotherProcess) {
    RecordedGame recorded;
    // The levels are shared by all tests and constant, so the seed is fixed in a copy.
    recorded.Level = OrderedSerializer::CopyClass(*GameLevels().at("0010"));
    recorded.Level->GameData->GenerateSeed = false;
    recorded.Level->GameData->SeedsList = {4711};

    // The player needs the game, which exists only inside Replay, so the first callback creates
    // it.
    std::unique_ptr<SeededPlayer> player;
    // Uneven ticks of 0 to 33 ms show that a replay depends on the recorded lengths. At 16.5 ms on
    // average, 1500 ticks are about 25 seconds.
    EntropySource tickLengths(5);
    const std::string expectedHashes = Replay(recorded.Level, 1500, [&](Game& game, std::size_t) {
        if (!player) player = std::make_unique<SeededPlayer>(game, 1);
        const auto command = std::const_pointer_cast<ICommand>(player->Decide());
        if (command) game.Action(command);
        recorded.Steps.push_back({tickLengths.GetRandom(0, 34), command});
        return recorded.Steps.back().Milliseconds;
    });

    // The process id keeps test runs at the same time from sharing a file.
    const std::string name = std::to_string(getpid()), file = FileForChild(name);
    const auto bytes = DataSerializer::Serialize(&recorded);
    // The temporary stream closes the file at the end of this statement, so it is complete before
    // the child starts.
    std::ofstream(file, std::ios::binary).write(reinterpret_cast<const char*>(bytes.data()), std::ssize(bytes));
    // The shell that popen starts is a child of this process, so $PPID leads back to this very
    // executable.
    const std::string childCommand = "RECORDED_GAME=" + name +
                                     " /proc/$PPID/exe --gtest_also_run_disabled_tests"
                                     " --gtest_filter=LevelsTest.DISABLED_PrintsTheHashesOfARecordedGame";
    std::string childOutput;
    std::FILE* const child = popen(childCommand.c_str(), "r");
    for (char buffer[4096]; const std::size_t size = std::fread(buffer, 1, sizeof buffer, child);)
        childOutput.append(buffer, size);
    // Closing waits for the child, so the file can be removed afterwards. A failed test in the
    // child gives a status other than 0.
    EXPECT_EQ(pclose(child), 0);
    std::filesystem::remove(file);
    // The test framework prints lines of its own around the hashes, so they are searched for as
    // one block rather than compared with the whole output.
    EXPECT_NE(childOutput.find(expectedHashes), childOutput.npos) << "the same commands led to another game";
}

} // namespace
} // namespace Puzzle::Match3
