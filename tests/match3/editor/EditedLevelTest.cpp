/*
 * Drives the level editor's model without a screen: tests open or make a level, send commands
 * through Action, and read the outcome from the board, from the saved level or from the check for
 * problems. The fixture holds one EditedLevel and gathers reported errors and exceptions, so that
 * a test can demand at its end that there were none. Cells count from 0 at the lower left; a
 * Vertical line is a row and a Horizontal one is a column. The last test covers the undo history
 * by itself, with plain numbers as steps.
 */
#include "match3/editor/EditedLevel.h"

#include "match3/editor/EditorRules.h"
#include "match3/editor/EmitEditor.h"
#include "match3/editor/ShapeTools.h"
#include "match3/rules/board/Chip.h"
#include "match3/rules/elements/EditorCommands.h"
#include "match3/rules/guide/Guide.h"
#include "match3/rules/kinds/ShootingRange.h"
#include "match3/rules/mechanisms/Conveyor.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/objectives/Objective.h"
#include "match3/rules/playing/Commands.h"
#include "match3/rules/spawning/GlobalEmitConfigure.h"
#include "match3/rules/spawning/Spawner.h"
#include "puzzle/data/LevelData.h"
#include "puzzle/diagnostics/Debug.h"
#include "puzzle/editor/EditorValues.h"
#include "serializer/DataClasses.h"
#include "tests/match3/rules/composition/SeededPlayer.h"

#include <gmock/gmock.h>

using namespace Puzzle;
using namespace Puzzle::Match3;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// The table of classes is filled at the first call and lives until the program ends, so that each
// serializer made here can go on using it.
DataSerializer Serializer() {
    static const auto classes = [] {
        OrderedSerializer::DataClasses all;
        AddMatch3Classes(all);
        return all;
    }();
    return DataSerializer(classes);
}

// Members are destroyed in reverse order, so listening goes before errors, the list to which its
// callbacks write. An entry in errors does not fail a test by itself; a test that cares has to
// check the list.
struct EditedLevelTest : testing::Test {
    EditedLevel level{GameLevelRules(), Serializer(), "0.0.24"};
    std::vector<std::string> errors;
    Base::Connections listening;

    EditedLevelTest() {
        listening += Debug::OnError.Subscribe([this](std::string_view text) { errors.emplace_back(text); });
        listening += Debug::OnException.Subscribe([this](auto& error) { errors.emplace_back(error.what()); });
    }

    static FeatureControlId Element(std::string name, int control = 0) {
        return {{FeatureType::CellObject, std::move(name)}, control};
    }
    void Use(const FeatureControlId& tool, CellPosition cell, bool isIncrement = true) {
        using enum CellFeatureControlCommandType;
        level.Action(UseCellFeatureControlCommand{tool, isIncrement ? IncrementCell : DecrementCell, cell});
    }
    // The list of problems is kept in a variable while the loop runs. If AllProblems() were called
    // on the temporary in the loop's head, the temporary could be gone before the first step.
    std::vector<std::string> ProblemsAbout(std::string_view prefix) {
        std::vector<std::string> texts;
        const ProblemList found = level.ValidateWithGuide();
        for (auto& problem : found.AllProblems())
            if (problem.Text.starts_with(prefix)) texts.push_back(problem.Text);
        return texts;
    }
    // A cell that is merely covered by a large piece isn't empty here either, which the tests for
    // large pieces and gates use to measure how far a piece reaches.
    std::vector<std::string> Names(CellPosition cell) {
        std::vector<std::string> names;
        for (const ICellObject* object : level.Board().GetCell(cell)->Objects()) names.push_back(object->TypeId().Id);
        return names;
    }
};

