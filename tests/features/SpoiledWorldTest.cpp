/*
 * Feeds the game with wrong saves, configs and server answers, and checks that it keeps running
 * and that the player loses nothing. SpoiledWorld first plays three days to get a valid save. Each
 * test then spoils copies of valid data, opens a game with them, looks around and checks home,
 * coins and level. WrongConfigs goes through the mistakes one by one, plays each game in a child
 * process and narrows a crash down to its cause. SpoiledServer lets fake servers send the
 * mistakes. What was changed must be restored before the next game, since the configs are shared.
 */
#include "app/economy/Currencies.h"
#include "app/economy/RewardEnroller.h"
#include "app/features/FeaturesManager.h"
#include "app/features/Hooks.h"
#include "app/storage/CommonStorage.h"
#include "engine/content/JsonFields.h"
#include "engine/files/Files.h"
#include "engine/ui/Button.h"
#include "fuzz/JsonCorruptor.h"
#include "match3/rules/playing/GameCommands.h"
#include "match3/screen/host/LevelPlayer.h"
#include "match3/screen/session/Match3GameSession.h"
#include "meta/home/Home.h"
#include "meta/match3/Match3Progress.h"
#include "online/network/Packing.h"
#include "sdk/device/TargetSettings.h"
#include "tests/OwnFolder.h"
#include "tests/features/GameWithServer.h"
#include "ui/states/GameStateManager.h"

#include <algorithm>
#include <csignal>
#include <cstdlib>
#include <map>
#include <random>
#include <set>
#include <span>
#include <sys/time.h>
#include <sys/wait.h>

using namespace Dodi;
using Engine::Json;

namespace {

// A value that is not a number gives 0, as atoi does, and not `otherwise`.
int Setting(const char* name, int otherwise) {
    const char* const value = std::getenv(name);
    return value ? std::atoi(value) : otherwise;
}

/// Starts games with saves and configs that are well-formed but make no sense. In each, the player looks around, plays
/// a level and comes home. Environment variables: SEED changes the mistakes, GAMES is the number of games. The last
/// mistakes are in a file in the folder of temporary files, see `mistakesFile`.
struct SpoiledWorld : GameWithFeatures {
    // One corruptor serves all games of a test, so the mistakes of a game depend on the games
    // before it. To repeat the fifth game, use the same SEED and play at least five.
    Fuzz::JsonCorruptor corruptor{static_cast<unsigned>(Setting("SEED", 1))};
    const int games = Setting("GAMES", 12);
    const std::string mistakesFile = OwnFolder("spoiled"); // file with the mistakes of the current game
    Json validSave;                                        // the save without mistakes

    SpoiledWorld() {
        game->progress.SetLevelNumber(83);
        game->currencies.AddHardCurrency(8000, ExpenseType::Free, "test");
        for (int visit = 0; visit < 3; ++visit) { // the player joins events
            PassDays(1);
            LookAround();
        }
        game->storage.Save();
        validSave = *Json::Parse(game->storage.FormatJson());
        // The timer of LimitProcessorTime raises this signal. The abort makes a game that hangs
        // look like a crash, so its mistakes stay in the file.
        std::signal(SIGPROF, [](int) { std::abort(); });
    }
    ~SpoiledWorld() override {
        // The process goes on with other tests, which a running timer would end. The file is
        // deleted only here, so it outlives a crash.
        LimitProcessorTime(0);
        Engine::Files::Delete(mistakesFile);
    }

