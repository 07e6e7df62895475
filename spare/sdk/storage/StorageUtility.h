#pragma once

#include "engine/app/Application.h"
#include "engine/files/Preferences.h"

#include <memory>

// Key-value storage for texts, for code that must not depend on where they are kept. The game's own values are kept
// with CustomPrefs.
namespace Modules::General {

class IStorage {
public:
    virtual ~IStorage() = default;
    virtual void Initialize() {}
    /// Returns an empty text if there is no such key.
    virtual std::string Load(const std::string& key) const = 0;
    virtual void Save(const std::string& key, const std::string& value) = 0;
    virtual void Remove(const std::string& key) = 0;
};

/// Keeps the texts in the application's preferences. Save() doesn't write the file at once, Remove() does.
class AndroidPrefsStorage final : public IStorage {
public:
    std::string Load(const std::string& key) const override { return Engine::App().preferences.GetText(key); }
    void Save(const std::string& key, const std::string& value) override {
        Engine::App().preferences.SetText(key, value);
    }
    void Remove(const std::string& key) override { Engine::App().preferences.Delete(key); }
};
using EditorStorage = AndroidPrefsStorage;

class StorageUtility {
public:
    static StorageUtility& Instance() { return Engine::App().The<StorageUtility>(); }

    StorageUtility() { concreteStorage->Initialize(); }
    std::string Load(const std::string& key) const { return concreteStorage->Load(key); }
    void Save(const std::string& key, const std::string& value) { concreteStorage->Save(key, value); }
    void Remove(const std::string& key) { concreteStorage->Remove(key); }

private:
    const std::unique_ptr<IStorage> concreteStorage = std::make_unique<AndroidPrefsStorage>();
};

} // namespace Modules::General
