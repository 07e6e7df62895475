/*
 * Checks how the level editor keeps levels on disk and brings back work that was not saved. A test
 * sets up a TestApplication first and builds its editors inside it; a later editor sees the files
 * and settings that an earlier one left, which is how a restart is imitated. Changes are made by
 * Edited.Action() and reach a level file by Save() or SaveAs(). The signals Quitting and Paused,
 * or passing frames, make the editor write a draft to "level in work".
 */
#include "match3/editor/LevelEditor.h"

#include "engine/files/Files.h"
#include "match3/editor/EditorRules.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/objectives/Objective.h"
#include "match3/screen/host/LevelPlayer.h"
#include "match3/session/levels/FileBasedRepositoryBackend.h"
#include "match3/session/levels/FileSystemDB.h"
#include "match3/session/levels/LevelsFolder.h"
#include "match3/session/levels/UpdatedLevelsBackend.h"
#include "puzzle/data/LevelData.h"
#include "tests/TestApplication.h"
#include "tests/match3/rules/composition/SeededPlayer.h"

#include <gmock/gmock.h>

using namespace Puzzle;
using namespace Puzzle::Match3;
using testing::ElementsAre;

// Takes the starting number of the first lose objective, which ChangeLoseObjectivesCommand sets in
// these tests. The level must have a lose objective, as index 0 is read without a check.
static int MovesIn(const LevelEditor& editor) {
    return editor.Edited.Board().GetComponent<ILevelObjectivesBoardComponent>()->ObjectivesToLose()[0]->InitialValue();
}

/// Replaces a part of a stored level by one of an unknown class. Returns the new content of the file.
static std::string AddUnknownElement(const std::string& path) {
    const std::string guid(LevelObjectivesBoardComponentData().Class().guid);
    std::string level = Engine::Files::Read(path).value();
    // Only the first occurrence is replaced, by as many sevens as the guid has characters, so the
    // length of the file stays the same. The level must contain the class: otherwise find() gives
    // npos and replace() throws.
    level.replace(level.find(guid), guid.size(), std::string(guid.size(), '7'));
    Engine::Files::Write(path, level);
    return level;
}

TEST(LevelEditor, KeepsLevelsInAFolder) {
    TestApplication app{"build/content"};
    LevelEditor editor(GameLevelRules());
    EXPECT_TRUE(editor.LevelUid().empty());
    EXPECT_FALSE(editor.Save()) << "a level without a name can't be saved";

    // Names are limited to 15 characters, not bytes: "садовая дорожка" has 15 characters but 29
    // bytes in UTF-8 and is accepted, while "sixteen__letters" has 16 and is refused.
    constexpr std::pair<const char*, bool> names[] = {{"first", true},
                                                      {"", false},
                                                      {" ", false},
                                                      {"a.b", false},
                                                      {"a:b", false},
                                                      {"../x", false},
                                                      {"садовая дорожка", true},
                                                      {"fifteen_letters", true},
                                                      {"sixteen__letters", false}};
    for (auto& [name, isGood] : names) EXPECT_EQ(editor.SaveAs("mine", name).empty(), isGood) << name;
    EXPECT_EQ(editor.LevelUid(), "mine/fifteen_letters.bytes");
    EXPECT_EQ(editor.SaveAs("season1.2", "first"), "");
    EXPECT_NE(editor.SaveAs("../mine", "first"), "");

    // Reads the folder through a new repository, so that the result shows what is on disk and not
    // what the editor remembers. The chain must exist, since the result of TryGetChain() is used
    // at once.
    const auto listed = [&](const char* chain) {
        std::vector<std::string> found;
        LevelRepository repository(std::make_shared<FileBasedRepositoryBackend>(editor.Folder(), false), LevelReader());
        for (const Level& level : repository.TryGetChain(chain)->Levels()) found.push_back(NameOfLevel(level.Uid()));
        return found;
    };
    EXPECT_THAT(listed("mine"), ElementsAre("fifteen_letters", "first", "садовая дорожка"));
    // This is the last level of its chain, so the one before it opens. The next deletion takes the
    // first level, and the one after it opens.
    editor.Open("mine/садовая дорожка.bytes");
    editor.MoveToTrash();
    EXPECT_EQ(editor.LevelUid(), "mine/first.bytes");
    editor.Open("mine/fifteen_letters.bytes");
    editor.MoveToTrash();
    EXPECT_EQ(editor.LevelUid(), "mine/first.bytes") << "after a deleted level, its neighbour has to open";
    EXPECT_THAT(listed("mine"), ElementsAre("first"));
    EXPECT_THAT(listed("trash"), ElementsAre("fifteen_letters", "садовая дорожка"));

    // The move ends at the chain's last level although season1.2 also has one, and it leaves no
    // level open.
    EXPECT_FALSE(editor.Move(1)) << "after the last level there is no other";
    EXPECT_EQ(editor.LevelUid(), "");
    // The first editor has no level open now, yet the remembered one is still mine/first.bytes:
    // moving past the end doesn't erase it.
    EXPECT_EQ(LevelEditor(GameLevelRules()).LevelUid(), "mine/first.bytes") << "the last open level has to open again";
    EXPECT_TRUE(editor.Move(1)) << "from no level, the editor goes to the first one";
    EXPECT_EQ(editor.LevelUid(), "mine/first.bytes");
    EXPECT_EQ(LevelEditor(GameLevelRules()).LevelUid(), "mine/first.bytes")
        << "the editor has to begin with the level where it ended";
    EXPECT_FALSE(editor.SetFolder("/nowhere"));

    Engine::Files::Write(editor.Folder() + "/mine/first.bytes", "no level");
    EXPECT_EQ(LevelEditor(GameLevelRules()).LevelUid(), "")
        << "the editor has to open although the last level is damaged";
}

