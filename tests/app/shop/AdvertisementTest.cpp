/*
 * Checks when rewarded films are offered and what they pay. The tests write placement rules into a
 * config that the manager keeps using, so changed rules take effect without a new manager. They
 * move the fixture's clock, level and payer flag, and watch films through a player that answers at
 * once. Films watched earlier in a test still count after SetRules has replaced the rules, so
 * later expectations build on them. Rewards go to the fixture's currencies, which start at 100
 * coins, and into its save.
 */
#include "app/shop/Advertisement.h"

#include "app/economy/UserStorage.h"
#include "engine/content/JsonFields.h"
#include "tests/app/shop/ShopFixture.h"

using namespace Dodi;
using enum PlacementFrequencyType;
using Reason = PlacementStartReason;

namespace {

constexpr auto Chest = RewardedPlacements::GeneralChestForWatchingAds;

// The manager is declared last because it is built from the members above it and goes on using
// them. A test may change the config, the answer or isPayer at any time, and the next call works
// with the new value.
struct Ads : testing::Test {
    TestApplication app;
    GameWithShop game;
    AdvertisementConfig config;
    bool isPayer = false;
    struct AdPlayer final : IAds {
        AdActionResultType answer = AdActionResultType::Success;
        void TryShowAdByModule(AdModule, const std::string&, Engine::Completion<AdActionResultType> done) override {
            done(answer);
        }
    } player;
    AdvertisementManager ads{config, player, game.shopGame, [this] { return isPayer; }};

    /// Makes "here" the only placement for films, with these rules.
    void SetRules(std::vector<PlacementFrequencyInfo> rules, std::vector<PlacementStartingInfo> starts = {}) {
        config.PlacementInfos = {{"here", AdModule::RewardedVideo, true, std::move(starts), std::move(rules), {}}};
    }
    bool IsAvailable(const char* placement = "here") const { return ads.IsAdsFullyAvailable(placement); }
    // Each film must really start, so a test fails here if a rule blocks a film that it relies on.
    void Watch(int count = 1) {
        while (count-- > 0) EXPECT_TRUE(ads.TryShowAds("here", {}));
    }
    void Wait(double seconds) { game.time += Base::TimeSpan::FromSeconds(seconds); }
};

TEST_F(Ads, AppearAsOftenAsAllowed) {
    EXPECT_FALSE(IsAvailable()) << "a placement that isn't in the config must not be available";
    SetRules({});
    Watch(5);

    // The five films were watched at the current time, so the pause is still complete. After 3599
    // seconds one second is left, and at exactly 3600 the placement is back.
    SetRules({{PerTime, 3600}});
    EXPECT_FALSE(IsAvailable());
    Wait(3599);
    EXPECT_FALSE(IsAvailable());
    EXPECT_EQ(ads.TryGetAdsCooldownTimeLeft("here"), Base::TimeSpan::FromSeconds(1));
    Wait(1);
    EXPECT_TRUE(IsAvailable());

    // Five films are counted already. The two watched here are numbers 6 and 7, which reaches the
    // limit.
    SetRules({{LimitAdsWatched, 7}});
    Watch(2);
    EXPECT_FALSE(IsAvailable());
    Wait(1e6);
    EXPECT_FALSE(IsAvailable()) << "the limit of watched films must not end with time";

    // Together the two rules work differently than alone: films 8 and 9 may follow each other
    // directly, and the pause of 600 seconds applies once 9 films have been watched.
    SetRules({{PerTime, 600}, {LimitAdsWatched, 9}});
    Watch(2);
    EXPECT_FALSE(IsAvailable()) << "after the first 9 films there must be a pause between two";
    Wait(600);
    EXPECT_TRUE(IsAvailable());
    Watch();
    Wait(-1e7); // the clock was ahead
    // The last film now lies 1e7 seconds in the future. The pause must not last until then: after
    // this check, 600 seconds of the corrected clock are enough.
    EXPECT_FALSE(IsAvailable());
    Wait(600);
    EXPECT_TRUE(IsAvailable());

    SetRules({{PerMatch3Level, 5}}); // only before levels 5, 10, 15 …
    EXPECT_TRUE(IsAvailable());
    game.level = 11;
    EXPECT_FALSE(IsAvailable());
}

TEST_F(Ads, AppearForSomePlayersOnly) {
    // Start rules must be met together. Becoming a payer breaks only the segmentation rule, and
    // that is enough to hide the placement.
    SetRules({}, {{Reason::Match3Level, 10}, {Reason::AdsSegmentation, 0}});
    EXPECT_TRUE(IsAvailable());
    isPayer = true;
    EXPECT_FALSE(IsAvailable());
    SetRules({}, {{Reason::RoomNumber, 2}});
    EXPECT_FALSE(IsAvailable()) << "a rule must not be met while its number isn't known";
    ads.PlayerNumbers[Reason::RoomNumber] = [] { return 2; };
    // A number equal to the count of the rule meets it: 2 rooms for a count of 2.
    EXPECT_TRUE(IsAvailable());

    // The text is read into the config that the manager uses. The unknown numbers must neither
    // make the reading fail nor block the placement.
    const auto read = Engine::FromJsonText(R"({"PlacementInfos": [{"placementId": "here",
        "placementStartingInfos": [{"startReason": 77, "count": 9}],
        "placementFrequencyInfos": [{"frequencyType": 5, "count": 9}]}]})",
                                           config, {.remote = true});
    EXPECT_TRUE(read) << read.GetError().ToText();
    EXPECT_TRUE(IsAvailable()) << "unknown rules must be ignored";
}

