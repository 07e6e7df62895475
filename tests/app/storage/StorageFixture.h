#pragma once

#include "app/storage/CommonStorage.h"
#include "app/storage/StorageManager.h"
#include "app/storage/StorageTypes.h"
#include "engine/files/Files.h"
#include "tests/TestApplication.h"

namespace Dodi {

/// Fixture with an empty save. A number, CommonStorage::GameLaunchId, stands for the player's progress.
struct StorageTest : testing::Test {
    TestApplication app;
    const std::string path = TestApplication::Folder() + "/storage.json";
    std::unique_ptr<StorageManager> storage = MakeStorage();

    std::unique_ptr<StorageManager> MakeStorage() const {
        auto manager = std::make_unique<StorageManager>(SaveFile(path, "key"));
        RegisterStorageTypes(*manager);
        return manager;
    }
    /// Simulates a restart of the game: the storage is created again and loads the file.
    bool Restart() {
        storage.reset();
        storage = MakeStorage();
        return storage->Load();
    }
    /// Replaces a file by one with a wrong signature.
    void Damage(const std::string& file) const {
        Engine::Files::Write(file, "{\"s1\":\"0\",\"s2\":\"1\",\"data\":\"{}\"}");
    }
    void SaveLaunch(int id) {
        storage->GetOrCreateItem<CommonStorage>().GameLaunchId = id;
        storage->MarkForSaving<CommonStorage>();
        storage->Flush();
    }
    int Launch() { return storage->GetOrCreateItem<CommonStorage>().GameLaunchId; }
};

} // namespace Dodi
