#pragma once

#include "engine/drawing/SpriteRenderer.h"
#include "minigames/framework/Posteffect.h"

namespace QuonMinigames {

/// Lets the air tremble above the particles of its object, such as a flame, while they are emitted. The camera needs a
/// PosteffectHeatWavesDistortion.
class HotAir final : public Engine::Component {
public:
    void Describe(Base::Fields& f) override { FIELDS(f, camera, offset, extent, strength, seconds); }

protected:
    void LateUpdate() override;
    void Disabled() override;

private:
    void SetHeat(float value);

    Engine::Ref<Engine::Camera> camera;
    /// In units of the world: middle of the hot air relative to the object, and half its width and height.
    Base::Vector2 offset{0, 0.4f}, extent{0.5f, 0.7f};
    float strength = 1;
    /// Seconds until the air is hot, or cold again.
    float seconds = 0.8f;
    float heat = 0; // 0 to 1
};

/// Turns on a bloom while the sprite of its object darkens the screen. The more opaque the sprite is, the more do
/// bright places shine.
class Dusk final : public Engine::Component {
public:
    void Describe(Base::Fields& f) override {
        bloom.Describe(f);
        FIELDS(f, camera);
    }

protected:
    void LateUpdate() override;

private:
    Engine::Ref<Engine::Camera> camera;
    PosteffectConfig bloom;                             // with a PosteffectFastMobileBloom
    Engine::Ref<PosteffectFastMobileBloom> bloomEffect; // null until the sprite is visible for the first time
    float maxIntensity = 0;
    bool hasBegun = false;
};

} // namespace QuonMinigames
