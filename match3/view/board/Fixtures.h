#pragma once

#include "match3/view/animation/TransformAnimator.h"
#include "match3/view/binding/PlaceViewBinding.h"
#include "puzzle/events/ActionScheduler.h"

namespace Engine {
class Sprite;
class SpriteRenderer;
} // namespace Engine

namespace Puzzle::Match3 {

/// What stands between two cells: a wall. It has a picture for each way, lit from the same side. It can be moved as
/// pieces are, but stays at its place: only its size and how it is turned are played.
class BorderObjectView final : public BorderObjectViewBinding {
public:
    TransformAnimator Animator, ShadowAnimator;
    Puzzle::ActionScheduler ActionScheduler;

    /// Bumps it; no direction ends that.
    void Bounce(Base::Vector3 direction);
    /// Its shadow plays it, too.
    void AddAnimation(std::string_view name, const TransformAnimator::Animation& animation);
    void OnVisibleChanged(bool isVisible);

    bool Updatable() const override { return true; }
    void Describe(Base::Fields& f) override;

protected:
    void OnFirstInit() override;
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;
    void OnChangedCell() override;

private:
    struct Skin {
        std::shared_ptr<Engine::Sprite> sprite, shadow;
        float shadowRotate = 0; // degrees

        void Describe(Base::Fields& f);
    };

    Engine::Ref<Engine::SpriteRenderer> picture, shadow;
    Skin horizontal, vertical;
    Base::Vector3 shadowPlace, shadowTurn; // at rest
    bool isResting = false;
};

} // namespace Puzzle::Match3
