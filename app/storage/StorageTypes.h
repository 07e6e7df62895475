#pragma once

namespace Dodi {

class StorageManager;

/// All records that a save of the game may hold.
void RegisterStorageTypes(StorageManager& manager);

} // namespace Dodi
