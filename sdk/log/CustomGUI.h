#pragma once

#include "base/SharedSignal.h"
#include "sdk/singletons/SingletonBehaviour.h"

#include <vector>

namespace Modules::General {

/// Switches the developers' panel on and off: by four fingers, the right mouse button, or quick clicks at the upper
/// edge of the screen. Exists only in debug builds.
class CustomGUI final : public SingletonBehaviour<CustomGUI> {
public:
    /// Raised in each frame while the panel is visible.
    static Base::SharedSignal<>& OnDebugGUI() { return TheState().OnDebugGUI; }
    static Base::Signal<bool /*isShown*/>& OnSwitched() { return TheState().OnSwitched; }
    static bool NeedShowDebugGui() { return TheState().needShowDebugGui; }

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    void Update() override;

private:
    /// Not part of the component, so that it survives changes of the scene.
    struct State {
        Base::SharedSignal<> OnDebugGUI;
        Base::Signal<bool> OnSwitched;
        bool needShowDebugGui = false;    // the panel is visible
        bool needShowDebugSwitch = false; // the gesture that switches the panel is still going on
    };
    static State& TheState() { return Engine::App().The<State>(); }
    void RecordClick();
    bool IsMultipleClicksSwitchAvailable() const;

    bool shouldStopTouches = false; // while the panel is visible, the game gets no touches
    int clicksCount = 5;            // number of quick clicks within secondsForClicks
    float secondsForClicks = 2;
    // Corners of the area for quick clicks, as fractions of the screen's size: the upper edge, where no game has a
    // button.
    Base::Vector2 clicksRectMinRelativePosition{0.14f, 0.975f}, clicksRectMaxRelativePosition{0.86f, 1};
    std::vector<double> clickTimes;
};

} // namespace Modules::General
