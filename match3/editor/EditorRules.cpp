/*
 * Builds the rule set the level editor runs on, and the starting data for new levels. The editor's
 * rules begin as a copy of the game's, keep just the board features that agree to work in the
 * editor, and gain some that serve editing. The bank level starts from the same blank level as an
 * ordinary one, then gets settings, objectives and cell contents.
 */
#include "match3/editor/EditorRules.h"

#include "match3/rules/board/CellType.h"
#include "match3/rules/composition/FeatureTable.h"
#include "match3/rules/events/EditorMarkers.h"
#include "match3/rules/events/SpecialObjectCounter.h"
#include "match3/rules/generators/Bank.h"
#include "match3/rules/movement/GravityFlow.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/objectives/LevelSettings.h"
#include "match3/rules/objectives/Objective.h"
#include "match3/rules/spawning/Spawner.h"
#include "puzzle/data/LevelData.h"
#include "puzzle/tools/EditorGame.h"

namespace Puzzle::Match3 {

std::shared_ptr<EditorRules> ConstructEditorRules(std::shared_ptr<const GameRules> gameRules) {
    // Members are destroyed in reverse order, so Rules goes first and Original outlives the
    // features that refer to its settings.
    struct Composed {
        std::shared_ptr<const GameRules> Original; // owns settings that its features refer to
        EditorRules Rules;
    };
    auto composed = std::make_shared<Composed>();
    EditorRules& rules = composed->Rules;
    // Assigns just the GameRules part, so whatever EditorRules adds keeps its initial state.
    static_cast<GameRules&>(rules) = *gameRules;
    rules.CommandFeatures = {};
    rules.BoardComponentFeatures = {};
    // Reads the source rules, since the list in the copy has just been emptied. Command features
    // are not put back.
    for (auto& feature : gameRules->BoardComponentFeatures.All())
        if (feature->WorkInEditor()) rules.Register(feature);
    rules.Add<EditorSpecialObjectCounterBoardComponentFeature>();
    rules.Add<EditorBorderPreviewBoardComponentFeature>();
    rules.Add<EditorCellsBoardComponentFeature>();
    rules.Add<LevelEditorExtBoardComponentFeature>();
    // Has to follow the loop, which still reads through gameRules.
    composed->Original = std::move(gameRules);
    // Points at Rules but shares ownership of the whole Composed, so holding the result also keeps
    // Original alive.
    return {composed, &rules};
}

std::shared_ptr<LevelData> MakeNewLevel(int width, int height, std::vector<std::int32_t> seeds) {
    auto level = std::make_shared<LevelData>();
    level->GameData = std::make_shared<GameData>();
    // Must be read before the move below. An empty list turns generation on; a list such as {5}
    // turns it off and is stored.
    level->GameData->GenerateSeed = seeds.empty();
    level->GameData->SeedsList = std::move(seeds);
    level->GameData->BoardData = std::make_shared<BoardData>(width, height);
    return level;
}

/// The bank with its guards is at the top. Pieces rise towards it from below.
std::shared_ptr<LevelData> MakeBankLevel(std::vector<std::int32_t> seeds) {
    constexpr int Width = 9, Height = 14, FirstOfBank = 7, Moves = 30;
    auto level = MakeNewLevel(Width, Height, std::move(seeds));
    BoardData& board = *level->GameData->BoardData;

    using Goal = CollectNCellObjectsObjectiveData;
    auto settings = std::make_shared<LevelSettingsBoardComponentData>();
    settings->SimplifyFactor = 1;
    settings->Type = LevelType::Bank;
    board.BoardComponents = {settings, std::make_shared<LevelObjectivesBoardComponentData>(
                                           LevelObjectivesBoardComponentData::Objectives{std::make_shared<Goal>(
                                               1, GroupOf({Record<BankObjectiveCellObjectData>()}))},
                                           LevelObjectivesBoardComponentData::Objectives{std::make_shared<Goal>(
                                               Moves, GroupOf({UserActionTokenCellObjectData::Instance()}))})};

    for (int x = 0; x < Width; ++x) {
        for (int y = 0; y < Height; ++y) {
            auto flow = std::make_shared<GravityFlowCellComponentData>();
            // Rows 0 to 5 flow up and row 6 has no direction, so pieces stop there, just below the
            // bank cells in rows 7 to 13.
            flow->Direction = y < FirstOfBank - 1 ? Direction::Up : Direction::None;
            board.GetCellDataAt(x, y).Components.push_back(std::move(flow));
            if (y >= FirstOfBank)
                board.GetCellDataAt(x, y).Components.push_back(
                    std::make_shared<CellTypeCellComponentData>(CellType::Bank));
        }
        // Row 0 is where the upward flow begins, so each column is fed from there.
        board.GetCellDataAt(x, 0).Objects.push_back(std::make_shared<SpawnerCellObjectData>());
    }
    board.GetCellDataAt(3, 10).Objects.push_back(std::make_shared<BankCellObjectData>(60, 4, 300));
    for (const CellPosition guard : {CellPosition{0, 9}, {7, 9}, {2, 7}, {5, 7}})
        board.GetCellDataAt(guard.X, guard.Y).Objects.push_back(std::make_shared<BankDefenseCellObjectData>(30));
    return level;
}

} // namespace Puzzle::Match3
