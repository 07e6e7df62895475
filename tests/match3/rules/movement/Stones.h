#pragma once

#include "match3/rules/board/CellType.h"
#include "match3/rules/board/Chip.h"
#include "match3/rules/elements/ColorComponent.h"
#include "match3/rules/elements/Fusion.h"
#include "match3/rules/elements/Health.h"
#include "match3/rules/elements/SeekerTarget.h"
#include "match3/rules/elements/Shake.h"
#include "match3/rules/movement/Gravity.h"
#include "match3/rules/movement/GravityFlow.h"
#include "match3/rules/movement/Mass.h"
#include "match3/rules/movement/Move.h"
#include "match3/rules/movement/Portal.h"
#include "match3/rules/movement/Stability.h"
#include "match3/rules/movement/Topology.h"
#include "match3/rules/movement/Wall.h"
#include "match3/rules/objectives/Collect.h"
#include "match3/rules/spawning/SpawnerContract.h"
#include "puzzle/data/LevelData.h"
#include "puzzle/game/GameRules.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

// Board on which stones and chips only fall, for tests of movement.
namespace Stones {

using namespace Puzzle;
using namespace Puzzle::Match3;

class StoneData : public CellObjectData<StoneData> {
public:
    static constexpr std::string_view Name = "Stone", Guid = "5A1D3C5E-0F0B-4E07-9B7C-2B6B6B0E9A11";
};

class Stone : public CellObject<StoneData> {
public:
    explicit Stone(const Origin& origin)
        : CellObject(origin), Mass(*Add<IMassCellObjectComponent>()), Move(*Add<IMoveCellObjectComponent>()) {}

    IMassCellObjectComponent& Mass;
    IMoveCellObjectComponent& Move;
};

class StoneFeature : public CellObjectFeature<StoneFeature, Stone> {};

class BlockData : public CellObjectData<BlockData> {
public:
    static constexpr std::string_view Name = "Block", Guid = "5A1D3C5E-0F0B-4E07-9B7C-2B6B6B0E9A12";
};

/// Object that never moves, and pins its cell.
class Block : public CellObject<BlockData> {
public:
    explicit Block(const Origin& origin) : CellObject(origin) { Add<IMassCellObjectComponent>(); }

protected:
    void OnChangeOwner(Cell* oldOwner, Cell* newOwner) override {
        CellObject::OnChangeOwner(oldOwner, newOwner);
        if (newOwner) newOwner->GetComponent<IGravityFlowCellComponent>()->Pin(pin);
    }
    void OnRelease() override {
        CellObject::OnRelease();
        pin->Release();
    }

private:
    const std::shared_ptr<ReleasableLock> pin = std::make_shared<ReleasableLock>();
};

class BlockFeature : public CellObjectFeature<BlockFeature, Block> {};

class BarPartData : public CellObjectData<BarPartData> {
public:
    static constexpr std::string_view Name = "BarPart", Guid = "5A1D3C5E-0F0B-4E07-9B7C-2B6B6B0E9A14";
};

class BarPart : public CellObject<BarPartData> {
public:
    explicit BarPart(const Origin& origin) : CellObject(origin) { Add<IMassCellObjectComponent>(); }
};

class BarPartFeature : public CellObjectFeature<BarPartFeature, BarPart> {};

class BarData : public CellObjectData<BarData> {
public:
    static constexpr std::string_view Name = "Bar", Guid = "5A1D3C5E-0F0B-4E07-9B7C-2B6B6B0E9A15";
};

/// Stone that also covers the cell to its right.
class Bar : public CellObject<BarData> {
public:
    explicit Bar(const Origin& origin) : CellObject(origin) {
        Add<IMassCellObjectComponent>();
        Add<IMoveCellObjectComponent>();
    }

protected:
    void OnPreInit() override {
        CellObject::OnPreInit();
        MakeMaster({{1, 0}}, std::make_shared<BarPartData>());
    }
};

class BarFeature : public CellObjectFeature<BarFeature, Bar> {};

class SourceData : public CellObjectData<SourceData> {
public:
    static constexpr std::string_view Name = "Source", Guid = "5A1D3C5E-0F0B-4E07-9B7C-2B6B6B0E9A13";
};

/// Spawner of endless stones. Keeps the board unstable while its cell is empty.
class Source : public EntityOf<ISpawnerCellObject, SourceData> {
public:
    explicit Source(const Origin& origin) : EntityOf(origin, -1) {}

