#include "app/shop/Advertisement.h"

#include "app/economy/UserStorage.h"
#include "engine/content/JsonFields.h"
#include "tests/app/shop/ShopFixture.h"

using namespace Dodi;
using enum PlacementFrequencyType;
using Reason = PlacementStartReason;

namespace {

constexpr auto Chest = RewardedPlacements::GeneralChestForWatchingAds;

struct Ads : testing::Test {
    TestApplication app;
    GameWithShop game;
    AdvertisementConfig config;
    bool isPayer = false;
    struct Projector final : IAds {
        AdActionResultType answer = AdActionResultType::Success;
        void TryShowAdByModule(AdModule, const std::string&, Engine::Completion<AdActionResultType> done) override {
            done(answer);
        }
    } projector;
    AdvertisementManager ads{config, projector, game.game, [this] { return isPayer; }};

    /// Makes "here" the only placement for films, with these rules.
    void Place(std::vector<PlacementFrequencyInfo> rules, std::vector<PlacementStartingInfo> starts = {}) {
        config.PlacementInfos = {{"here", AdModule::RewardedVideo, true, std::move(starts), std::move(rules), {}}};
    }
    bool IsThere(const char* place = "here") const { return ads.IsAdsFullyAvailable(place); }
    void Watch(int count = 1) {
        while (count-- > 0) EXPECT_TRUE(ads.TryShowAds("here", {}));
    }
    void Pass(double seconds) { game.time += Base::TimeSpan::FromSeconds(seconds); }
};

TEST_F(Ads, AppearAsOftenAsAllowed) {
    EXPECT_FALSE(IsThere()) << "a placement that isn't in the config must not be available";
    Place({});
    Watch(5);

    Place({{PerTime, 3600}});
    EXPECT_FALSE(IsThere());
    Pass(3599);
    EXPECT_FALSE(IsThere());
    EXPECT_EQ(ads.TryGetAdsCooldownTimeLeft("here"), Base::TimeSpan::FromSeconds(1));
    Pass(1);
    EXPECT_TRUE(IsThere());

    Place({{LimitAdsWatched, 7}});
    Watch(2);
    EXPECT_FALSE(IsThere());
    Pass(1e6);
    EXPECT_FALSE(IsThere()) << "the limit of watched films must not end with time";

    Place({{PerTime, 600}, {LimitAdsWatched, 9}});
    Watch(2);
    EXPECT_FALSE(IsThere()) << "after the first 9 films there is a pause between two";
    Pass(600);
    EXPECT_TRUE(IsThere());

    Place({{PerMatch3Level, 5}});
    EXPECT_TRUE(IsThere());
    game.level = 11;
    EXPECT_FALSE(IsThere());
}

TEST_F(Ads, AppearForSomePlayersOnly) {
    Place({}, {{Reason::Match3Level, 10}, {Reason::AdsSegmentation, 0}});
    EXPECT_TRUE(IsThere());
    isPayer = true;
    EXPECT_FALSE(IsThere());
    Place({}, {{Reason::RoomNumber, 2}});
    EXPECT_FALSE(IsThere()) << "a rule must not be met while its number isn't known";
    ads.PlayerNumbers[Reason::RoomNumber] = [] { return 2; };
    EXPECT_TRUE(IsThere());

    const auto read = Engine::FromJsonText(R"({"PlacementInfos": [{"placementId": "here",
        "placementStartingInfos": [{"startReason": 77, "count": 9}],
        "placementFrequencyInfos": [{"frequencyType": 5, "count": 9}]}]})",
                                           config, {.remote = true});
    EXPECT_TRUE(read) << read.GetError().ToText();
    EXPECT_TRUE(IsThere()) << "unknown rules must be ignored";
}

