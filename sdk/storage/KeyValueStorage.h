#pragma once

#include <string>

namespace Modules::Vorrel {

/// A few texts that are on the disk as soon as Set() answers: who the player is, when the game was installed.
class PersistentStorage {
public:
    static bool Set(const std::string& key, const std::string& value);
    /// Empty when there is none.
    static std::string Get(const std::string& key);
    static bool Remove(const std::string& key);
};

} // namespace Modules::Vorrel
