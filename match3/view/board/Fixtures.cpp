#include "match3/view/board/Fixtures.h"

#include "engine/drawing/Sprite.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/particles/ParticleEffect.h"
#include "engine/scene/SceneObject.h"
#include "match3/view/animation/DefaultAnimations.h"
#include "match3/view/binding/ViewContext.h"
#include "puzzle/board/Border.h"

namespace Puzzle::Match3 {

void BorderObjectView::Skin::Describe(Base::Fields& f) { FIELDS(f, sprite, shadow, shadowRotate); }

void BorderObjectView::Describe(Base::Fields& f) { FIELDS(f, picture, shadow, horizontal, vertical); }

void BorderObjectView::OnFirstInit() { shadowPlace = shadow->Object().LocalPosition(); }

void BorderObjectView::OnInit() {
    Animator.CancelAllAnimations();
    ShadowAnimator.CancelAllAnimations();
    ActionScheduler.Clear();
}

void BorderObjectView::OnChangedCell() {
    if (!Border()) return;
    Object().SetLocalPosition({});
    isResting = false;
    const Skin& skin = Border()->Observer().Position().Align() == BorderAlign::Vertical ? vertical : horizontal;
    picture->sprite = skin.sprite;
    shadow->sprite = skin.shadow;
    shadowTurn = {0, 0, skin.shadowRotate};
    OnUpdate(DeltaTime::Zero); // shows it there at once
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
    for (auto* each : Object().GetAllBelow<Engine::SpriteRenderer>()) each->SetEnabled(isVisible);
    for (auto* each : Object().GetAllBelow<Engine::ParticleEffect>()) isVisible ? each->Play(false) : each->Stop(false);
}

void BorderObjectView::OnUpdate(DeltaTime dTime) {
    ActionScheduler.Update(dTime);
    const bool rests = !Animator.HasActiveLayers() && !ShadowAnimator.HasActiveLayers();
    if (rests && isResting) return;
    isResting = rests;

    TransformPose pose, below;
    Animator.TryGetTransform(pose, 0);
    ShadowAnimator.TryGetTransform(below, 0);
    Object().SetLocalEuler(pose.rotate);
    Object().SetLocalScale(pose.scale * Context().CellObjectScale);
    shadow->Object().SetLocalPosition(shadowPlace + below.translate);
    shadow->Object().SetLocalEuler(below.rotate + shadowTurn);
    shadow->Object().SetLocalScale(below.scale);
    Animator.Update(dTime);
    ShadowAnimator.Update(dTime);
}

} // namespace Puzzle::Match3
