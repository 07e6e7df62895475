/*
 * Keeps texts by key in one preferences file in the data folder of the application. Set and Remove
 * change the opened storage and save it within the same call, while Get only reads. No state is
 * held between calls, so what one call leaves for the next is what it has saved.
 */
#include "sdk/storage/KeyValueStorage.h"

#include "engine/app/Application.h"
#include "engine/files/Preferences.h"
#include "sdk/log/CustomDebug.h"

namespace Modules::Vorrel {

using Engine::Preferences;

namespace {

// Opened at each call: the file is small and rarely used.
Preferences OpenPersistentStorage() {
    return Preferences(Engine::App().settings.dataFolder + "/persistent_storage.json");
}

// Logs only the key: values can identify the player.
bool LogResult(const char* action, bool result, const std::string& key) {
    CustomDebug::Log(std::string("Persistent Storage: ") + action + " with result " + (result ? "True" : "False") +
                     " for key " + key);
    return result;
}

} // namespace

bool PersistentStorage::Set(const std::string& key, const std::string& value) {
    auto storage = OpenPersistentStorage();
    storage.SetText(key, value);
    // `storage` ends with this call, so the change has to be saved here.
    return LogResult("Set", storage.Save(), key);
}

std::string PersistentStorage::Get(const std::string& key) {
    CustomDebug::Log("Persistent Storage: Get for key " + key);
    return OpenPersistentStorage().GetText(key);
}

bool PersistentStorage::Remove(const std::string& key) {
    auto storage = OpenPersistentStorage();
    storage.Delete(key);
    return LogResult("Remove", storage.Save(), key);
}

} // namespace Modules::Vorrel
