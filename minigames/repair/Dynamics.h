#pragma once

#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"

#include <algorithm>
#include <optional>

namespace Minigames::Screws {

/// Length of the steps in which a PhysicalPendulum is calculated, in seconds: that of the latest repair. A
/// PhysicalChain has steps of its own.
struct MinigameDynamicsSettings {
    static constexpr float Shortest = 0.001f;
    float dynamicsUpdateDeltaTime = 0.02f;

    static float Step() { return Engine::App().The<Current>().step; }
    void Apply() const { Engine::App().The<Current>().step = std::max(dynamicsUpdateDeltaTime, Shortest); }
    void Describe(Base::Fields& f) { FIELDS(f, dynamicsUpdateDeltaTime); }

private:
    struct Current {
        float step = 0.008f; // before the first repair
    };
};

/// Divides time into steps of the same length, and calls a function for each.
class AdaptiveDynamicsUpdater {
public:
    /// Must be called once a frame.
    template <class Step>
    void UpdateSelf(float deltaTime, float period, Step&& step) {
        period = std::max(period, MinigameDynamicsSettings::Shortest);
        for (accumulatedTimer += deltaTime; accumulatedTimer >= period;) {
            accumulatedTimer -= period;
            step();
        }
    }

private:
    float accumulatedTimer = 0;
};

/// Calculates something that swings in fixed steps, and shows a state between the last two of them in each frame. So it
/// looks the same at any frame rate. A State has Tick() for a step, Apply() to be shown, and a function Between(from,
/// to, fraction).
template <class State>
class AdaptiveDynamics {
public:
    explicit AdaptiveDynamics(const State& initial) : prevState(initial), nextState(initial) { nextState.Tick(); }

    /// Must be called once a frame.
    void UpdateSelf(float deltaTime) {
        for (accumulatedTime += deltaTime; accumulatedTime > step; accumulatedTime -= step) {
            prevState = nextState;
            nextState.Tick();
        }
        InterpolatedState().Apply();
    }
    /// Returns the newest state, which can be changed to give a push.
    State& NextState() { return nextState; }
    State InterpolatedState() const { return Between(prevState, nextState, accumulatedTime / step); }

private:
    const float step = MinigameDynamicsSettings::Step();
    State prevState, nextState;
    float accumulatedTime = 0;
};

/// Object that hangs from another one and swings after it. A spring pulls it to its resting place, so their distance
/// changes.
class PhysicalPendulum final : public Engine::Component {
public:
    /// Starts the pendulum where it is now. Before that it doesn't move.
    void InitSelf();
    /// Gives the object a push. The speed is in units per step.
    void AddImpulse(Base::Vector3 addSpeed);
    void OffsetPosition(Base::Vector3 offset);
    /// Returns the object from which this one hangs.
    Engine::SceneObject* Target() const { return parent.Get(); }
    Base::Vector3 GetToPivotDirection() const { return toPivotDirection; }

    void Describe(Base::Fields& f) override { FIELDS(f, parent, parentOffset, direction, inertia, spring); }

protected:
    void Update() override;

private:
    struct ADState {
        PhysicalPendulum* Pendulum;
        Base::Vector3 Position, PivotPosition, Speed;

        void Tick();
        void Apply() const { Pendulum->Object().SetPosition(Position); }
        friend ADState Between(const ADState& from, const ADState& to, float fraction) {
            return {from.Pendulum, Base::Mix(from.Position, to.Position, fraction),
                    Base::Mix(from.PivotPosition, to.PivotPosition, fraction),
                    Base::Mix(from.Speed, to.Speed, fraction)};
        }
    };
    Base::Vector3 Pivot() const;

    Engine::Ref<Engine::SceneObject> parent;
    /// Point from which the object hangs, along the axes of `parent`; and the resting place, relative to that point.
    Base::Vector3 parentOffset, direction{0, -1, 0};
    /// Part of the speed that remains after a step, and strength of the spring.
    float inertia = 0.95f, spring = 0.01f;
    std::optional<AdaptiveDynamics<ADState>> adaptiveDynamics;
    Base::Vector3 toPivotDirection = Base::Vector3::Up;
};

} // namespace Minigames::Screws
