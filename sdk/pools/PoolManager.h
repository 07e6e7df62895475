#pragma once

#include "sdk/pools/Pool.h"

#include <map>

namespace Modules::General {

/// Pools of the application, by their names.
class PoolManager {
public:
    static PoolManager& Instance();

    Pool& DefaultPool() { return MakePool("Pool"); }
    /// Returns the pool of this name, and creates it if there is none.
    Pool& MakePool(const std::string& poolName) { return pools.try_emplace(poolName, anchors).first->second; }
    /// Returns null if there is no pool of this name.
    Pool* GetPool(const std::string& poolName);
    void ClearPool(const std::string& poolName, bool clearWorkList);
    void ClearPoolGroup(const std::string& poolName, const Engine::SceneObject& prefab, bool clearWorkList) {
        ClearGroup(poolName, prefab, clearWorkList);
    }
    /// Like ClearPoolGroup(), for templates of any class.
    template <class T>
    void ClearGroup(const std::string& poolName, const T& prefab, bool clearWorkList) {
        if (Pool* const pool = GetPool(poolName)) pool->ClearGroup(prefab, clearWorkList);
    }

    Engine::SceneObject& WorkAnchor() { return anchors.WorkAnchor(); }
    Engine::SceneObject& IdleAnchor() { return anchors.IdleAnchor(); }

private:
    PoolAnchors anchors{"PoolManager"};
    std::map<std::string, Pool> pools;
};

} // namespace Modules::General