TEST(LevelEditor, UntouchedLevelsFollowTheGame) {
    TestApplication app{"build/content"};
    LevelEditor editor(GameLevelRules());
    editor.Open("test/0002.bytes");
    editor.Edited.Action(ChangeLoseObjectivesCommand{77});
    EXPECT_TRUE(editor.Save());
    editor.Open("test/0003.bytes");
    editor.MoveToTrash();

    const std::string designersFolder = editor.Folder() + "/test";
    EXPECT_THAT(Engine::Files::List(designersFolder, ".bytes"), ElementsAre("0002.bytes", "~!0003.bytes"))
        << "only changed levels, and marks of deleted ones (~!), may be in the designer's folder";
    // OpenLevels() lays the designer's folder over the levels of the game: 0001 comes from the
    // game, 0003 is hidden by its mark, and its copy is found in the trash.
    const LevelRepository levels(std::make_shared<FileBasedRepositoryBackend>(OpenLevels(editor.Folder()), false),
                                 LevelReader());
    EXPECT_TRUE(levels.TryFindLevel("test/0001.bytes")->Data());
    EXPECT_FALSE(levels.TryFindLevel("test/0003.bytes")) << "a deleted level must not be played";
    EXPECT_TRUE(levels.TryFindLevel("trash/0003.bytes")->Data());
}

TEST(LevelEditor, LevelStaysIfItCannotBeMovedToTheTrash) {
    TestApplication app{"build/content"};
    LevelEditor editor(GameLevelRules());
    editor.Open("test/0003.bytes");
    // A file with the name of the trash folder makes it impossible to create a level inside.
    Engine::Files::Write(editor.Folder() + "/trash", "a file, not a folder");
    EXPECT_NE(editor.MoveToTrash(), "");
    EXPECT_EQ(editor.LevelUid(), "test/0003.bytes");
    EXPECT_TRUE(editor.Repository().TryFindLevel("test/0003.bytes"));
}

TEST(LevelEditor, RestoresUnsavedChanges) {
    TestApplication app{"build/content"};
    // Plays one whole session of the editor. The signal has to be raised while the local editor
    // still exists, because that is when it writes or drops its draft.
    const auto editAndQuit = [&](const char* uid, int moves, bool isKept) {
        LevelEditor editor(GameLevelRules());
        editor.Open(uid);
        editor.Edited.Action(ChangeLoseObjectivesCommand{moves});
        if (!isKept) editor.DiscardChanges();
        app.Quitting.Raise(); // as when the window is closed
    };
    editAndQuit("test/0002.bytes", 77, true);
    {
        // The block ends this editor before the next one starts, since only the first editor of a
        // folder keeps unsaved changes.
        LevelEditor editor(GameLevelRules());
        EXPECT_EQ(editor.LevelUid(), "test/0002.bytes");
        EXPECT_EQ(MovesIn(editor), 77);
        EXPECT_FALSE(editor.Edited.IsSaved());
        EXPECT_FALSE(editor.HasFileChanged());
        // The restored change is a step that can be undone, and undoing it leads to the saved
        // state. It is redone so that Save() writes 77.
        EXPECT_TRUE(editor.Edited.TryUndo());
        EXPECT_TRUE(editor.Edited.IsSaved());
        editor.Edited.TryRedo();
        EXPECT_TRUE(editor.Save());
    }
    EXPECT_TRUE(LevelEditor(GameLevelRules()).Edited.IsSaved());
    editAndQuit("test/0003.bytes", 78, false);
    EXPECT_NE(MovesIn(LevelEditor(GameLevelRules())), 78) << "discarded work must not come back";

    editAndQuit("test/0002.bytes", 79, true);
    // The draft with 79 moves was begun on the saved file with 77. Without that file the uid leads
    // to the level of the game, which the draft was not based on.
    Engine::Files::Delete(app.settings.dataFolder + "/levels/test/0002.bytes"); // leaves the level of the game
    const LevelEditor editor(GameLevelRules());
    EXPECT_EQ(MovesIn(editor), 79);
    EXPECT_TRUE(editor.HasFileChanged()) << "the editor has to ask before it replaces another level";
}

