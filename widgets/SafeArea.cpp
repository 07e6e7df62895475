/*
 * Maps the object's anchors from the whole screen into the safe area, on enabling and whenever the
 * screen changes.
 */
#include "widgets/SafeArea.h"

#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/window/Screen.h"

namespace Dodi {

using Base::Vector2;

void SafeArea::Enabled() {
    changes = Engine::App().screen.Changed.Subscribe([this] { Refresh(); });
    Refresh();
}

void SafeArea::Refresh() { ApplySafeArea(Engine::App().screen.SafeArea()); }

void SafeArea::ApplySafeArea(Base::Rect area) {
    Engine::RectTransform& rect = *Object().Rectangle();
    // Kept from the first call, since later calls would otherwise shrink anchors that are already
    // adjusted.
    if (!designedAnchors) designedAnchors = Anchors{rect.AnchorMin(), rect.AnchorMax()};
    const Vector2 screenSize = Engine::App().screen.Size();
    if (!ConformX) {
        area.x = 0;
        area.width = screenSize.x;
    }
    if (!ConformY) {
        area.y = 0;
        area.height = screenSize.y;
    }
    const Vector2 low{area.x / screenSize.x, conformYBottom ? area.y / screenSize.y : 0};
    const Vector2 high{area.Max().x / screenSize.x, area.Max().y / screenSize.y};
    // On a screen 2000 high with a safe area from 100 to 1900, designed anchors 0 and 1 become
    // 0.05 and 0.95.
    rect.SetAnchors(low + designedAnchors->low * (high - low), low + designedAnchors->high * (high - low));
    SafeAreaApplied.Raise();
}

} // namespace Dodi
