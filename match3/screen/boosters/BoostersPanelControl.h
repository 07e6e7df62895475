#pragma once

#include "match3/screen/windows/GameUiContract.h"
#include "match3/session/Windows.h"
#include "puzzle/values/Time.h"

#include <optional>

namespace Puzzle {
class Board;
}

namespace Puzzle::Match3 {

/// Button of a booster in the panel below the board.
class IInGameBoosterItemView {
public:
    virtual Engine::SceneObject& Root() const = 0;

protected:
    ~IInGameBoosterItemView() = default;
};

/// Panel with the boosters that the player can use during a level.
class IBoostersPanelControl : public virtual IUIWindowControl, public IUIElementHideable, public IUIElementTransparent {
public:
    static constexpr std::string_view Name = "BoostersPanel";

    using Choice = std::optional<InGameBoosterType>;

    /// Sets the panel up for another level. `select` is called with the booster that the player wants to use, or with
    /// none if they have changed their mind; `tryBuy` with one that they want to buy.
    virtual void Setup(const Board& board, ViewContext& context, std::function<void(Choice)> select,
                       std::function<void(InGameBoosterType)> tryBuy) = 0;

    virtual void UpdateSelectedBooster(Choice booster) = 0;
    /// Shows that a booster is free now; none = no booster.
    virtual void UpdateInfinitySelection(Choice booster) = 0;

    /// Selects a booster as if the player had tapped it. Does nothing while the board moves or the input is locked.
    virtual void SelectBooster(InGameBoosterType booster) = 0;

    /// Hide and show the panel. Enable() keeps it hidden if the host wants no boosters.
    virtual void Disable() = 0;
    virtual void Enable() = 0;

    /// Returns null if the booster has no button.
    virtual IInGameBoosterItemView* GetBoosterItemView(InGameBoosterType booster) = 0;

    virtual void DoUpdate(DeltaTime dTime) = 0;
};

} // namespace Puzzle::Match3
