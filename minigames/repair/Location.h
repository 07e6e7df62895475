#pragma once

#include "engine/particles/ParticleEffect.h"
#include "minigames/repair/Dynamics.h"

namespace Minigames::Screws {

/// The room in which something is repaired, as the camera sees it, with its own light.
class Location final : public Engine::Component {
public:
    /// Where the thing to repair stands; none: where it stands everywhere.
    Engine::Ref<Engine::SceneObject> repairObjectTransform;
    /// The weight of a lamp that hangs there, and swings when the bench is hit.
    Engine::Ref<PhysicalPendulum> lamp;
    /// Whether the finished thing sparkles there, and how; none: as everywhere.
    bool useVfx = true;
    Engine::Ref<Engine::ParticleEffect> vfx;
    /// Where effects appear that are not its own; none: where they do everywhere.
    Engine::Ref<Engine::SceneObject> vfxRoot;

    /// For as long as the room is there.
    void SwitchLightOn(float intensity) const;

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    void LateUpdate() override;
    void Disabled() override;

private:
    /// Of a lamp from the upper left, and what comes from above and from below.
    struct Light {
        Base::Color lamp{1, 0.95f, 0.86f, 1}, sky{0.62f, 0.62f, 0.68f, 1}, ground{0.5f, 0.4f, 0.36f, 1};
        /// As dense as it is opaque, between these distances.
        Base::Color fogColor = Base::Color::Clear;
        float fogStartDistance = 0, fogEndDistance = 300;
        void Describe(Base::Fields& f) { FIELDS(f, lamp, sky, ground, fogColor, fogStartDistance, fogEndDistance); }
        void Apply(float intensity) const;
    };
    Light light;
};

} // namespace Minigames::Screws
