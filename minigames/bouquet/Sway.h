#pragma once

#include "base/EnumNames.h"
#include "minigames/framework/Stem.h"

#include <vector>

namespace QuonMinigames::Florist {

/// Where a flower is. `Fly`: on its own way into the bouquet. The other `Fly…`: with the whole bouquet into a vase, out
/// of it, or into another one.
enum class FlowerState : std::uint8_t { None, Fly, InBouquet, FlyToVase, InVase, FlyFromVase, FlyWhileChangingVase };
ENUM_NAMES(FlowerState, None, Fly, InBouquet, FlyToVase, InVase, FlyFromVase, FlyWhileChangingVase);

/// How a flower sways in one state. The set for `None` applies to all states without a set.
struct PhysicsSet {
    FlowerState state = FlowerState::None;
    /// Factors for the movement of the stem: overall, and along each axis of the flower.
    float forceScale = 1;
    Base::Vector3 axisInertiaMultiplyers = Base::Vector3::One;
    /// Factors for the largest movement, along each axis.
    Base::Vector3 amplitudeLimit = Base::Vector3::One;
    /// With more mass the stem follows more slowly, with more drag it comes to rest sooner. Both are at least 1.
    float mass = 1, drag = 1;

    /// Changes all values towards those of `next`; with a fraction of 1, all the way.
    void MoveTo(const PhysicsSet& next, float fraction);
    /// Applies the factors to a movement, and limits it. `usualLimit`: the largest movement if `amplitudeLimit` is 1.
    Base::Vector3 PrepareForce(Base::Vector3 movement, float usualLimit) const;
    void Describe(Base::Fields& f) { FIELDS(f, state, forceScale, axisInertiaMultiplyers, amplitudeLimit, mass, drag); }
};

/// How flowers sway. The middle and the end of a stem move separately, so that it can bend in an S. Each flower gets a
/// random mix of the values for short and long ones.
struct SwayConfig {
    struct PhysicsConfig {
        StemPhysics bottom, top;
        void Describe(Base::Fields& f) { FIELDS(f, bottom, top); }
    };
    PhysicsConfig shortFlowerValues{{.followingForce = 0.05f, .physicsInertia = 0.7f, .amplitudeLimit = 0.1f},
                                    {.followingForce = 0.06f, .physicsInertia = 0.8f, .amplitudeLimit = 0.3f}};
    PhysicsConfig longFlowerValues{{.followingForce = 0.04f, .physicsInertia = 0.76f, .amplitudeLimit = 0.12f},
                                   {.followingForce = 0.045f, .physicsInertia = 0.86f, .amplitudeLimit = 0.36f}};
    /// Range of the random mix of both: 0 = short flowers, 1 = long ones. It may go beyond both.
    float lengthA = 0.9f, lengthB = 1.1f;
    /// How soon the head follows the stem: fraction of the difference per fixed step.
    float headFollowingForce = 0.35f;
    /// The head doesn't turn if it is off by less than this angle, in degrees.
    float anglePrecission = 1;
    /// Roundness of the stem in its middle.
    float SplineFactor = 0.8f;
    /// Sets for certain states. When the state changes, a flower adapts gradually.
    std::vector<PhysicsSet> sets{
        {.state = FlowerState::InVase, .amplitudeLimit = Base::Vector3::One * 0.7f, .mass = 1.3f, .drag = 1.6f}};
    /// Sets for long flowers; `sets` are then for short ones. Empty = `sets` are for all flowers. The mix counts the
    /// other way round here: 0 = `longFlowerSets`, 1 = `sets`.
    std::vector<PhysicsSet> longFlowerSets;
    /// While a flower flies into the bouquet, the end of its stem moves less, by this factor.
    float inertiaMultiplyer = 8;

    PhysicsSet Get(FlowerState state, float interpolationStep) const;
    PhysicsConfig GetValues(float interpolationStep) const;
    void Describe(Base::Fields& f);
};

} // namespace QuonMinigames::Florist
