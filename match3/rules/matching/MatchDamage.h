#pragma once

#include "match3/rules/elements/Damage.h"
#include "puzzle/geometry/CellPosition.h"

#include <stdexcept>

namespace Puzzle {
class ICellObject;
}

namespace Puzzle::Match3 {

/// Data of the hits of a match, for views: destroyed pieces fly to the special piece that the match makes. That piece
/// is created after the hits, perhaps some ticks later.
class MatchDamageCustomData : public IDamageCustomData {
public:
    const bool HasBonus;

    explicit MatchDamageCustomData(bool hasBonus) : HasBonus(hasBonus) {}
    std::string_view CustomTypeName() const override { return "Match"; }

    /// Cell and object of the special piece; `Invalid` and null until it has been created.
    CellPosition TryGetBonusPosition() const { return position; }
    const ICellObject* BonusObserver() const { return bonus; }

    void SetBonusPosition(CellPosition cell, const ICellObject& piece) {
        if (cell == CellPosition::Invalid) throw std::invalid_argument("Bonus position must be a valid cell position");
        if (bonus) throw std::logic_error("Bonus position already defined");
        position = cell;
        bonus = &piece;
    }

private:
    CellPosition position = CellPosition::Invalid;
    const ICellObject* bonus = nullptr;
};

} // namespace Puzzle::Match3
