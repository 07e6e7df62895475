/*
 * Sells further moves to a player who has run out, and keeps count of it in `sales` until
 * BeginSales() starts a new level. The purchase count selects the current price, video ads make
 * later lots free, and a special lot from a feature overrides both. Features and video ads end by
 * calling `continueLevel`, which AddMovesOffers() has to set beforehand.
 */
#include "meta/match3/MovesOffers.h"

#include "app/economy/Currencies.h"
#include "app/features/FeaturesManager.h"
#include "app/features/Hooks.h"
#include "engine/scene/SceneObject.h"
#include "widgets/OfferStrip.h"

#include <algorithm>

namespace Dodi {

using Puzzle::Match3::AdditionalStepsLot;

void OutOfMovesEconomicsConfig::Describe(Base::Fields& f) {
    BaseFeatureRemoteConfig::Describe(f);
    REMOTE_FIELDS(f, movesDatas);
}

const MovesData& MovesOffers::CurrentMoves() const {
    static const MovesData noOffer;
    const auto* prices = OutOfMovesEconomicsConfig::Instance();
    if (!prices || prices->movesDatas.empty()) return noOffer;
    // With three offers, purchase counts 0, 1 and 2 select the offers in order, and a count of 5
    // still selects the third. The check for an empty list above keeps size() - 1 from wrapping
    // around.
    return prices->movesDatas[std::min(static_cast<std::size_t>(sales.bought), prices->movesDatas.size() - 1)];
}

int MovesOffers::BonusMoves() const {
    int moves = 0;
    for (const auto* feature : features.GetActiveFeatures<IAdditionalMovesAfterHandler>())
        moves += feature->GetAdditionalMoves();
    return moves;
}

AdditionalStepsLot MovesOffers::GetCurrentAdditionalStepsLot() const {
    // A special lot is returned as it is, without bonus moves on top.
    if (sales.specialLot) return *sales.specialLot;
    const MovesData& moves = CurrentMoves();
    // Suppose the first video ad brings 3 moves, the offer has 5 and features add 2: the lot holds
    // 3 + 2 = 5 after the first video ad, and 5 + 2 = 7 after the second. MovesForFilm() announces
    // the same sums beforehand.
    AdditionalStepsLot lot{moves.price, sales.films == 1 ? sales.movesForFilm : moves.movesAmount, {}};
    for (auto& [type, amount] : moves.bonuses) lot.Boosters.emplace_back(type, amount);
    lot.StepsNumber += BonusMoves();
    lot.IsFree = sales.films > 0;
    return lot;
}

bool MovesOffers::BuyCurrentAdditionalStepsLot() {
    // Taking a special lot uses it up, costs nothing and doesn't count as a purchase, so the next
    // price stays the same.
    if (std::exchange(sales.specialLot, {})) return true;
    // After a video ad, all further purchases in this level are free.
    if (sales.films == 0 && !currencies.TrySpendHardCurrency(CurrentMoves().price, "moves")) return false;
    if (BonusMoves() > 0) ++sales.bonusesBought;
    // From here on the current lot may be a different one, so a caller that needs the lot being
    // bought has to fetch it before buying.
    ++sales.bought; // the next offer has another price
    features.ForeachActiveFeatures<IAdditionalMovesAfterHandler>(
        [](auto& feature) { feature.MarkAdditionalMovesBoughtState(); });
    return true;
}

// --- the window

void MovesOffers::AddMovesOffers(Engine::SceneObject& parent, std::function<void()> newContinueLevel) {
    continueLevel = std::move(newContinueLevel);
    OfferStrip& strip = parent.GetOrAdd<OfferStrip>();
    // The window may be filled again, and without this the pages would pile up.
    strip.Clear();
    features.ForeachActiveFeatures<IOpenOutOfMovesWindow>([&strip](auto& feature) {
        strip.AddPage([&](Engine::SceneObject& page) { feature.SetActivatePremiumItem(page); }, feature.OfferOrder());
    });
}

void MovesOffers::OfferShown(int movesLeft) {
    // Counts and reports an offer only once until PlayContinues() clears the flag.
    if (std::exchange(sales.isOffered, true)) return;
    if (BonusMoves() > 0) ++sales.bonusesOffered;
    OnOutOfMovesShowed.Raise(movesLeft);
}

void MovesOffers::PlayContinues(int movesLeft) {
    sales.isOffered = false;
    AfterOutOfMovesContinued.Raise(movesLeft);
}

void MovesOffers::GoOnWith(AdditionalStepsLot lot) {
    // Has to be stored before the level continues, so that the lot is there when the level asks
    // for it.
    sales.specialLot = std::move(lot);
    if (continueLevel) continueLevel();
}

/// The first video ad of a level brings its own number of moves, later ones as many as the current offer. Bonus moves
/// are always added.
int MovesOffers::MovesForFilm() const {
    const auto films = features.GetActiveFeatures<IFilmsInNeed>();
    const int moves = films.empty() ? 0 : films.front()->MovesForFilm();
    if (moves <= 0) return 0;
    return (sales.films > 0 ? CurrentMoves().movesAmount : moves) + BonusMoves();
}

void MovesOffers::ShowFilmForMoves() {
    const auto films = features.GetActiveFeatures<IFilmsInNeed>();
    if (films.empty()) return;
    films.front()->ShowFilmForMoves([this, moves = films.front()->MovesForFilm()] {
        // The count has to rise before the level continues, because it is what makes the lot free.
        // The number of moves was read when the video ad was requested, and only the first one is
        // remembered.
        if (++sales.films == 1) sales.movesForFilm = moves;
        if (continueLevel) continueLevel();
    });
}

} // namespace Dodi
