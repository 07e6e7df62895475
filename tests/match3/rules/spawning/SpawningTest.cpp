/*
 * Checks how pieces are chosen and put on the board: by weight, in a cycle, within limits and by
 * spawners. Most tests write their settings first and build a board from them, since the game
 * reads them from its level. Presets are then asked directly for pieces, or the game is ticked
 * until spawners have done their work. Colours stand for the pieces in the results, which keeps
 * the expected lists short.
 */
#include "match3/rules/board/Chip.h"
#include "match3/rules/composition/LevelText.h"
#include "match3/rules/composition/Rules.h"
#include "match3/rules/composition/RulesSettings.h"
#include "match3/rules/elements/ColorComponent.h"
#include "match3/rules/elements/Parameters.h"
#include "match3/rules/movement/Stability.h"
#include "match3/rules/spawning/AutoBalance.h"
#include "match3/rules/spawning/CellFilling.h"
#include "match3/rules/spawning/GlobalEmitConfigure.h"
#include "match3/rules/spawning/Spawner.h"
#include "puzzle/data/LevelData.h"
#include "puzzle/game/Game.h"
#include "tests/match3/rules/spawning/Emission.h"

#include <gmock/gmock.h>

namespace Puzzle::Match3 {
namespace {

using namespace Emission;
using testing::Each, testing::ElementsAre, testing::IsEmpty;

TEST(RandomWithWeightTest, SelectsItemsByTheirWeights) {
    const auto preset = Chances({{Red, 100}, {Yellow, 0}, {Green, 50}});
    // The weights form ranges one after another: 0 to 99 is red, 100 to 149 is green, and yellow
    // with weight 0 has no range. A number past the total starts over, so 150 is red again, while
    // a negative number or a total of 0 gives nothing.
    const auto draw = [&](int random) { return RandomWithWeight(preset->Chances, random); };
    EXPECT_EQ(draw(0), preset->Chances[0]);
    EXPECT_EQ(draw(99), preset->Chances[0]);
    EXPECT_EQ(draw(100), preset->Chances[2]);
    EXPECT_EQ(draw(149), preset->Chances[2]);
    EXPECT_EQ(draw(150), preset->Chances[0]);
    EXPECT_EQ(draw(-1), nullptr);
    EXPECT_EQ(RandomWithWeight(Chances({{Red, 0}})->Chances, 5), nullptr);
}

TEST(EmitPresetTest, CyclesInOrderAndSkipsLimitedItems) {
    auto configuration = std::make_shared<GlobalEmitConfigureBoardComponentData>();
    // A total of 0 forbids yellow from the start, whatever the second number allows.
    configuration->Limits = {
        std::make_shared<NObjectsEmitLimit>(std::make_shared<CellObjectGroupData>(Objects{Chip(Yellow)}), 0, 5)};
    Board board("board\n..", configuration);
    const EmitCyclicPreset cycle({Chip(Red), Chip(Yellow), Chip(Green)});
    EXPECT_THAT(board.Draw(cycle, 4), ElementsAre(Red, Green, Red, Green));

    // The third argument is the iterator to ask when the preset itself has nothing to give. Yellow
    // is the only piece of this cycle and is forbidden, so blue comes from the other one.
    const auto iterator =
        EmitCyclicPreset({Chip(Yellow)})
            .GetEmitIterator(*board.game, board.Configuration().LimitsApplicator(),
                             EmitCyclicPreset({Chip(Blue)}).GetEmitIterator(*board.game, nullptr, nullptr));
    EXPECT_EQ(ColorOf(*iterator->GetNext()), Blue);
}

TEST(EmitPresetTest, IsFoundByIdAndType) {
    auto configuration = std::make_shared<GlobalEmitConfigureBoardComponentData>();
    const auto chances = Chances({{Red, 1}});
    const auto cycle = std::make_shared<EmitCyclicPreset>(Objects{Chip(Green)});
    // The same id is given twice on purpose. A search by id alone takes the first preset, here the
    // one with chances, while a search with a type passes over it to the cycle.
    chances->Id = cycle->Id = "prizes";
    configuration->Presets = {chances, cycle};
    Board board("board\n..", configuration);
    EXPECT_EQ(board.Configuration().GetEmitPreset("prizes")->Type(), EmitPresetType::Chance);
    EXPECT_THAT(ColorsOf(board.Configuration().GetEmitPreset<EmitCyclicPreset>("prizes").GetLikelyObjects()),
                ElementsAre(Green));
    EXPECT_THROW(board.Configuration().GetEmitPreset<EmitCyclicPreset>("price"), std::invalid_argument);
}

TEST(EmitPresetTest, ListsItsMostLikelyObjects) {
    auto preset = Chances({{Red, 10}, {Color(), 99}, {Green, 50}, {Blue, 50}});
    // The piece without a colour is left out in spite of its weight of 99. Green and blue tie at
    // 50 and keep the order of the list, and red with 10 no longer fits into two.
    EXPECT_THAT(ColorsOf(preset->GetLikelyObjects(2)), ElementsAre(Green, Blue));
    // One match is enough: yellow has no chance, but red does.
    EXPECT_TRUE(preset->CanSpawnObjectType(CellObjectGroupData({Chip(Yellow), Chip(Red)})));
    EXPECT_FALSE(preset->CanSpawnObjectType(CellObjectGroupData({Chip(Yellow)})));

    ProblemList problems;
    preset->Validate("Default Preset", problems);
    EXPECT_FALSE(problems.HasProblems());
    // Yellow is now named as likely without having a chance, and the next line lists red twice.
    // The list of problems was still empty, so the three counted below all come from these
    // changes.
    preset->LikelyObjects = {Chip(Yellow), Chip(Red), Chip(Green)};
    preset->Chances.push_back(preset->Chances[0]);
    preset->Validate("Default Preset", problems);
    EXPECT_EQ(problems.AllProblems().size(), 3u);
}

/// Such pieces would never fall, although a goal may ask for them.
TEST(EmitPresetTest, ReportsPiecesWithoutAChance) {
    for (const int chance : {0, -30}) {
        ProblemList problems;
        Chances({{Red, 100}, {Green, chance}})->Validate("Default Preset", problems);
        EXPECT_EQ(problems.AllProblems().size(), 1u) << chance;
    }
}

TEST(EmitPresetTest, FavoursTheMostLikelyObjectOfAFilter) {
    const auto preset = Chances({{Red, 100}, {Green, 100}, {Blue, 50}, {Yellow, 7}});
    const auto chances = preset->IncrementFirstItemChances({Chip(Green), Chip(Red), Chip(Blue)}, Fixed(1, 2));
    std::vector<int> weights;
    for (auto& chance : chances) weights.push_back(chance->Weight);
    // Green is first in the filter and no piece outweighs it, so it keeps 100. Red and blue, the
    // others of the filter, lose half, and yellow is not in the filter and stays at 7. Green
    // becomes more likely because the rest weigh less.
    EXPECT_THAT(weights, ElementsAre(50, 100, 25, 7));
}

TEST(EmitLimitTest, CountsSpawnedAndExistingObjects) {
    auto configuration = std::make_shared<GlobalEmitConfigureBoardComponentData>();
    configuration->DefaultPreset = Chances({{Red, 100}});
    const auto reds = std::make_shared<CellObjectGroupData>(Objects{Chip(Red)});
    // At most 3 reds in all and 2 at one time.
    configuration->Limits = {std::make_shared<NObjectsEmitLimit>(reds, 3, 2)};
    Board board("r = chip red\nboard\nr..", configuration);
    const auto& limits = *board.Configuration().LimitsApplicator();
    EXPECT_EQ(board.Configuration().GetBoardObjectSpawnLimit(*reds), 3);
    // Zero means here that no limit covers blue, not that blue is forbidden, as the check further
    // down shows.
    EXPECT_EQ(board.Configuration().GetBoardObjectSpawnLimit(CellObjectGroupData({Chip(Blue)})), 0);

    const auto put = [&](int x) {
        ICellObject* chip = board.game->Factory().Build(*Chip(Red));
        board.game->Board().GetCell({x, 0})->Attach(*chip);
        return chip;
    };
    EXPECT_TRUE(limits.CheckEmitLimit(*Chip(Red)));
    ICellObject* second = put(1);
    // The red chip from the level counts as well, so two are on the board and the second number is
    // reached.
    EXPECT_FALSE(limits.CheckEmitLimit(*Chip(Red)));
    EXPECT_TRUE(limits.CheckEmitLimit(*Chip(Blue)));
    second->Release();
    // One red is on the board again and two have appeared, so both numbers leave room for another.
    EXPECT_TRUE(limits.CheckEmitLimit(*Chip(Red)));
    put(1)->Release();
    // Only one red is on the board, but the one just released was the third in all. Releasing a
    // piece gives back its place on the board, not its share of the total.
    EXPECT_FALSE(limits.CheckEmitLimit(*Chip(Red)));
}

TEST(SpawnerTest, FillsTheBoardUntilItIsStable) {
    Board board("board\n***\n...\n.#.");
    const auto& stability = *board.game->Board().GetComponent<IStabilityBoardComponent>();
    int ticks = 0;
    // Ticks once before asking, because a board on which nothing has happened yet could already
    // count as stable. The cap ends the loop if the board never comes to rest.
    do board.game->Tick(DeltaTime(16));
    while (!stability.IsStable() && ++ticks < 1000);
    EXPECT_LT(ticks, 300);
    // A cell has to hold a chip exactly when it is active, so the hole in the bottom row must stay
    // empty.
    for (const Cell& cell : board.game->Board().AllCells())
        EXPECT_EQ(cell.GetFirstObject<IChipCellObject>() != nullptr, cell.IsActive()) << cell.Position().ToString();
}

TEST(SpawnerTest, BoardBecomesStableWhenNothingIsLeftToSpawn) {
    auto configuration = std::make_shared<GlobalEmitConfigureBoardComponentData>();
    configuration->DefaultPreset = Chances({{Red, 100}});
    // Two reds in all cannot fill three cells. The board has to come to rest with a gap, or a game
    // would wait forever for a piece that cannot come.
    configuration->Limits = {
        std::make_shared<NObjectsEmitLimit>(std::make_shared<CellObjectGroupData>(Objects{Chip(Red)}), 2, 9)};
    Board board("board\n***", configuration);
    for (int i = 0; i < 100; ++i) board.game->Tick(DeltaTime(16));
    EXPECT_TRUE(board.game->Board().GetComponent<IStabilityBoardComponent>()->IsStable());
}

TEST(SpawnerTest, UsesItsOwnPreset) {
    auto configuration = std::make_shared<GlobalEmitConfigureBoardComponentData>();
    configuration->DefaultPreset = Chances({{Red, 100}});
    // A cycle makes the first piece certain, and it has no red, so a piece from the default preset
    // would be noticed.
    configuration->Presets = {std::make_shared<EmitCyclicPreset>(Objects{Chip(Blue), Chip(Green)})};
    configuration->Presets[0]->Id = "own";
    Board board("board\n...", configuration);
    const auto add = [&](int x, const char* preset) -> SpawnerCellObject& {
        auto* spawner = board.game->Factory().Construct<SpawnerCellObject>(
            SpawnerCellObjectData(SpawnerMode::Preset, preset, true));
        board.game->Board().GetCell({x, 0})->Attach(*spawner);
        return *spawner;
    };
    SpawnerCellObject& spawnerWithPreset = add(0, "own");
    EXPECT_EQ(spawnerWithPreset.PresetType(), EmitPresetType::Cyclic);
    EXPECT_THAT(ColorsOf(spawnerWithPreset.LikelyObjects()), ElementsAre(Blue, Green));
    EXPECT_EQ(dynamic_cast<IChipCellObject&>(*spawnerWithPreset.Spawn()).Color(), Blue);

    // No preset has this id. The spawner must then give nothing and must not fall back to the
    // default preset, which could give red.
    SpawnerCellObject& spawnerWithoutPreset = add(1, "none");
    EXPECT_EQ(spawnerWithoutPreset.Spawn(), nullptr);
    ProblemList problems;
    board.game->Validate(problems);
    // Counts just this message, so other problems of the board do not matter.
    const auto isExpected = [](auto& problem) { return problem.Text == "Spawner([1,0]) has no preset!"; };
    EXPECT_EQ(std::ranges::count_if(problems.AllProblems(), isExpected), 1);
}

TEST(GlobalEmitConfigureTest, CommandMakesOneColourMoreLikely) {
    Board board("board\n..");
    auto command = std::make_shared<IncrementFirstObjectChanceCommand>();
    command->Filter = {Chip(Red), Chip(Green), Chip(Blue)};
    command->Increment = Fixed(1, 2);
    board.game->Action(command);
    // The command is only queued by Action and takes effect in a tick.
    board.game->Tick(DeltaTime(16));
    std::vector<int> weights;
    for (auto& chance : board.Configuration().DefaultPreset().Chances) weights.push_back(chance->Weight);
    // One of the three colours in the filter keeps 100 and the other two fall to 50. The colours
    // outside the filter keep 100 too, which makes three.
    EXPECT_EQ(std::ranges::count(weights, 50), 2);
    EXPECT_EQ(std::ranges::count(weights, 100), 3);
}

// Has data but no feature in the rules, so the game does not know how to build it.
class UnknownData : public CellObjectData<UnknownData> {
public:
    static constexpr std::string_view Name = "Unknown";
};

TEST(GlobalEmitConfigureTest, OmitsUnknownObjects) {
    auto configuration = std::make_shared<GlobalEmitConfigureBoardComponentData>();
    configuration->DefaultPreset = Chances({{Red, 1}});
    // The weight is 1000 against 1, so if the object were kept, it would take nearly all of the 20
    // draws.
    configuration->DefaultPreset->Chances.push_back(
        std::make_shared<EmitChanceData>(1000, std::make_shared<UnknownData>()));
    Board board("board\n..", configuration);
    EXPECT_THAT(board.Draw(board.Configuration().DefaultPreset(), 20), Each(Red));
}

TEST(CellFillingTest, FillsAndClearsFreeCells) {
    const auto level = ReadLevelText("B = bank\nr = chip red\nboard\n*.r#B");
    // The game is not started, so what the first check sees was filled in while the game was
    // built.
    Game game(ConstructRules(std::make_shared<RulesSettings>()), level, {.RandomSeed = 1});
    const auto chips = [&] {
        std::string row;
        for (int x = 0; x < 5; ++x) {
            Cell& cell = *game.Board().GetCell({x, 0});
            // Looks for a chip first, so a spawner shows only when no chip lies in its cell.
            row += cell.GetFirstObject<IChipCellObject>() ? 'o' : cell.GetFirstObject<SpawnerCellObject>() ? '*' : ' ';
        }
        return row;
    };
    // The spawner's cell, the empty one and the one with red hold chips. The hole and the bank are
    // not free, so they get none.
    EXPECT_EQ(chips(), "ooo  ");
    auto& replacer = *game.Board().GetComponent<ICellObjectReplacerBoardComponent>();
    replacer.CleanCell(*game.Board().GetCell({0, 0}));
    replacer.CleanCell(*game.Board().GetCell({2, 0}));
    // Clearing takes the chip but leaves the spawner, and it works on a chip placed by the level
    // as well as on a filled one.
    EXPECT_EQ(chips(), "*o   ");
    // The cleared cells are waiting for new pieces, so the board must not count as being at rest.
    EXPECT_FALSE(game.Board().GetComponent<IStabilityBoardComponent>()->IsStable());
}

} // namespace
} // namespace Puzzle::Match3
