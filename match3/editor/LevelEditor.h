#pragma once

#include "engine/files/FolderLock.h"
#include "engine/time/OwnRoutine.h"
#include "match3/editor/EditedLevel.h"
#include "puzzle/levels/LevelRepository.h"

#include <optional>

namespace Puzzle::Match3 {

/// Returns null if the file is missing or damaged, or has parts that only another version of the game can read. Writing
/// such a level would remove them.
std::shared_ptr<const LevelData> TryRead(const Level& level);

/// The level that is being edited, and the folder of levels to which it belongs. Outlives the screen of the editor, so
/// that designers can try a level and then continue.
class LevelEditor final {
public:
    static constexpr std::string_view CurrentLevelKey = "currentEditorLevel", TrashChain = "trash";

    /// Opens the level and the folder of the last time. By default, that is a folder with all levels of the game, which
    /// stores only what the designer has changed.
    explicit LevelEditor(std::shared_ptr<const GameRules> rules);

    EditedLevel Edited;
    /// The level is about to be saved, checked, tried or left. Open windows must save what was entered in them.
    Base::Signal<> SaveInput;
    /// True while the designer tries out a level and wants to come back.
    bool IsTried = false;
    LevelRepository& Repository() { return repository; }
    const std::string& Folder() const { return folder; }
    /// Reads the list of levels anew, because another program may have added or deleted some. The game does the same.
    void Refresh();
    /// Refreshes, and returns this level. Null if the folder does not have it.
    const Level* RefreshAndFind(const std::string& levelUid);
    /// A level may have been added or deleted, or the levels are now those of another folder. Raised before the editor
    /// opens a level again, because the host of the game is asked for its background.
    Base::Signal<> LevelRepositoryChanged;
    /// Another level has been opened. Not raised if the same level was opened again.
    Base::Signal<> OtherLevelOpened;
    /// Switches to the levels of another folder and remembers it, for the game as well. Unsaved changes are restored
    /// when their folder is opened again. Returns false if there is no such folder.
    bool SetFolder(const std::string& newFolder);
    /// The default folder is used from the next start on.
    void ForgetFolder();

    /// Empty for a level that has never been stored.
    const std::string& LevelUid() const { return uid; }
    /// Returns the name that designers see, without chain and extension.
    std::string LevelName() const { return uid.empty() ? "new level" : NameOfLevel(uid); }
    /// Returns false if there is no such level, or if it can't be read.
    bool Open(const std::string& levelUid);
    void OpenNew(const std::shared_ptr<const LevelData>& level) {
        Edited.OpenNew(level);
        SetUid("", {});
    }
    /// Opens a level that does not come from the folder.
    void OpenExternal(const std::string& levelUid, const std::shared_ptr<const LevelData>& level) {
        Begin(levelUid, level);
    }
    /// Opens a neighbour in the chain: 1 = next level, -1 = previous one. From a new level, opens the first level of
    /// the chain. At the ends of the chain, the board stays and becomes a new level. Returns whether a level was
    /// opened.
    bool Move(int step);

    /// Whether the file of the level has changed since it was read.
    bool HasFileChanged() const { return ReadStored() != stored; }
    /// Writes the level to its file, and opens it again: earlier steps can't be undone any more. Returns whether it was
    /// written.
    bool Save();
    /// Writes the level to another file. Returns an error message, or an empty text.
    std::string SaveAs(const std::string& chain, const std::string& name);
    /// Moves the level to the chain of deleted levels, and opens its neighbour. Returns an error message, or an empty
    /// text.
    std::string MoveToTrash();
    /// Discards unsaved changes. Without this call they are restored at the next start, however the program ends.
    void DiscardChanges();
    /// False while unsaved changes would be lost if the program ended, since they can't be written or another editor
    /// has opened the folder before.
    bool KeepsChanges() const { return keepsChanges; }

private:
    using Bytes = EditedLevel::Bytes;

    void Begin(const std::string& levelUid, const std::shared_ptr<const LevelData>& level);
    void DefaultNewLevel();
    // File with unsaved changes, in the folder of the levels. Only the editor that has locked the folder uses it.
    std::string DraftFile() const;
    /// Returns the first line of the draft: it names the level, and the content of its file that was changed.
    std::string DraftHeader() const;
    void StoreDraft();
    Engine::Routine StoreDraftSoon();
    void RestoreDraft();
    void DeleteDraft() const;
    /// Returns the level as its file has it now. Empty if there is none that can be read.
    Bytes ReadStored() const;
    void SetUid(const std::string& levelUid, Bytes newStored);
    LevelChain& GetOrAddChain(std::string_view name);

    std::string folder;
    std::optional<Engine::FolderLock> lock; // of `folder`
    LevelRepository repository;
    std::string uid, chainName; // chainName: of the last stored level
    Bytes stored;               // content of the file when it was last read or written here
    bool keepsChanges = true;
    Base::Connections events;
    Engine::OwnRoutine draftRoutine;
};

} // namespace Puzzle::Match3
