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

int Setting(const char* name, int otherwise) {
    const char* const value = std::getenv(name);
    return value ? std::atoi(value) : otherwise;
}

/// Starts games with saves and configs that are well-formed but make no sense. In each, the player looks around, plays
/// a level and comes home. Environment variables: SEED changes the mistakes, GAMES is the number of games. The last
/// mistakes are in a file in the folder of temporary files, see `diary`.
struct SpoiledWorld : GameWithFeatures {
    Fuzz::JsonCorruptor chance{static_cast<unsigned>(Setting("SEED", 1))};
    const int games = Setting("GAMES", 12);
    const std::string diary = OwnFolder("spoiled"); // file with the mistakes of the current game
    Json sound;                                     // the save without mistakes

    SpoiledWorld() {
        game->progress.SetLevelNumber(70);
        game->currencies.AddHardCurrency(8000, ExpenseType::Free, "test");
        for (int visit = 0; visit < 3; ++visit) { // the player joins events
            PassDays(1);
            LookAround();
        }
        game->storage.Save();
        sound = *Json::Parse(game->storage.FormatJson());
        std::signal(SIGPROF, [](int) { std::abort(); });
    }
    ~SpoiledWorld() override {
        SetLimit(0);
        Engine::Files::Delete(diary);
    }

    /// Ends the process after this much processor time, so that the load of the machine doesn't matter.
    static void SetLimit(int seconds) {
        const itimerval limit{{}, {seconds, 0}};
        setitimer(ITIMER_PROF, &limit, nullptr);
    }
    void Note() {
        Engine::Files::Write(diary, chance.changeLog);
        SetLimit(100); // ends a game that hangs
    }
    void LookAround() {
        ComeHome();
        AcceptAll();
        for (const char* button : {"Claim", "acceptButton", "playButton", "clickArea", "Dim"})
            TryTouch(button), Play(0.5);
        CloseWindows();
        game->states.SwitchToState(GameState::Match3);
        Play(2);
        if (auto* level = game->levels.CurrentGame())
            level->Action(std::make_shared<Puzzle::Match3::ChangeGameStateCommand>(true));
        Play(5);
        ComeHome();
        AcceptAll();
        CloseWindows();
    }
    void OpenWith(const Json& save) {
        Close();
        SaveFile(app.settings.dataFolder + "/storage.json", Modules::General::TargetSettings::Instance().saveKey)
            .Save(save.ToText());
        Open();
    }
};

TEST_F(SpoiledWorld, InvalidSavesDoNotEndTheGame) {
    for (int i = 0; i < games; ++i) {
        Json save = sound;
        chance.changeLog.clear();
        chance.Corrupt(save, 1 + static_cast<int>(chance.Below(4)));
        Note();
        OpenWith(save);
        ASSERT_TRUE(game->CurrentHome) << chance.changeLog;
        LookAround();
        EXPECT_TRUE(game->CurrentHome) << chance.changeLog;
        EXPECT_GE(game->currencies.GetHardCurrency(), 0) << chance.changeLog;
        EXPECT_TRUE(game->storage.Save()) << chance.changeLog;
    }
}

/// The records "User" and "Match3", with coins and levels, have no mistakes: mistakes in other records must not change
/// them.
TEST_F(SpoiledWorld, InvalidServerSavesTakeNothing) {
    constexpr std::string_view needed[] = {"Common", "User", "Match3"};
    const int coins = game->currencies.GetHardCurrency(), level = game->progress.GetMainBranchLevelNumber();
    for (int i = 0; i < 100 * games; ++i) {
        Json save = sound;
        chance.changeLog.clear();
        for (const char* own : {"User", "Match3"}) save.Remove(own);
        chance.Corrupt(save, 1);
        for (const char* own : {"User", "Match3"}) save.Set(own, sound[own]);
        if (chance.Below(4) == 0) save.Remove(save.Members()[chance.Below(save.Size())].name);
        game->storage.TakeOver(save.ToText(), needed, false);
        ASSERT_EQ(game->currencies.GetHardCurrency(), coins) << chance.changeLog;
        ASSERT_EQ(game->progress.GetMainBranchLevelNumber(), level) << chance.changeLog;
    }
}

