/*
 * Tells the storage manager which record classes of app/ exist, so that it can create and read
 * them by name and version. This has to happen before Load().
 */
#include "app/storage/StorageTypes.h"

#include "app/economy/BoostersManager.h"
#include "app/economy/MultiplierManager.h"
#include "app/economy/UserStorage.h"
#include "app/features/EventTimes.h"
#include "app/player/Players.h"
#include "app/settings/SettingsManager.h"
#include "app/shop/Shop.h"
#include "app/storage/CommonStorage.h"
#include "app/storage/PurchasesStorage.h"
#include "app/storage/SampleStorage.h"
#include "app/storage/StorageManager.h"

namespace Dodi {

namespace {

// The fold calls RegisterStorageType() for each class of the list, from left to right.
template <class... T>
void Register(StorageManager& manager) {
    (manager.RegisterStorageType<T>(), ...);
}

} // namespace

void RegisterStorageTypes(StorageManager& manager) {
    Register<CommonStorage, PurchasesStorage, ReferrerStorage>(manager);
    Register<UserStorage, BoostersStorage, ConsumableContainersStorage, MultiplierStorage>(manager);
    Register<SettingsStorage, EventLengthsStorage>(manager);
    // Each class brings its own StorageVersion, so one call can register several classes for the
    // same record name.
    Register<BotsStorage, BotsStorageV1>(manager);
    Shop::RegisterStorages(manager);
    Register<SampleStorage, SampleStorageV1, SampleStorageV2>(manager);
}

} // namespace Dodi
