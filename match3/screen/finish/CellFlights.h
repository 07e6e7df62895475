#pragma once

#include "engine/scene/Ref.h"
#include "match3/view/animation/TransformAnimator.h"
#include "match3/view/binding/ViewContext.h"

#include <vector>

namespace Engine {
class SceneObject;
}

namespace Puzzle::Match3 {

/// Lets objects from the pool fly over the board with a trail, by animations one after the other, until they arrive.
class CellFlights {
public:
    using Steps = std::vector<std::shared_ptr<ITransformAnimation>>;

    /// The steps lead it to places from the origin, in its parent. It arrives after the duration: what takes less time
    /// sets off later, and what would take more hurries. The trail comes with the step of this number.
    void Add(const ViewContext& context, Engine::SceneObject& flying, Base::Vector3 origin, Steps steps,
             DeltaTime duration, std::size_t stepWithTrail = 0);
    void Update(const ViewContext& context, DeltaTime dTime);
    void Clear();

    void Describe(Base::Fields& f);

private:
    struct Flight {
        Engine::Ref<Engine::SceneObject> Object, Trail;
        Base::Vector3 Origin, Scale;
        Steps Way;
        float Time, Speed, Length; // in the time of the steps, in seconds; below 0 it waits
        float TrailTime = 0;
    };
    void Place(const Flight& flight) const;

    Engine::Ref<Engine::SceneObject> trail, landed; // effects; the second one is of the arrival
    float destroyDelay = 5;                         // for which that one is seen at most

    std::vector<Flight> flights;
};

} // namespace Puzzle::Match3
