#pragma once

#include "match3/rules/playing/GameStartItem.h"
#include "puzzle/game/Features.h"
#include "puzzle/values/ValueRef.h"

#include <functional>
#include <memory>
#include <optional>
#include <vector>

/// Puts pieces onto the board that no spawner has made: the boosters that a player brings along, the gifts of elements.
namespace Puzzle::Match3 {

class CellObjectIssuanceBoardComponentFeature;
class IChipCellObject;

/// Chooses where a piece lands: away from bonus pieces if possible, and on a piece that is a goal or in a cell without
/// boosters only when nothing better is left.
class IssuancePlaces {
public:
    using Test = std::function<bool(const IChipCellObject&)>;

    struct Place {
        Puzzle::Cell* Cell = nullptr;    // null: there is none
        IChipCellObject* Chip = nullptr; // in whose place it comes; null: the cell is empty
    };

    explicit IssuancePlaces(std::vector<EntityTypeId> bonusPieces) : bonusPieces(std::move(bonusPieces)) {}

    /// One of the best at random, among the chips that pass the test.
    Place Find(Game& game, const Test& test = nullptr) const;

    /// A bonus piece is on its way there. For those that come after it, it is as if it had arrived.
    void Await(const Cell& cell) { awaiting.push_back(&cell); }
    void Arrive(const Cell& cell) { std::erase(awaiting, &cell); }
    bool AreAwaited() const { return !awaiting.empty(); }

private:
    enum Rank { FarFromBonus, DiagonalToBonus, BesideBonus, Goal, NoBooster, Empty, RankCount };

    Rank RankOf(const Cell& cell, const IChipCellObject& chip) const;
    bool HasBonusPiece(const Cell* cell) const;

    std::vector<EntityTypeId> bonusPieces;
    std::vector<const Cell*> awaiting;
};

/// Destroys the chip in whose place a piece comes. It leaves without its long animation, and leaves no fireball.
void MakeRoomForPiece(IChipCellObject& chip, const IEntity* source, bool disableVfx);

struct CellObjectIssuanceData {
    int Priority = 0; // the lower, the earlier
    std::shared_ptr<ICellObjectData> CellObjectData;
};

class CellObjectIssuanceBoardComponentData : public BoardComponentData<CellObjectIssuanceBoardComponentData> {
public:
    static constexpr std::string_view Name = "CellObjectIssuance", Guid = "4A82E5B7-6221-42CE-A0AD-3F3630A950DD";

protected:
    bool EqualsByContent(const IEntityData&) const override { return false; }
};

/// Destroys the chip in whose place a piece comes. Pieces that can wait come one by one while the board is at rest.
class ICellObjectIssuanceBoardComponent : public BoardComponent<CellObjectIssuanceBoardComponentData>,
                                          public IGameStartItem {
public:
    /// A piece that had to wait has come.
    mutable Base::Signal<const ICellObject&> CellObjectSpawnedObserver;

    /// A piece comes from another cell. Who shows it releases the lock, if there is one, when it has arrived.
    mutable Base::Signal<const ICellObject&, CellPosition, const std::shared_ptr<ReleasableLock>&>
        CellObjectSpawnedFromPosition;

    ICellObjectIssuanceBoardComponent(const Origin& origin, const CellObjectIssuanceBoardComponentFeature& feature);

    int IssuanceDurationMilliseconds() const { return spawnDuration; }

    /// For the next moment of rest.
    void PutIssuance(CellObjectIssuanceData data) { pool.push_back(std::move(data)); }

    /// Now, whatever the board does, as if it came from `position`. Null when there is no place.
    ICellObject* IssueImmediateFromPosition(const ICellObjectData& data, CellPosition position,
                                            std::shared_ptr<ReleasableLock> lock = nullptr,
                                            bool useCustomFlyAnimation = false);

    /// Now and there, beside whatever stands in the cell.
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
    const int spawnDuration, delaySpawn;
    std::vector<CellObjectIssuanceData> pool;
    std::function<void()> onProcessEnd;
    Time activateTime;
    bool isGameStarted = false;
};

class CellObjectIssuanceBoardComponentFeature
    : public BoardComponentFeature<CellObjectIssuanceBoardComponentFeature, ICellObjectIssuanceBoardComponent> {
public:
    static constexpr std::string_view Guid = "90A2F6B3-F315-42DF-AAD8-513DDE4FC9D2";

    // Milliseconds: for how long the player has to wait for each piece, and each piece for the next.
    ValueRef<int> SpawnDuration = 500, DelaySpawn = 100;
    std::vector<EntityTypeId> LowPriority; // bonus pieces

    std::uint8_t Version() const override { return 1; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
};

class CellObjectCustomIssuanceBoardComponentFeature;

class CellObjectCustomIssuanceBoardComponentData
    : public BoardComponentData<CellObjectCustomIssuanceBoardComponentData> {
public:
    static constexpr std::string_view Name = "CellObjectCustomIssuance", Guid = "B7F4CC5A-3400-4A1A-BD0F-D3202DDB36E5";
};

/// Leaves the chip in whose place a piece comes to whoever asked for it.
class ICellObjectCustomIssuanceBoardComponent : public BoardComponent<CellObjectCustomIssuanceBoardComponentData> {
public:
    struct Result {
        IChipCellObject* OldObject = nullptr;
        ICellObject* Object = nullptr; // null: there was no place
    };

    ICellObjectCustomIssuanceBoardComponent(const Origin& origin,
                                            const CellObjectCustomIssuanceBoardComponentFeature& feature);

    /// Not in place of a chip of the same colour. The lock holds the player, the cell and the colour of the piece.
    Result TryIssueImmediateFromPosition(const ICellObjectData& data, std::shared_ptr<ReleasableLock> lock);

    /// A reserved chip keeps its place.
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
    std::vector<EntityTypeId> LowPriority; // bonus pieces

    std::uint8_t Version() const override { return 1; }
};

} // namespace Puzzle::Match3
