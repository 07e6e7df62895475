/*
 * Checks that saved models and texts survive failures: damaged files, blocked writes, models that
 * refuse to be saved, and a process killed in the middle of a save. Most tests save through one
 * data source and read through a new one, so that what they see comes from the storage and not
 * from memory. For the killed process, the writing happens in a forked child that is stopped one
 * system call later in each round, until it gets through. The rest covers the hub of several
 * sources, the host that saves on pause, and the Base64 streams.
 */
#include "engine/files/Files.h"
#include "engine/files/Preferences.h"
#include "engine/scene/Scenes.h"
#include "sdk/storage/Base64Stream.h"
#include "sdk/storage/KeyValueStorage.h"
#include "sdk/storage/StorageService.h"
#include "tests/sdk/TestApplication.h"

#include <gtest/gtest.h>

#include <csignal>
#include <sstream>
#include <sys/ptrace.h>
#include <sys/wait.h>

using namespace Modules::Vorrel;
using enum DataSourceFileKind;
namespace Files = Engine::Files;

namespace {

// The initial values are what a source hands out when nothing readable is stored, so level 1 means
// "new" in the tests.
struct Progress : DataModel {
    int level = 1;
    std::string name = "new";
    std::vector<int> stars{7};
    std::map<std::string, double> prices;
    bool wasLoaded = false;

    // What isn't named here isn't stored, as with `wasLoaded`.
    void Describe(Base::Fields& f) override { f("level", level)("name", name)("stars", stars)("prices", prices); }
    void OnAfterLoad() override { wasLoaded = true; }
    void OnBeforeSave() override {
        // Gives the hub test a model whose save fails, without any damage to the storage.
        if (level < 0) throw std::runtime_error("a level below the first");
    }
};

struct Settings : DataModelSingleton<Settings> {
    int volume = 5;
    void Describe(Base::Fields& f) override { f("volume", volume); }
};

struct StorageTest : testing::Test {
    TestApplication application;
    // Kept as text from before any fork: `Folder()` contains the process number, so a child that
    // asked for it again would get another folder.
    const std::string path = TestApplication::Folder() + "/saves/Progress.dat";

    /// The level that somebody who starts the game now finds.
    int StoredLevel() const {
        FileSystemDataSource source(DataModelClass::Of<Progress>(), "", path);
        source.Load();
        return source.Model<Progress>()->level;
    }
    bool SaveLevel(int level) const {
        FileSystemDataSource source(DataModelClass::Of<Progress>(), "", path);
        // A source saves nothing until it has loaded, so this comes first even for a new file.
        source.Load();
        source.Model<Progress>()->level = level;
        return source.Save();
    }
    void Damage(const std::string& file) const {
        // The file must exist, as the result of the read is used unchecked. Ten bytes are too few
        // for a whole model.
        ASSERT_EQ(Files::Write(file, Files::Read(file)->substr(0, 10)), Engine::FileResult::Done);
    }
};

/// Runs `act` in a process that is killed when it is about to enter its system call number `last`. Answers whether it
/// came to its end before that.
template <class Act>
bool RunUntilSystemCall(int last, Act act) {
    const pid_t child = fork();
    if (child == 0) {
        // Asks to be watched by the parent; exit code 2 reports a refusal and is caught by the
        // check at the end.
        if (ptrace(PTRACE_TRACEME, 0, nullptr, nullptr) != 0) _exit(2);
        // Waits here until the parent is ready to count, so that no call of `act` is missed.
        raise(SIGSTOP);
        act();
        // Leaves without destructors, which would remove the folder that the parent is about to
        // read.
        _exit(0);
    }
    int status = 0;
    waitpid(child, &status, 0);
    // Ends at the entry of call `last`, before it has any effect. For `last` = 3 that takes five
    // stops: in, out, in, out, in.
    for (int stops = 0; WIFSTOPPED(status) && stops < 2 * last - 1; ++stops) { // each call stops at both its ends
        ptrace(PTRACE_SYSCALL, child, nullptr, nullptr);
        waitpid(child, &status, 0);
    }
    if (WIFSTOPPED(status)) {
        kill(child, SIGKILL);
        // Collects the killed child, so that it is surely gone before its files are read.
        waitpid(child, &status, 0);
        return false;
    }
    EXPECT_TRUE(WIFEXITED(status) && WEXITSTATUS(status) == 0) << "the writing process could not be watched";
    return true;
}

} // namespace

