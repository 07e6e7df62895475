/*
 * Tests two ways of fetching levels, with a local folder acting as the server and real files
 * acting as content and cache. The manager tests follow a set of chains through its stages: an
 * update downloads it, PrepareCache() puts it to use and SerializeCache() keeps it for the next
 * start. The downloader tests install a whole package, and a hash kept in the preferences decides
 * whether it is new. Tests publish files, run application frames until an event reports the end,
 * and then read back which levels win.
 */
#include "engine/app/Application.h"
#include "engine/files/Archive.h"
#include "engine/files/Files.h"
#include "engine/files/Preferences.h"
#include "engine/net/Web.h"
#include "match3/session/levels/FileSystemDB.h"
#include "match3/session/levels/Match3LevelDownloader.h"
#include "match3/session/levels/Match3LevelManager.h"
#include "match3/session/levels/UpdatedLevelsBackend.h"
#include "tests/OwnFolder.h"

#include <gtest/gtest.h>

namespace Puzzle::Match3 {
namespace {

namespace Files = Engine::Files;

/// Temporary folder. Has to outlive the application, which saves its preferences there when it ends.
struct EmptyFolder {
    const std::string path = OwnFolder("level-download-test");
    // Clears what an aborted earlier run may have left behind.
    EmptyFolder() { Files::Delete(path); }
    ~EmptyFolder() { Files::Delete(path); }
};

/// Fixture in which a folder takes the place of the server.
class LevelDownloadTest : public testing::Test {
protected:
    LevelDownloadTest() { app.web.readsFiles = true; }

    // Takes the flag by reference, because callbacks set the caller's variable while frames run.
    // The frame limit turns an event that never comes into a failure instead of a hang.
    // ASSERT_TRUE leaves just this function, so the caller continues after a failure.
    void RunUntil(const bool& isOver) {
        for (int frame = 0; !isOver && frame < 1'000'000; ++frame) app.RunFrame(0.01);
        ASSERT_TRUE(isOver);
    }

    // The order of these members matters. The paths are built from the folder, the application is
    // built from the paths, and being last it is destroyed first, while its data folder still
    // exists.
    const EmptyFolder folder;
    const std::string& root = folder.path;
    const std::string server = root + "/server", serverAddress = "file://" + server;
    Engine::Application app{{.contentFolder = root + "/content", .dataFolder = root + "/data"}};
};

class Match3LevelManagerTest : public LevelDownloadTest {
protected:
    /// Returns a pack with one level.
    static std::string Levels(const std::string& content) { return Engine::Archive::Pack({{"0001.bytes", content}}); }

    /// Puts levels into the content of the game.
    void Ship(int revision, const std::vector<std::string>& chains) {
        for (auto& chain : chains)
            Files::Write(root + "/content/M3Levels/" + chain + "_levels_pack.bundle", Levels("shipped"));
        // The hash follows from the revision, so revision 4 gets "hash4", and a test can tell from
        // the hash which set is in use.
        Files::Write(root + "/content/M3Levels/LEVELS_MANIFEST.manifest",
                     LevelsManifest{revision, chains, "hash" + std::to_string(revision)}.ToJson());
    }

    /// Puts levels on the server, except for the chain `missing`, which only the manifest names.
    void Publish(int revision, const std::vector<std::string>& chains, const std::string& missing = "",
                 const std::string& levels = Levels("published")) {
        // The manifest lies beside the revision folders: revision 4 of "main" goes to
        // 4/Android/main_levels_pack.bundle. Publishing again replaces the manifest but leaves the
        // packs of other revisions in place.
        const std::string folder = server + "/prod/1.2.3/";
        for (auto& chain : chains)
            if (chain != missing)
                Files::Write(folder + std::to_string(revision) + "/Android/" + chain + "_levels_pack.bundle", levels);
        Files::Write(folder + "LEVELS_MANIFEST.manifest",
                     LevelsManifest{revision, chains, "hash" + std::to_string(revision)}.ToJson());
    }

