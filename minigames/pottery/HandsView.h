#pragma once

#include "engine/drawing/SpriteRenderer.h"
#include "engine/scene/SceneObject.h"

#include <array>

namespace QuonMinigames::Potter {

/// The potter's hands on the clay. Its object stands at the foot of the piece, in front of it.
class HandsView final : public Engine::Component {
public:
    /// They press the clay from both sides, or have it between them on one side and widen it there.
    enum class State : std::uint8_t { Disabled, Squeezes, EspandsToLeft, EspandsToRight };

    /// The height is that of the fingers, the radius that of the piece there.
    void SetState(State state, float y, float radius);

    void Describe(Base::Fields& f) override;

private:
    struct Hand {
        Engine::SpriteRenderer& picture;
        float side, outwards; // to the right, and from the middle: 1 or -1
        bool isActive;
    };
    std::array<Hand, 4> HandsOf(State state) const;

    Engine::Ref<Engine::SpriteRenderer> leftHandOuter, leftHandInner, rightHandInner, rightHandOuter;
    /// How far the outer ones are outside of the piece, and the inner ones within.
    float sideOffset = 0.1f;
    /// The player sees a wide piece from nearer than a narrow one: so much further out and back are the hands on one of
    /// the larger radius, and less and less down to the smaller one.
    float perspectiveOffsetMinRadius = 0, perspectiveOffsetMaxRadius = 1, perspectiveOffsetDX = 0,
          perspectiveOffsetDZ = 0;
};

/// Shows how high a piece is to be, or how wide up to some height.
class GoalsBorders final : public Engine::Component {
public:
    enum class GoalType : std::uint8_t { Height = 0, Width = 5 };

    void Init(GoalType type, float height, float width);

    void Describe(Base::Fields& f) override { FIELDS(f, borderLeft, borderRight, borderHorizontal); }

private:
    Engine::Ref<Engine::SceneObject> borderLeft, borderRight, borderHorizontal;
};

} // namespace QuonMinigames::Potter
