#include "engine/window/Screen.h"

#include "engine/app/Log.h"

namespace Engine {

void Screen::SetSize(Base::Vector2 value) {
    if (value == size) return;
    size = value;
    safeArea = {0, 0, size.x, size.y};
    Tell();
}

void Screen::SetDotsPerInch(float value) {
    if (value == dotsPerInch) return;
    dotsPerInch = value;
    Tell();
}

void Screen::SetSafeArea(Base::Rect value) {
    if (value == safeArea) return;
    safeArea = value;
    Tell();
}

void Screen::Tell() {
    Changed.RaiseGuarded([] { Log::Exception("a handler of a change of the screen"); });
}

} // namespace Engine