TEST_F(Ads, FillAChest) {
    SetRules({}, {{Reason::AdsSegmentation, 0}});
    config.RewardsContainerInfos.resize(1);
    auto& chest = config.RewardsContainerInfos[0];
    chest.placementId = Chest;
    chest.placementFrequencyInfos = {{PerAdsWatchedForChest, 3}};
    chest.adsViewingThresholdCounter = 3;
    chest.additionalPlacements = {{"here"}};
    chest.placementRewardInfos = {{100, "", RewardInfo::HardCurrency(5)}, {100, "", RewardInfo::HardCurrency(6)}};
    // Films watched at "here" count towards the chest. Two of three leave it closed, and the third
    // fills it.
    Watch(2);
    EXPECT_FALSE(IsAvailable(Chest));
    Watch();
    EXPECT_TRUE(IsAvailable(Chest));
    // A payer fails the only start rule of "here", so from now on its availability can come from
    // the chest alone.
    isPayer = true;
    EXPECT_TRUE(IsAvailable()) << "a full chest must make its additional placements available";
    EXPECT_EQ(ads.TryApplyRewardsByPlacement(Chest)->size(), 2u);
    // 100 + 5 + 6: both rewards have the chance 100 and are paid together.
    EXPECT_EQ(game.currencies.GetHardCurrency(), 111);
    ads.ClaimChestPlacement();
    EXPECT_FALSE(IsAvailable(Chest));
    EXPECT_FALSE(IsAvailable());

    isPayer = false;
    chest.placementFrequencyInfos.clear();
    // The films must be watched before isPayer is set, because Watch needs an available placement.
    Watch(3);
    isPayer = true;
    EXPECT_TRUE(IsAvailable()) << "a chest without rules of its own must make them available, too";
}

TEST_F(Ads, SkippedAdsDoNotCount) {
    SetRules({});
    int missed = 0;
    std::vector<AdActionResultType> results;
    const auto connection = ads.OnShowing.Subscribe([&](bool, bool isMissed) { missed += isMissed; });
    player.answer = AdActionResultType::Skip;
    // TryShowAds returns true although the film is skipped. The caller learns of it only in the
    // callback, where Skip arrives as NotAvailable.
    EXPECT_TRUE(ads.TryShowAds("here", [&](auto result) { results.push_back(result); }));
    EXPECT_EQ(results, std::vector{AdActionResultType::NotAvailable});
    EXPECT_EQ(missed, 1);
    EXPECT_EQ(ads.GetWatchedAdsCount("here"), 0);
}

TEST_F(Ads, PayGuaranteedAndRandomRewards) {
    SetRules({});
    auto& rewards = config.PlacementInfos[0].placementRewardInfos;
    EXPECT_FALSE(ads.TryApplyRewardsByPlacement("here"));
    // The entry with 0 is paid in each draw, and one of the two entries with 50 is added to it.
    // The sums are therefore 1 + 2 = 3 or 1 + 3 = 4.
    rewards = {{0, "", RewardInfo::HardCurrency(1)},
               {50, "", RewardInfo::HardCurrency(2)},
               {50, "", RewardInfo::HardCurrency(3)}};
    int sums[6] = {};
    for (int i = 0; i < 100; ++i) {
        const auto drawn = ads.TryApplyRewardsByPlacement("here");
        ASSERT_EQ(drawn->size(), 2u);
        ++sums[drawn->at(0).Amount + drawn->at(1).Amount];
    }
    // With equal chances, about 50 of the 100 draws give each sum. The bound of 20 is so far below
    // that chance hardly ever breaks it.
    EXPECT_GT(sums[3], 20);
    EXPECT_GT(sums[4], 20);
    EXPECT_EQ(ads.ApplyAllRewardsByPlacement("here").size(), 3u) << "ApplyAllRewardsByPlacement must pay every reward";
}

/// The game may be killed right after a film.
TEST_F(Ads, RewardIsSavedImmediately) {
    SetRules({});
    config.PlacementInfos[0].placementRewardInfos = {{100, "", RewardInfo::HardCurrency(50)}};
    // The reward is applied inside the callback and nothing here asks for a save, yet the saved
    // game must have 100 + 50 coins and the counted film.
    ads.TryShowAds("here", [this](auto) { ads.ApplyAllRewardsByPlacement("here"); });
    GameWithShop::SavedGame next;
    EXPECT_EQ(next.GetOrCreateItem<UserStorage>().HardCurrency, 150);
    EXPECT_EQ(next.GetOrCreateItem<AdvertisementStorage>().WatchedAdsCount["here"], 1);
}

TEST_F(Ads, RewardIsShownEvenIfSavingFails) {
    SetRules({});
    config.PlacementInfos[0].placementRewardInfos = {{100, "", RewardInfo::HardCurrency(50)}};
    // The exception of this subscriber must not cost the caller the list of rewards, from which
    // the game shows what was won.
    const auto failing = game.shopGame.storage.StorageSaved.Subscribe([](auto&) { throw std::bad_alloc(); });
    std::size_t shown = 0;
    ads.TryShowAds("here", [&](auto) { shown = ads.ApplyAllRewardsByPlacement("here").size(); });
    EXPECT_EQ(shown, 1u);
}

TEST_F(Ads, EmptiedChestIsSaved) {
    game.shopGame.storage.GetOrCreateItem<AdvertisementStorage>().WatchedAdsForChestCount = 3;
    // Without this mark the 3 might be missing from the first text, and the comparison would not
    // show the effect of the claim alone.
    game.shopGame.storage.MarkForSaving<AdvertisementStorage>();
    const std::string before = game.shopGame.storage.FormatJson();
    ads.ClaimChestPlacement();
    EXPECT_NE(game.shopGame.storage.FormatJson(), before);
}

} // namespace
