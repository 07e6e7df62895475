/*
 * Builds small games and lists of coloured pieces, so that tests can compare what is drawn with
 * plain colours. A level is read from text, gets its extra settings and is then handed to a game
 * that is started at once. The random seed is fixed, so that a test draws the same pieces on each
 * run.
 */
#pragma once

#include "match3/rules/board/Chip.h"
#include "match3/rules/composition/LevelText.h"
#include "match3/rules/composition/Rules.h"
#include "match3/rules/composition/RulesSettings.h"
#include "match3/rules/elements/ColorComponent.h"
#include "match3/rules/spawning/CellFilling.h"
#include "match3/rules/spawning/GlobalEmitConfigure.h"
#include "match3/rules/spawning/Spawner.h"
#include "puzzle/data/LevelData.h"
#include "puzzle/game/Game.h"

// Helpers for tests of spawned pieces.
namespace Puzzle::Match3::Emission {

using Objects = IEmitPreset::Objects;

constexpr Color Red = ColorEnum::Red, Yellow = ColorEnum::Yellow, Green = ColorEnum::Green, Blue = ColorEnum::Blue;

inline std::shared_ptr<ICellObjectData> Chip(Color color) { return std::make_shared<ChipCellObjectData>(color); }

// Keeps the order of the pairs, since tests rely on it for ties and for the range of random
// numbers that belongs to a colour.
inline std::shared_ptr<EmitChancePreset> Chances(const std::vector<std::pair<Color, int>>& chances) {
    auto preset = std::make_shared<EmitChancePreset>();
    for (auto& [color, weight] : chances)
        preset->Chances.push_back(std::make_shared<EmitChanceData>(weight, Chip(color)));
    return preset;
}

inline std::vector<Color> ColorsOf(const Objects& objects) {
    std::vector<Color> colors;
    for (auto& object : objects) colors.push_back(ColorOf(*object));
    return colors;
}

/// Running game of a level text, with its own emission settings if given.
struct Board {
    explicit Board(std::string_view rows, std::shared_ptr<GlobalEmitConfigureBoardComponentData> configuration = {})
        : level(ReadLevelText(rows)) {
        // The settings have to be in the level before the game is built from it.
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
    // Each call takes a new iterator, so a cycle starts again from its first piece. Draws that
    // give nothing are left out, which can make the result shorter than the count asked for.
    std::vector<Color> Draw(const IEmitPreset& preset, int count) {
        const auto iterator = preset.GetEmitIterator(*game, Configuration().LimitsApplicator(), nullptr);
        std::vector<Color> colors;
        for (int i = 0; i < count; ++i)
            if (const ICellObjectData* next = iterator->GetNext()) colors.push_back(ColorOf(*next));
        return colors;
    }

    // Declared before the game, so that the game is destroyed first.
    std::shared_ptr<LevelData> level;
    std::unique_ptr<Game> game;
};

} // namespace Puzzle::Match3::Emission
