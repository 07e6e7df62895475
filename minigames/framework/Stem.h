#pragma once

#include "base/Fields.h"

#include <utility>

namespace QuonMinigames {

/// How a stem bends when its foot moves, by fixed steps of the clock: how strongly the upper end follows, and how much
/// of its speed it keeps.
struct StemPhysics {
    float followingForce = 0.06f, physicsInertia = 0.8f;
    /// Factor for the bending that is shown.
    float physicsForce = 1;
    /// Greatest bending, as a fraction of the length.
    float amplitudeLimit = 0.3f;

    void Describe(Base::Fields& f) { FIELDS(f, followingForce, physicsInertia, physicsForce, amplitudeLimit); }
};

/// Upper end of a stem: stays behind when the foot moves, then swings until it is still.
class StemEnd {
public:
    /// Must be called once per fixed step. `straight` is the position without any bending. Returns the offset from
    /// there.
    Base::Vector3 Follow(Base::Vector3 straight, const StemPhysics& physics) {
        if (!std::exchange(isFollowing, true)) position = straight;
        speed = (speed + (straight - position) * physics.followingForce) * physics.physicsInertia;
        position += speed;
        return position - straight;
    }
    void Push(Base::Vector3 addedSpeed) { speed += addedSpeed; }
    /// Ends the swinging. The next Follow() begins without any bending.
    void Rest() {
        speed = {};
        isFollowing = false;
    }

private:
    Base::Vector3 position, speed;
    bool isFollowing = false;
};

} // namespace QuonMinigames
