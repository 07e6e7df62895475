/*
 * Keeps the sizes of the game and of the display in step; setters return early on an unchanged
 * value, so handlers hear only of real changes.
 */
#include "engine/window/Screen.h"

#include "engine/app/Log.h"

#include <cmath>

namespace Engine {

void Screen::SetSize(Base::Vector2 value) {
    if (value == size) return;
    size = value;
    safeArea = {0, 0, size.x, size.y};
    RaiseChanged();
}

void Screen::SetDotsPerInch(float value) {
    if (value == dotsPerInch) return;
    dotsPerInch = value;
    RaiseChanged();
}

void Screen::SetSafeArea(Base::Rect value) {
    if (value == safeArea) return;
    safeArea = value;
    RaiseChanged();
}

void Screen::SetDownScale(float value) {
    if (value == downScale) return;
    // Both are taken before downScale changes, since DisplaySize() depends on it. Going from 1 to
    // 2, 1125 x 2436 becomes 562 x 1218, 460 dots per inch become 230, and the safe area shrinks
    // with the sides.
    const Base::Vector2 before = size, display = DisplaySize();
    dotsPerInch *= downScale / value;
    downScale = value;
    size = ToGamePixels(display);
    safeArea = safeArea.ScaledBy({size.x / before.x, size.y / before.y});
    RaiseChanged();
}

Base::Vector2 Screen::ToGamePixels(Base::Vector2 displaySize) const {
    constexpr float tolerance = 0.01f; // of a pixel, against rounding errors
    return {std::floor(displaySize.x / downScale + tolerance), std::floor(displaySize.y / downScale + tolerance)};
}

void Screen::RaiseChanged() {
    Changed.RaiseGuarded([] { Log::Exception("a handler of a change of the screen"); });
}

} // namespace Engine
