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

/// None: it was never saved by an editor.
std::optional<std::string> VersionIn(const BoardData& board) {
    for (auto& record : board.BoardComponents)
        if (const auto* saved = dynamic_cast<const LevelEditorBoardComponentData*>(record.get()))
            return saved->EditorVersion;
    return std::nullopt;
}

std::vector<std::string> ListFeatures(const BoardData& board) {
    std::vector<std::string> names;
    for (int x = 0; x < board.Width(); ++x)
        for (int y = 0; y < board.Height(); ++y)
            for (auto& object : board.GetCellDataAt(x, y).Objects)
                if (const auto name = object->EntityTypeId().ToString(); std::ranges::find(names, name) == names.end())
                    names.push_back(name);
    return names;
}

/// The tool if it can do that, or null with an error.
template <class Actions>
Actions* Find(const EditedLevel& level, const FeatureControlId& id, std::shared_ptr<Actions> FeatureControl::*actions) {
    const FeatureControl* control = level.TryGetFeatureControl(id);
    if (control && control->*actions) return (control->*actions).get();
    Debug::Error([&] { return (control ? "Wrong usage of '" : "Can't find feature control '") + id.ToString() + "'"; });
    return nullptr;
}

} // namespace

EditedLevel::EditedLevel(std::shared_ptr<const GameRules> gameRules, DataSerializer serializer, std::string version)
    : rules(ConstructEditorRules(gameRules)), gameRules(std::move(gameRules)), serializer(serializer),
      version(std::move(version)) {}

// --- from game to game

void EditedLevel::Begin(std::shared_ptr<const LevelData> level, bool isNewLevel) {
    const bool wasNew = std::exchange(isNew, isNewLevel);
    try {
        Start(level);
    } catch (...) { // there is no board, and all stays as it is
        isNew = wasNew;
        throw;
    }
    meta = level->MetaData;
    const BoardData& board = *level->GameData->BoardData;
    originalVersion = VersionIn(board).value_or(version);
    isLocked = true;
    playedOnly.clear();
    for (auto& record : board.BoardComponents)
        if (record && record->TypeId() != LevelEditorBoardComponentData::Name &&
            !rules->BoardComponentFeatures.Find(record->TypeId()))
            playedOnly.push_back(record);
    history.Clear();
    Remember();
    saved = *history.Current();
}

void EditedLevel::SetSaved() {
    saved = *history.Current();
    originalVersion = version;
    isNew = false;
}

void EditedLevel::Start(std::shared_ptr<const LevelData> level) {
    if (game) return game->ResetGame(std::move(level));
    game = std::make_unique<EditorGame>(rules, std::move(level));
    const auto takeOver = [this] {
        Game().Start();
        ListControls();
        if (isNew) AddSpawners();
        Reloaded.Raise();
    };
    reloading = game->NeedReloadView.Subscribe(takeOver);
    takeOver();
}

void EditedLevel::ListControls() {
    controls.clear();
    samples.clear();
    for (const Feature* feature : rules->AllFeatures())
        if (const auto* controller = feature->QueryEditorController<IFeatureEditorController>())
            std::ranges::move(controller->GetEditorControls(Game()), std::back_inserter(controls));
    std::ranges::move(MakeShapeTools(), std::back_inserter(controls));
    std::unordered_set<FeatureControlId> ids;
    for (const FeatureControl& control : controls)
        if (!ids.insert(control.Id).second) throw std::logic_error("Two tools are " + control.Id.ToString());
}

void EditedLevel::AddSpawners() {
    const auto isSpawner = [](const Cell& cell) { return cell.GetFirstObject<SpawnerCellObject>(); };
    if (std::ranges::any_of(Board().AllCells(), isSpawner)) return;
    const FeatureControlId tool{{FeatureType::CellObject, std::string(SpawnerCellObjectData::Name)}, 0};
    for (int x = 0; x < Board().Width(); ++x)
        if (const CellPosition top(x, Board().Height() - 1); Board().GetCell(top)->IsActive())
            Process(UseCellFeatureControlCommand{tool, CellFeatureControlCommandType::IncrementCell, top});
}

bool EditedLevel::Load(const Bytes* step) {
    if (!step) return false;
    isNew = false; // it is as it was
    Start(serializer.Deserialize<LevelData>(*step));
    Changed.Raise();
    return true;
}

void EditedLevel::GoOnWith(const Bytes& level) {
    const auto data = serializer.Deserialize<LevelData>(level);
    if (!data || !data->GameData || !data->GameData->BoardData) return;
    isNew = false;
    Start(data);
    Remember();
}

bool EditedLevel::Remember() {
    Game().Tick(DeltaTime(1)); // some elements act upon a change in the next one
    Bytes now = DataSerializer::Serialize(SaveLevel().get());
    if (history.Current() && *history.Current() == now) return false;
    history.Push(std::move(now));
    Changed.Raise();
    return true;
}

