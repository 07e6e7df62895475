/*
 * Pays rewards to a player and checks what currencies, boosters, lives and the multiplier make of
 * them, above all when amounts are extreme or the clock jumps. Give hands a reward to the
 * enroller, which passes it on according to its type; some tests call the managers directly. The
 * managers get the time and the level through functions, so a test moves them by changing `now`
 * and `level`. Currencies, boosters and lives share one Consumables, whose Changed signal fills
 * `changes` with what was received and spent.
 */
#include "app/configs/GameConfigs.h"
#include "app/economy/BoostersManager.h"
#include "app/economy/Currencies.h"
#include "app/economy/LivesManager.h"
#include "app/economy/MultiplierManager.h"
#include "app/economy/RewardEnroller.h"
#include "app/economy/UserStorage.h"
#include "app/storage/StorageManager.h"
#include "app/storage/StorageTypes.h"
#include "engine/content/JsonFields.h"
#include "tests/TestApplication.h"

using namespace Dodi;
using Base::DateTime;
using Base::TimeSpan;

namespace {

/// A new player with 100 stars, 50 coins and 5 lives, of which one comes back every 30 minutes.
struct Rewards : testing::Test {
    TestApplication app;
    StorageManager storage{SaveFile(TestApplication::Folder() + "/storage.json", "key")};
    DateTime now{2026, 1, 1};
    int level = 10;
    Consumables consumables;
    BaseDataConfig data;
    // Built before the constructor's body sets the defaults in `data`, so it must read them when a
    // balance is needed and not earlier.
    Currencies currencies{consumables, data};
    BoostersSettings settings;
    // Held by pointers, like the boosters and the enroller, so that they can be built in the
    // constructor's body after `data` and `settings` have been filled.
    std::unique_ptr<LivesManager> lives;
    std::unique_ptr<BoostersManager> boosters;
    MultiplierManager multiplier{[this] { return now; }};
    std::unique_ptr<RewardEnroller> rewards;
    std::vector<GameValuesChange> changes;
    Base::Connection connection;