TEST_F(StorageTest, AProcessKilledAtAnyMomentLeavesTheOldOrTheNewState) {
    const std::filesystem::path folder = TestApplication::Folder() + "/saves", before = folder.string() + "_before";
    enum State { WithoutBackup, WithBackup, WithDamagedFile };
    for (const State state : {WithoutBackup, WithBackup, WithDamagedFile}) {
        std::filesystem::remove_all(folder);
        ASSERT_TRUE(SaveLevel(4));
        // The second save turns the first file into the backup. Both hold level 4, so the old
        // state is the same wherever it is read from.
        if (state != WithoutBackup) ASSERT_TRUE(SaveLevel(4));
        // Now level 4 can come from the backup alone, which the save must not give up too early.
        if (state == WithDamagedFile) Damage(path);
        std::filesystem::remove_all(before);
        std::filesystem::rename(folder, before);

        int killed = 0, oldOnes = 0;
        for (bool ended = false; !ended; ++killed) {
            std::filesystem::remove_all(folder);
            // Each round starts from the same files, whatever the killed child has left.
            std::filesystem::copy(before, folder);
            ended = RunUntilSystemCall(killed + 1, [&] { SaveLevel(5); });
            const int level = StoredLevel();
            // Level 4 is allowed only if the child was killed; a save that came to its end must
            // have stored 5. Level 1 would mean that both states are lost.
            ASSERT_TRUE(level == 5 || (level == 4 && !ended)) << level << " after " << killed << " system calls";
            oldOnes += level == 4;
        }
        // Guards against a loop that ends at once and so proves nothing.
        EXPECT_GT(killed, 20);
        EXPECT_GT(oldOnes, 0);
    }
}

TEST_F(StorageTest, AFileSourceFallsBackToItsBackupAndThenToANewModel) {
    EXPECT_TRUE(SaveLevel(2));
    FileSystemDataSource source(DataModelClass::Of<Progress>(), "", path);
    EXPECT_EQ(source.identifier, "Progress");
    EXPECT_FALSE(source.Exists(Backup)) << "there was nothing before the first save";
    EXPECT_FALSE(source.Save()) << "nothing is loaded";
    EXPECT_TRUE(SaveLevel(3));
    // The second save has moved level 2 to the backup.
    EXPECT_EQ(static_cast<Progress&>(*source.Peek(Backup)).level, 2);
    EXPECT_FALSE(source.Peek(Actual)->Save()) << "a model without a source";
    EXPECT_EQ(StoredLevel(), 3);
    EXPECT_FALSE(source.Exists(Temp));

    Damage(path);
    EXPECT_EQ(StoredLevel(), 2);
    // With both files unreadable, the source starts a new model, and `OnAfterLoad` is called for
    // that one too.
    Damage(source.GetAbsolutePath(Backup));
    source.Load();
    Progress& model = *source.Model<Progress>();
    EXPECT_EQ(model.level, 1);
    EXPECT_TRUE(model.wasLoaded);
    EXPECT_THROW((void)source.Model<Settings>(), std::logic_error);

    model.level = 8;
    // Removes the stored files but not the loaded model, which can be saved again.
    source.Delete();
    EXPECT_FALSE(source.IsExists());
    EXPECT_TRUE(model.Save());
    EXPECT_TRUE(source.IsExists());
    model.level = 9;
    // Closes without saving, so 9 is lost and 8 stays.
    source.Close(false);
    EXPECT_EQ(StoredLevel(), 8);
}

