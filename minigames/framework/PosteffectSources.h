#pragma once

#include "engine/drawing/SpriteRenderer.h"
#include "minigames/framework/Posteffect.h"

namespace QuonMinigames {

/// Above a flame, or whatever else its particles are, the air trembles for as long as they come: the camera's heat
/// waves are told where.
class HotAir final : public Engine::Component {
public:
    void Describe(Base::Fields& f) override { FIELDS(f, camera, offset, extent, strength, seconds); }

protected:
    void LateUpdate() override;
    void Disabled() override;

private:
    void SetHeat(float value);

    Engine::Ref<Engine::Camera> camera;
    /// Its middle, seen from the flame, and how far it reaches to the sides and upwards.
    Base::Vector2 offset{0, 0.4f}, extent{0.5f, 0.7f};
    float strength = 1;
    /// In which it gets hot, and cold again.
    float seconds = 0.8f;
    float heat = 0; // 0 to 1
};

/// A sprite that lies over a place to make it dark: the more of it there is, the more does the camera let shine what is
/// still bright. Its effect has to be a bloom.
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
    PosteffectConfig bloom;
    Engine::Ref<PosteffectFastMobileBloom> shine; // since it was dark for the first time
    float brightest = 0;
    bool wasDark = false;
};

} // namespace QuonMinigames
