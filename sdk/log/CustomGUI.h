#pragma once

#include "sdk/singletons/SingletonBehaviour.h"

#include <vector>

namespace Modules::General {

/// What developers see over the game: four fingers, the right mouse button or a few quick clicks in one place show it,
/// and hide it again. Only development builds have it.
class CustomGUI final : public SingletonBehaviour<CustomGUI> {
public:
    /// In every frame in which it is shown.
    Base::Signal<> OnDebugGUI;
    Base::Signal<bool /*isShown*/> OnSwitched;
    bool NeedShowDebugGui() const { return needShowDebugGui; }

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    void Update() override;

private:
    void RecordClick();
    bool IsMultipleClicksSwitchAvailable() const;

    bool shouldStopTouches = false; // the game gets none while it is shown
    int clicksCount = 5;            // in so many seconds
    float secondsForClicks = 2;
    // The corners of where they count, in shares of the screen: its upper edge, where no game has a button.
    Base::Vector2 clicksRectMinRelativePosition{0.14f, 0.975f}, clicksRectMaxRelativePosition{0.86f, 1};
    std::vector<double> clickTimes;
    bool needShowDebugGui = false, needShowDebugSwitch = false; // the second one while the gesture goes on
};

} // namespace Modules::General
