#include "match3/editor/LevelEditor.h"

#include "engine/files/Files.h"
#include "match3/editor/EditorRules.h"
#include "match3/screen/host/LevelPlayer.h"
#include "match3/session/levels/FileBasedRepositoryBackend.h"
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
    EXPECT_THAT(listed("test"), ElementsAre("fifteen_letters", "first"));
    editor.MoveToTrash();
    EXPECT_EQ(editor.LevelUid(), "test/first.bytes") << "the neighbour comes next";
    EXPECT_THAT(listed("test"), ElementsAre("first"));
    EXPECT_THAT(listed("trash"), ElementsAre("fifteen_letters"));

    EXPECT_FALSE(editor.Move(1));
    EXPECT_EQ(LevelEditor(GameLevelRules()).LevelUid(), "test/first.bytes") << "as it was left";
    EXPECT_FALSE(editor.SetFolder("/nowhere"));

    Engine::Files::Write(editor.Folder() + "/test/first.bytes", "no level");
    EXPECT_EQ(LevelEditor(GameLevelRules()).LevelUid(), "") << "a damaged level keeps nobody out";
}
