#pragma once

#include "engine/drawing/SpriteRenderer.h"
#include "engine/scene/SceneObject.h"

#include <array>

namespace QuonMinigames::Potter {

/// The potter's hands on the clay. The component's object stands at the foot of the piece.
class HandsView final : public Engine::Component {
public:
    /// Squeezes: the hands press the clay from both sides. EspandsTo…: one hand inside and one outside of the wall
    /// widen it on this side.
    enum class State : std::uint8_t { Disabled, Squeezes, EspandsToLeft, EspandsToRight };

    /// `y` is the height of the fingers, `radius` that of the piece there.
    void SetState(State state, float y, float radius);

    void Describe(Base::Fields& f) override;

private:
    struct Hand {
        Engine::SpriteRenderer& sprite;
        float side, outwards; // 1 or -1: right or left half; outside or inside of the wall
        bool isActive;
    };
    std::array<Hand, 4> HandsOf(State state) const;
    static void Appear(const Hand& hand);
    /// Lets a copy of the hand fade out, as the hand itself is gone at once.
    static void Leave(const Hand& hand);

    Engine::Ref<Engine::SpriteRenderer> leftHandOuter, leftHandInner, rightHandInner, rightHandOuter;
    /// Distance of the hands from the wall, outside and inside.
    float sideOffset = 0.1f;
    /// Corrects the perspective, because the wall of a wide piece is nearer to the camera. At the larger radius the
    /// hands are moved by DX outwards and by DZ in depth, at the smaller one not at all.
    float perspectiveOffsetMinRadius = 0, perspectiveOffsetMaxRadius = 1, perspectiveOffsetDX = 0,
          perspectiveOffsetDZ = 0;
};

/// Marks a goal for the shape: its height, or its width up to some height. `borderLeft` stands at the positive x.
class GoalsBorders final : public Engine::Component {
public:
    enum class GoalType : std::uint8_t { Height = 0, Width = 5 };

    void Init(GoalType type, float height, float width);

    void Describe(Base::Fields& f) override { FIELDS(f, borderLeft, borderRight, borderHorizontal); }

private:
    Engine::Ref<Engine::SceneObject> borderLeft, borderRight, borderHorizontal;
};

} // namespace QuonMinigames::Potter
