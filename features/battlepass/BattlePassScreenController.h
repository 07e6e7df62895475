#pragma once

#include "base/Lifetime.h"
#include "features/battlepass/BattlePassScreen.h"

namespace Dodi {

class MainManager;

/// Opens the screen of a pass, be it that of the month or that of a merge event, and pays what the player takes there.
class BattlePassScreenController final {
public:
    struct Owner {
        const char* screen;                          // each kind of them has its own
        std::function<BattlePassController*()> pass; // null when there is none, or it has gone meanwhile
        std::function<BattlePassScreen::Look()> look;
        std::function<Engine::RoutineHandle()> sell; // the golden half
        std::function<void()> save;
        std::function<void()> opened = [] {};
        std::function<void(bool hasTaken)> closed; // whether the player has taken anything there
    };
    BattlePassScreenController(MainManager& game, Owner owner) : game(game), owner(std::move(owner)) {}

    /// Makes the screen while the player does something else, so that it is there at once.
    void PrewarmScreenAsync() const;
    /// Who has just bought the golden pass sees its locks break.
    void ShowScreen(bool isJustBought = false);
    /// The pass has gone, and so does its screen.
    void Drop() const;

private:
    void Fill(const BattlePassController& pass, BattlePassScreen& screen) const;
    void Claim(int level, BattlePassController::Track track, BattlePassScreen& screen);

    MainManager& game;
    const Owner owner;
    bool hasTaken = false; // since it was opened
    Base::Lifetime lifetime;
};

} // namespace Dodi