TEST_F(StorageTest, ASaveThatFailsSaysSoAndKeepsTheOldState) {
    EXPECT_TRUE(SaveLevel(2));
    // The save goes through a temporary file of this name. As that can't be written, the real file
    // isn't touched.
    Files::MakeFolder(TestApplication::Folder() + "/saves/Progress_tmp.dat"); // stands in the way
    EXPECT_FALSE(SaveLevel(3));
    EXPECT_EQ(StoredLevel(), 2);
}

TEST_F(StorageTest, BothFormatsKeepEverythingInBothPlaces) {
    const auto preferences = std::make_shared<PrefsStorage>();
    const auto check = [](DataSource& source) {
        EXPECT_FALSE(source.IsExists());
        source.Load();
        Progress& model = *source.Model<Progress>();
        // A letter of two bytes and quotes that JSON has to escape.
        model.name = "Anna \xC3\xA9 \"x\"";
        model.stars = {1, 2, 3};
        // 0.1 has no exact binary form and 1e300 is very large; both must come back as exactly the
        // same numbers.
        model.prices = {{"one", 0.1}, {"two", 1e300}, {"three", 3}};
        EXPECT_TRUE(source.Save());
        // A copy, since the model is closed before the comparison.
        const auto written = model.prices;
        source.Close(false);
        source.Load();
        const Progress& read = *source.Model<Progress>();
        EXPECT_EQ(read.name, "Anna \xC3\xA9 \"x\"");
        EXPECT_EQ(read.stars, (std::vector{1, 2, 3}));
        EXPECT_EQ(read.prices, written);
        source.Delete();
        EXPECT_FALSE(source.IsExists());
    };
    for (const auto format : {DataFormat::Json, DataFormat::Bson}) {
        FileSystemDataSource file(DataModelClass::Of<Progress>(), "", path, format, DataSourceBackupMode::Disabled);
        check(file);
        KeyValueDataSource entry(DataModelClass::Of<Progress>(), "", "progress", preferences, format);
        check(entry);
        // An entry that can't be read leads to a new model on loading, while a peek says that
        // there is nothing.
        application.preferences.SetInteger("progress", 5); // of the wrong type
        entry.Close(false);
        entry.Load();
        EXPECT_EQ(entry.Model<Progress>()->level, 1);
        EXPECT_EQ(entry.Peek(), nullptr);
        entry.Delete();
    }
}

TEST_F(StorageTest, TheHubGoesOnWhenOneSourceFails) {
    DataSourceHub hub;
    const auto memory = std::make_shared<InMemoryKeyValueStorage>();
    for (const char* name : {"a", "b", "c"}) {
        hub.Add(std::make_unique<KeyValueDataSource>(DataModelClass::Of<Progress>(), name, name, memory)).Load();
    }
    // The name must be unique in the hub, even if the key is new.
    EXPECT_THROW(hub.Add(std::make_unique<KeyValueDataSource>(DataModelClass::Of<Progress>(), "a", "x", memory)),
                 std::invalid_argument);
    // Asking by type alone may find nothing; asking by name for the wrong type is an error.
    EXPECT_EQ(hub.GetDataSource<Settings>(), nullptr);
    EXPECT_THROW((void)hub.GetDataSource<Settings>("a"), std::logic_error);

    hub.GetDataSource("b")->Model<Progress>()->level = -1;
    // "c" comes after the failing "b" and is stored all the same; the answer still tells of the
    // failure.
    EXPECT_FALSE(hub.SaveAll());
    EXPECT_TRUE(memory->ContainsKey("a"));
    EXPECT_FALSE(memory->ContainsKey("b"));
    EXPECT_TRUE(memory->ContainsKey("c"));
    EXPECT_TRUE(hub.DeleteAll());
    EXPECT_FALSE(memory->ContainsKey("a"));
    EXPECT_TRUE(hub.CloseAll(false));
    EXPECT_FALSE(hub.GetDataSource("a")->IsLoaded());
}

