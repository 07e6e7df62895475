#pragma once

#include "engine/time/OwnRoutine.h"
#include "features/battlepass/BattlePassScreenController.h"
#include "features/battlepass/PassSale.h"
#include "features/merge/MergeBoard.h"
#include "features/merge/MergeEvent.h"

namespace Dodi {

/// Season pass of the merge event. Its points are the photos that quests of the board bring. Players know its golden
/// pass as the photo pass, because the golden pass of the month runs at the same time.
class MergeBattlePass {
public:
    MergeBattlePass(MainManager& game, MergeFeatureController& feature, MergeStateSwitcher& board);

    BattlePassScreenController Screen;
    /// Opens the screen of the pass, or the album if the event has no pass. `isJustBought`: shows how the locks of the
    /// golden pass break.
    void ShowEventScreen(bool isJustBought = false);
    /// Offers the golden pass. `fromScreen` is for analytics. `done` is told whether the player has bought the pass.
    Engine::RoutineHandle OfferPremium(const char* fromScreen, std::function<void(bool isBought)> done);
    bool IsSelling() const { return sale.IsRunning(); }
    /// Activates the golden pass after its purchase: raises the limit of energy, and pays the energy that belongs to
    /// the pass.
    void ActivatePremium();
    /// Gives, or takes away, the benefits of the golden pass outside the event, such as more lives. They last until the
    /// next event begins.
    void ApplyProfileBonuses() const;
    void RemoveProfileBonuses() const;

    /// Pays the board's rewards for new levels of the pass, and shows them.
    void PresentLevelUp();
    /// True from the moment when the rewards of a new level can be shown until its number has landed on the album
    /// button. Before the end of the board's main tutorial, the rewards have to wait.
    bool IsLevelUp() const;

private:
    /// Returns null if there is no pass.
    BattlePassController* CurrentPass() const;
    BattlePassScreen::ScreenContent ScreenLook() const;
    void ShowCongratulation(std::function<void()> done);
    Engine::Routine PresentNewLevel();

    MainManager& game;
    MergeFeatureController& feature;
    MergeStateSwitcher& board;
    bool isPresenting = false; // until the number of the new level has landed on the album button
    int reservedCoins = 0;     // from the golden pass's pack; the board doesn't count them before the pack is shown
    PassSale sale{game};
    Engine::OwnRoutine presentation;
};

} // namespace Dodi
