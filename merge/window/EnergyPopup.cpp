/*
 * Runs two windows that offer energy. EnergyPopup gets the game in Show(), fills its texts and
 * offers in Refresh(), and repeats that about once a second from Update(). Its buy, play and offer
 * buttons either purchase through the game or raise a signal. EnergyOfferPopup knows no game: it
 * polls its callbacks for price and time, and reports a press by a signal.
 */
#include "merge/window/EnergyPopup.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/text/Text.h"
#include "engine/time/Clock.h"
#include "ui/widgets/Appearing.h"

namespace MergeGame {

void EnergyPopup::Describe(Base::Fields& f) {
    MergePopup::Describe(f);
    FIELDS(f, amountText, priceText, playButton, buyButton, specialOffer, passOffer, panel, plates, height,
           heightWithoutOffers, ButtonPlayM3Delay, ButtonPurchaseEnergyDelay, ButtonOfferDelay,
           closeCrossButtonShowingUpdatesDelay);
}

void EnergyPopup::OnInitialize() {
    closeButton->Object().SetActive(false);
    // The delay is a reference to a field, so its value is read at the click. Handlers run only
    // while a game is running, so they can use `game` without a check.
    const auto listen = [this](Base::Signal<>& clicked, const float& delay, std::function<void()> onPressed) {
        connections += clicked.Subscribe([this, &delay, onPressed = std::move(onPressed)] {
            if (secondsShown >= delay && game && game->GameStarted()) onPressed();
        });
    };
    listen(buyButton->Clicked, ButtonPurchaseEnergyDelay, [this] {
        if (!game->Energy().TryBuy()) return BankRequested.Raise();
        // The base version is called because the override in this class would also raise Refused.
        MergePopup::Close();
        game->PlaySound("energy_buy");
        game->PlaySound("ui_gifts_appear");
    });
    listen(playButton->Clicked, ButtonPlayM3Delay, [this] {
        MergePopup::Close();
        PlayRequested.Raise();
    });
    // This window stays open below the one of the offer, as a player who declines the offer still needs energy.
    listen(passOffer->BuyPressed, ButtonOfferDelay, [this] { PremiumRequested.Raise(); });
    listen(specialOffer->BuyPressed, ButtonOfferDelay, [this] { game->SpecialOffer().TryBuy(); });
}

void EnergyPopup::Close() {
    Engine::Log::Message("BY EXIT BUTTOn");
    MergePopup::Close();
    Refused.Raise();
}

void EnergyPopup::Show(MergeController& newGame) {
    game = &newGame;
    secondsShown = 0;
    Refresh(true);
}

void EnergyPopup::Update() {
    // Counts updates, not seconds: starting from 4, the fourth one shows the button. After that,
    // IsActive() stops the count.
    if (!closeButton->Object().IsActive() && --closeCrossButtonShowingUpdatesDelay <= 0)
        closeButton->Object().SetActive(true);
    const float seconds = Engine::App().clock.Delta();
    secondsShown += seconds;
    untilRefresh -= seconds;
    if (untilRefresh <= 0 && game && game->GameStarted()) Refresh(false);
}

void EnergyPopup::Refresh(bool isOpening) {
    untilRefresh = 1;
    const BoardLogic& board = game->Board();
    amountText->SetText(Base::Format("+{0}", EnergyShop::EnergyAddAmount));
    priceText->SetText(std::to_string(game->Energy().GetCurrentPurchasePrice()));
    specialOffer->Show(*game, isOpening);
    passOffer->Show(board.Host, isOpening);
    const bool hasOffers = game->Purchaser().MergeOfferState() || board.Host.PremiumOffer();
    plates->Object().SetActive(hasOffers);
    panel->SetHeight(hasOffers ? height : heightWithoutOffers);
}

void EnergyOfferPopup::Describe(Base::Fields& f) {
    MergePopup::Describe(f);
    FIELDS(f, offer, panel, appearAnimationSpeed);
}

void EnergyOfferPopup::OnShow() {
    Dodi::FrameAnimationTweener::PlayAppearAnimation(*this, panel.Get(), appearAnimationSpeed);
}

void EnergyOfferPopup::OnInitialize() {
    connections += offer->BuyPressed.Subscribe([this] {
        Close();
        OnBuyPressed.Raise();
    });
}

void EnergyOfferPopup::Update() {
    if (TimeLeft) offer->SetTimeLeft(TimeLeft());
    // Without Price, the countdown doesn't run. It starts at 0, so the first update with a
    // callback sets the price at once.
    if (!Price || (untilRefresh -= Engine::App().clock.Delta()) > 0) return;
    untilRefresh = 0.5f;
    offer->SetPrice(Price());
}

} // namespace MergeGame
