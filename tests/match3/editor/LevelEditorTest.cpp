#include "match3/editor/LevelEditor.h"

#include "engine/files/Files.h"
#include "match3/editor/EditorRules.h"
#include "match3/screen/host/LevelPlayer.h"
#include "match3/session/levels/FileBasedRepositoryBackend.h"
#include "match3/session/levels/LevelsFolder.h"
#include "puzzle/data/LevelData.h"
#include "tests/match3/rules/composition/SeededPlayer.h"
#include "tests/sdk/TestApplication.h"

#include <gmock/gmock.h>

using namespace Puzzle;
using namespace Puzzle::Match3;
using testing::ElementsAre;

TEST(LevelEditor, KeepsLevelsInAFolder) {
    TestApplication app{"build/content"};
    LevelEditor editor(GameLevelRules());
    EXPECT_TRUE(editor.LevelUid().empty());
    EXPECT_FALSE(editor.Save()) << "it has no name yet";

    constexpr std::pair<const char*, bool> names[] = {{"first", true},
                                                      {"", false},
                                                      {"a.b", false},
                                                      {"a:b", false},
                                                      {"../x", false},
                                                      {"садовая дорожка", true},
                                                      {"fifteen_letters", true},
                                                      {"sixteen__letters", false}};
    for (auto& [name, isGood] : names) EXPECT_EQ(editor.SaveAs("test", name).empty(), isGood) << name;
    EXPECT_EQ(editor.LevelUid(), "test/fifteen_letters.bytes");

    const auto listed = [&](const char* chain) {
        std::vector<std::string> found;
        LevelRepository anew(std::make_shared<FileBasedRepositoryBackend>(editor.Folder(), false), LevelReader());
        for (const Level& level : anew.TryGetChain(chain)->Levels()) found.push_back(NameOfLevel(level.Uid()));
        return found;
    };
    EXPECT_THAT(listed("test"), ElementsAre("fifteen_letters", "first", "садовая дорожка"));
    editor.Open("test/садовая дорожка.bytes");
    editor.MoveToTrash();
    EXPECT_EQ(editor.LevelUid(), "test/first.bytes");
    editor.Open("test/fifteen_letters.bytes");
    editor.MoveToTrash();
    EXPECT_EQ(editor.LevelUid(), "test/first.bytes") << "the neighbour comes next";
    EXPECT_THAT(listed("test"), ElementsAre("first"));
    EXPECT_THAT(listed("trash"), ElementsAre("fifteen_letters", "садовая дорожка"));

    EXPECT_FALSE(editor.Move(1)) << "beyond the end";
    EXPECT_EQ(editor.LevelUid(), "");
    EXPECT_TRUE(editor.Move(1)) << "and back to the first one";
    EXPECT_EQ(editor.LevelUid(), "test/first.bytes");
    EXPECT_EQ(LevelEditor(GameLevelRules()).LevelUid(), "test/first.bytes") << "as it was left";
    EXPECT_FALSE(editor.SetFolder("/nowhere"));

    Engine::Files::Write(editor.Folder() + "/test/first.bytes", "no level");
    EXPECT_EQ(LevelEditor(GameLevelRules()).LevelUid(), "") << "a damaged level keeps nobody out";
}

TEST(LevelEditor, LevelsThatTheDesignerHasNotTouchedFollowTheGame) {
    using namespace Engine::Files;
    TestApplication app{"build/content"};
    LevelEditor editor(GameLevelRules());
    const auto fileOf = [&](const char* folder, const char* level) {
        return app.settings.dataFolder + "/" + folder + "/main/" + level + ".bytes";
    };
    const std::string present = Read(fileOf("levels", "0001")).value();
    // As if an update of the game had brought new levels.
    for (const char* level : {"0001", "0002", "0003"})
        for (const char* folder : {"levels", "levels of the game"}) Write(fileOf(folder, level), "of before");
    Write(fileOf("levels", "0002"), "of the designer");
    Delete(fileOf("levels", "0003"));

    LevelEditor again(GameLevelRules());
    EXPECT_EQ(Read(fileOf("levels", "0001")), present);
    EXPECT_EQ(Read(fileOf("levels", "0002")), "of the designer");
    EXPECT_FALSE(Exists(fileOf("levels", "0003"))) << "thrown away";
}

TEST(LevelEditor, AChosenFolderLastsAsLongAsItIsThere) {
    TestApplication app{"build/content"};
    const std::string own = app.settings.dataFolder + "/own";
    Engine::Files::MakeFolder(own + "/mine");
    LevelEditor editor(GameLevelRules());
    const std::string first = editor.Folder();
    EXPECT_TRUE(editor.SetFolder(own));
    EXPECT_EQ(FindLevelRepositoryFolder(), own) << "the game plays these levels, too";
    EXPECT_EQ(LevelEditor(GameLevelRules()).Folder(), own);
    Engine::Files::Delete(own);
    EXPECT_EQ(LevelEditor(GameLevelRules()).Folder(), first);
    EXPECT_FALSE(FindLevelRepositoryFolder());
}
