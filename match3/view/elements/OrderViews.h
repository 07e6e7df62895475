#pragma once

#include "match3/view/animation/AnimationFactories.h"
#include "match3/view/board/BoardEffectViews.h"
#include "match3/view/elements/StateBasedCellObjectView.h"
#include "match3/view/pieces/Collecting.h"

namespace Engine {
class ParticleEffect;
class Text;
} // namespace Engine

// Views of elements that collect pieces.
namespace Puzzle::Match3 {

class IOrderingElement;

/// Base of the views of elements that collect pieces. The pieces fly to the view, and each one that lands decreases the
/// number of missing pieces.
class OrderView : public StateBasedCellObjectView, public ICollectTarget {
public:
    Engine::SceneObject* FindTargetTransform(const IEntityData&) override { return &Landing(); }
    const CollectTransformAnimationFactory* GetOverrideAnimationFactory() const override;
    void Expect(std::weak_ptr<const void> piece) override { waiting.push_back(std::move(piece)); }
    void SetAnimationDuration(const IEntityData& data, DeltaTime duration) override;

    void Tap() override;
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    int Health() const override { return 1; }

    const IOrderingElement& Ordering() const;
    int Remaining() const { return remaining; }
    /// Returns true if pieces fly here, or wait for their flight.
    bool ExpectsMore() const;
    /// Returns the ColorId() of the pieces that the element collects, or nothing if the colour doesn't matter.
    std::optional<int> WantedColor() const;
    Base::Color Tone() const; // colour of effects around the element
    /// Returns the object at which the next piece will land.
    virtual Engine::SceneObject& Landing() const { return *landing; }
    void ShowRemaining(int count);
    void ShowOrder();

    /// Called when a piece has landed at `target`.
    virtual void OnLanded(Engine::SceneObject& /*target*/) { Play({"tap", 0, true}); }

private:
    // --- fields of the template
    std::vector<std::shared_ptr<Engine::Sprite>> skins; // by WantedColor()
    std::vector<Base::Color> tones;                     // by WantedColor()
    Engine::Ref<Engine::Text> counter;                  // may be empty
    Engine::Ref<Engine::SceneObject> landing, landed;   // where pieces land, and the effect of that
    CollectTransformAnimationFactory delivery;          // flight of the pieces
    int counterDelayMs = 0;                             // from the landing of a piece until it counts
    float deltaDurationRate = 0.005f;                   // added to the duration rate for each further piece of a group

    /// `delivery` for the first, second... piece of a group, each slower than the one before.
    std::vector<CollectTransformAnimationFactory> flights;
    /// Missing pieces, pieces that fly here now, and all pieces that have ever started.
    int remaining = 0, inFlight = 0, startedCount = 0;
    std::vector<std::weak_ptr<const void>> waiting; // see Expect()
    std::size_t groupSize = 0;                      // pieces of the current group that have started
};

/// View of a drill that runs over the board when it has all its pieces.
class DrillView final : public OrderView {
public:
    void Tap() override;
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;
    void OnLanded(Engine::SceneObject& target) override;

private:
    /// Shows the running drill, which OnLanded() has switched on.
    void PlayRun();
    void LightCellsTo(int distance);

    // --- fields of the template
    // Any of these may be empty.
    Engine::Ref<Engine::SceneObject> body;     // points to the right
    Engine::Ref<Engine::SpriteRenderer> shade; // shadow, always on the same side of the drill
    Engine::Ref<Engine::ParticleEffect> chips; // particles while the drill runs

    int activateTimeOffsetMs = -300; // relative to the start in the rules

    int litDistance = 0; // of the last cell that was lit, in cells from that of the drill
};

} // namespace Puzzle::Match3
