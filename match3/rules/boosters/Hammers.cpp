#include "match3/rules/boosters/Hammers.h"

#include "match3/rules/elements/Health.h"

#include <algorithm>

namespace Puzzle::Match3 {

void IStrikingBooster::ActivateBooster(CellPosition cell) {
    const Damage damage(0, DamageType::Explosion, 1);
    if (!std::ranges::any_of(FindTargets(cell), [&](Cell* target) { return CanHit(target, damage); }))
        return Finish(false);
    BoosterActivated.Raise(cell);
    After(DeltaTime(times.DamageDelay.Value().ToInt()), "Strike", [this, cell] { Strike(cell); });
}

void IStrikingBooster::Strike(CellPosition tapped) {
    BeforeDamaged.Raise(tapped);
    const Damage damage(game, DamageType::Explosion, 1, game.Make<SkipChipAnimationDamageCustomData>(this));
    bool isHit = false;
    for (Cell* target : FindTargets(tapped)) isHit |= Hit(target, damage);
    if (!isHit) return Finish(false); // the board has changed meanwhile
    const Fixed rest = times.ActivationTime.Value() - times.DamageDelay.Value();
    After(DeltaTime(rest.ToInt()), "Finish", [this] { Finish(true); });
}

std::vector<Cell*> IHammerBoosterBoardComponent::FindTargets(CellPosition tapped) const {
    return {game.Board().GetCell(tapped)};
}

std::vector<Cell*> IJackHammerBoosterBoardComponent::FindTargets(CellPosition tapped) const {
    Board& board = game.Board();
    std::vector<Cell*> cells{board.GetCell(tapped)};
    for (const CellOffset step : {CellOffset{-1, 0}, {1, 0}, {0, -1}, {0, 1}})
        for (CellPosition next = tapped + step; Cell* cell = board.GetCell(next); next = next + step)
            cells.push_back(cell);
    return cells;
}

void HammerBoosterBoardComponentFeature::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    BoardComponentFeature::Serialize(s);
    SerializeTimes(s);
}

void JackHammerBoosterBoardComponentFeature::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    BoardComponentFeature::Serialize(s);
    SerializeTimes(s);
}

} // namespace Puzzle::Match3
