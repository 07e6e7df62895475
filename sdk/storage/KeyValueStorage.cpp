#include "sdk/storage/KeyValueStorage.h"

#include "engine/app/Application.h"
#include "engine/files/Preferences.h"
#include "sdk/log/CustomDebug.h"

namespace Modules::Vorrel {

using Engine::Preferences;

namespace {

// Read anew every time: it is small, rarely asked for, and then belongs to no application.
Preferences OpenPersistentStorage() {
    return Preferences(Engine::App().settings.dataFolder + "/persistent_storage.json");
}

// Only for those who make the game: the values tell who the player is.
bool Logged(const char* act, bool result, const std::string& whose) {
    CustomDebug::LogFormat("Persistent Storage: {0} with result {1} for key {2}", act, result ? "True" : "False",
                           whose);
    return result;
}

} // namespace

bool PersistentStorage::Set(const std::string& key, const std::string& value) {
    auto storage = OpenPersistentStorage();
    storage.SetText(key, value);
    return Logged("Set", storage.Save(), key + " and value " + value);
}

std::string PersistentStorage::Get(const std::string& key) {
    std::string value = OpenPersistentStorage().GetText(key);
    CustomDebug::LogFormat("Persistent Storage: Get {0} for key {1}", value, key);
    return value;
}

bool PersistentStorage::Remove(const std::string& key) {
    auto storage = OpenPersistentStorage();
    storage.Delete(key);
    return Logged("Remove", storage.Save(), key);
}

} // namespace Modules::Vorrel
