#include "engine/files/Preferences.h"
#include "sdk/storage/KeyValueStorage.h"
#include "tests/TestApplication.h"
#include "tests/sdk/KilledProcess.h"

using namespace Modules::Vorrel;

TEST(PersistentStorage, KillDuringASaveLosesNothing) {
    const TestApplication application;
    int killed = 0, oldOnes = 0;
    for (bool ended = false; !ended; ++killed) {
        ASSERT_TRUE(PersistentStorage::Set("id", "old"));
        ended = RunUntilSystemCall(killed + 1, [] { PersistentStorage::Set("id", "new"); });
        const std::string id = PersistentStorage::Get("id");
        ASSERT_TRUE(id == "new" || (id == "old" && !ended)) << id << " after " << killed << " system calls";
        oldOnes += id == "old";
    }
    EXPECT_GT(oldOnes, 5);
}

TEST(PersistentStorage, WritesToTheDiskImmediately) {
    const TestApplication application;
    EXPECT_EQ(PersistentStorage::Get("id"), "");
    EXPECT_TRUE(PersistentStorage::Set("id", "4711"));
    EXPECT_EQ(Engine::Preferences(TestApplication::Folder() + "/persistent_storage.json").GetText("id"), "4711");
    EXPECT_TRUE(PersistentStorage::Remove("id"));
    EXPECT_EQ(PersistentStorage::Get("id"), "");
}
