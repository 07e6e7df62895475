#pragma once

namespace Engine {
class Content;
}

namespace Dodi {

class StorageManager;

/// Registers the components and configs of the home part of the game with the content.
void RegisterMeta(Engine::Content& content);
/// Registers the records of the save, except those of features.
void RegisterAllStorageTypes(StorageManager& manager);

} // namespace Dodi
