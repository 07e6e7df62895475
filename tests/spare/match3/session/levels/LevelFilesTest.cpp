/*
 * Tests level storage that starts from shipped resources, and a replay store whose backend keeps
 * nothing. Three backends read the same small set of levels: directly, through a copy in a cache
 * folder, and through a package folder that falls back to the resources. They differ in the order
 * of chains, in the form of item names and in what happens to written data.
 */
#include "engine/files/Files.h"
#include "match3/session/levels/FileBasedRepositoryBackend.h"
#include "match3/tools/ReplayRepository.h"
#include "puzzle/data/LevelData.h"
#include "puzzle/game/GameRules.h"
#include "serializer/DataClasses.h"
#include "spare/match3/session/levels/ResourceBackends.h"
#include "tests/OwnFolder.h"
#include "tests/TestApplication.h"

#include <gtest/gtest.h>

namespace Puzzle::Match3 {
namespace {

namespace Files = Engine::Files;

class LevelFilesTest : public testing::Test {
protected:
    // Cleans up beforehand as well, because a run that was interrupted does not reach the
    // destructor.
    LevelFilesTest() { Files::Delete(root); }
    ~LevelFilesTest() override { Files::Delete(root); }

    const std::string root = OwnFolder("level-files-test");
};

/// Two level chains are shipped, and a designer has changed a level in the copied folder.
TEST_F(LevelFilesTest, LevelsCanStartAsResources) {
    using Names = std::vector<std::string>;
    TestApplication app{root + "/content"};
    const auto text = [](const std::optional<IRepositoryBackend::Bytes>& data) {
        return data ? std::string(data->begin(), data->end()) : "none";
    };
    const IRepositoryBackend::Bytes newData{'o', 'w', 'n'};
    // Without chains.txt there is no way to know the chains, so this is an error rather than an
    // empty list.
    EXPECT_THROW(ResourceBasedRepositoryBackend("levels").GetChainsList(), std::runtime_error);
    // The file ends with a line break, so splitting it gives a third, empty name, which the lists
    // below include.
    Files::Write(root + "/content/levels/chains.txt", "b\na\n");
    Files::Write(root + "/content/levels/a/1.bytes", "a1");
    Files::Write(root + "/content/levels/a/2.bytes", "a2");
    Files::Write(root + "/content/levels/b/1.bytes", "b1");

    ResourceBasedRepositoryBackend resources("levels");
    EXPECT_EQ(resources.GetChainsList(), (Names{"b", "a", ""}));
    EXPECT_EQ(text(resources.ReadData("a", "1")), "none") << "a chain must be listed before its items can be read";
    EXPECT_EQ(resources.GetItemNamesList("a"), (Names{"1", "2"}));
    // A name that points to the parent folder is treated as a chain without items.
    EXPECT_EQ(resources.GetItemNamesList(".."), Names());
    EXPECT_EQ(text(resources.ReadData("a", "1")), "a1");
    // Shipped resources are read-only, and a write is reported as an error in the program.
    EXPECT_THROW(resources.WriteData("a", "1", newData), std::logic_error);

    for (const bool overrides : {false, true}) {
        // Written anew in each pass, so both begin with a changed level in the cache.
        Files::Write(root + "/cache/M3Levels/a/1.bytes", "changed");
        ResourceCacheBasedRepositoryBackend copied("levels", root + "/cache", true, overrides);
        // Here the chains are in alphabetical order and without the empty name, and items are read
        // by their file names with the extension.
        EXPECT_EQ(copied.GetChainsList(), (Names{"a", "b"}));
        // The last argument decides who wins if both places have the level: with true the shipped
        // "a1" replaces "changed", with false the change is kept.
        EXPECT_EQ(text(copied.ReadData("a", "1.bytes")), overrides ? "a1" : "changed");
        // The test did not put this level into the cache, so it has to come from the resources in
        // both passes.
        EXPECT_EQ(text(copied.ReadData("a", "2.bytes")), "a2");
    }

    for (const bool isEditable : {false, true}) {
        PackageBasedLevelRepository package(root + "/package", "levels", isEditable);
        EXPECT_EQ(package.GetChainsList(), (Names{"b", "a", ""}));
        EXPECT_EQ(package.GetItemNamesList(""), Names()) << "the last line of the chain list is empty";
        EXPECT_EQ(package.GetItemNamesList("b"), Names{"1"});
        // The write returns true in both passes, but only an editable package gives the new data
        // back afterwards.
        EXPECT_TRUE(package.WriteData("b", "1", newData));
        EXPECT_EQ(text(package.ReadData("b", "1")), isEditable ? "own" : "b1");
    }
    Files::Write(root + "/package/c/7.bytes", "c7");
    // As soon as the package folder has a chain of its own, its list replaces the one from the
    // resources, so b and a are gone.
    EXPECT_EQ(PackageBasedLevelRepository(root + "/package", "levels", false).GetChainsList(), Names{"c"});
}

/// The storage keeps nothing, but replays of this run can still be watched.
TEST(StubRepositoryBackend, KeepsReplaysWhileTheGameRuns) {
    TestApplication app;
    OrderedSerializer::DataClasses classes;
    // The classes have to be known before the serializer is made from them.
    classes.Add<LevelData, GameRules>();
    Replays::AddReplayClasses(classes);
    Replays::ReplayRepository replays(std::make_shared<StubRepositoryBackend>(), DataSerializer(classes), "local");
    for (const char* level : {"1", "2", "3", "4"}) {
        Replays::ReplayData replay;
        replay.ReplayMeta = std::make_shared<Replays::ReplayMeta>();
        replay.ReplayMeta->OriginalLevelId = level;
        EXPECT_TRUE(replays.CommitLastReplay(replay));
        // Moves the clock on by a day, so that no two replays are committed at the same time.
        app.clock.SetUtcTicks((app.clock.UtcNow() + Base::TimeSpan::FromDays(1)).Ticks());
    }
    std::string kept;
    for (auto& item : replays.AllChains().front()->Items()) kept += item.Read()->ReplayMeta->OriginalLevelId;
    // The oldest of the four replays has been dropped, and the others are listed from old to new.
    EXPECT_EQ(kept, "234");
}

} // namespace
} // namespace Puzzle::Match3
