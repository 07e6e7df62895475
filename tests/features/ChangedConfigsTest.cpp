#include "features/cups/KingsCup.h"
#include "features/duel/PvpFeature.h"
#include "features/leaderboards/LocalLeaderboard.h"
#include "features/regatta/Regatta.h"
#include "meta/home/Home.h"
#include "tests/features/GameWithFeatures.h"

using namespace Dodi;
using Base::DateTime;

namespace {

/// A server shortens, empties or removes an event while somebody plays it. What he has won is his.
struct ChangedConfigs : GameWithFeatures {
    ChangedConfigs() : GameWithFeatures({"LeaderboardsConfig"}) {
        app.clock.SetUtcTicks(DateTime(2026, 12, 21, 9).Ticks()); // a Monday
        game->progress.SetLevelNumber(20);
        ComeHome();
        CloseWindows();
    }
    template <class Config>
    static Config& Changeable() {
        return const_cast<Config&>(*Config::Instance());
    }
    template <class T>
    T& Event() {
        return *game->features.FindFeature<T>();
    }
    void WinLevel() {
        game->match3.AwardCurrentLevelCompletionReward(0, 0);
        game->CurrentHome->Enter(GameState::Match3);
        Play(6);
        CloseWindows();
    }
    void Restart() {
        game->storage.Flush();
        Open();
        game->features.TryActivate([] {});
        Play(1);
    }
};

TEST_F(ChangedConfigs, ACupWithoutTimesIsPlayedToItsEnd) {
    WinLevel();
    WinLevel();
    ASSERT_EQ(Event<KingsCupEventController>().State(), CupState::InProgress);
    Event<KingsCupEventController>().Leaderboard()->SubmitPlayerScore(10'000);
    auto& config = Changeable<KingsCupEventConfig>();
    const auto times = std::exchange(config.Times, {});
    Restart();
    PassDays(4);
    Play(2);
    auto& cup = Event<KingsCupEventController>();
    ASSERT_EQ(cup.State(), CupState::Completed);
    const int coins = game->currencies.GetHardCurrency();
    cup.ShowLeaderboardWindow();
    Play(1);
    Touch("Claim");
    Play(1);
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + config.RewardsByPlace.front().RewardInfos.front().Amount);
    EXPECT_EQ(cup.State(), CupState::Rest);
    config.Times = times;
}

TEST_F(ChangedConfigs, AWonRaceIsPaidWhateverBecomesOfTheEvent) {
    ASSERT_TRUE(Event<RegattaFeatureController>().StartNewRace());
    auto& config = Changeable<RegattaFeatureConfig>();
    const RegattaConfig before = config.Data;
    Event<RegattaFeatureController>().ActualRace()->Table()->SetScore(LocalLeaderboard::PlayerId(),
                                                                      before.Match3LevelsGoal - 1);
    Event<RegattaFeatureController>().CompleteMatch3(true, 1);
    ASSERT_TRUE(Event<RegattaFeatureController>().ActualRace()->CanClaim());
    config.Data.StartEventConfigs.clear();
    config.Data.PrizePlaces.resize(1);
    const auto enable = [&](bool isOn) {
        Engine::Json json = config.SerializeToJToken();
        json.Set("enable", isOn);
        EXPECT_TRUE(config.TryDeserialize(json, ZephOnline::FeatureConfigSource::Network));
    };
    enable(false); // removed, and a day later there again
    Restart();
    PassDays(1);
    enable(true);
    Restart();
    const auto race = Event<RegattaFeatureController>().ActualRace();
    ASSERT_TRUE(race);
    EXPECT_TRUE(race->CanClaim());
    EXPECT_FALSE(race->Prize().RewardInfos.empty());
    config.Data = before;
}

TEST_F(ChangedConfigs, ADuelThatWasWonIsPaidWhenThereAreFewerOfThem) {
    PassDays(2);
    ComeHome();
    CloseWindows();
    auto& duels = Changeable<PvpConfig>().EventInfo.DuelSettings;
    const auto all = duels;
    auto& event = *Save<PvpStorage>().ActivePvp;
    event.DuelIndex = 3;
    Event<PvpFeature>().StartDuel();
    game->match3.PvpDuelScore = 10'000;
    Event<PvpFeature>().AwardMatch3(true, 1);
    ASSERT_EQ(Event<PvpFeature>().State(), PvpState::DuelFinished);
    const int coins = game->currencies.GetHardCurrency();
    duels.resize(1);
    Restart();
    ComeHome();
    AcceptAll();
    EXPECT_GE(game->currencies.GetHardCurrency(), coins + all.front().PackRewardInfo.RewardInfos.front().Amount);
    duels = all;
}

} // namespace
