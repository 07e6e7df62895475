#include "match3/screen/finish/LevelFinishSequenceView.h"

#include "engine/scene/SceneObject.h"
#include "match3/screen/goals/GoalsView.h"
#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/binding/ViewContext.h"
#include "match3/view/feedback/Feedback.h"
#include "match3/view/pool/ObjectPool.h"

namespace Puzzle::Match3 {

void LevelFinishSequenceView::OnInit() {
    modelEvents += Rule().ReplaceObjectStarted.Subscribe(
        [this](const Cell& cell, int movesLeft, DeltaTime duration) { Send(cell, movesLeft, duration); });
}

void LevelFinishSequenceView::Send(const Cell& cell, int movesLeft, DeltaTime duration) {
    auto* goals = Owner().GetBoardComponent<GoalsView>();
    if (goals) goals->ShowMovesLeft(movesLeft);
    const Engine::SceneObject* counter = goals ? goals->MovesCounter() : nullptr;
    if (!counter || !trail) return;
    Engine::SceneObject& flying = Context().ObjectPool().GetObject(*trail, Owner().Object());
    const Base::Vector3 from = Owner().Object().WorldToLocal(counter->Position());
    flying.SetLocalPosition({from.x, from.y, 0});
    flights.Add(flying, Owner().CellPositionToViewPosition(cell.Position()), duration);
    if (auto* feedback = Context().GetCustomObject<IFeedback>()) feedback->Play("FinishSequenceTrailSpawned");
}

void LevelFinishSequenceView::OnUpdate(DeltaTime dTime) {
    BoardComponentView::OnUpdate(dTime);
    flights.Update(dTime);
}

void LevelFinishSequenceView::OnBeforeDestroy() {
    flights.Clear();
    BoardComponentView::OnBeforeDestroy();
}

} // namespace Puzzle::Match3
