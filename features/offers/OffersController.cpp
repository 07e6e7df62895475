/*
 * Runs offers that consist of several packs, from the choice of a segment to the last reward. The
 * base class holds the common flow, while the subclasses choose the offer in
 * UpdateCurrentSegment() and remember what was taken: one by a step counter, the other by the ids
 * of the packs. A press on the screen goes to Claim(); a paid pack counts as taken once
 * OnDelivered() is called, a free one at once. offer and segment are set and dropped together, and
 * RemainingPacks() and RunName() need them. CompleteCurrentOffer() closes an offer and clears its
 * state before it drops these pointers.
 */
#include "features/offers/OffersController.h"

#include "app/analytics/Analytics.h"
#include "app/economy/Currencies.h"
#include "app/economy/RewardEnroller.h"
#include "app/shop/Segments.h"
#include "app/shop/Shop.h"
#include "app/storage/StorageManager.h"
#include "base/Find.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/text/Languages.h"
#include "engine/time/Clock.h"
#include "features/offers/OfferEvents.h"
#include "features/offers/OffersScreen.h"
#include "meta/MainManager.h"
#include "meta/home/Home.h"
#include "meta/match3/Match3Progress.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardsWindow.h"
#include "ui/shop/BankWindowController.h"
#include "ui/states/GameStateManager.h"
#include "ui/widgets/TimeStringBuilder.h"
#include "ui/windows/MessageWindow.h"

#include <algorithm>

