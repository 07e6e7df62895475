#pragma once

#include "engine/particles/ParticleEffect.h"
#include "minigames/repair/Pendulum.h"

namespace Minigames::Screws {

/// The room in which something is repaired, as the camera sees it.
class Location final : public Engine::Component {
public:
    /// What hangs there, and swings when the bench is hit.
    Engine::Ref<Pendulum> lamp;
    /// Whether the finished thing sparkles there, and how; none: as everywhere.
    bool useVfx = true;
    Engine::Ref<Engine::ParticleEffect> vfx;

    void Describe(Base::Fields& f) override { f("lamp", lamp)("useVfx", useVfx)("vfx", vfx); }
};

} // namespace Minigames::Screws
