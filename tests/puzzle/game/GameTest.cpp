/*
 * Plays marble games to check that the same rules, level, seed and commands lead to the same
 * states, also after saving or in another process. Play drives a game and hashes its state after
 * each tick, so two games are compared by their lists of hashes. Commands wait until a started
 * game ticks. Errors in commands and pieces go to Debug::OnException, and the game continues. The
 * other tests cover seeds, object ids, stored rules and the profiler.
 */
#include "puzzle/game/Game.h"

#include "puzzle/board/Board.h"
#include "puzzle/data/CellObjectGroupData.h"
#include "puzzle/diagnostics/Debug.h"
#include "puzzle/diagnostics/ProblemList.h"
#include "serializer/BinaryBackend.h"
#include "serializer/HierarchicalSerializer.h"
#include "tests/puzzle/game/Marbles.h"

#include <gmock/gmock.h>

#include <cstdio>

namespace {

using namespace Marbles;
using testing::ElementsAre;

/// Runs `ticks` ticks of 10 to 22 ms, with a command before every 40th. Returns the hash of the game's state after
/// each.
std::vector<std::uint64_t> Play(Game& game, int ticks) {
    game.Start();
    std::vector<std::uint64_t> hashes;
    for (int i = 0; i < ticks; ++i) {
        // Pops the bottom cell of one column after another: column 0 at tick 0, column 1 at tick
        // 40, and column 0 again at tick 200.
        if (i % 40 == 0) game.Action(std::make_shared<PopCommand>(CellPosition{i / 40 % 5, 0}));
        game.Tick(DeltaTime(10 + i % 13));
        hashes.push_back(game.StateHash());
    }
    return hashes;
}

std::string ToLines(const std::vector<std::uint64_t>& hashes) {
    std::string text;
    for (const auto hash : hashes) text += std::to_string(hash) + "\n";
    return text;
}

TEST(Game, SameLevelSeedAndCommandsGiveTheSameGame) {
    // The level brings seed 7, which the second game overrides with 8. There are twice as many
    // marbles as cells, so columns can fill up and Rain has to remove pieces too.
    Game game(MakeRules(), MakeLevel(5, 6, 60)), different(MakeRules(), MakeLevel(5, 6, 60), {.RandomSeed = 8});
    const auto hashes = Play(game, 500);
    EXPECT_NE(Play(different, 500), hashes);

    // Plays the same game in another process, where the addresses of objects differ.
    std::unique_ptr<FILE, int (*)(FILE*)> process(
        popen("/proc/$PPID/exe --gtest_also_run_disabled_tests --gtest_filter=Game.DISABLED_PrintsItsHashes", "r"),
        pclose);
    // The shell started by popen is a child of this process, so /proc/$PPID/exe is this same test
    // program. 500 hashes of at most 20 digits and a line break take up to 10,500 bytes, which
    // leaves room for the output of the test framework.
    std::string output(1 << 16, 0);
    output.resize(std::fread(output.data(), 1, output.size(), process.get()));
    // The framework prints its own lines around the hashes, so they are searched for within the
    // output.
    EXPECT_NE(output.find(ToLines(hashes)), std::string::npos) << "the other process has played another game";
}

// Checks nothing by itself. It is disabled so that normal runs skip it, and the test above starts
// it by name in the second process.
TEST(Game, DISABLED_PrintsItsHashes) {
    Game game(MakeRules(), MakeLevel(5, 6, 60));
    std::fputs(ToLines(Play(game, 500)).c_str(), stdout);
}

TEST(Game, ContinuesIdenticallyFromASave) {
    Game played(MakeRules(), MakeLevel(5, 6, 60));
    Play(played, 200);
    const auto save = played.SaveData(false, true);
    // Both games share one save, but the second is played only after the first has finished and
    // the saved game has gone on. This shows that neither of them changes the save.
    Game continued(MakeRules(), save), continuedLater(MakeRules(), save);
    EXPECT_EQ(continued.RandomSeed(), 7);
    const auto hashes = Play(continued, 300);
    Play(played, 10);
    EXPECT_EQ(Play(continuedLater, 300), hashes);

    // Without the current state, the saved level begins anew.
    Game restarted(MakeRules(), played.SaveData(false, false)), fresh(MakeRules(), MakeLevel(5, 6, 60));
    EXPECT_EQ(Play(restarted, 100), Play(fresh, 100));
}

TEST(Game, TicksOnlyWhileItIsStarted) {
    Game game(MakeRules(), MakeLevel(1, 2, 1));
    int ends = 0;
    const auto watch = game.Destroyed.Subscribe([&] { ++ends; });
    // The game isn't started yet, so the command waits and the next tick leaves the time at 0.
    game.Action(std::make_shared<PopCommand>(CellPosition{0, 1}));
    game.Tick(DeltaTime(16));
    EXPECT_EQ(game.CurrentTime(), Time(0));
    game.Start();
    game.Tick(DeltaTime(16));
    EXPECT_EQ(game.CurrentTime(), Time(16));
    // The command pops this cell while it is still empty, and then Rain puts its only marble
    // there. In the opposite order the marble would be gone again.
    EXPECT_TRUE(game.Board().GetCell(CellPosition{0, 1})->FindTopObject())
        << "commands must be executed before components tick";
    game.Pause();
    game.Tick(DeltaTime(16));
    game.Stop();
    // Stopping twice is allowed, and Destroyed is raised only the first time.
    game.Stop();
    game.Tick(DeltaTime(16));
    EXPECT_EQ(game.CurrentTime(), Time(16));
    EXPECT_EQ(ends, 1);
}

class BadCommand : public Command<BadCommand> {
public:
    static constexpr std::string_view FeatureName = "Bad", FeatureGuid;
    void Execute(Game&) const { throw std::runtime_error("no"); }
};

// Shares its name with the Rain component of the board. That doesn't help it, as a command needs a
// command feature. It has no Execute because no CommandFeature is made for it.
class UnknownCommand : public Command<UnknownCommand> {
public:
    static constexpr std::string_view FeatureName = "Rain";
};

TEST(Game, ReportsFailedCommands) {
    const auto rules = MakeRules();
    rules->Add<CommandFeature<BadCommand>>();
    Game game(rules, MakeLevel(1, 1, 1));
    EXPECT_THROW(game.Action(nullptr), std::invalid_argument);
    EXPECT_THROW(game.Action(std::make_shared<UnknownCommand>()), std::logic_error)
        << "a command without a feature in the rules must be refused";

    std::vector<std::string> errors;
    const auto listen = Debug::OnException.Subscribe([&](auto& error) { errors.push_back(error.what()); });
    game.Start();
    // Lets Rain put its only marble into the only cell, so that the pop command has something to
    // remove.
    game.Tick(DeltaTime(1));
    game.Action(std::make_shared<BadCommand>());
    game.Action(std::make_shared<PopCommand>());
    game.Tick(DeltaTime(1));
    // A further tick shows that the failed command isn't tried again: there is still one error.
    game.Tick(DeltaTime(1));
    EXPECT_THAT(errors, ElementsAre("no"));
    EXPECT_TRUE(game.Board().GetCell(CellPosition{0, 0})->Objects().IsEmpty())
        << "the command after a failed one has to be executed";
}

class BrokenData : public CellObjectData<BrokenData> {
public:
    static constexpr std::string_view Name = "Broken";
};
class Broken : public CellObject<BrokenData> {
public:
    explicit Broken(const Origin& origin) : CellObject(origin) {}
    void OnTick(DeltaTime) override { throw std::runtime_error("a broken piece"); }
};
class BrokenFeature : public CellObjectFeature<BrokenFeature, Broken> {};

TEST(Game, ContinuesIfAPieceFailsInEachTick) {
    const auto rules = MakeRules();
    rules->Add<BrokenFeature>();
    const auto level = MakeLevel(3, 4, 6);
    // The broken piece stands in column 0, which is why only columns 1 and 2 are counted below.
    level->GameData->BoardData->GetCellDataAt(0, 0).Objects.push_back(std::make_shared<BrokenData>());
    Game game(rules, level);
    int errors = 0;
    const auto listen = Debug::OnException.Subscribe([&](auto&) { ++errors; });
    game.Start();
    for (int i = 0; i < 200; ++i) game.Tick(DeltaTime(20));
    // One error for each tick: the piece stays on the board and is ticked again after it has
    // failed.
    EXPECT_EQ(errors, 200);
    int atRest = 0;
    // Counts upwards from the bottom row and stops at the first empty cell or at the top of the
    // board, so marbles still falling above a gap are left out.
    for (const int x : {1, 2})
        for (const Cell* cell = game.Board().GetCell(CellPosition{x, 0}); cell && cell->FindTopObject();
             cell = game.Board().GetCell(cell->Position() + CellOffset{0, 1}))
            ++atRest;
    EXPECT_GT(atRest, 0) << "other marbles have to fall all the same";
}

TEST(Game, TakesItsSeedFromTheCallerOrTheLevel) {
    const auto level = MakeLevel(1, 1);
    const auto seed = [&](int custom) { return Game(MakeRules(), level, {.RandomSeed = custom}).RandomSeed(); };
    level->GameData->SeedsList = {7, 9, 11};
    level->GameData->SeedIndex = 1;
    // -1 leaves the choice to the level, whose index 1 selects 9. 0 is an ordinary seed and is
    // taken as given.
    EXPECT_EQ(seed(-1), 9);
    EXPECT_EQ(seed(0), 0);
    // Index 3 is past the end of the list, so any of its seeds may be taken. With an empty list
    // the seed is a random number below 99,999.
    level->GameData->SeedIndex = 3;
    EXPECT_THAT(seed(-1), testing::AnyOf(7, 9, 11));
    level->GameData->SeedsList.clear();
    EXPECT_THAT(seed(-1), testing::AllOf(testing::Ge(0), testing::Lt(99'999)));
    EXPECT_THROW(Game(MakeRules(), std::make_shared<LevelData>()), std::invalid_argument);
}

// Rain counts down marblesLeft in its own data. The game has to work on a copy, or a level could
// not be played twice.
TEST(Game, DoesNotChangeItsLevel) {
    const auto level = MakeLevel(3, 3, 20);
    const auto before = OrderedSerializer::Hash(*level);
    Game game(MakeRules(), level);
    Play(game, 100);
    EXPECT_EQ(OrderedSerializer::Hash(*level), before);
}

TEST(Game, NumbersItsObjects) {
    Game game(MakeRules(), MakeLevel(1, 1));
    ICellObject* first = game.Factory().Build(MarbleData());
    EXPECT_EQ(first->Id().Id, 1);
    EXPECT_TRUE(first->IsInited());
    EXPECT_EQ(game.FindObject<Marble>({1}), first);
    EXPECT_EQ(game.FindObject<IBorderObject>({1}), nullptr);
    first->Release();
    EXPECT_EQ(game.FindObject<Marble>({1}), nullptr);
    EXPECT_EQ(game.Factory().Build(CellObjectGroupData()), nullptr) << "no object may be built from a group";
    // Ids start at 1 and aren't used again after a release. The refused group has not used up a
    // number either.
    EXPECT_EQ(game.Factory().Build(MarbleData())->Id().Id, 2);
    EXPECT_EQ(game.FindObject<Marble>(ObjectId::Invalid), nullptr);
}

TEST(GameRules, RejectTwoFeaturesOfOneName) {
    const auto rules = MakeRules();
    EXPECT_THROW(rules->Add<MarbleFeature>(), std::logic_error);
    EXPECT_THROW(rules->Register(nullptr), std::invalid_argument);
    // Features are looked up by kind, so the marble is found among the cell objects but not among
    // the commands.
    EXPECT_NE(rules->CellObjectFeatures.Find("Marble"), nullptr);
    EXPECT_EQ(rules->CommandFeatures.Find("Marble"), nullptr);
    EXPECT_EQ(rules->FindFeature<CommandFeature<PopCommand>>()->Id().ToString(), "Command:Pop");
    EXPECT_EQ(FeatureType::Of(4).ToString() + FeatureType::Of(9).ToString(), "CellObject<UNKNOWN>");
}

TEST(GameRules, AreStoredWithTheirSettings) {
    // 90 differs from the default of 50, so a setting lost in storage would be noticed.
    const auto rules = MakeRules(90);
    OrderedSerializer::BinaryWriter writer;
    OrderedSerializer::HierarchicalSerializer(writer).AddObject(*rules);

    OrderedSerializer::DataClasses classes;
    AddDataClasses(classes);
    OrderedSerializer::BinaryReader reader(writer.Bytes());
    std::shared_ptr<GameRules> read;
    OrderedSerializer::HierarchicalDeserializer(reader, classes).AddClass(read);
    ASSERT_TRUE(read);
    EXPECT_EQ(read->FindFeature<FallFeature>()->StepTime.Value(), 90);
    EXPECT_EQ(read->AllFeatures().size(), rules->AllFeatures().size());
    EXPECT_TRUE(OrderedSerializer::AreEqual(*read, *rules));

    Game game(rules, MakeLevel(5, 6, 60)), gameWithReadRules(read, MakeLevel(5, 6, 60));
    EXPECT_EQ(Play(game, 100), Play(gameWithReadRules, 100));
}

TEST(Game, ReportsTimedSectionsToTheProfiler) {
    struct : IProfilerAdapter {
        std::string sections;
        void BeginSample(const char* name) override { sections += std::string(name) + "("; }
        void EndSample() override { sections += ")"; }
    } profiler;
    const auto rules = MakeRules();
    rules->Add<CommandFeature<BadCommand>>();
    // The game gets a pointer to the profiler, which is declared earlier and so outlives it.
    Game game(rules, MakeLevel(1, 1), {.Profiler = &profiler});
    game.Start();
    game.Action(std::make_shared<BadCommand>());
    game.Tick(DeltaTime(1));
    game.Tick(DeltaTime(1));
    // The section of the failed command is closed all the same. The second tick has no commands
    // and therefore no such section.
    EXPECT_EQ(profiler.sections, "Commands()Board()Events()Board()Events()");
}

} // namespace