TEST_F(StorageTest, AHostSavesItsModelsWhenTheApplicationIsPaused) {
    const std::string file = TestApplication::Folder() + "/Roaming/Settings.dat";
    EXPECT_THROW(Settings::Instance(), std::logic_error) << "no host runs";
    {
        AppHost host;
        host.AddPlugin(std::make_unique<StorageServicePlugin>()).RunAsync();
        Settings::Instance().volume = 8;
        EXPECT_FALSE(Files::Exists(file));
        application.Pause();
        EXPECT_TRUE(Files::Exists(file));

        Settings::Instance().volume = 9;
        // Takes the model out of the host's sources. The next access still finds 9.
        Settings::Instance().Close();
        EXPECT_EQ(host.StorageService().dataSources.Count(), 0u);
        EXPECT_EQ(Settings::Instance().volume, 9);

        const auto& storage = host.StorageService();
        EXPECT_EQ(storage.GetScopeLocation(StorageScope::Cache), TestApplication::Folder() + "/Cache");
        EXPECT_THROW((void)storage.GetScopeLocation(StorageScope::Undefined), std::invalid_argument);
        // A path that starts at the root is used as it is, whatever the scope.
        const auto placed = storage.CreateDefaultFileSystemDataSource<Progress>("/x/y.dat", StorageScope::Local);
        EXPECT_EQ(static_cast<FileSystemDataSource&>(*placed).path, "/x/y.dat");
        application.Resume();
        // Saved by no call here: the end of the host has to do it, and the next host must find the
        // 10.
        Settings::Instance().volume = 10;
    }
    AppHost host;
    host.AddPlugin(std::make_unique<StorageServicePlugin>()).RunAsync();
    EXPECT_EQ(Settings::Instance().volume, 10);
}

TEST_F(StorageTest, AProcessKilledWhileItSavesPreferencesLosesNone) {
    int killed = 0, oldOnes = 0;
    for (bool ended = false; !ended; ++killed) {
        // Written in each round, as the child of the round before may already have stored the new
        // text.
        ASSERT_TRUE(PersistentStorage::Set("id", "old"));
        ended = RunUntilSystemCall(killed + 1, [] { PersistentStorage::Set("id", "new"); });
        // The child has its own memory, so only what it brought to the disk can be seen here.
        const std::string id = PersistentStorage::Get("id");
        ASSERT_TRUE(id == "new" || (id == "old" && !ended)) << id << " after " << killed << " system calls";
        oldOnes += id == "old";
    }
    EXPECT_GT(oldOnes, 5);
}

TEST_F(StorageTest, PersistentTextsAreOnTheDiskAtOnce) {
    EXPECT_EQ(PersistentStorage::Get("id"), "");
    EXPECT_TRUE(PersistentStorage::Set("id", "4711"));
    // A second reader opens the file itself, so the text can't come from the memory of the first.
    EXPECT_EQ(Engine::Preferences(TestApplication::Folder() + "/persistent_storage.json").GetText("id"), "4711");
    EXPECT_TRUE(PersistentStorage::Remove("id"));
    EXPECT_EQ(PersistentStorage::Get("id"), "");
}

TEST(Base64Stream, AFlushedTextIsWholeAndCanGoOn) {
    std::stringstream text;
    {
        Base64Writer writer(text);
        writer.Write("a");
        writer.Flush();
        // The flush fills up the unfinished group. The next write replaces that group, so the
        // result is the same as for "abcd" in one piece.
        EXPECT_EQ(text.str(), "YQ==");
        writer.Write("bcd");
    }
    EXPECT_EQ(text.str(), "YWJjZA==");
    Base64Reader reader(text);
    // The first group holds "abc", so the reader has to keep the "c" for the next call. Asking for
    // more than is left gives what there is, and at the end an empty text.
    EXPECT_EQ(*reader.Read(2), "ab");
    EXPECT_EQ(*reader.Read(9), "cd");
    EXPECT_EQ(*reader.Read(1), "");

    // The first text ends within a group of four; the second goes on after its padding.
    std::stringstream cut("QQ"), broken("QUI=\nQUI=");
    EXPECT_EQ(Base64Reader(cut).Read(1).GetError().text, "Unexpected end of stream.");
    EXPECT_EQ(Base64Reader(broken).Read(9).GetError().text, "Non-valid character in base64");
}
