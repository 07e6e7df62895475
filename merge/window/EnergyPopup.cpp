#include "merge/window/EnergyPopup.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/text/Text.h"
#include "engine/time/Clock.h"
#include "ui/frames/UiManager.h"

namespace MergeGame {

void EnergyPopup::Describe(Base::Fields& f) {
    MergePopup::Describe(f);
    FIELDS(f, coinsBar, amountText, priceText, playButton, buyButton, specialOffer, passOffer, panel, plates, height,
           heightWithoutOffers, closeCrossButtonShowingUpdatesDelay);
}

void EnergyPopup::OnInitialize() {
    closeButton->Object().SetActive(false);
    // Whoever still taps the board has not meant these.
    const auto listen = [this](Base::Signal<>& clicked, std::function<void()> pressed) {
        constexpr float TouchIgnoringDelay = 0.4f;
        connections += clicked.Subscribe([this, pressed = std::move(pressed)] {
            if (shownFor >= TouchIgnoringDelay && game && game->GameStarted()) pressed();
        });
    };
    listen(buyButton->Clicked, [this] {
        if (!game->Energy().TryBuy()) return BankRequested.Raise();
        Ui().SoundManager().Play("energy_buy");
        Ui().SoundManager().Play("ui_gifts_appear");
        MergePopup::Close();
    });
    listen(playButton->Clicked, [this] {
        MergePopup::Close();
        PlayRequested.Raise();
    });
    listen(passOffer->BuyPressed, [this] {
        MergePopup::Close();
        PremiumRequested.Raise();
    });
    listen(specialOffer->BuyPressed, [this] { game->SpecialOffer().TryBuy(); });
    connections += coinsBar->Pressed.Subscribe([this] { BankRequested.Raise(); });
}

void EnergyPopup::Close() {
    MergePopup::Close();
    Refused.Raise();
}

void EnergyPopup::Show(MergeController& newGame) {
    game = &newGame;
    shownFor = 0;
    Refresh();
}

void EnergyPopup::Update() {
    if (closeCrossButtonShowingUpdatesDelay > 0 && --closeCrossButtonShowingUpdatesDelay == 0)
        closeButton->Object().SetActive(true);
    const float seconds = Engine::App().clock.Delta();
    shownFor += seconds;
    untilRefresh -= seconds;
    if (untilRefresh <= 0 && game && game->GameStarted()) Refresh();
}

void EnergyPopup::Refresh() {
    untilRefresh = 1;
    const BoardLogic& board = game->Board();
    coinsBar->SetValue(board.Coins.Amount());
    amountText->SetText(Base::Format("+{0}", EnergyShop::EnergyAddAmount));
    priceText->SetText(std::to_string(game->Energy().GetCurrentPurchasePrice()));
    specialOffer->Show(*game);
    passOffer->Show(board.Host);
    const bool hasOffers = game->Purchaser().MergeOfferState() || board.Host.PremiumOffer();
    plates->Object().SetActive(hasOffers);
    panel->SetHeight(hasOffers ? height : heightWithoutOffers);
}

void EnergyOfferPopup::Describe(Base::Fields& f) {
    MergePopup::Describe(f);
    FIELDS(f, offer);
}

void EnergyOfferPopup::OnInitialize() {
    connections += offer->BuyPressed.Subscribe([this] {
        Close();
        OnBuyPressed.Raise();
    });
}

void EnergyOfferPopup::Update() {
    if (TimeLeft) offer->SetTimeLeft(TimeLeft());
    if (!Price || (untilRefresh -= Engine::App().clock.Delta()) > 0) return;
    untilRefresh = 0.5f;
    offer->SetPrice(Price());
}

} // namespace MergeGame
