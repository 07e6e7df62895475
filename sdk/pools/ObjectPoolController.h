#pragma once

#include "engine/scene/Copy.h"

namespace Modules::General {

/// On a template: its copies are pooled when they are made and destroyed through ObjectPoolController.
class PoolableObject : public Engine::Component {
public:
    int maxPoolSize = 10; // further copies are ordinary ones
    int preloadCount = 0;
    bool doNotDestroyOnLoad = false;

    void Describe(Base::Fields& f) override;

    /// All that are in use, and the resting ones if told so.
    std::vector<PoolableObject*> GetAllPoolableObjectsOfMyKind(bool includeInactiveObjects) const;
    /// Returns all that are in use to their pool and answers how many they were.
    int DeactivateAllPoolableObjectsOfMyKind();
};

/// Makes and destroys copies of templates. Where the template has a PoolableObject, copies are used again; to their
/// components that looks like an end and a new beginning.
namespace ObjectPoolController {

/// Where the template stands, or at a place in the world.
Engine::SceneObject& Instantiate(const Engine::SceneObject& prefab, const Engine::Pose* pose = nullptr);
/// An ordinary copy.
Engine::SceneObject& InstantiateWithoutPool(const Engine::SceneObject& prefab, const Engine::Pose* pose = nullptr);
/// Takes every object. Pooled ones below it return to their own pools.
void Destroy(Engine::SceneObject& object);
/// Makes resting copies until there are as many as the template asks for.
void Preload(const Engine::SceneObject& prefab);

} // namespace ObjectPoolController
} // namespace Modules::General
