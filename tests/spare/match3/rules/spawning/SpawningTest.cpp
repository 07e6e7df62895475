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
#include "puzzle/editor/EditorValues.h"
#include "puzzle/game/Game.h"
#include "spare/match3/rules/spawning/EmitPresetsControl.h"

#include <gmock/gmock.h>

namespace Puzzle::Match3 {
namespace {

using testing::Each, testing::ElementsAre, testing::IsEmpty;
using Objects = IEmitPreset::Objects;

constexpr Color Red = ColorEnum::Red, Yellow = ColorEnum::Yellow, Green = ColorEnum::Green, Blue = ColorEnum::Blue;

std::shared_ptr<ICellObjectData> Chip(Color color) { return std::make_shared<ChipCellObjectData>(color); }

std::shared_ptr<EmitChancePreset> Chances(const std::vector<std::pair<Color, int>>& chances) {
    auto preset = std::make_shared<EmitChancePreset>();
    for (auto& [color, weight] : chances)
        preset->Chances.push_back(std::make_shared<EmitChanceData>(weight, Chip(color)));
    return preset;
}

/// A level with a configuration of its own.
struct Board {
    explicit Board(std::string_view rows, std::shared_ptr<GlobalEmitConfigureBoardComponentData> configuration = {})
        : level(ReadLevelText(rows)) {
        if (configuration) level->GameData->BoardData->BoardComponents.push_back(configuration);
        level->GameData->BoardData->BoardComponents.push_back(
            std::make_shared<FillCellsByDefaultBoardComponentData>(false));
        game = std::make_unique<Game>(ConstructRules(std::make_shared<RulesSettings>()), level,
                                      GameOptions{.RandomSeed = 7});
        game->Start();
    }

    IGlobalEmitConfigureBoardComponent& Configuration() {
        return *game->Board().GetComponent<IGlobalEmitConfigureBoardComponent>();
    }

    std::shared_ptr<LevelData> level;
    std::unique_ptr<Game> game;
};

TEST(GlobalEmitConfigureTest, IsEditedAsAForm) {
    auto configuration = std::make_shared<GlobalEmitConfigureBoardComponentData>();
    configuration->DefaultPreset = Chances({{Red, 30}, {Blue, 70}});
    configuration->Presets = {Chances({{Green, 5}}),
                              std::make_shared<EmitCyclicPreset>(Objects{Chip(Blue), Chip(Red)})};
    configuration->Presets[1]->Id = "cycle";
    configuration->Presets[1]->LikelyObjects = {Chip(Red)};
    Board board("board\n..", configuration);

    EmitPresetsControl control;
    const auto form = control.GetConfiguration(*board.game);
    board.Configuration().ChangeData(std::make_shared<GlobalEmitConfigureBoardComponentData>());
    ASSERT_TRUE(control.SetConfiguration(*board.game, form));
    EXPECT_TRUE(OrderedSerializer::AreEqual(board.Configuration().Data(), *configuration));
}

} // namespace
} // namespace Puzzle::Match3