TEST(LevelEditor, OnlyTheFirstEditorOfAFolderKeepsUnsavedChanges) {
    TestApplication app{"build/content"};
    {
        // Objects of one declaration are constructed from left to right, so "first" is the first
        // editor of the folder.
        LevelEditor first(GameLevelRules()), second(GameLevelRules());
        first.Open("test/0002.bytes");
        first.Edited.Action(ChangeLoseObjectivesCommand{77});
        second.Open("test/0003.bytes");
        second.Edited.Action(ChangeLoseObjectivesCommand{78});
        app.Quitting.Raise();
        EXPECT_TRUE(first.KeepsChanges());
        EXPECT_FALSE(second.KeepsChanges()) << "the second editor has to warn the designer";
    }
    LevelEditor editor(GameLevelRules());
    EXPECT_EQ(MovesIn(editor), 77);

    const std::string obstacle = editor.Folder() + "/level in work.new"; // writing fails, as with a full disk
    // The failing turn comes first, to show that KeepsChanges() becomes true again once a later
    // attempt to write succeeds.
    for (const bool isFull : {true, false}) {
        // The obstacle is a folder with another folder inside: it can't be opened as a file, nor
        // removed like an empty one.
        if (isFull)
            Engine::Files::MakeFolder(obstacle + "/x");
        else
            Engine::Files::Delete(obstacle);
        app.Paused.Raise();
        EXPECT_EQ(editor.KeepsChanges(), !isFull);
    }
}

TEST(LevelEditor, RestoresChangesAfterACrash) {
    TestApplication app{"build/content"};
    std::optional<LevelEditor> editor(std::in_place, GameLevelRules());
    // Guards against board components that are added twice or lost when a draft is read back.
    const auto countComponents = [&] {
        return editor->Edited.SaveLevel()->GameData->BoardData->BoardComponents.size();
    };
    editor->Open("test/0002.bytes");
    editor->Edited.Action(ChangeLoseObjectivesCommand{77});
    // No signal is raised, so the draft must be written while these four frames run.
    for (int second = 0; second < 4; ++second) app.RunFrame(1);
    const auto count = countComponents();
    editor.reset(); // without the signals of a program that ends
    editor.emplace(GameLevelRules());
    EXPECT_EQ(editor->LevelUid(), "test/0002.bytes");
    EXPECT_EQ(countComponents(), count);
    EXPECT_FALSE(editor->Edited.IsSaved());
    EXPECT_TRUE(editor->Save());
    editor.reset();
    EXPECT_TRUE(LevelEditor(GameLevelRules()).Edited.IsSaved());
}

TEST(LevelEditor, RestoresUnsavedChangesOfTheChosenFolder) {
    TestApplication app{"build/content"};
    const std::string otherFolder = app.settings.dataFolder + "/other";
    Engine::Files::MakeFolder(otherFolder);
    LevelEditor editor(GameLevelRules());
    const std::string defaultFolder = editor.Folder();
    editor.Open("test/0002.bytes");
    editor.Edited.Action(ChangeLoseObjectivesCommand{77});
    // The first turn chooses the folder that is already open, which must not lose the change. The
    // second finds a folder without a remembered level, and the third brings the draft of the
    // default folder back.
    for (const std::string& folder : {defaultFolder, otherFolder, defaultFolder}) {
        EXPECT_TRUE(editor.SetFolder(folder));
        EXPECT_EQ(editor.LevelUid(), folder == defaultFolder ? "test/0002.bytes" : "");
        EXPECT_EQ(editor.Edited.IsSaved(), folder == otherFolder);
    }
}

