#include "minigames/bouquet/FlowerFlyManager.h"

#include "base/Interpolation.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace QuonMinigames::Florist {

using Base::Vector3;

void FlowerFlyManager::StartFly(FlowerAsset& flower, std::function<void()> onFinish, int slot) {
    flower.SetState(FlowerState::Fly);
    bouquet->AddFlower(flower, slot);
    Engine::SceneObject& place = *flower.Object().Parent();
    flights.push_back({.flower = &flower,
                       .place = &place,
                       .bouquetRotation = bouquet->Object().Rotation(),
                       .bezierPoint = CalculateBezierPoint(place.Position()),
                       .onFinish = std::move(onFinish)});
    Show(flights.back());
}

Vector3 FlowerFlyManager::CalculateBezierPoint(Vector3 finish) const {
    // The point lies outside of the slot; flowers for the back of the bouquet pass around its side.
    const auto flat = [&](Vector3 point) {
        const Vector3 way = point - bouquet->Object().Position();
        return Vector3(way.x, 0, way.z).Normalized();
    };
    const Vector3 behind = -flat(start->Position()), out = flat(finish);
    const float angle = std::atan2(Base::Dot(Vector3::Up, Base::Cross(behind, out)), Base::Dot(behind, out));
    const float least = settings.bezierPointBound * Base::Pi;
    if (std::abs(angle) > least) return finish + out * settings.amplitudeBezier;
    const auto aside = Base::Quaternion::About(Vector3::Up, std::copysign(least, angle) * Base::RadiansToDegrees);
    return finish + aside * behind * settings.amplitudeBezier;
}

void FlowerFlyManager::Show(const Flight& flight) const {
    Engine::SceneObject& flower = flight.flower->Object();
    const float time = movingDuration > 0 ? std::min(flight.time / movingDuration, 1.0f) : 1;
    const Vector3 middle = bouquet->Object().Position();
    const auto turn = bouquet->Object().Rotation() * flight.bouquetRotation.Inverse();
    const auto turned = [&](Vector3 point) { return middle + turn * (point - middle); };
    flower.SetPosition(Base::Bezier(turned(start->Position()), turned(flight.bezierPoint), flight.place->Position(),
                                    movingCurve.At(time)));
    // Relative to the slot, which turns with the table: in the world, Slerp() could change its direction during the
    // flight.
    flower.SetRotation(flight.place->Rotation() *
                       Base::Slerp(start->Rotation(), {}, Base::Clamp01(rotationCurve.At(time))));
}

void FlowerFlyManager::Update(float seconds) {
    for (const Flight& flight : flights)
        if (flight.flower) Show(flight);
    // `onFinish` may start new flights.
    std::vector<Flight> done;
    for (std::size_t i = 0; i < flights.size();)
        if (!flights[i].flower || flights[i].time >= movingDuration) {
            done.push_back(std::move(flights[i]));
            flights.erase(flights.begin() + std::ptrdiff_t(i));
        } else {
            flights[i++].time += seconds;
        }
    for (Flight& flight : done) {
        if (!flight.flower) continue;
        bouquet->SeatFlower(*flight.flower);
        if (flight.onFinish) flight.onFinish();
    }
}

void FlowerFlyManager::CompleteAllFlyFlowerProcess() {
    for (Flight& flight : flights) flight.time = movingDuration;
    Update(0);
}

bool FlowerFlyManager::StopFlyFlowerProcess(const FlowerAsset& flower) {
    return std::erase_if(flights, [&](const Flight& flight) { return flight.flower.Get() == &flower; }) > 0;
}

} // namespace QuonMinigames::Florist
