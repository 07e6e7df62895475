#include "spare/widgets/UISafeArea.h"

#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Routine.h"

#include <algorithm>

namespace Minigames {

void UISafeArea::Created() {
    Refresh();
    screenOrientation = Engine::App().screen.GetOrientation();
    StartRoutine(ChangeRotation());
}

void UISafeArea::Refresh() {
    const Base::Rect area = Engine::App().screen.SafeArea();
    const Base::Vector2 screen = Engine::App().screen.Size();
    if (area.width != screen.x || area.height != screen.y) ApplySafeArea(area);
}

void UISafeArea::ApplySafeArea(Base::Rect area) {
    const Base::Vector2 screen = Engine::App().screen.Size();
    if (!ConformX) area.x = 0, area.width = screen.x;
    if (!ConformY) area.y = 0, area.height = screen.y;
    Object().Rectangle()->SetAnchors({area.x / screen.x, area.y / screen.y},
                                     {area.Max().x / screen.x, area.Max().y / screen.y});
}

Engine::Routine UISafeArea::ChangeRotation() {
    for (;;) {
        co_await Engine::EndOfFrame();
        const Engine::Orientation now = Engine::App().screen.GetOrientation();
        if (now == screenOrientation || !std::ranges::count(availableOrientations, now)) continue;
        screenOrientation = now;
        Refresh();
    }
}

} // namespace Minigames
