/*
 * Runs a line that gives up its far cells as its health falls, and the editor tool that places it.
 * SetUp() adds the components and covers the cells; hits then reach OnDamageApplied(), which
 * detaches parts until their number fits the health. Cells that the line leaves go through
 * CloseCell(), where the shared `lastRelease` makes them open in sequence.
 */
#include "match3/rules/elements/ShrinkingLine.h"

#include "match3/rules/elements/Slave.h"
#include "match3/rules/movement/GravityFlow.h"
#include "match3/rules/movement/Mass.h"
#include "puzzle/data/BoardData.h"
#include "puzzle/game/StateDigest.h"

#include <algorithm>
#include <cstdlib>

namespace Puzzle::Match3 {

void IShrinkingLine::SetUp(std::int32_t health, Match3::Direction direction, DamageType vulnerability) {
    auto* healthComponent =
        Add<IHealthCellObjectComponent>(health, SingleSourceAndBlockingDamageApplicator(vulnerability));
    Add<IMassCellObjectComponent>();
    Add<IRichSeekerTargetCellObjectComponent>();
    PinCell();
    std::vector<CellOffset> offsets;
    // Health 3 covers three cells besides the line's own. The farthest must come last, because
    // OnDamageApplied() takes parts from the back.
    for (int i = 1; i <= std::min(health, BoardData::MaxSide); ++i)
        offsets.push_back({GetX(direction) * i, GetY(direction) * i});
    Cover(std::move(offsets));
    connections += healthComponent->DamageApplied.Subscribe(
        [this](const IHealthCellObjectComponent& hit, const Damage&) { OnDamageApplied(hit.Health()); });
}

CellPosition IShrinkingLine::GetLastSlaveObjectPosition() const {
    const int health = GetComponent<IHealthCellObjectComponent>()->Health();
    return Owner()->Position() + CellOffset{GetX(Direction()) * health, GetY(Direction()) * health};
}

void IShrinkingLine::OnChangeOwner(Cell* oldOwner, Cell* newOwner) {
    IElement::OnChangeOwner(oldOwner, newOwner);
    cellEvents.Clear();
    if (!newOwner || game.IsEditorMode()) return;
    const auto update = [this](const ICellObject&) { UpdateCovered(); };
    cellEvents += newOwner->ObjectAttached.Subscribe(update);
    cellEvents += newOwner->ObjectDetached.Subscribe(update);
    UpdateCovered();
    // Only a line that comes from no cell begins with the last layer. A move from cell to cell
    // keeps the layer and the validator with its count of seekers.
    if (!oldOwner)
        GetComponent<IRichSeekerTargetCellObjectComponent>()->BeginWithLastLayer(
            RichSeekerLayerValidator::ForHealth(*GetComponent<IHealthCellObjectComponent>()));
}

void IShrinkingLine::UpdateCovered() {
    const bool isCoveredNow = Owner() && !IsDead() && Owner()->FindTopObject() != this;
    if (isCovered == isCoveredNow) return;
    // Set before the signal, so that listeners already read the new state from Covered().
    isCovered = isCoveredNow;
    CoveredChanged.Raise();
}

void IShrinkingLine::OnDamageApplied(int health) {
    int freedCells = 0;
    while (static_cast<int>(Slaves().size()) > health) {
        ICellObject& lastPart = *Slaves().back();
        ++freedCells;
        // If health falls from 5 to 3 with a release time of 300 and no cell still closed, the
        // first cell opens after 300 and the second 600 later, after 900.
        CloseCell(lastPart.Owner(), times.SlaveReleaseTime.Value() * freedCells);
        DetachSlave(lastPart);
    }
    // The seeker layer stays at the last entry until one health is left.
    if (health == 1) GetComponent<IRichSeekerTargetCellObjectComponent>()->SetLayer(0);
    Damaged.Raise();
}

/// Stops gravity in a cell. Cells open again one after the other, even if several hits arrive at once.
void IShrinkingLine::CloseCell(Cell* cell, DeltaTime duration) {
    lastRelease = std::max(lastRelease, game.CurrentTime()) + duration;
    if (auto* flow = cell ? cell->GetComponent<IGravityFlowCellComponent>() : nullptr) flow->Lock(lastRelease);
}

void IShrinkingLine::OnDie() {
    CloseCell(Owner(), times.ReleaseTime.Value());
    IElement::OnDie();
}

void IShrinkingLine::AddState(StateDigest& digest) const { digest.Add(lastRelease.Milliseconds); }

// The base is built before the member, so `make` can still create the sample object here; only
// then is it moved away.
ShrinkingLineTool::ShrinkingLineTool(EntityTypeId kind, std::string hint, Make make)
    : OnOffMasterCellObjectFeatureControl(std::move(kind), SlaveCellObjectData().EntityTypeId(),
                                          make(1, Direction::Bottom), std::move(hint)),
      make(std::move(make)) {}

bool ShrinkingLineTool::Connect(Cell& inCell, Cell& outCell) {
    const CellOffset offset = outCell.Position() - inCell.Position();
    // The longer axis wins, and a tie counts as vertical: an offset of (3, -1) gives length 3 to
    // the right, (2, 2) gives length 2 upwards.
    const bool isHorizontal = std::abs(offset.X) > std::abs(offset.Y);
    const int length = isHorizontal ? std::abs(offset.X) : std::abs(offset.Y);
    const Direction direction = isHorizontal ? (offset.X < 0 ? Direction::Left : Direction::Right)
                                             : (offset.Y < 0 ? Direction::Bottom : Direction::Up);
    if (length == 0) return false;
    // Counts from 0 to include the line's own cell: length 3 needs four cells that exist and hold
    // no object with mass.
    for (int i = 0; i <= length; ++i) {
        const Cell* cell =
            inCell.Owner().GetCell(inCell.Position() + CellOffset{GetX(direction) * i, GetY(direction) * i});
        if (!cell || cell->FindObjectComponentObserver<IMassCellObjectComponent>()) return false;
    }
    return PutNewObject(inCell, make(length, direction));
}

} // namespace Puzzle::Match3
