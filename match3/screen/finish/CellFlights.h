#pragma once

#include "base/Math.h"
#include "engine/scene/Ref.h"
#include "puzzle/values/Time.h"

#include <vector>

namespace Base {
class Fields;
}
namespace Engine {
class SceneObject;
}

namespace Puzzle::Match3 {

/// Lets objects from the pool fly in arcs over the board, until they arrive.
class CellFlights {
public:
    /// From where it is, in its parent.
    void Add(Engine::SceneObject& flying, Base::Vector3 to, DeltaTime duration);
    void Update(DeltaTime dTime);
    void Clear();

    void Describe(Base::Fields& f);

private:
    struct Flight {
        Engine::Ref<Engine::SceneObject> Object;
        Base::Vector3 From, To;
        float Time, Duration; // seconds
    };
    float height = 1.5f; // of the arc, in cells
    std::vector<Flight> flights;
};

} // namespace Puzzle::Match3