namespace Dodi {

using Base::DateTime;
using Base::TimeSpan;

// Presses on the button are ignored while the game switches between states.
OffersEventController::OffersEventController(std::string_view className, MainManager& game,
                                             const ControllerConfig& config, OfferStateStorageBase& save)
    : GameFeature(className, game, config, save), button(game, config, buttonConfig, [this] {
          if (this->game.states.State() != GameState::Switching) Open();
      }) {
    events += game.shop.purchases.OnDelivering.Subscribe(
        [this](const ShopItem& item, bool isLate) { OnDelivered(item, isLate); });
    // Lets the shop ask this feature for the content of a product, also for a payment that is
    // delivered later.
    events += game.shop.purchases.AddSeller(FeatureName(), [this](const std::string& id) { return FindItem(id); });
    // Prices can become ready while the screen is already open.
    events += game.shop.store.OnPricesReady.Subscribe([this] {
        if (const OffersScreen* screen = Screen()) screen->RefreshPrices();
    });
}

// Drops the offer from memory but leaves the save alone, so it can be continued later, unlike
// after CompleteCurrentOffer(). The frame is hidden first, because a subclass may take FrameType()
// from the offer.
void OffersEventController::End() {
    if (offer) game.ui.HideActiveFrame(FrameType());
    offer = nullptr;
    segment = nullptr;
    RefreshWidget();
}

// --- current offer

const OfferSegment* OffersEventController::ChooseSegment(const PackOffer& newOffer) const {
    // Returns null if no segment has a condition that holds for the player.
    return FirstSegmentByPriority(newOffer.OfferSegments, [this](const OfferSegment& candidate) {
        return game.shop.conditions.Check(candidate.Condition).IsTrue;
    });
}

void OffersEventController::StartOffer(const PackOffer& newOffer, const OfferSegment& newSegment, DateTime end) {
    // Comes first because IsOneShot(), asked below, depends on the current offer.
    ContinueOffer(newOffer, newSegment);
    wasOpened = false;
    Engine::Log::Message("Offer Segmentation selected: " + newSegment.Id);
    // A one-shot offer exists just in memory: it has no saved id and no end time, and no start is
    // reported.
    if (IsOneShot()) return;
    save.OfferId = newOffer.id;
    save.OfferSegmentId = newSegment.Id;
    save.EndTime = end;
    MarkForSaving();
    Report("offer_cascade_start", {{"offer_cascade_segment", newSegment.Id}});
}

// Goes by the saved id, so an offer that StartOffer() didn't save is not listed.
std::vector<RunningEvent> OffersEventController::RunningEvents() {
    std::vector<RunningEvent> runningEvents;
    for (const PackOffer* candidate : AllOffers())
        if (candidate->id == save.OfferId)
            runningEvents.push_back(
                {save.EndTime, GetStartEventTimeInfo({&candidate->OfferDateConfig, 1}, game.now())});
    return runningEvents;
}

// The order matters: the report and ClearState() may still need the offer, so the pointers are
// dropped after them, and the button is refreshed when they are gone.
void OffersEventController::CompleteCurrentOffer() {
    Report("offer_cascade_finish");
    game.ui.HideActiveFrame(FrameType());
    // Taking the rewards out of lastRewards keeps them from being shown a second time by a later
    // completion.
    const PaidRewards rewards = std::exchange(lastRewards, {});
    const bool showsRewards = ShowsRewardsAtTheEnd() && !rewards.rewards.empty();
    ClearState();
    offer = nullptr;
    segment = nullptr;
    wasOpened = false;
    RefreshWidget();
    if (!showsRewards) return;
    // Runs in a routine of its own, which Open() waits for before it reports that it is done.
    rewardsRoutine.Start([this, rewards]() -> Engine::Routine { co_await RewardsWindow::Taken(game, rewards); });
}

void OffersEventController::LogTimes(const char* kind, const std::string& id, const EventWindow& window) const {
    Engine::Log::Message(Base::Format("{0}: {1} currentTime: {2} startTime: {3} endTime: {4}", kind, id,
                                      game.now().ToText(), window.Start.ToText(), window.End().ToText()));
}

// Negative once the offer is over.
TimeSpan OffersEventController::TimeLeft() const { return save.EndTime - game.now(); }

// Identifies one run of an offer: id "spring" with unique id 7 gives "spring_7". Purchases carry
// this name, so OnDelivered() can tell whether they belong to the current run. Needs an offer.
std::string OffersEventController::RunName() const { return Base::Format("{0}_{1}", offer->id, save.OfferUniqueId); }

/// An offer whose time is over ends only after the player has closed its screen.
void OffersEventController::Update() {
    // TakeTurn() is asked last, so no turn is used up while there is no offer with a timer.
    if (!offer || IsOneShot() || !updates.TakeTurn(game.now())) return;
    if (OffersScreen* screen = Screen()) screen->SetTimer(TimeLeft());
    if (!IsOpen() && TimeLeft() <= TimeSpan()) CompleteCurrentOffer();
}

// --- for developers

std::vector<DeveloperCommand> OffersEventController::DeveloperCommands() {
    std::vector<DeveloperCommand> commands{
        {"End", [this] { ResetOffer(); }},
        {"Ends in a minute", [this] { SetEndDate_ByCheats(game.now() + TimeSpan::FromMinutes(1)); }}};
    // The commands keep the id instead of the pointer, and the offer is looked up again when a
    // command is used.
    for (const PackOffer* candidate : AllOffers())
        commands.push_back({"Start " + candidate->id, [this, id = candidate->id] { StartOffer(id); }});
    return commands;
}

// Ignores the dates of the offer and gives it its full duration from now. An unknown id, or an
// offer without segments, changes nothing, because the reset comes after the check.
void OffersEventController::StartOffer(const std::string& id) {
    for (const PackOffer* candidate : AllOffers()) {
        if (candidate->id != id || candidate->OfferSegments.empty()) continue;
        ResetOffer();
        SetCheatActivated(true);
        const OfferSegment* chosen = ChooseSegment(*candidate);
        // If no segment suits the player, the first one is used, so that the offer can be seen
        // anyway.
        StartOffer(*candidate, chosen ? *chosen : candidate->OfferSegments.front(),
                   game.now() + TimeSpan::FromMinutes(candidate->OfferDateConfig.EventDurationMinutes));
        return ForceStart();
    }
}

void OffersEventController::SetEndDate_ByCheats(DateTime endTime) {
    // A one-shot offer has no saved id and no end time to change.
    if (!offer || save.OfferId.empty()) return;
    save.EndTime = endTime;
    MarkForSaving();
}

// --- at home

void OffersEventController::EnterMeta(GameState) {
    // Must come before the refresh, which shows the offer that is chosen here.
    UpdateCurrentSegment();
    RefreshWidget();
}

// Brings the button in line with the current offer. A one-shot offer has no time to count down, so
// it gets no button.
void OffersEventController::RefreshWidget() {
    if (!offer || IsOneShot()) return button.Close();
    if (const auto wanted = WidgetConfig(); wanted.Id != buttonConfig.MetaWidgetConfig.Id) {
        button.Close(); // the button belongs to another offer
        buttonConfig.MetaWidgetConfig = wanted;
    }
    // The text is asked for again and again while the button is visible, and the offer may have
    // ended in between.
    button.Show(EventButton::Look::Counting, [this] {
        if (!offer) return std::string();
        return GetTimeString(TimeLeft(), {.forceShowSeconds = true, .atEnd = Engine::Translate("timer.complete")});
    });
}

void OffersEventController::Show(GameState, Engine::Completion<Shown> done) {
    Engine::Log::Message(Base::Format("Start {0} {1}", FeatureName(), GetPriority()));
    // The caller waits for an answer, so done must be called even when nothing is shown.
    if (!IsNeedLockInputBeforeShowChain()) return done(Shown::Nothing);
    wasOpened = true;
    Open(std::move(done));
}

// If the offer has ended before the routine starts, the screen is skipped, but rewards that are
// still on display are waited for and done is called all the same.
void OffersEventController::Open(Engine::Completion<Shown> done) {
    screenRoutine.Start([this, done]() -> Engine::Routine {
        if (offer) co_await Engine::Ask<>([this](auto onClosed) { ShowOffersScreen(onClosed); });
        co_await rewardsRoutine;                   // until the rewards of the last pack were shown
        game.currencies.NotifyCurrenciesUpdated(); // updates the counters with all other rewards
        done(Shown::Something);
    });
}

OffersScreen* OffersEventController::Screen() const {
    return offer ? game.ui.FindActiveFrame<OffersScreen>(FrameType()) : nullptr;
}

// Opens the screen and connects it with this controller. The function fill can run again for a
// screen that is already open, so it first finds out whether the offer still exists and whether a
// purchase is under way.
void OffersEventController::ShowOffersScreen(std::function<void()> onClosed) {
    const auto fill = [this](OffersScreen* screen) {
        if (!screen) return;
        if (!offer) return game.ui.HideActiveFrame(*screen); // it has ended while another window covered the screen
        if (screen->IsPurchaseProcessing()) return;          // the screen was only covered by another window
        // A pack without a product in the shop is free, and "0" is the price that SetPrice() shows
        // as free.
        screen->SetItems(RemainingPacks(), offer->offerSkinType, [this](const OfferPackData& pack) {
            const std::string id = pack.ShopItemId();
            return id.empty() ? "0" : game.shop.store.GetPrice(id);
        });
        screen->SetTimer(IsOneShot() ? std::nullopt : std::optional(TimeLeft()));
        // Rewards from an earlier visit must not be shown at the end of this one.
        lastRewards = {};
        screen->OnPurchaseButtonClick = [this](const OfferPackData& pack) { Claim(pack); };
        // Waits for the screen to finish its purchase flow, so that the last pack isn't cut off by
        // the closing frame.
        screen->OnPurchasedFlowCompleted = [this] {
            if (offer && IsSoldOut()) CompleteCurrentOffer();
        };
        screen->OnCloseClick = [this] {
            // Closing the screen ends a one-shot offer for good, and also a timed one whose time
            // ran out while the screen was open. Otherwise the offer goes on and can be opened
            // again.
            if (offer && (IsOneShot() || TimeLeft() <= TimeSpan())) return CompleteCurrentOffer();
            lastRewards = {}; // the player has seen the rewards on the screen
        };
        OnScreenShown();
    };
    game.ui.Windows->Show<OffersScreen>(FrameType(), ShowingQueueType::ReplaceServed, fill, std::move(onClosed));
}

// --- the packs

void OffersEventController::Claim(const OfferPackData& pack) {
    if (!offer) return; // the screen is about to close
    // The coins of all other packs are counted at once, while the player goes on choosing.
    const bool isShownLater = ShowsRewardsAtTheEnd() && IsLastPack();
    // The rewards are copied now, since the answer may come much later. The pack itself serves
    // just as an address to search for: if it is no longer among the remaining ones, OnDelivered()
    // has already taken it, even though isBought is false.
    const auto complete = [this, &pack, isShownLater, rewards = pack.AllRewards()](bool isBought) {
        // The purchase may have succeeded although the player first read that it had failed.
        const bool isTaken = isBought || (offer && !std::ranges::count(RemainingPacks(), &pack));
        if (isTaken)
            lastRewards = {.rewards = rewards,
                           .areCoinsCounted = !isShownLater || !isBought,
                           .show = RewardShow::ForAMoment,
                           .window = "ContextSingleOfferRewardWindow"};
        // A screen that isn't active is told false even if the pack was taken.
        if (auto* screen = game.ui.GetFrame<OffersScreen>(FrameType()))
            screen->CompletePurchase(isTaken && screen->IsActive());
    };
    // A free pack needs no payment, so its rewards are given here. It is marked as taken before
    // complete() runs, because the screen's flow ends with the question whether the offer is sold
    // out.
    if (pack.ShopItemId().empty()) {
        game.rewards.ApplyRewards(pack.AllRewards(), RunName(), !isShownLater);
        OnPackTaken(pack);
        return complete(true);
    }
    // Without prices no purchase is started. The screen still has to hear that it failed, after
    // the player has closed the message.
    if (!game.shop.store.IsPricesReady())
        return MessageWindow::Open(
            MessageType::NoInternetConnection, [complete] { complete(false); }, true);
    const auto closed = [this, complete, id = pack.ShopItemId()](PurchaseResult result) {
        Engine::Log::Message(Base::Format("OfferOnPurchase {0} {1} {2}", result, game.bank.Activity.FailureReason, id));
        complete(result == PurchaseResult::Success);
    };
    // The name of the run travels with the item and comes back in OnDelivered(), which marks the
    // paid pack as taken.
    ShopItem item{pack.ShopItemId(), pack.AllRewards(), RunName()};
    item.IsShownLater = isShownLater;
    game.bank.Activity.Buy({.item = std::move(item), .onMessageClosed = closed, .keepsWindow = true});
}

// Finds the content of a product, first among the remaining packs of the current offer, then among
// all configured packs. The second case returns an empty run name: the rewards are known, but
// OnDelivered() won't count the purchase for the current offer. An empty result means that no
// offer here has the product.
std::optional<ShopItem> OffersEventController::FindItem(const std::string& shopItemId) {
    // A late payment can arrive before the player has come home, when the saved offer isn't loaded
    // yet.
    if (!offer && !save.OfferId.empty()) UpdateCurrentSegment();
    if (offer)
        for (const OfferPackData* pack : RemainingPacks())
            if (pack->ShopItemId() == shopItemId) return ShopItem{shopItemId, pack->AllRewards(), RunName()};
    for (const PackOffer* candidate : AllOffers())
        for (const OfferSegment& offerSegment : candidate->OfferSegments)
            for (const OfferPackData& pack : offerSegment.packs)
                if (pack.ShopItemId() == shopItemId) return ShopItem{shopItemId, pack.AllRewards(), ""};
    return {};
}

/// Called when a purchase was delivered, maybe long after the payment.
void OffersEventController::OnDelivered(const ShopItem& item, bool isLate) {
    if (!offer && !save.OfferId.empty()) UpdateCurrentSegment();
    // A purchase from an earlier run must not use up a pack of this one.
    if (!offer || item.ViewId != RunName()) return;
    const auto packs = RemainingPacks();
    const auto pack = std::ranges::find(packs, item.Id, &OfferPackData::ShopItemId);
    // The pack has already been taken, so this delivery doesn't move the offer on again.
    if (pack == packs.end()) return;
    OnPackTaken(**pack);
    const OffersScreen* screen = Screen();
    if (!isLate || (screen && screen->IsPurchaseProcessing())) return; // the screen goes on to the next pack by itself
    // Nobody is waiting for this late purchase on the screen, so the offer is closed here if it
    // was the last pack.
    if (IsSoldOut()) return CompleteCurrentOffer();
    game.ui.HideActiveFrame(FrameType()); // the screen would offer the same pack again
}

// --- CascadeOffersController

static const OfferSegment* SegmentOf(const PackOffer& offer, const std::string& id) {
    return Base::FindBy(offer.OfferSegments, id, &OfferSegment::Id);
}

CascadeOffersController::CascadeOffersController(MainManager& game, const OffersRemoteConfig& config)
    : OffersEventController("OffersEventController", game, config, game.storage.GetOrCreateItem<OfferStateStorage>()),
      ownConfig(config) {}

// Goes on with the saved offer or starts the one that is due today. When the saved offer has just
// ended, the next may start in the same call.
void CascadeOffersController::UpdateCurrentSegment() {
    if (TryGetSavedOffer()) return LoadOfferSprites();
    const DateTime now = game.now();
    const CascadeOffer* next = ownConfig.GetOfferForDate(now);
    if (!next) return;
    // Just level conditions are looked at: with a count of 20, level 19 blocks the offer and level
    // 20 starts it.
    const bool mayStart = std::ranges::none_of(next->startConditions, [this](const OfferStartCondition& condition) {
        return condition.startReason == OfferStartReason::Match3Level &&
               game.progress.GetMainBranchLevelNumber() < condition.count;
    });
    const OfferSegment* chosen = ChooseSegment(*next);
    // A cheat overrides the start conditions, but a segment is needed in any case.
    if (!chosen || (!mayStart && !CheatActivated())) return;
    const EventWindow window = GetStartEventTimeInfo({&next->OfferDateConfig, 1}, now);
    LogTimes("Offer", next->id, window);
    // The step is a position in the packs of one segment, so it means nothing for another offer or
    // segment.
    if (next->id != save.OfferId || chosen->Id != save.OfferSegmentId) save.CurrentStep = 0;
    StartOffer(*next, *chosen, window.End());
    LoadOfferSprites();
}

/// Loads the pictures of the offer, once a session.
void CascadeOffersController::LoadOfferSprites() {
    const CascadeOffer* current = FindOffer(ownConfig.Offers, offer->id);
    // The insertion fails for an id that is already in the set, so this line both tests and marks
    // the offer.
    if (!current || !loadedSpriteAtlasesIds.insert(offer->id).second) return;
    using namespace Modules::General;
    SpriteAtlasLoading::SpriteAtlasLoaderProcess(Engine::App().The<SpriteAtlasLoading::SpriteAtlasLoader>(),
                                                 Engine::App().The<SpriteAtlasManager>())
        .Load(current->SpriteAtlasRefs, [] {});
}

/// Continues the saved offer. If it has ended meanwhile, completes it and returns false.
bool CascadeOffersController::TryGetSavedOffer() {
    if (save.OfferId.empty()) return false;
    const CascadeOffer* saved = FindOffer(ownConfig.Offers, save.OfferId);
    const OfferSegment* chosen = saved ? SegmentOf(*saved, save.OfferSegmentId) : nullptr;
    if (!chosen) return false; // the offer stays saved: a later config may have it again
    // Must come before the checks: RemainingPacks() reads the segment, and CompleteCurrentOffer()
    // reports the offer.
    ContinueOffer(*saved, *chosen);
    // The end itself no longer belongs to the offer: at exactly EndTime it is completed.
    if (game.now() < save.EndTime && !RemainingPacks().empty()) return true;
    CompleteCurrentOffer();
    return false;
}

static const FeatureMetaWidgetConfig OfferWidget{"features/offers/OffersWidget", "", 45, MetaWidgetAlignment::Right,
                                                 ""};

FeatureMetaWidgetConfig CascadeOffersController::WidgetConfig() const {
    const CascadeOffer* current = FindOffer(ownConfig.Offers, offer->id);
    FeatureMetaWidgetConfig shared = OfferWidget;
    shared.Link = "cascadeoffer"; // the link always leads to this button, whatever else is on offer
    return WidgetOf(current ? current->metaWidgetConfig : shared, offer->id, shared);
}

// The packs are taken in order, and CurrentStep is the index of the next one: with four packs and
// step 1, those at 1, 2 and 3 remain. If just one pack may be bought, step 1 already leaves none,
// and the offer counts as sold out. A negative step is treated as 0.
std::vector<const OfferPackData*> CascadeOffersController::RemainingPacks() const {
    std::vector<const OfferPackData*> packs;
    if (segment->enableToBuyOnlyOnePack && save.CurrentStep > 0) return packs;
    for (auto i = static_cast<std::size_t>(std::max(save.CurrentStep, 0)); i < segment->packs.size(); ++i)
        packs.push_back(&segment->packs[i]);
    return packs;
}

void CascadeOffersController::OnPackTaken(const OfferPackData& pack) {
    Report("offer_cascade_reward", {{"offerslot_id", pack.pack.id}});
    // The step moves on by one whichever pack was passed, which is why the packs have to be taken
    // in their order.
    ++save.CurrentStep;
    MarkForSaving();
}

// Needs the current offer, so it must be called before the pointers are dropped.
void CascadeOffersController::Report(const std::string& event, std::vector<Engine::Json::Member> values) const {
    Engine::Json json = game.analytics.CommonValues();
    json.Append("offer_cascade_name", offer->id);
    json.Append("offer_id", RunName());
    for (auto& [name, value] : values) json.Append(name, value);
    game.analytics.SendEvent(event, json);
}

// --- ContextOffersEventController

ContextOffersEventController::ContextOffersEventController(MainManager& game, const ContextOffersRemoteConfig& config)
    : OffersEventController("ContextOffersEventController", game, config,
                            game.storage.GetOrCreateItem<ContextOfferStateStorage>()),
      ownConfig(config), ownSave(game.storage.GetOrCreateItem<ContextOfferStateStorage>()) {}

void ContextOffersEventController::UpdateCurrentSegment() {
    if (offer && IsOneShot() && (IsOpen() || CheatActivated())) return; // the player sees the offer, or is about to
    const DateTime now = game.now();
    if (ownSave.UpdateOffersInCooldown(ownConfig, now)) MarkForSaving();
    const ContextOffer* saved = ownSave.OfferId.empty() ? nullptr : FindOffer(ownConfig.Offers(), ownSave.OfferId);
    if (!saved && !ownSave.OfferId.empty())
        Engine::Log::Error("Can't find context offer by Id : " + ownSave.OfferId +
                           ". Class name: ContextOffersRemoteConfig.");
    // The segment is chosen anew with each update, not read from the save. If the player's
    // situation has changed, the same offer may go on with other packs.
    const OfferSegment* savedSegment = saved ? ChooseSegment(*saved) : nullptr;
    if (saved) {
        offer = nullptr; // the offer may have been disabled since
        segment = nullptr;
        if (saved->Enabled && savedSegment) ContinueOffer(*saved, *savedSegment);
    }
    // The offer pointer may be null here: a saved offer that is disabled, or missing from the
    // config, still ends when its time is over.
    if (!ownSave.OfferId.empty() && (now >= ownSave.EndTime || (offer && RemainingPacks().empty())))
        return CompleteCurrentOffer(); // the next offer starts when the player comes home again
    // A saved offer keeps its place until its end, even if it is disabled or has no fitting
    // segment now, so no other one starts meanwhile.
    if (saved) return;
    offer = nullptr;
    segment = nullptr;
    const ContextOffer* next = ChooseContextOffer(ownConfig.Offers(), ownSave, game.shop.conditions, now);
    const OfferSegment* chosen = next ? ChooseSegment(*next) : nullptr;
    if (!chosen) return;
    const EventWindow window = GetStartEventTimeInfo({&next->OfferDateConfig, 1}, now);
    LogTimes("Context Offer", next->id, window);
    // Taken packs are remembered by id alone. Leftover ids would hide packs of the new offer that
    // have the same ids.
    if (!ownSave.OfferId.empty() || ownSave.CurrentStep > 0)
        ClearContextOfferState(); // removes the purchases of an offer that was never completed
    StartOffer(*next, *chosen, window.End());
}

FeatureMetaWidgetConfig ContextOffersEventController::WidgetConfig() const {
    return WidgetOf(ownConfig.WidgetsAssets, offer->id, OfferWidget);
}

void ContextOffersEventController::Show(GameState from, Engine::Completion<Shown> done) {
    OffersEventController::Show(from, std::move(done));
    hasPlayed = false;
}

// An offer may bring its own frame; without an offer or a frame the common one is used.
std::string ContextOffersEventController::FrameType() const {
    const ContextOffer* current = Current();
    return current && !current->FrameType.empty() ? current->FrameType : "OffersScreen";
}

bool ContextOffersEventController::IsOneShot() const {
    const ContextOffer* current = Current();
    return current && current->IsOneShotOffer;
}

// The packs can be taken in any order: of "1", "2" and "3", with "2" purchased, "1" and "3"
// remain. The ids must therefore differ within a segment.
std::vector<const OfferPackData*> ContextOffersEventController::RemainingPacks() const {
    std::vector<const OfferPackData*> packs;
    for (const OfferPackData& pack : segment->packs)
        if (!std::ranges::count(ownSave.PurchasedPackIds, pack.pack.id)) packs.push_back(&pack);
    return packs;
}

void ContextOffersEventController::OnPackTaken(const OfferPackData& pack) {
    ownSave.PurchasedPackIds.push_back(pack.pack.id);
    // The order of the packs doesn't depend on this counter, but UpdateCurrentSegment() uses it to
    // notice purchases that were left behind.
    ++ownSave.CurrentStep;
    MarkForSaving();
}

// The cooldown counts from now, not from the planned end: 30 minutes from 12:00 last until 12:30.
// An id that the config no longer has gets none.
void ContextOffersEventController::StartCooldown(const std::string& id) {
    const ContextOffer* ended = FindOffer(ownConfig.Offers(), id);
    if (!ended) return;
    const DateTime now = game.now();
    ownSave.AddOfferToCooldown(id, {now, now + TimeSpan::FromMinutes(ended->CooldownMinutes)});
    MarkForSaving();
}

/// The cooldown of a one-shot offer has already begun when the player saw it.
void ContextOffersEventController::ClearState() {
    // Relies on CompleteCurrentOffer() calling this before it drops the offer, since IsOneShot()
    // is false without one.
    if (!IsOneShot()) StartCooldown(ownSave.OfferId);
    ClearContextOfferState();
}

/// Reports the offer to analytics with its middle pack, which has the id "2".
void ContextOffersEventController::OnScreenShown() {
    // Starting the cooldown on display keeps the offer from returning at once, even if the game is
    // closed before the offer is completed.
    if (IsOneShot()) StartCooldown(offer->id);
    const OfferPackData* middle = segment->TryGetPackById("2");
    // Without a pack "2" the first one stands for the offer, and a segment without packs reports
    // nothing.
    if (!middle && !segment->packs.empty()) middle = &segment->packs.front();
    if (middle) ReportOfferDisplayed(game, offer->id, middle->ShopItemId(), middle->pack.rewards, FrameType());
}

} // namespace Dodi
