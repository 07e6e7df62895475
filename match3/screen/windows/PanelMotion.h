#pragma once

#include "base/Math.h"
#include "engine/motion/Tween.h"
#include "puzzle/values/Time.h"
#include "widgets/TweenConfig.h"

#include <optional>

namespace Base {
class Fields;
}
namespace Engine {
class SceneObject;
}

/// What the panels around the board do alike.
namespace Puzzle::Match3 {

/// Takes a panel off the screen and back.
class PanelSlide {
public:
    explicit PanelSlide(Base::Vector2 hiddenOffset) : hiddenOffset(hiddenOffset) {
        movement.ease = Base::Curve::Linear();
    }

    void MoveAway(Engine::SceneObject& panel) { SlideTo(panel, hiddenOffset); }
    void Return(Engine::SceneObject& panel) { SlideTo(panel, {}); }
    /// At once.
    void Reset(Engine::SceneObject& panel) const;

    void Describe(Base::Fields& f);

private:
    void SlideTo(Engine::SceneObject& panel, Base::Vector2 offset);

    Base::Vector2 hiddenOffset; // in units of the canvas
    Dodi::TweenConfig movement{0.25f};
    std::optional<Base::Vector2> place; // on the screen, known once it has left that
};

/// From above the screen into its place, and from there out of it below.
Engine::Tween FallIn(Engine::SceneObject& panel);
Engine::Tween FallOut(Engine::SceneObject& panel);
/// In, a little too far, and up to its place.
Engine::Sequence DropIn(Engine::SceneObject& panel, float delay);

/// A number that the player sees: more is counted up one by one, less is shown at once.
class RisingNumber {
public:
    explicit RisingNumber(int stepMs) : stepMs(stepMs) {}

    /// Fewer are there at once, and more as well when they are not counted.
    void Set(int value, bool isCounted = true) {
        if (value == target) return;
        if (!isCounted) Reset();
        target = value;
        untilNext = DeltaTime::Zero;
    }
    /// Shows the next value at once.
    void Reset() { shown.reset(); }

    /// What is to be shown from now on, if that changes.
    std::optional<int> Tick(DeltaTime dTime);
    /// The last change was a step upwards.
    bool IsRising() const { return isRising; }
    /// Nothing is left to be counted.
    bool IsThere() const { return shown == target; }

    int stepMs;

private:
    int target = 0;
    std::optional<int> shown;
    bool isRising = false;
    DeltaTime untilNext;
};

} // namespace Puzzle::Match3
