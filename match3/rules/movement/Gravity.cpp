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

/// Easing function for the part of an accelerated fall between the times `start` and `end`.
struct FallEase {
    Fixed start, end;

    Fixed operator()(Fixed t) const {
        const Fixed before = Trajectory::Quad(start);
        return (Trajectory::Quad(FixedMath::LerpUnclamped(start, end, t)) - before) / (Trajectory::Quad(end) - before);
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
        places.push_back({&cell, topology.GetNode(cell.Position()), cell.GetComponent<IGravityFlowCellComponent>(),
                          cell.GetComponent<ICellTypeCellComponent>(), cell.GetFirstObject<ISpawnerCellObject>()});
    state = &BoardState::Of(board);
    stability = board.GetComponent<IStabilityBoardComponent>();
    waitingLock = stability->CreateLock(this);
    connections += stability->BoardStabilityChanged.Subscribe([this](bool) { Wake(); });
}

void IGravityBoardComponent::OnRelease() {
    waitingLock->Release();
    BoardComponent::OnRelease();
}

ISpawnerCellObject* IGravityBoardComponent::Place::Spawner() const {
    return OwnSpawner && !OwnSpawner->IsReleased() ? OwnSpawner : nullptr;
}

auto IGravityBoardComponent::At(const Puzzle::Cell& cell) const -> const Place& {
    return places[static_cast<std::size_t>(&cell - places.front().Cell)];
}

void IGravityBoardComponent::Tick(DeltaTime) {
    Run(actionsOfLaterTick);
    if (!actions.empty()) return;
    if (stability->IsStable()) return Rest();
    ++scanIndex;
    Scan();
    Run(actionsOfScan);
}

void IGravityBoardComponent::Scan() {
    const int width = Owner()->Width(), height = Owner()->Height();
    const std::uint64_t wholeRow = width < 64 ? (std::uint64_t{1} << width) - 1 : ~std::uint64_t{0};
    for (int y = 0; y < height; ++y)
        for (std::uint64_t empty = ~state->Solid().Row(y) & wholeRow; empty;) {
            const int x = scanIndex % 2 ? std::countr_zero(empty) : 63 - std::countl_zero(empty);
            empty &= ~(std::uint64_t{1} << x);
            Place& place = places[static_cast<std::size_t>(x * height + y)];
            if (place.Cell->IsActive() && !place.Cell->IsLocked() && place.Type->Type() != CellType::Bank &&
                !place.Flow->IsLocked())
                actions.push_back(&place);
        }
    actions.push_back(nullptr);
}

void IGravityBoardComponent::Run(int count) {
    for (; count > 0 && nextAction < actions.size(); --count) {
        Place* place = actions[nextAction++];
        if (!place)
            Settle();
        else if (state->MassIn(*place->Cell))
            continue; // filled since the scan
        else if (place->Spawner())
            FillFromSpawner(*place);
        else
            FillFromNeighbour(*place);
    }
    if (nextAction < actions.size()) return;
    actions.clear();
    nextAction = 0;
}

void IGravityBoardComponent::FillFromNeighbour(Place& place) {
    if (Place* donor = FindDonor(place)) Drop(*donor, place);
}

auto IGravityBoardComponent::FindDonor(const Place& to) -> Place* {
    const auto inTurn = [this](const Edges& edges, std::size_t i) {
        return edges[scanIndex % 2 ? i : edges.size() - 1 - i];
    };
    const Edges& direct = to.Node->IncomingDirectConnections();
    for (std::size_t i = 0; i < direct.size(); ++i)
        if (const IEdge* edge = inTurn(direct, i);
            LeadsStraight(*edge) && CanTransit(edge->From.Cell, *to.Cell) && !edge->IsLocked())
            return &At(edge->From.Cell);

    const Edges& diagonal = to.Node->IncomingDiagonalConnections();
    for (std::size_t i = 0; i < diagonal.size(); ++i)
        if (const IEdge* edge = inTurn(diagonal, i);
            LeadsAside(*edge) && CanTransit(edge->From.Cell, *to.Cell) && !edge->IsLocked()) {
            if (!HasStableCeiling(*to.Cell)) return nullptr;
            if (HasStableFloor(edge->From.Cell)) return &At(edge->From.Cell);
        }
    return nullptr;
}

bool IGravityBoardComponent::LeadsStraight(const IEdge& edge) const {
    return At(edge.From.Cell).Flow->Direction() == edge.DirectionIn;
}

bool IGravityBoardComponent::LeadsAside(const IEdge& edge) const {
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

/// Visits cells, beginning with `start`: `next` adds the neighbours of a cell to `searched`, and `ask` decides for each
/// of them whether the search goes on behind it. Returns false if a cell is unstable or if the way leads in a circle.
template <class Ask, class Next>
bool IGravityBoardComponent::HasStable(const Cell& start, Ask&& ask, Next&& next) const {
    ++searches;
    searched.assign(1, &At(start));
    for (std::size_t i = 0; i < searched.size(); ++i) {
        const Place& place = *searched[i];
        if (place.LastSearch == searches) return false;
        if (i > 0) {
            const Probe answer = ask(place);
            if (answer == Probe::Unstable) return false;
            if (answer == Probe::Stable) continue;
        }
        place.LastSearch = searches;
        next(place);
    }
    return true;
}

bool IGravityBoardComponent::HasStableFloor(const Cell& cell) const {
    return HasStable(
        cell,
        [this](const Place& below) {
            if (!below.Cell->IsActive() || below.Spawner() || below.Flow->IsPinned()) return Probe::Stable;
            if (!state->MassIn(*below.Cell)) return Probe::Unstable;
            const auto* move = state->MoveIn(*below.Cell);
            return move && move->IsMoving() ? Probe::Unstable : Probe::LookFurther;
        },
        [this](const Place& place) {
            for (const IEdge* edge : place.Node->DirectConnections())
                if (LeadsStraight(*edge) && !edge->IsLocked()) searched.push_back(&At(edge->To.Cell));
        });
}

bool IGravityBoardComponent::HasStableCeiling(const Cell& cell) const {
    return HasStable(
        cell,
        [this](const Place& above) {
            if (!above.Cell->IsActive() || above.Flow->IsPinned()) return Probe::Stable;
            return state->MassIn(*above.Cell) || above.Spawner() ? Probe::Unstable : Probe::LookFurther;
        },
        [this](const Place& place) {
            for (const IEdge* edge : place.Node->IncomingDirectConnections())
                if (LeadsStraight(*edge) && !edge->IsLocked()) searched.push_back(&At(edge->From.Cell));
        });
}

void IGravityBoardComponent::Drop(Place& from, const Place& to) {
    IMoveCellObjectComponent& move = *state->MoveIn(*from.Cell);
    FallState& fall = move.Fall;
    if (fall.Phase != FallState::Falling) {
        if (fall.Phase == FallState::Resting) {
            fall.Phase = FallState::Waiting;
            fall.Start = game.CurrentTime() + feature.StickDelay.Value();
            fall.FoundBy = scanIndex;
            waiting.push_back(&move);
        }
        if (fall.Start > game.CurrentTime()) return;
        std::erase(waiting, &move);
        fall.Phase = FallState::Resting;
    }

    to.Cell->Attach(*move.Owner());
    from.LastLeft = &move;
    if (move.IsReleased()) return;

    const auto wayTo = [&](const Edges& edges) {
        const auto way = std::find_if(edges.rbegin(), edges.rend(), [&](auto* e) { return &e->To.Cell == to.Cell; });
        return way == edges.rend() ? nullptr : *way;
    };
    const IEdge* edge = wayTo(from.Node->DirectConnections());
    if (!edge) edge = wayTo(from.Node->DiagonalConnections());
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

void IGravityBoardComponent::FillFromSpawner(Place& place) {
    if (!place.IsSpawnQueued) {
        place.IsSpawnQueued = true;
        place.SpawnTime = game.CurrentTime() + feature.StickDelay.Value();
    }
    if (place.SpawnTime > game.CurrentTime()) return;
    place.IsSpawnQueued = false;
    place.Spawner()->Spawn();

    IMoveCellObjectComponent* move = state->MoveIn(*place.Cell);
    if (!move) return;
    if (const auto* ahead = place.LastLeft; ahead && ahead->Fall.Phase == FallState::Falling && !ahead->IsReleased()) {
        move->Fall = ahead->Fall;
        falling.push_back(move);
    }
    StartLeg(*move, 1, std::array{move->Offset() - ToFixedVector(place.Flow->Direction()), FixedVector2::Zero});
}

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

    const Fixed acceleration = feature.SpeedAccel.Value(), cap = feature.SpeedMax.Value();
    const bool isFastest = fall.Distance > cap;
    const Fixed before = isFastest ? cap : fall.Distance;
    const FallEase ease{FallTime(before, acceleration), FallTime(before + length, acceleration)};
    const Fixed duration = (ease.end - ease.start) / timeFactor;

    auto trajectory = std::make_unique<PiecewiseTrajectory>(duration, isFastest ? Trajectory::Ease(Trajectory::Linear)
                                                                                : Trajectory::Ease(ease));
    for (std::size_t i = 0; i + 1 < points.size(); i += 2) trajectory->AddPiece(points[i], points[i + 1], 1);
    move.StartMove(GravityBoardComponentFeature::MoveCause, std::move(trajectory),
                   {.OnHold = [&fall, length] { fall.Distance += length; }});
}

void IGravityBoardComponent::Settle() {
    std::erase_if(waiting, [&](IMoveCellObjectComponent* move) {
        const bool isForgotten = move->IsReleased() || (game.CurrentTime() > move->Fall.Start + extraWait &&
                                                        scanIndex >= move->Fall.FoundBy + extraScans);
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
    for (const Place& place : places)
        if (place.IsSpawnQueued) digest.Add(place.SpawnTime.Milliseconds);
}

} // namespace Puzzle::Match3
