#pragma once

#include "engine/particles/ParticleEffect.h"

namespace MergeGame {

/// Gives several particle systems the same random seed, so that their particles move alike.
class ParticleSystemSeed final : public Engine::Component {
public:
    /// Restarts the running systems, with a new seed if `randomSeed` is set.
    void Refresh(bool randomSeed);
    void Describe(Base::Fields& f) override { f("seed", seed)("systems", systems); }

protected:
    void Enabled() override { Refresh(true); }

private:
    std::uint32_t seed = 1;
    std::vector<Engine::Ref<Engine::ParticleEffect>> systems;
};

} // namespace MergeGame
