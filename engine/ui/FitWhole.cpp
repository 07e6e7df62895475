#include "engine/ui/FitWhole.h"

#include "engine/app/Application.h"
#include "engine/ui/Canvas.h"
#include "engine/window/Screen.h"

namespace Engine {

void FitWhole(Canvas& canvas, Base::Vector2 minSize) {
    const Base::Vector2 screen = App().screen.Size();
    // On a wide screen the height is exact.
    const float match = screen.x * minSize.y >= screen.y * minSize.x ? 1 : 0;
    if (canvas.ReferenceSize() != minSize || canvas.Match() != match) canvas.SetReferenceSize(minSize, match);
}

} // namespace Engine
