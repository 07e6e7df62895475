#pragma once

#include <string_view>

namespace Dodi {

class StorageManager;

/// Carries over what the first versions of the game kept of a player: one JSON object of keys and values. It takes the
/// place of all records. Answers false, and changes nothing, when the text is no such save. The game doesn't look for
/// one by itself: it isn't signed, and anybody could write it.
bool MigrateOldSave(StorageManager& storage, std::string_view json);

} // namespace Dodi
