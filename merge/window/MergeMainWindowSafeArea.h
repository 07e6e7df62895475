#pragma once

#include "engine/scene/SceneObject.h"

namespace MergeGame {

/// Keeps the window around the merge board clear of notches, and leaves the board its place on screens that are broad
/// for their height. Its fields stand among those of the window.
class MergeMainWindowSafeArea {
public:
    /// Answers how broad the window is now.
    float Apply(Engine::SceneObject& window);

    /// A notch, or a bar of the system, takes the place of the margin on its side.
    bool UseSafeAreaUp = false, UseSafeAreaDown = false;

    void Describe(Base::Fields& f);

private:
    /// Where the content stands on a screen without notches: so far from the middle, and so much smaller.
    Base::Vector2 zeroSafeAreaAnchoredPosition{0, 15}, zeroSafeAreaSizeDelta{0, -90};
    bool ConformYBottom = true; // else it reaches down over the bar of the system where there is a notch, too
};

} // namespace MergeGame
