#pragma once

#include <string_view>

namespace Dodi {

class StorageManager;

/// Converts a save of the first versions of the game, which is one JSON object of keys and values. It replaces all
/// records. Returns false, and changes nothing, if the text is no JSON object; any other object is taken for such a
/// save. The game never looks for such saves by itself, because they are not signed and could be forged.
bool MigrateOldSave(StorageManager& storage, std::string_view json);

} // namespace Dodi
