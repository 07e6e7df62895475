#pragma once

#include "match3/rules/board/CellType.h"
#include "match3/rules/movement/Gravity.h"
#include "match3/rules/movement/GravityFlow.h"
#include "match3/rules/movement/Mass.h"
#include "match3/rules/movement/Move.h"
#include "match3/rules/movement/Portal.h"
#include "match3/rules/movement/Stability.h"
#include "match3/rules/movement/Topology.h"
#include "match3/rules/movement/Wall.h"
#include "match3/rules/spawning/SpawnerContract.h"
#include "puzzle/data/LevelData.h"
#include "puzzle/game/GameRules.h"

#include <initializer_list>
#include <memory>
#include <string>
#include <string_view>

/// A board on which stones do nothing but fall.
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

/// Stands where it is put, and pins its cell as all heavy things do.
class BlockData : public CellObjectData<BlockData> {
public:
    static constexpr std::string_view Name = "Block", Guid = "5A1D3C5E-0F0B-4E07-9B7C-2B6B6B0E9A12";
};

class Block : public CellObject<BlockData> {
public:
    explicit Block(const Origin& origin) : CellObject(origin) { Add<IMassCellObjectComponent>(); }

protected:
    void OnChangeOwner(Cell* oldOwner, Cell* newOwner) override;
    void OnRelease() override;

private:
    const std::shared_ptr<ReleasableLock> pin = std::make_shared<ReleasableLock>();
};

class BlockFeature : public CellObjectFeature<BlockFeature, Block> {};

/// Makes stones without end, and keeps the board unstable while its cell is empty.
class SourceData : public CellObjectData<SourceData> {
public:
    static constexpr std::string_view Name = "Source", Guid = "5A1D3C5E-0F0B-4E07-9B7C-2B6B6B0E9A13";
};

class Source : public EntityOf<ISpawnerCellObject, SourceData> {
public:
    explicit Source(const Origin& origin) : EntityOf(origin, -1) {}

    ICellObject* Spawn() override;
    void OnTick(DeltaTime dt) override;
    bool CanAttachSibling(const ICellObject&) const override { return true; }

protected:
    void OnInit() override;

private:
    ILockToken* stabilityLock = nullptr;
};

class SourceFeature : public CellObjectFeature<SourceFeature, Source> {};

std::shared_ptr<GameRules> MakeRules();

/// The board as rows of symbols from the top: 'o' a stone, '#' a block, '*' a source of stones, ' ' a hole, and empty
/// cells in which pieces go down '.', left '<', right '>', up '^' or nowhere '-'.
std::shared_ptr<LevelData> MakeLevel(std::initializer_list<std::string_view> rows);

CellData& CellOf(LevelData& level, int x, int y);

/// Between a cell and its neighbour on that side.
void AddWall(LevelData& level, CellPosition cell, BorderDirection side);

void AddPortal(LevelData& level, CellPosition entrance, CellPosition exit);

/// A game that runs, and what stands on its board.
class Table {
public:
    explicit Table(const std::shared_ptr<LevelData>& level, const std::shared_ptr<GameRules>& rules = MakeRules());
    explicit Table(std::initializer_list<std::string_view> rows) : Table(MakeLevel(rows)) {}

    Cell& At(int x, int y) { return *game.Board().GetCell(CellPosition{x, y}); }
    Stone* StoneAt(int x, int y) { return At(x, y).GetFirstObject<Stone>(); }

    /// In steps of 10 ms.
    void Run(int milliseconds);

    /// Until the board is at rest, or for a minute. Answers the time it took.
    int Settle();

    /// Solid pieces as the level has them, all else as '.'.
    std::string Rows() const;

    Game game;
    IStabilityBoardComponent& stability;
};

} // namespace Stones