    // Tests set onlyLocal where they look at shipped and stored levels without waiting for an
    // update.
    std::unique_ptr<Match3LevelManager> Start(std::vector<std::string> chains = {}, bool onlyLocal = false) {
        return std::make_unique<Match3LevelManager>(
            app, LevelsSource{.host = serverAddress, .version = "1.2.3", .chains = std::move(chains)}, onlyLocal);
    }

    /// Waits for the end of the update. Returns whether it succeeded.
    bool WaitForUpdate(Match3LevelManager& manager) {
        // Both outcomes end the wait, but just one sets isDone. The manager exists before these
        // subscriptions, so its result has to arrive in a later frame and not from its
        // constructor.
        bool isOver = false, isDone = false;
        const auto finished = manager.DownloadFinished.Subscribe([&] { isOver = isDone = true; });
        const auto failed = manager.DownloadFailed.Subscribe([&] { isOver = true; });
        RunUntil(isOver);
        return isDone;
    }

    // Tells a chain without a bundle ("missing") from a bundle whose first level can't be read
    // ("damaged").
    static std::string Content(const Match3LevelManager& manager, const std::string& chain) {
        const auto bundle = manager.TryGetChain(chain);
        return bundle ? bundle->Read("0001.bytes").value_or("damaged") : "missing";
    }
};

TEST_F(Match3LevelManagerTest, OldDownloadDoesNotHideNewerShippedLevels) {
    Publish(3, {"main"});
    auto manager = Start();
    ASSERT_TRUE(WaitForUpdate(*manager));
    ASSERT_TRUE(manager->PrepareCache());
    manager->SerializeCache();

    // The game ships its levels as single files, which other classes read.
    Files::Write(root + "/content/levels/main/0001.bytes", "shipped");
    const auto ship = [&](int revision) {
        Files::Write(root + "/content/M3Levels/LEVELS_MANIFEST.manifest",
                     LevelsManifest{revision, {"main"}, "hash"}.ToJson());
        return Start({}, true)->GetChainsForCurrentCache();
    };
    // The stored download has revision 3. It stays in use beside shipped revision 3 but gives way
    // to 4, and then the list is empty because no pack was shipped.
    EXPECT_EQ(ship(3), std::vector<std::string>{"main"});
    EXPECT_EQ(ship(4), std::vector<std::string>());
}

TEST_F(Match3LevelManagerTest, OutdatedServerDoesNotRestoreOlderLevels) {
    Publish(10, {"main"});
    Ship(11, {"main"});
    const auto manager = Start();
    // Revision 10 on the server is older than the shipped 11, so the update succeeds with nothing
    // to prepare. Once 9 is shipped, the same server set counts as newer.
    EXPECT_TRUE(WaitForUpdate(*manager));
    EXPECT_FALSE(manager->PrepareCache());
    Ship(9, {"main"});
    const auto restarted = Start();
    EXPECT_TRUE(WaitForUpdate(*restarted));
    EXPECT_TRUE(restarted->PrepareCache());
}

TEST_F(Match3LevelManagerTest, InstallsANewSetOnRequest) {
    Ship(3, {"main", "event"});
    Publish(4, {"main", "new"});
    {
        const auto manager = Start();
        EXPECT_EQ(manager->Version(), "1.2.3.3");
        EXPECT_TRUE(WaitForUpdate(*manager));
        // A finished download changes nothing yet. The switch happens in PrepareCache(), so levels
        // don't change in the middle of a session.
        EXPECT_EQ(Content(*manager, "main"), "shipped");
        manager->PrepareCache();
        EXPECT_EQ(Content(*manager, "main"), "published");
        EXPECT_EQ(manager->Version(), "1.2.3.4");
        // The sets are merged: "event" stays from the shipped set although revision 4 doesn't name
        // it, and "new" is added behind the old chains.
        EXPECT_EQ(manager->GetChainsForCurrentCache(), (std::vector<std::string>{"main", "event", "new"}));
        manager->SerializeCache();
    }
    const auto restarted = Start();
    EXPECT_EQ(restarted->LevelsPackHash(), "hash4");
    EXPECT_EQ(Content(*restarted, "new"), "published");
    // The server still offers revision 4, which is stored by now, so this update succeeds and
    // leaves the version as it is.
    EXPECT_TRUE(WaitForUpdate(*restarted));
    restarted->PrepareCache();
    EXPECT_EQ(restarted->Version(), "1.2.3.4");

    Ship(5, {"main"});
    EXPECT_EQ(Content(*Start({}, true), "main"), "shipped")
        << "newer levels of the shipped game have to replace downloaded ones";
}

TEST_F(Match3LevelManagerTest, KeepsTheOldSetIfTheNewOneIsIncomplete) {
    Ship(3, {"main", "event"});
    const auto offline = Start();
    // Nothing has been published yet, so there is no manifest to fetch and the update fails.
    EXPECT_FALSE(WaitForUpdate(*offline));

    // The manifest names "event", but its pack is absent. The pack of "main" is there, yet it must
    // not be used alone, or levels of two revisions would be mixed.
    Publish(4, {"main", "event"}, "event");
    const auto manager = Start();
    EXPECT_FALSE(WaitForUpdate(*manager));
    manager->PrepareCache();
    manager->SerializeCache();
    EXPECT_EQ(manager->Version(), "1.2.3.3");
    EXPECT_EQ(Content(*manager, "main"), "shipped");
}

TEST_F(Match3LevelManagerTest, KeepsTheOldSetIfTheNewOneIsInvalid) {
    Files::Write(root + "/content/levels/main/0001.bytes", "shipped");
    const auto canRead = [](std::string_view level) { return level != "of another version"; };
    const auto start = [&](bool onlyLocal = false) {
        LevelsSource source{.host = serverAddress, .version = "1.2.3"};
        source.canRead = canRead;
        return std::make_unique<Match3LevelManager>(app, source, onlyLocal);
    };
    // Two ways to be useless: a pack without any .bytes level, and a pack whose level canRead
    // rejects.
    const std::string useless[] = {Engine::Archive::Pack({{"0001.txt", "no level"}}), Levels("of another version")};
    // The increment comes before its use, so the two packs are published as revisions 4 and 5.
    for (int revision = 3; auto& levels : useless) {
        Publish(++revision, {"main"}, "", levels);
        const auto manager = start();
        EXPECT_FALSE(WaitForUpdate(*manager)) << "revision " << revision;
        EXPECT_FALSE(manager->PrepareCache());
        // Revision and hash stay the same while the pack is now good. The update still fails,
        // which shows that the rejection is remembered beyond the manager that made it.
        Publish(revision, {"main"});
        EXPECT_FALSE(WaitForUpdate(*start())) << "a useless set must not be fetched again";
    }
    // A new revision gets a new chance, and a pack is valid even if its first level isn't 0001.
    Publish(9, {"main"}, "", Engine::Archive::Pack({{"0002.bytes", "published"}})); // the first one is withdrawn
    const auto manager = start();
    EXPECT_TRUE(WaitForUpdate(*manager));
    ASSERT_TRUE(manager->PrepareCache());
    manager->SerializeCache();
    EXPECT_EQ(start(true)->GetChainsForCurrentCache(), std::vector<std::string>{"main"});
    // Earlier versions of the game may have stored a set without levels.
    Files::Write(root + "/data/cache/M3Levels/1.2.3/main_levels_pack.bundle", useless[0]);
    EXPECT_TRUE(start(true)->GetChainsForCurrentCache().empty());
}

// The fallback works level by level. The manager gets no canRead here and accepts the pack, while
// the backend has the check and takes just the broken level from the content folder.
TEST_F(Match3LevelManagerTest, ShippedLevelReplacesAnUnreadableOne) {
    for (const char* level : {"0001", "0002"})
        Files::Write(root + "/content/levels/main/" + level + ".bytes", "shipped");
    Publish(1, {"main"}, "", Engine::Archive::Pack({{"0001.bytes", "broken"}, {"0002.bytes", "new"}}));
    UpdatedLevelsBackend levels(HierarchicalDB::OpenFolder(root + "/content/levels"),
                                [](std::string_view level) { return level != "broken"; });
    levels.Updates = Start();
    EXPECT_TRUE(WaitForUpdate(*levels.Updates));
    EXPECT_TRUE(levels.Updates->PrepareCache());
    const auto read = [&](const char* name) {
        const auto bytes = levels.ReadData("main", name);
        return bytes ? std::string(bytes->begin(), bytes->end()) : "missing";
    };
    EXPECT_EQ(read("0001.bytes"), "shipped");
    EXPECT_EQ(read("0002.bytes"), "new");
}

TEST_F(Match3LevelManagerTest, AddsMissingChainsFromTheServer) {
    Ship(3, {"main"});
    Publish(3, {"main", "event"});
    {
        // Both sides have revision 3, so nothing is newer. The update fetches "event" because it
        // is asked for and not shipped, while "unknown", which the server lacks too, doesn't make
        // it fail.
        const auto manager = Start({"main", "event", "unknown"});
        EXPECT_TRUE(WaitForUpdate(*manager));
        manager->PrepareCache();
        EXPECT_EQ(Content(*manager, "event"), "published");
        EXPECT_EQ(Content(*manager, "main"), "shipped");
        EXPECT_EQ(Content(*manager, "unknown"), "missing");
        manager->SerializeCache();
    }
    const auto restarted = Start({"main", "event"}, true);
    EXPECT_EQ(Content(*restarted, "main"), "shipped") << "the stored set has to be complete";
    EXPECT_EQ(Content(*restarted, "event"), "published");
}

TEST_F(Match3LevelManagerTest, DownloadedChainsReplaceShippedOnes) {
    for (const char* chain : {"main", "rounds"}) Files::Write(root + "/content/levels/" + chain + "/0001.bytes", "old");
    Publish(1, {"main", "new"});
    UpdatedLevelsBackend levels(HierarchicalDB::OpenFolder(root + "/content/levels"));
    // Joins all levels of a chain, so a chain mixed from both sources would show up as a longer
    // text than expected.
    const auto read = [&](const std::string& chain) {
        std::string contents;
        for (auto& name : levels.GetItemNamesList(chain))
            if (const auto bytes = levels.ReadData(chain, name)) contents.append(bytes->begin(), bytes->end());
        return contents;
    };
    EXPECT_EQ(read("main"), "old");
    levels.Updates = Start();
    EXPECT_TRUE(WaitForUpdate(*levels.Updates));
    EXPECT_EQ(read("main"), "old") << "downloaded levels must not be used before PrepareCache()";
    EXPECT_TRUE(levels.Updates->PrepareCache());
    // The download has already been taken over, so a second call has nothing left to do.
    EXPECT_FALSE(levels.Updates->PrepareCache());
    EXPECT_EQ(levels.GetChainsList(), (std::vector<std::string>{"main", "new", "rounds"}));
    // "main" is replaced, "rounds" has no download and stays old, and "new" exists just as a
    // download.
    EXPECT_EQ(read("main") + read("rounds") + read("new"), "publishedoldpublished");
    EXPECT_EQ(levels.ReadData("main", "2.bytes"), std::nullopt);
}

TEST(LevelsManifest, RejectsPathsOutsideTheFolder) {
    // Null for the chains or the hash is accepted, unlike a revision of the wrong type below.
    EXPECT_EQ(LevelsManifest::FromJson(R"({"Revision":1,"Chains":null,"Hash":null})")->Revision, 1);
    EXPECT_EQ(LevelsManifest({1, {"a"}, "h"}).ToJson(), R"({"Revision":1,"Chains":["a"],"Hash":"h"})");
    // Chain names become parts of file paths, so a name such as "../a" makes the whole manifest
    // invalid.
    for (const char* text : {"", "[]", "{", R"({"Revision":"x"})", R"({"Chains":["../a"]})"})
        EXPECT_EQ(LevelsManifest::FromJson(text), std::nullopt) << text;
}

class Match3LevelDownloaderTest : public LevelDownloadTest {
protected:
    // The newest package, 12, stands between 3 and 7, so taking the first or the last entry would
    // go wrong. It is also the one package whose pack exists.
    void Publish(const std::string& hash, const std::string& pack) {
        Files::Write(server + "/1.2.3/ApplicationManifest.manifest",
                     R"({"Packages":[{"Revision":3,"RevisionHash":null},{"Revision":12,"RevisionHash":")" + hash +
                         R"("},{"Revision":7}]})");
        Files::Write(server + "/1.2.3/12/levels.pack", pack);
    }

    bool hasFailed = false; // the last InstallLevels()

    /// Downloads the levels if there are new ones. Returns the level that is installed then.
    std::string InstallLevels() {
        // Each call uses a new downloader, so whatever it knows of earlier installs comes from the
        // preferences and the files.
        Match3LevelDownloader downloader(app, serverAddress, "1.2.3");
        bool isOver = false;
        const auto completed = downloader.Completed.Subscribe([&] { isOver = true; });
        downloader.DownloadLevels();
        RunUntil(isOver);
        // Completed is raised after a failure too, and the error text tells the two apart.
        hasFailed = !downloader.Error().empty();
        return Files::Read(app.settings.dataFolder + "/cache/Levels/main/1.bytes").value_or("nothing");
    }
};

