/*
 * Fills the panels that sell something in the merge windows and scrolls between them. Show() reads
 * the current offer, makes the panel visible or hides it to match, and fills in its texts. A press
 * on the button only raises BuyPressed, so the purchase itself is up to the subscriber. The strip
 * around the panels is not told about changes: its Update() counts the active children of the
 * scroll view, and another number resets the dots, the position and the timer.
 */
#include "merge/window/Offers.h"

#include "base/Numbers.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/input/Input.h"
#include "engine/scene/Copy.h"
#include "engine/scene/PartOf.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/time/Clock.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"
#include "ui/widgets/TimeStringBuilder.h"

namespace MergeGame {

void ShowPrice(Engine::Text& text, const std::string& price) { text.SetText(price.empty() ? "..." : price); }

// --- the special offer

void SpecialOffer::Describe(Base::Fields& f) {
    FIELDS(f, nameText, energyText, coinsText, discountText, priceText, timerText, buyButton);
}

void SpecialOffer::Created() {
    connections += buyButton->Clicked.Subscribe([this] { BuyPressed.Raise(); });
}

void SpecialOffer::Show(int energy, int coins, int discount, const std::string& newPrice) {
    nameText->SetText(Engine::Translate("merge_game_bank_bundle_superdeal"));
    energyText->SetText(std::to_string(energy));
    coinsText->SetText(std::to_string(coins));
    discountText->SetText(Base::Format("{0}%", discount));
    timerText->Object().Parent()->SetActive(false); // until SetTimeLeft() is called
    SetPrice(newPrice);
}

void SpecialOffer::SetPrice(const std::string& price) { ShowPrice(*priceText, price); }

void SpecialOffer::Show(const MergeController& game, bool isOpening) {
    const IPurchaser& purchaser = game.Purchaser();
    const OfferInfo* const offer = purchaser.MergeOfferState();
    // Called only on a change, so refreshing an offer that is already visible leaves its
    // visibility alone.
    if (Object().IsActive() != bool(offer)) SetVisible(Object(), offer, isOpening);
    if (!offer) return;
    // Has to come before SetTimeLeft(): this overload hides the timer's parent, and SetTimeLeft()
    // shows it again.
    Show(offer->energyCount, offer->coinsCount, offer->discount, purchaser.TryGetPrice(offer->storeId));
    SetTimeLeft(offer->endTime - game.Board().Now());
}

void SpecialOffer::SetTimeLeft(Base::TimeSpan remaining) {
    timerText->Object().Parent()->SetActive(true);
    timerText->SetText(Dodi::GetTimeString(remaining, {.atEnd = Engine::Translate("singleoffer.common.completed")}));
    // At zero or below, the button stays visible but can't be pressed.
    buyButton->SetInteractable(remaining > Base::TimeSpan());
}

void PassOffer::Describe(Base::Fields& f) {
    FIELDS(f, eventName, extraCapEnergyText, bonusEnergyText, descriptionText, priceText, buyButton);
}

void PassOffer::Created() {
    connections += buyButton->Clicked.Subscribe([this] { BuyPressed.Raise(); });
}

void PassOffer::Show(const IMergeHost& host, bool isOpening) {
    const auto premium = host.PremiumOffer();
    if (Object().IsActive() != premium.has_value()) SetVisible(Object(), premium.has_value(), isOpening);
    if (!premium) return;
    if (!premium->Name.empty()) eventName->SetText(premium->Name);
    if (!premium->Price.empty()) priceText->SetText(premium->Price); // otherwise its usual text stays
    extraCapEnergyText->SetText(Base::Format("+{0}", premium->MaxEnergy));
    bonusEnergyText->SetText(std::to_string(premium->Energy));
    std::string description = Engine::Translate("merge.battlepass.energybankoffer.description");
    // Puts the energy in place of each percent sign: with 50, "% now, % later" becomes "50 now, 50
    // later". The loop ends because the inserted digits contain no such sign.
    for (std::size_t at; (at = description.find('%')) != std::string::npos;)
        description.replace(at, 1, std::to_string(premium->Energy));
    descriptionText->SetText(std::move(description));
}

// --- offers in a row

void OfferPlates::Describe(Base::Fields& f) {
    FIELDS(f, list, dots, dot, chosenColor, otherColor, delayBeforeSlideAds);
}

void OfferPlates::Created() {
    secondsToSlide = delayBeforeSlideAds;
    // The next Update() then scrolls on at once, unless there are fewer than two offers or a
    // finger is down.
    connections += Engine::App().Resumed.Subscribe([this] { secondsToSlide = 0; });
}

int OfferPlates::CountPlates() const {
    int count = 0;
    for (auto& plate : list->Content()->Object().Children()) count += plate->IsActive();
    return count;
}

// Adds or removes dots until there is one per offer. Removal must take effect at once, because the
// loop waits for the child count to fall.
void OfferPlates::ShowDots(int count, int current) const {
    while (static_cast<int>(dots->ChildCount()) < count) Engine::Copy(*dot, dots.Get());
    while (static_cast<int>(dots->ChildCount()) > count) dots->Child(0).DestroyNow();
    dots->SetActive(count > 1);
    for (int i = 0; i < count; ++i)
        Engine::PartOf<Engine::Image>(dots->Child(static_cast<std::size_t>(i)))
            .SetColor(i == current ? chosenColor : otherColor);
}

void OfferPlates::Update() {
    const int count = CountPlates();
    if (std::exchange(shownCount, count) != count) { // starts again with the first one
        slide.Stop();
        list->SetPosition(Engine::Axis::Horizontal, 0);
        secondsToSlide = delayBeforeSlideAds;
        nextPlate = 1;
        isForward = true;
    }
    // The position runs from 0 to 1 over the whole list. With 3 offers, 0.6 * 2 = 1.2 is rounded
    // to 1, the second dot.
    ShowDots(count, Base::Round(list->Position(Engine::Axis::Horizontal) * static_cast<float>(count - 1)));
    if (Engine::App().input.IsHeld()) secondsToSlide = delayBeforeSlideAds; // must not slip away from the finger
    slide.Update(*list, count);
    if (count > 1 && (secondsToSlide -= Engine::App().clock.Delta()) <= 0) Slide(count);
}

// Scrolls to the chosen offer, then picks the one after it and turns round at both ends. With 3
// offers, nextPlate runs 1, 2, 1, 0, 1.
void OfferPlates::Slide(int count) {
    secondsToSlide = delayBeforeSlideAds;
    slide.Start(*list, nextPlate, count);
    isForward = nextPlate == 0 || (isForward && nextPlate < count - 1);
    nextPlate += isForward ? 1 : -1;
}

} // namespace MergeGame
