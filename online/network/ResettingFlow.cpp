#include "online/network/ResettingFlow.h"

#include "engine/app/Application.h"
#include "engine/input/Input.h"
#include "engine/window/Screen.h"
#include "sdk/log/BuildInfo.h"

#include <algorithm>

namespace ZephOnline {

namespace {

/// Returns in which part of the screen's width (or height) a position is: -1 = left (lower) edge, 0 = middle, 1 = right
/// (upper) edge. `length` is that dimension of the screen, `otherLength` the other one.
int ZoneOf(float position, float length, float otherLength) {
    const float band = length > otherLength ? 0.25f : 0.33f, fraction = position / length;
    return fraction < band ? -1 : fraction > 1 - band ? 1 : 0;
}

bool IsInZone(Base::Vector2 point, int horizontal, int vertical) {
    const Base::Vector2 size = Engine::App().screen.Size();
    return ZoneOf(point.x, size.x, size.y) == horizontal && ZoneOf(point.y, size.y, size.x) == vertical;
}

bool IsTouched(int horizontal, int vertical) {
    return std::ranges::any_of(Engine::App().input.Touches(), [&](const Engine::Touch& touch) {
        return touch.phase < Engine::TouchPhase::Ended && IsInZone(touch.position, horizontal, vertical);
    });
}

/// Replacement for gestures on a desktop, where the mouse can only be at one place. Debug builds only.
bool IsHeldByDeveloper(int horizontal, int vertical) {
    using Engine::Key;
    const auto& input = Engine::App().input;
    return Modules::General::BuildInfo::IsDebugBuild && input.Touches().empty() &&
           (input.IsHeld(Key::Mouse0) || input.IsHeld(Key::Mouse1) || input.IsHeld(Key::Mouse2)) &&
           IsInZone(input.PointerPosition(), horizontal, vertical);
}

} // namespace

bool ResettingFlow::Check(ResetGesture gesture) {
    if (gesture == ResetGesture::LeftRightCenters)
        return (IsTouched(-1, 0) && IsTouched(1, 0)) || IsHeldByDeveloper(-1, 0);
    return (IsTouched(-1, -1) && IsTouched(-1, 1) && IsTouched(1, -1) && IsTouched(1, 1)) || IsHeldByDeveloper(-1, 1);
}

} // namespace ZephOnline
