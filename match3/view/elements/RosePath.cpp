/*
 * Moves an object along a rose curve around `home` and swings it to and fro meanwhile. Each
 * finished rose is followed by one with a new random size and turn, while the swing runs on a
 * clock of its own.
 */
#include "match3/view/elements/RosePath.h"

#include "base/Random.h"
#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"

#include <cmath>

namespace Puzzle::Match3 {

void RosePath::Describe(Base::Fields& f) {
    FIELDS(f, innerRadius, outerRadius, speed, petals, swingDegrees, swingsPerSecond, swing);
}

void RosePath::DrawRose() {
    Base::Random& random = Engine::App().random;
    time = 0;
    size = random.Real(innerRadius, outerRadius);
    turn = random.Real(-1, 1);
}

void RosePath::Update() {
    Base::Random& random = Engine::App().random;
    const float passed = Engine::App().clock.Delta();
    time += passed * speed;
    if (time >= 1) DrawRose();
    // The shift makes the cosine below 0 at the start and, for a whole number of petals, at the
    // end, so the change to a new rose causes no jump.
    const float angle = 2 * Base::Pi * time + Base::Pi / (2 * petals); // from the middle
    const float out = size * std::cos(petals * angle);
    Object().SetLocalPosition(home + Base::Vector3(std::cos(angle + turn), std::sin(angle + turn)) * out);

    swingTime += passed * swingsPerSecond;
    if (swingTime >= 1) {
        swingTime = 0;
        // The old target becomes the start, and the new one gets the opposite sign: after 4
        // degrees, the next may be -6.
        swingFrom = std::exchange(swingTo, random.Real(0, swingDegrees) * (swingTo >= 0 ? -1.0f : 1.0f));
    }
    Object().SetLocalEuler({0, 0, Base::Mix(swingFrom, swingTo, swing.At(swingTime))});
}

} // namespace Puzzle::Match3
