#pragma once

#include "ui/frames/BaseFrame.h"

namespace Dodi {

/// The screen stays as dark below what that layer shows next, until its own dark has come; else it grows bright slowly.
void LeaveDark(Engine::SceneObject& layer, Base::Color color);

/// What darkens the screen around a frame goes slowly with it, or stays until that of the next one has come: what lies
/// below must not flash in between.
class LingeringDark final : public Engine::Component, public IActiveChangeHandler {
public:
    void ActiveChangeHandle(bool isActive) override;
    float Alpha() const;
    /// In which frame of the game it came.
    std::int64_t ShownIn() const { return shownIn; }

private:
    bool isShown = false; // frames are put away also when they have just been made
    std::int64_t shownIn = 0;
};

} // namespace Dodi
