#include "online/network/ResettingFlow.h"

#include "engine/app/Application.h"
#include "engine/input/Input.h"
#include "engine/window/Screen.h"
#include "sdk/log/BuildInfo.h"

#include <algorithm>

namespace ZephOnline {

namespace {

/// Returns in which part of a side of the screen a position is: -1 = lower end, 0 = middle, 1 = upper end.
int PlaceOf(float position, float side, float otherSide) {
    const float band = side > otherSide ? 0.25f : 0.33f, share = position / side;
    return share < band ? -1 : share > 1 - band ? 1 : 0;
}

bool IsThere(Base::Vector2 point, int horizontal, int vertical) {
    const Base::Vector2 size = Engine::App().screen.Size();
    return PlaceOf(point.x, size.x, size.y) == horizontal && PlaceOf(point.y, size.y, size.x) == vertical;
}

bool IsTouched(int horizontal, int vertical) {
    return std::ranges::any_of(Engine::App().input.Touches(), [&](const Engine::Touch& touch) {
        return touch.phase < Engine::TouchPhase::Ended && IsThere(touch.position, horizontal, vertical);
    });
}

/// Replacement for gestures on a desktop, where the mouse can only be at one place. Debug builds only.
bool IsHeldByDeveloper(int horizontal, int vertical) {
    using Engine::Key;
    const auto& input = Engine::App().input;
    return Modules::General::BuildInfo::IsDebugBuild && input.Touches().empty() &&
           (input.IsHeld(Key::Mouse0) || input.IsHeld(Key::Mouse1) || input.IsHeld(Key::Mouse2)) &&
           IsThere(input.PointerPosition(), horizontal, vertical);
}

} // namespace

bool ResettingFlow::Check(ResetGesture gesture) {
    if (gesture == ResetGesture::LeftRightCenters)
        return (IsTouched(-1, 0) && IsTouched(1, 0)) || IsHeldByDeveloper(-1, 0);
    return (IsTouched(-1, -1) && IsTouched(-1, 1) && IsTouched(1, -1) && IsTouched(1, 1)) || IsHeldByDeveloper(-1, 1);
}

} // namespace ZephOnline
