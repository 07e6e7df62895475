/*
 * Gives tiles their health and decides when the last ones glow. Tiles register with the board's
 * glow component when they enter the board and unregister when they leave it. These changes, and
 * damage to a tile, schedule one delayed check, which then tells the registered tiles to start or
 * stop glowing.
 */
#include "match3/rules/blockers/Tiles.h"

#include "match3/rules/elements/Appear.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/objectives/Objective.h"
#include "puzzle/game/StateDigest.h"

namespace Puzzle::Match3 {

void ITileCellObject::SetUp(std::int32_t health) {
    auto* component = Add<IHealthCellObjectComponent>(
        health, DefaultDamageApplicator(DamageType::Explosion | DamageType::Match, {.Fragile = true}));
    Add<IAppearCellObjectComponent>();
    AddSeekerTargetByHealth();
    connections += component->DamageApplied.Subscribe([this](auto&&...) {
        // `glow` is null until the tile gets its first cell, and stays null on a board without the
        // glow component.
        if (glow) glow->ForceRestartGlow();
    });
}

void ITileCellObject::OnChangeOwner(Cell* oldOwner, Cell* newOwner) {
    IElement::OnChangeOwner(oldOwner, newOwner);
    if (!oldOwner) glow = game.Board().GetComponent<TileGlowBoardComponent>();
    if (!glow) return;
    if (!oldOwner) glow->Register(*this);
    if (!newOwner) glow->UnRegister(*this);
}

void TileGlowBoardComponent::Register(ITileCellObject& tile) {
    tiles.push_back(&tile);
    ForceRestartGlow();
}

void TileGlowBoardComponent::UnRegister(ITileCellObject& tile) {
    std::erase(tiles, &tile);
    ForceRestartGlow();
}

void TileGlowBoardComponent::ForceRestartGlow() {
    // A check that is already waiting is not postponed. Several tiles hit within the delay
    // therefore share one check, which sees the state after them.
    if (actions.HasActions()) return;
    actions.AddAction("delay_glow", feature.DelayStartGlow.Value(), [this] { UpdateGlow(); });
    Wake();
}

void TileGlowBoardComponent::Tick(DeltaTime dt) {
    actions.Update(dt);
    if (actions.IsEmpty()) Rest();
}

void TileGlowBoardComponent::UpdateGlow() {
    constexpr std::size_t maxGlowingTiles = 4;
    // No tiles, or five and more, end the glow. Getting past this test also guarantees the first
    // tile that HasOtherOpenGoals() reads.
    if (tiles.empty() || tiles.size() > maxGlowingTiles)
        Glow(false);
    else if (AreTilesApart() && !HasOtherOpenGoals())
        Glow(true);
    // Otherwise nothing changes: tiles that glow already go on glowing.
}

void TileGlowBoardComponent::Glow(bool isOn) {
    isGlowing = isOn;
    for (ITileCellObject* tile : tiles) tile->GlowChanged.Raise(isOn);
}

// Each tile is also compared with itself, which does no harm: that distance is 0, not 1.
bool TileGlowBoardComponent::AreTilesApart() const {
    return std::ranges::none_of(tiles, [&](const ITileCellObject* a) {
        return std::ranges::any_of(tiles, [&](const ITileCellObject* b) {
            return (a->Owner()->Position() - b->Owner()->Position()).OrtoLength() == 1;
        });
    });
}

// A goal counts as open while its progress is above 0. Goals that include the first tile's data
// are skipped, since the tiles themselves are what remains to be done.
bool TileGlowBoardComponent::HasOtherOpenGoals() const {
    const auto* objectives = Owner()->GetComponent<ILevelObjectivesBoardComponent>();
    return objectives && std::ranges::any_of(objectives->ObjectivesToWin(), [&](const ILevelObjective* objective) {
               return !objective->EntityData().Contains(tiles.front()->GetData()) && objective->Progress() > 0;
           });
}

void TileGlowBoardComponent::AddState(StateDigest& digest) const { digest.Add(isGlowing); }

} // namespace Puzzle::Match3
