/*
 * Plays chains of transform animations on pooled objects. Add turns the wanted duration into a
 * start time and a speed, Update advances the clock of each flight and UpdatePose finds the step
 * that belongs to it. At the end of a flight, its trail fades out on its own, the landing effect
 * appears and the object goes back to the pool. The owner has to call Update regularly, and Clear
 * before it goes away.
 */
#include "match3/screen/finish/CellFlights.h"

#include "base/Fields.h"
#include "engine/scene/SceneObject.h"
#include "match3/view/pool/EffectAwaiter.h"
#include "match3/view/pool/ObjectPool.h"

#include <algorithm>

namespace Puzzle::Match3 {

using Base::Vector3;

void CellFlights::Describe(Base::Fields& f) {
    f("trail", trail, {.required = false})("landed", landed, {.required = false})("destroyDelay", destroyDelay);
}

void CellFlights::Add(const ViewContext& context, Engine::SceneObject& flying, Vector3 origin, Steps steps,
                      DeltaTime duration, std::size_t stepWithTrail) {
    float stepsDuration = 0;
    for (const auto& step : steps) stepsDuration += step->Duration().FloatSeconds();
    // The lower limit prevents a division by zero when the duration is 0.
    const float flightDuration = std::max(duration.FloatSeconds(), 0.001f);
    // Steps of 0.6 s in a duration of 1 s give Time = -0.4 and Speed = 1, so the object waits 0.4
    // s. Steps of 1.5 s in 1 s give Time = 0 and Speed = 1.5.
    Flight& flight = flights.emplace_back(Flight{.Object = &flying,
                                                 .Origin = origin,
                                                 .Scale = flying.LocalScale(),
                                                 .Path = std::move(steps),
                                                 .Time = std::min(stepsDuration - flightDuration, 0.0f),
                                                 .Speed = std::max(stepsDuration / flightDuration, 1.0f),
                                                 .EndTime = stepsDuration});
    // TrailTime counts in seconds of the steps, like Time, so it holds at any speed.
    // `stepWithTrail` must not exceed the number of steps.
    for (std::size_t i = 0; i < stepWithTrail; ++i) flight.TrailTime += flight.Path[i]->Duration().FloatSeconds();
    if (trail) {
        flight.Trail = &context.ObjectPool().GetObject(*trail, flying);
        flight.Trail->SetActive(flight.TrailTime <= 0);
    }
    UpdatePose(flight);
}

// Walks along the chain, using up the time step by step: with steps of 0.3 s and 0.5 s, a time of
// 0.4 shows the second step at 0.1. A negative time holds the first pose, and a time past the end
// holds the last one.
void CellFlights::UpdatePose(const Flight& flight) const {
    float time = std::max(flight.Time, 0.0f);
    for (const auto& step : flight.Path) {
        const float stepDuration = step->Duration().FloatSeconds();
        if (time > stepDuration && &step != &flight.Path.back()) {
            time -= stepDuration;
            continue;
        }
        const TransformPose pose = step->GetTransform(Time() + DeltaTime::FromSeconds(std::min(time, stepDuration)));
        flight.Object->SetLocalPosition(flight.Origin + pose.translate);
        flight.Object->SetLocalEuler(pose.rotate);
        flight.Object->SetLocalScale(flight.Scale * pose.scale);
        return;
    }
}

void CellFlights::Update(const ViewContext& context, DeltaTime dTime) {
    std::erase_if(flights, [&](Flight& flight) {
        // The object was destroyed elsewhere, so there is nothing left to move or to return.
        if (!flight.Object) return true;
        flight.Time += dTime.FloatSeconds() * flight.Speed;
        UpdatePose(flight);
        if (flight.Trail && flight.Time >= flight.TrailTime) flight.Trail->SetActive(true);
        if (flight.Time < flight.EndTime) return false;
        if (flight.Trail) {
            // The trail is a child of the object and would go to the pool with it. Under the
            // object's parent it can run out where it is.
            flight.Trail->SetParent(flight.Object->Parent(), Engine::Keep::World);
            context.FXDestroyAwaiter().LetRunOut(*flight.Trail);
        }
        if (landed) {
            Engine::SceneObject& effect = context.ObjectPool().GetObject(*landed, *flight.Object->Parent());
            effect.SetLocalPosition(flight.Object->LocalPosition());
            effect.SetLocalScale(Vector3::One * context.CellObjectScale);
            context.FXDestroyAwaiter().PutFx(effect, destroyDelay);
        }
        DestroyWithPool(*flight.Object);
        return true;
    });
}

void CellFlights::Clear() {
    // The trail goes first, because it is a child of the object.
    for (const Flight& flight : flights)
        for (auto& object : {flight.Trail, flight.Object})
            if (object) DestroyWithPool(*object);
    flights.clear();
}

} // namespace Puzzle::Match3
