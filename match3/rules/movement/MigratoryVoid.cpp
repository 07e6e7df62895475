/*
 * Lets pieces fall across rows of voids by adding direct edges to the topology. BuildRoutes()
 * follows gravity through the voids and returns a track for each cell that feeds them. OnInit()
 * turns each track into an edge and keeps the single steps beneath it, Tick() carries the locks of
 * these steps over to the edge, and GetTrajectory() gives the path on which a piece is drawn.
 */
#include "match3/rules/movement/MigratoryVoid.h"

#include "base/Find.h"
#include "match3/rules/movement/GravityFlow.h"
#include "puzzle/tools/ObjectControls.h"

#include <algorithm>
#include <stdexcept>

namespace Puzzle::Match3 {

namespace {

bool HasVoid(const Cell* cell) { return cell && cell->GetFirstObject<IMigratoryVoidCellObject>(); }

FixedVector2 ToVector(CellOffset offset) { return {offset.X, offset.Y}; }

} // namespace

std::vector<std::shared_ptr<ICellObjectActions>> MigratoryVoidCellObjectFeature::GetEditorActions(Game&) const {
    return {std::make_shared<OnOffCellObjectFeatureControl>(
        EntityType(), std::make_shared<MigratoryVoidCellObjectData>(), "Пролетаемая пустота")};
}

void MigratoryVoidCellObjectFeature::CheckObjectState(const IMigratoryVoidCellObject& object,
                                                      ProblemList& reporter) const {
    if (object.CanBeAttachedTo(*object.Owner())) return;
    reporter.Error("Migratory void cannot be attached to this cell: " + object.Owner()->Position().ToString());
    const_cast<IMigratoryVoidCellObject&>(object).Release(); // the designer has made the cell active again
}

std::vector<MigratoryVoidRoute> IMigratoryVoidBoardComponent::BuildRoutes() const {
    std::vector<MigratoryVoidRoute> routes;
    for (Cell& start : game.Board().AllCells()) {
        // Begins with voids that no other void leads to. A closed circle has none, and is ignored.
        if (!HasVoid(&start) || std::ranges::any_of(GetFlowInputs(start), HasVoid)) continue;
        std::vector<Cell*> voids;
        Cell* cell = &start;
        for (; HasVoid(cell); cell = GetFlowOutput(*cell)) {
            // A track that starts outside a circle can still run into one: A leads to B, B to C,
            // and C back to B. A void without gravity leads to itself. Without this check the loop
            // would not end.
            if (Base::Contains(voids, cell))
                throw std::runtime_error("Migratory void on cell " + cell->Position().ToString() +
                                         " already present in the track");
            voids.push_back(cell);
        }
        // The loop stops at the first cell without a void, or at null if the track leaves the
        // board.
        if (!cell || !cell->IsActive())
            throw std::runtime_error("Migratory void track output cell must be active! Cell: " +
                                     (cell ? cell->Position() : CellPosition::Invalid).ToString());
        for (auto entry = voids.begin(); entry != voids.end(); ++entry)
            for (Cell* input : GetFlowInputs(**entry)) {
                if (HasVoid(input)) continue;
                MigratoryVoidRoute route{{input}};
                route.Track.insert(route.Track.end(), entry, voids.end());
                route.Track.push_back(cell);
                routes.push_back(std::move(route));
            }
    }
    return routes;
}

void IMigratoryVoidBoardComponent::OnInit() {
    BoardComponent::OnInit();
    if (game.IsEditorMode()) return;
    auto& topology = *game.Board().GetComponent<ITopologyBoardComponent>();
    const auto nodeOf = [&](const Cell* cell) { return topology.GetNode(cell->Position()); };
    for (MigratoryVoidRoute& route : BuildRoutes()) {
        // These refer to cells of the board, not to the route, so they stay valid when the route
        // is moved from below.
        Cell &input = route.InputCell(), &output = route.OutputCell();
        std::vector<const IEdge*> steps;
        for (std::size_t i = 1; i < route.Track.size(); ++i)
            for (const IEdge* edge : nodeOf(route.Track[i - 1])->DirectConnections())
                if (&edge->To == nodeOf(route.Track[i])) steps.push_back(edge);
        IEdge& edge =
            nodeOf(&input)->ConnectTo(*nodeOf(&output), GetFlowDirection(input), GetFlowDirection(output), this);
        routes.push_back({std::move(route), &edge, std::move(steps)});
    }
}

void IMigratoryVoidBoardComponent::Tick(DeltaTime) {
    // Routes are added only in OnInit(), so an empty list stays empty and there is nothing to
    // watch.
    if (routes.empty()) return Rest();
    for (ActiveRoute& route : routes) {
        const bool isLocked = std::ranges::any_of(route.Steps, [](const IEdge* step) { return step->IsLocked(); });
        // The lock exists exactly while the edge is closed, so equality means that nothing has
        // changed since the last tick.
        if (isLocked == (route.Lock != nullptr)) continue;
        if (isLocked) {
            // Both sides share one lock, so a single Release() is enough for them. Each closing
            // makes a new lock, as the old one has been released.
            route.Lock = std::make_shared<ReleasableLock>();
            route.Edge->AddLockLeft(route.Lock);
            route.Edge->AddLockRight(route.Lock);
        } else {
            std::exchange(route.Lock, nullptr)->Release();
        }
    }
}

std::pair<std::vector<FixedVector2>, Fixed> IMigratoryVoidBoardComponent::GetTrajectory(const Cell& from,
                                                                                        const Cell& to) const {
    for (const ActiveRoute& route : routes) {
        const auto& track = route.Route.Track;
        if (track.front() != &from || track.back() != &to) continue;
        std::vector<FixedVector2> points;
        Fixed length;
        // Points are relative to the target cell, and each step adds its start and its end. A
        // track (2,5), (2,4), (2,3) gives (0,2), (0,1), (0,1), (0,0) and the length 2.
        for (std::size_t i = 1; i < track.size(); ++i) {
            points.push_back(ToVector(track[i - 1]->Position() - to.Position()));
            points.push_back(ToVector(track[i]->Position() - to.Position()));
            length += (points.back() - points[points.size() - 2]).Length();
        }
        return {std::move(points), length}; // the more voids a piece crosses, the faster it is
    }
    return {};
}

void MigratoryVoidBoardComponentFeature::CheckComponentState(const IMigratoryVoidBoardComponent& component,
                                                             ProblemList& reporter) const {
    try {
        // The routes are thrown away; only the exception matters. It ends the search, so one bad
        // track is reported at a time.
        component.BuildRoutes();
    } catch (const std::exception& error) {
        reporter.Error(error.what());
    }
}

} // namespace Puzzle::Match3
