#include "minigames/bouquet/Sway.h"

#include <algorithm>

namespace QuonMinigames::Florist {

SwayConfig::PhysicsConfig SwayConfig::GetValues(float step) const {
    const auto mix = [step](const StemPhysics& a, const StemPhysics& b) {
        return StemPhysics{Base::Mix(a.followingForce, b.followingForce, step),
                           Base::Mix(a.physicsInertia, b.physicsInertia, step),
                           Base::Mix(a.amplitudeLimit, b.amplitudeLimit, step)};
    };
    return {mix(shortFlowerValues.bottom, longFlowerValues.bottom), mix(shortFlowerValues.top, longFlowerValues.top)};
}

PhysicsSet SwayConfig::Get(FlowerState state) const {
    for (const FlowerState asked : {state, FlowerState::None})
        if (const auto own = std::ranges::find(sets, asked, &PhysicsSet::state); own != sets.end()) return *own;
    return {};
}

void SwayConfig::Describe(Base::Fields& f) { FIELDS(f, shortFlowerValues, longFlowerValues, lengthA, lengthB, sets); }

void PhysicsSet::MoveTo(const PhysicsSet& next, float share) {
    for (float PhysicsSet::*value :
         {&PhysicsSet::forceScale, &PhysicsSet::amplitudeLimit, &PhysicsSet::mass, &PhysicsSet::drag})
        this->*value = Base::Mix(this->*value, next.*value, share);
}

} // namespace QuonMinigames::Florist
