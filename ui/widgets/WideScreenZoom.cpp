/*
 * Scales an object up on wide screens and divides its rectangle by the same factor, so that it
 * covers the same area with larger content.
 */
#include "ui/widgets/WideScreenZoom.h"

#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/window/Screen.h"

namespace Dodi {

void WideScreenZoom::Enabled() {
    changes = Engine::App().screen.Changed.Subscribe([this] { Refresh(); });
    Refresh();
}

void WideScreenZoom::Refresh() {
    Engine::RectTransform& rectangle = *Object().Rectangle();
    // Kept from the first call, because later ones would read a rectangle that is already zoomed,
    // and the zoom would add up.
    if (!designed) designed = {rectangle.AnchorMin(), rectangle.AnchorMax(), rectangle.ExtraSize()};
    const Base::Vector2 screen = Engine::App().screen.Size();
    const float now = screen.x >= screen.y * leastRatio ? zoom : 1;
    const auto& [low, high, extra] = *designed;
    const Base::Vector2 middle = low + (high - low) * rectangle.Pivot(); // it grows about this point
    // With anchors 0 and 1, pivot 0.5 and zoom 1.28, they become about 0.109 and 0.891; the scale
    // brings them back to the full width.
    rectangle.SetAnchors(middle + (low - middle) / now, middle + (high - middle) / now);
    rectangle.SetExtraSize(extra / now);
    Object().SetLocalScale(Base::Vector3::One * now);
}

} // namespace Dodi
