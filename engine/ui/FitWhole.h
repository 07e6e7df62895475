#pragma once

#include "base/Math.h"

namespace Engine {

class Canvas;

/// Scales a canvas so that the screen, whatever its shape, shows at least so much of it.
void FitWhole(Canvas& canvas, Base::Vector2 leastRoom);

} // namespace Engine