TEST_F(Ads, FillAChest) {
    Place({}, {{Reason::AdsSegmentation, 0}});
    config.RewardsContainerInfos.resize(1);
    auto& chest = config.RewardsContainerInfos[0];
    chest.placementId = Chest;
    chest.placementFrequencyInfos = {{PerAdsWatchedForChest, 3}};
    chest.adsViewingThresholdCounter = 3;
    chest.additionalPlacements = {{"here"}};
    chest.placementRewardInfos = {{100, "", RewardInfo::HardCurrency(5)}, {100, "", RewardInfo::HardCurrency(6)}};
    Watch(2);
    EXPECT_FALSE(IsThere(Chest));
    Watch();
    EXPECT_TRUE(IsThere(Chest));
    isPayer = true;
    EXPECT_TRUE(IsThere()) << "a full chest makes its additional placements available";
    EXPECT_EQ(ads.TryApplyRewardsByPlacement(Chest)->size(), 2u);
    EXPECT_EQ(game.currencies.GetHardCurrency(), 111);
    ads.ClaimChestPlacement();
    EXPECT_FALSE(IsThere(Chest));
    EXPECT_FALSE(IsThere());

    isPayer = false;
    chest.placementFrequencyInfos.clear();
    Watch(3);
    isPayer = true;
    EXPECT_TRUE(IsThere()) << "a chest without rules of its own makes them available, too";
}

TEST_F(Ads, SkippedAdsDoNotCount) {
    Place({});
    int missed = 0;
    std::vector<AdActionResultType> answers;
    const auto listening = ads.OnShowing.Subscribe([&](bool, bool isMissed) { missed += isMissed; });
    projector.answer = AdActionResultType::Skip;
    EXPECT_TRUE(ads.TryShowAds("here", [&](auto result) { answers.push_back(result); }));
    EXPECT_EQ(answers, std::vector{AdActionResultType::NotAvailable});
    EXPECT_EQ(missed, 1);
    EXPECT_EQ(ads.GetWatchedAdsCount("here"), 0);
}

TEST_F(Ads, PayGuaranteedAndRandomRewards) {
    Place({});
    auto& rewards = config.PlacementInfos[0].placementRewardInfos;
    EXPECT_FALSE(ads.TryApplyRewardsByPlacement("here"));
    rewards = {{0, "", RewardInfo::HardCurrency(1)},
               {50, "", RewardInfo::HardCurrency(2)},
               {50, "", RewardInfo::HardCurrency(3)}};
    int sums[6] = {};
    for (int i = 0; i < 100; ++i) {
        const auto drawn = ads.TryApplyRewardsByPlacement("here");
        ASSERT_EQ(drawn->size(), 2u);
        ++sums[drawn->at(0).Amount + drawn->at(1).Amount];
    }
    EXPECT_GT(sums[3], 20);
    EXPECT_GT(sums[4], 20);
    EXPECT_EQ(ads.ApplyAllRewardsByPlacement("here").size(), 3u) << "ApplyAllRewardsByPlacement must pay every reward";
}

/// The game may be killed right after a film.
TEST_F(Ads, RewardIsSavedImmediately) {
    Place({});
    config.PlacementInfos[0].placementRewardInfos = {{100, "", RewardInfo::HardCurrency(50)}};
    ads.TryShowAds("here", [this](auto) { ads.ApplyAllRewardsByPlacement("here"); });
    GameWithShop::SavedGame next;
    EXPECT_EQ(next.GetOrCreateItem<UserStorage>().HardCurrency, 150);
    EXPECT_EQ(next.GetOrCreateItem<AdvertisementStorage>().WatchedAdsCount["here"], 1);
}

TEST_F(Ads, RewardIsShownEvenIfSavingFails) {
    Place({});
    config.PlacementInfos[0].placementRewardInfos = {{100, "", RewardInfo::HardCurrency(50)}};
    const auto failing = game.game.storage.StorageSaved.Subscribe([](auto&) { throw std::bad_alloc(); });
    std::size_t shown = 0;
    ads.TryShowAds("here", [&](auto) { shown = ads.ApplyAllRewardsByPlacement("here").size(); });
    EXPECT_EQ(shown, 1u);
}

TEST_F(Ads, EmptiedChestIsSaved) {
    game.game.storage.GetOrCreateItem<AdvertisementStorage>().WatchedAdsForChestCount = 3;
    game.game.storage.MarkForSaving<AdvertisementStorage>();
    const std::string before = game.game.storage.FormatJson();
    ads.ClaimChestPlacement();
    EXPECT_NE(game.game.storage.FormatJson(), before);
}

} // namespace
