/*
 * Turns the free area of the screen into anchors of a panel. Created applies it once and starts
 * ChangeRotation, which compares the screen with the last applied state at the end of each frame
 * and calls Refresh after a turn. Refresh replaces freeArea, with which the next frames compare.
 */
#include "spare/widgets/UISafeArea.h"

#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Routine.h"

#include <algorithm>

namespace Minigames {

void UISafeArea::Created() {
    screenOrientation = Engine::App().screen.GetOrientation();
    Refresh();
    StartRoutine(ChangeRotation());
}

void UISafeArea::Refresh() {
    freeArea = Engine::App().screen.SafeArea();
    if (freeArea.Size() != Engine::App().screen.Size()) ApplySafeArea(freeArea);
}

void UISafeArea::ApplySafeArea(Base::Rect area) {
    const Base::Vector2 screen = Engine::App().screen.Size();
    if (!ConformX) {
        area.x = 0;
        area.width = screen.x;
    }
    if (!ConformY) {
        area.y = 0;
        area.height = screen.y;
    }
    // Anchors are fractions of the screen: a free area from x = 120 to 2280 on a screen 2400 wide
    // gives 0.05 and 0.95.
    Object().Rectangle()->SetAnchors({area.x / screen.x, area.y / screen.y},
                                     {area.Max().x / screen.x, area.Max().y / screen.y});
}

Engine::Routine UISafeArea::ChangeRotation() {
    for (;;) {
        co_await Engine::EndOfFrame();
        const Engine::Orientation orientation = Engine::App().screen.GetOrientation();
        const Base::Rect area = Engine::App().screen.SafeArea();
        // The device was turned by 180 degrees: the orientation is the same, but the notch is on the other side.
        const bool hasNotchMoved = area.Size() == freeArea.Size() && area != freeArea;
        if (orientation == screenOrientation && !hasNotchMoved) continue;
        // An orientation that is not listed changes neither screenOrientation nor freeArea, so the
        // next frame compares with the same state again.
        if (!std::ranges::count(availableOrientations, orientation)) continue;
        screenOrientation = orientation;
        Refresh();
    }
}

} // namespace Minigames
