#pragma once

#include "engine/content/Config.h"
#include "engine/scene/Ref.h"

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <vector>

namespace Engine {
class SceneObject;
}

namespace Puzzle::Match3 {

class ObjectPool;

/// What comes along with the templates of views: the effects that they play.
class PrewarmMap final : public Engine::Config {
public:
    struct ObjectData {
        std::string obj; // the address of its template
        int priority = 0, prewarmCount = 1;
        void Describe(Base::Fields& f) { FIELDS(f, obj, priority, prewarmCount); }
    };
    std::map<std::string, std::vector<ObjectData>> prewarmDatas; // by the name of the template that they come with

    void Describe(Base::Fields& f) override { FIELDS(f, prewarmDatas); }
    void Loaded() override;
};

/// Fills a pool ahead of need, `PrewarmPerFrame` copies a frame: those with the highest priority first, and of equal
/// ones a copy of each in turn.
class PrewarmSystem {
public:
    static constexpr int PrewarmPerFrame = 2;

    explicit PrewarmSystem(std::shared_ptr<const PrewarmMap> map = nullptr) : map(std::move(map)) {}

    void Prewarm(const ObjectPool& pool, const Engine::SceneObject& prefab, int count, int priority);
    void PrewarmChilds(const ObjectPool& pool, const Engine::SceneObject& prefab);
    /// What comes along with a template that was asked for.
    std::vector<std::int32_t> GetChildObjects(std::int32_t rootId) const;

    /// Somebody had to make a copy himself; the next step makes fewer.
    void IncBuildThisFrameCounter() { ++buildThisFrame; }
    void RemoveWarmingObjects(const std::vector<std::int32_t>& prefabIds);
    void ClearQueue();
    /// Once a frame.
    void Update(ObjectPool& pool);

private:
    struct Child {
        std::shared_ptr<const Engine::SceneObject> prefab;
        int count, priority;
    };
    std::vector<Child> FindChilds(const Engine::SceneObject& prefab) const;

    struct WarmingObject {
        Engine::Ref<const Engine::SceneObject> prefab; // may be unloaded meanwhile
        std::int32_t id;
        int count, priority;
    };

    std::shared_ptr<const PrewarmMap> map;
    std::unordered_map<std::int32_t, std::vector<Child>> childs; // once they were looked up
    std::unordered_set<std::int32_t> asked;                      // the templates that were made ahead, or will be
    std::vector<WarmingObject> queue;                            // by falling priority
    std::size_t groupStart = 0, next = 0;
    int buildThisFrame = 0;
};

} // namespace Puzzle::Match3
