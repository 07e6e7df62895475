/*
 * Keeps one conditional offer running at a time and stores it in ownSave, whose OfferId names it.
 * UpdateStates() does the main work: it refreshes the cooldowns, ends an offer that can't go on,
 * picks another one and starts its run. CompleteOffer() is the way out for bought, expired and
 * withdrawn offers; it clears the saved id, so the next update can choose again. The place decides
 * how long an ended offer stays away, whether its display is reported, and whether it is sold as a
 * normal pack of the bank.
 */
#include "features/offers/ContextSingleOffers.h"

#include "app/economy/Currencies.h"
#include "app/shop/Shop.h"
#include "app/storage/CommonStorage.h"
#include "engine/app/Log.h"
#include "features/offers/OfferEvents.h"
#include "features/profile/ChooseAvatarController.h"
#include "meta/MainManager.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardsWindow.h"
#include "ui/shop/BankWindowController.h"

#include <algorithm>

namespace Dodi {

using Base::DateTime;
using Base::TimeSpan;
using enum OfferPlacementTypes;

// The base and ownSave refer to the same storage object, so both see one state. Config and save
// are held by reference and must outlive the controller.
ContextSingleOfferEventController::ContextSingleOfferEventController(std::string_view className, MainManager& game,
                                                                     const ContextSingleOffersSettings& config,
                                                                     ContextSingleOfferStorageBase& save, Place place)
    : SingleOfferController(className, game, config, save), ownConfig(config), ownSave(save), place(place) {}

std::vector<RunningEvent> ContextSingleOfferEventController::RunningEvents() {
    const ContextSingleOffer* offer = Offer();
    if (!offer) return {};
    return {{ownSave.EndTime, GetStartEventTimeInfo({&offer->OfferDateConfig, 1}, game.now())}};
}

// Starts an offer by its event name, whatever its calendar says: with a duration of 90 minutes it
// ends 90 minutes from now. ResetOffer() comes first, so that the old offer leaves nothing behind
// in the new run.
void ContextSingleOfferEventController::StartOffer(const std::string& name) {
    ResetOffer();
    for (const SingleOffer* offer : AllOffers()) {
        if (offer->EventName() != name) continue;
        SetRunningOffer(offer);
        // The cast holds because AllOffers() takes its pointers from ownConfig.Offers().
        if (running)
            StartRun(static_cast<const ContextSingleOffer*>(offer)->Id(),
                     game.now() + TimeSpan::FromMinutes(offer->OfferDateConfig.EventDurationMinutes));
    }
    ForceStart();
}

// The order matters: the cooldowns are refreshed before a choice is made, and the saved offer is
// judged before a new one may take its place.
void ContextSingleOfferEventController::UpdateStates() {
    const DateTime now = game.now();
    if (ownSave.UpdateOffersInCooldown(ownConfig, now)) MarkForSaving();
    const ContextSingleOffer* offer = Offer();
    const ConditionsChecker& conditions = game.shop.conditions;
    // Checked without the offer's trigger id: with it, some conditions would hold only once.
    if (offer && offer->HoldStartCondition && !conditions.Check(offer->StartCondition, {.offer = offer}).IsTrue) {
        // The offer must be completed while the save still names it, or it would get no cooldown.
        // No other offer is chosen in this call; that is left to the next update.
        CompleteOffer();
        return SetRunningOffer(nullptr);
    }
    if (!offer && !ownSave.OfferId.empty()) { // the config no longer has the offer
        Engine::Log::Error("Can't find context offer by Id : " + ownSave.OfferId +
                           ". Class name: ContextSingleOffersRemoteConfig.");
        // With an unknown id there is no offer to put on cooldown, so this just clears the id and
        // ends the run. The choice below then goes on as if nothing had been saved.
        CompleteOffer();
    }
    // Has to be remembered here, because the next line may replace the missing offer with a new
    // one.
    const bool isSaved = offer;
    if (!offer) offer = ChooseContextOffer(ownConfig.Offers(), ownSave, conditions, now);
    SetRunningOffer(offer && offer->Enabled ? offer : nullptr);
    // The offer from the save can't go on. If it has nothing to sell to this player, it makes room for others at once.
    // If it is switched off, it may be switched on again until its time is over.
    if (isSaved && !running && (offer->Enabled || ownSave.EndTime <= now)) return CompleteOffer();
    // IsSingleOfferStarted keeps later updates from starting the same run again. The end comes
    // from the event window, not from a full duration counted from now as in StartOffer().
    if (running && !ownSave.IsSingleOfferStarted && IsNeedToBeActive())
        StartRun(offer->Id(), GetStartEventTimeInfo({&offer->OfferDateConfig, 1}, now).End());
}

std::vector<const SingleOffer*> ContextSingleOfferEventController::AllOffers() const {
    return PointersTo<SingleOffer>(ownConfig.Offers());
}

// Elsewhere than in the bank, the cooldown is counted from now: an offer that ends at 12:00 with
// 60 minutes is back at 13:00. An offer of the bank stays away until its planned end: bought at
// 12:00 with an EndTime of 18:00, it rests until 18:00. There, negative CooldownMinutes mean no
// cooldown.
void ContextSingleOfferEventController::CompleteOffer() {
    const ContextSingleOffer* offer = Offer();
    const DateTime now = game.now();
    if (offer && place == Place::Everywhere)
        ownSave.AddOfferToCooldown(offer->Id(), {now, now + TimeSpan::FromMinutes(offer->CooldownMinutes)});
    else if (offer && offer->CooldownMinutes >= 0)
        ownSave.AddOfferToCooldown(offer->Id(), {now, ownSave.EndTime});
    // Offer() finds nothing from here on, so whatever needs the offer has to be done above.
    ownSave.OfferId.clear();
    EndRun();
    running.reset();
}

// Looks for the template by the id of the offer first, then by the shared id of the place, and
// passes the base's template on as the last choice. Types other than LivesWindow and OutOfMoves
// use the settings of the bank.
std::string ContextSingleOfferEventController::Template(OfferPlacementTypes type) const {
    const auto& templates = type == LivesWindow  ? ownConfig.LivesWindowItemPrefabs
                            : type == OutOfMoves ? ownConfig.OutOfMovesItemPrefabs
                                                 : ownConfig.BankItemPrefabs;
    const char* sharedId = type == LivesWindow  ? "singleOfferLivesItemPrefab"
                           : type == OutOfMoves ? "singleOfferOutOfMovesItemPrefab"
                                                : "singleOfferBankItemPrefab";
    const std::string shared = TemplateOf(templates, sharedId, SingleOfferController::Template(type).c_str());
    return TemplateOf(templates, ownSave.OfferId, shared.c_str());
}

FeatureMetaWidgetConfig ContextSingleOfferEventController::WidgetConfig() const {
    return WidgetOf(ownConfig.WidgetConfigs, ownSave.OfferId, SharedWidget);
}

/// Rewards are only shown on the home screen: in the bank the player goes on choosing packs.
bool ContextSingleOfferEventController::ShowsRewardsAtTheEnd() const {
    const BaseFrame* tab = game.ui.Tabs->Served();
    return SingleOfferController::ShowsRewardsAtTheEnd() && tab && tab->Type() == "MetaScreen";
}

Engine::Routine ContextSingleOfferEventController::ShowRewards(std::vector<RewardInfo> rewards, std::string) {
    // The player may have left the home screen.
    if (!ShowsRewardsAtTheEnd()) co_return game.currencies.NotifyCurrenciesUpdated();
    co_await RewardsWindow::Taken(
        game,
        {.rewards = std::move(rewards), .show = RewardShow::ForAMoment, .window = "ContextSingleOfferRewardWindow"});
}

void ContextSingleOfferEventController::ReportDisplayed() const {
    if (place == Place::Everywhere)
        ReportOfferDisplayed(game, ownSave.OfferId, Segment()->ShopItemId, Segment()->RewardInfos, FrameType());
}

std::string ContextSingleOfferEventController::FrameType() const {
    const ContextSingleOffer* offer = Offer();
    return offer && !offer->FrameType.empty() ? offer->FrameType : "SingleOfferWindow";
}

// The update comes first, so that the bank is filled with the offer that is valid now.
void ContextSingleOfferEventController::OnSetupBankScreenItems(BankScreen& bank) {
    if (place == Place::Bank) UpdateStates();
    SingleOfferController::OnSetupBankScreenItems(bank);
}

// Needs a running offer with a segment.
void ContextSingleOfferEventController::AddToBank(BankScreen& bank) {
    if (place == Place::Everywhere) return SingleOfferController::AddToBank(bank);
    BankItem pack;
    pack.ViewId = running->Config.PinataId;
    pack.ShopItemId = Segment()->ShopItemId;
    pack.StickerLocalizeTerm = Segment()->Discount;
    pack.RewardInfos = Segment()->RewardInfos;
    // The settings of the place in the bank are kept apart from the offer and are matched by its
    // id.
    const auto position = std::ranges::find(ownConfig.BankItems, ownSave.OfferId, &ContextOfferBankItem::Id);
    if (position != ownConfig.BankItems.end()) {
        pack.IsFullBank = position->IsFullBank;
        pack.ShortBankIndex = position->ShortBankIndex;
        pack.FullBankIndex = position->FullBankIndex;
    } else {
        Engine::Log::Error("Cannot find offer by id: " + ownSave.OfferId + "!"); // the offer gets the first place
    }
    // A player who still has the default name is passed on with an empty one.
    const std::string name = CommonSavedData::ProfileName();
    // The press comes later, when the offer may have ended, so the callback looks at running again
    // and builds the item then.
    game.bank.AddBankItem(pack, name == EnterNameWindow::Player ? "" : name, [this] {
        if (running) game.bank.Buy(running->CreateShopItem(*Segment())); // bought like a pack of the bank
    });
}

} // namespace Dodi
