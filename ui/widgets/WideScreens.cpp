/*
 * Adapts objects to wide screens, at creation and after each change of the screen. One component
 * computes its layout from a stored original each time, so it can refresh any number of times. The
 * other trades stored values with those of the rectangle, so it must do this only when the kind of
 * screen changes.
 */
#include "ui/widgets/WideScreens.h"

#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/window/Screen.h"

#include <utility>

namespace Dodi {

static bool IsScreenWide() {
    const Base::Vector2 screen = Engine::App().screen.Size();
    // 1536 x 2048 is wide (1536 >= 1433.6), 1080 x 1920 isn't (1080 < 1344).
    return screen.x >= screen.y * 0.7f; // as those of tablets
}

void WideScreenZoom::Created() {
    connections += Engine::App().screen.Changed.Subscribe([this] { Refresh(); });
    Refresh();
}

void WideScreenZoom::Refresh() {
    Engine::RectTransform& rectangle = *Object().Rectangle();
    // A copy takes this from its original in CopiedFrom(), since its own rectangle may be zoomed
    // already.
    if (!designed) designed = {rectangle.AnchorMin(), rectangle.AnchorMax(), rectangle.ExtraSize()};
    const float scale = IsScreenWide() ? zoom : 1;
    const auto& [anchorMin, anchorMax, extraSize] = *designed;
    // The object grows about this point.
    const Base::Vector2 pivotAnchor = anchorMin + (anchorMax - anchorMin) * rectangle.Pivot();
    rectangle.SetAnchors(pivotAnchor + (anchorMin - pivotAnchor) / scale,
                         pivotAnchor + (anchorMax - pivotAnchor) / scale);
    rectangle.SetExtraSize(extraSize / scale);
    Object().SetLocalScale(Base::Vector3::One * scale);
}

void WideScreenPlace::Created() {
    connections += Engine::App().screen.Changed.Subscribe([this] { Refresh(); });
    Refresh();
}

/// Exchanges the values of the rectangle and the stored ones, in both directions.
void WideScreenPlace::Refresh() {
    // A second exchange on the same kind of screen would bring back the other layout.
    if (isWide == IsScreenWide()) return;
    isWide = !isWide;
    Engine::RectTransform& rect = *Object().Rectangle();
    // Returns the value to apply and keeps the current one for the way back. An empty field stays
    // empty, and the rectangle keeps its value.
    const auto swapValue = [](auto& stored, auto current) {
        return stored ? std::exchange(*stored, current) : current;
    };
    const Base::Vector2 newMin = swapValue(anchorMin, rect.AnchorMin()),
                        newMax = swapValue(anchorMax, rect.AnchorMax());
    rect.SetAnchors(newMin, newMax);
    rect.SetExtraSize(swapValue(size, rect.ExtraSize()));
    rect.SetAnchoredPosition(swapValue(position, rect.AnchoredPosition()));
    // The scale is a single number, read from x and applied to all axes.
    Object().SetLocalScale(Base::Vector3::One * swapValue(scale, Object().LocalScale().x));
}

} // namespace Dodi
