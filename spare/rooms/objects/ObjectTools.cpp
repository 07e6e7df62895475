#include "spare/rooms/objects/ObjectTools.h"

#include "engine/app/Application.h"
#include "engine/motion/Tween.h"
#include "engine/time/Clock.h"

#include <algorithm>
#include <cmath>

namespace Dodi {

void BounceAnimator::BounceSettings::Describe(Base::Fields& f) {
    FIELDS(f, shift, upAnimationCurve, upDuration, downAnimationCurve, downDuration);
}

void BounceAnimator::Started() {
    sourcePosition = Object().Position();
    startScale = Object().LocalScale();
}

void BounceAnimator::Animate(int bounceTypes) {
    for (auto& [type, settings] : bounceSettings) {
        if (!(bounceTypes & type)) continue;
        const bool isScale = type >= ScaleX;
        float Base::Vector3::*axis = type == PositionX || type == ScaleX ? &Base::Vector3::x : &Base::Vector3::y;
        const float startValue = (isScale ? startScale : sourcePosition).*axis;
        const auto move = [&](float to, float seconds, const Base::Curve& curve) {
            const auto read = [this, isScale] { return isScale ? Object().LocalScale() : Object().Position(); };
            const auto write = [this, isScale, axis, read](float value) {
                Base::Vector3 vector = read();
                vector.*axis = value;
                if (isScale)
                    Object().SetLocalScale(vector);
                else
                    Object().SetPosition(vector);
            };
            return Engine::Animate([read, axis] { return read().*axis; }, write, to, seconds)
                .SetEase(curve ? Engine::Ease(curve) : Engine::Ease());
        };
        const float peakValue = isScale ? startValue * settings.shift : startValue + settings.shift;
        Engine::Sequence bounce = Engine::NewSequence();
        bounce.Append(move(peakValue, settings.upDuration, settings.upAnimationCurve))
            .Append(move(startValue, settings.downDuration, settings.downAnimationCurve))
            .TieTo(Object());
    }
}

void RoundFillHolder::Execute(std::function<void()> newCallback) {
    Object().SetActive(true); // may call Created() for the first time, which hides the object again
    Cancel();
    callback = std::move(newCallback);
    Object().SetActive(true);
}

void RoundFillHolder::Cancel() {
    callback = nullptr;
    SetFill(0);
    if (backImage) backImage->SetAlpha(0);
    Object().SetActive(false);
}

void RoundFillHolder::SetFill(float value) {
    constexpr float Segments = 8;
    fill = std::clamp(value, 0.0f, 1.0f);
    if (fillImage) fillImage->SetFillAmount(std::min(1.0f, std::floor(Segments * fill + 1) / Segments));
}

void RoundFillHolder::Update() {
    constexpr float FillTime = 0.6f, BackAppearTime = 0.15f;
    if (!callback) return;
    const float seconds = Engine::App().clock.Delta();
    if (backImage) backImage->SetAlpha(std::min(1.0f, backImage->GetColor().a + seconds / BackAppearTime));
    SetFill(fill + seconds / FillTime);
    if (fill < 1) return;
    const auto call = callback;
    Cancel();
    call();
}

} // namespace Dodi
