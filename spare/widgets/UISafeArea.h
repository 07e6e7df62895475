#pragma once

#include "base/EnumNames.h"
#include "engine/ui/RectTransform.h"
#include "engine/window/Screen.h"

#include <vector>

namespace Engine {
ENUM_NAMES(Orientation, Portrait, Landscape);
}

namespace Minigames {

/// For panels that are laid out for one way to hold the device: they fill what notches and system bars leave free, and
/// heed no turn but to that. The game's own panels have `SafeArea`, which follows the screen.
class UISafeArea final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::RectTransform>;

    bool ConformX = true, ConformY = true; // else it reaches from edge to edge
    std::vector<Engine::Orientation> availableOrientations{Engine::Orientation::Landscape};

    /// In pixels of the screen.
    void ApplySafeArea(Base::Rect area);

    void Describe(Base::Fields& f) override { FIELDS(f, ConformX, ConformY, availableOrientations); }

protected:
    void Created() override;

private:
    /// Where nothing is in the way, its anchors stay as they are.
    void Refresh();
    Engine::Routine ChangeRotation();

    Engine::Orientation screenOrientation = Engine::Orientation::Portrait; // the last one that it has heeded
    Base::Rect freeArea;                                                   // as it was then
};

} // namespace Minigames
