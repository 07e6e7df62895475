/*
 * Poses objects that lie between cells, and picks wall sprites by alignment. Other methods start
 * animations; OnUpdate advances them and writes the poses to the layer nodes and the shadow. Once
 * an update finds nothing animated, it writes a last time and then stops until an animation starts
 * or OnChangedCell forces one more pass.
 */
#include "match3/view/board/Fixtures.h"

#include "engine/drawing/Sprite.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/particles/ParticleEffect.h"
#include "engine/scene/SceneObject.h"
#include "match3/view/animation/DefaultAnimations.h"
#include "match3/view/binding/ViewContext.h"
#include "puzzle/board/Border.h"

namespace Puzzle::Match3 {

void BorderObjectView::OnFirstInit() {
    // A template that lists no nodes gets the object itself as layer 0, so the loop in OnUpdate
    // has a node to pose.
    if (transformNodes.empty()) transformNodes.emplace_back(&Object());
    // Read once, before an animation moves the shadow. OnUpdate adds its offset to this position,
    // so reading it again in mid-animation would shift the shadow for good.
    if (shadow) shadowPosition = shadow->LocalPosition();
    Sorter.RefreshHierarchy(Object());
}

void BorderObjectView::OnInit() {
    Animator.CancelAllAnimations();
    ShadowAnimator.CancelAllAnimations();
    ActionScheduler.Clear();
    Colors.Begin(Object().GetAllBelow<Engine::Renderer>(Engine::Inactive::Too));
}

void BorderObjectView::OnBeforeDestroy() {
    Colors.End();
    BorderObjectViewBinding::OnBeforeDestroy();
}

void BorderObjectView::OnChangedCell() {
    if (!Border()) return;
    Object().SetLocalPosition({});
    // Without this, OnUpdate would return early for an object at rest and leave a new shadow
    // rotation unapplied.
    isResting = false;
    OnUpdate(DeltaTime::Zero); // shows the object in its new position at once
}

void BorderObjectView::Bounce(Base::Vector3 direction) {
    if (direction == Base::Vector3::Zero)
        Animator.CancelAnimation("Bounce", 0);
    else
        Animator.AddAnimation("Bounce", 0, Context().Animations->punch.Construct(direction));
}

void BorderObjectView::AddAnimation(std::string_view name, const TransformAnimator::Animation& animation) {
    Animator.AddAnimation(name, 0, animation);
    ShadowAnimator.AddAnimation(name, 0, animation);
}

void BorderObjectView::OnVisibleChanged(bool isVisible) {
    for (auto* renderer : Object().GetAllBelow<Engine::SpriteRenderer>()) renderer->SetEnabled(isVisible);
    if (isVisible) return pausedEffects.Resume();
    for (auto* particles : Object().GetAllBelow<Engine::ParticleEffect>()) pausedEffects.Pause(*particles);
}

Engine::SceneObject* BorderObjectView::GetTransform(int layer) const {
    const auto index = static_cast<std::size_t>(layer);
    return index < transformNodes.size() ? transformNodes[index].Get() : nullptr;
}

void BorderObjectView::OnUpdate(DeltaTime dTime) {
    ActionScheduler.Update(dTime);
    Colors.Update(dTime);
    // The first update without animations still writes the poses, which brings the nodes back to
    // rest; the ones after it can skip.
    const bool rests = !Animator.HasActiveLayers() && !ShadowAnimator.HasActiveLayers();
    if (rests && isResting) return;
    isResting = rests;

    for (std::size_t layer = 0; layer < transformNodes.size(); ++layer) {
        if (!transformNodes[layer]) continue;
        TransformPose pose;
        Animator.TryGetTransform(pose, static_cast<int>(layer));
        transformNodes[layer]->SetLocalEuler(pose.rotate);
        // Only the root takes the scale of the board's objects. Nodes below it inherit that scale,
        // so applying it again would multiply it.
        transformNodes[layer]->SetLocalScale(pose.scale * (layer == 0 ? Context().CellObjectScale : 1));
    }
    if (shadow) {
        TransformPose shadowPose;
        ShadowAnimator.TryGetTransform(shadowPose, 0);
        shadow->SetLocalPosition(shadowPosition + shadowPose.translate);
        shadow->SetLocalEuler(shadowPose.rotate + shadowRotation);
        shadow->SetLocalScale(shadowPose.scale);
    }
    Animator.Update(dTime);
    ShadowAnimator.Update(dTime);
}

// --- walls

void WallView::Skin::Describe(Base::Fields& f) { FIELDS(f, sprite, shadow, shadowRotate); }

void WallView::Describe(Base::Fields& f) {
    BorderObjectView::Describe(f);
    FIELDS(f, picture, shade, horizontal, vertical);
}

void WallView::OnChangedCell() {
    if (!Border()) return;
    const Skin& skin = Border()->Observer().Position().Align() == BorderAlign::Vertical ? vertical : horizontal;
    if (picture) picture->sprite = skin.sprite;
    if (shade) shade->sprite = skin.shadow;
    // Must come before the base method, whose zero-time update writes the rotation to the shadow.
    RotateShadow(skin.shadowRotate);
    BorderObjectView::OnChangedCell();
}

} // namespace Puzzle::Match3
