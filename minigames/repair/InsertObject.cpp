/*
 * Moves a fastener: where its head is, how much of its shaft shows, and how its visible part drops
 * or turns. SetDepth moves the object itself, while Fly, Turn and Grow change the visual below it,
 * so both can be combined. Created stores the resting pose of the visual, on which those methods
 * build.
 */
#include "minigames/repair/InsertObject.h"

#include "engine/scene/Copy.h"
#include "minigames/repair/Along.h"

#include <algorithm>

namespace Minigames::Screws {

using Base::Vector3;

void InsertObject::Describe(Base::Fields& f) {
    FIELDS(f, length, headLength);
    f("visualTransform", visualTransform, {.child = "Visual"});
    FIELDS(f, shaft, reach, dustSuccessFx, dustFailureFx, successTopFx, failureTopFx, failureBottomFx, selfInsertTurns);
}

void InsertObject::Created() {
    restPosition = visualTransform->LocalPosition();
    restAngles = visualTransform->LocalEuler();
    fullSize = visualTransform->LocalScale();
    // These effects become children of the point before the fastener moves. PlayCopies uses the
    // same parent, so the copies stay on the surface too.
    for (Engine::ParticleEffect* effect : {dustSuccessFx.Get(), dustFailureFx.Get(), failureBottomFx.Get()}) {
        if (!effect || !Object().Parent()) continue;
        effect->Object().SetParent(Object().Parent(), Engine::Keep::Local);
        effect->Object().SetLocalPosition({});
    }
    SetDepth(0);
}

void InsertObject::SetDepth(float depth) {
    Object().SetLocalPosition(Vector3::Up * (length - WorkingSize() * depth));
    // With the default sizes, the shaft keeps its full scale up to depth 0.4. At 0.5 the visible
    // length is 0.15 + 0.12 = 0.27, a scale of 0.9, and at 1 the scale is 0.4.
    const float visibleLength = length * (1 - std::min(depth, 1.0f)) + reach;
    if (shaft) shaft->SetLocalScale({1, std::min(visibleLength / length, 1.0f), 1});
}

void InsertObject::Turn(float turns) { visualTransform->SetLocalEuler(restAngles + Vector3::Up * (turns * 360)); }

void InsertObject::Grow(float progress) {
    constexpr float fullSizeAt = 0.4f;
    visualTransform->SetLocalScale(fullSize * std::min(progress / fullSizeAt, 1.0f));
}

void InsertObject::Fly(float seconds) {
    constexpr float speed = 2; // units per second; in the first frame, the height in units
    visualTransform->SetLocalPosition(restPosition + Vector3::Up * speed);
    Grow(0);
    StartRoutine([this, seconds]() -> Engine::Routine {
        float remaining = seconds;
        do {
            co_await Engine::NextFrame();
            remaining = std::max(remaining - Engine::App().clock.Delta(), 0.0f);
            visualTransform->SetLocalPosition(restPosition + Vector3::Up * (speed * remaining));
            // The comparison also covers a flight of 0 seconds, which ends after one frame without
            // a division by zero.
            Grow(remaining > 0 ? 1 - remaining / seconds : 1);
        } while (remaining > 0);
    });
}

void InsertObject::OperateSelfInsert(const Base::Curve& curve, const Base::Curve& turning, float seconds) {
    SetDepth(-2); // above its point
    Grow(0);
    StartRoutine([this, curve, turning, seconds]() -> Engine::Routine {
        co_await AnimateAlong(seconds, Base::Curve::Linear(), [this, &curve, &turning](float progress) {
            // Maps 0 to 1 on the curve to depths from -2 to 1, so the tip touches the surface at
            // 2/3.
            SetDepth(curve.At(progress) * 3 - 2);
            Grow(progress);
            // The end is set exactly, whatever the turning curve returns there.
            Turn(progress < 1 ? turning.At(progress) * selfInsertTurns : selfInsertTurns);
        });
    });
}

void InsertObject::PlayWork(bool isOn) {
    for (Engine::ParticleEffect* effect : {dustSuccessFx.Get(), successTopFx.Get()})
        if (effect && effect->IsEmitting() != isOn) {
            if (isOn)
                effect->Play();
            else
                effect->Stop();
        }
}

void InsertObject::PlayCopies(std::initializer_list<Engine::ParticleEffect*> effects) {
    constexpr float maxSeconds = 5;
    for (Engine::ParticleEffect* effect : effects) {
        if (!effect) continue;
        auto& copy = Engine::Copy(*effect, effect->Object().Parent());
        copy.Object().SetActive(true);
        copy.Play();
        copy.Object().DestroyAfter(maxSeconds);
    }
}

} // namespace Minigames::Screws
