/*
 * Lends out copies of template objects and takes them back for reuse. Clone gets the template's
 * pool from PoolManager, and Pop notes that pool in the copy's PoolableObjectInfo, through which
 * ReturnToPool later finds the way back to Push. PoolManager maps template ids to pools: it enters
 * those placed below it when it is created, and adds others on demand.
 */
#include "sdk/pools/ObjectPool.h"

#include "engine/app/Log.h"
#include "engine/scene/Copy.h"

#include <stdexcept>

namespace Modules::General::Obsolete {

using Engine::SceneObject;

void ObjectPool::Describe(Base::Fields& f) {
    f("prefab", prefab)("preInstantiateCount", preInstantiateCount)("autoExtend", autoExtend);
}

void ObjectPool::Started() {
    if (!prefab) throw std::logic_error("Missing prefab in pool : " + Object().Name());
    copies.Preload(*prefab, preInstantiateCount);
}

SceneObject* ObjectPool::Pop(const std::function<void(SceneObject&)>& preAction) {
    // The count is also 0 without a prefab, so a missing prefab throws below only if the pool
    // extends itself.
    if (GetObjectsCount() == 0 && !autoExtend) return nullptr;
    if (!prefab) throw std::logic_error("Missing prefab in pool : " + Object().Name());
    SceneObject& copy = copies.TakeSceneObject(*prefab);
    copy.SetName(prefab->Name());
    auto& info = copy.GetOrAdd<PoolableObjectInfo>();
    info.poolReference = this;
    info.inPool = false;
    copy.SetActive(true);
    // Runs on the active copy before the callbacks, so they can rely on what it sets up.
    if (preAction) preAction(copy);
    for (IPoolCallback* callback : copy.GetAllBelow<IPoolCallback>()) callback->OnCreateFromPool();
    for (IPoolCallback* callback : copy.GetAll<IPoolCallback>()) callback->OnPop();
    return &copy;
}

void ObjectPool::Push(SceneObject& copy) {
    // Set before the callbacks: if one of them calls ReturnToPool(), the copy is not pushed a
    // second time.
    copy.GetOrAdd<PoolableObjectInfo>().inPool = true;
    for (IPoolCallback* callback : copy.GetAllBelow<IPoolCallback>()) callback->OnReturnToPool();
    for (IPoolCallback* callback : copy.GetAll<IPoolCallback>()) callback->OnPush();
    copies.Restore(copy);
}

void PoolableObjectInfo::ReturnToPool() {
    // A second return of the same copy does nothing.
    if (poolReference && !inPool) poolReference->Push(Object());
}

void PoolManager::Created() {
    SingletonBehaviour::Created();
    for (ObjectPool* pool : Object().GetAllBelow<ObjectPool>()) {
        if (!pool->prefab)
            Engine::Log::Error("Missing prefab in pool : " + pool->Object().Name());
        else if (!poolMap.try_emplace(pool->prefab->Id(), pool).second)
            Engine::Log::Error("Duplicate : " + pool->prefab->Name());
    }
}

ObjectPool* PoolManager::FindPool(const SceneObject& prefab) const {
    const auto pool = poolMap.find(prefab.Id());
    return pool == poolMap.end() ? nullptr : pool->second.Get();
}

ObjectPool& PoolManager::PoolForObject(SceneObject& prefab) {
    if (ObjectPool* const known = FindPool(prefab)) return *known;
    auto& pool = Object().AddChild(prefab.Name() + "Pool").Add<ObjectPool>();
    pool.prefab = &prefab;
    // A new pool has no copies yet, so without this Pop would return null.
    pool.autoExtend = true;
    // Assigns rather than inserts, to replace an entry whose pool reference has become null.
    poolMap[prefab.Id()] = &pool;
    return pool;
}

void PoolManager::RemoveObjectPool(ObjectPool& pool) {
    std::erase_if(poolMap, [&](auto& entry) { return entry.second == &pool; });
}

SceneObject& ObjectPoolHelper::Clone(SceneObject& prefab, bool autocreatepool,
                                     const std::function<void(SceneObject&)>& preAction) {
    if (autocreatepool || prefab.Get<PoolableObjectInfo>())
        if (SceneObject* const copy = PoolManager::Instance()->PoolForObject(prefab).Pop(preAction)) return *copy;
    SceneObject& copy = Engine::Copy(prefab);
    copy.SetName(prefab.Name());
    return copy;
}

void ObjectPoolHelper::ReturnToPool(SceneObject& object) {
    // The component decides: objects without it were not taken from a pool, and are destroyed.
    if (auto* const info = object.Get<PoolableObjectInfo>())
        info->ReturnToPool();
    else
        object.Destroy();
}

} // namespace Modules::General::Obsolete
