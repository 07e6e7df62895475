#include "engine/time/Pictures.h"

#include "engine/app/Application.h"
#include "engine/time/Clock.h"

#include <cmath>

namespace Engine {

bool IsPictureDue(float picturesPerSecond) {
    const Clock& clock = App().clock;
    const double now = clock.UnscaledNow() * picturesPerSecond, passed = clock.UnscaledDelta() * picturesPerSecond;
    return picturesPerSecond <= 0 || std::floor(now) != std::floor(now - passed);
}

} // namespace Engine
