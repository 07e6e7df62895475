#pragma once

#include "base/Curve.h"
#include "base/Fields.h"
#include "base/Math.h"
#include "engine/scene/Ref.h"
#include "puzzle/values/Time.h"

namespace Engine {
class SpriteRenderer;
}

namespace Puzzle::Match3 {

/// The shadow of what flies. The higher that is, the farther away it lies on the board, the smaller and the paler it
/// is.
struct FlightShadow {
    Engine::Ref<Engine::SpriteRenderer> shade; // may be empty
    Base::Vector2 offset{0, -1.5f};            // when it is farthest away
    /// How far it is away, how large and how dark, the more what casts it has risen. That has risen after so many
    /// milliseconds, and comes down as fast; with 0 the curves go over the whole flight.
    Base::Curve distance = Base::Curve::Linear(), size = Base::Curve({{0, 1}, {1, 0.5f}}),
                alpha = Base::Curve({{0, 1}, {1, 0.8f}});
    int risesMs = 500;
    Base::Curve aside = Base::Curve::Constant(0); // to the right, in cells, always over the whole flight

    void Move(DeltaTime flown, DeltaTime whole) const;
    void Describe(Base::Fields& f);
};

} // namespace Puzzle::Match3
