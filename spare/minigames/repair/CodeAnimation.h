#pragma once

#include "base/Curve.h"
#include "base/EnumNames.h"
#include "base/Numbers.h"
#include "engine/scene/SceneObject.h"

// Animations of several objects at once. Designers can preview any moment of them.
namespace Minigames {

/// Animates values of several objects by curves, and can show any moment.
struct CodeAnimation {
    enum class Transformation : std::uint8_t {
        None,
        PositionX,
        PositionY,
        PositionZ,
        RotationX,
        RotationY,
        RotationZ,
        ScaleX,
        ScaleY,
        ScaleZ
    };
    friend ENUM_NAMES(Transformation, None, PositionX, PositionY, PositionZ, RotationX, RotationY, RotationZ, ScaleX,
                      ScaleY, ScaleZ);
    struct AnimatedItem {
        Engine::Ref<Engine::SceneObject> animatedTransform;
        Transformation transformation = Transformation::None;
        Base::Curve curve;

        /// Sets the value for a progress of `step`, from 0 to 1.
        void Apply(float step) const;
        void Describe(Base::Fields& f) { FIELDS(f, animatedTransform, transformation, curve); }
    };
    /// If two items change the same value, the later one counts.
    std::vector<AnimatedItem> items;
    float duration = 1; // seconds

    float StepToTime(float step) const { return duration * step; }
    float TimeToStep(float time) const { return Base::Clamp01(time / duration); }
    /// Shows the moment at `time` seconds. Returns whether the animation is over.
    bool Apply(float time) const;
    void Describe(Base::Fields& f) { FIELDS(f, items, duration); }
};

/// Shows the animation at `debugStep`, from 0 to 1. Designers and animation clips can change this field.
class CodeAnimator final : public Engine::Component {
public:
    void RefreshAnimation(float step) const { codeAnimation.Apply(codeAnimation.StepToTime(step)); }

    void Describe(Base::Fields& f) override { FIELDS(f, codeAnimation, debugStep); }
    void FieldsChanged() override { RefreshAnimation(debugStep); }

private:
    CodeAnimation codeAnimation;
    float debugStep = 0;
};

} // namespace Minigames
