#pragma once

#include "match3/rules/elements/CellReservation.h"
#include "puzzle/board/CellNeighbours.h"
#include "puzzle/game/Features.h"

#include <deque>
#include <functional>
#include <optional>
#include <span>
#include <vector>

namespace Puzzle::Match3 {

class ILevelObjectivesBoardComponent;
class IStabilityBoardComponent;

/// Treats objects as goals that no goal asks for.
class ICellObjectPriorityOverrider {
public:
    virtual bool IsInTargets(const ICellObject& cellObject) const = 0;

protected:
    ~ICellObjectPriorityOverrider() = default;
};

class TargetsManagerBoardComponentData : public BoardComponentData<TargetsManagerBoardComponentData> {
public:
    static constexpr std::string_view Name = "TargetsManager", Guid = "6646705D-CBE9-4008-8488-E8C7F384A087";

protected:
    bool EqualsByContent(const IEntityData&) const override { return false; }
};

/// Knows how much each cell is worth to whoever can choose what to hit, and who is on the way to it.
class ITargetsManagerBoardComponent : public BoardComponent<TargetsManagerBoardComponentData> {
public:
    using Positions = std::vector<CellPosition>;
    struct Weight {
        CellPosition Position;
        std::int32_t Value = 0;
    };

    /// At the end of a level only the special priorities of elements count.
    bool UseSpecialTargetPriority = false;

    /// While this is on, `GetTarget` hands out the custom list first, without any further question.
    bool UseCustomPriorityList = false;
    Positions CustomPriorityList;

    explicit ITargetsManagerBoardComponent(const Origin& origin);

    /// Null as long as nobody has weighed the cells: in the editor, and for what a level begins with.
    static ITargetsManagerBoardComponent* Of(Game& game);

    /// By the columns of the board. Empty until the level has run for a moment.
    std::span<const Weight> Weights() const { return weights; }

    /// The best cells that still take a hit. A random choice is one among the best if there are more than enough.
    Positions GetPrioritizedTargetsList(int count, std::span<const CellPosition> ignoreList, bool isRandom);

    /// The cells that something would hit if it went off in a certain one.
    using CellRange = std::function<std::vector<const Cell*>(const Cell&)>;

    /// The cells from which it hits what is worth most.
    Positions GetPrioritizedTargets(const CellRange& cellRange, std::span<const CellPosition> ignoreList) const;

    /// One of them, or `Invalid`.
    CellPosition GetPrioritizedTarget(const CellRange& cellRange, std::span<const CellPosition> ignoreList);
    static CellRange RangeOf(CellNeighbours area);

    /// The best cell. Without any it is the first of the board.
    CellPosition GetTarget(std::span<const CellPosition> ignoreList, bool isRandom);

    void ReserveCell(CellPosition position);
    void ReserveCell(CellPosition position, std::function<void()> release);
    void ReleaseCell(CellPosition position);
    void ForceUpdateCell(CellPosition position);
    bool IsReserved(CellPosition position) const;

    /// One of the hits has landed.
    void DamageCell(CellPosition position);

    /// Whether there is nothing left to hit there for the one who has reserved it.
    bool IsDieTarget(const Cell* cell) const;

    void RegisterOverrider(const ICellObjectPriorityOverrider& overrider) { overriders.push_back(&overrider); }
    void UnregisterOverrider(const ICellObjectPriorityOverrider& overrider);

    /// Searches for targets wait here, so that not too many run in one tick.
    void Schedule(std::function<void()> action) { schedule.push_back(std::move(action)); }

    void Tick(DeltaTime dt) override;
    void AddState(StateDigest& digest) const override;

protected:
    void OnInit() override;

private:
    void Recalculate();
    void AddColumnBonus(std::size_t index, std::int32_t priority);
    void RunSchedule();
    std::int32_t PriorityOf(const ICellObject& object) const;
    std::int32_t WeightOf(Cell& cell) const;

    const ILevelObjectivesBoardComponent* levelObjectives = nullptr;
    const IStabilityBoardComponent* stability = nullptr;
    std::optional<RichCellReservationManager> reservations;
    std::vector<const ICellObjectPriorityOverrider*> overriders;
    std::vector<Weight> weights;
    std::vector<std::int32_t> columnBonus;
    std::deque<std::function<void()>> schedule;
    EntropySource random; // choices of targets do not disturb the random numbers of the game
    DeltaTime tillRecalculation;
    bool isSuspended = false;
};

class TargetsManagerBoardComponentFeature
    : public BoardComponentFeature<TargetsManagerBoardComponentFeature, ITargetsManagerBoardComponent> {
public:
    static constexpr std::string_view Guid = "73A2C824-7A2E-4427-B74D-D22B7A877112";
};

} // namespace Puzzle::Match3
