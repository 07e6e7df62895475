/*
 * Finds named pools in the application's PoolManager. Looking up or clearing does not create a
 * pool: an unknown name gives null, and clearing it does nothing.
 */
#include "sdk/pools/PoolManager.h"

#include "engine/app/Application.h"

namespace Modules::General {

PoolManager& PoolManager::Instance() { return Engine::App().The<PoolManager>(); }

Pool* PoolManager::GetPool(const std::string& poolName) {
    const auto pool = pools.find(poolName);
    return pool == pools.end() ? nullptr : &pool->second;
}

void PoolManager::ClearPool(const std::string& poolName, bool clearWorkList) {
    if (Pool* const pool = GetPool(poolName)) pool->Clear(clearWorkList);
}

} // namespace Modules::General
