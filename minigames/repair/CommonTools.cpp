/*
 * Removes components or whole objects when their work is done, and moves or turns objects along a
 * curve. StartRotate() and StartMove() add a component to the object and fill it. Its Update()
 * then follows the curve in unscaled time, destroys the component at the end and calls the
 * callback.
 */
#include "minigames/repair/CommonTools.h"

#include "base/Numbers.h"
#include "engine/app/Application.h"
#include "engine/drawing/Camera.h"
#include "engine/time/Clock.h"

#include <cmath>

namespace Minigames {

using Base::Vector3;

void AutodestroyableComponent::Check(AutodestroyAction moment) {
    if (moment != autodestroyAction) return;
    if (destroingComponent == DestroingComponent::SceneObject) Object().Destroy();
    if (destroingComponent == DestroingComponent::Camera)
        if (auto* camera = Object().Get<Engine::Camera>()) camera->Destroy();
    // The component itself goes in each case, also when no camera was found.
    Destroy();
}

void FxDestroyer::Started() {
    for (const auto& listener : listeners)
        connections += listener->OnParticleStopped.Subscribe([this] {
            // Counts events, so each listener must report once. With no listeners nothing is
            // subscribed, and the object stays.
            if (++generalSystemsFinishCount == listeners.size()) Object().Destroy();
        });
}

// --- movements

ObjectRotatorCurved& ObjectRotatorCurved::StartRotate(Engine::SceneObject& objToRot, Vector3 finalRot,
                                                      Base::Curve curve, std::function<void()> onComplete) {
    auto& rotator = objToRot.Add<ObjectRotatorCurved>();
    const Vector3 start = rotator.startRot = objToRot.LocalEuler();
    // The shorter way around: from 350 to 10 degrees the difference is -340, which becomes 20.
    rotator.way = {std::remainder(finalRot.x - start.x, 360.0f), std::remainder(finalRot.y - start.y, 360.0f),
                   std::remainder(finalRot.z - start.z, 360.0f)};
    rotator.curve = std::move(curve);
    rotator.onComplete = std::move(onComplete);
    return rotator;
}

void ObjectRotatorCurved::Update() {
    Object().SetLocalEuler(startRot + way * Base::Clamp01(curve.At(time)));
    // The last angle comes from the curve: one that ends at 0.5 turns the object only half the
    // way.
    if (curve.Duration() - time < 0.01f) {
        Destroy();
        if (onComplete) onComplete();
    }
    time = std::min(time + Engine::App().clock.UnscaledDelta(), curve.Duration());
}

ObjectShifterCurved& ObjectShifterCurved::StartMove(Engine::SceneObject& objToMove, Vector3 finalPos, Base::Curve curve,
                                                    std::function<void()> onFinished,
                                                    std::function<void(Vector3)> onPosUpdated) {
    auto& shifter = objToMove.Add<ObjectShifterCurved>();
    shifter.startPos = objToMove.Position();
    shifter.finalPos = finalPos;
    shifter.curve = std::move(curve);
    shifter.onFinished = std::move(onFinished);
    shifter.onPosUpdated = std::move(onPosUpdated);
    return shifter;
}

void ObjectShifterCurved::Update() {
    // Checked before time advances, so the exact goal is set and reported even if the curve ends
    // elsewhere. A curve with no duration jumps there in the first update.
    const bool isThere = time >= curve.Duration();
    const Vector3 position = isThere ? finalPos : startPos + (finalPos - startPos) * curve.At(time);
    Object().SetPosition(position);
    if (onPosUpdated) onPosUpdated(position);
    time += Engine::App().clock.UnscaledDelta();
    if (!isThere) return;
    Destroy();
    if (onFinished) onFinished();
}

} // namespace Minigames
