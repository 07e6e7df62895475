#pragma once

#include "match3/view/pool/EffectAwaiter.h"
#include "match3/view/pool/ObjectPool.h"

namespace Puzzle::Match3 {

/// Effects for a place without a board. Each goes back by itself when it is over; once one was asked for, more of its
/// kind are made ahead.
class VfxPool final : public Engine::Component {
public:
    using Needs = Engine::Components<ObjectPool, EffectAwaiter>;
    static constexpr int IdleCopies = 10;

    Engine::SceneObject& CreateInstance(const Engine::SceneObject& effect, Engine::SceneObject& parent);
    void Prewarm(const Engine::SceneObject& effect, int count);
};

/// Destroys its object when the effects on it are over, for one that has come from no pool.
class DestroyAfterAwaiterFinished final : public Engine::Component {
protected:
    void Enabled() override;
    void Update() override;

private:
    VFXAwaiter awaiter;
};

} // namespace Puzzle::Match3
