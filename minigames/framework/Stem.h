#pragma once

#include "base/Fields.h"

#include <utility>

namespace QuonMinigames {

/// How a stem gives way, step by step of the clock: how it follows its foot, and how much of its swing it keeps.
struct StemPhysics {
    float followingForce = 0.06f, physicsInertia = 0.8f;
    /// How much of that is seen.
    float physicsForce = 1;
    /// It never bends further than that share of its length.
    float amplitudeLimit = 0.3f;

    void Describe(Base::Fields& f) { FIELDS(f, followingForce, physicsInertia, physicsForce, amplitudeLimit); }
};

/// The upper end of a stem: it hangs back when the foot moves, and swings until it is still.
class StemEnd {
public:
    /// Once a fixed step. `straight` is where it would be if nothing bent it; answers how far it is from there.
    Base::Vector3 Follow(Base::Vector3 straight, const StemPhysics& physics) {
        if (!std::exchange(isFollowing, true)) place = straight;
        speed = (speed + (straight - place) * physics.followingForce) * physics.physicsInertia;
        place += speed;
        return place - straight;
    }
    void Push(Base::Vector3 more) { speed += more; }
    void Rest() {
        speed = {};
        isFollowing = false;
    }

private:
    Base::Vector3 place, speed;
    bool isFollowing = false;
};

} // namespace QuonMinigames
