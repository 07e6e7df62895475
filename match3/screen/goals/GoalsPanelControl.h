#pragma once

#include "match3/screen/windows/GameUiContract.h"
#include "match3/session/Windows.h"

namespace Puzzle::Match3 {

/// Panel with the goals of the level and the moves that are left.
class IGoalsPanel : public virtual IUIWindowControl, public IUIElementHideable, public IUIElementTransparent {
public:
    static constexpr std::string_view Name = "GoalsPanel", NameInBanks = "BankRobberyGoalsPanel";
    /// Parts that tutorials point at: the goals alone, and the number of moves.
    virtual Engine::SceneObject& GetTargetLayout() const = 0;
    virtual Engine::SceneObject& GetMovesCounterTransform() const = 0;
};

} // namespace Puzzle::Match3
