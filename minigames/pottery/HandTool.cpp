#include "minigames/pottery/HandTool.h"

#include "base/Numbers.h"
#include "engine/app/Application.h"
#include "engine/motion/Moves.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"

#include <algorithm>

namespace QuonMinigames::Potter {

using Base::Vector3;

void HandTool::Describe(Base::Fields& f) {
    FIELDS(f, restPlace, restAngle, free, loaded, returning, VibrationStrength, soundKey, edge, workEffect,
           inactiveParticles, bristles, spread, transitionTime);
}

void HandTool::Created() { trembling = &Object().AddChild("Trembling"); }

void HandTool::LayReady(std::optional<Vector3> from) {
    Object().SetActive(true);
    tip = from.value_or(restPlace);
    angle = restAngle;
    Release();
    Object().SetPosition(tip); // would otherwise be at the old position for a frame
    Object().SetLocalEuler({0, turned, angle});
    if (inactiveParticles) inactiveParticles->Play();
}

void HandTool::PutAway() {
    Release();
    Object().SetActive(false);
}

void HandTool::Take(const Engine::Ray& finger) {
    constexpr float length = 0.9f, width = 0.14f;
    const Vector3 handle = HandleAt(angle);
    const Vector3 way = finger.At((tip.z - finger.origin.z) / finger.direction.z) - tip;
    const float along = Base::Dot(way, handle);
    const bool isOnTool = along > 0 && along < length && (way - handle * along).Length() < width;
    grip = isOnTool ? along : 0;
}

std::optional<float> HandTool::EdgeAt(float beside) const {
    if (!edge) return std::nullopt;
    const float first = edge.Keys().front().time, place = first < 0 ? beside : std::abs(beside);
    return place >= first && place < edge.Duration() ? std::optional(edge.At(place)) : std::nullopt;
}

void HandTool::Use(Vector3 place, float newAngle, float newLowest) {
    wantedPlace = place;
    lowest = newLowest;
    wantedAngle = newAngle;
    isHeld = true;
}

void HandTool::Release() {
    wantedPlace = restPlace;
    wantedAngle = restAngle;
    isHeld = false;
    grip = 0;
    SetUnderPressure(false);
}

void HandTool::SetUnderPressure(bool value) {
    if (std::exchange(isUnderPressure, value) == value) return;
    tremble.Kill();
    trembling->SetLocalPosition({});
    constexpr float seconds = 0.5f;
    constexpr int jolts = 10; // per second
    if (value && VibrationStrength > 0)
        tremble = Engine::ShakePosition(*trembling, Vector3::One * VibrationStrength, seconds, jolts, false)
                      .SetLoops(Engine::Tween::Endless);
    if (workEffect) value ? workEffect->Play() : workEffect->Stop();
    if (inactiveParticles) value ? inactiveParticles->Stop() : inactiveParticles->Play();
}

void HandTool::Update() {
    const float seconds = Engine::App().clock.UnscaledDelta();
    const Pace& pace = !isHeld ? returning : isUnderPressure ? loaded : free;
    constexpr float gettingGoing = 5;
    speed += (pace.speed - speed) * Base::Clamp01(gettingGoing * seconds);
    const float share = 1 - std::exp(-speed * seconds);
    Vector3 step = (wantedPlace - tip) * share;
    const float most = pace.limit * seconds, far = step.Length();
    if (far > most) step *= most / far;
    tip += step;
    constexpr float near = 0.05f;
    if (isHeld && std::abs(wantedPlace.z - tip.z) < near) tip.y = std::max(tip.y, lowest);
    angle += std::remainder(wantedAngle - angle, 360.0f) * share;

    if (bristles) {
        pressed = Base::Clamp01(pressed + (isUnderPressure ? seconds : -seconds) / std::max(transitionTime, 0.01f));
        bristles->Object().SetLocalScale({Base::Mix(1.0f, spread.x, pressed), Base::Mix(1.0f, spread.y, pressed), 1});
    }
    Object().SetPosition(tip + trembling->LocalPosition());
    Object().SetLocalEuler({0, turned, angle});
}

} // namespace QuonMinigames::Potter
