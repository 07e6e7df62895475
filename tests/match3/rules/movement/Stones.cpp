#include "tests/match3/rules/movement/Stones.h"

namespace Stones {

void Block::OnChangeOwner(Cell* oldOwner, Cell* newOwner) {
    CellObject::OnChangeOwner(oldOwner, newOwner);
    if (newOwner) newOwner->GetComponent<IGravityFlowCellComponent>()->Pin(pin);
}

void Block::OnRelease() {
    CellObject::OnRelease();
    pin->Release();
}

void Source::OnInit() {
    EntityOf::OnInit();
    stabilityLock = game.Board().GetComponent<IStabilityBoardComponent>()->CreateLock(this);
}

ICellObject* Source::Spawn() {
    ICellObject* stone = game.Factory().Build(StoneData());
    Owner()->Attach(*stone);
    return stone;
}

void Source::OnTick(DeltaTime) {
    stabilityLock->SetState(!Owner()->FindObjectComponent<IMassCellObjectComponent>() &&
                            !Owner()->GetComponent<IGravityFlowCellComponent>()->IsLocked());
}

std::shared_ptr<GameRules> MakeRules() {
    auto rules = std::make_shared<GameRules>();
    rules->Add<StabilityBoardComponentFeature>();
    rules->Add<TopologyBoardComponentFeature>();
    auto& gravity = rules->Add<GravityBoardComponentFeature>();
    gravity.SpeedMax = Fixed(2);
    gravity.SpeedAccel = Fixed(50);
    gravity.StickDelay = DeltaTime(100);
    rules->Add<PortalBoardComponentFeature>();
    rules->Add<GravityFlowCellComponentFeature>();
    rules->Add<CellTypeCellComponentFeature>();
    rules->Add<MassCellObjectComponentFeature>();
    rules->Add<MoveCellObjectComponentFeature>();
    rules->Add<StoneFeature>();
    rules->Add<BlockFeature>();
    rules->Add<SourceFeature>();
    rules->Add<PortalCellObjectFeature>();
    rules->Add<WallBorderObjectFeature>();
    return rules;
}

CellData& CellOf(LevelData& level, int x, int y) { return level.GameData->BoardData->GetCellDataAt(x, y); }

std::shared_ptr<LevelData> MakeLevel(std::initializer_list<std::string_view> rows) {
    const int width = static_cast<int>(rows.begin()->size()), height = static_cast<int>(rows.size());
    auto level = std::make_shared<LevelData>();
    level->GameData = std::make_shared<GameData>();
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
            switch (rows.begin()[height - 1 - y][static_cast<std::size_t>(x)]) {
            case 'o': cell.Objects.push_back(std::make_shared<StoneData>()); break;
            case '#': cell.Objects.push_back(std::make_shared<BlockData>()); break;
            case '*': cell.Objects.push_back(std::make_shared<SourceData>()); break;
            case ' ': cell.IsActive = false; break;
            case '<': flow(Direction::Left); break;
            case '>': flow(Direction::Right); break;
            case '^': flow(Direction::Up); break;
            case '-': flow(Direction::None); break;
            }
        }
    return level;
}

void AddWall(LevelData& level, CellPosition cell, BorderDirection side) {
    const auto [x, y] = BorderPosition::Of(cell, side);
    level.GameData->BoardData->GetBorderDataAt(x, y).Objects.push_back(std::make_shared<WallBorderObjectData>());
}

void AddPortal(LevelData& level, CellPosition entrance, CellPosition exit) {
    const int a = 2 * (entrance.X * 64 + entrance.Y), b = a + 1;
    CellOf(level, entrance.X, entrance.Y)
        .Objects.push_back(std::make_shared<PortalCellObjectData>(PortalType::Entrance, a, b));
    CellOf(level, exit.X, exit.Y).Objects.push_back(std::make_shared<PortalCellObjectData>(PortalType::Exit, b, a));
}

Table::Table(const std::shared_ptr<LevelData>& level, const std::shared_ptr<GameRules>& rules)
    : game(rules, level), stability(*game.Board().GetComponent<IStabilityBoardComponent>()) {
    game.Start();
}

void Table::Run(int milliseconds) {
    for (int time = 0; time < milliseconds; time += 10) game.Tick(DeltaTime(10));
}

int Table::Settle() {
    const int start = game.CurrentTime().Milliseconds;
    do Run(10);
    while (!stability.IsStable() && game.CurrentTime().Milliseconds < start + 60'000);
    return game.CurrentTime().Milliseconds - start;
}

std::string Table::Rows() const {
    std::string rows;
    const Board& board = game.Board();
    for (int y = board.Height() - 1; y >= 0; --y) {
        for (int x = 0; x < board.Width(); ++x) {
            const Cell& cell = *board.GetCell(CellPosition{x, y});
            rows += cell.GetFirstObject<Stone>() ? 'o' : cell.GetFirstObject<Block>() ? '#' : '.';
        }
        if (y > 0) rows += '/';
    }
    return rows;
}

} // namespace Stones
