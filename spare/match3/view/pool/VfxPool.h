#pragma once

#include "match3/view/pool/EffectAwaiter.h"
#include "match3/view/pool/ObjectPool.h"

#include <map>

namespace Puzzle::Match3 {

/// For places without a board that show many effects. Each goes back by itself when it is over. Once one had to be made
/// while somebody waited for it, some more of its kind always lie ready.
class VfxPool final : public Engine::Component {
public:
    using Needs = Engine::Components<ObjectPool, EffectAwaiter>;
    static constexpr int IdleCopies = 10, PrewarmPerFrame = 1;

    Engine::SceneObject& CreateInstance(const Engine::SceneObject& effect, Engine::SceneObject& parent);
    /// So many are to lie ready from now on. The first wish for an effect holds.
    void Prewarm(const Engine::SceneObject& effect, int count);

protected:
    void LateUpdate() override;

private:
    struct WarmingObject {
        Engine::Ref<const Engine::SceneObject> effect;
        std::size_t count;
    };

    std::map<std::int32_t, WarmingObject> prewarmList; // by the ids of the effects
    bool hasBuilt = false;                             // in this frame, for somebody who waited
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
