#pragma once

#include "base/Curve.h"
#include "base/EnumNames.h"
#include "base/Fields.h"
#include "engine/motion/Moves.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/UiMoves.h"

namespace Engine {
ENUM_NAMES(Loop, Again, BackAndForth, Onward);
} // namespace Engine

namespace Dodi {

/// Returns the curve of an ease such as "OutBack"; a linear one for unknown names.
inline Base::Curve EaseCurve(std::string_view name) {
    return Engine::Ease::CurveNamed(name).value_or(Base::Curve::Linear());
}

/// Scales an object from 0, with separate curves for its width and height.
inline Engine::Tween BounceIn(Engine::SceneObject& object, float duration, Base::Curve curveX, Base::Curve curveY) {
    object.SetLocalScale(Base::Vector3::Zero);
    return Engine::Over(
               duration,
               [object = Engine::Ref(&object), curveX = std::move(curveX), curveY = std::move(curveY)](float progress) {
                   if (object) object->SetLocalScale({curveX.At(progress), curveY.At(progress), 1});
               })
        .SetEase(Engine::Ease::Linear);
}

/// Settings of an animation, for designers. Times are in seconds.
struct TweenConfig {
    float delay = 0, duration = 0.3f;
    Base::Curve ease;
    /// loop: repeats for ever. shouldUseUnscaledDeltaTime: runs even while the clock of the game stands still.
    bool loop = false, shouldUseUnscaledDeltaTime = false;
    Engine::Loop loopType = Engine::Loop::Again;

    explicit TweenConfig(float duration = 0.3f, std::string_view ease = "OutBack", float delay = 0)
        : delay(delay), duration(duration), ease(EaseCurve(ease)) {}

    Engine::Tween Scale(Engine::SceneObject& object, float size) const {
        return Run(Engine::ScaleTo(object, Base::Vector3::One * size, duration));
    }
    /// Scales the object from 0 to `size`.
    Engine::Tween PopIn(Engine::SceneObject& object, float size = 1) const {
        object.SetLocalScale(Base::Vector3::Zero);
        return Scale(object, size);
    }
    Engine::Tween MoveLocal(Engine::SceneObject& object, Base::Vector3 position) const {
        return Run(Engine::MoveLocalTo(object, position, duration));
    }
    Engine::Tween Fade(auto& target, float alpha) const { return Run(Engine::FadeTo(target, alpha, duration)); }
    /// Applies the settings to a tween that was made with `duration`.
    Engine::Tween Run(Engine::Tween tween) const {
        if (loop) tween.SetLoops(Engine::Tween::Endless, loopType);
        if (shouldUseUnscaledDeltaTime) tween.SetUnscaled();
        return tween.SetEase(ease).SetDelay(delay);
    }
    float Time() const { return delay + duration; }

    void Describe(Base::Fields& f) { FIELDS(f, delay, duration, ease, loop, loopType, shouldUseUnscaledDeltaTime); }
};

/// Animation of any value from `beginValue` to `endValue`.
template <class T>
struct ValueAnimation : TweenConfig {
    T beginValue, endValue;

    ValueAnimation(T begin, T end, float duration = 0.3f, std::string_view ease = "OutBack", float delay = 0)
        : TweenConfig(duration, ease, delay), beginValue(begin), endValue(end) {}

    Engine::Tween Play(std::function<void(T)> setter, bool isReversed = false) const {
        const T from = isReversed ? endValue : beginValue, to = isReversed ? beginValue : endValue;
        return Run(Engine::Animate([from] { return from; }, std::move(setter), to, duration));
    }

    void Describe(Base::Fields& f) {
        TweenConfig::Describe(f);
        FIELDS(f, beginValue, endValue);
    }
};
using NumberAnimation = ValueAnimation<float>;
using VectorAnimation = ValueAnimation<Base::Vector3>;

/// Settings of a swing that ends where it began, for the scale, position or rotation of an object.
struct PunchConfig {
    Base::Vector3 value;
    float duration = 0.3f;
    int vibrato = 10;
    float elasticity = 1;

    Engine::Tween Scale(Engine::SceneObject& object) const {
        return Engine::PunchScale(object, value, duration, vibrato, elasticity);
    }
    Engine::Tween Move(Engine::SceneObject& object) const {
        return Engine::PunchPosition(object, value, duration, vibrato, elasticity);
    }
    Engine::Tween Turn(Engine::SceneObject& object) const {
        return Engine::PunchRotation(object, value, duration, vibrato, elasticity);
    }

    void Describe(Base::Fields& f) { FIELDS(f, value, duration, vibrato, elasticity); }
};

} // namespace Dodi
