#pragma once

#include "match3/view/pool/EffectAwaiter.h"
#include "match3/view/pool/ObjectPool.h"

#include <map>

namespace Puzzle::Match3 {

/// Pool for effects on screens without a board. Effects return to it by themselves when they are over. After an effect
/// had to be created on demand, the pool keeps some idle copies of it.
class VfxPool final : public Engine::Component {
public:
    using Needs = Engine::Components<ObjectPool, EffectAwaiter>;
    static constexpr int IdleCopies = 10, PrewarmPerFrame = 1;

    Engine::SceneObject& CreateInstance(const Engine::SceneObject& effect, Engine::SceneObject& parent);
    /// Keeps `count` copies of an effect ready from now on. Does nothing if so many are idle already, or if a number
    /// for this effect was set before.
    void Prewarm(const Engine::SceneObject& effect, int count);

protected:
    void LateUpdate() override;

private:
    struct WarmingObject {
        Engine::Ref<const Engine::SceneObject> effect;
        std::size_t count;
    };

    std::map<std::int32_t, WarmingObject> prewarmList; // by the ids of the effects
    bool hasBuilt = false;                             // an effect was created on demand in this frame
};

/// Destroys its object when the effects on it are over. For objects that belong to no pool.
class DestroyAfterAwaiterFinished final : public Engine::Component {
protected:
    void Enabled() override;
    void Update() override;

private:
    VFXAwaiter awaiter;
};

} // namespace Puzzle::Match3
