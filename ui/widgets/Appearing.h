#pragma once

#include "base/Curve.h"
#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"

#include <vector>

namespace Engine {
class Image;
class Text;
} // namespace Engine

namespace Dodi {

namespace FrameAnimationTweener {

/// Plays the small bounce with which a frame appears, or another object in place of it. It ends when the frame is
/// destroyed. A new one on the same object replaces it. `animationSpeed` multiplies the durations: larger is slower.
Engine::Sequence PlayAppearAnimation(const Engine::Component& frame, Engine::SceneObject* target = nullptr,
                                     float animationSpeed = 0.4f, float upScale = 1.01f, float downScale = 0.99f);

} // namespace FrameAnimationTweener

/// Lets a window appear step by step: first the backdrop, then the title, then one element after the other.
class SimpleWindowAnimation : public Engine::Component {
public:
    /// Returns the seconds until the last element is there.
    float Play();

    void Describe(Base::Fields& f) override;

protected:
    /// Adds the growth of an element to the animation. `index`: among the elements. Returns the seconds until it is
    /// there.
    virtual float AddElement(Engine::Sequence& animation, Engine::SceneObject& element, float index);

    float appearTime = 0.23f, offset = 0.1f, delay = 0.3f; // seconds: of each element, between two, before the first

private:
    std::vector<Engine::Ref<Engine::SceneObject>> animatedElements;
    Engine::Ref<Engine::SceneObject> title;
    Engine::Ref<Engine::Image> fade;
    float duration = 0.3f, fadeValue = 0.8f; // of the backdrop: seconds of its fade, and its final alpha
    float startScale = 0;
    Base::Curve appearCurve = Base::Curve::Linear();
    Engine::Sequence sequence;
};

/// Like SimpleWindowAnimation, but the elements overlap: each grows too large, and settles a moment later. Here
/// `offset` shortens the time between two elements, and `delay` is how long each stays too large.
class SimpleAppearAnimation final : public SimpleWindowAnimation {
public:
    void Describe(Base::Fields& f) override;

protected:
    float AddElement(Engine::Sequence& animation, Engine::SceneObject& element, float index) override;

private:
    Base::Vector3 overScale{1.1f, 1.1f, 1.1f};
    float normalScaleTime = 0.1f;
};

/// Pulses and rocks an object to draw attention, without an end, or until the time in a text is over.
class ObjectCurveTransformAnimation final : public Engine::Component {
public:
    /// Starts the animation again. `progress`: where, from 0 to 1.
    void ResetValues(float progress = 0) { time = progress * duration; }

    void Describe(Base::Fields& f) override;

protected:
    void Started() override { Update(); } // otherwise the object could be drawn once without the animation
    void Update() override;

private:
    bool IsTimeOver() const;

    Engine::Ref<Engine::SceneObject> root;
    Engine::Ref<Engine::Text> timeLeft; // may be missing
    Base::Curve scale, rotation;        // over one period: change of the scale, and degrees
    float scaleDiff = 0.1f;
    float duration = 1000, time = 0; // milliseconds
};

} // namespace Dodi
