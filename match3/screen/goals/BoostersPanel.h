#pragma once

#include "match3/screen/windows/Match3GameUI.h"
#include "match3/session/Windows.h"

namespace Puzzle::Match3 {

/// A booster for the board, as a button of the panel.
class IInGameBoosterItemView {
public:
    virtual Engine::SceneObject& Root() const = 0;

protected:
    ~IInGameBoosterItemView() = default;
};

class IBoostersPanelControl : public virtual IUIWindowControl, public IUIElementHideable {};

} // namespace Puzzle::Match3
