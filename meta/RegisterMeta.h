#pragma once

namespace Engine {
class Content;
}

namespace Dodi {

class StorageManager;

/// Tells the content of the components and configs of the game around the levels.
void RegisterMeta(Engine::Content& content);
/// All records of the save, also those of the parts below.
void RegisterAllStorageTypes(StorageManager& manager);

} // namespace Dodi
