/*
 * Keeps the direction in which pieces leave a cell, and holds gravity there through shared locks
 * or up to a point in time. Each new lock wakes the component; its tick then reports to the
 * board's stability component whether the cell is unstable, and rests when nothing is left to
 * watch. Gravity reads the direction and the locks when it looks for a piece that can move. The
 * free functions derive a cell's output and inputs from the direction, which the editor controls
 * set.
 */
#include "match3/rules/movement/GravityFlow.h"

#include "match3/rules/movement/Stability.h"
#include "match3/rules/movement/Topology.h"
#include "puzzle/game/StateDigest.h"

#include <algorithm>
#include <utility>

namespace Puzzle::Match3 {

void IGravityFlowCellComponent::OnInit() {
    CellComponent::OnInit();
    Board& board = game.Board();
    stabilityLock = board.GetComponent<IStabilityBoardComponent>()->CreateLock(this);
    if (auto* topology = board.GetComponent<ITopologyBoardComponent>()) {
        const INode& node = *topology->GetNode(Owner()->Position());
        // Straight edges on both sides get `pins`. Gravity skips locked edges when it picks a
        // piece and when it searches for a stable floor or ceiling. Diagonal edges are left out.
        for (IEdge* edge : node.DirectConnections()) edge->AddLock(pins);
        for (IEdge* edge : node.IncomingDirectConnections()) edge->AddLock(pins);
    }
}

void IGravityFlowCellComponent::OnRelease() {
    stabilityLock->Release();
    CellComponent::OnRelease();
}

void IGravityFlowCellComponent::SetDirection(Match3::Direction direction) {
    // Stored before the signal, so that subscribers already read the new direction.
    Data().Direction = direction;
    DirectionChanged.Raise(direction);
}

void IGravityFlowCellComponent::Lock(std::shared_ptr<const ILock> lock) {
    locks.TryAddLock(std::move(lock));
    Wake();
}

void IGravityFlowCellComponent::Lock(DeltaTime duration) { Lock(game.CurrentTime() + duration); }

void IGravityFlowCellComponent::Lock(Time till) {
    // A shorter lock never cuts a longer one: with a lock till 500, a call with 300 leaves 500.
    lockTill = std::max(lockTill, till);
    Wake();
}

void IGravityFlowCellComponent::Tick(DeltaTime) {
    const bool isUnstable = IsUnstable();
    stabilityLock->SetState(isUnstable);
    // The token is updated before this rest, so it doesn't stay set while the component sleeps.
    // Remaining locks keep it ticking even if the cell is stable.
    if (!isUnstable && locks.IsEmpty()) Rest();
}

void IGravityFlowCellComponent::AddState(StateDigest& digest) const {
    digest.Add(IsLocked());
    // Expired times count as the current time, so at 1000 an old end of 300 and one of 0 give the
    // same digest.
    digest.Add(std::max(lockTill, game.CurrentTime()).Milliseconds);
}

namespace {

class GravityFlowControl final : public ICellActions {
public:
    explicit GravityFlowControl(Direction direction) : direction(direction) {}

    bool Increment(Cell& cell) override {
        cell.GetComponent<IGravityFlowCellComponent>()->SetDirection(direction);
        return true;
    }
    // Both ways of clicking set the same direction; there is nothing to step through.
    bool Decrement(Cell& cell) override { return Increment(cell); }

private:
    const Direction direction;
};

/// Editor tool: makes gravity point down in all cells. A click on a single cell does nothing.
class GravityFlowReset final : public IGlobalActions, public ICellActions {
public:
    void OnClick(Game& game) override {
        for (Cell& cell : game.Board().AllCells())
            if (auto* flow = cell.GetComponent<IGravityFlowCellComponent>()) flow->SetDirection(Direction::Bottom);
    }
    bool SetActive(Game&, bool) override { return true; }
};

} // namespace

std::vector<FeatureControl> GravityFlowCellComponentFeature::GetEditorControls(Game&) const {
    static constexpr std::pair<Direction, const char*> hints[] = {
        {Direction::Up, "Гравитация вверх"},    {Direction::Right, "Гравитация вправо"},
        {Direction::Bottom, "Гравитация вниз"}, {Direction::Left, "Гравитация влево"},
        {Direction::None, "Без гравитации"},
    };
    std::vector<FeatureControl> controls;
    for (const auto& [direction, hint] : hints)
        controls.emplace_back(FeatureControlId{Id(), static_cast<int>(direction)}, hint,
                              std::make_shared<GravityFlowControl>(direction));
    const auto reset = std::make_shared<GravityFlowReset>();
    // The ids above are the direction values 0, 1, 2, 4 and 8, so 5 is free.
    controls.emplace_back(FeatureControlId{Id(), 5}, "Сброс Гравитации", reset, reset);
    return controls;
}

void LockGravity(Cell* cell, DeltaTime duration) {
    if (auto* flow = cell ? cell->GetComponent<IGravityFlowCellComponent>() : nullptr) flow->Lock(duration);
}

void LockGravity(Cell* cell, std::shared_ptr<const ILock> lock) {
    if (auto* flow = cell ? cell->GetComponent<IGravityFlowCellComponent>() : nullptr) flow->Lock(std::move(lock));
}

Direction GetFlowDirection(const Cell& cell) { return cell.GetComponent<IGravityFlowCellComponent>()->Direction(); }

// With `None` the offset is zero, and the cell is its own output.
Cell* GetFlowOutput(Cell& cell) { return cell.Owner().GetCell(GetAdjacent(cell.Position(), GetFlowDirection(cell))); }

std::vector<Cell*> GetFlowInputs(Cell& cell) {
    std::vector<Cell*> inputs;
    for (const Direction side : {Direction::Up, Direction::Right, Direction::Left, Direction::Bottom})
        if (Cell* neighbour = cell.Owner().GetCell(GetAdjacent(cell.Position(), side));
            neighbour && GetFlowOutput(*neighbour) == &cell)
            inputs.push_back(neighbour);
    return inputs;
}

} // namespace Puzzle::Match3
