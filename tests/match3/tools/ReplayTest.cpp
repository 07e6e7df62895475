/*
 * Records games through the developer tools, reads the replays back from disk and plays them
 * again, mostly comparing hashes of the final states. A recording controller wraps a game, so
 * commands and ticks have to go through the controller to be part of the replay. Playing back
 * needs the stored rules, level and random seed together, as the steps alone don't determine a
 * game. Further tests cover which replays are kept, what an error triggers, and how damaged or
 * incomplete replays are treated.
 */
#include "base/DateTime.h"
#include "engine/content/Content.h"
#include "engine/files/Archive.h"
#include "engine/files/Files.h"
#include "engine/time/Clock.h"
#include "match3/rules/composition/Rules.h"
#include "match3/rules/composition/RulesSettings.h"
#include "match3/rules/playing/Commands.h"
#include "match3/rules/playing/GameCommands.h"
#include "match3/rules/playing/GameState.h"
#include "match3/session/RulesFactory.h"
#include "match3/session/levels/FileBasedRepositoryBackend.h"
#include "match3/tools/DeveloperTools.h"
#include "puzzle/data/LevelData.h"
#include "puzzle/diagnostics/Debug.h"
#include "puzzle/game/Game.h"
#include "puzzle/game/GameRules.h"
#include "serializer/DataClasses.h"
#include "tests/TestApplication.h"

#include <gtest/gtest.h>

#include <cctype>
#include <random>

using namespace Puzzle;
using namespace Puzzle::Match3;

namespace {

struct ReplayTest : testing::Test {
    TestApplication app{"build/content"};
    OrderedSerializer::DataClasses classes;
    // Uses `app`, so it has to stay declared after it.
    const std::string folder = app.settings.dataFolder + "/replays";

    ReplayTest() { app.content.configs.Add<RulesFactory>(); }

