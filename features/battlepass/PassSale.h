#pragma once

#include "app/shop/PurchaseManager.h"
#include "engine/time/Routine.h"
#include "ui/frames/UiManager.h"
#include "ui/states/GameState.h"

#include <functional>
#include <string>

namespace Dodi {

class BattlePassController;
class MainManager;

/// The golden pass as it is offered, be it that of the month or that of a merge event.
struct GoldenPassOffer {
    const char* fromScreen;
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

/// As orders name it: each pass has one of its own.
std::string OfferIdOf(const BattlePassController& pass);

/// Sells it, and knows until it is paid where that was.
class PassSale final {
public:
    explicit PassSale(MainManager& game) : game(game) {}

    /// `done` learns whether he has bought it, when all of that is over.
    Engine::RoutineHandle Offer(GoldenPassOffer offer, std::function<void(bool isBought)> done);
    /// From the offer until he has declined, or has seen what is his.
    bool IsRunning() const { return running.IsRunning(); }
    /// It was paid, be it now or late: the pass is golden, and the player has what is in the box that comes with it.
    /// Who has just bought it in this place is about to see it there, and the counters wait for that.
    void Activate(BattlePassController& pass, GameState place);

private:
    static constexpr const char* UsualScreen = "MetaScreen"; // where it is told of when it is paid late

    MainManager& game;
    const char* soldFrom = UsualScreen;
    Engine::RoutineHandle running;
};

/// What a golden pass brings for as long as it lasts: more lives, a frame and a golden name. That of the month and that
/// of a merge event are called by these names, and neither takes what the other has brought.
inline constexpr const char *PassOfMonth = "BattlePpassPremium", *PassOfMerge = "MergeBattlePassPremium";
void GiveProfileBonuses(MainManager& game, const std::string& pass, int maxLives);
void TakeProfileBonuses(MainManager& game, const std::string& pass);

/// The player sees the box that comes with it, and what is in it.
void ShowPassBonus(MainManager& game, const BattlePassController& pass, std::function<void()> done);

} // namespace Dodi
