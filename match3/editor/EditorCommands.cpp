/*
 * Carries out the editor's commands on the game and the edited level. A handler registered under a
 * command's name passes the command to its own Execute(), which looks up the tool by id and the
 * cell or border by position, then calls the tool's actions. Commands for the whole level change a
 * component of the board, the seeds, the lines of the board or the state of the editor instead.
 * Nothing here writes to the history: EditedLevel::Action() compares the states after Execute()
 * has returned. A target that doesn't exist is ignored, while an unknown or unsuitable tool is
 * logged.
 */
#include "match3/editor/EditorCommands.h"

#include "match3/editor/EditedLevel.h"
#include "match3/rules/elements/EditorCommands.h"
#include "match3/rules/elements/Element.h"
#include "match3/rules/guide/Guide.h"
#include "match3/rules/kinds/ShootingRange.h"
#include "match3/rules/mechanisms/Conveyor.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/objectives/Objective.h"
#include "match3/rules/objectives/Tokens.h"
#include "match3/rules/spawning/GlobalEmitConfigure.h"
#include "match3/rules/spawning/Spawner.h"
#include "puzzle/data/LevelData.h"
#include "puzzle/diagnostics/Debug.h"
#include "puzzle/editor/EditorValues.h"
#include "serializer/DataClasses.h"

#include <algorithm>
#include <stdexcept>
#include <string>

namespace Puzzle::Match3 {

namespace {

/// Handler for the commands of one name: lets them execute themselves.
class LevelEditorCommandFeature final
    : public OrderedSerializer::DataClass<LevelEditorCommandFeature, IEditorCommandFeature> {
public:
    LevelEditorCommandFeature(std::string_view name, EditedLevel& level) : DataClass(name), level(level) {}

    void Process(EditorGame& game, const IEditorCommand& command) const override {
        // The cast is to a reference, so a command that is not an ILevelEditorCommand throws
        // std::bad_cast instead of being skipped.
        dynamic_cast<const ILevelEditorCommand&>(command).Execute(game, level);
    }

protected:
    void CheckGameState(const Game&, ProblemList&) const override {}

private:
    EditedLevel& level;
};

/// Returns what a tool can do to the given kind of target. If it can do nothing, logs an error and returns null.
template <class Actions>
Actions* Find(const EditedLevel& level, const FeatureControlId& id, std::shared_ptr<Actions> FeatureControl::*actions) {
    // `actions` is a pointer to a member of FeatureControl, so this one function serves global,
    // cell and border actions. The returned pointer belongs to the tool and must not outlive the
    // list of controls, which is rebuilt with each new game.
    const FeatureControl* control = level.TryGetFeatureControl(id);
    if (control && control->*actions) return (control->*actions).get();
    Debug::Error([&] { return (control ? "Wrong usage of '" : "Can't find feature control '") + id.ToString() + "'"; });
    return nullptr;
}

/// Returns the tool that places such pieces. Some are not named after the piece but after the component of the board
/// that they configure.
FeatureControlId FindToolOf(const EditedLevel& level, const ICellObject& piece) {
    // The first tool whose default object has the type of the piece wins, so the order of the
    // controls matters. If none matches, the id is made from the feature of the piece with the
    // number 0; Find() reports it if there is no such tool.
    for (const FeatureControl& tool : level.Controls()) {
        const auto* actions = dynamic_cast<const ICellObjectActions*>(tool.CellActions.get());
        const auto sample = actions ? actions->GetDefaultCellObjectData() : nullptr;
        if (sample && sample->EntityTypeId() == piece.TypeId()) return tool.Id;
    }
    return {piece.GetFeature().Id(), 0};
}

} // namespace

// Handlers keep a reference to `level`, so the rules must not be used for commands after the level
// is gone. A command whose name has no handler here can't reach its Execute() through these
// handlers.
void AddLevelEditorCommands(EditorRules& rules, EditedLevel& level) {
    for (const std::string_view name :
         {UseCellFeatureControlCommand::FeatureName, AddBoardLineCommand::FeatureName,
          ChangeLoseObjectivesCommand::FeatureName, ChangeLevelDifficultyCommand::FeatureName,
          ChangeSeedCommand::FeatureName, ChangeEmissionCommand::FeatureName, ChangeGuideCommand::FeatureName,
          SetEditorLockCommand::FeatureName, GuideControlCommand::FeatureName})
        rules.EditorCommandFeatures.Add(std::make_shared<LevelEditorCommandFeature>(name, level));
}

void AddLevelEditorCommands(OrderedSerializer::DataClasses& classes) {
    classes.Add<SetActivateFeatureControlCommand, EditGlobalConfigFeatureControlCommand, UseGlobalFeatureControlCommand,
                UseCellFeatureControlCommand, UseBorderFeatureControlCommand, ConnectCellsFeatureControlCommand,
                ModifyCellFeatureControlCommand, SetEditorLockCommand, AddBoardLineCommand, RemoveBoardLineCommand,
                ChangeLoseObjectivesCommand, ChangeLevelDifficultyCommand, ChangeSeedCommand, ChangeEmissionCommand,
                GuideControlCommand, CellSelectionGuideControlCommand, ChangeGuideCommand>();
}

// --- commands for a tool

void UseGlobalFeatureControlCommand::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    s.AddAny(ControlId, IsActive, Configuration, Type);
}
// The fields are handled in the order given, so changing that order changes the format of stored
// commands. The same holds for the other Serialize() methods.
void UseCellFeatureControlCommand::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    s.AddAny(ControlId, Position, Configuration, Type);
}
void UseBorderFeatureControlCommand::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    s.AddAny(ControlId, Position, Configuration, Type);
}

