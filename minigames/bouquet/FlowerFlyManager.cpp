/*
 * Moves flowers along Bezier curves into slots of the bouquet. StartFly() puts the flower into its
 * slot at once and records a flight, whose curve Update() then follows while the bouquet may turn.
 * A flight that reaches its duration is removed from the list, its flower is seated, and its
 * callback runs.
 */
#include "minigames/bouquet/FlowerFlyManager.h"

#include "base/Interpolation.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace QuonMinigames::Florist {

using Base::Vector3;

void FlowerFlyManager::StartFly(FlowerAsset& flower, std::function<void()> onFinish, int slot) {
    flower.SetState(FlowerState::Fly);
    // Has to come before Parent() is read, which is the slot from here on.
    bouquet->AddFlower(flower, slot);
    Engine::SceneObject& slotObject = *flower.Object().Parent();
    flights.push_back({.flower = &flower,
                       .slotObject = &slotObject,
                       .bouquetRotation = bouquet->Object().Rotation(),
                       .bezierPoint = CalculateBezierPoint(slotObject.Position()),
                       .onFinish = std::move(onFinish)});
    // Puts the flower at the start of its curve right away, without waiting for the next Update().
    Show(flights.back());
}

Vector3 FlowerFlyManager::CalculateBezierPoint(Vector3 finish) const {
    // The point lies outside of the slot; flowers for the back of the bouquet pass around its side.
    const auto directionTo = [&](Vector3 point) {
        const Vector3 offset = point - bouquet->Object().Position();
        return Vector3(offset.x, 0, offset.z).Normalized();
    };
    const Vector3 backward = -directionTo(start->Position()), outward = directionTo(finish);
    const float angle =
        std::atan2(Base::Dot(Vector3::Up, Base::Cross(backward, outward)), Base::Dot(backward, outward));
    // Slots within this angle of the far side get a point at exactly this angle, on their own
    // side. With a bound of 0.25, which is 45 degrees, a slot at 10 degrees uses 45, while one at
    // 60 keeps its own direction.
    const float minAngle = settings.bezierPointBound * Base::Pi;
    if (std::abs(angle) > minAngle) return finish + outward * settings.amplitudeBezier;
    const auto rotation = Base::Quaternion::About(Vector3::Up, std::copysign(minAngle, angle) * Base::RadiansToDegrees);
    return finish + rotation * backward * settings.amplitudeBezier;
}

void FlowerFlyManager::Show(const Flight& flight) const {
    Engine::SceneObject& flower = flight.flower->Object();
    const float progress = motion.duration > 0 ? std::min(flight.time / motion.duration, 1.0f) : 1;
    const Vector3 center = bouquet->Object().Position();
    // How far the bouquet has turned since the flight began. Only the start and the middle point
    // need it; the slot's position is read anew each time.
    const auto rotation = bouquet->Object().Rotation() * flight.bouquetRotation.Inverse();
    const auto rotated = [&](Vector3 point) { return center + rotation * (point - center); };
    flower.SetPosition(Base::Bezier(rotated(start->Position()), rotated(flight.bezierPoint),
                                    flight.slotObject->Position(), motion.movingCurve.At(progress)));
    // Relative to the slot, which turns with the table: in the world, Slerp() could change its direction during the
    // flight.
    flower.SetRotation(flight.slotObject->Rotation() *
                       Base::Slerp(start->Rotation(), {}, Base::Clamp01(motion.rotationCurve.At(progress))));
}

void FlowerFlyManager::Update(float seconds) {
    for (const Flight& flight : flights)
        if (flight.flower) Show(flight);
    // `onFinish` may start new flights.
    std::vector<Flight> ended;
    // Time advances after showing, so a flight is shown at its very end before it is seated.
    // Flights whose flower is gone are dropped without a callback.
    for (std::size_t i = 0; i < flights.size();)
        if (!flights[i].flower || flights[i].time >= motion.duration) {
            ended.push_back(std::move(flights[i]));
            flights.erase(flights.begin() + std::ptrdiff_t(i));
        } else {
            flights[i++].time += seconds;
        }
    for (Flight& flight : ended) {
        if (!flight.flower) continue;
        bouquet->SeatFlower(*flight.flower);
        if (flight.onFinish) flight.onFinish();
    }
}

void FlowerFlyManager::CompleteAllFlyFlowerProcess() {
    // Update(0) then shows, seats and reports them all. Flights that their callbacks start are not
    // completed.
    for (Flight& flight : flights) flight.time = motion.duration;
    Update(0);
}

bool FlowerFlyManager::StopFlyFlowerProcess(const FlowerAsset& flower) {
    return std::erase_if(flights, [&](const Flight& flight) { return flight.flower.Get() == &flower; }) > 0;
}

} // namespace QuonMinigames::Florist
