/*
 * Checks the rules that choose special offers: when they start, how long they pause, which player
 * segment they serve and when the player has spent as much as they cost. Most of these are plain
 * functions of a config and a given time, so the tests pass fixed dates instead of waiting. Where
 * purchases or saved state matter, a test application and a game are created first, because those
 * records live in the game's storage.
 */
#include "app/shop/ContextOffers.h"
#include "app/storage/PurchasesStorage.h"
#include "tests/app/shop/ShopFixture.h"

using namespace Dodi;
using Base::DateTime;

namespace {

// The level is 10 in all tests here, so "Level > 10" is false and "Level == 10" is true. "Offer"
// returns the id that the caller of the checker passes along, which lets a condition show whether
// the right id arrives.
const ConditionVariables Variables = {{"Level", [](auto&) { return 10; }},
                                      {"Offer", [](const ConditionData& data) { return data.triggerId; }}};
const ConditionsChecker Checker{Variables};

/// Returns the time of an event that begins on Mondays at 10:00. `minutesToStart`: the player can't join when less is
/// left.
FeatureStartEventTimeInfo Mondays(int minutes, int minutesToStart = 0) {
    FeatureStartEventTimeInfo time;
    time.EventStartDayOfWeek = 1;
    time.EventStartHour = 10;
    time.EventDurationMinutes = minutes;
    time.StartEventMinimumMinutesLeft = minutesToStart;
    return time;
}

TEST(Offers, StartAtTheirTime) {
    OffersRemoteConfig config;
    config.Offers.resize(2);
    config.Offers[0].id = "short";
    // Both offers begin at 10:00, and the first in the list wins as long as it can be joined. The
    // short one ends at 11:00 and needs 10 minutes, so it can be joined until 10:50. Then the long
    // one takes over until 12:00.
    config.Offers[0].OfferDateConfig = Mondays(60, 10);
    config.Offers[1].id = "long";
    config.Offers[1].OfferDateConfig = Mondays(120);
    const auto offerAt = [&](int hour, int minute, int second) {
        // 1 June 2026 is a Monday, as Mondays() requires.
        const CascadeOffer* offer = config.GetOfferForDate(DateTime(2026, 6, 1, hour, minute, second));
        return offer ? offer->id : "";
    };
    EXPECT_EQ(offerAt(9, 59, 59), "");
    EXPECT_EQ(offerAt(10, 0, 0), "short");
    EXPECT_EQ(offerAt(10, 50, 1), "short"); // one second late is tolerated
    EXPECT_EQ(offerAt(10, 50, 2), "long") << "the short offer must not start when too little time is left";
    EXPECT_EQ(offerAt(12, 0, 2), "");
}

TEST(Offers, SumUpTheRewardsOfPackAndChest) {
    OfferPackData data;
    data.shopItemId = "coins";
    data.pack.rewards = {RewardInfo::HardCurrency(100), {"Lives", "Infinity", 60}};
    data.pack.chest.rewards = {RewardInfo::HardCurrency(50)};
    // The coins of pack and chest become one entry, 100 + 50 = 150. The lives keep an entry of
    // their own behind it.
    const auto rewards = data.AllRewards();
    ASSERT_EQ(rewards.size(), 2u);
    EXPECT_EQ(rewards[0].Amount, 150);
    EXPECT_EQ(rewards[1].Amount, 60);
    EXPECT_EQ(data.ShopItemId(), "") << "a free offer must have no product";
}

TEST(Offers, ReadTheirChestsFromATable) {
    // A line holds a chest and its rewards, separated by bars; a reward is type, subtype and
    // amount, separated by dots. The case of the chest's name does not matter, the subtype may be
    // empty, and the line break at the end adds no chest.
    const auto chests = GetChestRewards("wood|Currency.Hard.50|Lives.Infinity.60\nBoxRed|Steps..5\n");
    ASSERT_EQ(chests.size(), 2u);
    const auto& wood = chests.at(OfferPackChestType::Wood);
    ASSERT_EQ(wood.size(), 2u);
    EXPECT_TRUE(wood[0].IsHardCurrency());
    EXPECT_EQ(wood[1].Amount, 60);
    // In turn: an unknown chest, an amount that is not a number, a reward with missing parts, and
    // the same chest twice in different case.
    for (const char* wrong : {"Paper|Currency.Hard.50", "Wood|Currency.Hard.many", "Wood|Currency", "Wood\nwood"})
        EXPECT_THROW(GetChestRewards(wrong), std::invalid_argument) << wrong;
}

TEST(Offers, PauseAfterTheirEnd) {
    const DateTime noon(2026, 6, 1, 12);
    std::vector<ContextOffer> offers;
    const auto add = [&](const char* id, int priority, const char* condition) {
        ContextOffer& offer = offers.emplace_back();
        offer.id = id;
        offer.IsOneShotOffer = true;
        offer.Priority = priority;
        offer.StartCondition = condition;
    };
    // The highest priority number wins. "paused" with 9 is held back by its pause and "never" with
    // 3 by its condition, so "strong" with 2 comes before "weak" with 1. The conditions on "Offer"
    // hold only if ChooseContextOffer passes the id of the offer that it is looking at.
    add("paused", 9, "Offer == paused");
    add("weak", 1, "Offer == weak");
    add("strong", 2, "Offer == strong");
    add("never", 3, "Level > 10");
    OfferCooldowns cooldowns;
    cooldowns.AddOfferToCooldown("paused", {noon, noon + Base::TimeSpan::FromMinutes(30)});
    cooldowns.AddOfferToCooldown("forgotten", {noon, noon});
    const auto after = [&](double minutes) { return noon + Base::TimeSpan::FromMinutes(minutes); };
    EXPECT_EQ(ChooseContextOffer(offers, cooldowns, Checker, after(29.9))->id, "strong");
    // The pause is over at its exact end, not just after it.
    EXPECT_EQ(ChooseContextOffer(offers, cooldowns, Checker, after(30))->id, "paused");

    ContextOffersRemoteConfig config;
    config.offers = offers;
    // Cleaning up is slower than choosing: at minute 30 both entries are still there, though
    // "paused" may already be chosen again.
    cooldowns.UpdateOffersInCooldown(config, after(30));
    EXPECT_EQ(cooldowns.OffersInCooldown.size(), 2u);
    cooldowns.UpdateOffersInCooldown(config, after(31));
    EXPECT_EQ(cooldowns.OffersInCooldown.size(), 1u) << "only an offer that can come back may be left";

    // Under the wrong date the pause seems to lie far in the future, and the way back is a jump
    // forward. Neither may end it early. Minute 41 is later than the old end at 30 and also later
    // than 30 minutes counted from minute 10, so a pause that begins again with the right date
    // passes, too.
    cooldowns.AddOfferToCooldown("paused", {noon, after(30)});
    for (const DateTime now : {DateTime(1970, 1, 1), after(10)}) { // the device loses its date, and gets it back
        cooldowns.UpdateOffersInCooldown(config, now);
        EXPECT_EQ(ChooseContextOffer(offers, cooldowns, Checker, now)->id, "strong");
    }
    cooldowns.UpdateOffersInCooldown(config, after(41));
    EXPECT_EQ(ChooseContextOffer(offers, cooldowns, Checker, after(41))->id, "paused");

    TestApplication app;
    GameWithShop game;
    auto& state = Storage::GetOrCreate<ContextOfferStateStorage>();
    state.OfferUniqueId = 4;
    state.OfferId = "old";
    state.PurchasedPackIds = {"a"};
    state.AddOfferToCooldown("old", {});
    // Clearing moves the unique id from 4 to 5 and forgets the offer and its purchased packs, but
    // keeps the list of pauses.
    ClearContextOfferState();
    EXPECT_EQ(state.OfferUniqueId, 5);
    EXPECT_TRUE(state.OfferId.empty() && state.PurchasedPackIds.empty());
    EXPECT_EQ(state.OffersInCooldown.size(), 1u) << "the pause must go on";
}

TEST(Offers, KnowWhetherThePlayerHasSpentTheirPrice) {
    TestApplication app;
    GameWithShop game; // its time is a Monday
    const LocalStore store{Products(), TestApplication::Folder() + "/store.json"};
    ContextSingleOffer offer;
    offer.OfferDateConfig = Mondays(60);
    offer.RewardsSegmentation.resize(2);
    offer.RewardsSegmentation[1].ShopItemId = "house";
    const auto hasSpent = [&] { return HasSpentPriceOf(offer, store, DateTime(2026, 6, 1, 10, 30)); };
    const auto buy = [&](int hour, float price) {
        PurchasesSavedData::AddPurchase({"coins", DateTime(2026, 6, 1, hour), price});
    };
    // The offer runs from 10:00 to 11:00, and purchases at both ends count. The 20 paid at 9:00
    // are ignored, 5 are too little for the house, and 5 + 5 are enough. The first segment, which
    // has no product, does not disturb this.
    buy(9, 20); // before the offer has begun
    buy(10, 5);
    EXPECT_FALSE(hasSpent());
    buy(11, 5);
    EXPECT_TRUE(hasSpent());
    offer.RewardsSegmentation[1].ShopItemId = "castle";
    EXPECT_FALSE(hasSpent()) << "without a known price, nothing must count as spent";
}

TEST(Offers, PurchasesAreCounted) {
    TestApplication app;
    GameWithShop game;
    // The clock must stand within the offer, or the purchases below would not count towards it.
    game.time = DateTime(2026, 6, 1, 10, 30);
    LocalStore store{Products(), TestApplication::Folder() + "/store.json"};
    PurchaseManager purchases{store, game.shopGame};
    ContextSingleOffer offer;
    offer.OfferDateConfig = Mondays(60);
    offer.RewardsSegmentation.emplace_back().ShopItemId = "house"; // costs as much as two purchases of coins
    for (const bool isEnough : {false, true}) {
        // The same purchase is made twice. HasSpentPriceOf must see it in the records that
        // PurchaseAction leaves, without any help from the test.
        purchases.PurchaseAction({.Id = "coins", .RewardInfos = {RewardInfo::HardCurrency(500)}}, [](auto&&...) {});
        EXPECT_EQ(HasSpentPriceOf(offer, store, game.time), isEnough);
    }
}

TEST(Offers, KeepTheSelectedSegment) {
    SingleOffer offer;
    const auto add = [&](const char* id, int priority, const char* condition) {
        SingleOfferSegment segment;
        segment.Id = id;
        segment.Priority = priority;
        segment.ShopItemId = "pack " + segment.Id;
        segment.Condition = condition;
        offer.RewardsSegmentation.push_back(segment);
    };
    add("a", 2, "true");
    add("b", 1, "Level > 10");
    // "c" and "d" fit equally well, so the first one wins. "b" has the same priority, but its
    // condition fails, and "a" comes later because the lowest number goes first.
    add("c", 1, "Level == 10");
    add("d", 1, "Level == 10");
    int changes = 0;
    ContextSingleOfferStorage save;
    const auto choose = [&] {
        // A new manager for each call behaves like a restart of the game: it chooses while it is
        // constructed, and only the save connects one call with the next.
        const SingleOfferSegmentationManager chosen(offer, Checker, save, [&] { ++changes; });
        return chosen.CurrentSegment() ? chosen.CurrentSegment()->Id : "";
    };
    EXPECT_EQ(choose(), "c");
    EXPECT_EQ(save.CurrentSegmentId, "c");
    offer.RewardsSegmentation[2].Condition = "Level > 10";
    // The saved choice is stronger than the condition: "c" stays although the player no longer
    // fits, and no second change is reported.
    EXPECT_EQ(choose(), "c");
    EXPECT_EQ(changes, 1);
    save.CurrentSegmentId = "gone";
    // A saved id that the offer does not have gives no segment at all, instead of a new choice.
    EXPECT_EQ(choose(), "");
    const SingleOfferSegmentationManager manager(offer, Checker, save, [] {});
    EXPECT_EQ(manager.TryGetSegmentWithShopItemId("pack b"), &offer.RewardsSegmentation[1])
        << "a segment must be found by its product, also if the player isn't in it";
}

} // namespace