/// Returns all records with which a game begins, sorted within each cell: the order of objects in a cell doesn't
/// matter.
std::vector<EditedLevel::Bytes> ContentsOf(const std::shared_ptr<const LevelData>& level) {
    // The fixed seed lets two games make the same random choices, so that a difference between
    // their contents comes from the levels.
    const Game game(GameLevelRules(), level, {.RandomSeed = 7});
    std::vector<EditedLevel::Bytes> contents;
    const auto add = [&](const auto& entities) {
        std::vector<EditedLevel::Bytes> records;
        for (const auto* entity : entities) records.push_back(DataSerializer::Serialize(&entity->GetData()));
        // Sorting stays within one group of records. The record of activity that begins each cell
        // keeps the cells apart, so a piece that moved to another cell still counts as a
        // difference.
        std::ranges::sort(records);
        std::ranges::move(records, std::back_inserter(contents));
    };
    for (const Cell& cell : game.Board().AllCells()) {
        // Without this record of a single value, a hole in the board would look the same as an
        // empty cell.
        contents.push_back({cell.IsActive()});
        add(cell.Objects());
        add(cell.Components());
    }
    for (const Border& border : game.Board().AllBorders()) add(border.Objects());
    add(game.Board().Components());
    return contents;
}

TEST_F(EditedLevelTest, SavingKeepsTheLevelUnchanged) {
    for (auto& [name, original] : GameLevels()) {
        SCOPED_TRACE(name);
        level.Open(original);
        // An edit that is undone must leave no trace, and brings the level back to its saved
        // state.
        Use(Element("Box"), {2, 2});
        level.TryUndo();
        ASSERT_TRUE(level.IsSaved());
        const auto bytes = DataSerializer::Serialize(level.SaveLevel().get());
        const auto saved = Serializer().Deserialize<LevelData>(bytes);
        ASSERT_TRUE(saved);
        // The original is compared by contents, as its bytes may be arranged in another way. Once
        // the editor has written a level, saving it again has to give exactly the same bytes,
        // which is checked below.
        EXPECT_TRUE(ContentsOf(saved) == ContentsOf(original));

        level.Open(saved);
        EXPECT_TRUE(DataSerializer::Serialize(level.SaveLevel().get()) == bytes);
    }
}

TEST_F(EditedLevelTest, LevelsOfTheGameHaveNoProblems) {
    for (auto& [name, original] : GameLevelsAndRounds()) {
        level.Open(original);
        const ProblemList problems = level.ValidateWithGuide();
        // Each problem is reported with the name of its level and the loop goes on, so that one
        // run lists them for all levels.
        for (auto& problem : problems.AllProblems()) ADD_FAILURE() << name << ": " << problem.Text;
    }
}

TEST_F(EditedLevelTest, EveryToolCanBeUsedOnAnyCell) {
    level.OpenNew(MakeNewLevel(6, 6));
    const auto tools = level.Controls();
    EXPECT_GT(tools.size(), 100u);
    // The switch for cells has to be the first tool: the test of repairs takes it from the front
    // of the list, too.
    EXPECT_EQ(tools.front().UserHint, "Выключатель ячеек");
    for (const FeatureControl& tool : tools) {
        SCOPED_TRACE(tool.Id.ToString());
        level.OpenNew(MakeNewLevel(6, 6));
        if (tool.CellActions) {
            // The control is looked up by its id, because the list of tools was made for a level
            // that has been replaced since.
            level.GetSample(*level.TryGetFeatureControl(tool.Id));
            // The cell in the middle comes twice, so that the tool also meets its own element.
            // Then follow two corners, and with {0, 6} a cell outside the board, whose last row is
            // 5.
            for (const CellPosition cell : {CellPosition{3, 3}, {3, 3}, {5, 0}, {0, 5}, {0, 6}}) {
                Use(tool.Id, cell);
                level.TryGetFeatureControl(tool.Id)->CellActions->GetConfiguration(cell);
                level.Action(ModifyCellFeatureControlCommand{tool.Id, cell});
            }
            level.Action(ConnectCellsFeatureControlCommand{tool.Id, {3, 3}, {5, 5}});
            // What the tool has made must not only be saved, but also start as a game and survive
            // a step.
            Game(GameLevelRules(), level.SaveLevel()).Tick(DeltaTime(16));
            for (int i = 0; i < 3; ++i) Use(tool.Id, {3, 3}, false);
        }
        using enum BorderFeatureControlCommandType;
        if (tool.BorderActions)
            for (const auto how : {IncrementBorder, DecrementBorder})
                level.Action(UseBorderFeatureControlCommand{tool.Id, how, {3, 3}});
        if (tool.GlobalActions) {
            level.Action(UseGlobalFeatureControlCommand{tool.Id, true});
            // A tool may have no form, which is why the result is tested before it is sent back
            // unchanged.
            const auto form = level.TryGetFeatureControl(tool.Id)->GlobalActions->GetConfiguration(level.Game());
            if (form) level.Action(UseGlobalFeatureControlCommand{tool.Id, form});
        }
        // However many steps a tool has made, undoing them all has to lead back to the state that
        // counts as saved.
        while (level.TryUndo()) {
        }
        EXPECT_TRUE(level.IsSaved());
    }
    EXPECT_THAT(errors, IsEmpty());
}