TEST(LevelEditor, NoticesChangesByAnotherEditor) {
    TestApplication app{"build/content"};
    LevelEditor first(GameLevelRules()), second(GameLevelRules());
    for (LevelEditor* editor : {&first, &second}) editor->Open("test/0002.bytes");
    first.Edited.Action(ChangeLoseObjectivesCommand{70});
    EXPECT_TRUE(first.Save());
    EXPECT_FALSE(first.Edited.TryUndo()) << "after saving, the level is read again, without its old steps";
    EXPECT_FALSE(first.HasFileChanged());
    EXPECT_TRUE(second.HasFileChanged());
    EXPECT_TRUE(second.Open("test/0002.bytes"));
    EXPECT_FALSE(second.HasFileChanged());
    EXPECT_EQ(first.SaveAs("test", "new"), "");
    // The second editor listed its levels before this one was saved, so it must read the folder
    // again.
    EXPECT_TRUE(second.RefreshAndFind("test/new.bytes"))
        << "the editor must find the new level, to ask before replacing it";
}

TEST(LevelEditor, LevelsWithUnknownElementsAreLeftAlone) {
    TestApplication app{"build/content"};
    LevelEditor editor(GameLevelRules());
    EXPECT_TRUE(editor.Open("test/0002.bytes"));
    EXPECT_EQ(editor.SaveAs("mine", "newer"), "");
    AddUnknownElement(editor.Folder() + "/mine/newer.bytes");
    EXPECT_FALSE(editor.Open("mine/newer.bytes")) << "saving it would remove what this version can't read";
}

TEST(LevelEditor, UnsavedChangesWithUnknownElementsAreKept) {
    TestApplication app{"build/content"};
    std::optional<LevelEditor> editor(std::in_place, GameLevelRules());
    const std::string path = editor->Folder() + "/level in work";
    std::vector<std::string> drafts;
    // Two rounds are needed to show that a second unreadable draft gets a name of its own instead
    // of replacing the first.
    for (const int moves : {77, 78}) {
        editor->Open("test/0002.bytes");
        editor->Edited.Action(ChangeLoseObjectivesCommand{moves});
        app.Paused.Raise();
        editor.reset();
        drafts.push_back(AddUnknownElement(path)); // as if a later version had written it
        editor.emplace(GameLevelRules());
        EXPECT_TRUE(editor->Edited.IsSaved()) << "changes must be restored as a whole or not at all";
        // The unreadable draft must have been moved aside by now, or this signal would delete it.
        app.Paused.Raise(); // deletes the file of unsaved changes if there are none
    }
    EXPECT_EQ(Engine::Files::Read(path + ".unreadable"), drafts[0]);
    EXPECT_EQ(Engine::Files::Read(path + ".unreadable2"), drafts[1]);
}

TEST(LevelEditor, ChosenFolderIsUsedWhileItExists) {
    TestApplication app{"build/content"};
    const std::string chosenFolder = app.settings.dataFolder + "/own";
    Engine::Files::MakeFolder(chosenFolder + "/mine");
    LevelEditor editor(GameLevelRules());
    const std::string defaultFolder = editor.Folder();
    EXPECT_TRUE(editor.SetFolder(chosenFolder));
    EXPECT_EQ(FindLevelRepositoryFolder(), chosenFolder) << "the game has to play levels of the chosen folder";
    EXPECT_TRUE(editor.SaveAs("mine", "first").empty());
    UpdatedLevelsBackend levels(HierarchicalDB::OpenFolder(app.settings.contentFolder + "/levels"));
    levels.DeveloperFolder = EditorFolder();
    EXPECT_THAT(levels.GetChainsList(), testing::IsSupersetOf({"mine", "test"}));
    EXPECT_THAT(levels.GetItemNamesList("mine"), ElementsAre("first.bytes"));
    EXPECT_TRUE(levels.ReadData("test", "0001.bytes")) << "chains that the folder lacks have to come from the game";
    EXPECT_EQ(LevelEditor(GameLevelRules()).Folder(), chosenFolder);

    std::filesystem::rename(chosenFolder, chosenFolder + " elsewhere");
    // A link to itself makes a lookup end with an error instead of "not found", so a check that
    // handles only missing paths would fail here.
    std::filesystem::create_symlink(chosenFolder, chosenFolder); // can't be followed, like the path of a lost drive
    EXPECT_EQ(LevelEditor(GameLevelRules()).Folder(), defaultFolder);
    EXPECT_FALSE(editor.SetFolder(chosenFolder));
    std::filesystem::remove(chosenFolder);
    std::filesystem::rename(chosenFolder + " elsewhere", chosenFolder);
    EXPECT_EQ(LevelEditor(GameLevelRules()).Folder(), chosenFolder) << "the drive is back";

    Engine::Files::Delete(chosenFolder);
    EXPECT_EQ(LevelEditor(GameLevelRules()).Folder(), defaultFolder);
    EXPECT_FALSE(FindLevelRepositoryFolder());
}