// The argument starts as a FastConfigurateCellAction, which a caller may replace. If it is null,
// Execute() does nothing.
ModifyCellFeatureControlCommand::ModifyCellFeatureControlCommand(FeatureControlId control, CellPosition position)
    : FeatureControlCommand(std::move(control)), Position(position),
      Argument(std::make_shared<FastConfigurateCellAction>()) {}

void SetActivateFeatureControlCommand::Execute(EditorGame&, EditedLevel& level) const {
    const FeatureControl* control = level.TryGetFeatureControl(ControlId);
    // Empty() clears the selection. A tool can be selected if it acts on cells or borders; an
    // unknown or purely global one leaves the current selection as it is.
    if (ControlId == FeatureControlId::Empty() || (control && (control->CellActions || control->BorderActions)))
        level.SetActiveFeatureControl(ControlId);
}

void EditGlobalConfigFeatureControlCommand::Execute(EditorGame&, EditedLevel& level) const {
    level.EditFeatureControlConfig.Raise(ControlId);
}

void UseGlobalFeatureControlCommand::Execute(EditorGame& game, EditedLevel& level) const {
    using enum GlobalFeatureControlCommandType;
    auto* actions = Find(level, ControlId, &FeatureControl::GlobalActions);
    if (!actions) return;
    // Setting a configuration is not a click, so the command ends here and the tool is not
    // switched on or off.
    if (Type == SetConfiguration) return void(actions->SetConfiguration(game.Game(), Configuration));
    if (Type != SetActive)
        throw std::out_of_range("Unknown type of command for a global tool: " + std::to_string(static_cast<int>(Type)));
    // The click goes to the tool in any case, but the state is set just for tools that can be
    // highlighted, and after the click, so that `IsActive` has the last word.
    actions->OnClick(game.Game());
    if (actions->IsHighlightable()) actions->SetActive(game.Game(), IsActive);
}

void UseCellFeatureControlCommand::Execute(EditorGame& game, EditedLevel& level) const {
    using enum CellFeatureControlCommandType;
    Cell* cell = game.Board().GetCell(Position);
    if (!cell) return;
    FeatureControlId id = ControlId;
    // This type ignores `ControlId` and takes the tool from the piece that is found in the cell,
    // so the caller need not know what lies there. An empty cell is left alone.
    if (Type == DecrementCellForced) {
        const ICellObject* top = WholeObjectIn(*cell);
        if (!top) return;
        id = FindToolOf(level, *top);
        // Example: a large piece whose owner is the cell (3, 4) is clicked at (4, 5). The tool
        // then gets the cell (3, 4), whereas for a conveyor it gets (4, 5).
        if (!dynamic_cast<const IConveyorCellObject*>(top))        // its tool removes the parcel of the chosen cell
            cell = game.Board().GetCell(top->Owner()->Position()); // some tools only remove a large piece from there
    }
    auto* actions = Find(level, id, &FeatureControl::CellActions);
    if (!actions) return;
    switch (Type) {
    case Invalid: break;
    case IncrementCell: actions->Increment(*cell); break;
    case DecrementCell:
    case DecrementCellForced: actions->Decrement(*cell); break;
    case SetConfiguration: actions->SetConfiguration(*cell, Configuration); break;
    // Invalid is a known value that does nothing. A number outside the enumeration, for example
    // from a stored command, ends in this exception.
    default: throw std::logic_error("Unknown type of command for a cell: " + std::to_string(static_cast<int>(Type)));
    }
}

