/*
 * Runs the whole game through match-3 levels and checks what a level leaves behind: lives, coins,
 * stars, progress, win streak, analytics and the state of the game. Some tests switch the game
 * state and let time pass with Play, while others send level events straight to the meta game and
 * skip the board. In those, StartLevelEvent comes first, and a reward call or LevelLoseEvent then
 * ends the attempt. Tests of saved data destroy the game and open it again.
 */
#include "app/analytics/Analytics.h"
#include "app/economy/Currencies.h"
#include "app/economy/LivesManager.h"
#include "app/economy/MultiplierManager.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "match3/rules/objectives/LevelSettings.h"
#include "match3/rules/playing/GameCommands.h"
#include "match3/screen/host/LevelPlayer.h"
#include "match3/screen/session/Match3GameSession.h"
#include "meta/home/StateSwitchers.h"
#include "meta/match3/Campaign.h"
#include "meta/match3/DodiMetaGame.h"
#include "meta/match3/LevelKinds.h"
#include "meta/match3/LevelRewards.h"
#include "meta/match3/Match3Progress.h"
#include "meta/match3/WinStreakManager.h"
#include "meta/quests/MetagameManager.h"
#include "tests/meta/home/WholeGame.h"
#include "ui/frames/UiManager.h"
#include "ui/states/GameStateManager.h"
#include "ui/transitions/Transitions.h"

#include <algorithm>
#include <set>

