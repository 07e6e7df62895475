#pragma once

#include "base/EnumNames.h"
#include "minigames/framework/Stem.h"

#include <vector>

namespace QuonMinigames::Florist {

/// Alone on its way into the bouquet, or with all the others into a vase, out of it, or into another one.
enum class FlowerState : std::uint8_t { None, Fly, InBouquet, FlyToVase, InVase, FlyFromVase, FlyWhileChangingVase };
ENUM_NAMES(FlowerState, None, Fly, InBouquet, FlyToVase, InVase, FlyFromVase, FlyWhileChangingVase);

/// How much of its sway a flower shows where it is now. The set for `None` is for all places that have none.
struct PhysicsSet {
    FlowerState state = FlowerState::None;
    /// How far it gives way, and at most, as shares of the usual.
    float forceScale = 1, amplitudeLimit = 1;
    /// A heavy one follows more slowly; with more drag it is still sooner.
    float mass = 1, drag = 1;

    void MoveTo(const PhysicsSet& next, float share);
    void Describe(Base::Fields& f) { FIELDS(f, state, forceScale, amplitudeLimit, mass, drag); }
};

/// How flowers sway: the middle and the end of their stems give way by themselves, so that they can bend in an S. Each
/// flower is somewhere between a short and a long one.
struct SwayConfig {
    struct PhysicsConfig {
        StemPhysics bottom, top;
        void Describe(Base::Fields& f) { FIELDS(f, bottom, top); }
    };
    PhysicsConfig shortFlowerValues{{.followingForce = 0.05f, .physicsInertia = 0.7f, .amplitudeLimit = 0.1f},
                                    {.followingForce = 0.06f, .physicsInertia = 0.8f, .amplitudeLimit = 0.3f}};
    PhysicsConfig longFlowerValues{{.followingForce = 0.04f, .physicsInertia = 0.76f, .amplitudeLimit = 0.12f},
                                   {.followingForce = 0.045f, .physicsInertia = 0.86f, .amplitudeLimit = 0.36f}};
    /// Where a flower may be between them; beyond both ends is allowed.
    float lengthA = 0.9f, lengthB = 1.1f;
    /// Where it is not as it is in general. A flower gets used to another place little by little.
    std::vector<PhysicsSet> sets{{.state = FlowerState::Fly, .forceScale = 0.3f},
                                 {.state = FlowerState::InVase, .amplitudeLimit = 0.7f, .mass = 1.3f, .drag = 1.6f}};

    PhysicsSet Get(FlowerState state) const;
    PhysicsConfig GetValues(float interpolationStep) const;
    void Describe(Base::Fields& f);
};

} // namespace QuonMinigames::Florist
