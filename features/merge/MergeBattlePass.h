#pragma once

#include "engine/time/OwnRoutine.h"
#include "features/battlepass/BattlePassScreenController.h"
#include "features/battlepass/PassSale.h"
#include "features/merge/MergeBoard.h"
#include "features/merge/MergeEvent.h"

namespace Dodi {

/// The season pass of the merge event: its photos are those that quests of the board bring.
class MergeBattlePass {
public:
    MergeBattlePass(MainManager& game, MergeFeatureController& feature, MergeStateSwitcher& board);

    BattlePassScreenController Screen;
    /// Without a pass, the album. Who has just bought the golden pass sees its locks break.
    void ShowEventScreen(bool isJustBought = false);
    /// Of the golden pass. `done` learns whether the player has bought it.
    Engine::RoutineHandle OfferPremium(const char* fromScreen, std::function<void(bool isBought)> done);
    bool IsSelling() const { return sale.IsRunning(); }
    /// More energy fits in from now on. It comes full, with a gift on top.
    void PremiumBought();
    /// What it brings until the next event begins, where it has such things.
    void ApplyProfileBonuses() const;
    void RemoveProfileBonuses() const;

    /// Pays what new levels bring for the board.
    void CheckLevelUp();
    /// A level has been reached, and the player does not know yet, or is just being told. Newcomers learn it later.
    bool IsLevelUp() const;

private:
    /// Null when there is none.
    BattlePassController* Running() const;
    BattlePassScreen::Look ScreenLook() const;
    void ShowCongratulation(std::function<void()> done);
    Engine::Routine TellOfNewLevel();

    MainManager& game;
    MergeFeatureController& feature;
    MergeStateSwitcher& board;
    bool isTelling = false;
    PassSale sale{game};
    Engine::OwnRoutine telling;
};

} // namespace Dodi
