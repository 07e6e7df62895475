#pragma once

#include "engine/particles/ParticleEffect.h"
#include "engine/scene/Copy.h"

namespace QuonMinigames {

/// Trail of particles behind a finger. Each touch has its own, which fades out while the next one begins.
class Trail final : public Engine::Component {
public:
    void OnPointerDown(Base::Vector2 point) {
        OnPointerUp();
        current = &Engine::Copy(*trailRendererOriginal, &Object());
        OnPointerMove(point);
    }
    void OnPointerMove(Base::Vector2 point) {
        if (current) current->Object().SetPosition({point.x, point.y, Object().Position().z});
    }
    void OnPointerUp() {
        if (!current) return;
        current->Stop();
        current->Object().DestroyAfter(current->life.to);
        current = nullptr;
    }

    void Describe(Base::Fields& f) override { FIELDS(f, trailRendererOriginal); }

private:
    Engine::Ref<Engine::ParticleEffect> trailRendererOriginal, current;
};

} // namespace QuonMinigames
