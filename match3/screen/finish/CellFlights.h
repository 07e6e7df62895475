#pragma once

#include "engine/scene/Ref.h"
#include "match3/view/animation/TransformAnimator.h"
#include "match3/view/binding/ViewContext.h"

#include <vector>

namespace Engine {
class SceneObject;
}

namespace Puzzle::Match3 {

/// Moves objects from the pool over the board, each along a chain of animations, with a trail behind it and an effect
/// where it lands.
class CellFlights {
public:
    using Steps = std::vector<std::shared_ptr<ITransformAnimation>>;

    /// Starts a flight that ends after `duration`; `flying` then returns to the pool. Positions in the steps are
    /// relative to `origin`, in the parent of `flying`. If the steps take less time than `duration`, the flight begins
    /// later; if they take more, it is faster. The trail appears with step number `stepWithTrail`.
    void Add(const ViewContext& context, Engine::SceneObject& flying, Base::Vector3 origin, Steps steps,
             DeltaTime duration, std::size_t stepWithTrail = 0);
    void Update(const ViewContext& context, DeltaTime dTime);
    void Clear();

    void Describe(Base::Fields& f);

private:
    struct Flight {
        Engine::Ref<Engine::SceneObject> Object, Trail;
        Base::Vector3 Origin, Scale;
        Steps Path;
        float Time, Speed, EndTime; // Time: seconds of the steps that have been played; below 0 = not started
        float TrailTime = 0;
    };
    void UpdatePose(const Flight& flight) const;

    Engine::Ref<Engine::SceneObject> trail, landed; // effects: behind the object, and where it lands
    float destroyDelay = 5;                         // seconds until the effect of the landing is removed

    std::vector<Flight> flights;
};

} // namespace Puzzle::Match3