    /// Ends the process after this much processor time, so that the load of the machine doesn't matter. 0: no limit.
    static void LimitProcessorTime(int seconds) {
        // The first part is the interval. It is zero, so the timer fires once; if the second part
        // is zero too, the timer is switched off.
        const itimerval limit{{}, {seconds, 0}};
        setitimer(ITIMER_PROF, &limit, nullptr);
    }
    /// Must be called before each game with mistakes. Writes them to `mistakesFile`, which stays if the game crashes,
    /// and limits the time of the game.
    void WriteMistakes() {
        Engine::Files::Write(mistakesFile, corruptor.changeLog);
        LimitProcessorTime(100); // ends a game that hangs
    }
    // Needs an open game, and leaves it at home with its windows closed. The buttons belong to
    // different windows, and those that are not there are passed over. WrongConfigs relies on the
    // level being won, as it expects a higher level number afterwards.
    void LookAround() {
        ComeHome();
        AcceptAll();
        for (const char* button : {"Claim", "acceptButton", "playButton", "clickArea", "Dim"})
            TryTouch(button), Play(0.5);
        CloseWindows();
        game->states.SwitchToState(GameState::Match3);
        Play(2);
        // With spoiled data the level may not have started. Then there is no current game, and the
        // player just goes home.
        if (auto* level = game->levels.CurrentGame())
            level->Action(std::make_shared<Puzzle::Match3::ChangeGameStateCommand>(true));
        Play(5);
        ComeHome();
        AcceptAll();
        CloseWindows();
    }
    void OpenWith(const Json& save) {
        // The old game must be closed before the file is written, or it could save its own
        // progress over the new content. The file gets the key of the game, so that Open can read
        // it.
        Close();
        SaveFile(app.settings.dataFolder + "/storage.json", Modules::General::TargetSettings::Instance().saveKey)
            .Save(save.ToText());
        Open();
    }
};

TEST_F(SpoiledWorld, InvalidSavesDoNotEndTheGame) {
    for (int i = 0; i < games; ++i) {
        Json save = validSave;
        corruptor.changeLog.clear();
        // RandomBelow(4) gives 0 to 3, so each save has one to four mistakes.
        corruptor.Corrupt(save, 1 + static_cast<int>(corruptor.RandomBelow(4)));
        // Comes before the save is opened, since loading it may already crash.
        WriteMistakes();
        OpenWith(save);
        ASSERT_TRUE(game->CurrentHome) << corruptor.changeLog;
        LookAround();
        EXPECT_TRUE(game->CurrentHome) << corruptor.changeLog;
        // The mistakes may hit the coins themselves, so their number may change here, but it must
        // not become negative.
        EXPECT_GE(game->currencies.GetHardCurrency(), 0) << corruptor.changeLog;
        EXPECT_TRUE(game->storage.Save()) << corruptor.changeLog;
    }
}

/// The records "User" and "Match3", with coins and levels, have no mistakes: mistakes in other records must not change
/// them.
TEST_F(SpoiledWorld, InvalidServerSavesTakeNothing) {
    constexpr std::string_view needed[] = {"Common", "User", "Match3"};
    const int coins = game->currencies.GetHardCurrency(), level = game->progress.GetMainBranchLevelNumber();
    // The same game takes over one save after another without a restart, 1200 by default. Each
    // attempt starts from what the earlier ones have left, so a loss in any of them shows at once.
    for (int i = 0; i < 100 * games; ++i) {
        Json save = validSave;
        corruptor.changeLog.clear();
        // Both records are taken out while the corruptor works and are put back unchanged, so the
        // mistake can only hit the others.
        for (const char* record : {"User", "Match3"}) save.Remove(record);
        corruptor.Corrupt(save, 1);
        for (const char* record : {"User", "Match3"}) save.Set(record, validSave[record]);
        // One save in four also loses a whole record. This may be "User" or "Match3" too, and even
        // then coins and level must stay.
        if (corruptor.RandomBelow(4) == 0) save.Remove(save.Members()[corruptor.RandomBelow(save.Size())].name);
        // The result is not looked at: whether the game accepts the save or refuses it, the player
        // must keep coins and level.
        game->storage.TakeOver(save.ToText(), needed, false);
        ASSERT_EQ(game->currencies.GetHardCurrency(), coins) << corruptor.changeLog;
        ASSERT_EQ(game->progress.GetMainBranchLevelNumber(), level) << corruptor.changeLog;
    }
}

TEST_F(SpoiledWorld, InvalidConfigsNeitherEndTheGameNorTakeAnything) {
    std::vector<std::shared_ptr<ZephOnline::BaseFeatureRemoteConfig>> remoteConfigs;
    for (const char* folder : {"meta", "rooms", "shop", "features"})
        std::ranges::copy(app.content.LoadAll<ZephOnline::BaseFeatureRemoteConfig>(folder),
                          std::back_inserter(remoteConfigs));
    int acceptedCount = 0;
    for (int i = 0; i < games; ++i) {
        std::vector<std::pair<ZephOnline::BaseFeatureRemoteConfig*, Json>> changedConfigs;
        corruptor.changeLog.clear();
        for (int changes = 0; changes < 5; ++changes) {
            auto& config = *remoteConfigs[corruptor.RandomBelow(remoteConfigs.size())];
            // The same config can be drawn twice. This copy then already holds the first mistake,
            // which is why the restoring below goes backwards.
            const Json shipped = config.SerializeToJToken();
            Json spoiled = shipped;
            corruptor.changeLog += "\n" + config.GetConfigName() + ": ";
            corruptor.Corrupt(spoiled, 1);
            changedConfigs.emplace_back(&config, shipped);
            // Adds 1 for an accepted config and 0 for a refused one. A refused mistake tests only
            // the refusal, so the end of the test demands at least one accepted.
            acceptedCount += config.TryDeserialize(spoiled, ZephOnline::FeatureConfigSource::Network);
        }
        WriteMistakes();
        const int coins = game->currencies.GetHardCurrency(), level = game->progress.GetMainBranchLevelNumber();
        // The progress must be in the file before the game opens again with the spoiled configs,
        // as coins and level are compared with the values just read.
        game->storage.Save();
        Open();
        ASSERT_TRUE(game->CurrentHome) << corruptor.changeLog;
        EXPECT_GE(game->currencies.GetHardCurrency(), coins) << corruptor.changeLog;
        EXPECT_EQ(game->progress.GetMainBranchLevelNumber(), level) << corruptor.changeLog;
        LookAround();
        EXPECT_TRUE(game->CurrentHome) << corruptor.changeLog;
        // Newest first. If a config was drawn twice, its second entry brings back the state with
        // the first mistake, and its first entry then brings back the shipped values. The other
        // order would leave the first mistake in place.
        for (auto entry = changedConfigs.rbegin(); entry != changedConfigs.rend(); ++entry)
            entry->first->TryDeserialize(entry->second, ZephOnline::FeatureConfigSource::BuildCache);
        // The next round must not start from a save that was played with spoiled configs.
        OpenWith(validSave);
    }
    EXPECT_GT(acceptedCount, 0) << "the game has refused all spoiled configs, so it was not tested with any";
}

/// Plays with configs that have wrong fields, as a server might send them.
struct WrongConfigs : SpoiledWorld {
    // A config with its shipped values and the mistakes that still wait for a game. `config` must
    // stay before `shipped`, because members are initialized in the order of declaration and
    // `shipped` reads it.
    struct Target {
        std::shared_ptr<ZephOnline::BaseFeatureRemoteConfig> config;
        Json shipped = config->SerializeToJToken();
        std::vector<Fuzz::Mistake> remaining; // mistakes that were not played yet
        std::size_t maxPerGame = 1;           // most mistakes in one game

