#include "match3/rules/movement/Gravity.h"

#include "match3/rules/board/BoardState.h"
#include "match3/rules/board/CellType.h"
#include "match3/rules/movement/GravityFlow.h"
#include "match3/rules/movement/Mass.h"
#include "match3/rules/movement/Stability.h"
#include "match3/rules/movement/Topology.h"
#include "match3/rules/spawning/SpawnerContract.h"
#include "puzzle/game/StateDigest.h"

#include <algorithm>
#include <array>
#include <bit>
#include <stdexcept>

namespace Puzzle::Match3 {

namespace {

// Maximum number of empty cells that are handled in the tick of a scan, and in each later tick.
constexpr int actionsOfScan = 60, actionsOfLaterTick = 40;

/// A piece waits for StickDelay before it falls. If it still has not fallen after this additional time and two more
/// scans (ticks may be long), the next cell that it can fall into has to wait for StickDelay again.
constexpr DeltaTime extraWait(50);
constexpr int extraScans = 2;

/// Returns the time in which a body falls a distance from rest.
Fixed FallTime(Fixed distance, Fixed acceleration) { return FixedMath::Sqrt(2 * distance / acceleration); }

/// Easing function for the part of an accelerated fall from `startTime` to `endTime`.
struct FallEase {
    Fixed startTime, endTime;

