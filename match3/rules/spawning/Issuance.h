#pragma once

#include "match3/rules/playing/GameStartItem.h"
#include "puzzle/game/Features.h"
#include "puzzle/values/ValueRef.h"

#include <functional>
#include <memory>
#include <optional>
#include <vector>

// Puts pieces onto the board that no spawner makes: special pieces that the player has chosen before the level, and
// gifts of elements.
namespace Puzzle::Match3 {

class CellObjectIssuanceBoardComponentFeature;
class IChipCellObject;

/// Chooses the place for a new piece, preferably away from special pieces. Pieces that a goal asks for, cells that are
/// marked `NoBooster`, and empty cells are only used if nothing better is left.
class IssuancePlaces {
public:
    using Test = std::function<bool(const IChipCellObject&)>;

    struct Place {
        Puzzle::Cell* Cell = nullptr;    // null: there is no place
        IChipCellObject* Chip = nullptr; // will be replaced; null: the cell is empty
    };

    explicit IssuancePlaces(std::vector<EntityTypeId> bonusPieces) : bonusPieces(std::move(bonusPieces)) {}

    /// Returns a random one of the best places. Only chips for which `canReplace` returns true can be replaced.
    Place Find(Game& game, const Test& canReplace = nullptr) const;

    /// Marks a cell to which a special piece is flying. Until UnmarkIncoming(), Find() treats it like a cell with one.
    void MarkIncoming(const Cell& cell) { incoming.push_back(&cell); }
    void UnmarkIncoming(const Cell& cell) { std::erase(incoming, &cell); }
    bool HasIncoming() const { return !incoming.empty(); }

private:
    /// Kinds of places, the best one first.
    enum Rank { FarFromBonus, DiagonalToBonus, BesideBonus, Goal, NoBooster, Empty, RankCount };

    Rank RankOf(const Cell& cell, const IChipCellObject& chip) const;
    bool HasBonusPiece(const Cell* cell) const;

