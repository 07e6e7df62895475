#pragma once

#include "base/Lifetime.h"
#include "engine/time/OwnRoutine.h"
#include "ui/shop/BankRoulette.h"

namespace Dodi {

class BankScreen;
class Currencies;
class Shop;
class UiManager;

/// Roulette in the bank: a rewarded ad makes it spin, and the player gets the reward at which it stops.
class FilmRoulette {
public:
    /// `onSpinEnded` is called when the player has seen the prize of a spin. The roulette may be added again then.
    FilmRoulette(UiManager& ui, Shop& shop, Currencies& currencies, std::function<void()> onSpinEnded)
        : ui(ui), shop(shop), currencies(currencies), onSpinEnded(std::move(onSpinEnded)) {}

    /// Adds the roulette to the bank, if there are ads for it for this player.
    void AddTo(BankScreen& screen);
    /// Returns the roulette while it spins, or else null.
    const Engine::SceneObject* Spinning() const { return spinning.IsRunning() && view ? &view->Object() : nullptr; }
    /// Returns how many coins the present spin brings. The player has them already, but must not see them yet.
    int HiddenCoins() const;
    /// Called when the player leaves the tab. Ends a spin and shows its prize at once, which might otherwise appear in
    /// the middle of a level.
    void End();

private:
    void Spin(const Engine::Ref<BankRoulette>& roulette, const std::vector<BankRoulette::Prize>& prizes);
    Engine::Routine Play(BankRoulette& roulette, std::size_t winner);

    UiManager& ui;
    Shop& shop;
    Currencies& currencies;
    const std::function<void()> onSpinEnded;
    // Of the present spin.
    Engine::Ref<BankRoulette> view;
    std::vector<RewardInfo> won;
    Engine::OwnRoutine spinning;
    Base::Lifetime lifetime; // screens may outlive it
};

} // namespace Dodi