    Fixed operator()(Fixed t) const {
        const Fixed startValue = Trajectory::Quad(startTime);
        return (Trajectory::Quad(FixedMath::LerpUnclamped(startTime, endTime, t)) - startValue) /
               (Trajectory::Quad(endTime) - startValue);
    }
};

} // namespace

IGravityBoardComponent::IGravityBoardComponent(const Origin& origin, const GravityBoardComponentFeature& feature)
    : BoardComponent(origin), feature(feature) {}

void IGravityBoardComponent::OnInit() {
    BoardComponent::OnInit();
    Board& board = game.Board();
    auto& topology = *board.GetComponent<ITopologyBoardComponent>();
    for (Cell& cell : board.AllCells())
        entries.push_back({.Cell = &cell,
                           .Node = topology.GetNode(cell.Position()),
                           .Flow = cell.GetComponent<IGravityFlowCellComponent>(),
                           .Type = cell.GetComponent<ICellTypeCellComponent>(),
                           .InitialSpawner = cell.GetFirstObject<ISpawnerCellObject>()});
    state = &BoardState::Of(board);
    stability = board.GetComponent<IStabilityBoardComponent>();
    waitingLock = stability->CreateLock(this);
    connections += stability->BoardStabilityChanged.Subscribe([this](bool) { Wake(); });
}

void IGravityBoardComponent::OnRelease() {
    waitingLock->Release();
    BoardComponent::OnRelease();
}

ISpawnerCellObject* IGravityBoardComponent::CellEntry::Spawner() const {
    return InitialSpawner && !InitialSpawner->IsReleased() ? InitialSpawner : nullptr;
}

auto IGravityBoardComponent::At(const Puzzle::Cell& cell) const -> const CellEntry& {
    return entries[static_cast<std::size_t>(&cell - entries.front().Cell)];
}

void IGravityBoardComponent::Tick(DeltaTime) {
    RunActions(actionsOfLaterTick);
    if (!actions.empty()) return;
    if (stability->IsStable()) return Rest();
    ++scanIndex;
    Scan();
    RunActions(actionsOfScan);
}

void IGravityBoardComponent::Scan() {
    const int width = Owner()->Width(), height = Owner()->Height();
    const std::uint64_t rowMask = width < 64 ? (std::uint64_t{1} << width) - 1 : ~std::uint64_t{0};
    for (int y = 0; y < height; ++y)
        for (std::uint64_t empty = ~state->Solid().Row(y) & rowMask; empty;) {
            const int x = scanIndex % 2 ? std::countr_zero(empty) : 63 - std::countl_zero(empty);
            empty &= ~(std::uint64_t{1} << x);
            CellEntry& entry = entries[static_cast<std::size_t>(x * height + y)];
            if (entry.Cell->IsActive() && !entry.Cell->IsLocked() && entry.Type->Type() != CellType::Bank &&
                !entry.Flow->IsLocked())
                actions.push_back(&entry);
        }
    actions.push_back(nullptr);
}

void IGravityBoardComponent::RunActions(int count) {
    for (; count > 0 && nextAction < actions.size(); --count) {
        CellEntry* entry = actions[nextAction++];
        if (!entry)
            Settle();
        else if (state->MassIn(*entry->Cell))
            continue; // filled since the scan
        else if (entry->Spawner())
            FillFromSpawner(*entry);
        else
            FillFromNeighbour(*entry);
    }
    if (nextAction < actions.size()) return;
    actions.clear();
    nextAction = 0;
}

void IGravityBoardComponent::FillFromNeighbour(CellEntry& entry) {
    if (CellEntry* donor = FindDonor(entry)) Drop(*donor, entry);
}

auto IGravityBoardComponent::FindDonor(const CellEntry& to) -> CellEntry* {
    const auto edgeInScanOrder = [this](const Edges& edges, std::size_t i) {
        return edges[scanIndex % 2 ? i : edges.size() - 1 - i];
    };
    const Edges& direct = to.Node->IncomingDirectConnections();
    for (std::size_t i = 0; i < direct.size(); ++i)
        if (const IEdge* edge = edgeInScanOrder(direct, i);
            LeadsStraight(*edge) && CanTransit(edge->From.Cell, *to.Cell) && !edge->IsLocked())
            return &At(edge->From.Cell);

    const Edges& diagonal = to.Node->IncomingDiagonalConnections();
    for (std::size_t i = 0; i < diagonal.size(); ++i)
        if (const IEdge* edge = edgeInScanOrder(diagonal, i);
            LeadsDiagonally(*edge) && CanTransit(edge->From.Cell, *to.Cell) && !edge->IsLocked()) {
            if (!HasStableCeiling(*to.Cell)) return nullptr; // a piece may still fall in from above
            if (HasStableFloor(edge->From.Cell)) return &At(edge->From.Cell);
        }
    return nullptr;
}

bool IGravityBoardComponent::LeadsStraight(const IEdge& edge) const {
    return At(edge.From.Cell).Flow->Direction() == edge.DirectionIn;
}

bool IGravityBoardComponent::LeadsDiagonally(const IEdge& edge) const {
    const Direction flow = At(edge.From.Cell).Flow->Direction();
    return edge.DirectionIn == (flow | Rotate90CW(flow)) || edge.DirectionIn == (flow | Rotate90CCW(flow));
}

bool IGravityBoardComponent::CanTransit(const Cell& from, const Cell& to) const {
    const auto* move = state->MoveIn(from);
    if (!move || move->IsMoving() || move->IsLocked() || state->MassIn(to) || At(to).Spawner()) return false;
    if (!from.IsActive() || from.IsLocked() || !to.IsActive() || to.IsLocked()) return false;
    if (At(from).Flow->IsLocked() || At(to).Flow->IsLocked()) return false;

    const IMassCellObjectComponent& mass = *state->MassIn(from);
    const ICellObject& piece = *mass.Owner();
    const CellOffset step = to.Position() - from.Position();
    const Direction direction = ToDirection(step);
    if (mass.BlockDiagonalMove() && IsDiagonal(direction) && step == ToOffset(direction)) return false;
    // A piece that covers several cells only moves as a whole, out of the cell of its master.
    return piece.Owner() == &from && piece.BehaviourType() != CellObjectBehaviour::Slave &&
           (piece.BehaviourType() != CellObjectBehaviour::Master || CanMoveWithSlaves(direction, piece));
}

bool IGravityBoardComponent::CanMoveWithSlaves(Direction direction, const ICellObject& master) const {
    const auto hasRoomBeside = [&](CellOffset part) {
        const Cell* cell = Owner()->GetCell(GetAdjacent(master.Owner()->Position() + part, direction));
        if (!cell) return false;
        const IMassCellObjectComponent* mass = state->MassIn(*cell);
        return !mass || mass->Owner() == &master || mass->Owner()->Master() == &master;
    };
    return hasRoomBeside(CellOffset::Zero) && std::ranges::all_of(master.SlavesOffsets(), hasRoomBeside);
}

/// Visits cells, beginning with `start`: `addNeighbours` adds the neighbours of a cell to `searched`, and `classify`
/// decides for each of them whether the search goes on behind it. Returns false if a cell is unstable or if the search
/// runs in a circle.
template <class Classify, class AddNeighbours>
bool IGravityBoardComponent::HasStable(const Cell& start, Classify&& classify, AddNeighbours&& addNeighbours) const {
    ++searches;
    searched.assign(1, &At(start));
    for (std::size_t i = 0; i < searched.size(); ++i) {
        const CellEntry& entry = *searched[i];
        if (entry.LastSearch == searches) return false;
        if (i > 0) {
            const Probe result = classify(entry);
            if (result == Probe::Unstable) return false;
            if (result == Probe::Stable) continue;
        }
        entry.LastSearch = searches;
        addNeighbours(entry);
    }
    return true;
}

bool IGravityBoardComponent::HasStableFloor(const Cell& cell) const {
    return HasStable(
        cell,
        [this](const CellEntry& below) {
            if (!below.Cell->IsActive() || below.Spawner() || below.Flow->IsPinned()) return Probe::Stable;
            if (!state->MassIn(*below.Cell)) return Probe::Unstable;
            const auto* move = state->MoveIn(*below.Cell);
            return move && move->IsMoving() ? Probe::Unstable : Probe::LookFurther;
        },
        [this](const CellEntry& entry) {
            for (const IEdge* edge : entry.Node->DirectConnections())
                if (LeadsStraight(*edge) && !edge->IsLocked()) searched.push_back(&At(edge->To.Cell));
        });
}

bool IGravityBoardComponent::HasStableCeiling(const Cell& cell) const {
    return HasStable(
        cell,
        [this](const CellEntry& above) {
            if (!above.Cell->IsActive() || above.Flow->IsPinned()) return Probe::Stable;
            return state->MassIn(*above.Cell) || above.Spawner() ? Probe::Unstable : Probe::LookFurther;
        },
        [this](const CellEntry& entry) {
            for (const IEdge* edge : entry.Node->IncomingDirectConnections())
                if (LeadsStraight(*edge) && !edge->IsLocked()) searched.push_back(&At(edge->From.Cell));
        });
}

/// Lets the piece in `from` fall to `to`. A piece at rest must wait for StickDelay first: the first call only starts
/// the wait, and those of later scans do nothing until it is over.
void IGravityBoardComponent::Drop(CellEntry& from, const CellEntry& to) {
    IMoveCellObjectComponent& move = *state->MoveIn(*from.Cell);
    FallState& fall = move.Fall;
    if (fall.Phase != FallState::Falling) {
        if (fall.Phase == FallState::Resting) {
            fall.Phase = FallState::Waiting;
            fall.Start = game.CurrentTime() + feature.StickDelay.Value();
            fall.ScanIndex = scanIndex;
            waiting.push_back(&move);
        }
        if (fall.Start > game.CurrentTime()) return;
        std::erase(waiting, &move);
        fall.Phase = FallState::Resting;
    }

    to.Cell->Attach(*move.Owner());
    from.LastDeparted = &move;
    if (move.IsReleased()) return;

    const auto findEdgeToTarget = [&](const Edges& edges) {
        const auto edge = std::find_if(edges.rbegin(), edges.rend(), [&](auto* e) { return &e->To.Cell == to.Cell; });
        return edge == edges.rend() ? nullptr : *edge;
    };
    const IEdge* edge = findEdgeToTarget(from.Node->DirectConnections());
    if (!edge) edge = findEdgeToTarget(from.Node->DiagonalConnections());
    if (!edge) throw std::logic_error("No way from " + from.Cell->Position().ToString());

    if (edge->TrajectoryFactory) {
        const auto [points, timeFactor] = edge->TrajectoryFactory->GetTrajectory(*from.Cell, *to.Cell);
        return StartLeg(move, timeFactor, points);
    }
    // Two lines: from the old cell to its edge, and from the edge of the new cell to its centre. With a portal, the
    // piece jumps from the one to the other.
    const auto [x, y] = from.Cell->Position() - to.Cell->Position();
    const FixedVector2 start(x, y);
    StartLeg(move, 1,
             std::array{start + move.Offset(), start + ToFixedVector(edge->DirectionIn) / 2,
                        -ToFixedVector(edge->DirectionOut) / 2, FixedVector2::Zero});
}

/// Lets the spawner make a piece. The first call for an empty cell only starts the wait for StickDelay.
void IGravityBoardComponent::FillFromSpawner(CellEntry& entry) {
    if (!entry.IsSpawnQueued) {
        entry.IsSpawnQueued = true;
        entry.SpawnTime = game.CurrentTime() + feature.StickDelay.Value();
    }
    if (entry.SpawnTime > game.CurrentTime()) return;
    entry.IsSpawnQueued = false;
    entry.Spawner()->Spawn();

    IMoveCellObjectComponent* move = state->MoveIn(*entry.Cell);
    if (!move) return;
    if (const auto* previousPiece = entry.LastDeparted;
        previousPiece && previousPiece->Fall.Phase == FallState::Falling && !previousPiece->IsReleased()) {
        move->Fall = previousPiece->Fall;
        falling.push_back(move);
    }
    StartLeg(*move, 1, std::array{move->Offset() - ToFixedVector(entry.Flow->Direction()), FixedVector2::Zero});
}

/// Starts the next part of a fall, along lines as in IEdgeTrajectoryFactory. The piece keeps the speed that it has
/// reached.
void IGravityBoardComponent::StartLeg(IMoveCellObjectComponent& move, Fixed timeFactor,
                                      std::span<const FixedVector2> points) {
    FallState& fall = move.Fall;
    if (fall.Phase != FallState::Falling) {
        fall.Phase = FallState::Falling;
        fall.Distance = 0;
        falling.push_back(&move);
    }

    Fixed length;
    for (std::size_t i = 0; i + 1 < points.size(); i += 2) length += (points[i + 1] - points[i]).Length();

    const Fixed acceleration = feature.SpeedAccel.Value(), maxSpeedDistance = feature.SpeedMax.Value();
    const bool isFastest = fall.Distance > maxSpeedDistance;
    const Fixed startDistance = isFastest ? maxSpeedDistance : fall.Distance;
    const FallEase ease{FallTime(startDistance, acceleration), FallTime(startDistance + length, acceleration)};
    const Fixed duration = (ease.endTime - ease.startTime) / timeFactor;

    auto trajectory = std::make_unique<PiecewiseTrajectory>(duration, isFastest ? Trajectory::Ease(Trajectory::Linear)
                                                                                : Trajectory::Ease(ease));
    for (std::size_t i = 0; i + 1 < points.size(); i += 2) trajectory->AddPiece(points[i], points[i + 1], 1);
    move.StartMove(GravityBoardComponentFeature::MoveCause, std::move(trajectory),
                   {.OnHold = [&fall, length] { fall.Distance += length; }});
}

/// Runs after the actions of a scan. Stops pieces that have landed, and gives up on pieces that have waited in vain:
/// these must wait for StickDelay again.
void IGravityBoardComponent::Settle() {
    std::erase_if(waiting, [&](IMoveCellObjectComponent* move) {
        const bool isForgotten = move->IsReleased() || (game.CurrentTime() > move->Fall.Start + extraWait &&
                                                        scanIndex >= move->Fall.ScanIndex + extraScans);
        if (isForgotten) move->Fall.Phase = FallState::Resting;
        return isForgotten;
    });

    landed.clear();
    std::erase_if(falling, [&](IMoveCellObjectComponent* move) {
        if (move->IsHolding()) landed.push_back(move);
        return move->IsHolding() || move->IsReleased();
    });
    for (IMoveCellObjectComponent* move : landed) {
        move->Fall.Phase = FallState::Resting;
        move->StopMove();
    }
    waitingLock->SetState(!waiting.empty());
}

void IGravityBoardComponent::AddState(StateDigest& digest) const {
    digest.Add(scanIndex);
    digest.Add(actions.size() - nextAction);
    for (const CellEntry& entry : entries)
        if (entry.IsSpawnQueued) digest.Add(entry.SpawnTime.Milliseconds);
}

} // namespace Puzzle::Match3