void UseBorderFeatureControlCommand::Execute(EditorGame& game, EditedLevel& level) const {
    using enum BorderFeatureControlCommandType;
    auto* actions = Find(level, ControlId, &FeatureControl::BorderActions);
    if (!level.TryGetFeatureControl(ControlId)) // an unknown tool is reported twice
        Debug::Error([&] { return "Wrong usage of '" + ControlId.ToString() + "'"; });
    Border* border = game.Board().GetBorder(Position);
    // The tool is looked up before the border, so a wrong tool is logged even if there is no
    // border at this position.
    if (!actions || !border) return;
    switch (Type) {
    case Invalid: break;
    case IncrementBorder: actions->Increment(*border); break;
    case DecrementBorder: actions->Decrement(*border); break;
    case SetConfiguration: actions->SetConfiguration(*border, Configuration); break;
    default: throw std::logic_error("Unknown type of command for a border: " + std::to_string(static_cast<int>(Type)));
    }
}

void ConnectCellsFeatureControlCommand::Execute(EditorGame& game, EditedLevel& level) const {
    auto* actions = Find(level, ControlId, &FeatureControl::CellActions);
    Cell *from = game.Board().GetCell(InCellPosition), *to = game.Board().GetCell(OutCellPosition);
    // Both ends must exist, and their order counts: the first cell is the entrance of the
    // connection and the second its exit.
    if (actions && from && to) actions->Connect(*from, *to);
}

void ModifyCellFeatureControlCommand::Execute(EditorGame& game, EditedLevel& level) const {
    auto* actions = Find(level, ControlId, &FeatureControl::CellActions);
    Cell* cell = game.Board().GetCell(Position);
    if (actions && cell && Argument) actions->Modify(*cell, *Argument);
}

// --- commands for the whole level

static int CountLines(const Board& board, CoordGridDirection direction) {
    return direction == CoordGridDirection::Horizontal ? board.Width() : board.Height();
}

/// Steps of the tutorial and groups of targets refer to cells. Returns a function that corrects them when a row or
/// column has been added or removed.
static EditorGame::PositionsUpdater MakePositionsUpdater(CoordGridDirection direction, int line, bool isAdded) {
    const bool isRow = direction == CoordGridDirection::Vertical;
    const int firstMoved = isAdded ? line : line + 1, step = isAdded ? 1 : -1;
    const auto moveGuide = [=](GuideBoardComponentData& guide) {
        const auto coordinate = isRow ? &FixedVector2::Y : &FixedVector2::X;
        const auto move = [&](FixedVector2& point) {
            if (point.*coordinate >= Fixed(firstMoved)) point.*coordinate = point.*coordinate + Fixed(step);
        };
        for (auto& guideStep : guide.StepDatas) {
            for (auto* cells : guideStep->Cells()) {
                if (!isAdded) std::erase_if(*cells, [&](auto& cell) { return cell.*coordinate == Fixed(line); });
                for (FixedVector2& cell : *cells) move(cell);
            }
            move(guideStep->TextPosition);
        }
    };
    const auto moveTarget = [=](CellPosition cell) {
        int& coordinate = isRow ? cell.Y : cell.X;
        if (coordinate >= firstMoved) coordinate += step;
        return cell;
    };
    // Everything is captured by value, so the function remains valid after the command has
    // returned. It changes the data of the board, not running components, and skips records of
    // other types.
    return [=](BoardData& board) {
        for (auto& record : board.BoardComponents) {
            if (auto* guide = dynamic_cast<GuideBoardComponentData*>(record.get())) moveGuide(*guide);
            if (auto* range = dynamic_cast<ShootingRangeBoardComponentData*>(record.get()))
                for (auto& [id, group] : range->Dictionary) group.Move(moveTarget);
        }
    };
}

void AddBoardLineCommand::Execute(EditorGame& game, EditedLevel& level) const {
    const int count = CountLines(game.Board(), Direction), line = LineNumber;
    // A new line may also go behind the last one: with 9 columns, 0 to 9 are allowed. A board that
    // has reached MaxSide stays as it is, and no signal is raised.
    if (line < 0 || line > count || count >= BoardData::MaxSide) return;
    const auto add = Direction == CoordGridDirection::Horizontal ? &EditorGame::AddBoardColl : &EditorGame::AddBoardRow;
    (game.*add)(line, MakePositionsUpdater(Direction, line, true));
    // Raised after the change, so listeners see the board with its new size.
    level.LinesMoved.Raise(Direction, line);
}

void RemoveBoardLineCommand::Execute(EditorGame& game, EditedLevel& level) const {
    const int count = CountLines(game.Board(), Direction), line = LineNumber;
    // Here the line must exist, so with 9 columns 0 to 8 are allowed. The last remaining line
    // can't be removed.
    if (line < 0 || line >= count || count < 2) return;
    const auto remove =
        Direction == CoordGridDirection::Horizontal ? &EditorGame::RemoveBoardColl : &EditorGame::RemoveBoardRow;
    (game.*remove)(line, MakePositionsUpdater(Direction, line, false));
    level.LinesMoved.Raise(Direction, line);
}

