/*
 * Sells a bundle of energy and coins for a limited time within a merge event. The offer lives in
 * the save of the event: CheckState() creates or drops it by the clock and sets the button to
 * match, and State() decides whether anything is on sale. A purchase goes out through
 * MergeProducts, which calls Pay() once the payment has come through.
 */
#include "features/merge/MergeOffer.h"

#include "app/economy/Currencies.h"
#include "app/network/InternetManager.h"
#include "app/shop/Shop.h"
#include "app/storage/StorageManager.h"
#include "base/Numbers.h"
#include "features/merge/MergeFeatureController.h"
#include "merge/window/EnergyPopup.h"
#include "meta/MainManager.h"
#include "ui/frames/UiManager.h"
#include "ui/shop/PriceButton.h"
#include "ui/windows/MessageWindow.h"

namespace Dodi {

using Base::DateTime;

MergeOfferFeatureSubController::MergeOfferFeatureSubController(MainManager& game, MergeFeatureController& feature,
                                                               MergeStateSwitcher& board)
    : game(game), feature(feature), board(board),
      button(game, feature.Config(), feature.Config().Button, [this] { ShowWindow(); }) {
    button.WidgetConfig = &feature.Config().Data.OfferWidgetConfig;
}

const MergeGame::OfferInfo* MergeOfferFeatureSubController::State() const {
    const EventInstance* const event = feature.CurrentEvent();
    const auto* offer = event && event->Save.MergeOffer ? &*event->Save.MergeOffer : nullptr;
    return offer && !offer->isPurchased && offer->endTime > game.now() ? offer : nullptr;
}

void MergeOfferFeatureSubController::CheckState() {
    // Goes first, because it may drop or create the offer that State() reports below.
    if (EventInstance* const event = feature.CurrentEvent()) Renew(*event);
    using enum EventButton::Look;
    const auto* const offer = State();
    if (offer)
        button.Show(Counting, feature.TimeUntil(offer->endTime));
    else
        button.Show(Hidden);
}

void MergeOfferFeatureSubController::Renew(EventInstance& event) const {
    auto& offer = event.Save.MergeOffer;
    const DateTime now = game.now();
    if (offer && offer->endTime <= now) offer.reset(); // an open window shows the end by itself
    const MergeOfferConfig& config = event.Config.Offer;
    if (offer || !config.Enabled || event.Save.IsCompleted || !board.HasCompletedTutorial()) return;
    EventWindow window = GetStartEventTimeInfo(config.OfferDatesConfig, now);
    // The offer can't outlast its event. A window of 48 hours that starts 12 hours before EndDate
    // is cut to 720 minutes.
    const DateTime end = std::min(window.End(), event.Save.EndDate);
    window.DurationMinutes =
        Base::Truncate<int>((end - window.Start).TotalMinutes()); // CanBeStarted() counts to this end
    // The first segment whose condition holds wins, so their order in the config matters. If none
    // matches, no offer begins, and a later call tries again.
    const auto segment = std::ranges::find_if(config.segmentation, [this](auto& candidate) {
        return game.shop.conditions.Check(candidate.Condition).IsTrue;
    });
    if (!window.CanBeStarted(now) || segment == config.segmentation.end()) return;
    offer = segment->Info();
    offer->endTime = end;
    offer->startTime = window.Start;
    event.Save.wasOfferProposed = false;
    feature.MarkForSaving();
}

void MergeOfferFeatureSubController::Propose() {
    CheckState();
    // State() must be tested before the exchange, or the single proposal would be used up while
    // nothing is on sale. It also proves that an event runs, so CurrentEvent() can be
    // dereferenced.
    if (!State() || std::exchange(feature.CurrentEvent()->Save.wasOfferProposed, true)) return;
    feature.MarkForSaving();
    ShowWindow();
}

void MergeOfferFeatureSubController::ShowWindow() {
    if (!State()) return CheckState(); // it has ended before its button disappeared
    game.ui.Windows->Show<MergeGame::EnergyOfferPopup>("MergeOfferWindow", [this](MergeGame::EnergyOfferPopup* popup) {
        const auto* const offer = State();
        if (!popup || !offer) return;
        // Both functions copy what they need from the offer, because Renew() may delete it from
        // the save while the window is still open.
        popup->Price =
            lifetime.Guard([this, id = offer->storeId] { return SpacedPrice(game.shop.store.GetPrice(id)); });
        popup->TimeLeft = lifetime.Guard([this, end = offer->endTime] { return end - game.now(); });
        popup->Offer().Show(offer->energyCount, offer->coinsCount, offer->discount, popup->Price());
        buying = popup->OnBuyPressed.Subscribe([this] { TryBuy(); });
    });
}

void MergeOfferFeatureSubController::TryBuy() {
    const auto* const offer = State();
    if (!offer) return CheckState();
    if (!game.internet.IsInternetAvailable() || !game.shop.store.IsPricesReady())
        return MessageWindow::Open(MessageType::NoInternetConnection, {}, true);
    // The data carries a copy of the offer, so a late payment still brings the right amounts after
    // the save has dropped it.
    feature.Products().TryBuy(offer->storeId, {.IsMergeOffer = true, .Id = offer->storeId, .Offer = *offer}, {});
}

// The caller must make sure that an event runs, as the energy goes to it.
void MergeOfferFeatureSubController::Pay(const MergeGame::OfferInfo& offer) {
    game.currencies.AddHardCurrency(offer.coinsCount, ExpenseType::Paid, "merge_Offer");
    feature.CurrentEvent()->AddEnergy(offer.energyCount, ExpenseType::Paid, "Offer");
    if (board.Board()) board.Receive({.Items = {}, .Energy = offer.energyCount, .Coins = offer.coinsCount});
    MarkPurchased();
}

void MergeOfferFeatureSubController::MarkPurchased() {
    EventInstance* const event = feature.CurrentEvent();
    // The record is flagged and not removed: State() hides it from now on, but Renew() still finds
    // it and begins no other offer before its endTime.
    if (event && event->Save.MergeOffer) event->Save.MergeOffer->isPurchased = true;
    feature.MarkForSaving();
    game.ui.HideActiveFrame("MergeOfferWindow"); // it may still be open if the payment was late
    CheckState();
}

} // namespace Dodi
