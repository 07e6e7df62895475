#include "minigames/repair/InsertObject.h"

#include "engine/motion/Moves.h"
#include "minigames/repair/Along.h"

namespace Minigames::Screws {

using Base::Vector3;

void InsertObject::Describe(Base::Fields& f) {
    FIELDS(f, length, headLength);
    f("visualTransform", visualTransform, {.child = "Visual"});
    FIELDS(f, shaft, reach, dustFx, successFx, failureFx, finalFx, splintersFx, selfInsertTurns);
}

void InsertObject::Created() {
    for (Engine::ParticleEffect* effect : {dustFx.Get(), successFx.Get(), failureFx.Get(), finalFx.Get()}) {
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

void InsertObject::Turn(float turns) { visualTransform->SetLocalEuler({0, turns * 360, 0}); }

void InsertObject::Fly(float seconds) {
    visualTransform->SetLocalPosition(Vector3::Up * 2);
    Engine::MoveLocalTo(*visualTransform, {}, seconds).SetEase(Engine::Ease::InQuad);
}

void InsertObject::OperateSelfInsert(const Base::Curve& curve, float seconds) {
    StartRoutine([this, curve, seconds]() -> Engine::Routine {
        co_await Along(seconds, curve, [this](float share) {
            SetDepth(share * 3 - 2);
            Turn(share * selfInsertTurns);
        });
        PlayFinal();
    });
}

void InsertObject::PlayDust(bool on) {
    for (Engine::ParticleEffect* effect : {dustFx.Get(), splintersFx.Get()})
        if (effect && effect->IsEmitting() != on) on ? effect->Play() : effect->Stop();
}

void InsertObject::PlayFinal() {
    if (finalFx) finalFx->Play();
    PlaySuccess();
}

void InsertObject::PlaySuccess() {
    if (successFx) successFx->Play();
}

void InsertObject::PlayFailure() {
    if (failureFx) failureFx->Play();
}

} // namespace Minigames::Screws
