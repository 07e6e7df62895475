/*
 * Exercises file access, folder locks and watches, packing and preferences on the real file
 * system. The tests share the FilesTest fixture, which gives each one a folder under its own name
 * and deletes it afterwards. Failures are provoked by real means, such as the device /dev/full, a
 * limit on file sizes or files that can't be read. What was saved is checked by reading the file
 * again, often through a second object that knows nothing of the first one's memory.
 */
#include "engine/files/Files.h"

#include "engine/files/FolderLock.h"
#include "engine/files/FolderWatch.h"
#include "engine/files/Preferences.h"
#include "tests/OwnFolder.h"
#include "tests/TestApplication.h"
#include "tests/UnreadableFiles.h"

#include <gtest/gtest.h>

#include <chrono>
#include <csignal>
#include <filesystem>
#include <semaphore>
#include <sys/resource.h>

using namespace Engine;

namespace {

struct FilesTest : testing::Test {
    // GoogleTest constructs the fixture while its test is current, so the name is known here. The
    // destructor also runs after a failed ASSERT, which only leaves the test body.
    const std::string folder =
        OwnFolder("files-" + std::string(testing::UnitTest::GetInstance()->current_test_info()->name()));
    ~FilesTest() override { Files::Delete(folder); }
};

} // namespace

TEST_F(FilesTest, WritesReadsListsAndDeletes) {
    // Without the length 3, the string would end at its first zero byte and be empty.
    const std::string bytes("\0\xff\n", 3);
    // Nothing has made the folder "deep" before, so Write has to make it.
    EXPECT_EQ(Files::Write(folder + "/deep/b.bin", bytes), FileResult::Done);
    EXPECT_EQ(Files::Append(folder + "/deep/b.bin", "more"), FileResult::Done);
    EXPECT_EQ(Files::Read(folder + "/deep/b.bin"), bytes + "more");
    EXPECT_EQ(Files::Copy(folder + "/deep/b.bin", folder + "/deep/a.bin"), FileResult::Done);
    EXPECT_EQ(Files::Write(folder + "/deep/c.txt", ""), FileResult::Done);
    // b.bin was written before a.bin, so this order shows that the list is sorted. It holds bare
    // names, and c.txt is left out by its ending.
    EXPECT_EQ(Files::List(folder + "/deep", ".bin"), (std::vector<std::string>{"a.bin", "b.bin"}));
    EXPECT_EQ(Files::Delete(folder + "/deep"), FileResult::Done);
    EXPECT_EQ(Files::Delete(folder + "/deep"), FileResult::Missing);
    EXPECT_EQ(Files::Read(folder + "/deep/b.bin"), std::nullopt);
    // /dev/full is a device and not a folder, so nothing can be made below it. The result is
    // therefore Failed and not DiskFull.
    EXPECT_EQ(Files::Write("/dev/full/x", "x"), FileResult::Failed);
    // The failed write above came before the subscription and isn't counted. Append makes the
    // count 1, and the same write repeated makes it 2.
    int warnings = 0;
    // Each write to /dev/full fails, as on a full disk.
    const auto full = Files::DiskFull().Subscribe([&] { ++warnings; });
    EXPECT_EQ(Files::Append("/dev/full", "x"), FileResult::DiskFull);
    EXPECT_EQ(warnings, 1);
    EXPECT_EQ(Files::Write("/dev/full/x", "x"), FileResult::Failed);
    EXPECT_EQ(warnings, 2) << "a failed write must be reported as a full disk, too";
}

TEST_F(FilesTest, MovesFilesToAnotherDisk) {
    if (!std::filesystem::exists("/dev/shm")) GTEST_SKIP() << "/dev/shm stands for the other disk";
    // A rename can't cross file systems, so Move needs another way to bring the contents over and
    // then has to remove the source.
    const std::string elsewhere = "/dev/shm/" + std::filesystem::path(folder).filename().string();
    ASSERT_EQ(Files::MakeFolder(folder), FileResult::Done);
    ASSERT_EQ(Files::Write(elsewhere, "text"), FileResult::Done);
    EXPECT_EQ(Files::Move(elsewhere, folder + "/a"), FileResult::Done);
    EXPECT_EQ(Files::Read(folder + "/a"), "text");
    EXPECT_FALSE(Files::Exists(elsewhere));
}

