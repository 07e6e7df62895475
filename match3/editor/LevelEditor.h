#pragma once

#include "engine/time/OwnRoutine.h"
#include "match3/editor/EditedLevel.h"
#include "puzzle/levels/LevelRepository.h"

namespace Puzzle::Match3 {

/// Null when its file is damaged, or has gone meanwhile.
std::shared_ptr<const LevelData> TryRead(const Level& level);

/// The level in work, and the folder of levels in which it is kept. It outlives the screen of the editor: a level can
/// be tried, and work goes on from where it was.
class LevelEditor final {
public:
    static constexpr std::string_view CurrentLevelKey = "currentEditorLevel", TrashChain = "trash",
                                      NewLevelName = "new level";

    /// Begins with the level and the folder of the last time. As long as none is chosen, that is a folder with all
    /// levels of the game; those that the designer has not touched stay as the game has them.
    explicit LevelEditor(std::shared_ptr<const GameRules> rules);

    EditedLevel Edited;
    /// The designer has gone from the editor to play it, and wants to come back.
    bool IsTried = false;
    LevelRepository& Repository() { return repository; }
    const std::string& Folder() const { return folder; }
    /// There are other levels now.
    Base::Signal<> LevelRepositoryChanged;
    /// Another level is in work, and not the same one anew.
    Base::Signal<> OtherLevelBegun;
    /// Goes on with the levels of another folder, now and next time; the game plays them as well. Answers whether there
    /// is such a folder.
    bool SetFolder(const std::string& newFolder);
    /// The next time begins with the levels of the game.
    void ForgetFolder();

    /// Empty for a level that has never been stored.
    const std::string& LevelUid() const { return uid; }
    /// Answers whether there is such a level, and it can be read.
    bool Open(const std::string& levelUid);
    void OpenNew(const std::shared_ptr<const LevelData>& level) {
        Edited.OpenNew(level);
        SetUid("");
    }
    /// A level that comes from elsewhere.
    void Take(const std::string& levelUid, const std::shared_ptr<const LevelData>& level) { Begin(levelUid, level); }
    /// The neighbour in the chain: 1 the next one, -1 the one before. Beyond the ends the board stays, as a new level;
    /// from a new level it goes to the first one of the chain. Answers whether a level was opened.
    bool Move(int step);

    /// Somebody else has written the file since it was read.
    bool IsStoredAnew() const { return ReadStored() != stored; }
    /// In place. What was stored is opened, so that the steps to it are forgotten. Answers whether it was stored.
    bool Save();
    /// The same under a name of its own. Answers what is wrong with the names, or nothing.
    std::string SaveAs(const std::string& chain, const std::string& name);
    /// Into the chain for what is not needed. Its neighbour is opened.
    void MoveToTrash();
    /// What was not saved is not wanted. Otherwise it is there the next time, however the program ends.
    void DropWork();

private:
    using Bytes = EditedLevel::Bytes;

    void Begin(const std::string& levelUid, const std::shared_ptr<const LevelData>& level);
    void DefaultNewLevel();
    // What was not saved lies in the folder when the program has ended.
    std::string WorkFile() const;
    void KeepWork() const;
    Engine::Routine KeepWorkSoon();
    void GoOnWithWork();
    void ForgetWork() const;
    /// The level as its file has it now. Empty without one that can be read.
    Bytes ReadStored() const;
    void SetUid(const std::string& levelUid);
    LevelChain& GetOrAddChain(std::string_view name);

    std::string folder;
    LevelRepository repository;
    std::string uid, chainName; // the chain stays that of the last stored level
    Bytes stored;               // as its file was when it was read or written here
    Base::Connection quitting, changing;
    Engine::OwnRoutine keeping;
};

} // namespace Puzzle::Match3