namespace Dodi {
namespace {

TEST_F(WholeGame, LevelsReturnHome) {
    const int lives = game->lives.CurrentLivesCount();
    for (int visit = 0; visit < 2; ++visit) {
        game->states.SwitchToState(GameState::Match3);
        Play(3);
        ASSERT_EQ(game->states.State(), GameState::Match3);
        ASSERT_TRUE(game->levels.CurrentGame());
        game->levels.CurrentGame()->Quit();
        Play(3);
        ASSERT_EQ(game->states.State(), GameState::Design);
    }
    // Both visits are quit, and quitting costs one life, so two are gone while the level number
    // stays at 1.
    EXPECT_EQ(game->lives.CurrentLivesCount(), lives - 2);
    EXPECT_EQ(game->progress.GetMainBranchLevelNumber(), 1);
}

TEST_F(WholeGame, LevelsShowTheCurrentRoomInTheBackground) {
    const auto sprite = [this](const char* name) { return app.content.Load<Engine::Sprite>(name); };
    EXPECT_EQ(game->match3.GetCurrentLevelBackground(), sprite("levels/Garden"));
    game->meta.ChangeCurrentRoom(RoomType::Kitchen10);
    EXPECT_EQ(game->match3.GetCurrentLevelBackground(), sprite("levels/kitchen/Garden"));
    int level = 1;
    // The limit of 100 ends the search even if the campaign has no bank level; the check below
    // then fails and prints the last number tried.
    while (level < 100 && game->levelKinds.Current().type != Puzzle::Match3::LevelType::Bank)
        game->progress.SetLevelNumber(++level);
    EXPECT_EQ(game->match3.GetCurrentLevelBackground(), sprite("levels/Bank")) << level;
}

TEST_F(WholeGame, MissingLevelLeadsHome) {
    // This number lies far beyond the campaign, so there is no level to load and the switch has to
    // find its own way back.
    game->progress.SetLevelNumber(100'000);
    game->states.SwitchToState(GameState::Match3);
    Play(5);
    EXPECT_EQ(game->states.State(), GameState::Design);
    EXPECT_FALSE(game->states.IsStateSwitching() || game->transitions.IsShown());
    EXPECT_TRUE(OpenTasks()) << "the player must be able to go on at home";
}

TEST_F(WholeGame, TypeOfALevelIsKnownBeforeItIsPlayed) {
    using namespace Puzzle::Match3;
    std::set<LevelType> types;
    // Compares two sources for the same level: the kind that levelKinds gives for a uid, and the
    // kind worked out from the board of the loaded level. A disagreement means that the game would
    // announce a level wrongly before it is played.
    for (int number = 1; number <= 100; ++number) {
        const std::string uid = game->campaign.LevelUid(number);
        const auto level = game->levels.Preview(uid);
        const LevelKind kind = game->levelKinds.Of(uid);
        EXPECT_EQ(kind.difficulty, DifficultyOf(level->Board())) << uid;
        EXPECT_EQ(kind.type, TypeOf(level->Board())) << uid;
        types.insert(kind.type);
    }
    // Without this check the comparison above would prove little, since it would also pass if the
    // levels were all of one type.
    EXPECT_THAT(types, testing::IsSupersetOf({LevelType::Common, LevelType::Bonus, LevelType::Bank}));
}

TEST_F(WholeGame, AnotherLevelCanReplaceTheNextOne) {
    std::string played, counted;
    // Keeps the uid from "level_start", which is sent for a replacement level too, and gathers the
    // two events that must be absent when the level played is not the next one.
    const auto connection = game->analytics.Sent.Subscribe([&](const std::string& event, const Engine::Json& values) {
        if (event == "level_start") played = values["lvl_uid"].Text();
        if (event == "m3_start" || event == "m3_finish") counted += event;
    });
    const std::string next = game->campaign.LevelUid(1), other = game->campaign.LevelUid(7);
    // The payload names level 7 while the progress still stands at level 1, so the uid in the
    // payload has to win over the progress.
    game->states.SwitchToState(GameState::Match3, std::make_shared<Match3EndContentSwitchPayload>(other));
    Play(5);
    EXPECT_EQ(played, other);
    game->states.SwitchToState(GameState::Design);
    Play(4);
    EXPECT_EQ(game->campaign.LevelUid(1), next);
    EXPECT_EQ(counted, "") << "another level must not count as the next one";
}

TEST_F(WholeGame, WinCountsIfTheGameIsClosedDuringTheCelebration) {
    const int stars = game->currencies.GetSoftCurrency();
    game->states.SwitchToState(GameState::Match3);
    Play(3);
    game->levels.CurrentGame()->Action(std::make_shared<Puzzle::Match3::ChangeGameStateCommand>(true));
    // One second is enough for the win to be registered, but the player has not been taken home
    // yet. The level and the star must therefore be in the save already, not wait for the return.
    Play(1);
    // The old game is destroyed before Open builds the next one, so what the checks read can come
    // from the save alone.
    game.reset();
    Open();
    EXPECT_EQ(game->progress.GetMainBranchLevelNumber(), 2);
    EXPECT_EQ(game->currencies.GetSoftCurrency(), stars + 1);
}

TEST_F(WholeGame, WinPaysItsFinalAmount) {
    using Puzzle::Match3::LevelType;
    game->progress.SetLevelNumber(20);
    // The fixed part of the reward for a common level is read from the configuration, so the cases
    // below hold when its amount is changed.
    const int usual = game->levelRewards.Of(0, LevelType::Common).Money;
    struct Case {
        LevelType type;
        int expected, found, coins;
    };
    // The amount found at the end decides the payment, not the prediction: with 7 expected,
    // finding 9 pays usual + 9 and finding 5 pays usual + 5. Bank and bonus levels pay just what
    // was found, without the usual part: 40 found in the bank gives 40 coins.
    for (const Case& level : {Case{LevelType::Common, 7, 9, usual + 9}, Case{LevelType::Common, 7, 5, usual + 5},
                              Case{LevelType::Bank, 0, 40, 40}, Case{LevelType::Bonus, 30, 30, 30}}) {
        // The balances are read anew for each case, because the coins and stars of earlier cases
        // stay in the same game.
        const int coins = game->currencies.GetHardCurrency(), stars = game->currencies.GetSoftCurrency();
        game->match3.Notify(Puzzle::Match3::StartLevelEvent(1, 20, level.type));
        // The prediction has to come before the award, as this test is about correcting a
        // predicted amount to the final one.
        game->match3.PredictCurrentLevelCompletionReward(0, level.expected);
        game->match3.AwardCurrentLevelCompletionReward(0, level.found);
        EXPECT_EQ(game->currencies.GetHardCurrency(), coins + level.coins) << level.found;
        EXPECT_EQ(game->currencies.GetSoftCurrency(), stars + 1);
        // The reward kept for display must equal what the balance gained. It is taken here so that
        // the next case starts without a pending one.
        EXPECT_EQ(game->match3.LastRewardToPay.Take()->coins, level.coins);
    }
}

TEST_F(WholeGame, LastDoubledAttemptCountsUntilThePlayerIsHome) {
    // A single doubled play is granted, yet both levels of the loop must have the factor 2,
    // because the player does not reach home between them.
    game->multiplier.IncreaseAvailablePlaysCount(1);
    for (int level = 0; level < 2; ++level) { // the second level follows without coming home
        game->match3.Notify(Puzzle::Match3::StartLevelEvent(1, 20));
        EXPECT_EQ(game->multiplier.MultiplierFactor(), 2);
        game->match3.AwardCurrentLevelCompletionReward(0, 0);
    }
    game->states.SwitchToState(GameState::Match3); // as when a window at home leads to the next level at once
    Play(3);
    EXPECT_EQ(game->multiplier.MultiplierFactor(), 1);
}

TEST_F(WholeGame, DifficultyOfALostLevelIsRecorded) {
    using namespace Puzzle::Match3;
    // The last argument is the difficulty of the level as a number; 1 has to be recorded as Hard.
    game->match3.Notify(StartLevelEvent(1, 20, LevelType::Common, 1));
    game->match3.Notify(LevelLoseEvent());
    EXPECT_EQ(Match3Progress::Data().CurrentLevelData.CurrentLevelDifficulty, LevelDifficulty::Hard);
}

TEST_F(WholeGame, AdCanFollowAWin) {
    std::vector<std::string> events;
    const auto connection = game->analytics.Sent.Subscribe([&](auto& name, auto&) { events.push_back(name); });
    game->progress.SetLevelNumber(25);
    // Plays one won level and goes home, then returns the ad object, or null if no ad has
    // followed. The level pays 30, so there is a reward that the ad can hold back.
    const auto win = [this] {
        game->states.SwitchToState(GameState::Match3);
        Play(3);
        game->match3.AwardCurrentLevelCompletionReward(0, 30);
        game->states.SwitchToState(GameState::Design);
        Play(4);
        return app.scenes.FindObject("LocalAd");
    };
    const int coins = game->currencies.GetHardCurrency();
    Engine::SceneObject* ad = win();
    ASSERT_TRUE(ad);
    // The balance was read before the win, and the counter on the screen must still show it while
    // the ad is open.
    EXPECT_EQ(ShownCoins(), coins);
    EXPECT_TRUE(game->match3.LastRewardToPay.HasPendingReward()) << "the reward must wait until the player is at home";
    // The ad runs for a while before its button is pressed; the reward window is expected after
    // the press.
    Play(10);
    ad->FindDescendant("Close")->Get<Engine::Button>()->Press();
    Play(1);
    auto* rewards = game->ui.GetFrame("InterstitialRewardWindow");
    ASSERT_TRUE(rewards) << "the ad must bring a reward";
    // Repeated touches lead through the steps of the reward window. The pause of 0.7 lets a step
    // finish before the next touch, and after ten touches, about seven seconds, the pending level
    // reward must have been handed out as well.
    for (int touch = 0; touch < 10; ++touch) {
        rewards->Object().FindDescendant("Dim")->Get<Engine::Button>()->Press();
        Play(0.7);
    }
    EXPECT_FALSE(game->match3.LastRewardToPay.HasPendingReward());
    EXPECT_FALSE(win()) << "an ad must not follow each victory";
    EXPECT_TRUE(std::ranges::count(events, "game_values_change"));
    // Two levels have been won by now, so a count of one confirms that the second win did not even
    // begin an ad.
    EXPECT_EQ(std::ranges::count(events, "ad_inter_start"), 1);
}

TEST_F(WholeGame, WonLevelCostsNoLife) {
    const int lives = game->lives.CurrentLivesCount();
    game->match3.Notify(Puzzle::Match3::StartLevelEvent(1, 20));
    game->match3.AwardCurrentLevelCompletionReward(0, 0);
    EXPECT_EQ(game->lives.CurrentLivesCount(), lives);
}

TEST_F(WholeGame, LevelBegunWithUnlimitedLivesCostsNoLife) {
    game->lives.StartOrExtendInfinityLivesMode(Base::TimeSpan::FromMinutes(1), ExpenseType::Free, "test");
    // In the first round the level starts in the unlimited mode, which is stopped straight
    // afterwards, and the attempt must stay free. The second round starts with the mode already
    // stopped, so its attempt must not be. What counts is the moment of the start.
    for (const bool isFree : {true, false}) {
        game->match3.Notify(Puzzle::Match3::StartLevelEvent(1, 20));
        game->lives.ForcedStopInfinityLivesMode();
        EXPECT_EQ(game->match3.HasEndlessLives(), isFree);
    }
}

TEST_F(WholeGame, LossEndsAWinStreak) {
    // One level past the activation, so the streak is certainly running when the wins are counted.
    game->progress.SetLevelNumber(game->winStreak.ActivationLevel() + 1);
    for (int i = 0; i < 2; ++i) {
        game->match3.Notify(Puzzle::Match3::StartLevelEvent(1, 20));
        game->match3.AwardCurrentLevelCompletionReward(0, 0);
    }
    game.reset();
    Open();
    // Two wins were made before the game was closed, hence step 2. The loss that follows must
    // bring the reopened streak back to 0.
    EXPECT_EQ(game->winStreak.GetStepIndex(), 2) << "the streak must be in the save";
    game->match3.Notify(Puzzle::Match3::StartLevelEvent(1, 20));
    game->match3.Notify(Puzzle::Match3::LevelLoseEvent());
    EXPECT_EQ(game->winStreak.GetStepIndex(), 0);
}

TEST_F(WholeGame, SecondOfferOfMovesIsMoreExpensive) {
    // Enough coins for the purchase, so that a refusal cannot be due to the balance.
    game->currencies.AddHardCurrency(100000, ExpenseType::Free, "test");
    const int first = game->match3.GetCurrentAdditionalStepsLot().Price;
    ASSERT_TRUE(game->match3.BuyCurrentAdditionalStepsLot());
    EXPECT_GT(game->match3.GetCurrentAdditionalStepsLot().Price, first);
}

} // namespace
} // namespace Dodi
