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

/// Sells the golden half of the pass of the month, at home, where lives or moves have run out, and in the bank, and
/// gives the player what it brings.
class GoldenPass final {
public:
    static constexpr const char* RewardType = "BattlePass";

    GoldenPass(MainManager& game, BattlePassFeatureController& feature, const BattlePassFeatureConfig& config)
        : game(game), feature(feature), config(config) {}

    /// That of this kind of pass.
    ShopItem Item(const BattlePassEventConfig& of) const;
    /// The player may buy it, and is told what he gets. At home he sees his pass then, where the locks break, unless
    /// that is over. Answers whether he has.
    Engine::RoutineHandle Offer(const char* fromScreen, std::function<void(bool isBought)> done, int moves = 0,
                                bool isLastChance = false);
    /// From the offer until he has declined, or sees what is his.
    bool IsSelling() const { return sale.IsRunning(); }
    /// It was paid, be it now or late.
    void Activate();
    /// What it brings for as long as the pass is open.
    void ApplyProfileBonuses() const;
    void RemoveProfileBonuses() const;
    void Congratulate(std::function<void()> done);
    /// The one that comes with it.
    void ShowBox(std::function<void()> done);
    /// Out of that box, until the player sees it.
    int CoinsToCome() const;

    void AddToLivesWindow(Engine::SceneObject& place);
    void AddToOutOfMovesWindow(Engine::SceneObject& place);
    void AddToBank(BankScreen& bank);
    void ComeHome() { isGoingOn = isBoxToCome = false; }

private:
    /// The box that comes with it, and his pass.
    void ShowWhatIsHis(std::function<void()> done);
    /// Sells it in another window, which learns when the player has bought it.
    void SetUp(BattlePassActivatePremiumItem& item, const std::string& text, int moves, const char* fromScreen,
               std::function<void()> bought);
    bool IsForSale() const;
    /// For who buys it when he has none left.
    int FreeMoves() const;
    std::string FreeMovesText() const;

    MainManager& game;
    BattlePassFeatureController& feature;
    const BattlePassFeatureConfig& config;
    PassSale sale{game};
    /// He has bought it in the bank of a level: its moves come when he has none left.
    bool isGoingOn = false;
    bool isBoxToCome = false; // he is just told of what is his
    Base::Lifetime lifetime;
};

} // namespace Dodi