    ICellObject* Spawn() override {
        ICellObject* stone = game.Factory().Build(StoneData());
        Owner()->Attach(*stone);
        return stone;
    }
    void OnTick(DeltaTime) override {
        stabilityLock->SetState(!Owner()->FindObjectComponent<IMassCellObjectComponent>() &&
                                !Owner()->GetComponent<IGravityFlowCellComponent>()->IsLocked());
    }
    bool CanAttachSibling(const ICellObject&) const override { return true; }

protected:
    void OnInit() override {
        EntityOf::OnInit();
        stabilityLock = game.Board().GetComponent<IStabilityBoardComponent>()->CreateLock(this);
    }

private:
    ILockToken* stabilityLock = nullptr;
};

class SourceFeature : public CellObjectFeature<SourceFeature, Source> {};

/// Returns rules in which a piece at rest waits 100 ms before it falls, and the first cell of its fall takes 200 ms.
std::shared_ptr<GameRules> MakeRules();

inline CellData& CellOf(LevelData& level, int x, int y) { return level.GameData->BoardData->GetCellDataAt(x, y); }

/// Returns a level. `rows` are its rows from the top: 'o' is a stone, '=' the left end of a bar, '#' a block, '*' a
/// source of stones, ' ' a hole, 'B' a bank, and the others are empty cells, which pieces leave down '.', left '<',
/// right '>', up '^' or not at all '-'.
std::shared_ptr<LevelData> MakeLevel(const std::vector<std::string_view>& rows);

/// Adds a wall between a cell and its neighbour on the given side.
inline void AddWall(LevelData& level, CellPosition cell, BorderDirection side) {
    const auto [x, y] = BorderPosition::Of(cell, side);
    level.GameData->BoardData->GetBorderDataAt(x, y).Objects.push_back(std::make_shared<WallBorderObjectData>());
}

/// Adds a pair of portals. Each pair on a board needs another `id`.
inline void AddPortal(LevelData& level, CellPosition entrance, CellPosition exit, int id = 1) {
    CellOf(level, entrance.X, entrance.Y)
        .Objects.push_back(std::make_shared<PortalCellObjectData>(PortalType::Entrance, id, -id));
    CellOf(level, exit.X, exit.Y).Objects.push_back(std::make_shared<PortalCellObjectData>(PortalType::Exit, -id, id));
}

/// Running game, with shortcuts to its cells and stones.
class TestBoard {
public:
    explicit TestBoard(const std::shared_ptr<LevelData>& level, const std::shared_ptr<GameRules>& rules = MakeRules())
        : game(rules, level) {
        game.Start();
    }
    explicit TestBoard(const std::vector<std::string_view>& rows) : TestBoard(MakeLevel(rows)) {}

    Cell& At(int x, int y) { return *game.Board().GetCell(CellPosition{x, y}); }
    Stone* StoneAt(int x, int y) { return At(x, y).GetFirstObject<Stone>(); }

    /// Removes a stone, and locks its cell for 100 ms, as dying pieces do.
    void Pop(int x, int y) {
        if (Stone* stone = StoneAt(x, y)) stone->Die();
        At(x, y).GetComponent<IGravityFlowCellComponent>()->Lock(DeltaTime(100));
    }

    /// Runs the game in ticks of 10 ms.
    void Run(int milliseconds) {
        for (int time = 0; time < milliseconds; time += 10) game.Tick(DeltaTime(10));
    }

    /// Runs until the board is at rest, or for a minute. Returns the time in ms.
    int Settle() {
        const int start = game.CurrentTime().Milliseconds;
        do Run(10);
        while (!stability.IsStable() && game.CurrentTime().Milliseconds < start + 60'000);
        return game.CurrentTime().Milliseconds - start;
    }

    /// Returns the rows from the top, divided by '/': stones, bars and blocks as in MakeLevel(), all else as '.'.
    std::string Rows() const {
        std::string rows;
        const Board& board = game.Board();
        for (int y = board.Height() - 1; y >= 0; --y) {
            for (int x = 0; x < board.Width(); ++x) {
                const Cell& cell = *board.GetCell(CellPosition{x, y});
                rows += cell.GetFirstObject<Stone>()   ? 'o'
                        : cell.GetFirstObject<Bar>()   ? '='
                        : cell.GetFirstObject<Block>() ? '#'
                                                       : '.';
            }
            if (y > 0) rows += '/';
        }
        return rows;
    }

    Game game;
    IStabilityBoardComponent& stability = *game.Board().GetComponent<IStabilityBoardComponent>();
};

} // namespace Stones
