#pragma once

#include "engine/scene/Ref.h"
#include "match3/view/binding/ViewContext.h"

#include <vector>

namespace Engine {
class SceneObject;
}

namespace Puzzle::Match3 {

/// Lets objects from the pool fly over the board with a trail, until they arrive. They may jump off first, and drop
/// onto their goal from above it.
class CellFlights {
public:
    /// From where it is, in its parent.
    void Add(const ViewContext& context, Engine::SceneObject& flying, Base::Vector3 to, DeltaTime duration);
    void Update(const ViewContext& context, DeltaTime dTime);
    void Clear();

    void Describe(Base::Fields& f);

private:
    struct Flight {
        Engine::Ref<Engine::SceneObject> Object, Trail;
        Base::Vector3 From, To;
        float Time, Duration; // seconds
    };
    Base::Vector3 PlaceAt(const Flight& flight, float share) const;

    // --- what the designer sets, in cells and in shares of the time
    Engine::Ref<Engine::SceneObject> trail;
    float height = 1.5f; // of the arc
    float jump = 0, jumpShare = 0, drop = 0, dropShare = 0;

    std::vector<Flight> flights;
};

} // namespace Puzzle::Match3