TEST_F(SpoiledWorld, InvalidConfigsNeitherEndTheGameNorTakeAnything) {
    std::vector<std::shared_ptr<ZephOnline::BaseFeatureRemoteConfig>> all;
    for (const char* folder : {"meta", "rooms", "shop", "features"})
        std::ranges::copy(app.content.LoadAll<ZephOnline::BaseFeatureRemoteConfig>(folder), std::back_inserter(all));
    int taken = 0;
    for (int i = 0; i < games; ++i) {
        std::vector<std::pair<ZephOnline::BaseFeatureRemoteConfig*, Json>> before;
        chance.changeLog.clear();
        for (int changes = 0; changes < 5; ++changes) {
            auto& config = *all[chance.Below(all.size())];
            const Json own = config.SerializeToJToken();
            Json spoiled = own;
            chance.changeLog += "\n" + config.GetConfigName() + ": ";
            chance.Corrupt(spoiled, 1);
            before.emplace_back(&config, own);
            taken += config.TryDeserialize(spoiled, ZephOnline::FeatureConfigSource::Network);
        }
        Note();
        const int coins = game->currencies.GetHardCurrency(), level = game->progress.GetMainBranchLevelNumber();
        game->storage.Save();
        Open();
        ASSERT_TRUE(game->CurrentHome) << chance.changeLog;
        EXPECT_GE(game->currencies.GetHardCurrency(), coins) << chance.changeLog;
        EXPECT_EQ(game->progress.GetMainBranchLevelNumber(), level) << chance.changeLog;
        LookAround();
        EXPECT_TRUE(game->CurrentHome) << chance.changeLog;
        for (auto one = before.rbegin(); one != before.rend(); ++one)
            one->first->TryDeserialize(one->second, ZephOnline::FeatureConfigSource::BuildCache);
        OpenWith(sound);
    }
    EXPECT_GT(taken, 0);
}

/// Plays with configs that have wrong fields, as a server might send them.
struct WrongConfigs : SpoiledWorld {
    struct Target {
        std::shared_ptr<ZephOnline::BaseFeatureRemoteConfig> config;
        Json own = config->SerializeToJToken();
        std::vector<Fuzz::Mistake> left; // mistakes that were not played yet
        std::size_t atOnce = 1;          // most mistakes in one game

        bool Set(const Json& json) const {
            return config->TryDeserialize(json, ZephOnline::FeatureConfigSource::Network);
        }
        void Mend() const { config->TryDeserialize(own, ZephOnline::FeatureConfigSource::BuildCache); }
    };
    struct Wrong {
        const Target* target;
        Fuzz::Mistake mistake;

        std::string ToText() const { return "\n" + target->config->GetConfigName() + mistake.ToText(); }
    };
    using Wrongs = std::span<const Wrong>;

    /// Sets these mistakes, those of the same config together.
    static void Set(Wrongs wrongs) {
        std::map<const Target*, Json> spoiled;
        for (const auto& [target, mistake] : wrongs) {
            Json& json = spoiled.try_emplace(target, target->own).first->second;
            json = mistake.ApplyTo(json);
        }
        for (const auto& [target, json] : spoiled) target->Set(json);
    }
    static void Mend(Wrongs wrongs) {
        const Target* last = nullptr;
        for (const Wrong& wrong : wrongs)
            if (std::exchange(last, wrong.target) != wrong.target) last->Mend();
    }
    /// Sets the next mistakes of a config, and moves them to `wrongs`. Drops those that the game refuses; if it refuses
    /// them only together with others, they wait for the next game.
    static void TakeNext(Target& target, std::vector<Wrong>& wrongs) {
        const std::size_t before = wrongs.size();
        std::vector<Fuzz::Mistake> later;
        Json spoiled = target.own;
        for (Fuzz::Mistake& mistake : target.left) {
            const auto overlaps = [&](const Wrong& wrong) { return mistake.Overlaps(wrong.mistake); };
            const bool isFull = wrongs.size() - before == target.atOnce;
            if (isFull || std::any_of(wrongs.begin() + static_cast<std::ptrdiff_t>(before), wrongs.end(), overlaps)) {
                later.push_back(std::move(mistake));
                continue;
            }
            if (Json more = mistake.ApplyTo(spoiled); target.Set(more)) {
                spoiled = std::move(more);
                wrongs.push_back({&target, std::move(mistake)});
            } else if (wrongs.size() > before && target.Set(mistake.ApplyTo(target.own))) {
                later.push_back(std::move(mistake));
                target.Mend(); // absent fields keep their values
                target.Set(spoiled);
            }
        }
        target.left = std::move(later);
    }

