#pragma once

namespace Dodi {

class StorageManager;

/// Registers the records of app/. Other parts of the game register their own.
void RegisterStorageTypes(StorageManager& manager);

} // namespace Dodi