        // Const although the config changes, as only the object behind the pointer is touched.
        // False means that the game refuses the values.
        bool Set(const Json& json) const {
            return config->TryDeserialize(json, ZephOnline::FeatureConfigSource::Network);
        }
        void Restore() const { config->TryDeserialize(shipped, ZephOnline::FeatureConfigSource::BuildCache); }
    };
    struct ConfigMistake {
        // Points into the vector of targets, so that vector must not grow while mistakes are in
        // use.
        const Target* target;
        Fuzz::Mistake mistake;

        std::string ToText() const { return "\n" + target->config->GetConfigName() + mistake.ToText(); }
    };
    using ConfigMistakes = std::span<const ConfigMistake>;

    /// Sets these mistakes, those of the same config together.
    static void Set(ConfigMistakes mistakes) {
        // All mistakes of a config are collected in one JSON before it is set. Setting them
        // singly, each from the shipped values, would undo the one before.
        std::map<const Target*, Json> spoiled;
        for (const auto& [target, mistake] : mistakes) {
            // try_emplace inserts the shipped values only for the first mistake of a config. A
            // second one finds the JSON with the first mistake and is applied on top.
            Json& json = spoiled.try_emplace(target, target->shipped).first->second;
            json = mistake.ApplyTo(json);
        }
        for (const auto& [target, json] : spoiled) target->Set(json);
    }
    static void Restore(ConfigMistakes mistakes) {
        const Target* lastTarget = nullptr;
        // Mistakes of one config lie next to each other, so comparing with the previous target
        // restores each config once.
        for (const ConfigMistake& mistake : mistakes)
            if (std::exchange(lastTarget, mistake.target) != mistake.target) lastTarget->Restore();
    }
    /// Sets the next mistakes of a config, and moves them to `chosen`. Drops those that the game refuses; if it refuses
    /// them only together with others, they wait for the next game.
    static void TakeNext(Target& target, std::vector<ConfigMistake>& chosen) {
        // `chosen` already holds mistakes of other configs. Those from this index on belong to
        // this target, and only they count for its limit and for overlaps.
        const std::size_t before = chosen.size();
        std::vector<Fuzz::Mistake> later;
        // Holds the shipped values with the mistakes chosen so far. The first mistake in the list
        // meets no limit and no overlap, so it is either chosen or dropped. The list thus gets
        // shorter with each call, and the games come to an end.
        Json spoiled = target.shipped;
        for (Fuzz::Mistake& mistake : target.remaining) {
            const auto overlaps = [&](const ConfigMistake& earlier) { return mistake.Overlaps(earlier.mistake); };
            const bool isFull = chosen.size() - before == target.maxPerGame;
            // With a limit of two and the mistakes A, B, C and D, where B overlaps A, this game
            // gets A and C if the game accepts them. B and D wait for later.
            if (isFull || std::any_of(chosen.begin() + static_cast<std::ptrdiff_t>(before), chosen.end(), overlaps)) {
                later.push_back(std::move(mistake));
                continue;
            }
            if (Json more = mistake.ApplyTo(spoiled); target.Set(more)) {
                spoiled = std::move(more);
                chosen.push_back({&target, std::move(mistake)});
            } else if (chosen.size() > before && target.Set(mistake.ApplyTo(target.shipped))) {
                // The condition has just set this mistake alone to learn whether the game accepts
                // it by itself. The config must therefore go back to the mistakes chosen so far.
                later.push_back(std::move(mistake));
                target.Restore(); // absent fields keep their values
                target.Set(spoiled);
            }
        }
        target.remaining = std::move(later);
    }

