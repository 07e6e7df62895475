#pragma once

#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"

#include <algorithm>
#include <optional>

namespace Minigames::Screws {

/// The step in which things swing, in seconds. Those of the repair that was begun last hold for all.
struct MinigameDynamicsSettings {
    static constexpr float Shortest = 0.001f;
    float dynamicsUpdateDeltaTime = 0.02f;

    static float Step() { return Engine::App().The<Current>().step; }
    void Apply() const { Engine::App().The<Current>().step = std::max(dynamicsUpdateDeltaTime, Shortest); }
    void Describe(Base::Fields& f) { FIELDS(f, dynamicsUpdateDeltaTime); }

private:
    struct Current {
        float step = 0.008f; // where nothing is repaired
    };
};

/// Tells `step` of each piece of time of the same length that has passed, and whether it is the last one for now.
class AdaptiveDynamicsUpdater {
public:
    /// Once a frame.
    template <class Step>
    void UpdateSelf(float deltaTime, float period, Step&& step) {
        period = std::max(period, MinigameDynamicsSettings::Shortest);
        for (accumulatedTimer += deltaTime; accumulatedTimer >= period;) {
            accumulatedTimer -= period;
            step(period, accumulatedTimer < period);
        }
    }

private:
    float accumulatedTimer = 0;
};

/// Lets something swing in fixed steps, and shows each frame what lies between the last two of them: it looks the same
/// at any frame rate. A state goes on with `Tick()`, shows itself with `Apply()`, and `Between(from, to, share)` is
/// one.
template <class State>
class AdaptiveDynamics {
public:
    explicit AdaptiveDynamics(const State& initial) : prevState(initial), nextState(initial) { nextState.Tick(); }

    /// Once a frame.
    void UpdateSelf(float deltaTime) {
        for (accumulatedTime += deltaTime; accumulatedTime > step; accumulatedTime -= step) {
            prevState = nextState;
            nextState.Tick();
        }
        InterpolatedState().Apply();
    }
    /// The newest one, for whoever gives it a push.
    State& NextState() { return nextState; }
    State InterpolatedState() const { return Between(prevState, nextState, accumulatedTime / step); }

private:
    const float step = MinigameDynamicsSettings::Step();
    State prevState, nextState;
    float accumulatedTime = 0;
};

/// Hangs from something else and swings after it. It has no rope of a fixed length: a spring pulls it to its place.
class PhysicalPendulum final : public Engine::Component {
public:
    /// It hangs where it is from now on.
    void InitSelf();
    /// In units a step.
    void AddImpulse(Base::Vector3 addSpeed);
    void OffsetPosition(Base::Vector3 offset);
    /// What it hangs from.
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
        friend ADState Between(const ADState& from, const ADState& to, float share) {
            return {from.Pendulum, Base::Mix(from.Position, to.Position, share),
                    Base::Mix(from.PivotPosition, to.PivotPosition, share), Base::Mix(from.Speed, to.Speed, share)};
        }
    };
    Base::Vector3 Pivot() const;

    Engine::Ref<Engine::SceneObject> parent;
    /// Along the axes of what it hangs from; and where it rests, seen from there.
    Base::Vector3 parentOffset, direction{0, -1, 0};
    /// How much of its speed it keeps in a step, and how strongly it is pulled.
    float inertia = 0.95f, spring = 0.01f;
    std::optional<AdaptiveDynamics<ADState>> adaptiveDynamics;
    Base::Vector3 toPivotDirection = Base::Vector3::Up;
};

} // namespace Minigames::Screws