TEST_F(FilesTest, FailedWriteKeepsTheOldFile) {
    ASSERT_EQ(Files::Write(folder + "/a", "old"), FileResult::Done);
    // Growing a file beyond the limit raises SIGXFSZ, which ends the process by default. When it
    // is ignored, the write call fails with an error instead.
    std::signal(SIGXFSZ, SIG_IGN);
    rlimit before{};
    getrlimit(RLIMIT_FSIZE, &before);
    // Only the soft limit is lowered. A lowered hard limit could not be raised again without
    // privileges, and the old limit could not be restored.
    const rlimit small{1000, before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &small); // no file can grow beyond 1000 bytes
    const auto result = Files::Write(folder + "/a", std::string(5000, 'x'));
    // The limit holds for the whole process, so it is lifted before the checks, which may write
    // output of their own.
    setrlimit(RLIMIT_FSIZE, &before);
    EXPECT_NE(result, FileResult::Done);
    // A write straight into the file would have left up to 1000 of the 5000 letters here.
    EXPECT_EQ(Files::Read(folder + "/a"), "old");
}

TEST_F(FilesTest, FilesThatMayNotBeReadAreKept) {
    const std::string path = folder + "/a", backup = folder + "/b";
    ASSERT_EQ(Files::Write(path, "old"), FileResult::Done);
    ASSERT_EQ(Files::Write(backup, "older"), FileResult::Done);
    {
        const UnreadableFiles unreadable(folder);
        if (Files::Read(path)) GTEST_SKIP() << "this user may read every file";
        // After both writes, the path holds "newer" and the backup "new", as with readable files.
        // The two files that could not be read are set aside instead of overwritten: "older" as
        // b.unreadable and "old" as b.unreadable2, so the second doesn't replace the first.
        for (const char* text : {"new", "newer"}) EXPECT_EQ(Files::Write(path, text, backup), FileResult::Done);
        EXPECT_EQ(Files::Read(path), "newer");
        EXPECT_EQ(Files::Read(backup), "new");
    }
    EXPECT_EQ(Files::Read(backup + ".unreadable"), "older");
    EXPECT_EQ(Files::Read(backup + ".unreadable2"), "old");
}

TEST_F(FilesTest, LockedFolderBelongsToOneProcess) {
    // The optional lets the test release the lock early with reset().
    std::optional<FolderLock> first(std::in_place, folder);
    ASSERT_TRUE(first->IsOurs());
    // Both locks live in one process here, so a lock that the system counts per process would let
    // the second one through.
    const FolderLock second(folder);
    EXPECT_FALSE(second.IsOurs());
    second.LeaveMessage("game://?open=pinata");
    EXPECT_EQ(first->TakeMessage(), "game://?open=pinata");
    EXPECT_EQ(first->TakeMessage(), std::nullopt);
    first.reset();
    EXPECT_TRUE(FolderLock(folder).IsOurs());
}

TEST_F(FilesTest, FolderWatchReportsNewFiles) {
    const FolderLock lock(folder);
    // Declared before the watch and so destroyed after it: a late callback still finds the
    // semaphore. It counts, because one new file may cause several calls.
    std::counting_semaphore<> calls{0};
    const FolderWatch watch(folder, [&] { calls.release(); });
    lock.LeaveMessage(""); // writes a file into the folder
    EXPECT_TRUE(calls.try_acquire_for(std::chrono::minutes(1)));
}

TEST_F(FilesTest, FolderWatchCanEndWhileFilesChange) {
    ASSERT_EQ(Files::Write(folder + "/a", ""), FileResult::Done);
    // Each round ends the watch right after two renames, when reports may still be under way. The
    // second rename restores "/a" for the next round. The test passes if nothing crashes, hangs or
    // throws.
    for (int i = 0; i < 300; ++i) {
        const FolderWatch watch(folder, [] {});
        for (const auto [from, to] : {std::pair("/a", "/b"), std::pair("/b", "/a")})
            std::filesystem::rename(folder + from, folder + to);
    }
}

TEST_F(FilesTest, NamesFromOutsideStayInTheirFolder) {
    EXPECT_EQ(Files::Inside("levels", "chain/1.bytes"), "levels/chain/1.bytes");
    // "a/../../x" starts inside the folder but climbs out of it. The backslash is refused as well,
    // though it is an ordinary character in Linux names.
    for (const char* name : {"", "..", "../x", "a/../../x", "/etc/passwd", "a\\..\\x"})
        EXPECT_EQ(Files::Inside("levels", name), std::nullopt) << name;

    EXPECT_TRUE(Files::IsName("0001.bytes"));
    for (const char* name : {"", ".", "..", "a/b", "/etc", "a\\b"}) EXPECT_FALSE(Files::IsName(name)) << name;
}

