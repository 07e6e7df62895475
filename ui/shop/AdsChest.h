#pragma once

#include "app/shop/Shop.h"

namespace Dodi {

class AdsChestView;
class UiManager;

/// Films fill it. The player sees that for a moment at the edge of the screen.
class AdsChest {
public:
    AdsChest(UiManager& ui, Shop& shop, Currencies& currencies);

    /// The player has read how films fill it.
    Base::Signal<> OnTasksWanted;

    /// When it is full, and the player asks for it. From where it stands on the screen.
    void Open(std::optional<Base::Vector3> from = {});
    void Explain();

private:
    void Fill(int before, int now, int full);

    UiManager& ui;
    Shop& shop;
    Currencies& currencies;
    Base::Connections events, clicks;
};

} // namespace Dodi
