#include "minigames/framework/ui/UISettingsPlate.h"

#include "engine/app/Application.h"
#include "engine/input/Input.h"
#include "engine/scene/PartOf.h"

#include <algorithm>

namespace QuonMinigames {

void UISettingsPlate::Describe(Base::Fields& f) {
    FIELDS(f, buttonSettings, buttonMusic, buttonSound, buttonTaptic, buttonQuit, foldingAnimators, maxPanelWidth,
           buttonsStretchRatio);
}

void UISettingsPlate::Init(std::function<bool(ButtonName)> newIsEnabled,
                           std::function<void(ButtonName)> newOnButtonClick) {
    isEnabled = std::move(newIsEnabled);
    onButtonClick = std::move(newOnButtonClick);
    const std::pair<Engine::Ref<HidingPart>, ButtonName> buttons[] = {{buttonSettings, ButtonName::Settings},
                                                                      {buttonMusic, ButtonName::Music},
                                                                      {buttonSound, ButtonName::Sound},
                                                                      {buttonTaptic, ButtonName::Taptic},
                                                                      {buttonQuit, ButtonName::Quit}};
    for (const auto& [part, name] : buttons)
        connections += Engine::PartOf<Engine::Button>(part->Object()).Clicked.Subscribe([this, name = name] {
            SendEvent(name);
            if (name != ButtonName::Settings) return;
            SetUnfolded(!isUnfolded);
            SendEvent(isUnfolded ? ButtonName::Unfold : ButtonName::Fold);
        });
    Fold();
    RefreshButtons();
}

/// Folds the plate when the player touches anything else.
void UISettingsPlate::Update() {
    if (!isUnfolded || !Engine::App().input.WentDown()) return;
    const auto buttons = Object().GetAllBelow<Engine::Button>();
    if (!foldingAnimators.at(0)->Object().Rectangle()->IsAt(Engine::App().input.PointerPosition()) &&
        std::ranges::none_of(buttons, [](auto* each) { return each->GetState() == Engine::Control::State::Pressed; }))
        Fold();
}

static float TopOf(const HidingPart& part) {
    const auto corners = part.Object().Rectangle()->WorldCorners();
    return (corners[1].y + corners[2].y) / 2;
}

void UISettingsPlate::LateUpdate() {
    constexpr float apart = 0.001f;
    const UIAnimator& plate = *foldingAnimators.at(0);
    const bool isMoving = plate.IsInAnimationProgress();
    buttonQuit->Object().SetActive(isMoving ? TopOf(*buttonQuit) < TopOf(*buttonSettings) - apart : isUnfolded);
    const float before =
        std::exchange(pushed, buttonsStretchRatio * std::max(plate.AnimatedWidgetSize().x - maxPanelWidth, 0.0f));
    for (const auto& toggle : {buttonTaptic, buttonSound, buttonMusic}) {
        toggle->Object().SetActive(isMoving ? TopOf(*toggle) > TopOf(*buttonQuit) + apart : isUnfolded);
        auto& place = *toggle->Object().Rectangle();
        place.SetAnchoredPosition(place.AnchoredPosition() - Base::Vector2(pushed - before, 0));
    }
}

void UISettingsPlate::SetShown(bool value) {
    buttonSettings->SetShown(value && isEnabled);
    if (!value) Fold();
}

void UISettingsPlate::SetUnfolded(bool value) {
    isUnfolded = value;
    for (auto& part : foldingAnimators) part->Become(value ? &UIAnimationSet::Unfold : &UIAnimationSet::Fold);
    Engine::PartOf<UIAnimator>(buttonSettings->Object(), "Icon")
        .Become(value ? &UIAnimationSet::Select : &UIAnimationSet::Unselect);
}

void UISettingsPlate::SendEvent(ButtonName button) {
    if (!buttonSettings->IsShown()) return;
    onButtonClick(button);
    RefreshButtons();
}

void UISettingsPlate::RefreshButtons() {
    if (!isEnabled) return;
    const std::pair<Engine::Ref<HidingPart>, ButtonName> toggles[] = {
        {buttonMusic, ButtonName::Music}, {buttonSound, ButtonName::Sound}, {buttonTaptic, ButtonName::Taptic}};
    for (const auto& [part, name] : toggles) {
        auto& cross = Engine::PartOf<UIAnimator>(part->Object(), "Off");
        cross.Object().SetActive(true); // only switches have a cross
        cross.Become(isEnabled(name) ? &UIAnimationSet::SwitchStateA : &UIAnimationSet::SwitchStateB);
    }
}

} // namespace QuonMinigames
