#pragma once

#include "base/Math.h"

namespace Engine {

class Canvas;

/// Scales a canvas so that an area of at least `minSize`, in its own units, fits on a screen of any shape.
void FitWhole(Canvas& canvas, Base::Vector2 minSize);

} // namespace Engine
