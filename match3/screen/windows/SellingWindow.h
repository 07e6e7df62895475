#pragma once

#include "match3/screen/windows/UIWindowControlBase.h"
#include "match3/session/BrixMetaGame.h"
#include "widgets/Counter.h"

namespace Puzzle::Match3 {

/// Base class of windows that sell something for coins, and show how many the player has.
class SellingWindow : public UIWindowControlBase {
protected:
    void Update() override { coins->ShowCount(MetaGame().Money()); }

    /// Hides the window, which opens again after the bank.
    void GoToBank(int missingCoins) {
        Close();
        CallIfSet(onNotEnoughMoney, missingCoins);
    }

    Engine::Ref<Dodi::MetaScreenStatisticsContainer> coins;
    std::function<void(int)> onNotEnoughMoney; // opens the bank
};

} // namespace Puzzle::Match3
