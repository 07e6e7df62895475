/*
 * Checks that the player's progress survives restarts, damaged or unreadable files, foreign saves
 * and failed writes. Most tests use the fixture's cycle: SaveLaunch changes a number and flushes
 * it, Restart builds a new manager that loads the file, and Launch reads the number back. A save
 * moves the former file to a backup, so many tests save twice to have two distinguishable files
 * before they harm one. Other tests pass JSON to the manager directly, count its events, or use
 * SaveFile without a manager.
 */
#include "app/configs/Environment.h"
#include "app/economy/BoostersManager.h"
#include "app/storage/CommonStorage.h"
#include "app/storage/PurchasesStorage.h"
#include "app/storage/SampleStorage.h"
#include "app/storage/StorageManager.h"
#include "app/storage/StorageTypes.h"
#include "engine/app/Log.h"
#include "engine/content/Json.h"
#include "engine/files/Files.h"
#include "sdk/device/TargetSettings.h"
#include "tests/TestApplication.h"
#include "tests/UnreadableFiles.h"
#include "tests/app/storage/StorageFixture.h"
#include "tests/sdk/KilledProcess.h"

using namespace Dodi;

namespace {

TEST_F(StorageTest, SavesAndLoadsRecords) {
    EXPECT_FALSE(storage->Load()) << "without a file there must be nothing to load";
    CommonSavedData::Prepare("1.0");
    CommonSavedData::SetProfileName("Ann \"A\"");
    PurchasesSavedData::AddPurchase({"coins", Base::DateTime(2026, 1, 2, 3, 4, 5), 4.5f});
    // Copied as strings, because Restart destroys the storage that holds the record.
    const std::string id = storage->GetItem<CommonStorage>()->UserId, device = CommonSavedData::DeviceId();
    storage->Flush();

    ASSERT_TRUE(Restart());
    // Prepare runs again with another version, as after an update, and must keep the ids it finds
    // instead of creating new ones.
    CommonSavedData::Prepare("1.1");
    EXPECT_EQ(CommonSavedData::ProfileName(), "Ann \"A\"");
    EXPECT_EQ(storage->GetItem<CommonStorage>()->UserId, id);
    EXPECT_EQ(storage->GetItem<CommonStorage>()->DeviceId, device);
    EXPECT_EQ(device.size(), 40u);
    ASSERT_EQ(PurchasesSavedData::AllPurchases().size(), 1u);
    EXPECT_EQ(PurchasesSavedData::AllPurchases()[0].PurchaseDateUtc(), Base::DateTime(2026, 1, 2, 3, 4, 5));
    EXPECT_TRUE(PurchasesSavedData::IsPayer());
}

TEST_F(StorageTest, OldVersionsOfARecordAreConverted) {
    // The same four rooms in the format of each version. Room1 of version 1 becomes key 0, so 5,
    // 6, 7, 8 end as 0:5, 1:6, 2:7, 3:8. In the last text Version follows the data, so its
    // position must not matter.
    for (const char* text : {R"({"Sample":{"Version":1,"Room1":5,"Room2":6,"Room3":7,"Room4":8}})",
                             R"({"Sample":{"Version":2,"Rooms":[5,6,7,8]}})",
                             R"({"Sample":{"RoomMap":{"0":5,"1":6,"2":7,"3":8},"Version":3}})"}) {
        ASSERT_TRUE(storage->ParseJson(text)) << text;
        EXPECT_EQ(storage->GetItem<SampleStorage>()->RoomMap, (std::map<int, int>{{0, 5}, {1, 6}, {2, 7}, {3, 8}}));
    }
    // Access through an outdated type must be refused and logged. GetItem and SetItem have their
    // own messages, while MarkForSaving and GetOrCreateItem share one, which is why the refusal is
    // expected twice. GetOrCreateItem also throws, since it returns a reference and cannot answer
    // with null.
    std::vector<std::string> errors;
    const auto connection = Engine::Log::Written().Subscribe([&](auto, auto& text, auto&) { errors.push_back(text); });
    EXPECT_FALSE(storage->GetItem<SampleStorageV1>());
    EXPECT_FALSE(storage->SetItem(SampleStorageV2()));
    storage->MarkForSaving<SampleStorageV1>();
    EXPECT_THROW(storage->GetOrCreateItem<SampleStorageV1>(), std::logic_error);
    const std::string refusal = "Trying to get or create 'Sample' save storage with not actual version=1";
    EXPECT_EQ(errors,
              (std::vector<std::string>{"Trying to get 'Sample' save storage with not actual version=1",
                                        "Trying to set 'Sample' storage with not actual version=2", refusal, refusal}));
    EXPECT_EQ(storage->GetItem<SampleStorage>()->RoomMap.size(), 4u);
}

TEST_F(StorageTest, InvalidSavesAreRejectedAsAWhole) {
    SaveLaunch(3);
    // Held through all the loads below, to show that refused texts leave the record alone and
    // accepted ones fill the same object.
    const CommonStorage& common = *storage->GetItem<CommonStorage>();
    // No text, no object, no records, a record that is no object, and a record without a version.
    for (const char* text : {"", "[]", "{}", R"({"Common":5})", R"({"Common":{"GameLaunchId":9}})"}) {
        EXPECT_FALSE(storage->ParseJson(text)) << text;
        EXPECT_EQ(common.GameLaunchId, 3);
    }
    EXPECT_TRUE(storage->ParseJson(R"({"Common":{"GameLaunchId":9,"Version":1},"Later":{"Version":7,"x":[1]}})"));
    EXPECT_EQ(common.GameLaunchId, 9) << "loading must not move existing records in memory";
    EXPECT_NE(storage->FormatJson().find(R"("Later":{"Version":7,"x":[1]})"), std::string::npos)
        << "unknown records must be kept for newer versions of the game";
    // The name contains a quote. Written back without a backslash it would end the key early, and
    // the text could not be parsed again.
    EXPECT_TRUE(storage->ParseJson(R"({"Common":{"GameLaunchId":9,"Version":1},"a\"b":{"Version":1}})"));
    EXPECT_TRUE(Engine::Json::Parse(storage->FormatJson())) << "names of records must be escaped";
}

TEST_F(StorageTest, SaveOfAnotherDeviceReplacesAllRecordsOrNone) {
    using enum StorageManager::Takeover;
    // A save that lacks one of these records is useless, even if all it has is valid, as the
    // second case shows.
    constexpr std::string_view needed[] = {"Common", "User"};
    SaveLaunch(3);
    // Each case gives the outcome for a player with progress and for a new one. They differ in the
    // fourth case: HardCurrency is a text instead of a number, which is refused when it would
    // replace progress but accepted when there is none to lose.
    const struct {
        const char* text;
        StorageManager::Takeover outcome, outcomeForNewPlayer;
    } cases[] = {
        {"{}", Useless, Useless},
        {R"({"Common":{"GameLaunchId":9,"Version":1}})", Useless, Useless},
        {R"({"Common":{"GameLaunchId":9,"Version":2},"User":{"Version":1}})", OfLaterVersion, OfLaterVersion},
        {R"({"Common":{"GameLaunchId":9,"Version":1},"User":{"Version":1,"HardCurrency":"many"}})", Useless, Done},
        {R"({"Common":{"GameLaunchId":9,"Version":1},"User":{"Version":1,"HardCurrency":5}})", Done, Done},
    };
    for (const auto& [text, outcome, outcomeForNewPlayer] : cases)
        for (const bool isNew : {false, true}) {
            const auto expected = isNew ? outcomeForNewPlayer : outcome;
            EXPECT_EQ(storage->TakeOver(text, needed, isNew), expected) << text;
            // Anything but Done must leave the former number, so a refused save may not be applied
            // in part.
            EXPECT_EQ(Launch(), expected == Done ? 9 : 3) << text;
            // A takeover that succeeded left 9, so 3 is restored and the next case starts from the
            // same state.
            if (Launch() != 3) SaveLaunch(3);
        }
    EXPECT_TRUE(Engine::Files::Exists(path + ".replaced")) << "the replaced save must be kept for support";
    // 17 << 20 is 17,825,792 characters, or 17 MiB in a single name. The rest of the save is
    // acceptable and the player is new, so the size alone must cause the refusal.
    const std::string huge =
        R"({"Common":{"Version":1,"ProfileName":")" + std::string(17 << 20, 'x') + R"("},"User":{"Version":1}})";
    EXPECT_EQ(storage->TakeOver(huge, needed, true), Useless) << "a save above the size limit must be refused";
}

TEST_F(StorageTest, FirstChangeAfterReplacingTheSaveIsKept) {
    SaveLaunch(3);
    auto& common = *storage->GetItem<CommonStorage>(); // records are held by reference while another save is loaded
    // The new save has no Common record, so the one held above is reset and counts as absent until
    // it is marked.
    ASSERT_TRUE(storage->ParseJson(R"({"Purchases":{"Version":1}})"));
    common.GameLaunchId = 7;
    // Marking must bring the absent record back with the 7 just written, not with default values.
    storage->MarkForSaving<CommonStorage>();
    EXPECT_EQ(common.GameLaunchId, 7);
    storage->Flush();
    ASSERT_TRUE(Restart());
    EXPECT_EQ(Launch(), 7);
}

TEST_F(StorageTest, DeletingTheSaveResetsAllRecords) {
    SaveLaunch(3);
    storage->Delete();
    // Creating the record is enough for Save to write it: nothing is marked here, yet Restart must
    // find a file.
    EXPECT_EQ(Launch(), 0); // creates the record again, with default values
    storage->Save();
    ASSERT_TRUE(Restart());
    EXPECT_EQ(Launch(), 0);
}

TEST_F(StorageTest, SingleRecordCanBeDeleted) {
    SaveLaunch(3);
    const CommonStorage& common = *storage->GetItem<CommonStorage>(); // the reference must stay valid
    storage->SetItem(SampleStorage());
    int changes = 0;
    // Subscribed after the sample record was set, so the count covers the deletion alone.
    const auto changing = storage->StorageChanged.Subscribe([&] { ++changes; });
    // Setting nullopt deletes the record. The object stays in memory with default values, so the
    // held reference reads 0, while GetItem returns null and the formatted text no longer names
    // it.
    storage->SetItem<CommonStorage>(std::nullopt);
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(common.GameLaunchId, 0);
    EXPECT_FALSE(storage->GetItem<CommonStorage>());
    EXPECT_TRUE(storage->GetItem<SampleStorage>());
    EXPECT_EQ(storage->FormatJson().find("Common"), std::string::npos);
}

TEST_F(StorageTest, FormattingDoesNotCountAsChange) {
    int changes = 0;
    const auto counting = storage->StorageMarkedForSaving.Subscribe([&] { ++changes; });
    // Subscribers may update records just before they are written. Marking one here must not raise
    // StorageMarkedForSaving, or formatting would itself ask for the next save.
    const auto writing = storage->Formatting.Subscribe([this] {
        ++storage->GetOrCreateItem<CommonStorage>().GameLaunchId;
        storage->MarkForSaving<CommonStorage>();
    });
    storage->FormatJson();
    storage->Save();
    EXPECT_EQ(changes, 0);
    ASSERT_TRUE(Restart());
    // FormatJson raised the number to 1 and Save to 2. The file must hold the value set during its
    // own formatting, and Save must format just once.
    EXPECT_EQ(Launch(), 2);
}

TEST_F(StorageTest, BackupReplacesADamagedFile) {
    // In Dev, files without a valid signature are accepted
    EnvironmentSettings::Instance().environmentType = EnvironmentType::Prod;
    SaveLaunch(1);
    // Now the file holds 2 and the backup 1, so the number loaded tells which of them was used.
    SaveLaunch(2);
    Damage(path);
    ASSERT_TRUE(Restart());
    EXPECT_EQ(Launch(), 1);
    // The file becomes 3 and the backup stays 1. Had the damaged file been moved to the backup,
    // the next damage would leave nothing to load.
    SaveLaunch(3); // the backup must not be replaced by the damaged file
    Damage(path);
    ASSERT_TRUE(Restart());
    EXPECT_EQ(Launch(), 1);
    storage->Delete();
    EXPECT_FALSE(Restart()) << "a deleted save must not come back from its backup";
}

TEST_F(StorageTest, UnreadableFilesAreKeptForSupport) {
    EnvironmentSettings::Instance().environmentType = EnvironmentType::Prod;
    SaveLaunch(1);
    SaveLaunch(2);
    SaveFile(path, "key").Save("{}"); // signed, but without records: the backup must be loaded
    ASSERT_TRUE(Restart());
    EXPECT_EQ(Launch(), 1);
    const std::string backup = TestApplication::Folder() + "/storage.bak";
    // With both files damaged there is nothing to load, but each must be kept under its name plus
    // .damaged.
    for (auto& file : {path, backup}) Damage(file);
    EXPECT_FALSE(Restart());
    for (auto& file : {path, backup}) EXPECT_TRUE(Engine::Files::Exists(file + ".damaged")) << file;

    SaveFile(path, "key") // written by a later version of the game
        .Save(R"({"Common":{"Version":99,"ApplicationVersion":"99.0"},"Sample":{"Version":99}})");
    // Every round loads, prepares and saves as a normal start does. Repeating it shows that the
    // later version is still recognised after earlier rounds have saved, so the protection does
    // not end with the first save.
    for (int launch : {1, 2, 3}) {
        ASSERT_TRUE(Restart());
        EXPECT_TRUE(storage->IsOfLaterVersion());
        CommonSavedData::Prepare(Modules::General::TargetSettings::Instance().versionName);
        SaveLaunch(launch);
    }
    EXPECT_TRUE(Engine::Files::Read(path).value_or("").find("99.0") != std::string::npos)
        << "the file of a later version must not be overwritten";
}

TEST_F(StorageTest, SavesThatMayNotBeReadAreKept) {
    SaveLaunch(1);
    SaveLaunch(2);
    const std::string backup = TestApplication::Folder() + "/storage.bak";
    // Kept to compare with the files set aside, after the block below has ended.
    const auto save = Engine::Files::Read(path), olderSave = Engine::Files::Read(backup);
    {
        const UnreadableFiles unreadable(TestApplication::Folder()); // as after a start as another user
        if (Engine::Files::Read(path)) GTEST_SKIP() << "this user may read every file";
        EXPECT_FALSE(Restart());
        // The second save also needs the place of the backup, so both unreadable files must be
        // moved out of the way. The restart then has to find 4 in a new, readable file.
        for (const int launch : {3, 4}) SaveLaunch(launch);
        ASSERT_TRUE(Restart());
        EXPECT_EQ(Launch(), 4);
    }
    EXPECT_EQ(Engine::Files::Read(path + ".unreadable"), save);
    EXPECT_EQ(Engine::Files::Read(backup + ".unreadable"), olderSave);
    storage->Delete();
    EXPECT_TRUE(Engine::Files::List(TestApplication::Folder(), ".unreadable").empty())
        << "nothing of a deleted save may stay";
}

TEST_F(StorageTest, ContinuesAfterItsFileWasDeleted) {
    SaveLaunch(1);
    SaveLaunch(2);
    std::filesystem::remove(path); // as a cleaning app might do
    // There is no file to become the backup, so the backup must remain at 1 instead of being
    // removed or replaced.
    SaveLaunch(3);
    ASSERT_TRUE(Restart());
    EXPECT_EQ(Launch(), 3);
    std::filesystem::remove(path);
    ASSERT_TRUE(Restart());
    EXPECT_EQ(Launch(), 1) << "the backup must still be the save before";
}

/// After a kill at any system call, the next start must find the new save or the one before, whatever state the files
/// were in.
TEST(SaveFile, GameKilledAtAnyMomentLosesNoProgress) {
    const TestApplication app;
    const std::filesystem::path folder = TestApplication::Folder() + "/saves", before = folder.string() + "_before";
    const std::string path = folder / "storage.json";
    // Loads before it saves, as the game does at a start.
    const auto save = [&](const std::string& text) {
        SaveFile file(path, "key");
        file.Load();
        file.Save(text);
    };
    enum State { WithoutBackup, WithBackup, WithDamagedFile };
    // In each state "old" is the save that must survive. WithBackup has "older" behind it, which
    // must never be found. WithDamagedFile saves "old" twice and then spoils the file, so that
    // "old" is left in the backup alone.
    for (const State state : {WithoutBackup, WithBackup, WithDamagedFile}) {
        std::filesystem::remove_all(folder);
        if (state != WithoutBackup) save(state == WithBackup ? "older" : "old"); // the next save makes it the backup
        save("old");
        if (state == WithDamagedFile) Engine::Files::Write(path, "half a fi");
        std::filesystem::remove_all(before);
        // The prepared folder is set aside and copied back for each run, because a killed save
        // leaves its files half changed.
        std::filesystem::rename(folder, before);
        int killed = 0, oldSaves = 0;
        // Kills the save at its first system call, then at its second, and so on, until a run ends
        // by itself. That last run must leave "new"; after a kill, "old" is accepted too.
        for (bool hasEnded = false; !hasEnded; ++killed) {
            std::filesystem::remove_all(folder);
            std::filesystem::copy(before, folder);
            hasEnded = RunUntilSystemCall(killed + 1, [&] { save("new"); });
            const std::string found = SaveFile(path, "key").Load();
            ASSERT_TRUE(found == "new" || (found == "old" && !hasEnded)) << found << " after " << killed << " calls";
            oldSaves += found == "old";
        }
        // Guards against a test that proves nothing: the save must have been interrupted at many
        // points, and at least one kill must have come before the new save took effect.
        EXPECT_GT(killed, 10);
        EXPECT_GT(oldSaves, 0);
    }
}

TEST_F(StorageTest, ReportsThatAllRecordsWereReplaced) {
    SaveLaunch(3);
    const CommonStorage& common = *storage->GetItem<CommonStorage>();
    int loads = 0;
    // The event must come after the former records are dropped. GetItem then returns null for
    // Common, which the new save lacks, although the held reference still points to the reset
    // object.
    const auto loaded = storage->StorageLoaded.Subscribe([&](auto&) {
        ++loads;
        EXPECT_FALSE(storage->GetItem<CommonStorage>()) << "subscribers must not find records of the former save";
    });
    ASSERT_TRUE(storage->ParseJson(R"({"Purchases":{"Version":1}})"));
    EXPECT_EQ(loads, 1);
    EXPECT_EQ(common.GameLaunchId, 0) << "records that the new save lacks must be reset";
}

TEST_F(StorageTest, SavesOnlyMarkedRecordsAndWhileNotLocked) {
    int saves = 0, marks = 0;
    Base::Connections events;
    events += storage->StorageSaved.Subscribe([&](auto&) { ++saves; });
    // Marking inside the subscriber must not raise the event again, or it would call itself
    // without end. Hence one SaveLaunch counts as one mark.
    events += storage->StorageMarkedForSaving.Subscribe([&] {
        ++marks;
        storage->MarkForSaving<PurchasesStorage>(); // a subscriber may mark more records
    });
    EXPECT_FALSE(storage->Save()) << "without records nothing must be saved";
    // Locks of the same name are counted. Two need two calls of Unlock, and the third returns
    // false. SaveLaunch and the Flush after the first Unlock must therefore write nothing.
    storage->Lock("server");
    storage->Lock("server");
    SaveLaunch(1);
    EXPECT_EQ(marks, 1);
    EXPECT_TRUE(storage->Unlock("server"));
    storage->Flush();
    EXPECT_EQ(saves, 0);
    EXPECT_TRUE(storage->Unlock("server"));
    EXPECT_FALSE(storage->Unlock("server"));
    // The change marked during the lock is still pending and gives one save. The second Flush
    // finds nothing marked and adds none.
    storage->Flush();
    storage->Flush();
    EXPECT_EQ(saves, 1);
}

TEST_F(StorageTest, FlushWritesTheFileBeforeItReturns) {
    std::vector<std::string> saved;
    // Reading the file inside the event shows that it is already complete when StorageSaved is
    // raised, not written later.
    const auto saving = storage->StorageSaved.Subscribe([&](auto& text) {
        saved.push_back(text);
        EXPECT_EQ(SaveFile(path, "key").Load(), text);
    });
    SaveLaunch(1);
    const std::string first = storage->FormatJson();
    SaveLaunch(2);
    EXPECT_EQ(saved, (std::vector{first, storage->FormatJson()}));
    // The second save must have moved the first one, unchanged, from storage.json to storage.bak.
    EXPECT_EQ(SaveFile(std::filesystem::path(path).replace_extension(".bak"), "key").Load(), first);
}

TEST_F(StorageTest, SaveOfAnotherAccountIsLoadedLikeAFile) {
    int loads = 0;
    const auto loading = storage->StorageLoaded.Subscribe([&](auto&) {
        ++loads;
        // Launch would create a record with 0 if the event came before the new records were in
        // place.
        EXPECT_EQ(Launch(), 9);
    });
    ASSERT_TRUE(storage->ParseJson(R"({"Common":{"GameLaunchId":9,"Version":1}})"));
    EXPECT_EQ(loads, 1);
}

TEST_F(StorageTest, FailedWriteIsRetried) {
    int warnings = 0;
    const auto full = Engine::Files::DiskFull().Subscribe([&] { ++warnings; });
    // Makes a folder with content at the path of the save, so the file cannot be written there.
    std::filesystem::create_directories(path + "/in the way");
    SaveLaunch(1);
    EXPECT_EQ(warnings, 1) << "a failed write must be reported";
    std::filesystem::remove_all(path);
    // Nothing is marked again, so the record must have stayed marked after the failed write.
    storage->Flush();
    ASSERT_TRUE(Restart());
    EXPECT_EQ(Launch(), 1);
}

TEST_F(StorageTest, ReportsChangesOfTheProfile) {
    std::string avatars;
    const auto changes = CommonSavedData::Events().OnAvatarChanged.Subscribe([&](auto& avatar) { avatars += avatar; });
    // Setting "fox" a second time changes nothing and must raise no event, so the avatars
    // collected are "fox" and "owl".
    for (const char* avatar : {"fox", "fox", "owl"}) CommonSavedData::SetProfileAvatar(avatar);
    EXPECT_EQ(avatars, "foxowl");
}

} // namespace
