/*
 * Makes windows and their elements grow into view, and keeps attention-drawing objects in motion.
 * SimpleWindowAnimation::Play() builds one sequence for backdrop, title and elements, and asks the
 * virtual AddElement() for the place of each element in it; SimpleAppearAnimation replaces only
 * that step. ObjectCurveTransformAnimation uses no sequence, and computes its pose from two curves
 * in each Update().
 */
#include "ui/widgets/Appearing.h"

#include "engine/app/Application.h"
#include "engine/motion/Moves.h"
#include "engine/particles/ParticleEffect.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Text.h"
#include "engine/time/Clock.h"
#include "engine/ui/Image.h"
#include "engine/ui/UiMoves.h"

#include <cmath>

namespace Dodi {

using Base::Vector3;
using Engine::Ease;
using Engine::ScaleTo;
using Engine::SceneObject;

Engine::Sequence FrameAnimationTweener::PlayAppearAnimation(const Engine::Component& frame, SceneObject* target,
                                                            float animationSpeed, float upScale, float downScale) {
    SceneObject& object = target ? *target : frame.Object();
    // Ends an earlier bounce, which is found by the tag set below. It may have stopped at any
    // size, hence the reset of the scale.
    Engine::App().tweens.KillAll(object);
    object.SetLocalScale(Vector3::One);
    Engine::Sequence bounce = Engine::NewSequence();
    const auto grow = [&](float size, float seconds, Ease ease) {
        // With the default speed of 0.4, the three steps take 0.02, 0.06 and 0.06 seconds, 0.14 in
        // all.
        bounce.Append(ScaleTo(object, Vector3::One * size, seconds * animationSpeed).SetEase(ease));
    };
    grow(upScale, 0.05f, Ease::InSine);
    grow(downScale, 0.15f, Ease::OutCirc);
    grow(1, 0.15f, Ease::OutQuad);
    bounce.SetTag(object).TieTo(frame.Object());
    return bounce;
}

// --- SimpleWindowAnimation

float SimpleWindowAnimation::Play() {
    sequence.Kill();
    sequence = Engine::NewSequence();
    sequence.TieTo(Object());
    if (fade) {
        fade->SetAlpha(0);
        sequence.Append(FadeTo(*fade, fadeValue, duration));
    }
    if (title) {
        title->SetActive(false);
        // Inserted at a fixed time, so the title appears while the backdrop is still fading in.
        sequence.Insert(0.05f, [this] { title->SetActive(true); });
    }
    float index = 0, seconds = 0;
    // `seconds` ends up as the value of the last element. Without elements it stays 0, even if the
    // backdrop still fades.
    for (const auto& element : animatedElements) {
        element->SetLocalScale(Vector3::One * startScale);
        seconds = AddElement(sequence, *element, index++);
    }
    return seconds;
}

float SimpleWindowAnimation::AddElement(Engine::Sequence& animation, SceneObject& element, float index) {
    // With the default times, the element with index 2 starts at 0.3 + 0.33 * 2 = 0.96 seconds and
    // is there at 1.19.
    const float start = delay + (appearTime + offset) * index;
    animation.Insert(start, ScaleTo(element, Vector3::One, appearTime).SetEase(appearCurve));
    return start + appearTime;
}

void SimpleWindowAnimation::Describe(Base::Fields& f) {
    FIELDS(f, animatedElements, appearTime, offset, delay, title, fade, duration, fadeValue, startScale, appearCurve);
    f.Action<&SimpleWindowAnimation::Play>("Play", this); // can be called by buttons and clips
}

float SimpleAppearAnimation::AddElement(Engine::Sequence& animation, SceneObject& element, float index) {
    // With the default times, elements start 0.23 + 0.1 - 0.1 = 0.23 seconds apart. The one with
    // index 2 starts at 0.46 and is largest at 0.69, which is the result; it settles from 0.99 to
    // 1.09, after the returned time.
    const float start = (appearTime + normalScaleTime - offset) * index;
    animation.Insert(start, ScaleTo(element, overScale, appearTime).OnComplete([&element] {
        auto* sparkles = element.GetBelow<Engine::ParticleEffect>();
        if (!sparkles) return;
        sparkles->StopAndClear();
        sparkles->Play();
    }));
    animation.Insert(start + appearTime + delay, ScaleTo(element, Vector3::One, normalScaleTime));
    return start + appearTime;
}

void SimpleAppearAnimation::Describe(Base::Fields& f) {
    SimpleWindowAnimation::Describe(f);
    FIELDS(f, overScale, normalScaleTime);
}

// --- ObjectCurveTransformAnimation

/// Returns true if the text has a word in place of a number, or 00:00.
bool ObjectCurveTransformAnimation::IsTimeOver() const {
    return timeLeft && timeLeft->GetText().find_first_of("123456789") == std::string::npos;
}

void ObjectCurveTransformAnimation::Update() {
    // A duration of 0 would make both the remainder and the division below invalid.
    if (duration <= 0) return;
    // Whole milliseconds, wrapped at the period: 990 + 17 becomes 7 if `duration` is 1000. When
    // the time is over, the object rests in the pose at the start of the curves.
    time = IsTimeOver() ? 0 : std::fmod(time + std::nearbyint(Engine::App().clock.SmoothDelta() * 1000), duration);
    const float progress = time / duration;
    SceneObject& object = root ? *root : Object();
    object.SetLocalScale(Vector3::One * (1 + scaleDiff * scale.At(progress)));
    object.SetLocalEuler({0, 0, rotation.At(progress)});
}

void ObjectCurveTransformAnimation::Describe(Base::Fields& f) {
    f("root", root, {.child = "."});
    FIELDS(f, timeLeft, scale, scaleDiff, rotation, duration);
}

} // namespace Dodi
