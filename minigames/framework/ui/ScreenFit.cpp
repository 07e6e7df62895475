/*
 * Fits a panel and the picture behind it to the screen, and moves parts at the panel's edges
 * inwards by a share of the unsafe margin. Update() acts only when the screen size or safe area
 * has changed. It fits the panel first, because the insets are measured in the panel's resulting
 * units.
 */
#include "minigames/framework/ui/ScreenFit.h"

#include "engine/app/Application.h"
#include "engine/drawing/Sprite.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/FitWhole.h"
#include "engine/ui/RectTransform.h"
#include "engine/window/Screen.h"

#include <algorithm>

namespace QuonMinigames {

void ScreenFit::Created() {
    // Later scales start from this one, so they don't build up.
    if (back) backScale = back->Object().LocalScale();
}

/// Moves parts that are anchored to an edge of `parent` away from it. Does the same in parts that fill `parent`.
static void MoveFromEdges(const Engine::SceneObject& parent, Base::Vector2 fromLow, Base::Vector2 fromHigh) {
    const auto shift = [&](float edge, float Base::Vector2::*axis) {
        return edge == 0 ? fromLow.*axis : edge == 1 ? -fromHigh.*axis : 0;
    };
    for (auto& part : parent.Children()) {
        Engine::RectTransform* rect = part->Rectangle();
        if (!rect) continue;
        const Base::Vector2 edge = rect->AnchorMin();
        // A part stretched along only one axis is neither moved nor searched.
        if (edge == rect->AnchorMax())
            rect->SetAnchoredPosition(rect->AnchoredPosition() + Base::Vector2(shift(edge.x, &Base::Vector2::x),
                                                                               shift(edge.y, &Base::Vector2::y)));
        else if (edge == Base::Vector2() && rect->AnchorMax() == Base::Vector2(1, 1))
            MoveFromEdges(*part, fromLow, fromHigh);
    }
}

void ScreenFit::ApplySafeArea() {
    constexpr float insetFraction = 2 / 3.0f; // the template leaves some room
    // With a panel 1080 units high on a screen of 2160 pixels, 90 pixels become 30 units.
    const Base::Vector2 unitsPerPixel =
        Base::Vector2(ConformX, ConformY) * (panel->Object().Rectangle()->Height() / fittedSize.y * insetFraction);
    const Base::Vector2 low = fittedSafeArea.Min() * unitsPerPixel,
                        high = (fittedSize - fittedSafeArea.Max()) * unitsPerPixel;
    // Positions already contain the old insets, so only the difference is applied: going from 30
    // to 0 moves parts back by 30.
    MoveFromEdges(panel->Object(), low - fromLow, high - fromHigh);
    fromLow = low;
    fromHigh = high;
}

void ScreenFit::Update() {
    const Base::Vector2 screen = Engine::App().screen.Size();
    const Base::Rect safe = Engine::App().screen.SafeArea();
    if ((screen == fittedSize && safe == fittedSafeArea) || screen.y <= 0) return;
    fittedSize = screen;
    fittedSafeArea = safe;
    if (panel) {
        Engine::FitWhole(*panel, panel->ReferenceSize());
        ApplySafeArea();
    }
    if (!back || !back->sprite) return;
    const Base::Vector2 spriteSize = back->sprite->Size();
    // A screen ratio of 2.2 with a picture ratio of 2 gives 1.1; narrower screens keep 1.
    back->Object().SetLocalScale(backScale * std::max(screen.x / screen.y * spriteSize.y / spriteSize.x, 1.0f));
}

} // namespace QuonMinigames
