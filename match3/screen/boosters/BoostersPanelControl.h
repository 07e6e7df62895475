#pragma once

#include "match3/screen/windows/GameUiContract.h"
#include "match3/session/Windows.h"
#include "puzzle/values/Time.h"

#include <optional>

namespace Puzzle {
class Board;
}

namespace Puzzle::Match3 {

/// A booster for the board, as a button of the panel.
class IInGameBoosterItemView {
public:
    virtual Engine::SceneObject& Root() const = 0;

protected:
    ~IInGameBoosterItemView() = default;
};

/// The boosters that the player can use during the level.
class IBoostersPanelControl : public virtual IUIWindowControl, public IUIElementHideable, public IUIElementTransparent {
public:
    static constexpr std::string_view Name = "BoostersPanel";

    using Choice = std::optional<InGameBoosterType>;

    /// For another level. `select` is told what the player wants to use now, or that it is nothing any more; `tryBuy`
    /// that he wants to have more.
    virtual void Setup(const Board& board, ViewContext& context, std::function<void(Choice)> select,
                       std::function<void(InGameBoosterType)> tryBuy) = 0;

    virtual void UpdateSelectedBooster(Choice booster) = 0;
    /// That one is free now.
    virtual void UpdateInfinitySelection(Choice booster) = 0;

    /// As if the player had tapped it.
    virtual void SelectBooster(InGameBoosterType booster) = 0;

    virtual void Disable() = 0;
    virtual void Enable() = 0;

    /// Null for a booster that has no button.
    virtual IInGameBoosterItemView* GetBoosterItemView(InGameBoosterType booster) = 0;

    virtual void DoUpdate(DeltaTime dTime) = 0;
};

} // namespace Puzzle::Match3
