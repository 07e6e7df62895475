#pragma once

#include "base/SharedSignal.h"
#include "sdk/singletons/SingletonBehaviour.h"

#include <vector>

namespace Modules::General {

/// What developers see over the game: four fingers, the right mouse button or a few quick clicks in one place show it,
/// and hide it again. Only development builds have it.
class CustomGUI final : public SingletonBehaviour<CustomGUI> {
public:
    /// In every frame in which it is shown.
    static Base::SharedSignal<>& OnDebugGUI() { return TheState().OnDebugGUI; }
    static Base::Signal<bool /*isShown*/>& OnSwitched() { return TheState().OnSwitched; }
    static bool NeedShowDebugGui() { return TheState().needShowDebugGui; }

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    void Update() override;

private:
    /// It stays when the scene with the component ends.
    struct State {
        Base::SharedSignal<> OnDebugGUI;
        Base::Signal<bool> OnSwitched;
        bool needShowDebugGui = false, needShowDebugSwitch = false; // the second one while the gesture goes on
    };
    static State& TheState() { return Engine::App().The<State>(); }
    void RecordClick();
    bool IsMultipleClicksSwitchAvailable() const;

    bool shouldStopTouches = false; // the game gets none while it is shown
    int clicksCount = 5;            // in so many seconds
    float secondsForClicks = 2;
    // The corners of where they count, in shares of the screen: its upper edge, where no game has a button.
    Base::Vector2 clicksRectMinRelativePosition{0.14f, 0.975f}, clicksRectMaxRelativePosition{0.86f, 1};
    std::vector<double> clickTimes;
};

} // namespace Modules::General