TEST_F(EditedLevelTest, WholeLevelCanBeResizedAndCleared) {
    level.OpenNew(MakeNewLevel(5, 7));
    Use(Element("Box"), {4, 0});
    using enum CoordGridDirection;
    // Rows go from 0 to 6, so this removes the top one with its spawners, and row 5 becomes the
    // top.
    level.Action(RemoveBoardLineCommand{Vertical, 6});
    EXPECT_THAT(Names({4, 5}), ElementsAre("Spawner")) << "the top row of a new level always has spawners";
    level.TryUndo();
    // A row inserted at 0 pushes everything up by one: the height grows from 7 to 8, and the box
    // moves from {4, 0} to {4, 1}.
    level.Action(AddBoardLineCommand{Vertical, 0});
    EXPECT_EQ(level.Board().Height(), 8);
    EXPECT_THAT(Names({4, 1}), ElementsAre("Box"));
    EXPECT_FALSE(level.Action(RemoveBoardLineCommand{Horizontal, 5})) << "a column that doesn't exist can't be removed";
    // The last column goes, and the box with it, so that undoing has to restore both.
    level.Action(RemoveBoardLineCommand{Horizontal, 4});
    EXPECT_EQ(level.Board().Width(), 4);
    ASSERT_TRUE(level.TryUndo());
    EXPECT_THAT(Names({4, 1}), ElementsAre("Box"));
    using enum CellFeatureControlCommandType;
    level.Action(UseCellFeatureControlCommand{Element("Spawner"), DecrementCellForced, {4, 1}});
    EXPECT_THAT(Names({4, 1}), IsEmpty()) << "DecrementCellForced has to empty the cell, whatever the tool";
}

TEST_F(EditedLevelTest, SpawnersSeedsAndMovesCanBeChanged) {
    level.OpenNew(MakeNewLevel(5, 7));
    auto emission = std::make_shared<GlobalEmitConfigureBoardComponentData>();
    const auto red = std::make_shared<ChipCellObjectData>(ColorEnum::Red);
    const auto blue = std::make_shared<ChipCellObjectData>(ColorEnum::Blue);
    // Red, red, blue, red becomes the items 2 red, 1 blue and 1 red. The last red isn't joined
    // with the first, although the preset is cyclic, and converting the items back has to give
    // four pieces again.
    PresetContext preset(EmitCyclicPreset({red, red, blue, red}));
    ASSERT_EQ(preset.Items.size(), 3u) << "equal pieces in a row are one item";
    EXPECT_EQ(preset.Items[0].Value, 2);
    preset.Id = "ours";
    preset.IsShowedInGame = true;
    emission->Presets = {preset.GetPreset()};
    EXPECT_EQ(dynamic_cast<EmitCyclicPreset&>(*emission->Presets[0]).CellObjectDatas->size(), 4u);
    auto& spawner = *level.Board().GetCell(CellPosition{0, 6})->GetFirstObject<SpawnerCellObject>();
    // The name "ours" ties the spawner to the preset. The reference to the spawner is read again
    // after the command below, which therefore has to keep the object on the board.
    spawner.ChangeData(std::make_shared<SpawnerCellObjectData>(SpawnerMode::Preset, "ours", false));
    level.Action(ChangeEmissionCommand{emission});
    EXPECT_TRUE(spawner.Data().Visible) << "spawners have to be shown if their preset is";

    level.Action(ChangeSeedCommand{false, std::vector{42}});
    level.Action(ChangeLoseObjectivesCommand{25});
    EXPECT_EQ(level.SaveLevel()->GameData->SeedsList, std::vector{42});
    EXPECT_EQ(level.Board().GetComponent<ILevelObjectivesBoardComponent>()->ObjectivesToLose()[0]->InitialValue(), 25);
}