std::shared_ptr<LevelData> EditedLevel::SaveLevel() const {
    auto level = Game().SaveData(true, true);
    BoardData& board = *level->GameData->BoardData;
    board.BoardComponents.insert(board.BoardComponents.end(), playedOnly.begin(), playedOnly.end());
    board.BoardComponents.push_back(std::make_shared<LevelEditorBoardComponentData>(version));
    level->MetaData = meta ? OrderedSerializer::CopyClass(*meta) : std::make_shared<MetaData>();
    level->MetaData->Data[FeaturesList] = std::make_shared<MetaDataStringListItem>(ListFeatures(board));
    return level;
}

ProblemList EditedLevel::Validate() const {
    ProblemList problems;
    Game().Validate(problems);
    CheckGuide(gameRules, SaveLevel(), problems);
    if (!CheckVersionCompatibility())
        problems.Error("Current editor version not compatible with oridinal level editor verion");
    return problems;
}

// --- tools

const FeatureControl* EditedLevel::TryGetFeatureControl(const FeatureControlId& id) const {
    const auto found = std::ranges::find(controls, id, &FeatureControl::Id);
    return found == controls.end() ? nullptr : &*found;
}

bool EditedLevel::HasButton(const FeatureControl& control) const {
    if (control.RequiresEditorToolButton) return true;
    const auto isOfSame = [&](const FeatureControl& other) { return other.Id.FeatureId == control.Id.FeatureId; };
    return std::ranges::count_if(controls, isOfSame) == 1 || std::ranges::all_of(controls, [&](auto& other) {
               return !isOfSame(other) || other.CellActions || other.BorderActions;
           });
}

const ICellObject* EditedLevel::GetSample(const FeatureControl& control) {
    const auto [entry, isNew] = samples.try_emplace(control.Id);
    if (!isNew) return entry->second;
    const auto* actions = dynamic_cast<const ICellObjectActions*>(control.CellActions.get());
    const auto data = actions ? actions->GetDefaultCellObjectData() : nullptr;
    return entry->second = data ? Game().Factory().Build(*data) : nullptr;
}

void EditedLevel::Process(const UseGlobalFeatureControlCommand& command) {
    auto* actions = Find(*this, command.ControlId, &FeatureControl::GlobalActions);
    if (!actions) return;
    actions->OnClick(Game());
    if (actions->IsHighlightable()) actions->SetActive(Game(), !actions->IsActive(Game()));
}

void EditedLevel::Process(const ConfigureFeatureControlCommand& command) {
    if (auto* actions = Find(*this, command.ControlId, &FeatureControl::GlobalActions))
        actions->SetConfiguration(Game(), command.Configuration);
}

void EditedLevel::Process(const UseCellFeatureControlCommand& command) {
    using enum CellFeatureControlCommandType;
    Cell* cell = Board().GetCell(command.Position);
    if (!cell) return;
    if (command.Type == DecrementCellForced) {
        const ICellObject* top = cell->FindTopObject();
        if (!top) return;
        const auto own = std::ranges::find_if(controls, [&](const FeatureControl& control) {
            return control.Id.FeatureId == top->GetFeature().Id() && control.CellActions;
        });
        if (own != controls.end()) own->CellActions->Decrement(*cell);
        return;
    }
    auto* actions = Find(*this, command.ControlId, &FeatureControl::CellActions);
    if (!actions) return;
    if (command.Type == IncrementCell) actions->Increment(*cell);
    if (command.Type == DecrementCell) actions->Decrement(*cell);
    if (command.Type == SetConfiguration) actions->SetConfiguration(*cell, command.Configuration);
}

void EditedLevel::Process(const UseBorderFeatureControlCommand& command) {
    using enum BorderFeatureControlCommandType;
    Border* border = Board().GetBorder(command.Position);
    auto* actions = border ? Find(*this, command.ControlId, &FeatureControl::BorderActions) : nullptr;
    if (!actions) return;
    if (command.Type == IncrementBorder) actions->Increment(*border);
    if (command.Type == DecrementBorder) actions->Decrement(*border);
    if (command.Type == SetConfiguration) actions->SetConfiguration(*border, command.Configuration);
}

void EditedLevel::Process(const ConnectCellsFeatureControlCommand& command) {
    Cell *from = Board().GetCell(command.InCellPosition), *to = Board().GetCell(command.OutCellPosition);
    auto* actions = from && to ? Find(*this, command.ControlId, &FeatureControl::CellActions) : nullptr;
    if (actions) actions->Connect(*from, *to);
}

void EditedLevel::Process(const ModifyCellFeatureControlCommand& command) {
    Cell* cell = Board().GetCell(command.Position);
    auto* actions = cell ? Find(*this, command.ControlId, &FeatureControl::CellActions) : nullptr;
    if (actions) actions->Modify(*cell, FastConfigurateCellAction());
}

// --- the level as a whole

