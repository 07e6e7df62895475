#pragma once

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
    void Describe(Base::Fields& f) { FIELDS(f, type, amount); }
};

/// More moves for coins.
struct MovesData {
    std::int32_t price = 0, movesAmount = 0;
    std::vector<MovesBonus> bonuses;
    void Describe(Base::Fields& f) { FIELDS(f, price, movesAmount, bonuses); }
};

/// What is offered each time in one level. The last one is offered again and again.
class OutOfMovesEconomicsConfig final : public ZephOnline::RemoteConfigWithInstance<OutOfMovesEconomicsConfig> {
public:
    std::vector<MovesData> movesDatas;
    void Describe(Base::Fields& f) override;
};

/// More moves for a player who has none left, as levels ask for them: for coins, for a film, or from a feature.
class MovesStall : public virtual Puzzle::Match3::IBrixMetaGame {
public:
    Base::Signal<int /*moves left*/> OnOutOfMovesShowed, AfterOutOfMovesContinued;

    Puzzle::Match3::AdditionalStepsLot GetCurrentAdditionalStepsLot() const override;
    bool BuyCurrentAdditionalStepsLot() override;
    /// So many times moves were bought in this level.
    int OutOfMoveCount() const { return sales.bought; }
    /// That features put on top of those for sale.
    int BonusMoves() const;

    void OfferWithoutMoves(Engine::SceneObject& place, std::function<void()> newGoOn) override;
    /// The player has got some from a feature.
    void GoOnWith(Puzzle::Match3::AdditionalStepsLot lot);
    int MovesForFilm() const override;
    void ShowFilmForMoves() override;

protected:
    /// Of one level.
    struct Sales {
        int bought = 0, bonusesOffered = 0, bonusesBought = 0; // moves, and those with more on top
        bool isOffered = false;                                // he sees them again when he has been elsewhere
        int films = 0, movesForFilm = 0;                       // seen for moves, and what the first has brought
        std::optional<Puzzle::Match3::AdditionalStepsLot> specialLot;
    };

    MovesStall(Currencies& currencies, FeaturesManager& features) : currencies(currencies), features(features) {}
    void BeginSales() { sales = {}; }
    const Sales& SoldMoves() const { return sales; }
    void OfferShown(int movesLeft);
    void PlayContinues(int movesLeft);

private:
    const MovesData& CurrentMoves() const;

    Currencies& currencies;
    FeaturesManager& features;
    Sales sales;
    std::function<void()> goOn; // from the window that tells of the last move
};

} // namespace Dodi
