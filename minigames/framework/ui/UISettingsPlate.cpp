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

void UISettingsPlate::Init(std::function<bool(ButtonName)> newGetSetting,
                           std::function<void(ButtonName)> newOnButtonClick) {
    getSetting = std::move(newGetSetting);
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
        std::ranges::none_of(buttons,
                             [](auto* button) { return button->GetState() == Engine::Control::State::Pressed; }))
        Fold();
}

static float TopOf(const HidingPart& part) {
    const auto corners = part.Object().Rectangle()->WorldCorners();
    return (corners[1].y + corners[2].y) / 2;
}

/// Lets a button appear as soon as it has moved out from behind the next one. On a wide plate, moves the switches.
void UISettingsPlate::LateUpdate() {
    constexpr float minGap = 0.001f;
    const UIAnimator& plate = *foldingAnimators.at(0);
    const bool isMoving = plate.IsInAnimationProgress();
    buttonQuit->Object().SetActive(isMoving ? TopOf(*buttonQuit) < TopOf(*buttonSettings) - minGap : isUnfolded);
    const float previousOffset = std::exchange(
        togglesOffset, buttonsStretchRatio * std::max(plate.AnimatedWidgetSize().x - maxPanelWidth, 0.0f));
    for (const auto& toggle : {buttonTaptic, buttonSound, buttonMusic}) {
        toggle->Object().SetActive(isMoving ? TopOf(*toggle) > TopOf(*buttonQuit) + minGap : isUnfolded);
        auto& rect = *toggle->Object().Rectangle();
        rect.SetAnchoredPosition(rect.AnchoredPosition() - Base::Vector2(togglesOffset - previousOffset, 0));
    }
}

void UISettingsPlate::SetShown(bool value) {
    buttonSettings->SetShown(value && getSetting); // stays hidden before Init()
    if (!value) Fold();
}

void UISettingsPlate::SetUnfolded(bool value) {
    isUnfolded = value;
    for (auto& part : foldingAnimators) part->PlayIfNew(value ? &UIAnimationSet::Unfold : &UIAnimationSet::Fold);
    Engine::PartOf<UIAnimator>(buttonSettings->Object(), "Icon")
        .PlayIfNew(value ? &UIAnimationSet::Select : &UIAnimationSet::Unselect);
}

void UISettingsPlate::SendEvent(ButtonName button) {
    if (!buttonSettings->IsShown()) return;
    onButtonClick(button);
    RefreshButtons();
}

void UISettingsPlate::RefreshButtons() {
    if (!getSetting) return;
    const std::pair<Engine::Ref<HidingPart>, ButtonName> toggles[] = {
        {buttonMusic, ButtonName::Music}, {buttonSound, ButtonName::Sound}, {buttonTaptic, ButtonName::Taptic}};
    for (const auto& [part, name] : toggles) {
        auto& cross = Engine::PartOf<UIAnimator>(part->Object(), "Off");
        cross.Object().SetActive(true); // only switches have a cross
        cross.PlayIfNew(getSetting(name) ? &UIAnimationSet::SwitchStateA : &UIAnimationSet::SwitchStateB);
    }
}

} // namespace QuonMinigames
