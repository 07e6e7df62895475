#pragma once

#include "app/economy/BoostersManager.h"

#include <utility>

namespace Dodi {

/// Booster that is chosen for use during a level. The game does not use this: its boosters panel keeps the choice.
class InGameBoosterChoice {
public:
    Base::Signal<InGameBoosterType> InGameBoosterStateChanged; // another booster was chosen
    bool CanBeSelected = true;                                 // false: the choice stays as it is

    InGameBoosterType SelectedInGameBoosterType() const { return selected; }
    void Select(InGameBoosterType type) {
        if (CanBeSelected && std::exchange(selected, type) != type) InGameBoosterStateChanged.Raise(type);
    }
    /// Always returns false: outside of levels, these boosters are not available.
    bool TrySelectInGameBooster(InGameBoosterType) const { return false; }

private:
    InGameBoosterType selected = InGameBoosterType::Single;
};

} // namespace Dodi
