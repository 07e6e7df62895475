#pragma once

#include "engine/drawing/SpriteRenderer.h"
#include "engine/motion/Tween.h"

#include <vector>

namespace Dodi {

/// Moves a random picture along a random route from time to time: a bird, a leaf, a car behind the fence.
class LinearAnimator final : public Engine::Component {
public:
    void Describe(Base::Fields& f) override;

protected:
    void Enabled() override { Wait(); }
    void Disabled() override { moving.Kill(); }

private:
    struct Route {
        Engine::Ref<Engine::SceneObject> start, finish;
        void Describe(Base::Fields& f) { FIELDS(f, start, finish); }
    };
    void Wait();
    void Setup();

    std::vector<std::shared_ptr<Engine::Sprite>> sprites;
    std::vector<Route> routes;
    /// Velocities are in units per second. Delays are the seconds between two movements.
    float minVelocity = 1, maxVelocity = 2, minScale = 1, maxScale = 1, minDelay = 1, maxDelay = 2;
    Engine::Ref<Engine::SpriteRenderer> spriteRenderer;
    Engine::Tween moving;
};

} // namespace Dodi
