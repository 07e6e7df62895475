#pragma once

#include "base/Curve.h"
#include "base/Gradient.h"
#include "engine/content/Config.h"
#include "engine/scene/Component.h"
#include "engine/scene/ComponentClass.h"

#include <optional>

namespace QuonMinigames {

/// How a part of the panel looks at a moment. What is missing stays as it is.
struct UIPose {
    /// How far it is from home, in shares of the way to where it hides.
    std::optional<float> position;
    std::optional<Base::Vector2> scale, widgetSize;
    std::optional<float> rotation; // degrees
    std::optional<Base::Color> color;

    UIPose Towards(const UIPose& next, float share) const;
};

/// A movement as designers make it, by curves from 0 to 1 in so many seconds. Of a pair of curves one may be missing:
/// then that side stays at 1.
struct UIAnimationPreset {
    float FullDuration = 1;
    Base::Curve PositionCurve, ScaleXCurve, ScaleYCurve, WidgetSizeXCurve, WidgetSizeYCurve, RotationZCurve;
    float ScaleAmplitude = 1;
    std::optional<Base::Gradient> ColorGradient;

    UIPose Evaluate(float time) const;
    void Describe(Base::Fields& f);
};

/// The movements of one kind of part: a button, a row, the mark of what is chosen, what a switch has while it is off, a
/// plate that folds. What is missing does not move it.
struct UIAnimationSet final : Engine::Config {
    std::optional<UIAnimationPreset> Show, Hide, Select, Unselect, Press, Unpress, SwitchStateA, SwitchStateB, Fold,
        Unfold;
    void Describe(Base::Fields& f) override {
        FIELDS(f, Show, Hide, Select, Unselect, Press, Unpress, SwitchStateA, SwitchStateB, Fold, Unfold);
    }
};

/// Moves its object by presets. A new one takes over smoothly from those that still run; the first one is there at
/// once.
class UIAnimator : public Engine::Component {
public:
    using Preset = std::optional<UIAnimationPreset> UIAnimationSet::*;

    void Play(Preset preset, float delay = 0);
    /// Unless that is what it played last.
    void Become(Preset preset);
    /// Of one with a delay so much is still to come.
    void SetImmediately(Preset preset, float delay = 0);
    /// The last one from its beginning.
    void Replay();
    bool IsInAnimationProgress() const { return isMoving; }
    /// The last one that a preset wanted.
    Base::Vector2 AnimatedWidgetSize() const { return widgetSize; }

    void Describe(Base::Fields& f) override {
        FIELDS(f, animationSet, hidingOffset, waitForPlayedAnimationFinished, forceDefaultPosition, forcedPosition);
    }

protected:
    void Created() override;
    void Update() override;
    /// From where it stood still, in this very frame: nobody has seen it yet.
    bool HasJustBegun() const { return isMoving && playing.size() == 1 && playing.back().lifeTime == 0; }
    /// Multiplies its size.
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

    std::shared_ptr<UIAnimationSet> animationSet; // none: it keeps still
    /// From its place to where it hides.
    Base::Vector2 hidingOffset;
    /// A new one does not take over, but comes afterwards; of several the last.
    bool waitForPlayedAnimationFinished = false;
    /// It has its place there, whatever that of its template is.
    bool forceDefaultPosition = false;
    Base::Vector2 forcedPosition;

    std::vector<Playing> playing; // the newest is the last one
    std::optional<Playing> deferred;
    bool isMoving = false;
    Base::Vector2 scale{1, 1}, widgetSize{1, 1};
    float emphasis = 1, offsetNow = 0;
};

} // namespace QuonMinigames
