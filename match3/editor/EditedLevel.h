#pragma once

#include "match3/editor/EditorCommands.h"
#include "match3/editor/HistoryStorage.h"
#include "puzzle/diagnostics/ProblemList.h"
#include "puzzle/levels/DataSerializer.h"
#include "puzzle/tools/EditorGame.h"

#include <concepts>
#include <memory>
#include <unordered_map>
#include <utility>

namespace Puzzle {
class MetaData;
}

namespace Puzzle::Match3 {

/// Level that is open in the editor. It runs as a game that stands still, so that each element decides what may be done
/// to it. All changes are commands, and can be undone.
class EditedLevel {
public:
    using Bytes = std::vector<std::uint8_t>;

    /// `Game()` is a new game. The old one is destroyed after this signal.
    mutable Base::Signal<> Reloaded;
    mutable Base::Signal<> Changed;
    /// Rows or columns have been added or removed. The elements of this line and of those after it have moved or are
    /// gone.
    mutable Base::Signal<CoordGridDirection, int> LinesMoved;
    mutable Base::Signal<const FeatureControlId&> ActiveFeatureControlChanged;
    /// The editor must show the config of this tool.
    mutable Base::Signal<const FeatureControlId&> EditFeatureControlConfig;
    mutable Base::Signal<CellPosition> CellSelected; // for the tutorial

    /// `serializer` must know all classes of levels. `version` is that of the content for which levels are made.
    EditedLevel(std::shared_ptr<const GameRules> gameRules, DataSerializer serializer, std::string version);

    /// Opens a level. Earlier steps can't be undone any more.
    void Open(std::shared_ptr<const LevelData> level) { Begin(std::move(level), false); }
    /// Opens a level that has never been stored. If it has no generators, its top row is filled with them. Until the
    /// first undo, this is repeated after each change of its size.
    void OpenNew(std::shared_ptr<const LevelData> level) { Begin(std::move(level), true); }
    Puzzle::Game& Game() const { return game->Game(); }
    Puzzle::Board& Board() const { return Game().Board(); }

    /// Executes a command. Returns whether it has changed the level.
    template <std::derived_from<ILevelEditorCommand> Command>
    bool Action(Command command) {
        game->Action(std::make_shared<Command>(std::move(command)));
        return UpdateHistory(Command::IsStep);
    }
    /// Replaces the level by a version with further changes, as one step that can be undone.
    void ReplaceWith(std::shared_ptr<const LevelData> level);
    /// Return whether there was a step to undo or redo.
    bool TryUndo() { return Load(history.TryBack()); }
    bool TryRedo() { return Load(history.TryForward()); }

    /// Returns the level as it is written to its file.
    std::shared_ptr<LevelData> SaveLevel() const;
    bool IsSaved() const { return saved == *history.Current(); }
    /// Whether there were any steps since the level was opened, even steps that changed nothing.
    bool HasSteps() const { return history.Count() > 1; }

    /// Returns the problems that keep the level from being saved. Some wrong elements are removed by this call, which
    /// can be undone.
    ProblemList Validate();
    /// Like Validate(), but also checks that players can make the moves of the tutorial.
    ProblemList ValidateWithGuide();

    /// All tools: those that shape the board, those of the elements in the order of the rules, then the modes and
    /// windows of the editor.
    const std::vector<FeatureControl>& Controls() const { return controls; }
    const FeatureControl* TryGetFeatureControl(const FeatureControlId& id) const;
    /// The selected tool, which clicks use; Empty() if there is none.
    const FeatureControlId& ActiveFeatureControl() const { return activeControl; }
    void SetActiveFeatureControl(const FeatureControlId& id);
    /// Whether a tool that is a switch is on, such as the mode in which clicks remove elements.
    bool IsOn(const FeatureControlId& id) const;
    /// Whether the tool has a button of its own. If a feature has several tools, some may have none.
    bool HasButton(const FeatureControl& control) const;
    /// Returns an object like those that the tool places, to test where it fits. Null if the tool places none.
    const ICellObject* GetSample(const FeatureControl& control);

    /// While the tutorial is edited, clicks on cells belong to it.
    ChangeEditorMode Mode = ChangeEditorMode::None;

    // Version of the content for which the level was saved. If that is not the current one, the level can't be saved
    // until LockEditWithDifferentVersion(false) is called.

    const std::string& OriginalEditorVersion() const { return originalVersion; }
    bool CheckVersionCompatibility() const { return !isLocked || originalVersion == version; }
    bool IsLocked() const { return isLocked; }
    void LockEditWithDifferentVersion(bool isLocked) {
        this->isLocked = isLocked;
        Changed.Raise();
    }

private:
    void Begin(std::shared_ptr<const LevelData> level, bool isNewLevel);
    bool Load(const Bytes* step);
    void Start(std::shared_ptr<const LevelData> level);
    void PrepareGame();
    void AddSpawners();
    /// Adds the current state to the history if it differs from the last one, or if `isStep` is true. Returns whether
    /// it differs.
    bool UpdateHistory(bool isStep = false);

    const std::shared_ptr<const EditorRules> rules;
    const std::shared_ptr<const GameRules> gameRules;
    const DataSerializer serializer;
    const std::string version;
    std::unique_ptr<EditorGame> game;
    std::vector<FeatureControl> controls;
    FeatureControlId activeControl = FeatureControlId::Empty();
    std::unordered_map<FeatureControlId, const ICellObject*> samples;
    /// Data of rules that the editor does not run; kept for saving.
    std::vector<std::shared_ptr<IBoardComponentData>> gameOnlyData;
    std::shared_ptr<const MetaData> meta;
    HistoryStorage<Bytes> history{50};
    Bytes saved;
    std::string originalVersion;
    bool isLocked = true, isNew = false;
    Base::Connection reloadConnection;
};

} // namespace Puzzle::Match3
