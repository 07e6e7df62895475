/*
 * Turns pointer events and settings into one of four states and shows it by a graphic and a
 * caption. Setters and event handlers store their value first and then call RefreshLook(), which
 * asks GetState() and applies the Look that belongs to the answer.
 */
#include "engine/ui/Control.h"

#include "engine/drawing/Material.h"
#include "engine/drawing/Sprite.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"

namespace Engine {

void Control::Look::Describe(Base::Fields& f) { FIELDS(f, color, sprite, captionMaterial); }

void Control::SetInteractable(bool value) {
    isInteractable = value;
    RefreshLook();
}

void Control::SetLooksDisabled(bool value) {
    looksDisabled = value;
    RefreshLook();
}

bool Control::CanBeUsed() const { return isInteractable && IsLive() && CanvasGroup::IsInteractable(Object()); }

Control::State Control::GetState() const {
    // The order decides when several flags are set: disabled wins over pressed, and pressed over
    // hovered.
    if (!isInteractable || !CanvasGroup::IsInteractable(Object())) return State::Disabled;
    return isPressed ? State::Pressed : isHovered ? State::Hovered : State::Normal;
}

Graphic* Control::Target() const { return target ? target.Get() : Object().Get<Graphic>(); }

void Control::SetTarget(Graphic* value) {
    target = value;
    RefreshLook();
}

void Control::SetLook(State state, Look look) {
    looks[static_cast<int>(state)] = std::move(look);
    RefreshLook();
}

void Control::RefreshLook() {
    // looksDisabled changes only the choice of the look here; GetState() and CanBeUsed() do not
    // consider it.
    const Look& look = LookIn(looksDisabled ? State::Disabled : GetState());
    if (caption) caption->stateMaterial = look.captionMaterial;
    Graphic* graphic = Target();
    if (!graphic) return;
    graphic->stateColor = look.color;
    if (auto* image = dynamic_cast<Image*>(graphic)) image->SetStateSprite(look.sprite);
}

void Control::OnPointerEnter(PointerEvent&) {
    isHovered = true;
    RefreshLook();
}

void Control::OnPointerExit(PointerEvent&) {
    isHovered = false;
    RefreshLook();
}

void Control::OnPointerDown(PointerEvent&) {
    isPressed = true;
    RefreshLook();
}

void Control::OnPointerUp(PointerEvent&) {
    isPressed = false;
    RefreshLook();
}

// The flags must not outlast the use of the control, or it would still look pressed or hovered
// when it is enabled again. Control::Enabled() then refreshes the look.
void Control::Disabled() { isPressed = isHovered = false; }

void Control::Describe(Base::Fields& f) {
    FIELDS(f, isInteractable);
    f("target", target, {.child = "."})("caption", caption, {.child = "."});
    f("normal", looks[0])("hovered", looks[1])("pressed", looks[2])("disabled", looks[3]);
}

} // namespace Engine
