#pragma once

#include "app/economy/Amounts.h"
#include "base/Signal.h"
#include "match3/session/BrixMetaGame.h"
#include "online/configs/FeatureConfig.h"

#include <optional>

namespace Dodi {

class Currencies;
class FeaturesManager;

struct MovesBonus {
    Puzzle::Match3::InGameBonusType type{};
    std::int32_t amount = 0;
    void Describe(Base::Fields& f) { f("type", type)("amount", amount, AnAmount); }
};

/// Offer of more moves for coins.
struct MovesData {
    std::int32_t price = 0, movesAmount = 0;
    std::vector<MovesBonus> bonuses;
    void Describe(Base::Fields& f) {
        f("price", price, AnAmount)("movesAmount", movesAmount, AnAmount)("bonuses", bonuses);
    }
};

/// Offers within one level, one after the other. The last one is repeated.
class OutOfMovesEconomicsConfig final : public ZephOnline::RemoteConfigWithInstance<OutOfMovesEconomicsConfig> {
public:
    std::vector<MovesData> movesDatas;
    void Describe(Base::Fields& f) override;
};

/// Offers more moves to a player who has none left: for coins, for a video ad, or from a feature.
class MovesOffers : public virtual Puzzle::Match3::IBrixMetaGame {
public:
    Base::Signal<int /*moves left*/> OnOutOfMovesShowed, AfterOutOfMovesContinued;

    Puzzle::Match3::AdditionalStepsLot GetCurrentAdditionalStepsLot() const override;
    bool BuyCurrentAdditionalStepsLot() override;
    /// Returns how many times moves were bought in this level.
    int OutOfMoveCount() const { return sales.bought; }
    /// Returns how many moves features add to those for sale.
    int BonusMoves() const;

    void AddMovesOffers(Engine::SceneObject& parent, std::function<void()> newContinueLevel) override;
    /// Called when the player has got moves from a feature: the level goes on with them.
    void GoOnWith(Puzzle::Match3::AdditionalStepsLot lot);
    int MovesForFilm() const override;
    void ShowFilmForMoves() override;

protected:
    /// Offers and purchases in one level.
    struct Sales {
        int bought = 0, bonusesOffered = 0, bonusesBought = 0; // purchases; offers and purchases with bonus moves
        bool isOffered = false;          // reported already; the offer may be shown again after a visit to the bank
        int films = 0, movesForFilm = 0; // video ads seen for moves; moves from the first one
        std::optional<Puzzle::Match3::AdditionalStepsLot> specialLot;
    };

    MovesOffers(Currencies& currencies, FeaturesManager& features) : currencies(currencies), features(features) {}
    void BeginSales() { sales = {}; }
    const Sales& SoldMoves() const { return sales; }
    void OfferShown(int movesLeft);
    void PlayContinues(int movesLeft);

private:
    const MovesData& CurrentMoves() const;

    Currencies& currencies;
    FeaturesManager& features;
    Sales sales;
    std::function<void()> continueLevel; // continues the level; set by the window that offers moves
};

} // namespace Dodi
