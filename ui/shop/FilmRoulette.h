#pragma once

#include "base/Lifetime.h"
#include "engine/time/OwnRoutine.h"
#include "ui/shop/BankRoulette.h"

namespace Dodi {

class BankScreen;
class Currencies;
class Shop;
class UiManager;

/// The roulette in the bank: a film makes it spin, and the player gets what it stops at.
class FilmRoulette {
public:
    /// `ended` is told when it has done its work, and may be made anew.
    FilmRoulette(UiManager& ui, Shop& shop, Currencies& currencies, std::function<void()> ended)
        : ui(ui), shop(shop), currencies(currencies), ended(std::move(ended)) {}

    /// Where films are shown.
    void AddTo(BankScreen& screen);
    bool IsSpinning() const { return spinning.IsRunning(); }
    /// The player leaves while it turns: he sees at once what he has won, and not in the middle of a level.
    void End();

private:
    void Spin(const Engine::Ref<BankRoulette>& roulette, const std::vector<BankRoulette::Prize>& prizes);
    Engine::Routine Play(BankRoulette& roulette, std::size_t winner);

    UiManager& ui;
    Shop& shop;
    Currencies& currencies;
    const std::function<void()> ended;
    std::vector<RewardInfo> won; // what it will stop at
    Engine::OwnRoutine spinning;
    Base::Lifetime lifetime; // screens may outlive it
};

} // namespace Dodi
