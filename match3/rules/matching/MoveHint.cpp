/*
 * Tells whether hints are held back by glowing tiles or by a lock; boards without a glow component
 * depend on the locks alone.
 */
#include "match3/rules/matching/MoveHint.h"

#include "match3/rules/matching/TileGlowContract.h"

namespace Puzzle::Match3 {

void IMoveHintBoardComponent::OnInit() {
    BoardComponent::OnInit();
    glowTile = game.Board().GetComponent<ITileGlowBoardComponent>();
}

bool IMoveHintBoardComponent::IsBlock() const { return (glowTile && glowTile->IsActiveGlow()) || blocks.IsLocked(); }

const std::vector<EntityTypeId>& IMoveHintBoardComponent::BonusTypes() const { return feature.BonusTypes; }

} // namespace Puzzle::Match3
