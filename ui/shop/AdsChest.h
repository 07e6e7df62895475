#pragma once

#include "app/shop/Shop.h"
#include "engine/time/OwnRoutine.h"

namespace Dodi {

class AdsChestView;
class UiManager;

/// Chest that fills with each rewarded ad that the player watches. After the ad, its progress is shown for a moment at
/// the edge of the screen.
class AdsChest {
public:
    AdsChest(UiManager& ui, Shop& shop, Currencies& currencies);

    /// Raised when the player has closed the window that explains the chest, unless the tasks window is open below it.
    /// The handler should open that window, where the player can watch more ads.
    Base::Signal<> OnTasksWanted;
    /// Returns whether the player is at home. Elsewhere, a full chest doesn't wait for a touch: it would be in the way.
    std::function<bool()> IsAtHome = [] { return true; };

    /// Opens the chest, if it is full. `from` is its place on the screen.
    void Open(std::optional<Base::Vector3> from = {});
    /// Opens the window that explains the chest.
    void Explain();

private:
    /// Shows the progress as soon as no tasks window is open. That window closes by itself after an ad.
    void ShowProgress(int countBefore, int count, int fullCount);

    UiManager& ui;
    Shop& shop;
    Currencies& currencies;
    Base::Connections events, clicks;
    Engine::OwnRoutine showing;
};

} // namespace Dodi
