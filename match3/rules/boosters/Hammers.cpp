/*
 * Runs the hammer and the jackhammer from the tap to the end. ActivateBooster() tests for a target
 * and sets two timers, one for Strike() and one for the end. Strike() records in hasHit whether it
 * damaged anything, which decides who calls Finish().
 */
#include "match3/rules/boosters/Hammers.h"

#include "match3/rules/elements/Health.h"
#include "puzzle/diagnostics/Debug.h"

#include <algorithm>

namespace Puzzle::Match3 {

void IStrikingBooster::ActivateBooster(CellPosition cell) {
    Debug::Log([&] { return std::string(LogName()) + " processed"; });
    const Damage damage(0, DamageType::Explosion, 1);
    if (!std::ranges::any_of(FindTargets(cell), [&](Cell* target) { return CanHit(target, damage); }))
        return Finish(false);
    BoosterActivated.Raise(cell);
    // The end must not come before the strike: a delay of 333 with an activation time of 200 gives
    // 333 for both.
    const Fixed strikeDelay = times.DamageDelay.Value(), duration = std::max(times.ActivationTime.Value(), strikeDelay);
    After(DeltaTime(strikeDelay.ToInt()), [this, cell] { Strike(cell); });
    After(DeltaTime(duration.ToInt()), [this] {
        // After a miss, Strike() has already called Finish(false).
        if (hasHit) Finish(true);
    });
}

void IStrikingBooster::Strike(CellPosition tapped) {
    const Damage damage(game, DamageType::Explosion, 1, CustomData());
    hasHit = false;
    // The operator |= does not short-circuit, so every target is hit even after the first success.
    for (Cell* target : FindTargets(tapped)) hasHit |= Hit(target, damage);
    if (!hasHit) Finish(false); // the board has changed since the tap
}

void IHammerBoosterBoardComponent::Strike(CellPosition tapped) {
    BeforeDamaged.Raise(tapped);
    IStrikingBooster::Strike(tapped);
}

const IDamageCustomData* IHammerBoosterBoardComponent::CustomData() {
    return game.Make<SkipChipAnimationDamageCustomData>(this);
}

std::vector<Cell*> IHammerBoosterBoardComponent::FindTargets(CellPosition tapped) const {
    return {game.Board().GetCell(tapped)};
}

std::vector<Cell*> IJackHammerBoosterBoardComponent::FindTargets(CellPosition tapped) const {
    Board& board = game.Board();
    std::vector<Cell*> cells{board.GetCell(tapped)};
    // Each arm starts beside the tapped cell, which is thus listed once, and ends at the first
    // position without a cell. On a full 5 by 5 board, a tap in the middle of an edge gives 9
    // cells.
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