int EditedLevel::CountLines(CoordGridDirection direction) const {
    return direction == CoordGridDirection::Horizontal ? Board().Width() : Board().Height();
}

/// The steps of the guide and the groups of targets are about cells, which move with the pieces in them.
EditorGame::Follow EditedLevel::MovesWithLine(CoordGridDirection direction, int line, bool isAdded) {
    const bool isRow = direction == CoordGridDirection::Vertical;
    const int beyond = isAdded ? line : line + 1, step = isAdded ? 1 : -1;
    const auto moveGuide = [=](GuideBoardComponentData& guide) {
        const auto across = isRow ? &FixedVector2::Y : &FixedVector2::X;
        const auto move = [&](FixedVector2& point) {
            if (point.*across >= Fixed(beyond)) point.*across = point.*across + Fixed(step);
        };
        for (auto& each : guide.StepDatas) {
            for (auto* cells : each->Cells()) {
                if (!isAdded) std::erase_if(*cells, [&](auto& cell) { return cell.*across == Fixed(line); });
                for (FixedVector2& cell : *cells) move(cell);
            }
            move(each->TextPosition);
        }
    };
    const auto moveTarget = [=](CellPosition cell) {
        int& across = isRow ? cell.Y : cell.X;
        if (across >= beyond) across += step;
        return cell;
    };
    return [=](BoardData& board) {
        for (auto& record : board.BoardComponents) {
            if (auto* guide = dynamic_cast<GuideBoardComponentData*>(record.get())) moveGuide(*guide);
            if (auto* range = dynamic_cast<ShootingRangeBoardComponentData*>(record.get()))
                for (auto& [id, group] : range->Dictionary) group.Move(moveTarget);
        }
    };
}

void EditedLevel::Process(const AddBoardLineCommand& command) {
    const int count = CountLines(command.Direction), line = command.LineNumber;
    if (line < 0 || line > count || count >= BoardData::MaxSide) return;
    const auto add =
        command.Direction == CoordGridDirection::Horizontal ? &EditorGame::AddBoardColl : &EditorGame::AddBoardRow;
    (*game.*add)(line, MovesWithLine(command.Direction, line, true));
}

void EditedLevel::Process(const RemoveBoardLineCommand& command) {
    const int count = CountLines(command.Direction), line = command.LineNumber;
    if (line < 0 || line >= count || count < 2) return;
    const auto remove = command.Direction == CoordGridDirection::Horizontal ? &EditorGame::RemoveBoardColl
                                                                            : &EditorGame::RemoveBoardRow;
    (*game.*remove)(line, MovesWithLine(command.Direction, line, false));
}

void EditedLevel::Process(const ChangeLoseObjectivesCommand& command) {
    auto& objectives = *Board().GetComponent<ILevelObjectivesBoardComponent>();
    const auto token = std::make_shared<CellObjectGroupData>(
        std::vector<std::shared_ptr<ICellObjectData>>{UserActionTokenCellObjectData::Instance()});
    using Objectives = LevelObjectivesBoardComponentData::Objectives;
    objectives.ChangeObjectives(std::make_shared<LevelObjectivesBoardComponentData>(
        objectives.Data().ObjectivesToWin,
        Objectives{std::make_shared<CollectNCellObjectsObjectiveData>(command.Moves, token)}));
}

void EditedLevel::Process(const ChangeLevelDifficultyCommand& command) {
    Board().GetComponent<ILevelSettingsBoardComponent>()->ChangeSettings(command.Settings);
}

void EditedLevel::Process(const ChangeSeedCommand& command) {
    Game().IsSeedRandom = command.IsRandom;
    Game().Seeds = command.Seeds;
    Game().SeedIndex = 0;
}

/// Players see those spawners whose preset is to be seen.
void EditedLevel::Process(const ChangeEmissionCommand& command) {
    const auto& configuration = *command.Configuration;
    const auto follow = [](SpawnerCellObject& spawner, const IEmitPreset& preset) {
        const SpawnerCellObjectData& old = spawner.Data();
        if (old.PresetId == preset.Id && old.Visible != preset.Visible)
            spawner.ChangeData(std::make_shared<SpawnerCellObjectData>(old.Mode, old.PresetId, preset.Visible));
    };
    for (Cell& cell : Board().AllCells())
        if (auto* spawner = cell.GetFirstObject<SpawnerCellObject>()) {
            for (auto& preset : configuration.Presets) follow(*spawner, *preset);
            follow(*spawner, *configuration.DefaultPreset);
        }
    Board().GetComponent<IGlobalEmitConfigureBoardComponent>()->ChangeData(command.Configuration);
}

void EditedLevel::Process(const ChangeGuideCommand& command) {
    auto data = std::make_shared<GuideBoardComponentData>();
    data->StepDatas = command.Steps;
    Board().GetComponent<IGuideBoardComponent>()->UpdateData(std::move(data));
}

} // namespace Puzzle::Match3
