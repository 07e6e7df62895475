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

/// A level in work. It runs as a game in which time stands still, so that every element can say what may be done to it.
/// All changes are commands, and each can be taken back.
class EditedLevel {
public:
    using Bytes = std::vector<std::uint8_t>;

    /// There is another game. `Game()` is the new one, and the old one goes after this.
    mutable Base::Signal<> Reloaded;
    mutable Base::Signal<> Changed;
    mutable Base::Signal<const FeatureControlId&> ActiveFeatureControlChanged;
    mutable Base::Signal<const FeatureControlId&> EditFeatureControlConfig; // the screen is to ask for it
    mutable Base::Signal<CellPosition> CellSelected;                        // for the guide

    /// The classes of the serializer are those of levels. The version is that of the content, which levels are made
    /// for.
    EditedLevel(std::shared_ptr<const GameRules> gameRules, DataSerializer serializer, std::string version);

    /// Forgets all steps.
    void Open(std::shared_ptr<const LevelData> level) { Begin(std::move(level), false); }
    /// One that has never been stored. As long as it has no spawner, its top row is full of them, whatever the size.
    void OpenNew(std::shared_ptr<const LevelData> level) { Begin(std::move(level), true); }
    Puzzle::Game& Game() const { return game->Game(); }
    Puzzle::Board& Board() const { return Game().Board(); }

    /// Answers whether the level is another one now.
    template <std::derived_from<ILevelEditorCommand> Command>
    bool Action(Command command) {
        game->Action(std::make_shared<Command>(std::move(command)));
        return Remember(Command::IsStep);
    }
    /// As if all that it differs in had been done just now.
    void GoOnWith(const Bytes& level);
    /// They answer whether there was a step.
    bool TryUndo() { return Load(history.TryBack()); }
    bool TryRedo() { return Load(history.TryForward()); }

    /// As it is to be stored.
    std::shared_ptr<LevelData> SaveLevel() const;
    bool IsSaved() const { return saved == *history.Current(); }
    /// Since it was opened, whether or not they have changed anything.
    bool HasSteps() const { return history.Count() > 1; }

    /// What keeps the level from being saved. Some elements that are wrong go at once, which is a step like any other.
    ProblemList Validate();
    /// Also the moves of its guide that nobody can make.
    ProblemList ValidateWithGuide();

    /// Those that shape the board, then those of all elements in the order of the rules.
    const std::vector<FeatureControl>& Controls() const { return controls; }
    const FeatureControl* TryGetFeatureControl(const FeatureControlId& id) const;
    /// The one that clicks use, or none.
    const FeatureControlId& ActiveFeatureControl() const { return activeControl; }
    void SetActiveFeatureControl(const FeatureControlId& id);
    /// Whether a tool that changes how the others work is on.
    bool IsOn(const FeatureControlId& id) const;
    /// One of several tools of a feature may do without. The only one always has it.
    bool HasButton(const FeatureControl& control) const;
    /// An object that the tool would place, for trying out where it fits; or null.
    const ICellObject* GetSample(const FeatureControl& control);

    /// As long as the guide is edited, clicks on cells are its own.
    ChangeEditorMode Mode = ChangeEditorMode::None;

    // A level that was saved for another version of the content is not to be saved again by chance.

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
    void TakeOver();
    void AddSpawners();
    /// Answers whether the level is another one now. If not, only a step is remembered.
    bool Remember(bool isStep = false);

    const std::shared_ptr<const EditorRules> rules;
    const std::shared_ptr<const GameRules> gameRules;
    const DataSerializer serializer;
    const std::string version;
    std::unique_ptr<EditorGame> game;
    std::vector<FeatureControl> controls;
    FeatureControlId activeControl = FeatureControlId::Empty();
    std::unordered_map<FeatureControlId, const ICellObject*> samples;
    std::vector<std::shared_ptr<IBoardComponentData>> playedOnly; // records of rules that the editor does without
    std::shared_ptr<const MetaData> meta;
    HistoryStorage<Bytes> history{50};
    Bytes saved;
    std::string originalVersion;
    bool isLocked = true, isNew = false;
    Base::Connection reloading;
};

} // namespace Puzzle::Match3
