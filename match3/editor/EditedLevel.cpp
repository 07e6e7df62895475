/*
 * Keeps one level open as a standing game and records its states as serialized bytes. Opening,
 * undo, redo and replacing go through Start(), which builds or resets the game; PrepareGame() then
 * collects the tools again and raises Reloaded. A command runs in the game first, and
 * UpdateHistory() then compares the result of SaveLevel() with the last stored state. What the
 * editor can't run, and the meta data, are kept beside the game and merged back by SaveLevel(), so
 * these must be set before the first state is stored.
 */
#include "match3/editor/EditedLevel.h"

#include "match3/editor/EditorRules.h"
#include "match3/editor/ShapeTools.h"
#include "match3/rules/elements/EditorCommands.h"
#include "match3/rules/guide/Guide.h"
#include "match3/rules/guide/GuideCheck.h"
#include "match3/rules/kinds/ShootingRange.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/objectives/Objective.h"
#include "match3/rules/objectives/Tokens.h"
#include "match3/rules/spawning/GlobalEmitConfigure.h"
#include "match3/rules/spawning/Spawner.h"
#include "puzzle/data/LevelData.h"
#include "puzzle/diagnostics/Debug.h"
#include "puzzle/editor/EditorValues.h"

#include <algorithm>
#include <optional>
#include <stdexcept>
#include <unordered_set>