    std::vector<EntityTypeId> bonusPieces;
    std::vector<const Cell*> incoming; // cells to which special pieces are flying
};

/// Destroys a chip that a new piece replaces. The chip dies without its long animation and its effect, and leaves no
/// fireball.
void DestroyReplacedChip(IChipCellObject& chip, const IEntity* source);

struct CellObjectIssuanceData {
    int Priority = 0; // pieces with the lowest number appear first
    std::shared_ptr<ICellObjectData> CellObjectData;
};

class CellObjectIssuanceBoardComponentData : public BoardComponentData<CellObjectIssuanceBoardComponentData> {
public:
    static constexpr std::string_view Name = "CellObjectIssuance", Guid = "4A82E5B7-6221-42CE-A0AD-3F3630A950DD";

protected:
    bool EqualsByContent(const IEntityData&) const override { return false; }
};

/// Puts new pieces in the place of chips, which it destroys. Pieces from PutIssuance() appear one after the other while
/// the board is stable.
class ICellObjectIssuanceBoardComponent : public BoardComponent<CellObjectIssuanceBoardComponentData>,
                                          public IGameStartItem {
public:
    /// Raised when a piece from PutIssuance() has appeared.
    mutable Base::Signal<const ICellObject&> CellObjectSpawnedObserver;

    /// Raised when a piece appears that flies to its cell from another place. If there is a lock, the view must release
    /// it when the piece has arrived.
    mutable Base::Signal<const ICellObject&, CellPosition, const std::shared_ptr<ReleasableLock>&>
        CellObjectSpawnedFromPosition;

    ICellObjectIssuanceBoardComponent(const Origin& origin, const CellObjectIssuanceBoardComponentFeature& feature);

    int IssuanceDurationMilliseconds() const { return spawnDurationMs; }

    /// Queues a piece, which appears when the board is stable.
    void PutIssuance(CellObjectIssuanceData data) { pool.push_back(std::move(data)); }

    /// Creates a piece at once, even if the board is not stable. Views let it fly from `position` to its cell. Returns
    /// null if there is no place.
    ICellObject* IssueImmediateFromPosition(const ICellObjectData& data, CellPosition position,
                                            std::shared_ptr<ReleasableLock> lock = nullptr,
                                            bool useCustomFlyAnimation = false);

    /// Creates a piece in `target` at once, without removing anything from this cell.
    ICellObject* IssueImmediateFromPosition(const ICellObjectData& data, CellPosition position, Cell& target,
                                            std::shared_ptr<ReleasableLock> lock = nullptr,
                                            bool useCustomFlyAnimation = false);

    int Priority() const override { return 5; }
    void ProcessOnGameStart(std::function<void()> onProcessEnd) override;
    void Tick(DeltaTime dt) override;
    void AddState(StateDigest& digest) const override;

protected:
    void OnInit() override;

private:
    Cell* MakeRoom();
    ICellObject* Put(const ICellObjectData& data, Cell& cell, const std::shared_ptr<ReleasableLock>& lock,
                     bool useCustomFlyAnimation);

    const IssuancePlaces places;
    const int spawnDurationMs, spawnDelayMs;
    std::vector<CellObjectIssuanceData> pool;
    std::function<void()> onProcessEnd;
    Time nextSpawnTime;
    bool isGameStarted = false;
};

class CellObjectIssuanceBoardComponentFeature
    : public BoardComponentFeature<CellObjectIssuanceBoardComponentFeature, ICellObjectIssuanceBoardComponent> {
public:
    static constexpr std::string_view Guid = "90A2F6B3-F315-42DF-AAD8-513DDE4FC9D2";

    // Milliseconds: how long each new piece locks the player's input, and the pause between two pieces.
    ValueRef<int> SpawnDuration = 500, DelaySpawn = 100;
    std::vector<EntityTypeId> LowPriority; // special pieces; new pieces appear away from them if possible

    std::uint8_t Version() const override { return 1; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
};

class CellObjectCustomIssuanceBoardComponentFeature;

class CellObjectCustomIssuanceBoardComponentData
    : public BoardComponentData<CellObjectCustomIssuanceBoardComponentData> {
public:
    static constexpr std::string_view Name = "CellObjectCustomIssuance", Guid = "B7F4CC5A-3400-4A1A-BD0F-D3202DDB36E5";
};

/// Puts new pieces in the place of chips, but leaves it to the caller to remove the chip.
class ICellObjectCustomIssuanceBoardComponent : public BoardComponent<CellObjectCustomIssuanceBoardComponentData> {
public:
    struct Result {
        IChipCellObject* OldObject = nullptr;
        ICellObject* Object = nullptr; // null: there was no place
    };

    ICellObjectCustomIssuanceBoardComponent(const Origin& origin,
                                            const CellObjectCustomIssuanceBoardComponentFeature& feature);

    /// Creates a piece at once, but not in the place of a chip of the same colour. `lock` locks the player's input,
    /// gravity in the cell and the colour of the piece until the caller releases it.
    Result TryIssueImmediateFromPosition(const ICellObjectData& data, std::shared_ptr<ReleasableLock> lock);

    /// Keeps a chip from being replaced until ReleaseReservedChip().
    void ReserveChip(const IChipCellObject& chip) { reserved.push_back(&chip); }
    void ReleaseReservedChip(const IChipCellObject& chip) { std::erase(reserved, &chip); }

private:
    const IssuancePlaces places;
    std::vector<const IChipCellObject*> reserved;
};

class CellObjectCustomIssuanceBoardComponentFeature
    : public BoardComponentFeature<CellObjectCustomIssuanceBoardComponentFeature,
                                   ICellObjectCustomIssuanceBoardComponent> {
public:
    static constexpr std::string_view Guid = "83CC5188-B19E-4BA5-9646-418FCD6638F2";
    std::vector<EntityTypeId> LowPriority; // special pieces; new pieces appear away from them if possible

    std::uint8_t Version() const override { return 1; }
};

} // namespace Puzzle::Match3