TEST_F(EditedLevelTest, GuideMovesWithItsCells) {
    // Rows are written from the top, so "rbr.." is row 3 and ".r..." row 2. Swapping the blue
    // piece at 1 3 with the red one at 1 2 puts three red ones in a row, which makes the move
    // valid.
    level.Open(ReadLevelText("moves 5\ngoal 9 red\ncolors red green blue\n"
                             "guide Move says guide_swipe 2 -2 swipe 1 3 1 2 shows 1 2 1 3\n"
                             "r = chip red\nb = chip blue\nboard\n*****\n.....\n.....\nrbr..\n.r...\n.....\n.....\n"));
    EXPECT_THAT(ProblemsAbout("guide"), IsEmpty());
    const auto cells = [this] {
        const auto& steps = level.Board().GetComponent<IGuideBoardComponent>()->Data().StepDatas;
        return dynamic_cast<const Match3GuideStepData&>(*steps.at(0)).SwapPositions;
    };
    using enum CoordGridDirection;
    // The new row 3 comes between both cells: 1 3 moves up to 1 4 while 1 2 stays, so they are no
    // longer neighbours.
    level.Action(AddBoardLineCommand{Vertical, 3});
    EXPECT_THAT(cells(), ElementsAre(FixedVector2(1, 2), FixedVector2(1, 4)));
    EXPECT_THAT(ProblemsAbout("guide"), ElementsAre("guide, step 1: this move is not possible, or matches nothing"));
    level.TryUndo();
    // A column and a row at 0 move both cells by one in each direction, from 1 2 and 1 3 to 2 3
    // and 2 4. They stay neighbours, so the move stays valid.
    level.Action(AddBoardLineCommand{Horizontal, 0});
    level.Action(AddBoardLineCommand{Vertical, 0});
    EXPECT_THAT(cells(), ElementsAre(FixedVector2(2, 3), FixedVector2(2, 4)));
    EXPECT_THAT(ProblemsAbout("guide"), IsEmpty());
    // Removes the cell 2 3. The other one moves down from 2 4 into its place, so the position that
    // is left is the former upper cell.
    level.Action(RemoveBoardLineCommand{Vertical, 3});
    EXPECT_THAT(cells(), ElementsAre(FixedVector2(2, 3))) << "a removed cell has to leave the guide";
}

TEST_F(EditedLevelTest, GoalsKeepTypedNumbersWhenPiecesArePlaced) {
    level.OpenNew(MakeNewLevel(6, 6));
    const FeatureControlId goals{{FeatureType::BoardComponent, "LevelObjectives"}, 0};
    const auto& component = *level.Board().GetComponent<ILevelObjectivesBoardComponent>();
    const auto count = component.Data().ObjectivesToWin.size();
    // The form is taken before the pieces are placed, so it knows nothing of the goals that they
    // add. Applying it later has to change the number of moves without putting back the old list
    // of goals.
    const auto form = level.TryGetFeatureControl(goals)->GlobalActions->GetConfiguration(level.Game());
    AbstractData::Field<AbstractData::IntValue>(*form, "MovesToLose").SetData(33);
    Use({{FeatureType::BoardComponent, "CandyMachineConfiguration"}, 0}, {3, 3});
    EXPECT_EQ(component.Data().ObjectivesToWin.size(), count + 1) << "a candy machine has to add its goal";
    Use(Element("Egg"), {1, 1});
    level.Action(UseGlobalFeatureControlCommand{goals, form});
    EXPECT_EQ(component.ObjectivesToLose()[0]->InitialValue(), 33);
    EXPECT_EQ(component.Data().ObjectivesToWin.size(), count + 2) << "goals of new elements must not be removed";
}

