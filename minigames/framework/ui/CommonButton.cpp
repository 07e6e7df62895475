/*
 * Plays the press and release animations of a button and sets the picture of its badge.
 * `isPressed` pairs the two: OnPointerDown() sets it, and UnpressForced(), which a lifted finger
 * calls too, clears it, so a second release has no effect.
 */
#include "minigames/framework/ui/CommonButton.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/Control.h"
#include "minigames/framework/ui/HidingPart.h"

#include <algorithm>

namespace QuonMinigames {

void BadgeIcon::Set(TypeOfWidget widgetType, std::shared_ptr<Engine::Sprite> sprite) {
    Object().SetActive(widgetType != TypeOfWidget::Off);
    if (widgetType == TypeOfWidget::Off) return;
    if (widgetType != TypeOfWidget::Custom) {
        // A type without an entry in `variants` gets a null picture, though the object stays
        // active.
        const auto variant = std::ranges::find(variants, widgetType, &Icons::widgetType);
        sprite = variant == variants.end() ? nullptr : variant->sprite;
    }
    Object().Get<Engine::Image>()->SetSprite(std::move(sprite));
}

void CommonButton::Describe(Base::Fields& f) {
    UIAnimator::Describe(f);
    FIELDS(f, badge);
}

// Starts released even if the button was disabled while pressed; OnRelease is not raised for that
// press.
void CommonButton::Enabled() {
    isPressed = false;
    SetImmediately(&UIAnimationSet::Unpress);
}

void CommonButton::SetBadge(BadgeIcon::TypeOfWidget widgetType) {
    if (badge) badge->Set(widgetType);
}

void CommonButton::SetBadge(std::shared_ptr<Engine::Sprite> sprite) {
    if (badge) badge->Set(BadgeIcon::TypeOfWidget::Custom, std::move(sprite));
}

void CommonButton::OnPointerDown(Engine::PointerEvent&) {
    const auto* control = Object().Get<Engine::Control>();
    const auto* part = Object().GetAbove<HidingPart>();
    // Control and part are optional: a missing one doesn't block the press.
    if (isPressed || (control && !control->CanBeUsed()) || (part && !part->IsShown())) return;
    isPressed = true;
    Play(&UIAnimationSet::Press);
    OnPress.Raise();
}

void CommonButton::UnpressForced() {
    if (!std::exchange(isPressed, false)) return;
    Play(&UIAnimationSet::Unpress);
    OnRelease.Raise();
}

} // namespace QuonMinigames
