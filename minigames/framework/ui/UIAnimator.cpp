#include "minigames/framework/ui/UIAnimator.h"

#include "base/Numbers.h"
#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/RectTransform.h"

#include <algorithm>

namespace QuonMinigames {

namespace {

template <class T>
std::optional<T> Between(const std::optional<T>& from, const std::optional<T>& to, float progress) {
    return from && to ? Base::Mix(*from, *to, progress) : to ? to : from;
}

} // namespace

UIPose UIPose::Towards(const UIPose& next, float progress) const {
    // The shorter of both directions of rotation.
    const float rotationDelta = rotation && next.rotation ? std::remainder(*next.rotation - *rotation, 360.0f) : 0;
    return {Between(position, next.position, progress), Between(scale, next.scale, progress),
            Between(widgetSize, next.widgetSize, progress),
            rotationDelta != 0 ? *next.rotation - rotationDelta * (1 - progress)
                               : Between(rotation, next.rotation, progress),
            Between(color, next.color, progress)};
}

void UIAnimationPreset::Describe(Base::Fields& f) {
    FIELDS(f, FullDuration, PositionCurve, ScaleXCurve, ScaleYCurve, ScaleAmplitude, WidgetSizeXCurve, WidgetSizeYCurve,
           RotationZCurve, ColorGradient);
}

UIPose UIAnimationPreset::Evaluate(float time) const {
    const float t = FullDuration > 0 ? Base::Clamp01(time / FullDuration) : 1;
    UIPose pose;
    if (PositionCurve) pose.position = PositionCurve.At(t);
    const auto pair = [t](const Base::Curve& x, const Base::Curve& y) {
        return Base::Vector2(x ? x.At(t) : 1, y ? y.At(t) : 1);
    };
    if (ScaleXCurve || ScaleYCurve) pose.scale = pair(ScaleXCurve, ScaleYCurve) * ScaleAmplitude;
    if (WidgetSizeXCurve || WidgetSizeYCurve) pose.widgetSize = pair(WidgetSizeXCurve, WidgetSizeYCurve);
    if (RotationZCurve) pose.rotation = RotationZCurve.At(t);
    if (ColorGradient) pose.color = ColorGradient->At(t);
    return pose;
}

void UIAnimator::Created() {
    if (auto* rectangle = Object().Rectangle(); rectangle && forceDefaultPosition)
        rectangle->SetAnchoredPosition(forcedPosition);
}

const UIAnimationPreset* UIAnimator::Find(Preset preset) const {
    return animationSet && (*animationSet).*preset ? &*((*animationSet).*preset) : nullptr;
}

void UIAnimator::Play(Preset preset, float delay) {
    const UIAnimationPreset* next = Find(preset);
    if (!next) return;
    if (playing.empty()) return SetImmediately(preset, delay);
    if (waitForPlayedAnimationFinished && isMoving) {
        deferred = {next, delay};
        return;
    }
    if (!isMoving) playing.clear();
    playing.push_back({next, delay});
    isMoving = true;
}

void UIAnimator::PlayIfNew(Preset preset) {
    if (playing.empty() || playing.back().preset != Find(preset)) Play(preset);
}

void UIAnimator::SetImmediately(Preset preset, float delay) {
    const UIAnimationPreset* next = Find(preset);
    if (!next) return;
    deferred.reset(); // else the waiting animation would follow
    playing = {{next, delay, next->FullDuration}};
    Step(0);
}

void UIAnimator::Replay() {
    if (playing.empty()) return;
    playing.back().lifeTime = 0;
    Step(0);
}

void UIAnimator::Update() {
    if (isMoving) Step(Engine::App().clock.Delta());
}

void UIAnimator::Step(float seconds) {
    constexpr float blendingTime = 0.3f;
    UIPose pose;
    std::size_t firstKept = 0; // index of the newest one that is fully blended in
    for (std::size_t i = 0; i < playing.size(); ++i) {
        Playing& animation = playing[i];
        animation.lifeTime += seconds;
        const float blend = Base::Clamp01(animation.lifeTime / blendingTime);
        pose = pose.Towards(animation.preset->Evaluate(std::max(animation.lifeTime - animation.delay, 0.0f)),
                            i ? blend : 1);
        if (blend >= 1) firstKept = i;
    }
    playing.erase(playing.begin(), playing.begin() + std::ptrdiff_t(firstKept));
    isMoving = firstKept > 0 || playing.size() > 1 || !playing.back().IsOver();
    Apply(pose);
    if (isMoving || !deferred) return;
    playing = {*std::exchange(deferred, std::nullopt)};
    isMoving = true;
}

void UIAnimator::Apply(const UIPose& pose) {
    if (pose.rotation) Object().SetLocalEuler({0, 0, *pose.rotation});
    if (pose.scale) scale = *pose.scale;
    if (pose.scale) SetEmphasis(emphasis);
    if (auto* graphic = pose.color ? Object().Get<Engine::Graphic>() : nullptr) graphic->SetColor(*pose.color);
    auto* rectangle = Object().Rectangle();
    if (!rectangle) return;
    if (pose.widgetSize) rectangle->SetSize(widgetSize = *pose.widgetSize);
    if (!pose.position) return;
    // Changes the position relatively, as others may move the object meanwhile.
    rectangle->SetAnchoredPosition(rectangle->AnchoredPosition() + hidingOffset * (*pose.position - appliedOffset));
    appliedOffset = *pose.position;
}

void UIAnimator::SetEmphasis(float value) {
    emphasis = value;
    Object().SetLocalScale({scale.x * value, scale.y * value, 1});
}

} // namespace QuonMinigames
