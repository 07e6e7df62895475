#include "engine/time/Pictures.h"

#include "engine/app/Application.h"
#include "engine/time/Clock.h"

#include <cmath>

namespace Engine {

bool IsPictureDue(float picturesPerSecond) {
    const Clock& clock = App().clock;
    constexpr double hair = 0.001; // where frames and pictures fall together, rounding must not make two of one
    const double now = clock.UnscaledNow() * picturesPerSecond + hair;
    const double passed = clock.UnscaledDelta() * picturesPerSecond;
    return picturesPerSecond <= 0 || std::floor(now) != std::floor(now - passed);
}

} // namespace Engine
