/*
 * Turns or shifts an object frame by frame along a curve. The static starters attach a component
 * and call Begin(), which records the start pose; Update() then shows the pose for the current
 * time before advancing it, so the first update shows the curve's start. At the end the component
 * destroys itself and calls back. The rotator scales its time by the size of the turn, the shifter
 * does not.
 */
#include "spare/minigames/framework/CurvedMotions.h"

#include "base/Numbers.h"
#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"

#include <algorithm>
#include <cmath>

namespace QuonMinigames {

using Base::Vector3;

// --- ObjectRotatorCurved

void ObjectRotatorCurved::StartRotate(Engine::SceneObject& objToRot, Vector3 finalRot, Base::Curve curve,
                                      std::function<void()> onComplete) {
    auto& rotator = objToRot.Add<ObjectRotatorCurved>();
    rotator.Begin(finalRot, std::move(curve), std::move(onComplete));
    constexpr float minFraction = 0.0001f; // smaller turns are done in the next frame
    // Needs startRot, so it comes after Begin(). A turn from 90 to 0 degrees gives 0.5 and a
    // multiplier of 2: a curve of 1 second takes half a second.
    const float fraction = std::abs(std::fmod(rotator.startRot.y - finalRot.y, 180.0f)) / 180;
    rotator.timeMultiplier = 1 / std::max(fraction, minFraction);
}

void ObjectRotatorCurved::Begin(Vector3 finalRot, Base::Curve newCurve, std::function<void()> newOnComplete) {
    const auto positive = [](float degrees) { return degrees - std::floor(degrees / 360) * 360; };
    const auto shortest = [&](float from, float to) {
        // From 350 to 10 the difference -340 becomes 20; from 10 to 350 it is 340 and becomes -20.
        const float deltaRot = positive(to - from);
        return deltaRot > 180 ? deltaRot - 360 : deltaRot;
    };
    const Vector3 now = Object().LocalEuler();
    startRot = {positive(now.x), positive(now.y), positive(now.z)};
    deltaRot = {shortest(startRot.x, finalRot.x), shortest(startRot.y, finalRot.y), shortest(startRot.z, finalRot.z)};
    curve = std::move(newCurve);
    onComplete = std::move(newOnComplete);
}

void ObjectRotatorCurved::Update() {
    Object().SetLocalEuler(startRot + deltaRot * Base::Clamp01(curve.At(time)));
    if (curve.Duration() - time < 0.01f) {
        Destroy();
        if (onComplete) onComplete();
    }
    // Capped, so the curve is not read beyond its end.
    time = std::min(time + Engine::App().clock.UnscaledDelta() * timeMultiplier, curve.Duration());
}

// --- ObjectShifterCurved

void ObjectShifterCurved::StartMove(Engine::SceneObject& objToMove, Vector3 finalPos, Base::Curve curve,
                                    std::function<void(Vector3)> onPosUpdated) {
    objToMove.Add<ObjectShifterCurved>().Begin(finalPos, std::move(curve), std::move(onPosUpdated));
}

void ObjectShifterCurved::Begin(Vector3 newFinalPos, Base::Curve newCurve,
                                std::function<void(Vector3)> newOnPosUpdated) {
    // isInWorld must be set before Begin(), because it selects the space of the start position,
    // and Update() writes in the same space.
    startPos = isInWorld ? Object().Position() : Object().LocalPosition();
    finalPos = newFinalPos;
    curve = std::move(newCurve);
    onPosUpdated = std::move(newOnPosUpdated);
}

void ObjectShifterCurved::Update() {
    const bool isFinished = time >= curve.Duration();
    // The end is set exactly, whatever the curve's last value is. Before it, a value of 1.2 on the
    // way from 0 to 10 gives 12.
    const Vector3 position = isFinished ? finalPos : startPos + (finalPos - startPos) * curve.At(time);
    if (isInWorld)
        Object().SetPosition(position);
    else
        Object().SetLocalPosition(position);
    if (onPosUpdated) onPosUpdated(position);
    time += Engine::App().clock.UnscaledDelta();
    if (!isFinished) return;
    Destroy();
    if (onFinished) onFinished();
}

} // namespace QuonMinigames
