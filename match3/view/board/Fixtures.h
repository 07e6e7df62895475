#pragma once

#include "match3/view/animation/TransformAnimator.h"
#include "match3/view/binding/PlaceViewBinding.h"
#include "match3/view/pieces/PieceColors.h"
#include "match3/view/pieces/ZSorter.h"
#include "match3/view/pool/EffectAwaiter.h"
#include "puzzle/events/ActionScheduler.h"

namespace Engine {
class Sprite;
class SpriteRenderer;
} // namespace Engine

namespace Puzzle::Match3 {

/// View of an object between two cells. Plays animations on layers like CellObjectView, but only scales and rotates:
/// the object itself doesn't move.
class BorderObjectView : public BorderObjectViewBinding {
public:
    TransformAnimator Animator, ShadowAnimator;
    PieceColors Colors;
    ZSorter Sorter;
    Puzzle::ActionScheduler ActionScheduler;

    /// Plays a short push in a direction. Vector3::Zero ends it.
    void Bounce(Base::Vector3 direction);
    /// Plays an animation on the object and on its shadow.
    void AddAnimation(std::string_view name, const TransformAnimator::Animation& animation);
    virtual void OnVisibleChanged(bool isVisible);

    /// Returns the node of a layer, or null if it has none.
    Engine::SceneObject* GetTransform(int layer) const;

    bool Updatable() const override { return true; }
    void Describe(Base::Fields& f) override { FIELDS(f, transformNodes, shadow); }

protected:
    void OnFirstInit() override;
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;
    void OnChangedCell() override;
    void OnBeforeDestroy() override;
    /// Sets the rotation of the shadow at rest.
    void RotateShadow(float degrees) { shadowRotation = {0, 0, degrees}; }

private:
    std::vector<Engine::Ref<Engine::SceneObject>> transformNodes; // by layer, 0 is the root; some may be empty
    Engine::Ref<Engine::SceneObject> shadow;                      // may be empty

    Base::Vector3 shadowPosition, shadowRotation; // at rest
    PausedEffects pausedEffects;
    bool isResting = false;
};

/// View of a wall. Horizontal and vertical walls have their own sprites, because the light always comes from the same
/// side.
class WallView final : public BorderObjectView {
public:
    void Describe(Base::Fields& f) override;

protected:
    void OnChangedCell() override;

private:
    struct Skin {
        std::shared_ptr<Engine::Sprite> sprite, shadow;
        float shadowRotate = 0; // degrees

        void Describe(Base::Fields& f);
    };

    Engine::Ref<Engine::SpriteRenderer> picture, shade; // may be empty
    Skin horizontal, vertical;
};

} // namespace Puzzle::Match3
