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
    /// How far it gives way, as a share of the usual: in general, and along each axis of its place.
    float forceScale = 1;
    Base::Vector3 axisInertiaMultiplyers = Base::Vector3::One;
    /// The same of how far it gives way at most.
    Base::Vector3 amplitudeLimit = Base::Vector3::One;
    /// A heavy one follows more slowly; with more drag it is still sooner. Neither is ever less than 1.
    float mass = 1, drag = 1;

    void MoveTo(const PhysicsSet& next, float share);
    /// How far it gives way where that would be so far, and `most` the usual limit.
    Base::Vector3 PrepareForce(Base::Vector3 way, float most) const;
    void Describe(Base::Fields& f) { FIELDS(f, state, forceScale, axisInertiaMultiplyers, amplitudeLimit, mass, drag); }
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
    /// How soon a head turns after its stem: the share of the way in a step of the clock.
    float headFollowingForce = 0.35f;
    /// A head that is off by less than so many degrees stays as it is.
    float anglePrecission = 1;
    /// How round a stem is in its middle.
    float SplineFactor = 0.8f;
    /// Where it is not as it is in general. A flower gets used to another place little by little.
    std::vector<PhysicsSet> sets{
        {.state = FlowerState::InVase, .amplitudeLimit = Base::Vector3::One * 0.7f, .mass = 1.3f, .drag = 1.6f}};
    /// Those at the other end of the range, where they have others: that is where it begins, and `sets` its end.
    std::vector<PhysicsSet> longFlowerSets;
    /// By how much more the end of a stem gives way when the flower stands than on its way there.
    float inertiaMultiplyer = 8;

    PhysicsSet Get(FlowerState state, float interpolationStep) const;
    PhysicsConfig GetValues(float interpolationStep) const;
    void Describe(Base::Fields& f);
};

} // namespace QuonMinigames::Florist