    /// Opens all tabs, and what the buttons of the home screen lead to.
    void OpenEverything() {
        for (const char* tab : {"BankScreen", "RatingScreen", "LocationsScreen", "SettingsScreen", "MetaScreen"})
            game->ui.Tabs->ShowTab(tab), Play(0.3);
        std::set<std::string> buttons;
        for (const auto* button : game->ui.Object().GetAllBelow<Engine::Button>())
            if (button->Object().Name().ends_with("Widget(Clone)")) buttons.insert(button->Object().Name());
        for (const std::string& button : buttons) {
            TryTouch(button);
            Play(0.5);
            CloseWindows();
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
            event->AddScore_ByCheats(20);
            Play(0.1);
            event->CompleteEvent_ByCheats();
            Play(0.1);
        }
        CloseWindows();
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
        for (int i = 0; i < 9 && game->CurrentHome && isBusy(); ++i) {
            AcceptAll();
            CloseWindows();
        }
        return game->CurrentHome && !isBusy();
    }
    /// Plays a game with these mistakes in a child process, since it may crash. Returns whether it ended well. The
    /// files of the game are restored afterwards.
    bool IsPlayedWith(Wrongs wrongs) {
        const std::string files = app.settings.dataFolder, before = files + "-before";
        std::filesystem::copy(files, before, std::filesystem::copy_options::recursive);
        chance.changeLog.clear();
        for (const Wrong& wrong : wrongs) chance.changeLog += wrong.ToText();
        const pid_t child = fork();
        if (child == 0) {
            const auto broken = Engine::Log::Written().Subscribe([](auto kind, auto& text, auto& where) {
                if (kind == Engine::LogKind::Exception) ADD_FAILURE() << text << ", in " << where;
            });
            Note();
            OpenWith(sound);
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
            Mend(wrongs);
            Open();
            ComeHome();
            EXPECT_TRUE(IsFree());
            EXPECT_TRUE(game->storage.Save());
            EXPECT_GE(game->currencies.GetHardCurrency(), coins);
            std::fflush(stdout);
            _exit(HasFailure());
        }
        int status = 0;
        waitpid(child, &status, 0);
        Mend(wrongs);
        std::filesystem::remove_all(files);
        std::filesystem::rename(before, files);
        return status == 0;
    }
    /// Returns those of the mistakes that end a game.
    std::string FindHarmful(Wrongs wrongs) {
        if (wrongs.size() == 1) return wrongs.front().ToText();
        std::string found;
        for (const Wrongs half : {wrongs.first(wrongs.size() / 2), wrongs.subspan(wrongs.size() / 2)}) {
            Set(half);
            if (!IsPlayedWith(half)) found += FindHarmful(half);
        }
        if (!found.empty()) return found;
        found = "\ntogether:";
        for (const Wrong& wrong : wrongs) found += wrong.ToText();
        return found;
    }
};

/// Tries each wrong value of each field of each config. Every game has one in each config, and up to five in the
/// largest ones. By default only a few games are played. ALL=3 with PART=0, 1 or 2 plays a third of all mistakes.
TEST_F(WrongConfigs, DoNotEndTheGame) {
    constexpr std::size_t MostGames = 300;
    const auto parts = static_cast<std::size_t>(Setting("ALL", 0)), part = static_cast<std::size_t>(Setting("PART", 0));
    std::mt19937 order(static_cast<unsigned>(Setting("SEED", 1)));
    std::vector<Target> all;
    std::size_t mistakes = 0, played = 0;
    for (const char* folder : {"meta", "rooms", "shop", "features"})
        for (auto& config : app.content.LoadAll<ZephOnline::BaseFeatureRemoteConfig>(folder)) {
            Target& one = all.emplace_back(Target{std::move(config)});
            std::vector<Fuzz::Mistake> own = Fuzz::AllMistakes(one.own);
            std::ranges::shuffle(own, order);
            one.atOnce = 1 + own.size() / MostGames;
            mistakes += own.size();
            for (std::size_t i = part; i < own.size(); i += std::max(parts, std::size_t{1}))
                one.left.push_back(std::move(own[i]));
        }
    Close();
    std::string harmful;
    int game = 0;
    for (; parts || game < games / 6; ++game) {
        std::vector<Wrong> wrongs;
        for (Target& one : all) TakeNext(one, wrongs);
        if (wrongs.empty()) break;
        played += wrongs.size();
        if (IsPlayedWith(wrongs)) continue;
        const std::string found = FindHarmful(wrongs);
        std::printf("harmful:%s\n", found.c_str());
        std::fflush(stdout);
        harmful += found;
    }
    std::printf("%zu of %zu mistakes were played in %d games\n", played, mistakes, game);
    EXPECT_EQ(harmful, "");
}

