/*
 * Checks that a stored value survives the death of the process at any system call of a save, and
 * that a save is in the file once the call has returned. The first test repeats the save with the
 * kill one system call later each round, until the save runs to its end. The second opens the JSON
 * file by its own path, past the storage class.
 */
#include "engine/files/Preferences.h"
#include "sdk/storage/KeyValueStorage.h"
#include "tests/TestApplication.h"
#include "tests/sdk/KilledProcess.h"

using namespace Modules::Vorrel;

TEST(PersistentStorage, KillDuringASaveLosesNothing) {
    const TestApplication application;
    int killed = 0, oldValues = 0;
    for (bool hasEnded = false; !hasEnded; ++killed) {
        ASSERT_TRUE(PersistentStorage::Set("id", "old"));
        // Starts at 1, so the first round stops the save at its very first system call.
        hasEnded = RunUntilSystemCall(killed + 1, [] { PersistentStorage::Set("id", "new"); });
        const std::string id = PersistentStorage::Get("id");
        ASSERT_TRUE(id == "new" || (id == "old" && !hasEnded)) << id << " after " << killed << " system calls";
        oldValues += id == "old";
    }
    EXPECT_GT(oldValues, 5) << "the process was hardly ever killed before the new value was written";
}

TEST(PersistentStorage, WritesToTheDiskImmediately) {
    const TestApplication application;
    EXPECT_EQ(PersistentStorage::Get("id"), "");
    EXPECT_TRUE(PersistentStorage::Set("id", "4711"));
    EXPECT_EQ(Engine::Preferences(TestApplication::Folder() + "/persistent_storage.json").GetText("id"), "4711");
    EXPECT_TRUE(PersistentStorage::Remove("id"));
    EXPECT_EQ(PersistentStorage::Get("id"), "");
}
