#include "match3/view/board/SpawnViews.h"

#include "engine/scene/SceneObject.h"
#include "match3/rules/elements/GrowingAnimation.h"
#include "match3/view/animation/TransformAnimations.h"
#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/binding/GameViewBinding.h"
#include "match3/view/binding/ViewContext.h"
#include "match3/view/pool/EffectAwaiter.h"
#include "match3/view/pool/ObjectPool.h"
#include "puzzle/game/Game.h"

#include <algorithm>

namespace Puzzle::Match3 {

namespace {

constexpr int RootLayer = 0, RotateLayer = 3;

} // namespace

void MoveSpawnViewComponent::SpawnFromPosition(CellPosition from) {
    if (Override) return Override(from);
    if (BeforeSpawn) BeforeSpawn();
    const CellOffset way = from - piece.CellPosition();
    const auto movement = flight({static_cast<float>(way.X), static_cast<float>(way.Y)});
    animator.AddAnimation("ProcessSpawnFromPosition", RootLayer, movement);
    ReleaseTrail();
    if (const auto& effect = Context().MoveSpawnVfx)
        trail = &Context().ObjectPool().GetObject(*effect, piece.Game().Object());
    actions.AddAction("fly_to", movement->Duration(), [this] { Land(); });
}

void MoveSpawnViewComponent::OnUpdate(DeltaTime dTime) {
    if (trail) trail->SetPosition(piece.Object().Position());
    actions.Update(dTime);
}

void MoveSpawnViewComponent::OnBeforeDestroy() {
    actions.Clear();
    ReleaseTrail();
}

void MoveSpawnViewComponent::ReleaseTrail() {
    if (trail) Context().FXDestroyAwaiter().PutFx(*trail);
    trail = nullptr;
}

void MoveSpawnViewComponent::Land() {
    ReleaseTrail();
    animator.AddAnimation("spawnBounce", RootLayer, landing);
    animator.AddAnimation("spawnBounceRotate", RotateLayer,
                          std::make_shared<RestrictLayersAnimation>(landing, RestrictLayersAnimation::Parts::Rotate));
    if (AfterSpawn) AfterSpawn();
}

void GrowingAnimationViewComponent::OnInit() {
    const ICellObject& object = piece.Observer();
    const auto* component = object.GetComponent<IGrowingAnimationCellObjectComponent>();
    const Cell* cell = object.Owner();
    if (Context().IsEditor() || !component || !cell || piece.Game().Observer().Board().IsGameplayStarted()) return;
    if (cell->FindTopObject() != &object) return; // it cannot be seen
    animator.AddAnimation("growingInit", RootLayer,
                          std::make_shared<ConstTransformAnimation>(TransformPose{{}, {}, Base::Vector3::Zero}));
    start = component->AnimationStart.Subscribe([this] {
        animator.CancelAnimation("growingInit", RootLayer);
        animator.AddAnimation("growing", RootLayer, growth);
    });
}

} // namespace Puzzle::Match3
