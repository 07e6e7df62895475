/*
 * Passes a group's changes on to the controls below it, and supplies the shape and the touch test
 * of a mask. A control asks IsInteractable() while it refreshes its look, so a group stores its
 * new value first and calls RefreshControls() afterwards. Alpha is only stored.
 */
#include "engine/ui/CanvasGroup.h"

#include "base/Numbers.h"
#include "engine/app/Application.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/Shape.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Control.h"
#include "engine/ui/Graphic.h"

namespace Engine {

void CanvasGroup::SetAlpha(float value) { alpha = Base::Clamp01(value); }

void CanvasGroup::SetInteractable(bool value) {
    if (value == isInteractable) return;
    isInteractable = value;
    RefreshControls();
}

void CanvasGroup::RefreshControls() {
    for (Control* control : Object().GetAllBelow<Control>()) control->RefreshLook();
}

bool CanvasGroup::IsInteractable(const SceneObject& object) {
    // One enabled group that says no is enough: a group further down cannot allow again what one
    // above it forbids.
    for (const SceneObject* above = &object; above; above = above->Parent())
        if (const auto* group = above->Get<CanvasGroup>(); group && group->IsEnabled() && !group->isInteractable)
            return false;
    return true;
}

void CanvasGroup::Describe(Base::Fields& f) { FIELDS(f, alpha, isInteractable, takesTouches); }

void Mask::DrawShape(Painter& painter) const {
    auto* graphic = Object().Get<Graphic>();
    if (graphic && graphic->IsEnabled()) return graphic->Draw(painter, Base::Color::White);
    Shape shape;
    shape.AddRect(Object().Rectangle()->OwnRect(), {0, 0, 1, 1}, Base::Color::White);
    shape.Place(Object().WorldMatrix());
    painter.Draw(shape.vertices, shape.triangles, nullptr, *App().drawing.StandardMaterial());
}

bool Mask::LetsThrough(Base::Vector2 screenPoint) const {
    // For a point inside the rectangle, true != false lets the touch through; with isInverted,
    // true != true stops it.
    return Object().Rectangle()->IsAt(screenPoint) != isInverted;
}

void Mask::Describe(Base::Fields& f) { FIELDS(f, isInverted, showsGraphic); }

} // namespace Engine
