/*
 * Moves an object along random rose curves and tilts it to and fro, with two separate timers that
 * start at 1, so that the first update already chooses a curve and a swing.
 */
#include "match3/view/elements/Wandering.h"

#include "base/Random.h"
#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"
#include "match3/view/animation/Vectors.h"

namespace Puzzle::Match3 {

void Wandering::Describe(Base::Fields& f) {
    FIELDS(f, innerRadius, outerRadius, speed, petals, angleRotationDelta, angleRotationSpeed, angleRotationCurve);
}

void Wandering::Update() {
    Base::Random& random = Engine::App().random;
    const float delta = Engine::App().clock.Delta();
    time += delta * speed;
    if (time >= 1) {
        time = 0;
        rose =
            Puzzle::RosePath(Fixed(random.Float(innerRadius, outerRadius)), Fixed(petals), Fixed(random.Float(-1, 1)));
    }
    // Always added to the rest position, so that errors don't add up.
    Object().SetLocalPosition(restPosition + Base::Vector3(ToVector(rose.GetPos(Fixed(time)))));

    swingTime += delta * angleRotationSpeed;
    if (swingTime >= 1) {
        swingTime = 0;
        // The sign alternates: from 0.01, a random 3 gives a swing to -3, and then a random 4 one
        // from -3 to 4.
        swingFrom = std::exchange(swingTo, random.Float(0, angleRotationDelta) * (swingTo >= 0 ? -1.0f : 1.0f));
    }
    Object().SetLocalEuler({0, 0, Base::Mix(swingFrom, swingTo, angleRotationCurve.At(swingTime))});
}

} // namespace Puzzle::Match3
