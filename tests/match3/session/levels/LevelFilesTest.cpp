/*
 * Exercises the storage of levels and named data in a folder on disk. What one repository writes
 * has to be found by a second one opened on the same folder, names that lead out of the folder are
 * refused, and changes made in a layer leave the store below it alone. The fixture deletes the
 * folder before and after each test, so each test builds its own content.
 */
#include "engine/files/Files.h"
#include "match3/session/levels/FileBasedRepositoryBackend.h"
#include "match3/session/levels/FileSystemDB.h"
#include "puzzle/data/LevelData.h"
#include "puzzle/data/LevelDataClasses.h"
#include "serializer/DataClasses.h"
#include "tests/OwnFolder.h"

#include <gtest/gtest.h>

namespace Puzzle::Match3 {
namespace {

namespace Files = Engine::Files;

class LevelFilesTest : public testing::Test {
protected:
    // `root` is initialised before this body runs, although it is declared further down.
    LevelFilesTest() { Files::Delete(root); }
    ~LevelFilesTest() override { Files::Delete(root); }

    const std::string root = OwnFolder("level-files-test");
};

TEST_F(LevelFilesTest, StoreLevelsInFolders) {
    OrderedSerializer::DataClasses classes;
    AddLevelDataClasses(classes);
    const auto backend = std::make_shared<FileBasedRepositoryBackend>(root, true);
    LevelRepository repository(backend, DataSerializer(classes));
    repository.NewChain("main").AddLast(LevelData(), "0001.bytes");
    // Neither entry may count as a level: the first has another extension, the second has the
    // right one but is a folder.
    Files::Write(root + "/main/notes.txt", "no level");
    Files::MakeFolder(root + "/main/folder.bytes");

    const LevelRepository reopened(std::make_shared<FileBasedRepositoryBackend>(root, false), DataSerializer(classes));
    ASSERT_EQ(reopened.Chains().size(), 1u);
    EXPECT_EQ(reopened.Chains()[0]->Levels().size(), 1u);
    EXPECT_TRUE(reopened.TryFindLevel("main/0001.bytes")->Data());

    repository.TryGetChain("main")->Delete("0001.bytes");
    EXPECT_EQ(backend->GetItemNamesList("main").size(), 0u);
    EXPECT_EQ(backend->ReadData("main", "0001.bytes"), std::nullopt);
    EXPECT_THROW(LevelRepository(std::make_shared<FileBasedRepositoryBackend>(root + "/elsewhere", false),
                                 DataSerializer(classes)),
                 std::runtime_error);
}

TEST_F(LevelFilesTest, RejectNamesOutsideTheFolder) {
    FileBasedRepositoryBackend backend(root + "/levels", true);
    // The file lies directly above the folder of the backend, so ".." as a chain would reach it.
    Files::Write(root + "/secret", "secret");
    for (const char* name : {"..", "../..", "/etc", "a/b", ""}) {
        EXPECT_THROW(backend.ReadData(name, "secret"), std::invalid_argument) << name;
        EXPECT_THROW(backend.RemoveData("chain", name), std::invalid_argument) << name;
        EXPECT_THROW(backend.CreateChain(name), std::invalid_argument) << name;
    }
    EXPECT_TRUE(Files::Exists(root + "/secret"));
}

TEST_F(LevelFilesTest, CanStoreNamedData) {
    using namespace HierarchicalDB;
    Files::MakeFolder(root);
    const auto store = OpenFolder(root);
    const auto a = store->AddDir("a");
    EXPECT_EQ(a->AddData("x", {1, 2})->GetData(), (Bytes{1, 2}));
    // A bad name gives a null pointer here, whereas the backend above throws.
    EXPECT_EQ(store->AddData("../y", {1}), nullptr);
    EXPECT_EQ(store->FindDataNode("y"), nullptr);
    EXPECT_EQ(store->FindDataNode(std::string(999, 'y')), nullptr)
        << "a name that is too long for the disk can't be found";
    EXPECT_EQ(store->FindDirNode(".."), nullptr);
    const std::string rootName = root.substr(root.rfind('/') + 1);
    EXPECT_EQ(Ls(*store, true), rootName + "/\n" + rootName + "/a/\n" + rootName + "/a/x\n");

    // Deleting through the layered store hides the folder there only, so `a` can still be deleted
    // once from the disk.
    const auto changed = OpenLayered(store, OpenMemory());
    changed->FindDirNode("a")->Delete();
    EXPECT_EQ(changed->FindDirNode("a"), nullptr);
    EXPECT_TRUE(a->IsValid());
    EXPECT_TRUE(a->Delete());
    EXPECT_FALSE(a->Delete());
    EXPECT_FALSE(store->Delete());
}

} // namespace
} // namespace Puzzle::Match3
