/*
 * Moves a tool smoothly after the finger or back to its resting place. MoveTo() and Release() only
 * store a target; Update() brings `tip` and `angle` closer in each frame, at a pace that depends
 * on whether the tool is held and under pressure. SetUnderPressure() switches trembling and
 * particles. Created() must run first, as the others use the part it adds.
 */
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

// The shaking moves this child, since Update() sets the position of the tool itself in each frame.
void HandTool::Created() { shakenPart = &Object().AddChild("Trembling"); }

void HandTool::ShowAtRest(std::optional<Vector3> from) {
    Object().SetActive(true);
    tip = from.value_or(restPlace);
    angle = restAngle;
    Release();
    Object().SetPosition(tip); // would otherwise be at the old position for a frame
    Object().SetLocalEuler({0, yaw, angle});
    // Release() doesn't start these particles if the tool was not under pressure before.
    if (inactiveParticles) inactiveParticles->Play();
}

void HandTool::Hide() {
    // Must come first: it ends the shaking and the work effect before the object is switched off.
    Release();
    Object().SetActive(false);
}

void HandTool::Grab(const Engine::Ray& finger) {
    constexpr float length = 0.9f, width = 0.14f;
    const Vector3 handle = HandleDirection(angle);
    // Where the finger's ray crosses the depth of the tip. A hit 0.5 along the handle and 0.1
    // beside it gives a grip of 0.5; 0.2 beside it misses, and gives 0.
    const Vector3 offset = finger.At((tip.z - finger.origin.z) / finger.direction.z) - tip;
    const float along = Base::Dot(offset, handle);
    const bool isOnTool = along > 0 && along < length && (offset - handle * along).Length() < width;
    grip = isOnTool ? along : 0;
}

std::optional<float> HandTool::EdgeAt(float distance) const {
    if (!edge) return std::nullopt;
    // A curve that starts below 0 describes both sides of the edge; any other is mirrored, so -0.2
    // reads the value at 0.2.
    const float first = edge.Keys().front().time, position = first < 0 ? distance : std::abs(distance);
    return position >= first && position < edge.Duration() ? std::optional(edge.At(position)) : std::nullopt;
}

void HandTool::MoveTo(Vector3 position, float newAngle, float newMinHeight) {
    wantedPosition = position;
    minHeight = newMinHeight;
    wantedAngle = newAngle;
    isHeld = true;
}

void HandTool::Release() {
    wantedPosition = restPlace;
    wantedAngle = restAngle;
    isHeld = false;
    grip = 0;
    speed = std::min(speed, returning.speed); // a tool that is at the finger at once must not jump back
    SetUnderPressure(false);
}

void HandTool::SetUnderPressure(bool value) {
    // Repeated calls with the same value must not restart the shaking and the effects.
    if (std::exchange(isUnderPressure, value) == value) return;
    shaking.Kill();
    // The killed shaking may leave an offset, which Update() would keep adding to the tip.
    shakenPart->SetLocalPosition({});
    constexpr float seconds = 0.5f;
    constexpr int jolts = 10; // per second
    if (value && VibrationStrength > 0)
        shaking = Engine::ShakePosition(*shakenPart, Vector3::One * VibrationStrength, seconds, jolts, false)
                      .SetLoops(Engine::Tween::Endless);
    if (workEffect) {
        if (value)
            workEffect->Play();
        else
            workEffect->Stop();
    }
    if (inactiveParticles) {
        if (value)
            inactiveParticles->Stop();
        else
            inactiveParticles->Play();
    }
}

void HandTool::Update() {
    const float seconds = Engine::App().clock.UnscaledDelta();
    const Pace& pace = !isHeld ? returning : isUnderPressure ? loaded : free;
    constexpr float acceleration = 5;
    speed += (pace.speed - speed) * Base::Clamp01(acceleration * seconds);
    // Makes the movement independent of the frame rate: at speed 10, one step of 0.1 s and two of
    // 0.05 s both cover 63% of the way.
    const float fraction = 1 - std::exp(-speed * seconds);
    Vector3 step = (wantedPosition - tip) * fraction;
    const float maxStep = pace.limit * seconds, distance = step.Length();
    if (distance > maxStep) step *= maxStep / distance;
    tip += step;
    constexpr float near = 0.05f;
    // The lower limit counts only near the wanted depth, so a tool on its way there can still pass
    // below it.
    if (isHeld && std::abs(wantedPosition.z - tip.z) < near) tip.y = std::max(tip.y, minHeight);
    // Takes the shorter way round: from 350 to 10 degrees, it turns by 20 and not by -340.
    angle += std::remainder(wantedAngle - angle, 360.0f) * fraction;

    if (bristles) {
        pressure = Base::Clamp01(pressure + (isUnderPressure ? seconds : -seconds) / std::max(transitionTime, 0.01f));
        bristles->Object().SetLocalScale({Base::Mix(1.0f, spread.x, pressure), Base::Mix(1.0f, spread.y, pressure), 1});
    }
    // The trembling is added only here, so that it doesn't build up in `tip`.
    Object().SetPosition(tip + shakenPart->LocalPosition());
    Object().SetLocalEuler({0, yaw, angle});
}

} // namespace QuonMinigames::Potter
