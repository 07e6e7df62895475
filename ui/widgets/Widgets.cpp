/*
 * Drives the look of small controls from a state that they keep: a switch fades its images, a
 * selector activates one object of a list, a tab row picks sprites by position, and progress bars
 * map a value to the visible part of the bar. User changes and SetState() meet in Switched(), but
 * only the former add sound and haptics. The tab row works out its look in each frame, while the
 * others act when they are called or signalled.
 */
#include "ui/widgets/Widgets.h"

#include "engine/app/Application.h"
#include "engine/drawing/Sprite.h"
#include "engine/scene/SceneObject.h"
#include "engine/sound/Haptics.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Slider.h"
#include "engine/ui/UiMoves.h"
#include "widgets/Effects.h"

namespace Dodi {

using Base::Clamp01;
using Engine::App;
using Engine::SceneObject;

// --- SwitchToggle

void SwitchToggle::Enabled() {
    if (!toggle) toggle = Object().Get<Engine::Toggle>();
    changes = toggle->Changed.Subscribe([this](bool isOn) {
        Switched(isOn); // before the sound, which this may switch on
        PlaySound(isOn ? "BoosterToggleIsOn" : "BoosterToggleOff");
        App().haptics.Play(Engine::Haptic::Selection);
    });
    // The toggle may have changed while this was disabled. Listeners of OnSwitch hear the state at
    // each enabling, even if it is the same.
    SetState(toggle->IsOn());
}

void SwitchToggle::SetState(bool isOn) {
    toggle->SetOnSilently(isOn);
    Switched(isOn);
}

void SwitchToggle::Switched(bool isOn) const {
    DoSwitch(isOn, switchTime);
    OnSwitch.Raise(isOn);
}

void SwitchToggle::DoSwitch(bool isOn, float duration) const {
    for (const auto& image : {offBg, handle}) {
        if (!image) continue;
        // An older fade would go on writing the alpha against the new one. The tag set below lets
        // the next call find this fade.
        App().tweens.KillAll(*image);
        if (duration > 0)
            FadeTo(*image, isOn ? 0 : 1, duration).SetTag(*image);
        else
            image->SetAlpha(isOn ? 0 : 1);
    }
}

void SwitchToggle::Describe(Base::Fields& f) {
    f("toggle", toggle, {.child = "."});
    FIELDS(f, handle, offBg, switchTime);
}

// --- VariantsSelector

void VariantsSelector::Created() {
    if (clickHandler) connections += clickHandler->Clicked.Subscribe([this] { OnClicked.Raise(*this); });
}

void VariantsSelector::SelectBelow(const Engine::SceneObject& object, int number) {
    for (auto* selector : object.GetAllBelow<VariantsSelector>(Engine::Inactive::Too)) selector->SelectVariant(number);
}

void VariantsSelector::SelectVariant(int number) {
    // Numbers out of range become -1, which matches no index below, so all variants are hidden.
    // ActiveVariant() relies on this and uses the number without another check.
    activeNumber = number >= 0 && number < VariantsAmount() ? number : -1;
    for (int i = 0; i < VariantsAmount(); ++i) variants[static_cast<std::size_t>(i)]->SetActive(i == activeNumber);
    RefreshButton();
}

SceneObject* VariantsSelector::ActiveVariant() const {
    return activeNumber < 0 ? nullptr : variants[static_cast<std::size_t>(activeNumber)].Get();
}

void VariantsSelector::SetActiveVariant(bool isActive) {
    // The number stays chosen while its object is hidden, so a later call with true shows the same
    // variant again.
    if (SceneObject* variant = ActiveVariant()) variant->SetActive(isActive);
    RefreshButton();
}

void VariantsSelector::RefreshButton() const {
    const SceneObject* variant = ActiveVariant();
    // Covers both no choice and a hidden variant. It must run after each change of either, because
    // nothing watches the variants.
    if (clickHandler) clickHandler->SetInteractable(variant && variant->IsActive());
}

void VariantsSelector::Describe(Base::Fields& f) { FIELDS(f, variants, clickHandler); }

// --- TabRow

void TabRow::Describe(Base::Fields& f) { FIELDS(f, activeCorner, inactiveCorner, activeCenter, inactiveCenter); }

/// In each frame, because tabs may appear and disappear.
void TabRow::Update() {
    const auto tabs = Object().GetAllBelow<Engine::Toggle>();
    for (const Engine::Toggle* tab : tabs) {
        // A single tab is first and last at once: it gets the corner sprite, but isn't mirrored
        // below. Without tabs the loop doesn't run, so front() and back() have an element.
        const bool isLast = tab == tabs.back(), isEnd = tab == tabs.front() || isLast;
        const SceneObject* backObject = tab->Object().FindChild("Back");
        auto* backImage = backObject ? backObject->Get<Engine::Image>() : nullptr;
        if (!backImage) continue; // the tab has no such part
        const auto& corner = tab->IsOn() ? activeCorner : inactiveCorner;
        const auto& center = tab->IsOn() ? activeCenter : inactiveCenter;
        const auto& sprite = isEnd ? corner : center;
        if (backImage->GetSprite() != sprite) backImage->SetSprite(sprite);
        // The sprites of the ends are round on the left.
        backImage->Object().SetLocalScale({isLast && tabs.size() > 1 ? -1.0f : 1.0f, 1, 1});
    }
}

// --- PaddingProgressBar

void PaddingProgressBar::SetValue(float newValue) {
    // Stored without the padding and before the slider is looked up, so Value() returns the plain
    // progress, even without a slider.
    value = Clamp01(newValue);
    auto* slider = Object().Get<Engine::Slider>();
    if (!slider) return;
    const bool isAtEnd = value <= 0 || Base::NearlyEqual(value, 1);
    const float range = 1 - Clamp01(leftPaddingValue) - Clamp01(rightPaddingValue);
    // Values between the ends are squeezed between the paddings: with 0.1 on the left and 0.2 on
    // the right, 0.5 gives 0.1 + 0.5 * 0.7 = 0.45. Exactly 0 and nearly 1 skip this, so the bar
    // can be quite empty or full.
    slider->SetValue(isAtEnd ? value : Clamp01(leftPaddingValue) + value * range);
}

void PaddingProgressBar::SetRightPadding(float fraction) {
    rightPaddingValue = fraction;
    // Moves the slider to the new range; the progress itself stays.
    SetValue(value);
}

void PaddingProgressBar::Describe(Base::Fields& f) { FIELDS(f, value, leftPaddingValue, rightPaddingValue); }

void CirclePaddingProgressBar::Describe(Base::Fields& f) { FIELDS(f, filler, culledBarPartPercent); }

void CirclePaddingProgressBar::SetValue(float newValue) {
    // Half of the gap lies before the start and half after the end: with 0.19, the values 0, 0.5
    // and 1 fill 0.095, 0.5 and 0.905 of the circle. Only the picture is clamped; Value() returns
    // the number as it was given.
    if (std::exchange(value, newValue) != newValue)
        filler->SetFillAmount(culledBarPartPercent / 2 + (1 - culledBarPartPercent) * Clamp01(value));
}

} // namespace Dodi