TEST_F(Match3LevelDownloaderTest, InstallsTheNewestPackageOnce) {
    // Seen from data/cache/Levels, the second entry leads to data/escaped. It must not be written
    // there, while the proper level beside it is still installed.
    Publish("a", Engine::Archive::Pack({{"main/1.bytes", "first"}, {"../../escaped", "x"}}));
    EXPECT_EQ(InstallLevels(), "first");
    EXPECT_EQ(app.preferences.GetText("LEVELS_MATCH3_VERSION"), "1.2.3.12");
    EXPECT_FALSE(Files::Exists(root + "/data/escaped"));

    // The pack has changed but its hash hasn't, so it isn't installed. With hash "b" it is,
    // although the revision is still 12.
    Publish("a", Engine::Archive::Pack({{"main/1.bytes", "second"}}));
    EXPECT_EQ(InstallLevels(), "first");
    Publish("b", Engine::Archive::Pack({{"main/1.bytes", "second"}}));
    EXPECT_EQ(InstallLevels(), "second");
    // The preferences still name hash "b", but without the files the package has to be fetched
    // again.
    Files::Delete(root + "/data/cache");
    EXPECT_EQ(InstallLevels(), "second");
}

TEST_F(Match3LevelDownloaderTest, LeavesTheCopyOfADesignerUnchanged) {
    Match3LevelDownloader downloader(app, serverAddress, "1.2.3");
    // There is nothing to copy before the first install.
    EXPECT_FALSE(downloader.MakeEditableCopy());
    Publish("a", Engine::Archive::Pack({{"main/1.bytes", "first"}}));
    InstallLevels();
    const auto copy = downloader.MakeEditableCopy();
    ASSERT_TRUE(copy);
    Files::Write(*copy + "/main/1.bytes", "changed");
    EXPECT_EQ(InstallLevels(), "first");
    // As long as the same levels are installed, the existing copy is returned with its changes.
    EXPECT_EQ(downloader.MakeEditableCopy(), copy);
    Publish("b", Engine::Archive::Pack({{"main/1.bytes", "second"}}));
    InstallLevels();
    // New levels get a copy in another folder, so the changed one survives beside it.
    EXPECT_EQ(Files::Read(*downloader.MakeEditableCopy() + "/main/1.bytes"), "second");
    EXPECT_EQ(Files::Read(*copy + "/main/1.bytes"), "changed");
}

TEST_F(Match3LevelDownloaderTest, KeepsItsLevelsWhenADownloadFails) {
    // The server folder is still empty, so there is no manifest to read.
    EXPECT_EQ(InstallLevels(), "nothing");
    EXPECT_TRUE(hasFailed);
    Publish("a", Engine::Archive::Pack({{"main/1.bytes", "first"}}));
    EXPECT_EQ(InstallLevels(), "first");
    EXPECT_FALSE(hasFailed);
    Publish("b", "no archive");
    EXPECT_EQ(InstallLevels(), "first");
    EXPECT_TRUE(hasFailed);
    // The hash is not advanced by the failed install, so "b" still differs from the stored one and
    // can be tried again.
    EXPECT_EQ(app.preferences.GetText("LEVELS_MATCH3_REVISION_HASH"), "a");
}

} // namespace
} // namespace Puzzle::Match3
