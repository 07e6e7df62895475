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

/// Lists the effects that views play, so that copies of them can be created ahead.
class PrewarmMap final : public Engine::Config {
public:
    struct ObjectData {
        std::string obj; // address of the effect's template
        int priority = 0, prewarmCount = 1;
        void Describe(Base::Fields& f) { FIELDS(f, obj, priority, prewarmCount); }
    };
    std::map<std::string, std::vector<ObjectData>> prewarmDatas; // by the name of the view's template

    void Describe(Base::Fields& f) override { FIELDS(f, prewarmDatas); }
    void Loaded() override;
};

/// Creates copies ahead for a pool, PrewarmPerFrame in each frame. Templates with the highest priority come first;
/// those with the same priority take turns.
class PrewarmSystem {
public:
    static constexpr int PrewarmPerFrame = 2;

    explicit PrewarmSystem(std::shared_ptr<const PrewarmMap> map = nullptr) : map(std::move(map)) {}

    void Prewarm(const ObjectPool& pool, const Engine::SceneObject& prefab, int count, int priority);
    void PrewarmChilds(const ObjectPool& pool, const Engine::SceneObject& prefab);
    /// Returns the ids of the effects of a template that has been prewarmed.
    std::vector<std::int32_t> GetChildObjects(std::int32_t rootId) const;

    /// Called when a copy had to be created at once. The next Update() creates one fewer.
    void IncBuildThisFrameCounter() { ++buildThisFrame; }
    void RemoveWarmingObjects(const std::vector<std::int32_t>& prefabIds);
    void ClearQueue();
    /// Must be called once in each frame.
    void Update(ObjectPool& pool);

private:
    struct Child {
        std::shared_ptr<const Engine::SceneObject> prefab;
        int count, priority;
    };
    std::vector<Child> FindChilds(const Engine::SceneObject& prefab) const;

    struct WarmingObject {
        Engine::Ref<const Engine::SceneObject> prefab; // empty if unloaded meanwhile
        std::int32_t id;
        int count, priority;
    };

    std::shared_ptr<const PrewarmMap> map;
    std::unordered_map<std::int32_t, std::vector<Child>> childs; // by template, once looked up
    std::unordered_set<std::int32_t> requested; // templates that are in the queue or were created ahead
    std::vector<WarmingObject> queue;           // highest priority first
    std::size_t groupStart = 0, next = 0;
    int buildThisFrame = 0;
};

} // namespace Puzzle::Match3
