#include "match3/view/elements/DartView.h"

#include "engine/scene/SceneObject.h"
#include "match3/rules/kinds/Dart.h"
#include "match3/rules/kinds/ShootingRange.h"
#include "match3/view/animation/Vectors.h"
#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/binding/GameViewBinding.h"

#include <algorithm>
#include <cmath>

namespace Puzzle::Match3 {

using Base::Vector3;

void DartView::Describe(Base::Fields& f) {
    ChipView::Describe(f);
    f("hit", hit)("artAngle", artAngle);
}

void DartView::OnInit() {
    ChipView::OnInit();
    path = nullptr;
    Object().SetLocalEuler({});
    events += static_cast<const IDartCellObject&>(Observer())
                  .StartFlyToTarget.Subscribe([this](const std::shared_ptr<const IPath>& way, DeltaTime time) {
                      path = way;
                      duration = time;
                      flown = DeltaTime::Zero;
                      Sorter.SetActiveOn2(5);
                      PlayOwn("Activate");
                  });
}

void DartView::OnDied() {
    const auto* range = Game().Observer().Board().GetComponent<IShootingRangeBoardComponent>();
    if (!range || !range->HasPositions()) ChipView::OnDied(); // else it is about to fly
}

void DartView::OnUpdate(DeltaTime dTime) {
    ChipView::OnUpdate(dTime);
    if (!path) return;
    flown = std::min(flown + dTime, duration);
    const Fixed at = path->GetLength() * Fixed(flown.FloatSeconds() / std::max(duration.FloatSeconds(), 0.001f));
    const Base::Vector2 way = ToVector(path->GetDir(at));
    Object().SetLocalPosition(CellViewPosition() + Vector3(ToVector(path->GetPos(at))));
    Object().SetLocalEuler({0, 0, std::atan2(way.y, way.x) * Base::RadiansToDegrees - artAngle});
    if (flown < duration) return;
    path = nullptr;
    if (Engine::SceneObject* effect = PlayVFX(hit, Object().Parent()))
        effect->SetLocalPosition(Object().LocalPosition());
    PlayOwn("Hit");
    Finish();
}

} // namespace Puzzle::Match3
