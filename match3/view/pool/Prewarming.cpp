/*
 * Spreads the creation of copies over frames. Prewarm() puts a template into `queue`, sorted by
 * falling priority, and does the same for the effects that the map lists for it; Update() then
 * works through the queue within a budget. `requested` prevents double entries and endless
 * recursion between templates that list each other. `groupStart` and `next` are indices into the
 * queue, so they are reset whenever entries are inserted or erased.
 */
#include "match3/view/pool/Prewarming.h"

#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/scene/SceneObject.h"
#include "match3/view/pool/ObjectPool.h"

#include <algorithm>

namespace Puzzle::Match3 {

void PrewarmMap::Loaded() {
    if (std::erase_if(prewarmDatas, [](auto& entry) { return entry.first.empty(); }))
        Engine::Log::Warning("Prewarm data has missing root entry");
}

void PrewarmSystem::Prewarm(const ObjectPool& pool, const Engine::SceneObject& prefab, int count, int priority) {
    const std::int32_t id = prefab.Id();
    // A repeated request can only raise the count of a waiting entry, and counts don't add up: 3
    // waiting and 5 requested gives 5, not 8. If the template has left the queue, the request is
    // ignored.
    if (requested.contains(id)) {
        const auto waiting = std::ranges::find(queue, id, &WarmingObject::id);
        if (waiting == queue.end() || waiting->count >= count) return;
        waiting->count = count;
        groupStart = next = 0;
        return;
    }
    const bool hasEnough = static_cast<int>(pool.GetInstanceCount(id)) >= count;
    requested.insert(id); // before its effects, which may list this template again
    if (!hasEnough) {
        // The new entry goes behind those of equal priority: with 5, 3, 3, 1 in the queue, a new 3
        // gets index 3.
        const auto position =
            std::ranges::find_if(queue, [&](const WarmingObject& o) { return o.priority < priority; });
        queue.insert(position, {&prefab, id, count, priority});
        groupStart = next = 0;
    }
    // Done even if there are enough idle copies of the template itself, because its effects may
    // still be short.
    PrewarmChilds(pool, prefab);
    if (hasEnough) requested.erase(id); // a later call may need more copies
}

// Listed effects that can't be loaded are skipped. The shared pointers in the result keep the
// others loaded.
std::vector<PrewarmSystem::Child> PrewarmSystem::FindChilds(const Engine::SceneObject& prefab) const {
    std::vector<Child> found;
    if (const auto data = map->prewarmDatas.find(prefab.Name()); data != map->prewarmDatas.end())
        for (auto& child : data->second)
            if (const auto listed = Engine::App().content.Load<Engine::SceneObject>(child.obj))
                found.push_back({listed, child.prewarmCount, child.priority});
    return found;
}

void PrewarmSystem::PrewarmChilds(const ObjectPool& pool, const Engine::SceneObject& prefab) {
    if (!map) return;
    auto known = childs.find(prefab.Id());
    // An empty result is stored too, so the map is searched once per template until
    // RemoveWarmingObjects() forgets it.
    if (known == childs.end()) known = childs.emplace(prefab.Id(), FindChilds(prefab)).first;
    const auto children = known->second; // a copy, because Prewarm() may add to `childs`
    for (const Child& child : children) Prewarm(pool, *child.prefab, child.count, child.priority);
}

std::vector<std::int32_t> PrewarmSystem::GetChildObjects(std::int32_t rootId) const {
    std::vector<std::int32_t> ids;
    if (const auto known = childs.find(rootId); known != childs.end())
        for (const Child& child : known->second) ids.push_back(child.prefab->Id());
    return ids;
}

void PrewarmSystem::RemoveWarmingObjects(const std::vector<std::int32_t>& prefabIds) {
    for (const std::int32_t id : prefabIds) {
        std::erase_if(queue, [&](const WarmingObject& object) { return object.id == id; });
        requested.erase(id);
        childs.erase(id); // releases the templates, so that they can be unloaded
    }
    groupStart = next = 0;
}

void PrewarmSystem::ClearQueue() {
    queue.clear();
    // Lets the dropped templates be queued again. The effects already looked up stay in `childs`.
    requested.clear();
    groupStart = next = 0;
}

void PrewarmSystem::Update(ObjectPool& pool) {
    // The counter is reset even if the queue is empty. If 3 copies were created at once, the
    // budget is -1 and nothing is prewarmed now, but the excess isn't carried over.
    int budget = PrewarmPerFrame - std::exchange(buildThisFrame, 0);
    if (queue.empty()) return;
    int priority = queue[groupStart].priority;
    for (; budget > 0 && next < queue.size(); ++next) {
        WarmingObject& object = queue[next];
        if (object.priority < priority) {
            groupStart = next;
            priority = object.priority;
        }
        // An unloaded template can't be copied, so its entry is marked for removal below.
        if (!object.prefab) object.count = 0;
        if (object.count <= 0) continue;
        // This overload leaves `queue` alone, which matters because `object` refers to an element
        // of it.
        pool.PrewarmObject(*object.prefab);
        --object.count;
        --budget;
    }
    // At the end of a group the next round starts at its first entry. Two templates of equal
    // priority that need 2 copies each thus get one each in this frame and one each in the next.
    if (next >= queue.size() || queue[next].priority < priority) next = groupStart;
    if (std::erase_if(queue, [](const WarmingObject& object) { return object.count <= 0; })) groupStart = next = 0;
}

} // namespace Puzzle::Match3
