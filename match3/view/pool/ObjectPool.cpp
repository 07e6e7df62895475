/*
 * Hands out copies of templates and takes them back. GetObject() reuses an idle copy or creates
 * one, and Take() lists it in `taken` while it is in use. PoolObject::Pool() ends that use and
 * calls ObjectPool::Pool(), which resets the copy and appends it to `idle` under the id of its
 * template. A copy must be marked as taken before it can be pooled, because PoolObject::Pool()
 * ignores inactive ones.
 */
#include "match3/view/pool/ObjectPool.h"

#include <algorithm>

namespace Puzzle::Match3 {

using Engine::Keep;
using Engine::SceneObject;

namespace {
constexpr Base::Vector3 FarAway{100000, 100000, 0};
}

// The flag is cleared before anything else, so a repeated or nested call returns at once and the
// copy can't enter `idle` twice.
void PoolObject::Pool() {
    if (!std::exchange(isActive, false)) return;
    if (pool)
        pool->Pool(*this);
    else
        Object().Destroy();
}

// Runs newest first, so a field that was changed twice ends with its oldest value: after 1, 2, 3
// it goes back to 2 and then to 1.
void PoolObject::UndoChanges() {
    while (!changes.empty()) {
        changes.back()();
        changes.pop_back();
    }
}

void DestroyWithPool(SceneObject& object) {
    if (auto* pooled = object.Get<PoolObject>())
        pooled->Pool();
    else
        object.Destroy();
}

std::size_t ObjectPool::GetInstanceCount(std::int32_t prefabId) const {
    const auto found = idle.find(prefabId);
    return found == idle.end() ? 0 : found->second.size();
}

PoolObject& ObjectPool::Adopt(const SceneObject& prefab, SceneObject& instance) {
    auto& object = instance.GetOrAdd<PoolObject>();
    object.pool = this;
    object.prefabId = prefab.Id();
    return object;
}

void ObjectPool::Take(PoolObject& object) {
    object.isActive = true;
    object.takenIndex = taken.size();
    taken.emplace_back(&object);
}

SceneObject& ObjectPool::GetObject(const SceneObject& prefab) {
    if (const auto found = idle.find(prefab.Id()); found != idle.end())
        while (!found->second.empty()) {
            // The copy that has been idle longest is reused first.
            const auto object = found->second.front();
            found->second.pop_front();
            if (!object) continue; // destroyed while it was idle
            ++StatInstPool;
            Take(*object);
            object->Object().SetActive(true);
            return object->Object();
        }
    SceneObject& copy = Engine::Copy(prefab);
    copy.SetActive(true); // the template may be an inactive object of a board
    PrepareInstanceForPool(prefab, copy);
    return copy;
}

// GetObject() sends its new copies through here too. Each one counts against the number that the
// next prewarming update may create.
void ObjectPool::PrepareInstanceForPool(const SceneObject& prefab, SceneObject& instance) {
    Take(Adopt(prefab, instance));
    ++StatInstNonePool;
    prewarming.IncBuildThisFrameCounter();
    PrewarmChilds(prefab);
}

SceneObject& ObjectPool::GetObject(const SceneObject& prefab, SceneObject& parent) {
    SceneObject& object = GetObject(prefab);
    object.SetParent(&parent, Keep::Local);
    // Needed because a reused copy still lies at FarAway.
    object.SetLocalPosition(prefab.LocalPosition());
    object.SetLocalRotation(prefab.LocalRotation());
    return object;
}

SceneObject& ObjectPool::GetObject(const SceneObject& prefab, const Engine::Pose& pose, SceneObject* parent) {
    SceneObject& object = GetObject(prefab);
    // Without a parent, a reused copy stays below the pool's object.
    if (parent) object.SetParent(parent, Keep::Local);
    object.SetPosition(pose.position);
    object.SetRotation(pose.rotation);
    return object;
}

void ObjectPool::PrewarmObject(const SceneObject& prefab) {
    PoolObject& copy = Adopt(prefab, Engine::Copy(prefab));
    // Take() sets the active flag, without which Pool() would do nothing.
    Take(copy);
    copy.Pool();
}

void ObjectPool::Pool(PoolObject& pooled) {
    SceneObject& object = pooled.Object();
    for (PoolObject* effect : object.GetAllBelow<PoolObject>(Engine::Inactive::Too)) effect->Pool(); // still on it
    // Removes the entry without shifting the others: if slot 1 of 4 is freed, the last entry moves
    // from slot 3 to slot 1 and its takenIndex becomes 1.
    if (pooled.takenIndex < taken.size() && taken[pooled.takenIndex] == &pooled) {
        taken[pooled.takenIndex] = taken.back();
        if (taken[pooled.takenIndex]) taken[pooled.takenIndex]->takenIndex = pooled.takenIndex;
        taken.pop_back();
    }
    object.SetActive(false);
    pooled.UndoChanges();
    object.BeginNewLifeOfTree(); // invalidates all references to this use of the copy
    object.SetParent(&Object(), Keep::Local);
    object.SetLocalScale(Base::Vector3::One);
    object.SetLocalPosition(FarAway);
    // This reference must be made after BeginNewLifeOfTree(), which would have invalidated it.
    idle[pooled.prefabId].emplace_back(&pooled);
}

void ObjectPool::ReturnAllToPool() {
    // Pool() shortens `taken`, by several entries if effects are still on the copy, so the end is
    // read anew in each round.
    while (!taken.empty())
        if (const auto object = taken.back())
            object->Pool();
        else
            taken.pop_back();
}

void ObjectPool::DestroyCache(const std::vector<std::int32_t>& keptIds) {
    std::vector<std::int32_t> allKeptIds = keptIds, destroyed;
    // Keeps only the effects listed directly for a kept template, not the effects of those
    // effects.
    for (const std::int32_t id : keptIds)
        for (const std::int32_t child : prewarming.GetChildObjects(id)) allKeptIds.push_back(child);
    for (auto& [id, objects] : idle) {
        if (std::ranges::find(allKeptIds, id) != allKeptIds.end()) continue;
        for (auto& object : objects)
            if (object) object->Object().Destroy();
        destroyed.push_back(id);
    }
    // Erasing inside the loop above would invalidate its iterator.
    for (const std::int32_t id : destroyed) idle.erase(id);
    prewarming.RemoveWarmingObjects(destroyed);
}

} // namespace Puzzle::Match3
