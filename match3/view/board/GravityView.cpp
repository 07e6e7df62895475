/*
 * Makes pieces sway in a ring that widens from the average landing place. Landings are summed
 * until the board becomes stable; StartWave then turns the sum into a center and empties it for
 * the next fall. OnUpdate widens the ring and sways what it has just crossed.
 */
#include "match3/view/board/GravityView.h"

#include "match3/rules/board/Handling.h"
#include "match3/rules/elements/CellParameters.h"
#include "match3/rules/movement/Stability.h"
#include "match3/view/animation/Vectors.h"
#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/binding/ViewContext.h"
#include "match3/view/pieces/CellObjectView.h"

namespace Puzzle::Match3 {

void GravityBoardComponentView::OnInit() {
    BoardComponentView::OnInit();
    landedSum = {};
    landedCount = 0;
    radius = -1;
    if (Context().IsEditor()) return;
    modelEvents +=
        GetBoard().GetComponent<IStabilityBoardComponent>()->BoardStabilityChanged.Subscribe([this](bool isStable) {
            if (isStable) StartWave();
        });
}

void GravityBoardComponentView::AddLanded(const Cell& cell) {
    landedSum += ToVector(cell.Position());
    ++landedCount;
}

void GravityBoardComponentView::StartWave() {
    if (landedCount >= leastPieces && GetBoard().IsGameplayStarted()) {
        // Landings at (1, 0), (2, 0) and (3, 1) add up to (6, 1) and give the center (2, 0.33).
        center = landedSum / static_cast<float>(landedCount);
        radius = 0;
    }
    // Cleared even if no wave started, so that small falls don't add up to one.
    landedSum = {};
    landedCount = 0;
}

void GravityBoardComponentView::OnUpdate(DeltaTime dTime) {
    constexpr float Speed = 16, MaxRadius = 4.5f; // cells per second; cells
    BoardComponentView::OnUpdate(dTime);
    if (radius < 0) return;
    const float previousRadius = radius;
    radius += Speed * dTime.FloatSeconds();
    for (const Cell& cell : GetBoard().AllCells()) {
        const float distance = (ToVector(cell.Position()) - center).Length();
        // The range is half-open, so a cell sways once per wave. A step of 0.05 s adds 0.8: a cell
        // at distance 1 is outside [0, 0.8) and sways in [0.8, 1.6).
        if (distance >= previousRadius && distance < radius && distance <= MaxRadius) SwayPieceIn(cell);
    }
    if (radius > MaxRadius) radius = -1;
}

void GravityBoardComponentView::SwayPieceIn(const Cell& cell) const {
    const auto* parameters = cell.GetComponent<IParametersComponent>();
    const ICellObject* top = parameters ? parameters->FindTopObject<TapableFeatureParameter>() : nullptr;
    if (auto* view = Owner().FindView<CellObjectView>(top)) view->WindShake();
}

} // namespace Puzzle::Match3
