/*
 * Keeps returned copies of a template hidden and hands them out again without resetting them.
 * ObjectPoolHelper::Clone() finds the pool through the template's PoolableObjectInfo or through
 * PoolManager, and Pop() activates a copy and notifies its callbacks. On the way back the copy's
 * PoolableObjectInfo leads to the same pool, where Push() notifies, parks and hides it.
 * PoolManager collects the pools below its object and adds others on demand.
 */
#include "spare/sdk/pools/ObsoletePool.h"

#include "engine/scene/Copy.h"
#include "engine/scene/Scenes.h"
#include "sdk/log/CustomDebug.h"

#include <algorithm>
#include <iterator>
#include <stdexcept>

namespace Modules::General::Obsolete {

using Engine::SceneObject;

namespace {

constexpr Base::Vector3 PoolPosition{0, 0, -1000};

SceneObject& PlainCopy(const SceneObject& prefab) {
    SceneObject& copy = Engine::Copy(prefab);
    copy.SetName(prefab.Name());
    return copy;
}

} // namespace

// --- copies

void PoolableObjectInfo::ReturnToPool() {
    // Push() does not check inPool itself. A copy pushed twice would be in the stack twice, and
    // two calls of Pop() would hand out the same object.
    if (poolReference && !inPool) poolReference->Push(Object());
}

ObjectPool& PoolableObjectInfo::GetPool() {
    if (!poolReference) poolReference = &PoolManager::Instance()->PoolForObject(Object());
    return *poolReference;
}

void PoolableObjectInfo::Describe(Base::Fields& f) {
    FIELDS(f, distanceToPutToPoolX, distanceToPutToPoolRightX, distanceToPutToPoolY, distanceToPutToPoolZ);
    FIELDS(f, checkX, checkRightX, checkY, checkZ, isDisappearDistanceZFixed, checkLifeTime, lifeTime);
    FIELDS(f, lifeTimeCounter, poolReference);
}

// --- ObjectPool

void ObjectPool::Started() {
    // Must come before the loop, so that the first copies are stored below this pool. They get
    // OnReturnToPool() and OnPush() without ever having been in use.
    Parent = &Object();
    for (int i = 0; i < preInstantiateCount; ++i) Push(CreateNewObject());
}

SceneObject& ObjectPool::CreateNewObject() {
    if (!prefab) throw std::runtime_error("Missing prefab in pool : " + Object().Name());
    SceneObject& copy = PlainCopy(*prefab);
    copy.GetOrAdd<PoolableObjectInfo>().poolReference = this;
    return copy;
}

/// Also finds callbacks below the copy, except in hidden children. The copy itself may be hidden.
static std::vector<IPoolCallback*> CallbacksOf(const SceneObject& copy) {
    std::vector<IPoolCallback*> found = copy.GetAll<IPoolCallback>();
    for (auto& child : copy.Children())
        if (child->IsActive()) std::ranges::copy(CallbacksOf(*child), std::back_inserter(found));
    return found;
}

void ObjectPool::Push(SceneObject& copy) {
    // Set before the callbacks run, so that a callback which calls ReturnToPool() does not push
    // the copy again.
    copy.GetOrAdd<PoolableObjectInfo>().inPool = true;
    stack.push_back(&copy);
    for (auto* component : CallbacksOf(copy)) component->OnReturnToPool();
    for (auto* component : copy.GetAll<IPoolCallback>()) component->OnPush();
    copy.SetPosition(PoolPosition);
    // Parent is null until Started() has run, unless it was set in the scene; copies pushed by
    // then go below the common root.
    copy.SetParent(Parent ? &*Parent : &PoolManager::Instance()->PoolObjectsRoot(), Engine::Keep::World);
    copy.SetActive(false);
    UpdateCurrentCount();
}

SceneObject* ObjectPool::PopObjectForUnload() {
    // Until this runs, GetObjectsCount() also counts copies that no longer exist.
    std::erase_if(stack, [](auto& copy) { return !copy; }); // copies that were destroyed elsewhere
    if (stack.empty()) return nullptr;
    SceneObject* const copy = stack.back().Get();
    stack.pop_back();
    return copy;
}

SceneObject* ObjectPool::Pop(const std::function<void(SceneObject&)>& preAction) {
    SceneObject* copy = PopObjectForUnload();
    if (!copy && !autoExtend) return nullptr;
    if (!copy) copy = &CreateNewObject();
    // Pop() changes neither position nor parent: a reused copy is still at PoolPosition below the
    // pool's parent, a new one is where copying has put it. preAction can move it before the
    // callbacks run.
    copy->SetActive(true);
    copy->Get<PoolableObjectInfo>()->inPool = false;
    if (preAction) preAction(*copy);
    for (auto* component : CallbacksOf(*copy)) component->OnCreateFromPool();
    for (auto* component : copy->GetAll<IPoolCallback>()) component->OnPop();
    UpdateCurrentCount();
    return copy;
}

// --- PoolManager

Engine::Ref<PoolManager> PoolManager::Instance() {
    if (const auto existing = InstanceIfExist()) return existing;
    return &Engine::App().scenes.Add("PoolManager").Add<PoolManager>();
}

void PoolManager::Created() {
    SingletonBehaviour::Created();
    for (ObjectPool* pool : Object().GetAllBelow<ObjectPool>())
        if (!pool->prefab)
            CustomDebug::LogError("Missing prefab in pool : " + pool->Object().Name());
        else if (FindPool(*pool->prefab))
            CustomDebug::LogError("Duplicate : " + pool->prefab->Name());
        else
            pools.push_back(pool);
}

ObjectPool* PoolManager::FindPool(const SceneObject& prefab) const {
    // Templates are compared by identity, so a copy does not match its template's pool here. Pools
    // that were destroyed leave null entries, which are skipped.
    for (auto& pool : pools)
        if (pool && pool->prefab == &prefab) return pool.Get();
    return nullptr;
}

ObjectPool& PoolManager::PoolForObject(SceneObject& prefab) {
    if (ObjectPool* const existing = FindPool(prefab)) return *existing;
    auto& pool = Object().AddChild(prefab.Name() + "Pool").Add<ObjectPool>();
    pool.Object().SetPosition({});
    pool.prefab = &prefab;
    // The new pool has no copies and a preInstantiateCount of 0, so without this Pop() would
    // return null.
    pool.autoExtend = true;
    pools.push_back(&pool);
    return pool;
}

// Only takes the pool off the list. Its copies still refer to it, while PoolForObject() would
// create another pool for the template.
void PoolManager::RemoveObjectPool(ObjectPool& pool) { std::erase(pools, &pool); }

SceneObject& PoolManager::PoolObjectsRoot() {
    if (!poolObjectsRoot) poolObjectsRoot = &Engine::App().scenes.Add("PoolObjectsRoot");
    return *poolObjectsRoot;
}

SceneObject& ObjectPoolHelper::Clone(SceneObject& prefab, bool autocreatepool,
                                     const std::function<void(SceneObject&)>& preAction) {
    // A PoolableObjectInfo takes precedence over autocreatepool: its pool is created even if that
    // is false. If `prefab` is itself a pooled copy, the new one comes from the pool of the
    // original template.
    auto* const info = prefab.Get<PoolableObjectInfo>();
    ObjectPool* const pool = info             ? &info->GetPool()
                             : autocreatepool ? &PoolManager::Instance()->PoolForObject(prefab)
                                              : nullptr;
    SceneObject* const pooled = pool ? pool->Pop(preAction) : nullptr;
    return pooled ? *pooled : PlainCopy(prefab);
}

void ObjectPoolHelper::ReturnToPool(SceneObject& object) {
    if (auto* const info = object.Get<PoolableObjectInfo>())
        info->ReturnToPool();
    else
        object.Destroy();
}

} // namespace Modules::General::Obsolete
