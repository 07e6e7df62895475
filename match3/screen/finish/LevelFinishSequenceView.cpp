/*
 * Shows how remaining moves turn into bonus pieces at the end of a level. When a replacement
 * starts, the old piece is scheduled to vanish and a move is scheduled to leave the counter, both
 * timed to finish when the replacement does. A booster spawned in the game sends its move at once.
 * When the replacement is finished, the new piece bounces. `flights` moves the objects and returns
 * them to the pool.
 */
#include "match3/screen/finish/LevelFinishSequenceView.h"

#include "engine/scene/SceneObject.h"
#include "match3/screen/goals/GoalsView.h"
#include "match3/view/animation/DefaultAnimations.h"
#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/binding/ViewContext.h"
#include "match3/view/pieces/CellObjectView.h"
#include "match3/view/pool/ObjectPool.h"

#include <string>

namespace Puzzle::Match3 {

void LevelFinishSequenceView::OnInit() {
    modelEvents += Rule().ReplaceObjectStarted.Subscribe([this](const Cell& cell, int movesLeft, DeltaTime duration) {
        constexpr DeltaTime Start(ILevelFinishSequenceBoardComponent::MoveStartMs);
        HidePiece(cell, duration);
        // The flight gets what is left after the delay: a replacement of 800 ms with a start at
        // 200 ms leaves 600 ms. The name contains the number of moves, which keeps the actions of
        // overlapping replacements apart.
        ActionScheduler.AddAction(
            "move" + std::to_string(movesLeft), Start,
            [this, to = cell.Position(), movesLeft, flight = duration - Start] { SendMove(to, movesLeft, flight); });
    });
    modelEvents +=
        Rule().InGameBoosterSpawned.Subscribe([this](CellPosition cell, int movesLeft) { SendMove(cell, movesLeft); });
    modelEvents += Rule().ReplaceObjectFinished.Subscribe([this](const ICellObject& piece) { PlayLanding(piece); });
}

CellObjectView* LevelFinishSequenceView::Find(const ICellObject* piece) const {
    return Owner().FindView<CellObjectView>(piece);
}

void LevelFinishSequenceView::SendMove(CellPosition cell, int movesLeft, std::optional<DeltaTime> duration) {
    auto* goals = Owner().GetBoardComponent<GoalsView>();
    // The counter changes as the move leaves it, even if no flight can be shown.
    if (goals) goals->ShowMovesLeft(movesLeft);
    const Engine::SceneObject* counter = goals ? goals->MovesCounter() : nullptr;
    if (!counter || !move) return;
    Engine::SceneObject& flying = Context().ObjectPool().GetObject(*move, Owner().Object());
    const Base::Vector3 from = Owner().Object().WorldToLocal(counter->Position());
    const Base::Vector3 to = Owner().CellPositionToViewPosition(cell);
    // The flight has the cell as its origin, so its start is given relative to the cell: a counter
    // at (-3, 6) and a cell at (1, 2) give (-4, 4). Leaving out z keeps the flight in the plane of
    // the cell.
    const Base::Vector3 offset(from.x - to.x, from.y - to.y);
    const auto flight = Context().Animations->finishMove.ConstructMove(offset, duration);
    // Passing the animation's own duration means that CellFlights neither delays nor speeds it up.
    flights.Add(Context(), flying, to, {flight}, flight->Duration());
    Context().Play("FinishSequenceTrailSpawned");
}

void LevelFinishSequenceView::HidePiece(const Cell& cell, DeltaTime duration) {
    const Animation vanishing = Context().Animations->objectDespawned;
    const ICellObject* piece = cell.FindTopObject();
    // Starts late enough to end with the replacement: 300 ms of vanishing in 800 ms begin after
    // 500 ms. The cell is captured by reference and must outlive the action.
    ActionScheduler.AddAction("despawn" + cell.Position().ToString(), duration - vanishing->Duration(),
                              [this, &cell, piece, vanishing] {
                                  // The cell may hold another piece by now, which must not vanish.
                                  // The old pointer is only compared, and is used for the search
                                  // only if it is still the top object.
                                  CellObjectView* view = cell.FindTopObject() == piece ? Find(piece) : nullptr;
                                  if (view) view->PlayBounce(vanishing, {.endless = true}); // stays invisible
                              });
}

void LevelFinishSequenceView::PlayLanding(const ICellObject& piece) const {
    if (CellObjectView* view = Find(&piece)) view->PlayBounce(Context().Animations->boosterSpawn);
}

void LevelFinishSequenceView::OnUpdate(DeltaTime dTime) {
    BoardComponentView::OnUpdate(dTime);
    flights.Update(Context(), dTime);
}

void LevelFinishSequenceView::OnBeforeDestroy() {
    flights.Clear();
    BoardComponentView::OnBeforeDestroy();
}

} // namespace Puzzle::Match3
