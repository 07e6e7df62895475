#pragma once

#include "base/Curve.h"
#include "base/Gradient.h"
#include "engine/content/Config.h"
#include "engine/scene/Component.h"
#include "engine/scene/ComponentClass.h"

#include <optional>

namespace QuonMinigames {

/// Look of a part of the panel at a moment. Empty fields leave it as it is.
struct UIPose {
    /// 0 = the usual position, 1 = the hidden one.
    std::optional<float> position;
    std::optional<Base::Vector2> scale, widgetSize;
    std::optional<float> rotation; // degrees
    std::optional<Base::Color> color;

    UIPose Towards(const UIPose& next, float progress) const;
};

/// Animation from a config: curves from 0 to 1, which take FullDuration seconds. If only one of the curves for X and Y
/// is given, the other direction stays at 1.
struct UIAnimationPreset {
    float FullDuration = 1;
    Base::Curve PositionCurve, ScaleXCurve, ScaleYCurve, WidgetSizeXCurve, WidgetSizeYCurve, RotationZCurve;
    float ScaleAmplitude = 1;
    std::optional<Base::Gradient> ColorGradient;

    UIPose Evaluate(float time) const;
    void Describe(Base::Fields& f);
};

/// Animations for one kind of part, such as a button, a row or a switch. If an animation is missing, nothing moves.
struct UIAnimationSet final : Engine::Config {
    std::optional<UIAnimationPreset> Show, Hide, Select, Unselect, Press, Unpress, SwitchStateA, SwitchStateB, Fold,
        Unfold;
    void Describe(Base::Fields& f) override {
        FIELDS(f, Show, Hide, Select, Unselect, Press, Unpress, SwitchStateA, SwitchStateB, Fold, Unfold);
    }
};

/// Plays animations of a set on its object. A new animation is blended with those that are still running. The first one
/// is not played: the object looks at once as at its end.
class UIAnimator : public Engine::Component {
public:
    using Preset = std::optional<UIAnimationPreset> UIAnimationSet::*;

    void Play(Preset preset, float delay = 0);
    /// Plays an animation, unless it was the last one that was played.
    void PlayIfNew(Preset preset);
    /// Shows the end of an animation. With a `delay`, that many seconds of it are still played.
    void SetImmediately(Preset preset, float delay = 0);
    /// Plays the last animation again from its beginning.
    void Replay();
    bool IsInAnimationProgress() const { return isMoving; }
    /// Returns the size that an animation has set last.
    Base::Vector2 AnimatedWidgetSize() const { return widgetSize; }

    void Describe(Base::Fields& f) override {
        FIELDS(f, animationSet, hidingOffset, waitForPlayedAnimationFinished, forceDefaultPosition, forcedPosition);
    }

protected:
    void Created() override;
    void Update() override;
    /// Whether the only running animation has begun in this frame, so that the player hasn't seen it yet.
    bool HasJustBegun() const { return isMoving && playing.size() == 1 && playing.back().lifeTime == 0; }
    /// Scales the object by a factor, in addition to the animations.
    void SetEmphasis(float value);

private:
    struct Playing {
        const UIAnimationPreset* preset;
        float delay = 0, lifeTime = 0;
        bool IsOver() const { return lifeTime - delay >= preset->FullDuration; }
    };
    const UIAnimationPreset* Find(Preset preset) const;
    void Step(float seconds);
    void Apply(const UIPose& pose);

    std::shared_ptr<UIAnimationSet> animationSet; // null = nothing moves
    /// Offset from the usual position to the hidden one.
    Base::Vector2 hidingOffset;
    /// Whether a new animation waits until the running one has ended. If several wait, only the last one is played.
    bool waitForPlayedAnimationFinished = false;
    /// Whether `forcedPosition` replaces the position from the template.
    bool forceDefaultPosition = false;
    Base::Vector2 forcedPosition;

    std::vector<Playing> playing; // the newest is the last one
    std::optional<Playing> deferred;
    bool isMoving = false;
    Base::Vector2 scale{1, 1}, widgetSize{1, 1};
    float emphasis = 1, appliedOffset = 0;
};

} // namespace QuonMinigames
