/*
 * Builds the rules and levels that the movement tests share. MakeRules() registers the features
 * that falling pieces need, with fixed gravity values, and MakeLevel() turns rows of text into
 * cells. TestBoard joins both into a running game. Each call makes new objects, so a test can add
 * features or walls without affecting another test.
 */
#include "tests/match3/rules/movement/Stones.h"

namespace Stones {

std::shared_ptr<GameRules> MakeRules() {
    auto rules = std::make_shared<GameRules>();
    rules->Add<StabilityBoardComponentFeature>();
    rules->Add<TopologyBoardComponentFeature>();
    auto& gravity = rules->Add<GravityBoardComponentFeature>();
    gravity.SpeedMax = Fixed(2);
    // From rest, 50 * 0.2² / 2 = 1, so the first cell takes 200 ms. Tests that look at a piece in
    // the middle of its fall depend on this value and on the delay.
    gravity.SpeedAccel = Fixed(50);
    gravity.StickDelay = DeltaTime(100);
    rules->Add<PortalBoardComponentFeature>();
    rules->Add<CollectBoardComponentFeature>().CollectIntervalMax = 500;
    rules->Add<GravityFlowCellComponentFeature>();
    rules->Add<CellTypeCellComponentFeature>();
    rules->Add<MassCellObjectComponentFeature>();
    rules->Add<MoveCellObjectComponentFeature>();
    rules->Add<ColorCellObjectComponentFeature>();
    rules->Add<HealthCellObjectComponentFeature>();
    rules->Add<HealthCellComponentFeature>();
    rules->Add<FusionCellObjectComponentFeature>();
    rules->Add<ShakableCellObjectComponentFeature>();
    rules->Add<RichSeekerTargetCellObjectComponentFeature>();
    rules->Add<ChipCellObjectFeature>();
    rules->Add<StoneFeature>();
    rules->Add<BlockFeature>();
    rules->Add<BarFeature>();
    rules->Add<BarPartFeature>();
    rules->Add<SourceFeature>();
    rules->Add<PortalCellObjectFeature>();
    rules->Add<WallBorderObjectFeature>();
    return rules;
}

std::shared_ptr<LevelData> MakeLevel(const std::vector<std::string_view>& rows) {
    // Needs at least one row, and no row shorter than the first, whose length sets the width.
    const int width = static_cast<int>(rows[0].size()), height = static_cast<int>(rows.size());
    auto level = std::make_shared<LevelData>();
    level->GameData = std::make_shared<GameData>();
    // A fixed seed gives each run the same random numbers.
    level->GameData->GenerateSeed = false;
    level->GameData->SeedsList = {1};
    level->GameData->BoardData = std::make_shared<BoardData>(width, height);
    for (int x = 0; x < width; ++x)
        for (int y = 0; y < height; ++y) {
            CellData& cell = CellOf(*level, x, y);
            const auto flow = [&](Direction direction) {
                auto data = std::make_shared<GravityFlowCellComponentData>();
                data->Direction = direction;
                cell.Components.push_back(data);
            };
            // y counts from the bottom but the rows from the top: with three rows, y = 2 reads
            // rows[0]. Characters without a case, such as '.', leave the cell with its defaults.
            switch (rows[static_cast<std::size_t>(height - 1 - y)][static_cast<std::size_t>(x)]) {
            case 'o': cell.Objects.push_back(std::make_shared<StoneData>()); break;
            // Stands for the left end only, since the bar itself makes the part that covers the
            // cell to the right.
            case '=': cell.Objects.push_back(std::make_shared<BarData>()); break;
            case '#': cell.Objects.push_back(std::make_shared<BlockData>()); break;
            case '*': cell.Objects.push_back(std::make_shared<SourceData>()); break;
            case 'B': cell.Components.push_back(std::make_shared<CellTypeCellComponentData>(CellType::Bank)); break;
            case ' ': cell.IsActive = false; break;
            case '<': flow(Direction::Left); break;
            case '>': flow(Direction::Right); break;
            case '^': flow(Direction::Up); break;
            case '-': flow(Direction::None); break;
            }
        }
    return level;
}

} // namespace Stones