    // Also registers the match-3 classes in the shared `classes`, which is why each test calls
    // this at most once. The shared pointer keeps the level alive after the local repository is
    // gone.
    std::shared_ptr<const LevelData> Level() {
        AddMatch3Classes(classes);
        const LevelRepository levels(std::make_shared<FileBasedRepositoryBackend>("build/content/levels", false),
                                     DataSerializer(classes));
        return levels.TryFindLevel("test/0012.bytes")->Data();
    }
    // Shows what is on the disk and not what the tools of a test hold in memory. A chain that
    // doesn't exist gives the same empty result as a chain without replays.
    std::vector<Replays::ReplayDataContainer> StoredReplays(std::string_view chain) {
        DeveloperTools tools(folder); // reads the folder anew
        for (auto& each : tools.SuitableReplayRepository().AllChains())
            if (each->Name() == chain) return each->Items();
        return {};
    }
};

/// Command that only the rules of a host have.
struct Greet : Command<Greet> {
    static constexpr std::string_view FeatureName = "Greet", Guid = "7A0C6C1E-9E54-4D0B-8C51-0A8E1F6D2B01",
                                      FeatureGuid = "7A0C6C1E-9E54-4D0B-8C51-0A8E1F6D2B02";
    // Does nothing, so the command matters only for how it is recorded.
    void Execute(Game&) const {}
};

/// A replay keeps the rules of its game, also when their settings change later.
TEST_F(ReplayTest, GameIsReplayedIdentically) {
    const auto settings = std::make_shared<RulesSettings>();
    // Makes the settings differ from the defaults, so that a replay which lost its settings would
    // run with another swap time.
    settings->SwapTime *= 3;
    Game game(ConstructRules(settings), Level());
    DeveloperTools tools(folder);
    const auto controller = tools.MakeRecordingController(game, "test/0012.bytes", tools.SuitableReplayRepository());
    game.Start();
    controller->Action(std::make_shared<StartGameplayCommand>());
    // The fixed seed gives the same input in each run, because the standard defines the output of
    // this generator exactly.
    std::mt19937 random(5);
    for (int tick = 0; tick < 1500; ++tick) {
        // Braces evaluate from left to right, so X always gets the first random number. A cell is
        // drawn in each tick, also in those without a swipe.
        const CellPosition cell{int(random() % 9), int(random() % 9)};
        // Ticks 0, 10, up to 1490 swipe, which makes 150 attempts. X is at most 8, so the target
        // is at most in column 9.
        if (tick % 10 == 0) controller->Action(std::make_shared<SwipeCommand>(cell, cell + CellOffset{1, 0}));
        // Steps last 0 to 29 ms, so the recording has to reproduce uneven steps, and empty ones
        // too.
        controller->Tick(DeltaTime(int(random() % 30)));
    }
    ASSERT_TRUE(dynamic_cast<Replays::ReplayWriter&>(*controller).Save());

    const auto stored = StoredReplays("Custom Replays");
    ASSERT_EQ(stored.size(), 1u);
    const auto replay = stored[0].Read();
    ASSERT_TRUE(replay && replay->CanBePlayed());
    EXPECT_EQ(replay->ReplayMeta->OriginalLevelId, "test/0012.bytes");
    // The live settings now hold six times the default. If the replay shared them instead of
    // keeping its own values, the hashes below would be compared for games with different rules.
    settings->SwapTime *= 2;
    Game replayed(Replays::RulesOf(*replay), replay->LevelData, {.RandomSeed = replay->ReplayHistory->Seed});
    Replays::ReplayPlayer player(replay->ReplayHistory, replayed);
    player.Tick(DeltaTime(30));
    EXPECT_EQ(player.TickId(), 0) << "a replay has to begin paused";
    // Asks for five steps more than there are: the player has to stop at the last one and not run
    // past it.
    player.ApplyNSteps(player.TicksCount() + 5);
    EXPECT_EQ(player.TickId(), player.TicksCount());
    EXPECT_EQ(replayed.StateHash(), game.StateHash());
}

/// Hosts may have added features to the rules of the game.
TEST_F(ReplayTest, RulesOfTheHostAreStoredWithTheGame) {
    const auto hostRules = std::make_shared<GameRules>();
    hostRules->Add<CommandFeature<Greet>>();
    const auto settings = std::make_shared<RulesSettings>();
    settings->SwapTime *= 3;
    const auto joinedRules = JoinRules({hostRules, ConstructRules(settings)});
    Game game(joinedRules, Level());
    DeveloperTools tools(folder);
    const auto controller = tools.MakeRecordingController(game, "", tools.SuitableReplayRepository());
    // Takes the replay straight from the recorder, without a file in between.
    const auto restoredRules = Replays::RulesOf(dynamic_cast<Replays::ReplayWriter&>(*controller).GetReplay());
    const auto names = [](const GameRules& rules) {
        std::vector<std::string> all;
        for (const Feature* feature : rules.AllFeatures()) all.push_back(feature->Id().ToString());
        return all;
    };
    // Comparing vectors also checks the number and the order of the features, not only that each
    // is there.
    EXPECT_EQ(names(*restoredRules), names(*joinedRules));
    EXPECT_EQ(SettingsOf(*restoredRules)->SwapTime, settings->SwapTime);
}

TEST_F(ReplayTest, UnreadableCommandsAreReportedImmediately) {
    const auto hostRules = std::make_shared<GameRules>();
    hostRules->Add<CommandFeature<Greet>>();
    Game game(JoinRules({hostRules, ConstructRules(std::make_shared<RulesSettings>())}), Level());
    DeveloperTools tools(folder);
    const auto controller = tools.MakeRecordingController(game, "", tools.SuitableReplayRepository());
    controller->Action(std::make_shared<Greet>()); // a command that can't be read back
    int problems = 0;
    // Subscribed after the command was recorded and checked before the replay is read again, so
    // the problems counted are those reported while saving. The replay is still written in spite
    // of them.
    const auto counting = Debug::OnException.Subscribe([&](auto&) { ++problems; });
    EXPECT_TRUE(dynamic_cast<Replays::ReplayWriter&>(*controller).Save());
    EXPECT_GT(problems, 0);
    EXPECT_EQ(StoredReplays("Custom Replays").size(), 1u);
}

TEST_F(ReplayTest, HeaderHasSixFields) {
    Replays::ReplayMeta header;
    header.Name = "A.m3r";
    // The version of the file, the index and the Guid of the class, and the length of the record. Then follow the
    // version of the record, the name, the time in 8 bytes, and four empty texts.
    const std::size_t frame = 1 + 2 + 1 + 4 + Replays::ReplayMeta::Guid.size() + 4, text = 4;
    // After the frame come 1 byte for the version of the record, 4 + 5 for the name "A.m3r", 8 for
    // the time and 4 * 4 for the empty texts, 34 in all. A new field in the header changes this
    // sum.
    EXPECT_EQ(DataSerializer::Serialize(&header).size(), frame + 1 + (text + 5) + 8 + 4 * text);
}

/// Plays stored games. The name of each contains the hash of its final state, so this test shows which games are
/// changed by a new rule.
TEST_F(ReplayTest, StoredGamesReachTheirEnds) {
    const auto games = Engine::Archive::Open(Engine::Files::Read("tests/match3/tools/StoredGames.zip").value());
    ASSERT_TRUE(games && !games->Names().empty());
    // The chain is the folder of that name, so files copied there are found like replays recorded
    // here.
    for (auto& name : games->Names()) Engine::Files::Write(folder + "/Custom Replays/" + name, *games->Read(name));
    for (auto& stored : StoredReplays("Custom Replays")) {
        const auto replay = stored.Read();
        ASSERT_TRUE(replay && replay->CanBePlayed()) << stored.ItemName;
        Game game(Replays::RulesOf(*replay), replay->LevelData, {.RandomSeed = replay->ReplayHistory->Seed});
        Replays::ReplayPlayer player(replay->ReplayHistory, game);
        player.ApplyNSteps(player.TicksCount());
        // The space and the dot delimit the number: a name with " 123." matches the hash 123, but
        // not 23.
        EXPECT_NE(stored.ItemName.find(" " + std::to_string(game.StateHash()) + "."), std::string::npos)
            << stored.ItemName << " ends with " << game.StateHash();
    }
}

TEST_F(ReplayTest, ErrorsSaveAReplay) {
    Game game(ConstructRules(std::make_shared<RulesSettings>()), Level());
    DeveloperTools tools(folder);
    const auto controller = tools.MakeRecordingController(game, "", tools.SuitableReplayRepository());
    game.Start();
    // Raised between calls of the controller, so it must not be blamed on this game. The tick
    // after it gives a delayed save the chance to show up before the check.
    Debug::Exception(std::runtime_error("not of this game"));
    controller->Tick(DeltaTime(20));
    EXPECT_TRUE(StoredReplays("Error Replays").empty());
    // This error is raised inside a handler of the game, while the controller is running it, and
    // therefore has to save a replay.
    const auto failing = std::as_const(game).Board().GetComponent<IGameStateBoardComponent>()->Win.Subscribe(
        [](auto) { Debug::Exception(std::runtime_error("no prize")); });
    controller->Action(std::make_shared<ChangeGameStateCommand>(true));
    // Several ticks follow the win, yet exactly one replay may be stored.
    for (int i = 0; i < 9; ++i) controller->Tick(DeltaTime(20));
    const auto stored = StoredReplays("Error Replays");
    ASSERT_EQ(stored.size(), 1u);
    EXPECT_TRUE(stored[0].Read()->CanBePlayed());
}

/// "Play from here" continues a replay with the same random numbers, and records both parts as one game.
TEST_F(ReplayTest, GameContinuesFromItsReplay) {
    const auto level = Level();
    const auto rules = ConstructRules(std::make_shared<RulesSettings>());
    // The input depends on the tick number alone, so both games get the same swipes for the same
    // range. Tick 10, for example, swipes from (6, 5) to (7, 5). X is at most 7, so the target
    // stays within column 8.
    const auto play = [](IGameController& controller, int from, int to) {
        for (int tick = from; tick < to; ++tick) {
            const CellPosition cell{tick * 7 % 8, tick * 5 % 9};
            if (tick % 10 == 0) controller.Action(std::make_shared<SwipeCommand>(cell, cell + CellOffset{1, 0}));
            controller.Tick(DeltaTime(20));
        }
    };
    DeveloperTools tools(folder);
    Game uninterrupted(rules, level);
    const auto first = tools.MakeRecordingController(uninterrupted, "", tools.SuitableReplayRepository());
    uninterrupted.Start();
    first->Action(std::make_shared<StartGameplayCommand>());
    play(*first, 0, 400);
    // A copy of the history, so that the 500 ticks played next can't become part of the first
    // half.
    const auto firstHalf = std::make_shared<Replays::ReplayHistory>(
        *dynamic_cast<Replays::ReplayWriter&>(*first).GetReplay().ReplayHistory);
    play(*first, 400, 900);

    Game continued(rules, level, {.RandomSeed = firstHalf->Seed});
    // Start() isn't called on this game: playing the recorded steps alone has to bring it to the
    // state after tick 400.
    Replays::ReplayPlayer(firstHalf, continued).ApplyNSteps(static_cast<int>(firstHalf->Steps.size()));
    // Has to be set before the controller is made, so that its recording begins with the first
    // half. Otherwise the replay below would start in the middle of the game.
    tools.RecordedSoFar = firstHalf;
    const auto second = tools.MakeRecordingController(continued, "", tools.SuitableReplayRepository());
    play(*second, 400, 900);
    EXPECT_EQ(continued.StateHash(), uninterrupted.StateHash());

    const auto history = dynamic_cast<Replays::ReplayWriter&>(*second).GetReplay().ReplayHistory;
    // Plays the joined history from the beginning. Reaching the same hash shows that no step was
    // lost or doubled where the halves meet.
    Game replayed(rules, level, {.RandomSeed = history->Seed});
    Replays::ReplayPlayer(history, replayed).ApplyNSteps(static_cast<int>(history->Steps.size()));
    EXPECT_EQ(replayed.StateHash(), uninterrupted.StateHash());
}

TEST_F(ReplayTest, OnlyTheLatestReplaysAreKept) {
    Game game(ConstructRules(std::make_shared<RulesSettings>()), Level());
    DeveloperTools tools(folder);
    auto& repository = tools.SuitableReplayRepository();
    const auto controller = tools.MakeRecordingController(game, "", repository);
    auto replay = dynamic_cast<Replays::ReplayWriter&>(*controller).GetReplay();
    app.clock.SetUtcTicks(Base::DateTime(2026, 12, 30, 10, 0, 0).Ticks());
    // Commits on 30 and 31 December and on 1, 2 and 3 January, of which the last three have to
    // remain, oldest first. Going by the day in the name would keep 30 and 31 instead of 01 and
    // 02.
    for (int day = 0; day < 5; ++day) { // over the end of a month, after which names don't sort by time
        ASSERT_TRUE(repository.CommitLastReplay(replay));
        app.clock.SetUtcTicks((app.clock.UtcNow() + Base::TimeSpan::FromDays(1)).Ticks());
    }
    std::vector<std::string> names;
    for (auto& item : StoredReplays("Last Replays")) names.push_back(item.ItemName.substr(12, 5)); // day and month
    EXPECT_EQ(names, (std::vector<std::string>{"01-01", "02-01", "03-01"}));
}

/// Gives one record of a replay after the other an unknown class. Each such replay must be playable without it, or
/// refused.
TEST_F(ReplayTest, UnknownRecordsInReplaysAreHarmless) {
    const auto games = Engine::Archive::Open(Engine::Files::Read("tests/match3/tools/StoredGames.zip").value());
    const std::string file = *games->Read(games->Names().front());
    constexpr std::size_t GuidLength = 36;
    AddMatch3Classes(classes);
    Replays::AddReplayClasses(classes);
    int broken = 0;
    // The bound keeps each index used below inside the file. A file shorter than a Guid skips the
    // loop, and then the count at the end fails.
    for (std::size_t position = 0; position + GuidLength < file.size(); ++position) {
        // A Guid is recognised by its hyphens after 8, 12, 16 and 20 digits, and by a hexadecimal
        // digit at its start.
        const bool isGuid = file[position + 8] == '-' && file[position + 13] == '-' && file[position + 18] == '-' &&
                            file[position + 23] == '-' && std::isxdigit(static_cast<unsigned char>(file[position]));
        if (!isGuid) continue;
        if (++broken > 400) break; // all that follow are steps
        std::string damaged = file;
        // No Guid contains an X, so the class becomes unknown. Replacing one character keeps all
        // lengths in the file right, so the damage stays within this one record.
        damaged[position] = 'X';
        // The empty handler ignores the reported errors, which are expected here.
        const auto replay = DataSerializer(classes).Deserialize<Replays::ReplayData>(
            std::vector<std::uint8_t>(damaged.begin(), damaged.end()), [](auto&) {});
        EXPECT_TRUE(!replay || !replay->CanBePlayed() || Replays::RulesOf(*replay));
    }
    // Guards against a search that finds hardly any Guid and so tests nothing.
    EXPECT_GT(broken, 300);
}

TEST_F(ReplayTest, MissingRulesAreAddedWhenReading) {
    Replays::ReplayData replay;
    replay.ReplayMeta = std::make_shared<Replays::ReplayMeta>();
    replay.LevelData = OrderedSerializer::CopyClass(*Level());
    // Starts without a single feature, so the component checked at the end can only come from
    // rules that RulesOf() adds.
    replay.Rules = std::make_shared<GameRules>();
    Game game(Replays::RulesOf(replay), replay.LevelData);
    game.Start();
    game.Tick(DeltaTime(20));
    EXPECT_TRUE(game.Board().GetComponent<IGameStateBoardComponent>());
}

TEST_F(ReplayTest, DamagedReplayIsNotPlayed) {
    // The explicit length is needed because the text begins with a zero byte, at which a plain
    // literal would end: 4 bytes and the 7 letters of "garbage" make 11.
    Engine::Files::Write(folder + "/Error Replays/Broken.m3r", std::string("\0\1\0\0garbage", 11));
    const auto stored = StoredReplays("Error Replays");
    ASSERT_EQ(stored.size(), 1u);
    const auto replay = stored[0].Read();
    // Both outcomes are fine: nothing could be read, or the result refuses to be played. The file
    // is listed all the same.
    EXPECT_FALSE(replay && replay->CanBePlayed());
}

} // namespace
