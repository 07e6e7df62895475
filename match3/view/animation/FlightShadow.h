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

/// Shadow of a flying object. The higher the object is, the farther away, smaller and paler is its shadow.
struct FlightShadow {
    Engine::Ref<Engine::SpriteRenderer> shade; // may be empty
    Base::Vector2 offset{0, -1.5f};            // position at the highest point
    /// Fraction of `offset`, size and opacity over the object's height, from 0 to 1. The object rises for `risesMs` and
    /// descends as fast at the end. With 0 the curves are given over the time of the whole flight instead.
    Base::Curve distance = Base::Curve::Linear(), size = Base::Curve({{0, 1}, {1, 0.5f}}),
                alpha = Base::Curve({{0, 1}, {1, 0.8f}});
    int risesMs = 500;
    Base::Curve aside = Base::Curve::Constant(0); // shift to the right in cells, over the whole flight

    void Move(DeltaTime flown, DeltaTime duration) const;
    void Describe(Base::Fields& f);
};

} // namespace Puzzle::Match3
