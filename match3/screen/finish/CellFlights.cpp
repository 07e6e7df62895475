#include "match3/screen/finish/CellFlights.h"

#include "base/Fields.h"
#include "base/Interpolation.h"
#include "engine/scene/SceneObject.h"
#include "match3/view/pool/EffectAwaiter.h"
#include "match3/view/pool/ObjectPool.h"

#include <algorithm>

namespace Puzzle::Match3 {

using Base::Vector3;

void CellFlights::Describe(Base::Fields& f) {
    f("trail", trail, {.required = false});
    FIELDS(f, height, jump, jumpShare, drop, dropShare);
}

void CellFlights::Add(const ViewContext& context, Engine::SceneObject& flying, Vector3 to, DeltaTime duration) {
    Flight& flight = flights.emplace_back(Flight{&flying, {}, flying.LocalPosition(), to, 0, duration.FloatSeconds()});
    if (trail) flight.Trail = &context.ObjectPool().GetObject(*trail, flying);
}

Vector3 CellFlights::PlaceAt(const Flight& flight, float share) const {
    const Vector3 start = flight.From + Vector3(0, jump), above = flight.To + Vector3(0, drop);
    if (share < jumpShare) {
        const float left = 1 - share / jumpShare;
        return flight.From + (start - flight.From) * (1 - left * left);
    }
    if (share > 1 - dropShare) {
        const float fallen = (share - (1 - dropShare)) / dropShare;
        return above + (flight.To - above) * (fallen * fallen);
    }
    const float t = (share - jumpShare) / (1 - jumpShare - dropShare);
    const float side = flight.From.x > flight.To.x ? 1.0f : -1.0f;
    return start + (above - start) * Base::SmoothStep(t) + Vector3(4 * height * t * (1 - t) * side, 0);
}

void CellFlights::Update(const ViewContext& context, DeltaTime dTime) {
    std::erase_if(flights, [&](Flight& flight) {
        if (!flight.Object) return true;
        flight.Time += dTime.FloatSeconds();
        flight.Object->SetLocalPosition(PlaceAt(flight, std::min(flight.Time / flight.Duration, 1.0f)));
        if (flight.Time < flight.Duration) return false;
        if (flight.Trail) {
            flight.Trail->SetParent(flight.Object->Parent(), Engine::Keep::World);
            context.FXDestroyAwaiter().LetRunOut(*flight.Trail);
        }
        DestroyWithPool(*flight.Object);
        return true;
    });
}

void CellFlights::Clear() {
    for (const Flight& flight : flights)
        for (auto& object : {flight.Trail, flight.Object})
            if (object) DestroyWithPool(*object);
    flights.clear();
}

} // namespace Puzzle::Match3
