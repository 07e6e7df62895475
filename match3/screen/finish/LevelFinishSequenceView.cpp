#include "match3/screen/finish/LevelFinishSequenceView.h"

#include "engine/scene/SceneObject.h"
#include "match3/screen/goals/GoalsView.h"
#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/binding/ViewContext.h"
#include "match3/view/feedback/Feedback.h"
#include "match3/view/pool/ObjectPool.h"

#include <algorithm>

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
    flights.push_back({&flying,
                       {from.x, from.y, 0},
                       Owner().CellPositionToViewPosition(cell.Position()),
                       0,
                       duration.FloatSeconds()});
    if (auto* feedback = Context().GetCustomObject<IFeedback>()) feedback->Play("FinishSequenceTrailSpawned");
}

void LevelFinishSequenceView::OnUpdate(DeltaTime dTime) {
    BoardComponentView::OnUpdate(dTime);
    std::erase_if(flights, [&](Flight& flight) {
        flight.Time += dTime.FloatSeconds();
        const float t = std::min(flight.Time / flight.Duration, 1.0f), eased = t * t * (3 - 2 * t);
        if (t >= 1) {
            if (flight.Trail) DestroyWithPool(*flight.Trail);
            return true;
        }
        const Base::Vector3 bow(4 * height * t * (1 - t) * (flight.From.x > flight.To.x ? 1.0f : -1.0f), 0, 0);
        if (flight.Trail) flight.Trail->SetLocalPosition(flight.From + (flight.To - flight.From) * eased + bow);
        return false;
    });
}

void LevelFinishSequenceView::OnBeforeDestroy() {
    for (const Flight& flight : flights)
        if (flight.Trail) DestroyWithPool(*flight.Trail);
    flights.clear();
    BoardComponentView::OnBeforeDestroy();
}

} // namespace Puzzle::Match3
