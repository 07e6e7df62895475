#pragma once

#include "app/shop/PurchaseManager.h"
#include "engine/time/Routine.h"
#include "ui/frames/UiManager.h"

#include <functional>
#include <string>

namespace Dodi {

class BattlePassController;
class MainManager;

/// Offer of a golden pass: that of the month, or that of a merge event.
struct GoldenPassOffer {
    const char* fromScreen;
    std::function<const BattlePassController*()> pass; // null if the pass has gone meanwhile
    std::function<bool()> isForSale;                   // asked again while the offer is open; may be missing
    ShopItem item;
    std::function<std::string()> timeLeft;
    std::string text, lastText;                        // lastText: if no more levels can be won
    std::string rules = "BattlePassInstructionWindow"; // window that explains the pass
    int moves = 0;                                     // extra moves for the current level
    /// True in a level or at the merge board. The offer then shows the benefits of the golden pass, even if all levels
    /// of the pass are completed.
    bool isInLevel = false;
    /// Called after the purchase. Must call `done`, after showing what the golden pass brings, or at once if the player
    /// cannot see that now.
    std::function<void(std::function<void()> done)> congratulate;
};

/// Id of the offer in analytics. Each pass has its own.
std::string OfferIdOf(const BattlePassController& pass);

/// Sells a golden pass, and remembers where it was offered until the payment arrives.
class PassSale final {
public:
    explicit PassSale(MainManager& game) : game(game) {}

    /// `done` is called at the very end, with whether the player has bought the pass.
    Engine::RoutineHandle Offer(GoldenPassOffer offer, std::function<void(bool isBought)> done);
    /// True from the offer until the player has declined, or has seen what the golden pass brings.
    bool IsRunning() const { return running.IsRunning(); }
    /// Called when the payment has arrived, maybe in a later session. Makes the pass golden, and pays the pack that
    /// comes with it. `isShownSoon`: the caller will present the pack. The counters on the screen do not change before.
    void Activate(BattlePassController& pass, bool isShownSoon);
    /// Shows the pack that comes with the golden pass.
    void ShowPack(const BattlePassController& pass, std::function<void()> done);
    /// Shows how the coins of the pack are added to the counter at home, without presenting the pack. Used after the
    /// end of a pass.
    void ShowCoinsOnCounter(std::function<void()> done);
    /// Coins from the pack that were paid, but not shown yet.
    int UnseenCoins() const { return unseenCoins; }
    /// Called when the pack will not be presented any more, and the counters are about to be updated.
    void MarkPackSeen() { unseenCoins = 0; }

private:
    static constexpr const char* DefaultScreen = "MetaScreen"; // for payments that arrive late

    MainManager& game;
    const char* soldFrom = DefaultScreen;
    int unseenCoins = 0;
    Engine::RoutineHandle running;
};

/// Benefits of a golden pass while it lasts: more lives, a frame and a golden name. Those of the monthly pass and of
/// merge events are stored under different names, so that the end of one does not take away the other.
inline constexpr const char *PassOfMonth = "BattlePpassPremium", *PassOfMerge = "MergeBattlePassPremium";
void GiveProfileBonuses(MainManager& game, const std::string& pass, int maxLives);
void TakeProfileBonuses(MainManager& game, const std::string& pass);

} // namespace Dodi
