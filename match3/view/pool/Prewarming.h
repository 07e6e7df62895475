#pragma once

#include "engine/scene/Ref.h"

#include <cstdint>
#include <memory>
#include <unordered_map>
#include <vector>

namespace Engine {
class SceneObject;
}

namespace Puzzle::Match3 {

class ObjectPool;

/// What comes along with a template: the effects that a view plays, for example.
struct PrewarmMap {
    struct ObjectData {
        std::shared_ptr<Engine::SceneObject> obj;
        int priority = 0, prewarmCount = 0;
    };
    struct PrefabPrewarmData {
        std::shared_ptr<Engine::SceneObject> root;
        std::vector<ObjectData> childs;
    };
    std::vector<PrefabPrewarmData> prewarmDatas;

    const PrefabPrewarmData* GetPrewarmData(std::int32_t rootId) const;
};

/// Fills a pool ahead of need, a few copies a frame: those with the highest priority first, and of equal ones a copy of
/// each in turn.
class PrewarmSystem {
public:
    static constexpr int PrewarmPerFrame = 2;

    explicit PrewarmSystem(PrewarmMap map = {}) : map(std::move(map)) {}

    void Prewarm(const ObjectPool& pool, const Engine::SceneObject& prefab, int count, int priority);
    void PrewarmChilds(const ObjectPool& pool, const Engine::SceneObject& prefab);
    std::vector<std::int32_t> GetChildObjects(std::int32_t rootId) const;

    /// Somebody had to make a copy himself; the next step makes fewer.
    void IncBuildThisFrameCounter() { ++buildThisFrame; }
    void RemoveWarmingObjects(const std::vector<std::int32_t>& prefabIds);
    void ClearQueue();
    void Update(ObjectPool& pool);

private:
    struct WarmingObject {
        const Engine::SceneObject* prefab;
        std::int32_t id;
        int count, priority;
    };

    PrewarmMap map;
    std::unordered_map<std::int32_t, int> asked; // the count that each template was asked for
    std::vector<WarmingObject> queue;            // by falling priority
    std::size_t groupStart = 0, next = 0;
    int buildThisFrame = 0;
};

} // namespace Puzzle::Match3