TEST_F(EditedLevelTest, FormShowsMoreGoalsThanDesignersCanAdd) {
    level.Open(ReadLevelText(
        "moves 9\ngoal 1 red\ngoal 1 yellow\ngoal 1 green\ngoal 1 blue\ngoal 1 violet\nboard\n***\n***\n***"));
    const FeatureControlId goals{{FeatureType::BoardComponent, "LevelObjectives"}, 0};
    const auto form = level.TryGetFeatureControl(goals)->GlobalActions->GetConfiguration(level.Game());
    // The form goes back unchanged, so each of the five goals has to survive the way through it.
    level.Action(UseGlobalFeatureControlCommand{goals, form});
    EXPECT_EQ(level.Board().GetComponent<ILevelObjectivesBoardComponent>()->ObjectivesToWin().size(), 5u);
}

TEST_F(EditedLevelTest, TargetGroupsFollowTheirTargets) {
    level.OpenNew(MakeNewLevel(5, 7));
    const FeatureControlId targets{{FeatureType::BoardComponent, "ShootingRange"}, 0};
    level.Action(ConnectCellsFeatureControlCommand{targets, {1, 2}, {4, 2}});
    // The groups are read again at each call, as the commands in between change them.
    const auto cells = [this] {
        std::vector<CellPosition> all;
        for (auto& [id, group] : level.Board().GetComponent<IShootingRangeBoardComponent>()->Groups())
            all.insert(all.end(), group.CellPositions().begin(), group.CellPositions().end());
        return all;
    };
    auto& range = *level.Board().GetComponent<IShootingRangeBoardComponent>();
    // One cell gets a priority of its own, so that the group is uneven before the form is applied.
    range.SetPriorityByCellPosition({2, 2}, 7);
    const auto form = level.TryGetFeatureControl(targets)->GlobalActions->GetConfiguration(level.Game());
    level.Action(UseGlobalFeatureControlCommand{targets, form});
    EXPECT_EQ(range.FindGroup({2, 2})->GetPriority({2, 2}), range.FindGroup({1, 2})->GetPriority({1, 2}))
        << "all cells of a group have to get the group's priority";

    using enum CoordGridDirection;
    level.Action(AddBoardLineCommand{Vertical, 0});
    EXPECT_THAT(cells(), ElementsAre(CellPosition{1, 3}, CellPosition{2, 3}, CellPosition{3, 3}, CellPosition{4, 3}));
    // Column 1 goes with the target in it; those in columns 2 to 4 move left to 1 to 3.
    level.Action(RemoveBoardLineCommand{Horizontal, 1});
    EXPECT_THAT(cells(), ElementsAre(CellPosition{1, 3}, CellPosition{2, 3}, CellPosition{3, 3}));
    Use(targets, {1, 3}, false);
    EXPECT_THAT(cells(), ElementsAre(CellPosition{2, 3}, CellPosition{3, 3}));
    level.Board().GetCell(CellPosition{2, 3})->FindTopObject()->Release(); // removes the object, as any tool does
    EXPECT_THAT(cells(), ElementsAre(CellPosition{3, 3}));
    level.Action(UseCellFeatureControlCommand{{}, CellFeatureControlCommandType::DecrementCellForced, {3, 3}});
    EXPECT_TRUE(cells().empty()) << "any tool has to be able to remove a target";
}

