#pragma once

#include "base/Curve.h"
#include "engine/scene/Component.h"

/// For crafts whose things move by a designer's curve, and then rest. They go on while the game is paused.
namespace QuonMinigames {

/// Turns its object by a curve over seconds, each angle the short way. The shorter the turn to a side, the faster.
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
    Base::Vector3 way;
    Base::Curve curve;
    std::function<void()> onComplete;
    float time = 0;
};

/// Moves its object by a curve over seconds, which may lead beyond the end and back: below its parent, so that a thing
/// on a turning table comes to its place there.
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
