#include "merge/window/EnergyPopup.h"

#include "base/Numbers.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/input/Input.h"
#include "engine/scene/Copy.h"
#include "engine/text/Text.h"
#include "engine/time/Clock.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/UiMoves.h"
#include "ui/frames/UiManager.h"

#include <algorithm>

namespace MergeGame {

// --- offers in a row

void OfferPlates::Describe(Base::Fields& f) {
    f("list", list)("dots", dots)("dot", dot)("chosenColor", chosenColor)("otherColor", otherColor);
    f("delayBeforeSlideAds", delayBeforeSlideAds)("slideDuration", slideDuration);
}

void OfferPlates::Created() {
    left = delayBeforeSlideAds;
    connections += Engine::App().Resumed.Subscribe([this] { left = 0; });
}

int OfferPlates::CountPlates() const {
    int count = 0;
    for (auto& plate : list->Content()->Object().Children()) count += plate->IsActive();
    return count;
}

void OfferPlates::ShowDots(int count, int chosen) const {
    while (static_cast<int>(dots->ChildCount()) < count) Engine::Copy(*dot, dots.Get());
    while (static_cast<int>(dots->ChildCount()) > count) dots->Child(0).DestroyNow();
    dots->SetActive(count > 1);
    for (int i = 0; i < count; ++i)
        dots->Child(static_cast<std::size_t>(i)).Get<Engine::Image>()->SetColor(i == chosen ? chosenColor : otherColor);
}

void OfferPlates::Update() {
    const int count = CountPlates(), last = count - 1;
    const int chosen = Base::Round(list->Position(Engine::Axis::Horizontal) * static_cast<float>(last));
    ShowDots(count, chosen);
    if (count < 2) return;
    const auto slideTo = [this, last](int plate, float seconds) {
        const float place = static_cast<float>(std::clamp(plate, 0, last)) / static_cast<float>(last);
        Engine::ScrollTo(*list, Engine::Axis::Horizontal, place, seconds).TieTo(Object());
    };
    const auto& input = Engine::App().input;
    if (input.WentUp()) slideTo(chosen, slideDuration / 2); // he has moved them himself
    left = input.IsHeld() ? delayBeforeSlideAds : left - Engine::App().clock.Delta();
    if (left > 0) return;
    left = delayBeforeSlideAds;
    isForward = chosen == 0 || (isForward && chosen < last);
    slideTo(chosen + (isForward ? 1 : -1), slideDuration);
}

// --- the popup

void EnergyPopup::Describe(Base::Fields& f) {
    MergePopup::Describe(f);
    f("coinsBar", coinsBar)("amountText", amountText)("priceText", priceText)("playButton", playButton);
    f("buyButton", buyButton)("specialOffer", specialOffer)("passOffer", passOffer);
    f("panel", panel)("plates", plates)("height", height)("heightWithoutOffers", heightWithoutOffers);
    f("closeCrossButtonShowingUpdatesDelay", closeCrossButtonShowingUpdatesDelay);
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
    f("offer", offer);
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