    /// Opens all tabs, and what the buttons of the home screen lead to.
    void OpenEverything() {
        // The home tab comes last, because the buttons are collected from what is there
        // afterwards.
        for (const char* tab : {"BankScreen", "RatingScreen", "LocationsScreen", "SettingsScreen", "MetaScreen"})
            game->ui.Tabs->ShowTab(tab), Play(0.3);
        // Names are kept instead of pointers, since each touch can destroy and create buttons. The
        // set also drops repeated names.
        std::set<std::string> buttons;
        for (const auto* button : game->ui.Object().GetAllBelow<Engine::Button>())
            if (button->Object().Name().ends_with("Widget(Clone)")) buttons.insert(button->Object().Name());
        for (const std::string& button : buttons) {
            TryTouch(button);
            Play(0.5);
            CloseWindows();
            // A button may have led into a level, and the next one can only be reached from home.
            LeaveBoard();
        }
    }
    /// Starts all events that don't run.
    void StartEvents() {
        for (auto& feature : game->features.Features()) {
            const auto* event = dynamic_cast<IDeveloperEvent*>(feature.get());
            if (!event || event->GetProgress().IsRunning) continue;
            feature->ForceStart();
            Play(0.1);
        }
        CloseWindows();
    }
    /// Gives points to each event and ends it, so that it pays its rewards.
    void EndEvents() {
        for (auto& feature : game->features.Features()) {
            auto* event = dynamic_cast<IDeveloperEvent*>(feature.get());
            if (!event || !event->GetProgress().IsRunning) continue;
            // The points come before the end, so that the event has something to pay for.
            event->AddScore_ByCheats(20);
            Play(0.1);
            event->CompleteEvent_ByCheats();
            Play(0.1);
        }
        CloseWindows();
        // A hundredth of a day is 14.4 minutes. The return home after it lets the rewards of the
        // ended events appear, and they are accepted there.
        PassDays(0.01);
        ComeHome();
        AcceptAll();
        CloseWindows();
    }
    /// True if the player is at home and no window stays open.
    bool IsFree() {
        const auto isBusy = [this] {
            return game->ui.Windows->Served() || game->ui.Popups->Served() ||
                   game->CurrentHome->IsRewardsChainShowing();
        };
        // Closing one window may bring up the next, so up to nine turns are made. CurrentHome is
        // tested before isBusy, which dereferences it. A chain of windows that doesn't end gives
        // false instead of a hang.
        for (int i = 0; i < 9 && game->CurrentHome && isBusy(); ++i) {
            AcceptAll();
            CloseWindows();
        }
        return game->CurrentHome && !isBusy();
    }
    /// Plays a game with these mistakes in a child process, since it may crash. Returns whether it ended well. The
    /// files of the game are restored afterwards.
    bool EndsWellWith(ConfigMistakes mistakes) {
        // The mistakes must already be set in the configs: the child gets them with the copy of
        // the memory, and nothing here sets them. The files are not copied by fork, so the child
        // would change those of the parent without this backup.
        const std::string files = app.settings.dataFolder, backup = files + "-before";
        std::filesystem::copy(files, backup, std::filesystem::copy_options::recursive);
        corruptor.changeLog.clear();
        for (const ConfigMistake& mistake : mistakes) corruptor.changeLog += mistake.ToText();
        const pid_t child = fork();
        if (child == 0) {
            // An exception that the game catches and logs counts as a failure too, though the game
            // goes on.
            const auto listening = Engine::Log::Written().Subscribe([](auto kind, auto& text, auto& where) {
                if (kind == Engine::LogKind::Exception) ADD_FAILURE() << text << ", in " << where;
            });
            // Called in the child, because a timer of the parent is not inherited by fork.
            WriteMistakes();
            OpenWith(validSave);
            const int level = game->progress.GetMainBranchLevelNumber(), coins = game->currencies.GetHardCurrency();
            LookAround();
            EXPECT_GT(game->progress.GetMainBranchLevelNumber(), level);
            StartEvents();
            OpenEverything();
            EndEvents();
            EXPECT_TRUE(IsFree());
            EXPECT_TRUE(game->storage.Save());
            Close();
            // What the wrong configs have left in the save must do no harm either
            Restore(mistakes);
            Open();
            ComeHome();
            EXPECT_TRUE(IsFree());
            EXPECT_TRUE(game->storage.Save());
            // The level and the coins were read before the first visit, so this covers the game
            // with the mistakes and the one after it.
            EXPECT_GE(game->currencies.GetHardCurrency(), coins);
            // _exit doesn't flush the output, so the messages about failures would be lost. It
            // also runs no destructors, which would delete files and objects that the parent still
            // needs.
            std::fflush(stdout);
            _exit(HasFailure());
        }
        int status = 0;
        waitpid(child, &status, 0);
        // The child has restored only its own copy of the configs.
        Restore(mistakes);
        std::filesystem::remove_all(files);
        std::filesystem::rename(backup, files);
        // Zero means a normal exit with code 0. A failed expectation gives code 1, and a crash or
        // the time limit leaves the number of a signal.
        return status == 0;
    }
    /// Returns those of the mistakes that end a game.
    std::string FindHarmful(ConfigMistakes mistakes) {
        // Expects at least one mistake, and that the game with all of them has ended badly. A
        // single one is therefore guilty without another game.
        if (mistakes.size() == 1) return mistakes.front().ToText();
        std::string found;
        // Halves the list until single mistakes remain. Of four mistakes with a harmful third, the
        // first pair ends well and the second doesn't, and then only the third is reported. Five
        // mistakes are split into two and three.
        for (const ConfigMistakes half : {mistakes.first(mistakes.size() / 2), mistakes.subspan(mistakes.size() / 2)}) {
            // EndsWellWith has restored the configs after the game before, so each half must be
            // set anew.
            Set(half);
            if (!EndsWellWith(half)) found += FindHarmful(half);
        }
        // If both halves end well, the harm needs mistakes from each of them, so the whole list is
        // reported.
        if (!found.empty()) return found;
        found = "\ntogether:";
        for (const ConfigMistake& mistake : mistakes) found += mistake.ToText();
        return found;
    }
};

/// Tries each wrong value of each field of each config. Every game has one in each config, and up to five in the
/// largest ones. By default only a few games are played. ALL=3 with PART=0, 1 or 2 plays a third of all mistakes.
TEST_F(WrongConfigs, DoNotEndTheGame) {
    constexpr std::size_t MaxGames = 300;
    const auto parts = static_cast<std::size_t>(Setting("ALL", 0)), part = static_cast<std::size_t>(Setting("PART", 0));
    std::mt19937 order(static_cast<unsigned>(Setting("SEED", 1)));
    std::vector<Target> targets;
    std::size_t mistakeCount = 0, playedCount = 0;
    for (const char* folder : {"meta", "rooms", "shop", "features"})
        for (auto& config : app.content.LoadAll<ZephOnline::BaseFeatureRemoteConfig>(folder)) {
            Target& target = targets.emplace_back(Target{std::move(config)});
            std::vector<Fuzz::Mistake> fieldMistakes = Fuzz::AllMistakes(target.shipped);
            // The parts of a full run must use the same SEED. With another order they would
            // overlap and miss some mistakes.
            std::ranges::shuffle(fieldMistakes, order);
            // Spreads the mistakes over about 300 games at most: 299 mistakes give one per game,
            // 300 give two, and 1200 give five.
            target.maxPerGame = 1 + fieldMistakes.size() / MaxGames;
            mistakeCount += fieldMistakes.size();
            // With ALL=3 and PART=1 this takes the mistakes 1, 4, 7 and so on. Without ALL the
            // step is 1.
            for (std::size_t i = part; i < fieldMistakes.size(); i += std::max(parts, std::size_t{1}))
                target.remaining.push_back(std::move(fieldMistakes[i]));
        }
    // Each child opens its own game. The parent must have none open, as its files are copied and
    // replaced around each child.
    Close();
    std::string harmful;
    int playedGames = 0;
    // With ALL the loop runs until no mistakes are left. Otherwise it plays a sixth of GAMES,
    // which is two by default and none below six.
    for (; parts || playedGames < games / 6; ++playedGames) {
        std::vector<ConfigMistake> mistakes;
        for (Target& target : targets) TakeNext(target, mistakes);
        // TakeNext leaves a target without a choice only when its list is used up, so an empty
        // result means that nothing waits any more.
        if (mistakes.empty()) break;
        playedCount += mistakes.size();
        if (EndsWellWith(mistakes)) continue;
        const std::string found = FindHarmful(mistakes);
        std::printf("harmful:%s\n", found.c_str());
        std::fflush(stdout);
        harmful += found;
    }
    // Dropped mistakes are missing from the first number. The second counts those of all parts, so
    // one part of three shows at most about a third.
    std::printf("%zu of %zu mistakes were played in %d games\n", playedCount, mistakeCount, playedGames);
    EXPECT_EQ(harmful, "");
}

struct SpoiledServer : SpoiledWorld, ServersOfTheGame {
    SpoiledServer() : ServersOfTheGame(app.content) { LetServerSay("/versions", "null"); }
    // The game must end while the servers still exist. ServersOfTheGame is the later base and is
    // destroyed before SpoiledWorld.
    ~SpoiledServer() override { Close(); }