TEST_F(FilesTest, CompressesAndDecompresses) {
    std::string text;
    // The text repeats after 7 pieces and has 60000 bytes, so the packed form must stay below
    // 6000.
    for (int i = 0; i < 10000; ++i) text += "star " + std::to_string(i % 7);
    for (const Packing packing : {Packing::Gzip, Packing::Zlib}) {
        std::string packed = Pack(text, packing);
        EXPECT_LT(packed.size(), text.size() / 10);
        EXPECT_EQ(Unpack(packed), text);
        // The second argument limits the unpacked size, and 60000 bytes exceed 1000.
        EXPECT_EQ(Unpack(packed, 1000), std::nullopt);
        // Gzip and Zlib data end with a checksum of the contents, so a changed byte is noticed
        // even if the rest can still be decoded.
        packed[packed.size() / 2] ^= 0x55;
        EXPECT_EQ(Unpack(packed), std::nullopt);
        EXPECT_EQ(Unpack(packed.substr(0, 20)), std::nullopt);
    }
    EXPECT_EQ(Unpack(Pack("", Packing::Zlib)), "");
}

TEST_F(FilesTest, PreferencesKeepTheirTypesInTheFile) {
    const std::string path = folder + "/preferences.json";
    {
        Preferences preferences(path);
        preferences.SetInteger("launches", 1ll << 40);
        // The 1 must stay a real number in the file: GetInteger then finds no integer and returns
        // its fallback 5.
        preferences.SetFloat("volume", 1);
        preferences.SetText("name", "Ёлка");
        EXPECT_TRUE(preferences.Save());
        // Set after Save, so it must be gone below: the destructor doesn't save.
        preferences.SetText("lost", "x");
    }
    Preferences preferences(path);
    EXPECT_EQ(preferences.GetInteger("launches"), 1ll << 40);
    EXPECT_EQ(preferences.GetFloat("volume"), 1);
    EXPECT_EQ(preferences.GetInteger("volume", 5), 5);
    EXPECT_EQ(preferences.GetText("name"), "Ёлка");
    EXPECT_FALSE(preferences.Has("lost"));
    const std::string kept[] = {"name"};
    preferences.DeleteAllBut(kept);
    EXPECT_FALSE(Preferences(path).Has("volume"));
    EXPECT_TRUE(Preferences(path).Has("name"));
    preferences.SetInteger("coins", 3);
    // Even deleting an unknown name saves, and so brings the pending "coins" into the file without
    // a call of Save.
    preferences.Delete("nothing");
    EXPECT_TRUE(Preferences(path).Has("coins"));

    Files::Write(path, "{\"name\": ");
    EXPECT_EQ(Preferences(path).GetText("name", "none"), "none");
}

TEST_F(FilesTest, ProgramsSaveOnlyThePreferencesThatTheyHaveChanged) {
    const std::string path = folder + "/preferences.json";
    Preferences game(path);
    game.SetText("language", "English");
    game.SetInteger("ads", 1);
    game.Save();
    Preferences editor(path);
    // The editor still remembers "English" and "ads" from its start. If it saved all it knows,
    // both would come back; if the game did so later, it would drop the editor's "folder".
    game.SetText("language", "Hindi");
    game.Delete("ads");
    editor.SetText("folder", "levels");
    editor.Save();
    game.SetInteger("launches", 2);
    game.Save();

    Preferences result(path);
    EXPECT_EQ(result.GetText("language"), "Hindi");
    EXPECT_FALSE(result.Has("ads"));
    EXPECT_EQ(result.GetText("folder"), "levels");
    Files::Delete(path);
    game.SetInteger("launches", 3);
    game.Save();
    EXPECT_EQ(Preferences(path).GetText("language"), "Hindi") << "without the file, all values have to be saved again";
}

TEST_F(FilesTest, QuittingPausesTheGameFirst) {
    TestApplication app{"content"};
    std::string steps;
    // Both handlers append to one string, so the check covers the order as well as the number of
    // calls.
    const auto pausing = app.Paused.Subscribe([&] { steps += "pause "; });
    const auto quitting = app.Quitting.Subscribe([&] { steps += "quit "; });
    app.Quit();
    EXPECT_EQ(steps, "pause quit ");
}
