/*
 * Places an offer in the windows for missing moves and missing lives, sells it and hands over what
 * was bought. An opening window leads to Place, which picks the rewards by segment, notes the
 * period in the save and creates the item; its button leads through Buy to Bought. UpdateStates
 * closes periods that are over, and Update repeats that and keeps the timers current. Each entry
 * of offerWindows ties an offer to its saved period, so both windows share the same code: index 0
 * is for moves, index 1 for lives.
 */
#include "features/secondwind/SecondWind.h"

#include "app/economy/Currencies.h"
#include "app/economy/LivesManager.h"
#include "app/features/EventTimes.h"
#include "app/features/FeaturesManager.h"
#include "app/shop/Segments.h"
#include "app/shop/Shop.h"
#include "app/storage/StorageManager.h"
#include "base/Numbers.h"
#include "engine/content/Content.h"
#include "engine/motion/Tween.h"
#include "engine/scene/Copy.h"
#include "features/secondwind/SecondWindItem.h"
#include "meta/match3/DodiMetaGame.h"
#include "sdk/log/CustomDebug.h"
#include "ui/frames/UiManager.h"
#include "ui/shop/BankWindowController.h"
#include "ui/windows/MessageWindow.h"
#include "widgets/LingeringDark.h"

#include <algorithm>