TEST_F(EditedLevelTest, EachPieceCanBeRemovedWithoutItsTool) {
    level.OpenNew(MakeNewLevel(9, 9));
    std::vector<FeatureControlId> tools;
    // One control of each element is enough here, so those with another number than 0 are left
    // out.
    for (const FeatureControl& tool : level.Controls())
        if (tool.CellActions && tool.Id.ControlId == 0) tools.push_back(tool.Id);
    const CellPosition cell{3, 3}, right{4, 3};
    std::size_t largePieces = 0;
    for (const FeatureControlId& tool : tools) {
        Use(tool, cell);
        // Adds 1 if the piece also covers the cell to the right, which was empty before.
        largePieces += !Names(right).empty();
        // Some pieces take several steps to remove, and the limit of 9 ends the loop for one that
        // never goes. A large piece is removed by its right cell, to show that any cell it covers
        // will do. The level isn't opened anew, so each piece has to be gone before the next one
        // comes.
        for (int step = 0; step < 9 && !Names(cell).empty(); ++step)
            level.Action(UseCellFeatureControlCommand{
                {}, CellFeatureControlCommandType::DecrementCellForced, Names(right).empty() ? cell : right});
        EXPECT_THAT(Names(cell), IsEmpty()) << tool.ToString();
    }
    EXPECT_GT(largePieces, 9u);
    EXPECT_THAT(errors, IsEmpty());
}

TEST_F(EditedLevelTest, ParcelsAreRemovedFromTheChosenCellOfABelt) {
    level.OpenNew(MakeNewLevel(9, 9));
    const FeatureControlId belt = Element("Conveyor");
    level.Action(ConnectCellsFeatureControlCommand{belt, {2, 3}, {5, 3}});
    const auto grades = [this] {
        std::vector<int> all;
        for (const auto& parcel : FindCovering<IConveyorCellObject>(*level.Board().GetCell({2, 3}))->Parcels())
            all.push_back(parcel.Grade);
        return all;
    };
    Use(belt, {2, 3});
    Use(belt, {4, 3});
    const std::vector<int> before = grades();
    level.Action(UseCellFeatureControlCommand{{}, CellFeatureControlCommandType::DecrementCellForced, {4, 3}});
    // The belt begins in column 2, so the parcel in column 4 has the index 4 - 2 = 2. It loses one
    // grade, and its neighbours must keep theirs.
    EXPECT_THAT(grades(), ElementsAre(before[0], before[1], before[2] - 1, before[3]));
}

TEST_F(EditedLevelTest, GateGrowsOnlyIfThereIsRoom) {
    level.OpenNew(MakeNewLevel(9, 6));
    const auto gate = [](int tool) { return Element("BankGate", tool); };
    // Gives the gate the size of one of its tools, such as 7 cells for tool 2.
    const auto applyForm = [&](int tool) {
        const CellPosition cell{0, 2};
        // The form of another tool is read at the cell of the existing gate, and sent back as a
        // configuration for this cell.
        const auto form = std::dynamic_pointer_cast<AbstractData::StructValue>(
            level.TryGetFeatureControl(gate(tool))->CellActions->GetConfiguration(cell));
        level.Action(
            UseCellFeatureControlCommand{gate(tool), CellFeatureControlCommandType::SetConfiguration, cell, form});
    };
    const auto countCoveredCells = [this] {
        int count = 0;
        for (int x = 0; x < 9; ++x) count += !Names({x, 2}).empty();
        return count;
    };
    Use(gate(0), {0, 2});
    EXPECT_EQ(countCoveredCells(), 3);
    applyForm(2);
    EXPECT_EQ(countCoveredCells(), 7);
    // The gate covers columns 0 to 6. The new element takes 7 and 8, which a gate of 9 cells would
    // need.
    Use(Element("BankDefense"), {7, 2});
    applyForm(3);
    EXPECT_THAT(Names({0, 2}), ElementsAre("BankGate")) << "without room for 9 cells, the gate has to stay as it was";
    EXPECT_EQ(countCoveredCells(), 9); // 7 of the gate, and 2 of the new element
}

