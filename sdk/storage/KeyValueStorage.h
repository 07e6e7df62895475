#pragma once

#include <string>

namespace Modules::Vorrel {

/// Small file for a few texts that must not get lost, such as the player's id. Set() and Remove() write it to disk at
/// once, and return false if that fails.
class PersistentStorage {
public:
    static bool Set(const std::string& key, const std::string& value);
    /// Returns an empty text if there is no such key.
    static std::string Get(const std::string& key);
    static bool Remove(const std::string& key);
};

} // namespace Modules::Vorrel
