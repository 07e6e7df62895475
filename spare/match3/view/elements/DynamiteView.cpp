/*
 * Drives the animations and the life of one stick, and picks random points in a ring. Damage()
 * only starts the clip; the animator's finish signal later leads through OnAnimationFinished() to
 * Destroy(). The object itself goes back to its pool in Clear().
 */
#include "spare/match3/view/elements/DynamiteView.h"

#include "base/Random.h"
#include "engine/app/Application.h"
#include "match3/view/pool/ObjectPool.h"

#include <cmath>
#include <utility>

namespace Puzzle::Match3 {

DynamiteView::DynamiteView(Engine::SceneObject& root, int index)
    : root(&root), animator(root.GetBelow<IMeshAnimator>()), index(index) {
    finished = animator->OnAnimationFinished.Subscribe([this](auto&&...) { OnAnimationFinished(); });
    animator->LaunchAnimation(AnimationMode::SetTrack, Idle);
}

void DynamiteView::Damage() {
    isDestroying = true;
    animator->LaunchAnimation(AnimationMode::SetTrack, Damaged);
}

void DynamiteView::Activate() {
    activated = true;
    root->SetActive(false);
    animator->LaunchAnimation(AnimationMode::SetTrack, Damaged);
}

void DynamiteView::Tap(const MeshAnimation& clip) {
    // Damage from Activate() sets no destroying flag, so the running clip is checked as well.
    if (isDestroying || isDestroyed || animator->IsPlaying(Damaged.trackId, Damaged.clipName)) return;
    animator->LaunchAnimation(AnimationMode::SetTrack, clip);
}

void DynamiteView::OnAnimationFinished() {
    // Clips started by Tap() or Activate() also end here, and must not mark the stick as
    // destroyed.
    if (isDestroying) Destroy();
}

void DynamiteView::Destroy() {
    if (!std::exchange(isDestroyed, true)) finished = {};
}

void DynamiteView::Clear() {
    if (!root) return;
    // Undoes the hiding by Activate() before the pool gets the object.
    root->SetActive(true);
    DestroyWithPool(*root);
}

Base::Vector2 GetPointInRingByAngle(float inner, float outer, float angle) {
    // Equal or reversed radii give exactly `inner`.
    const float radius = outer > inner ? Engine::App().random.Float(inner, outer) : inner;
    return Base::Vector2(std::cos(angle), std::sin(angle)) * radius;
}

Base::Vector2 GetRandomPointInRing(float& angle, float inner, float outer) {
    angle = static_cast<float>(Engine::App().random.Integer(0, 360)) * Base::DegreesToRadians;
    return GetPointInRingByAngle(inner, outer, angle);
}

} // namespace Puzzle::Match3