TEST_F(EditedLevelTest, UnknownRecordsAreOmitted) {
    auto stored = MakeBankLevel();
    auto& components = stored->GameData->BoardData->BoardComponents;
    const auto guide = std::make_shared<GuideBoardComponentData>();
    // A null entry stands in for a record that can't be read. Writing and reading the level has to
    // keep its place among the records, and opening has to drop it.
    guide->StepDatas = {nullptr, std::make_shared<CustomGuideStepData>()};
    components.push_back(guide);
    for (auto& record : components)
        if (auto* goals = dynamic_cast<LevelObjectivesBoardComponentData*>(record.get()))
            goals->ObjectivesToWin.insert(goals->ObjectivesToWin.begin(), nullptr);
    level.Open(Serializer().Deserialize<LevelData>(DataSerializer::Serialize(stored.get())));
    // The goal that the level had is left, without the null entry before it.
    EXPECT_EQ(level.Board().GetComponent<ILevelObjectivesBoardComponent>()->Data().ObjectivesToWin.size(), 1u);
    EXPECT_EQ(level.Board().GetComponent<IGuideBoardComponent>()->Data().StepDatas.size(), 1u);
}

TEST_F(EditedLevelTest, ElementAddsItsGoal) {
    level.OpenNew(MakeNewLevel(6, 6));
    const auto goals = [this] {
        return level.Board().GetComponent<ILevelObjectivesBoardComponent>()->ObjectivesToWin();
    };
    Use(Element("Egg"), {2, 2});
    Use(Element("Egg"), {3, 2});
    // Two eggs share one goal; the second must not add another.
    ASSERT_EQ(goals().size(), 1u);
    EXPECT_EQ(TypeIdOf(goals()[0]->EntityData()), "Egg");
}

TEST_F(EditedLevelTest, HistoryCanBeStoredAndRepeated) {
    OrderedSerializer::DataClasses classes;
    AddMatch3Classes(classes);
    // The serializer of the fixture knows the classes of levels but not those of the commands, so
    // this test needs a table of its own.
    AddLevelEditorCommands(classes);
    const DataSerializer storage(classes);
    const auto storeAndRead = [&](const auto& command) {
        // The type of the parameter is a reference to const, which decay_t reduces to the plain
        // class that is read. The result is a copy, so it outlives the record it was read from.
        return *storage.Deserialize<std::decay_t<decltype(command)>>(DataSerializer::Serialize(&command));
    };
    level.OpenNew(MakeNewLevel(6, 6));
    const auto type = CellFeatureControlCommandType::IncrementCell;
    level.Action(storeAndRead(UseCellFeatureControlCommand{Element("Box"), type, {2, 3}}));
    EXPECT_THAT(Names({2, 3}), ElementsAre("Box"));
    LevelSettingsBoardComponentData settings;
    settings.Difficulty = DifficultyType::Hard;
    settings.Type = LevelType::Bonus;
    level.Action(storeAndRead(ChangeLevelDifficultyCommand{settings}));
    const auto& changed = *level.Board().GetComponent<ILevelSettingsBoardComponent>();
    EXPECT_EQ(changed.Difficulty(), DifficultyType::Hard);
    EXPECT_EQ(changed.Type(), LevelType::Bonus);
    EXPECT_EQ(changed.Data().SimplifyFactor, 0) << "the level must not be made easier";

    std::vector<CellPosition> selected;
    listening += level.CellSelected.Subscribe([&](CellPosition cell) { selected.push_back(cell); });
    level.Action(storeAndRead(GuideControlCommand(GuideControlCommandType::Complete)));
    EXPECT_EQ(level.Mode, ChangeEditorMode::Edit);
    level.Action(storeAndRead(CellSelectionGuideControlCommand({4, 1})));
    EXPECT_THAT(selected, ElementsAre(CellPosition{4, 1}));
    level.Action(ChangeGuideCommand{});
    EXPECT_EQ(level.Mode, ChangeEditorMode::None);
}

