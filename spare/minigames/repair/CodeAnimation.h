#pragma once

#include "base/Curve.h"
#include "base/EnumNames.h"
#include "base/Numbers.h"
#include "engine/scene/SceneObject.h"

/// For designers who move many things at once, and want to look at each moment.
namespace Minigames {

/// A movement of several objects that can be shown as it is at any moment, by curves over its whole length.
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

        /// So far along, from 0 to 1.
        void Apply(float step) const;
        void Describe(Base::Fields& f) { FIELDS(f, animatedTransform, transformation, curve); }
    };
    /// Of two for the same the later one counts.
    std::vector<AnimatedItem> items;
    float duration = 1; // seconds

    float StepToTime(float step) const { return duration * step; }
    float TimeToStep(float time) const { return Base::Clamp01(time / duration); }
    /// Answers whether it is over.
    bool Apply(float time) const;
    void Describe(Base::Fields& f) { FIELDS(f, items, duration); }
};

/// Shows such a movement where `debugStep` says: designers look at it that way, and a clip can lead it.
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
