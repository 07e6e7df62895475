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

// Animations that the panels around the board share.
namespace Puzzle::Match3 {

/// Moves a panel off the screen and back.
class PanelSlide {
public:
    explicit PanelSlide(Base::Vector2 hiddenOffset) : hiddenOffset(hiddenOffset) {
        movement.ease = Base::Curve::Linear();
    }

    void MoveAway(Engine::SceneObject& panel) { SlideTo(panel, hiddenOffset); }
    void Return(Engine::SceneObject& panel) { SlideTo(panel, {}); }
    /// Puts the panel back without an animation.
    void Reset(Engine::SceneObject& panel) const;

    void Describe(Base::Fields& f);

private:
    void SlideTo(Engine::SceneObject& panel, Base::Vector2 offset);

    Base::Vector2 hiddenOffset; // from the usual position, in units of the canvas
    Dodi::TweenConfig movement{0.25f};
    std::optional<Base::Vector2> usualPosition; // none before the first movement
};

/// FallIn() moves a panel from above the screen to its position, FallOut() from there out of the screen at the bottom.
Engine::Tween FallIn(Engine::SceneObject& panel);
Engine::Tween FallOut(Engine::SceneObject& panel);
/// Like FallIn(), but begins after `delay` seconds. In the first half second after the landing, touches on the panel
/// have no effect, so that the player sees it before they press anything.
Engine::Sequence DropIn(Engine::SceneObject& panel, float delay);

/// Number on the screen that counts up one by one. Lower values appear at once.
class RisingNumber {
public:
    explicit RisingNumber(int stepMs) : stepMs(stepMs) {}

    /// If `isCounted` is false, a higher value appears at once, too.
    void Set(int value, bool isCounted = true) {
        if (value == target) return;
        if (!isCounted) SkipCounting();
        target = value;
        untilNext = DeltaTime::Zero;
    }
    /// Makes the next Tick() return the final value.
    void SkipCounting() { shownValue.reset(); }

    /// Returns the number to show from now on, or none if it has not changed.
    std::optional<int> Tick(DeltaTime dTime);
    /// True if the last change was a step up.
    bool IsRising() const { return isRising; }
    /// True if the final value is shown.
    bool HasReachedTarget() const { return shownValue == target; }

    int stepMs;

private:
    int target = 0;
    std::optional<int> shownValue;
    bool isRising = false;
    DeltaTime untilNext;
};

} // namespace Puzzle::Match3
