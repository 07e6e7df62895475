/*
 * Computes the values by which stems sway. GetValues() mixes the stem physics of short and long
 * flowers, while Get() finds the factors for the state of a flower and mixes those of both lengths
 * through MoveTo(). PrepareForce() then applies such factors to a movement.
 */
#include "minigames/bouquet/Sway.h"

#include <algorithm>

namespace QuonMinigames::Florist {

// A step of 0.5 with the default values gives the bottom a `followingForce` of 0.045, halfway
// between 0.05 and 0.04.
SwayConfig::PhysicsConfig SwayConfig::GetValues(float step) const {
    const auto mix = [step](const StemPhysics& a, const StemPhysics& b) {
        return StemPhysics{
            Base::Mix(a.followingForce, b.followingForce, step), Base::Mix(a.physicsInertia, b.physicsInertia, step),
            Base::Mix(a.physicsForce, b.physicsForce, step), Base::Mix(a.amplitudeLimit, b.amplitudeLimit, step)};
    };
    return {mix(shortFlowerValues.bottom, longFlowerValues.bottom), mix(shortFlowerValues.top, longFlowerValues.top)};
}

PhysicsSet SwayConfig::Get(FlowerState state, float step) const {
    // Looks for the state itself, then for `None`, and otherwise gives neutral factors. The first
    // of several matching sets wins.
    const auto find = [state](const std::vector<PhysicsSet>& list) -> PhysicsSet {
        for (const FlowerState wantedState : {state, FlowerState::None})
            if (const auto match = std::ranges::find(list, wantedState, &PhysicsSet::state); match != list.end())
                return *match;
        return {};
    };
    // Without sets for long flowers both sides of the mix are the same, and `step` has no effect.
    PhysicsSet found = find(longFlowerSets.empty() ? sets : longFlowerSets);
    found.MoveTo(find(sets), step);
    return found;
}

void SwayConfig::Describe(Base::Fields& f) {
    FIELDS(f, shortFlowerValues, longFlowerValues, lengthA, lengthB, headFollowingForce, anglePrecission, SplineFactor,
           sets, longFlowerSets, inertiaMultiplyer);
}

// Leaves `state` as it is. The lower limits hold for the result: a configured mass of 0.5 becomes
// 1.
void PhysicsSet::MoveTo(const PhysicsSet& next, float fraction) {
    for (auto axes : {&PhysicsSet::axisInertiaMultiplyers, &PhysicsSet::amplitudeLimit})
        this->*axes = Base::Mix(this->*axes, next.*axes, fraction);
    forceScale = std::max(Base::Mix(forceScale, next.forceScale, fraction), 0.0f);
    mass = std::max(Base::Mix(mass, next.mass, fraction), 1.0f);
    drag = std::max(Base::Mix(drag, next.drag, fraction), 1.0f);
}

Base::Vector3 PhysicsSet::PrepareForce(Base::Vector3 movement, float usualLimit) const {
    const Base::Vector3 wanted = movement * axisInertiaMultiplyers * forceScale, limit = amplitudeLimit * usualLimit;
    // std::clamp needs a lower bound that isn't above the upper one, hence std::abs for negative
    // limits. Example: an `amplitudeLimit` of 0.7 and a usual limit of 0.3 keep the value within
    // ±0.21.
    const auto within = [](float value, float bound) { return std::clamp(value, -std::abs(bound), std::abs(bound)); };
    return {within(wanted.x, limit.x), within(wanted.y, limit.y), within(wanted.z, limit.z)};
}

} // namespace QuonMinigames::Florist
