#pragma once

#include "engine/particles/ParticleEffect.h"
#include "minigames/repair/Dynamics.h"

namespace Minigames::Screws {

/// Room in which something is repaired, with its own light. Positions in its template are relative to the camera.
class Location final : public Engine::Component {
public:
    /// Place of the repaired object; null = the usual place.
    Engine::Ref<Engine::SceneObject> repairObjectTransform;
    /// Weight of a hanging lamp, which swings when the workbench is hit. Can be null.
    Engine::Ref<PhysicalPendulum> lamp;
    /// Whether there are sparkles around the finished object, and which ones; null = the usual ones.
    bool useVfx = true;
    Engine::Ref<Engine::ParticleEffect> vfx;
    /// Place for effects that don't belong to the room; null = the usual place.
    Engine::Ref<Engine::SceneObject> vfxRoot;

    /// Applies the light of the room, until the room is disabled.
    void SwitchLightOn(float intensity) const;

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    void LateUpdate() override;
    void Disabled() override;

private:
    /// Colours of a lamp from the upper left, and of the light from above and from below.
    struct Light {
        Base::Color lamp{1, 0.95f, 0.86f, 1}, sky{0.62f, 0.62f, 0.68f, 1}, ground{0.5f, 0.4f, 0.36f, 1};
        /// Fog between two distances. Its alpha says how dense it is.
        Base::Color fogColor = Base::Color::Clear;
        float fogStartDistance = 0, fogEndDistance = 300;
        void Describe(Base::Fields& f) { FIELDS(f, lamp, sky, ground, fogColor, fogStartDistance, fogEndDistance); }
        void Apply(float intensity) const;
    };
    Light light;
};

} // namespace Minigames::Screws
