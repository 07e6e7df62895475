#pragma once

#include "match3/view/animation/AnimationFactories.h"
#include "match3/view/board/BoardEffectViews.h"
#include "match3/view/elements/StateBasedCellObjectView.h"
#include "match3/view/pieces/Collecting.h"

namespace Engine {
class ParticleEffect;
class Text;
} // namespace Engine

/// The views of elements that want pieces brought to them.
namespace Puzzle::Match3 {

class IOrderingElement;

/// The pieces fly here, and each that lands counts the number down.
class OrderView : public StateBasedCellObjectView, public ICollectTarget {
public:
    Engine::SceneObject* FindTargetTransform(const IEntityData&) override { return &Landing(); }
    const CollectTransformAnimationFactory* GetOverrideAnimationFactory() const override;
    void SetAnimationDuration(const IEntityData& data, DeltaTime duration) override;

    void Tap() override;
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    int Health() const override { return 1; }

    const IOrderingElement& Ordering() const;
    int Left() const { return left; }
    bool ExpectsMore() const { return inFlight > 0; }
    /// Of the pieces that it takes; none when that does not matter.
    std::optional<int> WantedColor() const;
    Base::Color Tone() const; // of what flies about around it
    /// Where the piece comes down that sets off now.
    virtual Engine::SceneObject& Landing() const { return *landing; }
    void ShowLeft(int count);
    void ShowOrder();

    /// A piece has come, and others may still.
    virtual void OnLanded(Engine::SceneObject& /*place*/) { Play({"tap", 0, true}); }

private:
    // --- what the designer sets
    std::vector<std::shared_ptr<Engine::Sprite>> skins; // by the colour of what it wants
    std::vector<Base::Color> tones;                     // by that, too
    Engine::Ref<Engine::Text> counter;                  // may be missing
    Engine::Ref<Engine::SceneObject> landing, landed;   // where they come down, and the effect
    CollectTransformAnimationFactory delivery;          // how pieces fly here
    int counterDelayMs = 0;                             // from its landing until a piece counts
    float deltaDurationRate = 0.005f; // by which each piece of a burst flies more slowly than the one before

    std::vector<CollectTransformAnimationFactory> flights;
    int left = 0, inFlight = 0, announced = 0;
    std::size_t ofBurst = 0; // have set off before the next one
};

/// Its bit runs out over the board.
class DrillView final : public OrderView {
public:
    void Tap() override;
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;
    void OnLanded(Engine::SceneObject& place) override;

private:
    void Start();

    // --- what the designer sets
    // Any of these may be empty.
    Engine::Ref<Engine::SceneObject> body;     // it points to the right
    Engine::Ref<Engine::SpriteRenderer> shade; // always at the same side of it
    Engine::Ref<Engine::ParticleEffect> chips; // fly off its bit as it runs

    int activateTimeOffsetMs = -300; // against the moment in which the rules let it run
};

} // namespace Puzzle::Match3