    void SetSpoiledAnswer(const std::string& path, Json answer) {
        // Leaves two of three answers unchanged, so that the game often gets past the first answer
        // and reads the others too.
        if (corruptor.RandomBelow(3) == 0) corruptor.Corrupt(answer, 1);
        LetServerSay(path, answer.ToText());
    }
    void SetAnswers(const Json& save) {
        // The save travels packed inside a text field, so a mistake in that answer can hit the
        // packing as well as the version.
        const ZephOnline::Bytes packed{ZephOnline::GZIPCompression::CompressString(save.ToText())};
        const Json version = 100'000;
        SetSpoiledAnswer("/saves/meta",
                         Json::Object({{"hasSave", true}, {"saveVersion", version}, {"patches", Json::List()}}));
        SetSpoiledAnswer("/saves/get", Json::Object({{"saveVersion", version}, {"data", packed.ToText()}}));
        Json players = Json::List();
        for (int i = 0; i < 5; ++i)
            players.Add(Json::Object({{"socialId", std::to_string(i)},
                                      {"playerName", "Ann"},
                                      {"avatarType", 1},
                                      {"avatar", "Avatar1"},
                                      {"scores", 10 * i},
                                      {"level", i}}));
        // The times are taken from the clock of the game, so a game must be open. The week began
        // yesterday and ends in six days, which agrees with timeLeft.
        const Json week = Json::Object({{"startTime", (game->now() - Base::TimeSpan::FromDays(1)).Ticks()},
                                        {"endTime", (game->now() + Base::TimeSpan::FromDays(6)).Ticks()},
                                        {"timeLeft", Base::TimeSpan::FromDays(6).Ticks()},
                                        {"scoredUsers", players}});
        SetSpoiledAnswer("/tournaments/leaderboard", week);
        SetSpoiledAnswer("/tournaments/history", Json::Object({{"leaderboards", Json::List({week})}}));
        SetSpoiledAnswer("/tournaments/friends/get", Json::Object({{"friends", players}}));
    }
};

TEST_F(SpoiledServer, InvalidResponsesNeitherEndTheGameNorTakeAnything) {
    for (int i = 0; i < games; ++i) {
        OpenWith(validSave);
        const int coins = game->currencies.GetHardCurrency();
        corruptor.changeLog.clear();
        Json save = validSave;
        // The coins and the level in the server's save stay right, so any loss below comes from
        // the other mistakes.
        for (const char* record : {"User", "Match3"}) save.Remove(record);
        corruptor.Corrupt(save, 1);
        for (const char* record : {"User", "Match3"}) save.Set(record, validSave[record]);
        // The answers must be there before the game opens, since it asks the servers during its
        // start.
        SetAnswers(save);
        WriteMistakes();
        Open();
        // The home may appear only after the servers have answered, so the game runs until then.
        app.RunUntil([this] { return game->CurrentHome != nullptr; }, 0.01);
        ASSERT_TRUE(game->CurrentHome) << corruptor.changeLog;
        LookAround();
        EXPECT_GE(game->currencies.GetHardCurrency(), coins) << corruptor.changeLog;
    }
}

/// Each reward in the shipped configs must be payable.
TEST_F(SpoiledWorld, AllShippedRewardsCanBePaid) {
    std::vector<std::shared_ptr<ZephOnline::BaseFeatureRemoteConfig>> remoteConfigs;
    for (const char* folder : {"meta", "rooms", "shop", "features"})
        std::ranges::copy(app.content.LoadAll<ZephOnline::BaseFeatureRemoteConfig>(folder),
                          std::back_inserter(remoteConfigs));
    int count = 0;
    // Walks through the whole JSON of a config. A lambda can't name itself, so it gets itself as
    // `self`, and the return type must be written out for the recursion.
    const auto checkRewards = [&](const auto& self, const Json& json, const std::string& where) -> void {
        // Rewards lie at many depths, so they are known by their shape: an object with a text as
        // Type, a Subtype and an Amount.
        if (json["Type"].IsText() && json.Has("Subtype") && json.Has("Amount")) {
            RewardInfo reward;
            EXPECT_TRUE(Engine::FromJson(json, reward)) << where << json.ToText();
            constexpr std::string_view onlyShown[] = {"Steps", "InfinityMultiReward", "MultiReward", ""};
            if (std::ranges::count(onlyShown, reward.Type)) return;
            EXPECT_TRUE(game->rewards.CanApplyReward(reward)) << where << json.ToText();
            ++count;
        }
        // Names extend the path for the messages, as in "Offers: prize.", while entries of a list
        // keep the path of the list.
        for (auto& [name, value] : json.Members()) self(self, value, where + name + ".");
        for (auto& entry : json.Entries()) self(self, entry, where);
    };
    for (auto& config : remoteConfigs)
        checkRewards(checkRewards, Engine::ToJson(*config), config->GetConfigName() + ": ");
    // Guards against a search that finds nothing, for example after a field was renamed, and would
    // then pass without checking any reward.
    EXPECT_GT(count, 300) << "the test has not found all rewards";
}

} // namespace
