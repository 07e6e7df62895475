#include "engine/ui/FitWhole.h"

#include "engine/app/Application.h"
#include "engine/ui/Canvas.h"
#include "engine/window/Screen.h"

namespace Engine {

void FitWhole(Canvas& canvas, Base::Vector2 leastRoom) {
    const Base::Vector2 screen = App().screen.Size();
    // On a wide screen the height is exact.
    const float match = screen.x * leastRoom.y >= screen.y * leastRoom.x ? 1 : 0;
    if (canvas.ReferenceSize() != leastRoom || canvas.Match() != match) canvas.SetReferenceSize(leastRoom, match);
}

} // namespace Engine
