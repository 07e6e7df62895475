#include "online/network/ResettingFlow.h"

#include "engine/app/Application.h"
#include "engine/input/Input.h"
#include "engine/window/Screen.h"

#include <algorithm>

namespace ZephOnline {

namespace {

/// -1 at the lower end of a side of the screen, 1 at the upper one and 0 between.
int PlaceOf(float position, float side, float otherSide) {
    const float band = side > otherSide ? 0.25f : 0.33f, share = position / side;
    return share < band ? -1 : share > 1 - band ? 1 : 0;
}

bool IsTouched(int horizontal, int vertical) {
    const Base::Vector2 size = Engine::App().screen.Size();
    return std::ranges::any_of(Engine::App().input.Touches(), [&](const Engine::Touch& touch) {
        return touch.phase < Engine::TouchPhase::Ended && PlaceOf(touch.position.x, size.x, size.y) == horizontal &&
               PlaceOf(touch.position.y, size.y, size.x) == vertical;
    });
}

} // namespace

bool ResettingFlow::Check(ResetGesture gesture) {
    if (gesture == ResetGesture::LeftRightCenters) return IsTouched(-1, 0) && IsTouched(1, 0);
    return IsTouched(-1, -1) && IsTouched(-1, 1) && IsTouched(1, -1) && IsTouched(1, 1);
}

} // namespace ZephOnline