namespace Puzzle::Match3 {

namespace {

constexpr std::string_view FeaturesList = "FeaturesList";

/// Returns the content version for which the level was saved. None: no editor has ever saved it.
std::optional<std::string> VersionIn(const LevelData& level) {
    for (auto& record : level.GameData->BoardData->BoardComponents)
        if (const auto* saved = dynamic_cast<const LevelEditorBoardComponentData*>(record.get()))
            return saved->EditorVersion;
    return std::nullopt;
}

// Lists the type name of the objects on the board, without duplicates, in the order in which they
// are first met: column by column, and within a column by rising y.
std::vector<std::string> ListFeatures(const BoardData& board) {
    std::vector<std::string> names;
    for (int x = 0; x < board.Width(); ++x)
        for (int y = 0; y < board.Height(); ++y)
            for (auto& object : board.GetCellDataAt(x, y).Objects)
                if (const auto name = object->EntityTypeId().ToString(); std::ranges::find(names, name) == names.end())
                    names.push_back(name);
    return names;
}

// Runs while `level` is still being constructed, so the command handlers may store the reference
// here but must not use it yet. They keep it, so the level has to stay at its address.
std::shared_ptr<const EditorRules> MakeRules(std::shared_ptr<const GameRules> gameRules, EditedLevel& level) {
    auto rules = ConstructEditorRules(std::move(gameRules));
    AddLevelEditorCommands(*rules, level);
    return rules;
}

} // namespace

// `rules` is declared before `gameRules` and so is initialized first. It gets a copy of the
// pointer, and the parameter is moved from only afterwards; swapping the two members would pass a
// null pointer to MakeRules().
EditedLevel::EditedLevel(std::shared_ptr<const GameRules> gameRules, DataSerializer serializer, std::string version)
    : rules(MakeRules(gameRules, *this)), gameRules(std::move(gameRules)), serializer(serializer),
      version(std::move(version)) {}

// --- loading and history

void EditedLevel::Begin(std::shared_ptr<const LevelData> level, bool isNewLevel) {
    // Set before Start(), because PrepareGame() reads it to decide whether to add generators.
    const bool wasNew = std::exchange(isNew, isNewLevel);
    try {
        Start(level);
    } catch (...) { // the level has no board: the current one stays open
        isNew = wasNew;
        throw;
    }
    meta = level->MetaData;
    const BoardData& board = *level->GameData->BoardData;
    // Records without a feature in the editor's rules would be lost when the running game is
    // saved, so they are set aside here. The editor's own record is left out because SaveLevel()
    // writes a new one.
    gameOnlyData.clear();
    for (auto& record : board.BoardComponents)
        if (record && record->TypeId() != LevelEditorBoardComponentData::Name &&
            !rules->BoardComponentFeatures.Find(record->TypeId()))
            gameOnlyData.push_back(record);
    // With an empty history, UpdateHistory() stores the state in any case, so Current() is not
    // null below. The copy in `saved` makes IsSaved() true right after opening.
    history.Clear();
    UpdateHistory();
    saved = *history.Current();
}

void EditedLevel::Start(std::shared_ptr<const LevelData> level) {
    if (game) {
        const int width = Board().Width(), height = Board().Height();
        game->ResetGame(std::move(level));
        if (Board().Width() != width) LinesMoved.Raise(CoordGridDirection::Horizontal, 0);
        if (Board().Height() != height) LinesMoved.Raise(CoordGridDirection::Vertical, 0);
        return;
    }
    game = std::make_unique<EditorGame>(rules, std::move(level));
    reloadConnection = game->NeedReloadView.Subscribe([this] { PrepareGame(); });
    // The game was constructed before the subscription existed, so the first preparation is called
    // directly. Later ones come through the signal.
    PrepareGame();
}

/// Prepares a new game for editing. No tool is selected at first.
void EditedLevel::PrepareGame() {
    Game().Start();
    // A level without a version record counts as made for the current version, so the version
    // check doesn't block it.
    originalVersion = VersionIn(*Game().OriginData()).value_or(version);
    isLocked = true;
    activeControl = FeatureControlId::Empty();
    Mode = ChangeEditorMode::None;
    controls = MakeShapeTools();
    samples.clear();
    for (const Feature* feature : rules->AllFeatures())
        if (const auto* controller = feature->QueryEditorController<IFeatureEditorController>())
            std::ranges::move(controller->GetEditorControls(Game()), std::back_inserter(controls));
    std::ranges::move(MakeEditorModes(), std::back_inserter(controls));
    std::ranges::move(MakeWindowControls(), std::back_inserter(controls));
    // Tools are looked up by id and samples are stored by id, so a second tool with the same id
    // could never be reached.
    std::unordered_set<FeatureControlId> ids;
    for (const FeatureControl& control : controls)
        if (!ids.insert(control.Id).second) throw std::logic_error("Two tools have the id " + control.Id.ToString());
    if (isNew) AddSpawners();
    Reloaded.Raise();
}

// Does nothing if there is a generator anywhere on the board. Otherwise it looks at the highest
// row alone: with a height of 9 that is y = 8, and a column whose cell there is inactive gets
// none. The commands go straight to the game, so they make no steps of their own in the history.
void EditedLevel::AddSpawners() {
    const auto isSpawner = [](const Cell& cell) { return cell.GetFirstObject<SpawnerCellObject>(); };
    if (std::ranges::any_of(Board().AllCells(), isSpawner)) return;
    const FeatureControlId tool{{FeatureType::CellObject, std::string(SpawnerCellObjectData::Name)}, 0};
    for (int x = 0; x < Board().Width(); ++x)
        if (const CellPosition top(x, Board().Height() - 1); Board().GetCell(top)->IsActive())
            game->Action(std::make_shared<UseCellFeatureControlCommand>(
                tool, CellFeatureControlCommandType::IncrementCell, top));
}

bool EditedLevel::Load(const Bytes* step) {
    if (!step) return false;
    isNew = false; // no generators are added to a stored state
    // The state is not pushed to the history again, as that would add a step to the very history
    // being walked through.
    Start(serializer.Deserialize<LevelData>(*step));
    Changed.Raise();
    return true;
}

// The meta data and the records set aside when the level was opened stay in use; those of `level`
// are not taken over.
void EditedLevel::ReplaceWith(std::shared_ptr<const LevelData> level) {
    isNew = false;
    Start(std::move(level));
    UpdateHistory();
}

bool EditedLevel::UpdateHistory(bool isStep) {
    Game().Tick(DeltaTime(1)); // some elements react to changes in the next tick
    Bytes current = DataSerializer::Serialize(SaveLevel().get());
    // States are compared as bytes. For a command that is a step but changes nothing, an equal
    // state is pushed, Changed is raised, and the result is still false.
    const bool isChanged = !history.Current() || *history.Current() != current;
    if (!isChanged && !isStep) return false;
    history.Push(std::move(current));
    Changed.Raise();
    return isChanged;
}

std::shared_ptr<LevelData> EditedLevel::SaveLevel() const {
    auto level = Game().SaveData(true, true);
    BoardData& board = *level->GameData->BoardData;
    board.BoardComponents.insert(board.BoardComponents.end(), gameOnlyData.begin(), gameOnlyData.end());
    board.BoardComponents.push_back(std::make_shared<LevelEditorBoardComponentData>(version));
    // The meta data is copied because the next line writes into it, while `meta` stays as it was
    // opened. A level without meta data gets an empty one.
    level->MetaData = meta ? OrderedSerializer::CopyClass(*meta) : std::make_shared<MetaData>();
    level->MetaData->Data[FeaturesList] = std::make_shared<MetaDataStringListItem>(ListFeatures(board));
    return level;
}

ProblemList EditedLevel::Validate() {
    ProblemList problems;
    Game().Validate(problems);
    // Validation may have removed elements, so the new state is stored. If the bytes are the same,
    // no step is added.
    if (problems.HasProblems()) UpdateHistory();
    if (!CheckVersionCompatibility())
        problems.Error("Current editor version not compatible with oridinal level editor verion");
    return problems;
}

ProblemList EditedLevel::ValidateWithGuide() {
    ProblemList problems = Validate();
    try {
        CheckGuide(gameRules, SaveLevel(), problems);
    } catch (const std::exception&) {
        // If there are no problems that explain the failure, the exception is passed on.
        if (!problems.HasProblems()) throw; // the problems found may keep the level from running
    }
    return problems;
}

// --- tools

const FeatureControl* EditedLevel::TryGetFeatureControl(const FeatureControlId& id) const {
    const auto found = std::ranges::find(controls, id, &FeatureControl::Id);
    return found == controls.end() ? nullptr : &*found;
}

void EditedLevel::SetActiveFeatureControl(const FeatureControlId& id) {
    activeControl = id;
    ActiveFeatureControlChanged.Raise(activeControl);
}

bool EditedLevel::IsOn(const FeatureControlId& id) const {
    const FeatureControl* control = TryGetFeatureControl(id);
    return control && control->GlobalActions && control->GlobalActions->IsActive(Game());
}

bool EditedLevel::HasButton(const FeatureControl& control) const {
    // Otherwise a tool has a button if it is the only one of its feature, or if each tool of the
    // feature acts on cells or borders. With two cell tools and one that is purely global, none of
    // the three gets a button by this rule.
    if (control.RequiresEditorToolButton) return true;
    const auto hasSameFeature = [&](const FeatureControl& other) { return other.Id.FeatureId == control.Id.FeatureId; };
    return std::ranges::count_if(controls, hasSameFeature) == 1 || std::ranges::all_of(controls, [&](auto& other) {
               return !hasSameFeature(other) || other.CellActions || other.BorderActions;
           });
}

const ICellObject* EditedLevel::GetSample(const FeatureControl& control) {
    // A new entry starts as null, and a null result is stored too, so a tool without a sample is
    // asked only once per game. PrepareGame() clears the entries because samples are built by the
    // factory of the current game.
    const auto [entry, isNew] = samples.try_emplace(control.Id);
    if (!isNew) return entry->second;
    const auto* actions = dynamic_cast<const ICellObjectActions*>(control.CellActions.get());
    const auto data = actions ? actions->GetDefaultCellObjectData() : nullptr;
    return entry->second = data ? Game().Factory().Build(*data) : nullptr;
}

} // namespace Puzzle::Match3