    Rewards() {
        RegisterStorageTypes(storage);
        data.SoftCurrencyDefault = 100;
        data.HardCurrencyDefault = 50;
        // Each booster with the level that unlocks it, its price, and how many of them a new player has
        settings.StartBoostersSettings = {{StartBoosterType::Bomb, 7, 90, 3}, {StartBoosterType::Rocket, 7, 90, 3}};
        settings.InGameBoostersSettings = {{InGameBoosterType::Single, 5, 90, 2}};
        lives = std::make_unique<LivesManager>([this] { return now; }, consumables, data);
        boosters = std::make_unique<BoostersManager>(
            settings, [this] { return level; }, [this] { return now; }, consumables);
        rewards = std::make_unique<RewardEnroller>(currencies, *lives, *boosters, multiplier);
        connection =
            consumables.Changed.Subscribe([this](const GameValuesChange& change) { changes.push_back(change); });
    }
    void Give(const char* type, const char* subtype, int amount) {
        rewards->ApplyReward({type, subtype, amount}, "gift");
    }
    /// Moves the clock, also backwards.
    void Wait(double minutes) {
        now += TimeSpan::FromMinutes(minutes);
        // Lives that came back are counted in Update. Boosters and the multiplier need no such
        // call, as they work out the time left when they are asked.
        lives->Update();
    }
};

TEST_F(Rewards, AllTypesArePaid) {
    Give("Currency", "Hard", 25);
    EXPECT_EQ(currencies.GetHardCurrency(), 75);
    Give("Currency", "Soft", 25);
    EXPECT_EQ(currencies.GetSoftCurrency(), 100) << "25 coins must not be added to the stars";
    // Rewards name the booster `Single` by the subtype "Dart". The 2 of a new player and 2 from
    // the reward make 4.
    Give("IngameBooster", "Dart", 2);
    EXPECT_EQ(boosters->GetInGameBoosterCount(InGameBoosterType::Single), 4);
    Give("StartLevelBooster", "Rocket", 1);
    EXPECT_EQ(boosters->GetStartBoostersCount(StartBoosterType::Rocket), 4);
    Give("StartLevelBooster", "InfinityBomb", 30);
    // A second reward is added to the time that is still left, so twice 30 minutes make 60.
    Give("StartLevelBooster", "InfinityBomb", 30);
    EXPECT_EQ(boosters->InfinityTimeLeft(StartBoosterType::Bomb), TimeSpan::FromMinutes(60));
    boosters->ForcedStopInfinityMode(StartBoosterType::Bomb);
    EXPECT_FALSE(boosters->IsStartBoosterInfinity(StartBoosterType::Bomb));
    // Level 10 is above the bomb's level 7, yet IsUnlocked does not follow from the level: it
    // stays false until Unlock is called.
    EXPECT_FALSE(boosters->IsUnlocked(StartBoosterType::Bomb));
    boosters->Unlock(StartBoosterType::Bomb);
    EXPECT_TRUE(boosters->IsUnlocked(StartBoosterType::Bomb));
    Give("Multiplier", "x2", 30);
    EXPECT_EQ(multiplier.MultiplierFactor(), 2);
    Wait(31);
    EXPECT_EQ(multiplier.MultiplierFactor(), 1);
    Give("Steps", "", 5); // moves of a level: nothing is paid here
    int energy = 0;
    // Adds a function that pays a type for which the fixture has no manager. It gets the reward
    // itself and takes the amount from there.
    rewards->AddType("MergeCurrency", [&](const RewardInfo& reward, auto&, auto) { energy += reward.Amount; });
    Give("MergeCurrency", "MergeEnergy", 20);
    EXPECT_EQ(energy, 20);
}

TEST_F(Rewards, OfOlderSavesAreConvertedOnce) {
    app.RunFrame(0); // lets the clock stand still from here on
    auto& saved = storage.GetOrCreateItem<ConsumableContainersStorage>();
    saved.Of(ConsumableType::StartBombBooster).Count = 4;
    // `Duration` holds the moment when the unlimited lives end, not a length, so it is set 90.5
    // seconds ahead of the clock.
    saved.Of(ConsumableType::InfinityLives).Duration = app.clock.UtcNow() + TimeSpan::FromSeconds(90.5);
    consumables.DefineAll(true);
    EXPECT_EQ(saved.Of(ConsumableType::StartBombBooster).PaidContentCount, 0)
        << "only a save with IsNeedDefine may be converted";
    saved.IsNeedDefine = true;
    // The first call turns the 4 bombs into paid ones. The second must find nothing left to
    // convert, or it could count the same bombs as free, since `isPaying` is false by then.
    for (const bool isPaying : {true, false}) consumables.DefineAll(isPaying);
    EXPECT_EQ(saved.Of(ConsumableType::StartBombBooster).PaidContentCount, 4);
    EXPECT_EQ(saved.Of(ConsumableType::StartBombBooster).FreeContentCount, 0);
    // Of the 90.5 seconds that are left, the half second is dropped.
    EXPECT_EQ(saved.Of(ConsumableType::InfinityLives).PaidContentCount, 90);
}

TEST_F(Rewards, LivesRefillWithTime) {
    EXPECT_EQ(lives->CurrentLivesCount(), 5) << "a new player must have all lives";
    TimeSpan untilNext, unlimited; // as the last signals say
    const auto waiting =
        lives->NextLifeRecoveryTimeLeftChanged.Subscribe([&](TimeSpan remaining) { untilNext = remaining; });
    const auto playing =
        lives->InfinityLivesModeTimeLeftChanged.Subscribe([&](TimeSpan remaining) { unlimited = remaining; });
    // Lives are lost at minutes 0, 5 and 10, but the wait is counted from the first loss. At
    // minute 65 the lives of minutes 30 and 60 are back, so 2 have become 4, and the next one is
    // due at minute 90, which is 25 minutes away.
    for (int i = 0; i < 3; ++i) {
        lives->DecrementLivesCount();
        Wait(5);
    }
    EXPECT_EQ(lives->CurrentLivesCount(), 2);
    Wait(50);
    EXPECT_EQ(lives->CurrentLivesCount(), 4);
    EXPECT_EQ(lives->NextLifeRecoveryTimeLeft(), TimeSpan::FromMinutes(25));
    EXPECT_EQ(untilNext, TimeSpan::FromMinutes(25));
    Give("Lives", "Count", 2);
    EXPECT_EQ(lives->CurrentLivesCount(), 4) << "a reward must take no lives away";
    // Sets the count, also downwards: from 4 to 1, so that the next reward has something to fill.
    lives->FillLivesCount(1);
    Give("Lives", "Count", 2);
    EXPECT_EQ(lives->CurrentLivesCount(), 2) << "the lives must be filled up to 2, not raised by 2";
    Give("Lives", "Infinity", 60);
    EXPECT_EQ(unlimited, TimeSpan::FromMinutes(60));
    // While lives are unlimited, losing one costs nothing and the count shows the full 5, although
    // it was 2 before.
    lives->DecrementLivesCount();
    EXPECT_EQ(lives->CurrentLivesCount(), 5);
    Wait(61);
    EXPECT_FALSE(lives->IsInfinityLives());
    // A higher maximum also fills the lives up to it, and taking it away cuts them back to 5. The
    // name given here is the key by which it is removed.
    lives->SetNewMaxLives(8, "pass");
    EXPECT_EQ(lives->CurrentLivesCount(), 8);
    lives->RemoveMaxLives("pass");
    EXPECT_EQ(lives->CurrentLivesCount(), 5);
    // Up to here lives came back though nobody had subscribed. Once a subscriber has come and
    // gone, they stop until the next one subscribes.
    lives->SubscribeEnabled(this);
    lives->UnsubscribeEnabled(this);
    lives->DecrementLivesCount();
    Wait(31);
    EXPECT_EQ(lives->CurrentLivesCount(), 4) << "lives must not come back while nobody is subscribed";
    lives->SubscribeEnabled(this);
    // Moves no time but calls Update, which now makes up for the 31 minutes that passed without a
    // subscriber.
    Wait(0);
    EXPECT_EQ(lives->CurrentLivesCount(), 5);
    lives->DecrementLivesCount();
    // 10,000 minutes are almost 7 days. The lost life must be back after 30 minutes of the
    // corrected clock, not when the old date is reached again.
    Wait(-10'000); // the clock was ahead, and the player sets it right
    Wait(30);
    EXPECT_EQ(lives->CurrentLivesCount(), 5);
}

/// After its battery was empty, a device may show a date long ago until it reaches a network.
TEST_F(Rewards, LivesComeBackInTheirTimeThoughTheDateWasLost) {
    for (int i = 0; i < 4; ++i) lives->DecrementLivesCount();
    const DateTime rightNow = now;
    now = DateTime(1970, 1, 1);
    // Lets the manager see the lost date before any time passes, so that the 31 minutes that
    // follow are measured from it.
    Wait(0);
    EXPECT_EQ(lives->CurrentLivesCount(), 1);
    Wait(31);
    EXPECT_EQ(lives->CurrentLivesCount(), 2);
    now = rightNow;
    // The date jumps ahead by decades, which would be enough to refill all lives. The count must
    // stay at 2 and grow by one in the next 31 minutes.
    Wait(0);
    EXPECT_EQ(lives->CurrentLivesCount(), 2) << "lives must not come back because the date is right again";
    Wait(31);
    EXPECT_EQ(lives->CurrentLivesCount(), 3);
}

TEST_F(Rewards, LastingForWeeksSurviveAClockThatWasAhead) {
    constexpr int day = 24 * 60;
    Give("Lives", "Infinity", 20 * day);
    Give("StartLevelBooster", "InfinityBomb", 20 * day);
    // By day 30 the 20 days are over, so just the 15 minutes of the visit are left, and the same
    // holds on day 60. Going back 59 days leads to day 1, where 19 of the 20 days are left again.
    // One win of 15 minutes is added to them, not both.
    for (int visit = 0; visit < 2; ++visit) { // in each visit the player wins 15 minutes
        Wait(30 * day);
        Give("Lives", "Infinity", 15);
        Give("StartLevelBooster", "InfinityBomb", 15);
        EXPECT_EQ(lives->InfinityLivesModeTimeLeft(), TimeSpan::FromMinutes(15));
    }
    Wait(-59 * day); // to the day after the first rewards
    EXPECT_EQ(lives->InfinityLivesModeTimeLeft(), TimeSpan::FromMinutes(19 * day + 15));
    EXPECT_EQ(boosters->InfinityTimeLeft(StartBoosterType::Bomb), TimeSpan::FromMinutes(19 * day + 15));
}

TEST_F(Rewards, LastingForWeeksSurviveAClockThatWasBehind) {
    constexpr int day = 24 * 60;
    Give("Lives", "Infinity", 20 * day);
    Give("StartLevelBooster", "InfinityBomb", 20 * day);
    // Each round goes back by `days` and one day more, then forward by `days` and two, so it ends
    // one day later than it began. The unlimited time must last at both ends of the jump, and what
    // is won in the past must be added to it.
    for (const int days : {1, 7000, 2}) { // days by which the clock is set back, to a time before the rewards were won
        Wait(-days * day);
        EXPECT_TRUE(lives->IsInfinityLives() && boosters->IsStartBoosterInfinity(StartBoosterType::Bomb));
        Wait(-day);
        Give("Lives", "Infinity", 15);
        Give("StartLevelBooster", "InfinityBomb", 15);
        Wait((days + 2) * day);
        EXPECT_TRUE(lives->IsInfinityLives() && boosters->IsStartBoosterInfinity(StartBoosterType::Bomb));
    }
    // 3 of the 20 days have passed, and 15 minutes were won 3 times
    EXPECT_EQ(lives->InfinityLivesModeTimeLeft(), TimeSpan::FromMinutes(17 * day + 45));
    EXPECT_EQ(boosters->InfinityTimeLeft(StartBoosterType::Bomb), TimeSpan::FromMinutes(17 * day + 45));
}

TEST_F(Rewards, StopAtTheLargestNumber) {
    currencies.AddHardCurrency(2'000'000'000, ExpenseType::Free, "gift");
    // 2,000,000,050 coins still fit into a signed 32-bit number. Another 2,000,000,000 do not, so
    // the balance stops at the largest value instead of turning negative.
    currencies.AddHardCurrency(2'000'000'000, ExpenseType::Free, "gift");
    EXPECT_EQ(currencies.GetHardCurrency(), 2'147'483'647);
    // Three steps are needed to catch a sum that wraps around: 2 and 3 times 1,500,000,000 make
    // 4,500,000,002, which would come out of 32 bits as 205,032,706, a number that looks valid.
    for (int i = 0; i < 3; ++i)
        boosters->AddInGameBooster(InGameBoosterType::Single, 1'500'000'000, ExpenseType::Free, "gift");
    EXPECT_EQ(boosters->GetInGameBoosterCount(InGameBoosterType::Single), 2'147'483'647);
}

TEST_F(Rewards, AreValidatedBeforePayment) {
    // Unknown types and subtypes, amounts of 0 or less, and amounts one above a limit, such as
    // 1,000,001 coins or 101 flowers, must be refused as soon as a reward is read from JSON.
    for (const RewardInfo& reward :
         {RewardInfo{"Currency", "Hrad", 500}, RewardInfo{"Currency", "Hard", 0}, RewardInfo{"Currency", "Hard", -5},
          RewardInfo{"Currency", "Hard", 1'000'001}, RewardInfo{"Money", "", 5}, RewardInfo{"Lives", "Many", 5},
          RewardInfo{"MergeObject", "Flowers", 101}, RewardInfo{"MergeCurrency", "MergeObject", 101},
          RewardInfo{"StartLevelBooster", "InfinityHammer", 5}, RewardInfo{"IngameBooster", "", 5}}) {
        RewardInfo read;
        EXPECT_FALSE(Engine::FromJson(Engine::ToJson(reward), read)) << reward.Type << ' ' << reward.Subtype;
        // Amounts above the maximum are left out here, because payment cuts them down instead of
        // refusing them, as NumberOfMergeItemsIsLimited checks.
        if (reward.Amount <= reward.MaxAmount())
            EXPECT_FALSE(rewards->CanApplyRewards({&reward, 1})) << reward.Type << ' ' << reward.Subtype;
    }
    for (const RewardInfo& reward : {RewardInfo::HardCurrency(500), RewardInfo{"StartLevelBooster", "InfinityBomb", 5},
                                     RewardInfo{"Multiplier", "x2", 30}}) {
        EXPECT_TRUE(reward.Check());
        EXPECT_TRUE(rewards->CanApplyRewards({&reward, 1}));
    }
}

/// Amounts may come from a save, where nothing has checked them. Items of the merge board are limited to 100, as each
/// takes a place in the save for good.
TEST_F(Rewards, NumberOfMergeItemsIsLimited) {
    int items = 0;
    // The amount has already been cut when this function gets the reward: it sees 100 and not
    // 1,000,000.
    rewards->AddType("MergeObject", [&](const RewardInfo& reward, auto&&...) { items += reward.Amount; });
    Give("MergeObject", "Flowers", 1'000'000);
    EXPECT_EQ(items, 100);
}

/// The player sets the clock ahead, wins rewards that last for some time, and sets the clock back: the rewards last
/// only as long as they were won for.
TEST_F(Rewards, TimedRewardsDoNotGrowWhenTheClockGoesBack) {
    const DateTime today = now;
    now += TimeSpan::FromDays(1100);
    Give("Lives", "Infinity", 60);
    Give("Lives", "Infinity", 60);
    Give("StartLevelBooster", "InfinityBomb", 30);
    Give("Multiplier", "x2", 30);
    // The clock is set directly, without a call of Update, so the time left must be corrected at
    // the moment it is asked for. Otherwise 1100 days would be added to each of the rewards.
    now = today;
    EXPECT_EQ(lives->InfinityLivesModeTimeLeft(), TimeSpan::FromMinutes(120));
    EXPECT_EQ(boosters->InfinityTimeLeft(StartBoosterType::Bomb), TimeSpan::FromMinutes(30));
    EXPECT_EQ(multiplier.TimeLeft(), TimeSpan::FromMinutes(30));
    Wait(121);
    EXPECT_FALSE(lives->IsInfinityLives());
    EXPECT_FALSE(boosters->IsStartBoosterInfinity(StartBoosterType::Bomb));
    EXPECT_FALSE(multiplier.IsMultiplierActive());
}

TEST_F(Rewards, SpendingIsLimitedToWhatThePlayerHas) {
    // This is one coin more than a new player has. Nothing is taken, and no change is reported
    // either.
    EXPECT_FALSE(currencies.TrySpendHardCurrency(51, "moves"));
    EXPECT_TRUE(changes.empty());
    currencies.SetHardCurrency(0);
    currencies.SetHardCurrency(-1);
    EXPECT_EQ(currencies.GetHardCurrency(), 0) << "a negative number must become 0, not the coins of a new player";
    currencies.AddHardCurrency(5, ExpenseType::Paid, "bank");
    currencies.AddHardCurrency(3, ExpenseType::Free, "gift");
    EXPECT_TRUE(currencies.TrySpendHardCurrency(4, "moves"));
    EXPECT_EQ(changes.back().PaidSpent, R"({"hard_currency":4})")
        << "free coins must be spent first, before those that were paid for";
    EXPECT_TRUE(currencies.TrySpendHardCurrency(1, "") && currencies.TrySpendHardCurrency(1, ""));
    Give("Lives", "Infinity", 1);
    EXPECT_EQ(changes.back().PaidSpent, R"({"hard_currency":2})")
        << "the event must name the paid coins spent since the last one";
    // Time is reported in seconds, so one minute of unlimited lives counts as 60.
    EXPECT_EQ(changes.back().FreeReceived, R"({"infinity_lives":60})");
    consumables.BeginPurchase();
    currencies.AddHardCurrency(10, ExpenseType::Paid, "bank");
    currencies.AddHardCurrency(20, ExpenseType::Paid, "bank");
    // Removes whatever was reported before, so that the single event checked below must come from
    // EndPurchase and hold the sum of both amounts, 10 and 20.
    changes.clear();
    consumables.EndPurchase();
    ASSERT_EQ(changes.size(), 1u);
    EXPECT_EQ(changes[0].PaidReceived, R"({"hard_currency":30})");
}

TEST_F(Rewards, WhatANewPlayerHasCountsAsFree) {
    currencies.AddHardCurrency(5, ExpenseType::Paid, "bank");
    // The player has 55 coins: 50 from the start, which count as free, and 5 paid ones. Spending
    // 40 and then 10 uses up the free coins, and only the last 5 are reported as paid.
    EXPECT_TRUE(currencies.TrySpendHardCurrency(40, "lives"));
    EXPECT_EQ(changes.back().FreeSpent, R"({"hard_currency":40})");
    EXPECT_TRUE(currencies.TrySpendHardCurrency(10, "lives"));
    EXPECT_EQ(changes.back().FreeSpent, R"({"hard_currency":10})");
    EXPECT_TRUE(currencies.TrySpendHardCurrency(5, "lives"));
    EXPECT_EQ(changes.back().PaidSpent, R"({"hard_currency":5})");

    EXPECT_TRUE(boosters->TrySpendInGameBooster(InGameBoosterType::Single));
    EXPECT_EQ(changes.back().FreeSpent, R"({"b4":1})");
    boosters->SelectStartBooster(StartBoosterType::Bomb, true);
    boosters->TakeBoostersToSpawn();
    EXPECT_EQ(changes.back().FreeSpent, R"({"b1":1})");
}

TEST_F(Rewards, SelectedBoostersAreSpentWhenTheLevelStarts) {
    using Boosters = std::vector<StartBoosterType>;
    std::vector<int> counts;
    std::vector<DateTime> ends;
    const auto counted =
        boosters->StartBoosterCountChanged.Subscribe([&](auto, int count) { counts.push_back(count); });
    const auto extended =
        boosters->StartInfinityBoosterEndTimeChanged.Subscribe([&](auto, DateTime end) { ends.push_back(end); });
    // Selecting takes nothing from the stock yet; the booster is spent by TakeBoostersToSpawn,
    // which lowers the 3 bombs to 2.
    boosters->SelectStartBooster(StartBoosterType::Bomb, true);
    EXPECT_EQ(boosters->TakeBoostersToSpawn(), Boosters{StartBoosterType::Bomb});
    EXPECT_EQ(boosters->GetStartBoostersCount(StartBoosterType::Bomb), 2);
    EXPECT_EQ(boosters->TakeBoostersToSpawn(), Boosters{})
        << "the selection must be empty after the boosters were taken";
    Give("AdsStartLevelBooster", "Rocket", 1);
    Give("StartLevelBooster", "InfinityBomb", 30);
    // Neither booster was selected this time. The bomb comes because its unlimited time is
    // running, the rocket because of the reward for ads, and their counts stay at 2 and 3.
    EXPECT_EQ(boosters->TakeBoostersToSpawn(), (Boosters{StartBoosterType::Bomb, StartBoosterType::Rocket}));
    EXPECT_EQ(boosters->GetStartBoostersCount(StartBoosterType::Bomb), 2);
    EXPECT_EQ(boosters->GetStartBoostersCount(StartBoosterType::Rocket), 3);
    EXPECT_EQ(counts, std::vector{2}) << "neither unlimited boosters nor those for ads may change the count";
    EXPECT_EQ(ends, std::vector{now + TimeSpan::FromMinutes(30)});
}

TEST_F(Rewards, TimeForALockedBoosterWaitsForItsLevel) {
    level = 3;
    Give("StartLevelBooster", "InfinityRocket", 30);
    EXPECT_EQ(boosters->GetState(StartBoosterType::Rocket), BoostersManager::StartBoosterState::Locked);
    // Far longer than the 30 minutes that were won, but none of them may be used up while the
    // booster is locked at level 3.
    Wait(500);
    level = 7;
    EXPECT_EQ(boosters->TakeBoostersToSpawn(), std::vector{StartBoosterType::Rocket});
}

TEST_F(Rewards, TimesOfDoubledRewardsAddUp) {
    // The second reward comes while the first is running and must extend it, not start the 30
    // minutes again.
    for (int i = 0; i < 2; ++i) Give("Multiplier", "x2", 30);
    EXPECT_EQ(multiplier.TimeLeft().TotalMinutes(), 60);
}

TEST_F(Rewards, TimesOfABoosterAddUp) {
    level = 3;
    for (int i = 0; i < 2; ++i) Give("StartLevelBooster", "InfinityRocket", 30);
    level = 7;
    // Both rewards were won at level 3, below the rocket's level 7, so here it is the waiting
    // times that must have been added up, not running ones.
    boosters->TakeBoostersToSpawn();
    EXPECT_EQ(boosters->InfinityTimeLeft(StartBoosterType::Rocket).TotalMinutes(), 60);
}

TEST_F(Rewards, UsedDoubledAttemptIsSaved) {
    // Gives the player one attempt to use up, so that the next call has something to change.
    multiplier.IncreaseAvailablePlaysCount(1);
    const std::string before = storage.FormatJson();
    multiplier.DecreaseAvailablePlaysCount();
    // Compares the text of the whole save, so an attempt that is used up in memory alone would be
    // noticed.
    EXPECT_NE(storage.FormatJson(), before);
}

} // namespace
