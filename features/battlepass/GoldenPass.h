#pragma once

#include "base/Lifetime.h"
#include "features/battlepass/PassSale.h"

#include <functional>

namespace Engine {
class SceneObject;
}

namespace Dodi {

class BankScreen;
class BattlePassActivatePremiumItem;
class BattlePassFeatureConfig;
class BattlePassFeatureController;
struct BattlePassEventConfig;

/// Sells the golden pass of the month: at home, when lives or moves have run out, and in the shop. Gives the player
/// what belongs to the pass.
class GoldenPass final {
public:
    static constexpr const char* RewardType = "BattlePass";

    GoldenPass(MainManager& game, BattlePassFeatureController& feature, const BattlePassFeatureConfig& config)
        : game(game), feature(feature), config(config) {}

    /// Returns the golden pass of this config as a product of the store.
    ShopItem Item(const BattlePassEventConfig& passConfig) const;
    /// Offers the golden pass. After a purchase at home, the player sees what the golden pass brings, and then the
    /// screen of the pass, unless `isLastChance` is set: the pass is over then. `done` gets whether the player has
    /// bought it. `moves`: extra moves that the offer promises; the caller adds them to the level in `done`.
    Engine::RoutineHandle Offer(const char* fromScreen, std::function<void(bool isBought)> done, int moves = 0,
                                bool isLastChance = false);
    /// True from the offer until the player has declined, or has seen what the golden pass brings.
    bool IsSelling() const { return sale.IsRunning(); }
    /// Called when the payment has arrived, maybe in a later session.
    void Activate();
    /// Gives, or takes away, the benefits that last as long as the pass is open.
    void ApplyProfileBonuses() const;
    void RemoveProfileBonuses() const;
    /// Presents the benefits of the golden pass; at the last chance without those that end with it. The caller then
    /// presents its pack with ShowBox().
    void Congratulate(std::function<void()> done, bool isLastChance = false);
    /// Shows the pack that comes with the golden pass.
    void ShowBox(std::function<void()> done);
    /// Coins from the pack of the golden pass that were paid, but not shown yet.
    int UnseenCoins() const { return sale.UnseenCoins(); }

    void AddToLivesWindow(Engine::SceneObject& place);
    void AddToOutOfMovesWindow(Engine::SceneObject& place);
    void AddToBank(BankScreen& bank);
    /// Called when the player comes home. Extra moves that were not needed are lost, and a pack whose presentation was
    /// interrupted counts as seen.
    void OnEnterHome() {
        owesMoves = false;
        sale.MarkPackSeen();
    }

private:
    /// Shows the pack that comes with the golden pass, and then the screen of the pass.
    void ShowBoxAndScreen(std::function<void()> done);
    /// Offer within another window.
    struct ItemOffer {
        const char* fromScreen;
        std::string text;
        int badge = 0;                // number of moves on its badge; 0 = no badge
        int moves = 0;                // see Offer()
        std::function<void()> bought; // called after a purchase
    };
    void SetUp(BattlePassActivatePremiumItem& item, ItemOffer offer);
    bool IsForSale() const;
    /// Extra moves for players who buy the pass when none is left.
    int FreeMoves() const;
    std::string FreeMovesText() const;
    /// Continues a level in which no move was left.
    void GoOnWithMoves(int moves) const;

    MainManager& game;
    BattlePassFeatureController& feature;
    const BattlePassFeatureConfig& config;
    PassSale sale{game};
    /// True after a purchase in the shop during a level: the player gets extra moves as soon as none is left.
    bool owesMoves = false;
    Engine::Ref<BattlePassActivatePremiumItem> livesItem; // offer in the window for lives, if that is open
    Base::Lifetime lifetime;
};

} // namespace Dodi
