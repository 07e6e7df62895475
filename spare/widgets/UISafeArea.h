#pragma once

#include "base/EnumNames.h"
#include "engine/ui/RectTransform.h"
#include "engine/window/Screen.h"

#include <vector>

namespace Engine {
ENUM_NAMES(Orientation, Portrait, Landscape);
}

namespace Minigames {

/// Keeps a panel in the area that notches and system bars leave free. Only turns of the device to the listed
/// orientations count. The game's panels have `SafeArea` instead, which follows the screen.
class UISafeArea final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::RectTransform>;

    bool ConformX = true, ConformY = true; // false = from edge to edge
    std::vector<Engine::Orientation> availableOrientations{Engine::Orientation::Landscape};

    /// `area` is in pixels of the screen.
    void ApplySafeArea(Base::Rect area);

    void Describe(Base::Fields& f) override { FIELDS(f, ConformX, ConformY, availableOrientations); }

protected:
    void Created() override;

private:
    /// Applies the free area. If that is the whole screen, the anchors do not change.
    void Refresh();
    /// Runs as long as the component. Applies the free area again each time the device was turned.
    Engine::Routine ChangeRotation();

    Engine::Orientation screenOrientation = Engine::Orientation::Portrait; // last orientation that was applied
    Base::Rect freeArea;                                                   // free area at that time
};

} // namespace Minigames
