#include "match3/editor/EditedLevel.h"

#include "match3/editor/EditorRules.h"
#include "match3/rules/board/Chip.h"
#include "match3/rules/playing/Commands.h"
#include "puzzle/data/LevelData.h"
#include "puzzle/diagnostics/Debug.h"
#include "serializer/DataClasses.h"
#include "tests/match3/rules/composition/SeededPlayer.h"

#include <gmock/gmock.h>

using namespace Puzzle;
using namespace Puzzle::Match3;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

DataSerializer Serializer() {
    static const auto classes = [] {
        OrderedSerializer::DataClasses all;
        AddMatch3Classes(all);
        return all;
    }();
    return DataSerializer(classes);
}

struct EditedLevelTest : testing::Test {
    EditedLevel level{GameLevelRules(), Serializer()};
    std::vector<std::string> errors;
    Base::Connections listening;

    EditedLevelTest() {
        listening += Debug::OnError.Subscribe([this](std::string_view text) { errors.emplace_back(text); });
        listening += Debug::OnException.Subscribe([this](auto& error) { errors.emplace_back(error.what()); });
    }

    static FeatureControlId Element(std::string name, int control = 0) {
        return {{FeatureType::CellObject, std::move(name)}, control};
    }
    void Use(const FeatureControlId& tool, CellPosition cell, bool isMore = true) {
        using enum CellFeatureControlCommandType;
        level.Action(UseCellFeatureControlCommand{tool, isMore ? IncrementCell : DecrementCell, cell});
    }
    std::vector<std::string> Names(CellPosition cell) {
        std::vector<std::string> names;
        for (const ICellObject* object : level.Board().GetCell(cell)->Objects()) names.push_back(object->TypeId().Id);
        return names;
    }
};

/// All that a game begins with, whatever the order in which things came into a cell.
std::vector<EditedLevel::Bytes> ContentsOf(const std::shared_ptr<const LevelData>& level) {
    const Game game(GameLevelRules(), level, {.RandomSeed = 7});
    std::vector<EditedLevel::Bytes> contents;
    const auto add = [&](const auto& entities) {
        std::vector<EditedLevel::Bytes> records;
        for (const auto* entity : entities) records.push_back(DataSerializer::Serialize(&entity->GetData()));
        std::ranges::sort(records);
        std::ranges::move(records, std::back_inserter(contents));
    };
    for (const Cell& cell : game.Board().AllCells()) {
        contents.push_back({cell.IsActive()});
        add(cell.Objects());
        add(cell.Components());
    }
    for (const Border& border : game.Board().AllBorders()) add(border.Objects());
    add(game.Board().Components());
    return contents;
}

TEST_F(EditedLevelTest, ALevelThatWasSavedIsTheSame) {
    for (auto& [name, original] : GameLevels()) {
        SCOPED_TRACE(name);
        level.Open(original);
        Use(Element("Box"), {2, 2});
        level.TryUndo();
        ASSERT_TRUE(level.IsSaved());
        const auto bytes = DataSerializer::Serialize(level.SaveLevel().get());
        const auto saved = Serializer().Deserialize<LevelData>(bytes);
        ASSERT_TRUE(saved);
        const auto kinds = std::dynamic_pointer_cast<MetaDataStringListItem>(saved->MetaData->Data.at("FeaturesList"));
        const bool hasCandies = std::ranges::count(kinds->Value, "CellObject:CandyMachine"); // its goal follows them
        EXPECT_TRUE(hasCandies || ContentsOf(saved) == ContentsOf(original));

        level.Open(saved);
        EXPECT_TRUE(DataSerializer::Serialize(level.SaveLevel().get()) == bytes);
    }
}

TEST_F(EditedLevelTest, TheLevelsOfTheGameCanBePlayedAsTheyAreMeant) {
    for (auto& [name, original] : GameLevels()) {
        level.Open(original);
        const ProblemList problems = level.Validate();
        for (auto& problem : problems.AllProblems()) ADD_FAILURE() << name << ": " << problem.Text;
    }
}

TEST_F(EditedLevelTest, EveryToolCanBeUsedAnywhere) {
    level.Open(MakeNewLevel(6, 6));
    const auto tools = level.Controls();
    EXPECT_GT(tools.size(), 100u);
    for (const FeatureControl& tool : tools) {
        SCOPED_TRACE(tool.Id.ToString());
        level.Open(MakeNewLevel(6, 6));
        if (tool.CellActions) {
            level.GetSample(*level.TryGetFeatureControl(tool.Id));
            for (const CellPosition cell : {CellPosition{3, 3}, {3, 3}, {5, 0}, {0, 5}}) {
                Use(tool.Id, cell);
                level.TryGetFeatureControl(tool.Id)->CellActions->GetConfiguration(cell);
                level.Action(ModifyCellFeatureControlCommand{tool.Id, cell});
            }
            level.Action(ConnectCellsFeatureControlCommand{tool.Id, {3, 3}, {5, 5}});
            Game(GameLevelRules(), level.SaveLevel()).Tick(DeltaTime(16));
            for (int i = 0; i < 3; ++i) Use(tool.Id, {3, 3}, false);
        }
        using enum BorderFeatureControlCommandType;
        if (tool.BorderActions)
            for (const auto how : {IncrementBorder, DecrementBorder})
                level.Action(UseBorderFeatureControlCommand{tool.Id, how, {3, 3}});
        if (tool.GlobalActions) {
            level.Action(UseGlobalFeatureControlCommand{tool.Id});
            const auto form = level.TryGetFeatureControl(tool.Id)->GlobalActions->GetConfiguration(level.Game());
            if (form) level.Action(ConfigureFeatureControlCommand{tool.Id, form});
        }
        while (level.TryUndo()) {
        }
        EXPECT_TRUE(level.IsSaved());
    }
    EXPECT_THAT(errors, IsEmpty());
}

} // namespace