void SetEditorLockCommand::Execute(EditorGame&, EditedLevel& level) const { level.LockEditWithDifferentVersion(State); }

void ChangeLoseObjectivesCommand::Execute(EditorGame& game, EditedLevel&) const {
    auto& objectives = *game.Board().GetComponent<ILevelObjectivesBoardComponent>();
    const auto token = std::make_shared<CellObjectGroupData>(
        std::vector<std::shared_ptr<ICellObjectData>>{UserActionTokenCellObjectData::Instance()});
    using Objectives = LevelObjectivesBoardComponentData::Objectives;
    // The goals for winning are taken over unchanged, while the whole list for losing is replaced
    // by a single objective. With `Moves` = 20, the level is lost by collecting 20 user action
    // tokens, and any other losing condition it had is gone.
    objectives.ChangeObjectives(std::make_shared<LevelObjectivesBoardComponentData>(
        objectives.Data().ObjectivesToWin,
        Objectives{std::make_shared<CollectNCellObjectsObjectiveData>(Moves, token)}));
}

void ChangeLevelDifficultyCommand::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    s.AddAny(Settings.Difficulty);
    // Version 1 has two numbers after the difficulty, and version 2 has the type in their place.
    // Fields that the version doesn't have keep the values they had before.
    if (s.Version() == 1) s.AddAny(Settings.NumberLoseForSimplify, Settings.SimplifyFactor);
    if (s.Version() == 2) s.AddAny(Settings.Type);
}

void ChangeLevelDifficultyCommand::Execute(EditorGame& game, EditedLevel&) const {
    game.Board().GetComponent<ILevelSettingsBoardComponent>()->ChangeSettings(Settings);
}

void ChangeSeedCommand::Execute(EditorGame& game, EditedLevel&) const {
    game.Game().IsSeedRandom = IsRandom;
    // Without seeds, the command just switches between random and fixed, and the list and the
    // position in it stay. New seeds start from the first one, since the old index may not fit the
    // new list.
    if (!Seeds) return;
    game.Game().Seeds = *Seeds;
    game.Game().SeedIndex = 0;
}

void ChangeEmissionCommand::Serialize(OrderedSerializer::IOrderedSerializer& s) { s.AddAny(Configuration); }
void ChangeGuideCommand::Serialize(OrderedSerializer::IOrderedSerializer& s) { s.AddAny(Steps); }

/// Players see the generators whose preset is visible.
void ChangeEmissionCommand::Execute(EditorGame& game, EditedLevel&) const {
    const auto& configuration = *Configuration;
    const auto updateVisibility = [](SpawnerCellObject& spawner, const IEmitPreset& preset) {
        const SpawnerCellObjectData& old = spawner.Data();
        // The data is replaced only if the visibility really differs. Mode and preset stay the
        // same, and a generator that uses another preset is not touched.
        if (old.PresetId == preset.Id && old.Visible != preset.Visible)
            spawner.ChangeData(std::make_shared<SpawnerCellObjectData>(old.Mode, old.PresetId, preset.Visible));
    };
    for (Cell& cell : game.Board().AllCells())
        if (auto* spawner = cell.GetFirstObject<SpawnerCellObject>()) {
            for (auto& preset : configuration.Presets) updateVisibility(*spawner, *preset);
            // The default preset is stored apart from the list, so generators that use it need
            // this separate call.
            updateVisibility(*spawner, *configuration.DefaultPreset);
        }
    game.Board().GetComponent<IGlobalEmitConfigureBoardComponent>()->ChangeData(Configuration);
}

// The mode stays on until ChangeGuideCommand ends it or a new game is prepared. It is not part of
// the saved level, so it makes no difference between two states.
void GuideControlCommand::Execute(EditorGame&, EditedLevel& level) const { level.Mode = ChangeEditorMode::Edit; }

// This just tells listeners which cell was chosen; neither the level nor the selected tool
// changes.
void CellSelectionGuideControlCommand::Execute(EditorGame&, EditedLevel& level) const {
    level.CellSelected.Raise(SelectedCellPosition);
}

void ChangeGuideCommand::Execute(EditorGame& game, EditedLevel& level) const {
    level.Mode = ChangeEditorMode::None;
    // The tutorial is replaced as a whole by a new record, so a step that is not in `Steps` is
    // gone, and an empty list leaves no steps.
    auto data = std::make_shared<GuideBoardComponentData>();
    data->StepDatas = Steps;
    game.Board().GetComponent<IGuideBoardComponent>()->UpdateData(std::move(data));
}

} // namespace Puzzle::Match3
