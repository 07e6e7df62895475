/*
 * Watches for the switching gestures in each frame, toggles the shared panel state and raises its
 * signals. Update() records clicks first, then evaluates the gestures, then serves the visible
 * panel.
 */
#include "sdk/log/CustomGUI.h"

#include "engine/app/Application.h"
#include "engine/input/Input.h"
#include "engine/time/Clock.h"
#include "engine/window/Screen.h"
#include "sdk/log/BuildInfo.h"

#include <algorithm>

namespace Modules::General {

using Engine::App;

void CustomGUI::Describe(Base::Fields& f) {
    FIELDS(f, shouldStopTouches, clicksCount, secondsForClicks, clicksRectMinRelativePosition,
           clicksRectMaxRelativePosition);
}

void CustomGUI::Created() {
    SingletonBehaviour::Created();
    if (!BuildInfo::IsDebugBuild) Destroy();
}

/// Records clicks of the mouse or the first finger in the area for quick clicks.
void CustomGUI::RecordClick() {
    const Engine::Input& input = App().input;
    const Base::Vector2 pointer = input.PointerPosition(), screen = App().screen.Size();
    const Base::Vector2 relativePosition(pointer.x / screen.x, pointer.y / screen.y);
    const Base::Vector2 &from = clicksRectMinRelativePosition, &to = clicksRectMaxRelativePosition;
    const bool isInside = relativePosition.x >= from.x && relativePosition.x <= to.x && relativePosition.y >= from.y &&
                          relativePosition.y <= to.y;
    if (!input.WentDown() || !isInside) return;
    clickTimes.push_back(App().clock.RealSinceStart());
    // Keeps the latest `clicksCount` times, the oldest in front.
    if (std::ssize(clickTimes) > clicksCount) clickTimes.erase(clickTimes.begin());
}

// With 5 clicks in 2 seconds, clicks at 10.0, 10.4, 10.8, 11.2 and 11.6 count, as 10.0 is not
// before 9.6. The test for empty protects front() when `clicksCount` is 0.
bool CustomGUI::IsMultipleClicksSwitchAvailable() const {
    return !clickTimes.empty() && std::ssize(clickTimes) == clicksCount &&
           clickTimes.front() >= App().clock.RealSinceStart() - secondsForClicks;
}

void CustomGUI::Update() {
    RecordClick();
    const Engine::Input& input = App().input;
    const bool isSwitching =
        input.FingersDown() == 4 || input.WentDown(Engine::Key::Mouse1) || IsMultipleClicksSwitchAvailable();
    State& state = TheState();
    if (!std::exchange(state.needShowDebugSwitch, isSwitching) && isSwitching) { // once for each gesture
        state.needShowDebugGui = !state.needShowDebugGui;
        // Otherwise the same clicks would keep the gesture going until the oldest is too old.
        clickTimes.clear();
        state.OnSwitched.Raise(state.needShowDebugGui);
    }
    if (!state.needShowDebugGui) return;
    // Must come after the gestures are read, or touches could not switch the panel off.
    if (shouldStopTouches) App().input.Forget();
    state.OnDebugGUI.Raise();
}

} // namespace Modules::General
