#include "fuzz/Fuzz.h"
#include "match3/rules/board/Chip.h"
#include "match3/rules/spawning/GlobalEmitConfigure.h"
#include "match3/rules/spawning/Spawner.h"
#include "puzzle/levels/DataSerializer.h"
#include "tests/match3/rules/composition/SeededPlayer.h"

#include <gtest/gtest.h>

namespace Puzzle::Match3 {

TEST(DamagedLevels, ArePlayedByTheRealRules) {
    const auto level = ReadLevelText("moves 5\ngoal 9 red\ncolors red blue green\n1 = chip, portal in 1\n"
                                     "2 = chip red, portal out 1\n| = chip, wall right, flow right\nB = bank\n"
                                     "board\n***#\n.|1.\n..2B\n");
    auto& configuration =
        dynamic_cast<GlobalEmitConfigureBoardComponentData&>(*level->GameData->BoardData->BoardComponents[0]);
    const std::vector<std::shared_ptr<ICellObjectData>> chips{std::make_shared<ChipCellObjectData>(ColorEnum::Red)};
    configuration.Presets = {std::make_shared<EmitCyclicPreset>(chips, true)};
    configuration.Presets[0]->Id = "a";
    configuration.Limits = {std::make_shared<NObjectsEmitLimit>(std::make_shared<CellObjectGroupData>(chips), 9, 3)};
    level->GameData->BoardData->GetCellDataAt(0, 2).Objects = {
        std::make_shared<SpawnerCellObjectData>(SpawnerMode::Preset, "a", true)};

    Game game(GameLevelRules(), level, {.RandomSeed = 1});
    game.Start();
    for (int tick = 0; tick < 50; ++tick) game.Tick(DeltaTime(50));
    const Fuzz::File files[] = {DataSerializer::Serialize(level.get()),
                                DataSerializer::Serialize(game.SaveData(false, true).get())};
    Fuzz::ReadDamaged(files);
}

} // namespace Puzzle::Match3
