#pragma once

#include "engine/scene/SceneObject.h"

namespace MergeGame {

/// Keeps the window around the merge board clear of notches, and makes it smaller on screens that are wide for their
/// height, to leave room for the board. Member of MainWindow, whose template contains its fields.
class MergeMainWindowSafeArea {
public:
    /// Adjusts the window, and returns its new width.
    float Apply(Engine::SceneObject& window);

    /// True if a notch or system bar is larger than the margin on its side, and replaces it.
    bool UseSafeAreaUp = false, UseSafeAreaDown = false;

    void Describe(Base::Fields& f);

private:
    /// Position and size of the content on a screen without notches: offset from the middle, and difference to the full
    /// size.
    Base::Vector2 zeroSafeAreaAnchoredPosition{0, 15}, zeroSafeAreaSizeDelta{0, -90};
    bool ConformYBottom = true; // false: with a notch, the content also covers the system bar
};

} // namespace MergeGame