namespace Dodi {

using Base::DateTime;
using Base::TimeSpan;
using Engine::App;
using Puzzle::Match3::InGameBonusType;

// --- data

void AvailableTimeInfo::Describe(Base::Fields& f) {
    FIELDS(f, IsAlwaysAvailable, StartDayOfWeek, StartHour);
    f("Duration", Duration, AnEventsLength);
}

DateTime AvailableTimeInfo::Start(DateTime now) const {
    const FeatureStartEventTimeInfo time{
        .EventStartDayOfWeek = StartDayOfWeek, .EventStartHour = StartHour, .WeekStartInfo = {}};
    return time.GetStartTime(false, now);
}

// Both limits are included, and the end has one extra second. An offer that starts at 10:00 with a
// Duration of 120 is open from 10:00:00 to 12:00:01.
bool AvailableTimeInfo::IsOpen(DateTime now) const {
    return IsAlwaysAvailable || (Start(now) <= now && now <= End(now) + TimeSpan::FromSeconds(1));
}

void SecondWindRewardsInfo::Describe(Base::Fields& f) {
    FIELDS(f, ShopItemId, PurchasableRewardInfos, ReceivableRewardInfos);
}

void SecondWindFeatureConfig::Describe(Base::Fields& f) {
    ControllerConfig::Describe(f);
    REMOTE_FIELDS(f, ApplyRewardPriority, ShowPriority, EndLevelAnimationOrder, SpriteAtlas);
    // The remote keys are flat, while the fields sit in two offers of the same type. Each key has
    // to be paired with the right offer by hand.
    f.Remote("OutOfMovesAvailabilityTime", outOfMoves.time);
    f.Remote("OutOfMovesRewards", outOfMoves.rewards);
    f.Remote("OutOfMovesSegments", outOfMoves.segments);
    f.Remote("OutOfMovesItemPrefab", outOfMoves.item);
    f.Remote("ExcludedVisualOutOfMovesReward", outOfMoves.largeReward);
    f.Remote("LivesAvailabilityTime", lives.time);
    f.Remote("LivesRewards", lives.rewards);
    f.Remote("LivesSegments", lives.segments);
    f.Remote("LivesItemPrefab", lives.item);
    f.Remote("ExcludedVisualLivesReward", lives.largeReward);
}

void SecondWindStorage::Describe(Base::Fields& f) {
    f("OutOfMovesEndTime", outOfMoves.end)("LivesEndTime", lives.end);
    f("OutOfMovesFinished", outOfMoves.isFinished)("LivesFinished", lives.isFinished);
    f("SecondWindLivesId", lives.id)("SecondWindOutOfMovesId", outOfMoves.id);
}

SecondWindFeatureController::SecondWindFeatureController(MainManager& game, const SecondWindFeatureConfig& config)
    : GameFeature("SecondWindFeatureController", game, config) {
    // Finds the contents of an item by its id, without needing an open window. If both offers
    // contained the same id, the one for moves would be found, as it is first in the array.
    selling = game.shop.purchases.AddSeller(FeatureName(), [this](const std::string& id) -> std::optional<ShopItem> {
        for (const OfferWindow& window : offerWindows)
            for (const SecondWindRewardsInfo& info : window.offer.rewards)
                if (info.ShopItemId == id) return ItemOf(window, info);
        return {};
    });
}

// --- periods

void SecondWindFeatureController::UpdateStates() {
    for (OfferWindow& window : offerWindows) {
        SecondWindPeriod& period = window.period;
        const bool isAlways = window.offer.time.IsAlwaysAvailable;
        // Skips periods that have not begun, are already finished or still run; one that ends
        // exactly now still counts as running. An always available offer never gets an end in
        // Place, so an end found here was saved while the offer was still a timed one. It is
        // cleared without an event or a new id.
        if (period.end == DateTime() || period.isFinished || (!isAlways && period.end >= game.now())) continue;
        if (!isAlways) {
            // Has to come before the id is raised, because the event contains it: a period that
            // started as SecondWindMoves_3 also finishes as SecondWindMoves_3, and the next one is
            // SecondWindMoves_4. The offer for lives has no finish event.
            if (window.finishEvent) SendAnalytics(window, window.finishEvent);
            ++period.id;
        }
        period.end = {};
        period.isFinished = true;
        MarkForSaving();
    }
}

void SecondWindFeatureController::Update() {
    if (!updates.TakeTurn(game.now())) return;
    UpdateStates();
    for (OfferWindow& window : offerWindows) {
        // An always available offer needs no upkeep, since its timer is set once in Place.
        if (!window.item || window.offer.time.IsAlwaysAvailable) continue;
        // When the time is over, the item is removed, but not during a purchase. It then stays
        // until a later turn finds the purchase done.
        if (window.offer.time.IsOpen(game.now()))
            window.item->SetTimer(window.period.end - game.now());
        else if (!game.bank.Activity.IsPurchaseInProgress())
            window.item->Object().Destroy();
    }
}

// --- in the windows

void SecondWindFeatureController::SetActivatePremiumItem(Engine::SceneObject& place) { Place(offerWindows[0], place); }

void SecondWindFeatureController::OnLivesWindowShown(Engine::SceneObject& place) {
    // A player who can still play gets no offer.
    if (!game.lives.CanPlay()) Place(offerWindows[1], place);
}

void SecondWindFeatureController::Place(OfferWindow& window, Engine::SceneObject& parent) {
    const auto& time = window.offer.time;
    const auto info = RewardsOf(window);
    const auto original = App().content.Load<SecondWindFeatureUIItem>(window.offer.item);
    // All reasons to show nothing are checked before the save is touched, so a failed attempt
    // starts no period.
    if (!time.IsOpen(game.now()) || !info || !original) return;
    if (!time.IsAlwaysAvailable) {
        // The end is derived from the weekly schedule and not from the moment of opening, so a
        // window opened twice in one period gets the same end. isFinished must be reset, or
        // UpdateStates would skip this period when it ends.
        window.period.end = time.End(game.now());
        window.period.isFinished = false;
        MarkForSaving();
    }
    window.item = &Engine::Copy(*original, &parent);
    window.item->SetData(game.shop.store, *info, window.offer.largeReward);
    window.item->SetTimer(time.IsAlwaysAvailable ? TimeSpan::Max : window.period.end - game.now());
    // The window is captured by reference, which works because offerWindows is a member array
    // whose entries don't move. The rewards are copied, since the local variable is gone by the
    // time of the click.
    window.item->OnBuyPressed.Subscribe([this, &window, info = *info] { Buy(window, info); }).Release();
    SendAnalytics(window, window.startEvent);
}

std::optional<SecondWindRewardsInfo> SecondWindFeatureController::RewardsOf(const OfferWindow& window) const {
    const auto* segment =
        FirstSegmentByPriority(window.offer.segments, [this](auto& candidate) { return Holds(candidate.Condition); });
    if (segment) CustomDebug::Log("SecondWindOfferSegmentation selected: " + segment->ShopItemId);
    const auto& offeredRewards = window.offer.rewards;
    // Without a fitting segment the result is the end of the list, the same as for a segment whose
    // item is not offered. One check below covers both.
    const auto found = segment
                           ? std::ranges::find(offeredRewards, segment->ShopItemId, &SecondWindRewardsInfo::ShopItemId)
                           : offeredRewards.end();
    if (found == offeredRewards.end()) return {};
    // Works on a copy, so the bonus is not added to the config again at each opening. A reward of
    // 5 moves with 2 bonus moves becomes 7.
    SecondWindRewardsInfo info = *found;
    for (auto* rewards : {&info.PurchasableRewardInfos, &info.ReceivableRewardInfos})
        for (RewardInfo& reward : *rewards)
            if (reward.IsSteps()) reward.Amount += game.match3.BonusMoves();
    return info;
}

// --- the purchase

void SecondWindFeatureController::Buy(const OfferWindow& window, const SecondWindRewardsInfo& info) {
    if (!game.shop.store.IsPricesReady()) return MessageWindow::Open(MessageType::NoInternetConnection, [] {});
    // Keeps its own copy of the rewards, as the item that was clicked may be gone when the
    // purchase ends. Any result other than success is only logged.
    const auto onClosed = [this, info](PurchaseResult result) {
        CustomDebug::Log(
            Base::Format("SecondWIndPurchase {0} {1} {2}", result, game.bank.Activity.FailureReason, info.ShopItemId));
        if (result == PurchaseResult::Success) Bought(info);
    };
    game.bank.Activity.Buy({.item = ItemOf(window, info), .onMessageClosed = onClosed});
}

ShopItem SecondWindFeatureController::ItemOf(const OfferWindow& window, const SecondWindRewardsInfo& info) const {
    ShopItem item{info.ShopItemId, info.PurchasableRewardInfos, ViewId(window), LateRewards(info)};
    // Matches the first branch of Bought: without rewards for the level, the counters wait until
    // the screen is light.
    item.IsShownLater = info.ReceivableRewardInfos.empty();
    return item;
}

/// Returns what the player gets if the purchase is delivered after the level: boosters are kept, and moves are paid in
/// coins.
std::vector<RewardInfo> SecondWindFeatureController::LateRewards(const SecondWindRewardsInfo& info) const {
    std::vector<RewardInfo> kept = info.ReceivableRewardInfos;
    // Moves are valued at the price of the current lot. If that lot has 5 moves for 900 coins, 7
    // bought moves become 7 * 900 / 5 = 1260 coins. The product is made in 64 bits so that it does
    // not overflow, and a lot without moves is divided by 1 instead of 0.
    const auto lot = game.match3.GetCurrentAdditionalStepsLot();
    for (RewardInfo& reward : kept)
        if (reward.IsSteps())
            reward = RewardInfo::HardCurrency(
                Base::Truncate(std::int64_t{reward.Amount} * lot.Price / std::max(lot.StepsNumber, 1)));
    return kept;
}

/// Lets the level go on with what was bought for it. Lives were already paid; the counters show the coins that come
/// with them when the screen is light again.
void SecondWindFeatureController::Bought(const SecondWindRewardsInfo& info) {
    if (info.ReceivableRewardInfos.empty()) {
        game.ui.Windows->Hide();
        // Captures the game and not this controller, so the delayed call does not depend on the
        // controller still being there.
        Engine::CallAfter(LingeringDark::UntilLight, game.ui,
                          [&game = game] { game.currencies.NotifyCurrenciesUpdated(); });
        return;
    }
    Puzzle::Match3::AdditionalStepsLot lot{};
    for (const RewardInfo& reward : info.ReceivableRewardInfos) {
        if (reward.IsSteps()) lot.StepsNumber = reward.Amount;
        if (reward.Type == "StartLevelBooster") // unknown ones are seekers, which are no reward elsewhere
            lot.Boosters.emplace_back(
                static_cast<InGameBonusType>(reward.StartBooster().value_or(StartBoosterType::Seeker)), reward.Amount);
    }
    // The purchase manager is told before the level goes on. The lot is moved away in the next
    // step and must not be used after that.
    game.shop.purchases.FinishBringingToLevel();
    game.match3.GoOnWith(std::move(lot));
}

void SecondWindFeatureController::SendAnalytics(const OfferWindow& window, const char* event) const {
    std::vector<std::pair<const char*, Engine::Json>> values;
    // Only the offer for moves has an idField; for lives the quest id is left out.
    if (window.idField)
        values.emplace_back(window.idField, game.storage.GetOrCreateItem<CommonStorage>().AnalyticsQuestId);
    values.emplace_back("offer_id", ViewId(window));
    ReportEvent(event, values, EventHead());
}

} // namespace Dodi
