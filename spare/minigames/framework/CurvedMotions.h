#pragma once

#include "base/Curve.h"
#include "engine/scene/Component.h"

// Components that move or rotate an object by a curve, and then remove themselves. They follow the unscaled time, so
// they run while the game is paused, too.
namespace QuonMinigames {

/// Rotates its object by a curve over seconds, each angle in the shorter direction. The smaller the difference of the
/// angles around y (modulo 180 degrees), the faster it is done; at 0, in the next frame.
class ObjectRotatorCurved : public Engine::Component {
public:
    static void StartRotate(Engine::SceneObject& objToRot, Base::Vector3 finalRot, Base::Curve curve,
                            std::function<void()> onComplete = {});

protected:
    void Begin(Base::Vector3 finalRot, Base::Curve newCurve, std::function<void()> newOnComplete);
    void Update() override;

    Base::Vector3 startRot; // degrees from 0 to 360
    float timeMultiplier = 1;

private:
    Base::Vector3 deltaRot; // degrees from -180 to 180
    Base::Curve curve;
    std::function<void()> onComplete;
    float time = 0;
};

/// Moves its object by a curve over seconds, relative to its parent. The curve may lead beyond the end and back.
class ObjectShifterCurved : public Engine::Component {
public:
    static void StartMove(Engine::SceneObject& objToMove, Base::Vector3 finalPos, Base::Curve curve,
                          std::function<void(Base::Vector3)> onPosUpdated = {});

protected:
    void Begin(Base::Vector3 newFinalPos, Base::Curve newCurve, std::function<void(Base::Vector3)> newOnPosUpdated);
    void Update() override;

    bool isInWorld = false;
    std::function<void()> onFinished;

private:
    Base::Vector3 startPos, finalPos;
    Base::Curve curve;
    std::function<void(Base::Vector3)> onPosUpdated;
    float time = 0;
};

} // namespace QuonMinigames
