#pragma once

#include "app/shop/PurchaseManager.h"
#include "engine/time/Routine.h"
#include "ui/frames/UiManager.h"

#include <functional>
#include <string>

namespace Dodi {

class BattlePassController;
class MainManager;

/// The golden pass as it is offered, be it that of the month or that of a merge event.
struct GoldenPassOffer {
    std::function<const BattlePassController*()> pass; // null when it has gone meanwhile
    ShopItem item;
    std::function<std::string()> timeLeft;
    std::string text, lastText;                        // the second one when there is nothing more to win, only to take
    std::string rules = "BattlePassInstructionWindow"; // explains this one
    int moves = 0;                                     // with which he could play on
    bool isInLevel = false;                            // or at the merge board: he is told of what helps him there
    /// It is his, and he is told what it brings, if this is the place for it.
    std::function<void(std::function<void()> done)> congratulate;
};

/// `done` learns whether he has bought it, when all of that is over.
Engine::RoutineHandle SellGoldenPass(MainManager& game, GoldenPassOffer offer, std::function<void(bool isBought)> done);

/// What a golden pass brings for as long as it lasts: more lives, a frame and a golden name. That of the month and that
/// of a merge event are called by these names, and neither takes what the other has brought.
inline constexpr const char *PassOfMonth = "BattlePpassPremium", *PassOfMerge = "MergeBattlePassPremium";
void GiveProfileBonuses(MainManager& game, const std::string& pass, int maxLives);
void TakeProfileBonuses(MainManager& game, const std::string& pass);

/// The box that comes with it: what is in it, and how the player sees it. The counters wait for it when he is about to.
void PayPassBonus(MainManager& game, const BattlePassController& pass, bool isShownSoon);
void ShowPassBonus(MainManager& game, const BattlePassController& pass, std::function<void()> done);

} // namespace Dodi