struct SpoiledServer : SpoiledWorld, ServersOfTheGame {
    SpoiledServer() : ServersOfTheGame(app.content) { LetServerSay("/versions", "null"); }
    ~SpoiledServer() override { Close(); }

    void SaySpoiled(const std::string& path, Json answer) {
        if (chance.Below(3) == 0) chance.Corrupt(answer, 1);
        LetServerSay(path, answer.ToText());
    }
    void SayAll(const Json& save) {
        const ZephOnline::Bytes packed{ZephOnline::GZIPCompression::CompressString(save.ToText())};
        const Json version = 100'000;
        SaySpoiled("/saves/meta",
                   Json::Object({{"hasSave", true}, {"saveVersion", version}, {"patches", Json::List()}}));
        SaySpoiled("/saves/get", Json::Object({{"saveVersion", version}, {"data", packed.ToText()}}));
        Json players = Json::List();
        for (int i = 0; i < 5; ++i)
            players.Add(Json::Object({{"socialId", std::to_string(i)},
                                      {"playerName", "Ann"},
                                      {"avatarType", 1},
                                      {"avatar", "Avatar1"},
                                      {"scores", 10 * i},
                                      {"level", i}}));
        const Json week = Json::Object({{"startTime", (game->now() - Base::TimeSpan::FromDays(1)).Ticks()},
                                        {"endTime", (game->now() + Base::TimeSpan::FromDays(6)).Ticks()},
                                        {"timeLeft", Base::TimeSpan::FromDays(6).Ticks()},
                                        {"scoredUsers", players}});
        SaySpoiled("/tournaments/leaderboard", week);
        SaySpoiled("/tournaments/history", Json::Object({{"leaderboards", Json::List({week})}}));
        SaySpoiled("/tournaments/friends/get", Json::Object({{"friends", players}}));
    }
};

TEST_F(SpoiledServer, InvalidResponsesNeitherEndTheGameNorTakeAnything) {
    for (int i = 0; i < games; ++i) {
        OpenWith(sound);
        const int coins = game->currencies.GetHardCurrency();
        chance.changeLog.clear();
        Json save = sound;
        for (const char* own : {"User", "Match3"}) save.Remove(own);
        chance.Corrupt(save, 1);
        for (const char* own : {"User", "Match3"}) save.Set(own, sound[own]);
        SayAll(save);
        Note();
        Open();
        app.RunUntil([this] { return game->CurrentHome != nullptr; }, 0.01);
        ASSERT_TRUE(game->CurrentHome) << chance.changeLog;
        LookAround();
        EXPECT_GE(game->currencies.GetHardCurrency(), coins) << chance.changeLog;
    }
}

/// Each reward in the shipped configs must be payable.
TEST_F(SpoiledWorld, AllShippedRewardsCanBePaid) {
    std::vector<std::shared_ptr<ZephOnline::BaseFeatureRemoteConfig>> all;
    for (const char* folder : {"meta", "rooms", "shop", "features"})
        std::ranges::copy(app.content.LoadAll<ZephOnline::BaseFeatureRemoteConfig>(folder), std::back_inserter(all));
    int count = 0;
    const auto look = [&](const auto& self, const Json& json, const std::string& where) -> void {
        if (json["Type"].IsText() && json.Has("Subtype") && json.Has("Amount")) {
            RewardInfo reward;
            EXPECT_TRUE(Engine::FromJson(json, reward)) << where << json.ToText();
            constexpr std::string_view onlyShown[] = {"Steps", "InfinityMultiReward", "MultiReward", ""};
            if (std::ranges::count(onlyShown, reward.Type)) return;
            EXPECT_TRUE(game->rewards.CanApplyReward(reward)) << where << json.ToText();
            ++count;
        }
        for (auto& [name, value] : json.Members()) self(self, value, where + name + ".");
        for (auto& entry : json.Entries()) self(self, entry, where);
    };
    for (auto& config : all) look(look, Engine::ToJson(*config), config->GetConfigName() + ": ");
    EXPECT_GT(count, 300);
}

} // namespace
