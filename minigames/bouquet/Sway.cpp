#include "minigames/bouquet/Sway.h"

#include <algorithm>

namespace QuonMinigames::Florist {

SwayConfig::PhysicsConfig SwayConfig::GetValues(float step) const {
    const auto mix = [step](const StemPhysics& a, const StemPhysics& b) {
        return StemPhysics{
            Base::Mix(a.followingForce, b.followingForce, step), Base::Mix(a.physicsInertia, b.physicsInertia, step),
            Base::Mix(a.physicsForce, b.physicsForce, step), Base::Mix(a.amplitudeLimit, b.amplitudeLimit, step)};
    };
    return {mix(shortFlowerValues.bottom, longFlowerValues.bottom), mix(shortFlowerValues.top, longFlowerValues.top)};
}

PhysicsSet SwayConfig::Get(FlowerState state, float step) const {
    const auto find = [state](const std::vector<PhysicsSet>& all) -> PhysicsSet {
        for (const FlowerState asked : {state, FlowerState::None})
            if (const auto own = std::ranges::find(all, asked, &PhysicsSet::state); own != all.end()) return *own;
        return {};
    };
    PhysicsSet found = find(longFlowerSets.empty() ? sets : longFlowerSets);
    found.MoveTo(find(sets), step);
    return found;
}

void SwayConfig::Describe(Base::Fields& f) {
    FIELDS(f, shortFlowerValues, longFlowerValues, lengthA, lengthB, headFollowingForce, anglePrecission, SplineFactor,
           sets, longFlowerSets, inertiaMultiplyer);
}

void PhysicsSet::MoveTo(const PhysicsSet& next, float share) {
    for (auto axes : {&PhysicsSet::axisInertiaMultiplyers, &PhysicsSet::amplitudeLimit})
        this->*axes = Base::Mix(this->*axes, next.*axes, share);
    forceScale = std::max(Base::Mix(forceScale, next.forceScale, share), 0.0f);
    mass = std::max(Base::Mix(mass, next.mass, share), 1.0f);
    drag = std::max(Base::Mix(drag, next.drag, share), 1.0f);
}

Base::Vector3 PhysicsSet::PrepareForce(Base::Vector3 way, float most) const {
    const Base::Vector3 wanted = way * axisInertiaMultiplyers * forceScale, limit = amplitudeLimit * most;
    const auto within = [](float value, float end) { return std::clamp(value, -std::abs(end), std::abs(end)); };
    return {within(wanted.x, limit.x), within(wanted.y, limit.y), within(wanted.z, limit.z)};
}

} // namespace QuonMinigames::Florist
