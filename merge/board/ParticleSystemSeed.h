#pragma once

#include "engine/particles/ParticleEffect.h"

namespace MergeGame {

/// Emitters that belong together draw the same numbers: their particles go the same ways.
class ParticleSystemSeed final : public Engine::Component {
public:
    /// With another seed for all of them, or with the one that they have.
    void Refresh(bool randomSeed);
    void Describe(Base::Fields& f) override { f("seed", seed)("systems", systems); }

protected:
    void Enabled() override { Refresh(true); }

private:
    std::uint32_t seed = 1;
    std::vector<Engine::Ref<Engine::ParticleEffect>> systems;
};

} // namespace MergeGame