TEST_F(EditedLevelTest, OnlyToolsForCellsAndBordersCanBeSelected) {
    level.OpenNew(MakeNewLevel(6, 6));
    // Returns the tool that is active afterwards, so a refused choice shows up as the one before
    // it. That is why the box is still expected after two refused tools, while the empty id does
    // clear the choice.
    const auto select = [this](const FeatureControlId& tool) {
        level.Action(SetActivateFeatureControlCommand(tool));
        return level.ActiveFeatureControl();
    };
    EXPECT_EQ(select(Element("Box")), Element("Box"));
    EXPECT_EQ(select(RemoveElement()), Element("Box"));
    EXPECT_EQ(select(Element("Nothing")), Element("Box"));
    EXPECT_EQ(select(FeatureControlId::Empty()), FeatureControlId::Empty());

    level.Action(UseGlobalFeatureControlCommand(RemoveElement(), true));
    EXPECT_TRUE(level.IsOn(RemoveElement()));
    EXPECT_FALSE(level.IsOn(ConfigurateElement()));
    level.OpenNew(MakeNewLevel(6, 6));
    EXPECT_FALSE(level.IsOn(RemoveElement())) << "a new level must not begin with the tool for removing";
    select(Element("Box"));
    level.Action(AddBoardLineCommand{CoordGridDirection::Vertical, 0});
    EXPECT_EQ(level.ActiveFeatureControl(), FeatureControlId::Empty())
        << "a changed board must not keep the chosen tool";
}

TEST_F(EditedLevelTest, LevelOfAnotherEditorVersionMustBeUnlocked) {
    auto old = MakeBankLevel();
    // The version "0" differs from the "0.0.24" of the fixture, which is what locks the level.
    old->GameData->BoardData->BoardComponents.push_back(std::make_shared<LevelEditorBoardComponentData>("0"));
    level.Open(old);
    const auto problems = [this] {
        std::vector<std::string> texts;
        const ProblemList found = level.Validate();
        for (auto& problem : found.AllProblems()) texts.push_back(problem.Text);
        return texts;
    };
    EXPECT_THAT(problems(), ElementsAre("Current editor version not compatible with oridinal level editor verion"));
    level.Action(SetEditorLockCommand(false));
    EXPECT_THAT(problems(), IsEmpty());
    // Opening the level again must not bring the lock back, so saving has to write a version that
    // this editor accepts.
    level.Open(level.SaveLevel());
    EXPECT_THAT(problems(), IsEmpty());
    EXPECT_THAT(errors, IsEmpty());
}

TEST_F(EditedLevelTest, RepairsOfTheCheckCanBeUndone) {
    level.Open(ReadLevelText("moves 9\ngoal 5 red\no = hole, void\nboard\n***\n.o.\n..."));
    const auto hasVoid = [this] { return Names({1, 1}) == std::vector<std::string>{"MigratoryVoid"}; };
    Use(level.Controls().front().Id, {1, 1}); // makes the cell part of the board again
    ASSERT_TRUE(hasVoid());
    int changes = 0;
    listening += level.Changed.Subscribe([&] { ++changes; });
    // The check itself removes the void that no longer fits its cell, so the level changes
    // although no command was sent.
    EXPECT_TRUE(level.Validate().HasProblems());
    EXPECT_FALSE(hasVoid());
    EXPECT_EQ(changes, 1) << "the editor has to draw the board again";
}

TEST(HistoryStorage, KeepsTheLastSteps) {
    HistoryStorage<int> history(50);
    for (int step = 1; step <= 60; ++step) history.Push(step);
    // The 50th step already drops the first one, which leaves 49. Steps 50 to 60 drop 11 in all,
    // so the oldest one left is 12.
    EXPECT_EQ(history.Count(), 49) << "the oldest step has to be dropped as soon as there are 50";
    while (history.TryBack()) {
    }
    EXPECT_EQ(*history.Current(), 12);
    EXPECT_EQ(*history.TryForward(), 13);
    // A new step after going back replaces what lay ahead: 14 to 60 are gone, and 99 follows 13.
    history.Push(99);
    EXPECT_FALSE(history.TryForward());
    EXPECT_EQ(*history.TryBack(), 13);

    HistoryStorage<int> unlimited;
    for (int step = 1; step <= 60; ++step) unlimited.Push(step);
    EXPECT_EQ(unlimited.Count(), 60);
    // With 60 steps stored and a capacity of 60, the next step makes 61, and a single one is
    // dropped.
    unlimited.SetCapacity(60);
    unlimited.Push(61);
    EXPECT_EQ(unlimited.Count(), 60) << "the oldest step has to be dropped";
}

} // namespace
