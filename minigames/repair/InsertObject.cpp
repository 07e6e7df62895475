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
    for (Engine::ParticleEffect* effect : {dustSuccessFx.Get(), dustFailureFx.Get(), failureBottomFx.Get()}) {
        if (!effect || !Object().Parent()) continue;
        effect->Object().SetParent(Object().Parent(), Engine::Keep::Local);
        effect->Object().SetLocalPosition({});
    }
    SetDepth(0);
}

void InsertObject::SetDepth(float share) {
    Object().SetLocalPosition(Vector3::Up * (length - WorkingSize() * share));
    const float seen = length * (1 - std::min(share, 1.0f)) + reach;
    if (shaft) shaft->SetLocalScale({1, std::min(seen / length, 1.0f), 1});
}

void InsertObject::Turn(float turns) { visualTransform->SetLocalEuler(restAngles + Vector3::Up * (turns * 360)); }

void InsertObject::Fly(float seconds) {
    constexpr float speed = 2; // units per second; in the first frame, the height in units
    visualTransform->SetLocalPosition(restPosition + Vector3::Up * speed);
    StartRoutine([this, seconds]() -> Engine::Routine {
        float left = seconds;
        do {
            co_await Engine::NextFrame();
            left = std::max(left - Engine::App().clock.Delta(), 0.0f);
            visualTransform->SetLocalPosition(restPosition + Vector3::Up * (speed * left));
        } while (left > 0);
    });
}

void InsertObject::OperateSelfInsert(const Base::Curve& curve, const Base::Curve& turning, float seconds) {
    SetDepth(-2);
    StartRoutine([this, curve, turning, seconds]() -> Engine::Routine {
        co_await Along(seconds, Base::Curve::Linear(), [this, &curve, &turning](float time) {
            SetDepth(curve.At(time) * 3 - 2);
            Turn(time < 1 ? turning.At(time) * selfInsertTurns : selfInsertTurns);
        });
    });
}

void InsertObject::PlayWork(bool on) {
    for (Engine::ParticleEffect* effect : {dustSuccessFx.Get(), successTopFx.Get()})
        if (effect && effect->IsEmitting() != on) on ? effect->Play() : effect->Stop();
}

void InsertObject::Start(std::initializer_list<Engine::ParticleEffect*> effects) {
    constexpr float longest = 5; // seconds
    for (Engine::ParticleEffect* effect : effects) {
        if (!effect) continue;
        auto& shown = Engine::Copy(*effect, effect->Object().Parent());
        shown.Object().SetActive(true);
        shown.Play();
        shown.Object().DestroyAfter(longest);
    }
}

} // namespace Minigames::Screws
