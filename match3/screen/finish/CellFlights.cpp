#include "match3/screen/finish/CellFlights.h"

#include "base/Fields.h"
#include "base/Interpolation.h"
#include "engine/scene/SceneObject.h"
#include "match3/view/pool/ObjectPool.h"

#include <algorithm>

namespace Puzzle::Match3 {

void CellFlights::Describe(Base::Fields& f) { f("height", height); }

void CellFlights::Add(Engine::SceneObject& flying, Base::Vector3 to, DeltaTime duration) {
    flights.push_back({&flying, flying.LocalPosition(), to, 0, duration.FloatSeconds()});
}

void CellFlights::Update(DeltaTime dTime) {
    std::erase_if(flights, [&](Flight& flight) {
        if (!flight.Object) return true;
        flight.Time += dTime.FloatSeconds();
        const float t = std::min(flight.Time / flight.Duration, 1.0f), eased = Base::SmoothStep(t);
        if (t >= 1) {
            DestroyWithPool(*flight.Object);
            return true;
        }
        const Base::Vector3 bow(4 * height * t * (1 - t) * (flight.From.x > flight.To.x ? 1.0f : -1.0f), 0, 0);
        flight.Object->SetLocalPosition(flight.From + (flight.To - flight.From) * eased + bow);
        return false;
    });
}

void CellFlights::Clear() {
    for (const Flight& flight : flights)
        if (flight.Object) DestroyWithPool(*flight.Object);
    flights.clear();
}

} // namespace Puzzle::Match3
