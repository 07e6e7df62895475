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

/// What stands between two cells. It can be moved as pieces are, but stays at its place: only its size and how it is
/// turned are played, each layer on a node of its own.
class BorderObjectView : public BorderObjectViewBinding {
public:
    TransformAnimator Animator, ShadowAnimator;
    PieceColors Colors;
    ZSorter Sorter;
    Puzzle::ActionScheduler ActionScheduler;

    /// Bumps it; no direction ends that.
    void Bounce(Base::Vector3 direction);
    /// Its shadow plays it, too.
    void AddAnimation(std::string_view name, const TransformAnimator::Animation& animation);
    virtual void OnVisibleChanged(bool isVisible);

    /// Null for a layer without one.
    Engine::SceneObject* GetTransform(int layer) const;

    bool Updatable() const override { return true; }
    void Describe(Base::Fields& f) override { FIELDS(f, transformNodes, shadow); }

protected:
    void OnFirstInit() override;
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;
    void OnChangedCell() override;
    void OnBeforeDestroy() override;
    /// How the shadow lies at rest.
    void TurnShadow(float degrees) { shadowTurn = {0, 0, degrees}; }

private:
    std::vector<Engine::Ref<Engine::SceneObject>> transformNodes; // by layer, the first is the root; some may be empty
    Engine::Ref<Engine::SceneObject> shadow;                      // may be empty

    Base::Vector3 shadowPlace, shadowTurn; // at rest
    HushedEffects hushed;
    bool isResting = false;
};

/// A wall has a picture for each way, lit from the same side.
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
