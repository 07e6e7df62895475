#pragma once

#include "base/Lifetime.h"
#include "features/battlepass/BattlePassScreen.h"

namespace Dodi {

class MainManager;

/// Opens the screen of a pass, and pays the rewards that the player claims there. Used for the pass of the month and
/// for those of merge events.
class BattlePassScreenController final {
public:
    struct Owner {
        const char* screen;                          // name of the window
        std::function<BattlePassController*()> pass; // null if there is no pass, or no longer
        std::function<BattlePassScreen::ScreenContent()> look;
        std::function<Engine::RoutineHandle()> sell; // offers the golden pass
        std::function<void()> save;
        std::function<void()> opened = [] {};
        std::function<void(bool hasClaimed)> closed; // whether the player has claimed anything
    };
    BattlePassScreenController(MainManager& game, Owner owner) : game(game), owner(std::move(owner)) {}

    /// Creates the screen in the background, so that it opens fast.
    void PrewarmScreenAsync() const;
    /// `isJustBought`: plays the breaking of the golden pass's locks.
    void ShowScreen(bool isJustBought = false);
    /// If the screen is open, shows there that the pass has become golden.
    void RefreshAfterPurchase() const;
    /// Closes the screen, because its pass has gone.
    void CloseScreen() const;

private:
    void Fill(const BattlePassController& pass, BattlePassScreen& screen) const;
    void Claim(int level, BattlePassController::Track track, BattlePassScreen& screen);

    MainManager& game;
    const Owner owner;
    bool hasClaimed = false; // since the screen was opened
    Base::Lifetime lifetime;
};

} // namespace Dodi
