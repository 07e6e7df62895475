/*
 * Shows a price on a button, or moving dots while the price is still empty. Follow() stores a
 * function that WaitForPrice() asks every half second until it returns a text.
 */
#include "ui/shop/PriceButton.h"

#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"
#include "engine/time/Routine.h"

#include <cmath>

namespace Dodi {

void ButtonWaiter::Describe(Base::Fields& f) {
    FIELDS(f, dots, delay, animationTime, width, curve, rotation, isDefaultAnimation);
}

void ButtonWaiter::Update() {
    time += Engine::App().clock.UnscaledDelta(); // an account change stops the scaled time
    for (std::size_t i = 0; i < dots.size(); ++i) {
        const float elapsed = time - delay * static_cast<float>(i);
        const float progress = curve.At(std::fmod(std::max(elapsed, 0.0f), animationTime) / animationTime);
        // With a delay of 1, an animation time of 3 and a linear curve, the second dot at 2.5
        // seconds has a progress of 0.5: it is in the middle and fully visible. At both ends its
        // alpha is 0, which hides the jump back.
        dots[i]->Object().SetLocalPosition({(progress - 0.5f) * width, 0, 0});
        dots[i]->Object().SetLocalEuler({0, 0, progress * rotation});
        dots[i]->SetAlpha(elapsed < 0 ? 0 : 1 - std::abs(2 * progress - 1));
    }
}

std::string SpacedPrice(std::string price) {
    const auto space = price.find(' ');
    return space == price.npos ? price : price.insert(space, 2, ' ');
}

void PriceButton::SetPrice(const std::string& price) const {
    text->Object().SetActive(!price.empty());
    waiter->SetActive(price.empty());
    text->SetText(price);
}

void PriceButton::Follow(std::function<std::string()> newPrice) {
    price = std::move(newPrice);
    // Ends the loop for the former function. A button that isn't live starts the new one in
    // Enabled().
    StopRoutines();
    if (IsLive()) StartRoutine(WaitForPrice());
}

void PriceButton::Enabled() {
    if (price) StartRoutine(WaitForPrice());
}

Engine::Routine PriceButton::WaitForPrice() const {
    for (std::string current = price();; current = price()) {
        SetPrice(current);
        if (!current.empty()) co_return;
        co_await Engine::Seconds(0.5);
    }
}

} // namespace Dodi
