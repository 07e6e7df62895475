/*
 * Makes and takes back copies through two application-wide pools, one whose anchors belong to a
 * scene and one whose anchors survive scene changes. The template's PoolableObject chooses the
 * pool and its limit. The PooledCopy mark on a copy then leads Destroy() and the searches by kind
 * back to that pool.
 */
#include "sdk/pools/ObjectPoolController.h"

#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/scene/Scenes.h"
#include "sdk/pools/Pool.h"

namespace Modules::General {

using Engine::SceneObject;

namespace {

// The anchors are declared before the pools because a Pool keeps a reference to its anchors, which
// have to outlive it.
struct Pools {
    PoolAnchors sceneAnchors{"Pooled"}, lastingAnchors{"Pooled for all scenes", true};
    Pool ofScene{sceneAnchors}, lasting{lastingAnchors};
};

Pool& PoolFor(const PoolableObject& poolable) {
    auto& pools = Engine::App().The<Pools>();
    return poolable.doNotDestroyOnLoad ? pools.lasting : pools.ofScene;
}

// A mark without a pool counts as none: Pool::Group::Clear() empties the pointer before it
// destroys a copy.
PooledCopy* PooledPart(const SceneObject& object) {
    auto* const copy = object.Get<PooledCopy>();
    return copy && copy->pool ? copy : nullptr;
}

} // namespace

void PoolableObject::Describe(Base::Fields& f) {
    f("maxPoolSize", maxPoolSize)("preloadCount", preloadCount)("doNotDestroyOnLoad", doNotDestroyOnLoad);
}

// Kind means the same pool and the same template id. The result is empty if this object is not a
// pooled copy itself.
std::vector<PoolableObject*> PoolableObject::GetAllPoolableObjectsOfMyKind(bool includeInactiveObjects) const {
    std::vector<PoolableObject*> all;
    const PooledCopy* const own = PooledPart(Object());
    if (!own) return all;
    for (PoolableObject* other : Engine::App().scenes.FindAll<PoolableObject>(Engine::Inactive::Too)) {
        const PooledCopy* const copy = PooledPart(other->Object());
        if (copy && copy->pool == own->pool && copy->templateId == own->templateId &&
            (copy->isAtWork || includeInactiveObjects))
            all.push_back(other);
    }
    return all;
}

int PoolableObject::DeactivateAllPoolableObjectsOfMyKind() {
    const auto all = GetAllPoolableObjectsOfMyKind(false);
    // If one of them is below another, it has already been returned when its turn comes. Restore()
    // then changes nothing, but it is still counted.
    for (PoolableObject* one : all) ObjectPoolController::Destroy(one->Object());
    return static_cast<int>(all.size());
}

SceneObject& ObjectPoolController::InstantiateWithoutPool(const SceneObject& prefab, const Engine::Pose* pose) {
    SceneObject& copy = pose ? Engine::CopyTo(*pose, prefab) : Engine::Copy(prefab);
    if (auto* const poolable = copy.Get<PoolableObject>()) {
        if (poolable->doNotDestroyOnLoad) Engine::App().scenes.MakeSurvive(copy);
        poolable->Destroy();
    }
    return copy;
}

SceneObject& ObjectPoolController::Instantiate(const SceneObject& prefab, const Engine::Pose* pose) {
    const auto* const poolable = prefab.Get<PoolableObject>();
    if (!poolable) return pose ? Engine::CopyTo(*pose, prefab) : Engine::Copy(prefab);
    Pool& pool = PoolFor(*poolable);
    // With maxPoolSize 10, ten live copies and none idle, the eleventh is an ordinary copy. A
    // single idle copy is enough to stay with the pool.
    if (pool.IdleCount(prefab) == 0 && pool.CreatedCount(prefab) >= static_cast<std::size_t>(poolable->maxPoolSize))
        return InstantiateWithoutPool(prefab, pose);
    SceneObject& copy = pool.TakeSceneObject(prefab);
    // A reused copy still has the scale and place of its last use.
    copy.SetLocalScale(prefab.LocalScale());
    copy.SetPosition(pose ? pose->position : prefab.Position());
    copy.SetRotation(pose ? pose->rotation : prefab.Rotation());
    copy.SetActive(true);
    return copy;
}

void ObjectPoolController::Destroy(SceneObject& object) {
    if (object.IsDestroyed()) return;
    const auto parts = object.GetAllBelow<PooledCopy>(Engine::Inactive::Too);
    // Otherwise they would be put away or destroyed together with the object above them.
    for (auto part = parts.rbegin(); part != parts.rend(); ++part) // those further down first
        if (&(*part)->Object() != &object && (*part)->isAtWork) (*part)->pool->Restore((*part)->Object());
    PooledCopy* const copy = PooledPart(object);
    if (!copy || !copy->pool->Restore(object)) object.Destroy();
}

void ObjectPoolController::Preload(const SceneObject& prefab) {
    const auto* const poolable = prefab.Get<PoolableObject>();
    if (!poolable)
        return Engine::Log::Warning("Can not preload because prefab '" + prefab.Name() + "' is not poolable");
    PoolFor(*poolable).Preload(prefab, poolable->preloadCount);
}

} // namespace Modules::General
