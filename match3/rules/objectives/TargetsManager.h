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

/// Makes seekers treat objects like goals, although no goal asks for them.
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

/// Rates how much a hit on each cell is worth, for seekers and others that choose their targets. Also knows which cells
/// are reserved, because something flies to them.
class ITargetsManagerBoardComponent : public BoardComponent<TargetsManagerBoardComponentData> {
public:
    using Positions = std::vector<CellPosition>;
    struct Weight {
        CellPosition Position;
        std::int32_t Value = 0;
    };

    /// True at the end of a level, when only the special priorities of elements count. Today these are all 0.
    bool UseSpecialTargetPriority = false;

    /// If true, each GetTarget() removes the first cell from `CustomPriorityList` and returns it without any checks,
    /// until the list is empty.
    bool UseCustomPriorityList = false;
    Positions CustomPriorityList;

    explicit ITargetsManagerBoardComponent(const Origin& origin);

    /// Returns null as long as the component is not initialised: in the editor, and for objects that a level begins
    /// with.
    static ITargetsManagerBoardComponent* Of(Game& game);

    /// Ratings of the cells, in the order of Board::AllCells(). Empty until the level has run for a moment.
    std::span<const Weight> Weights() const { return weights; }

    /// Returns the best cells that can still be reserved. With `isRandom`, the choice among equally good cells is
    /// random.
    Positions GetPrioritizedTargetsList(int count, std::span<const CellPosition> ignoreList, bool isRandom);

    /// Returns the cells that an effect hits if it starts in a certain cell.
    using CellRange = std::function<std::vector<const Cell*>(const Cell&)>;

    /// Returns the start cells from which an effect with this range hits the cells that are worth most in total.
    Positions GetPrioritizedTargets(const CellRange& cellRange, std::span<const CellPosition> ignoreList) const;

    /// Returns a random one of GetPrioritizedTargets(), or `Invalid` if there is none.
    CellPosition GetPrioritizedTarget(const CellRange& cellRange, std::span<const CellPosition> ignoreList);
    static CellRange RangeOf(CellNeighbours area);

    /// Returns the best cell, or the first cell of the board if there is none.
    CellPosition GetTarget(std::span<const CellPosition> ignoreList, bool isRandom);

    /// Reserve a cell for a hit that is on its way. `onLost` is called if the target dies or is carried away before.
    void ReserveCell(CellPosition position);
    void ReserveCell(CellPosition position, std::function<void()> onLost);
    void ReleaseCell(CellPosition position);
    /// Updates the rating of a cell at once, instead of with the next regular update of all cells. Until that update,
    /// the rating leaves out what a hit is worth for elements above the cell.
    void ForceUpdateCell(CellPosition position);
    bool IsReserved(CellPosition position) const;

    /// Must be called when a reserved hit has landed.
    void DamageCell(CellPosition position);

    /// Whether the target that was reserved in this cell has died.
    bool IsDieTarget(const Cell* cell) const;

    void RegisterOverrider(const ICellObjectPriorityOverrider& overrider) { overriders.push_back(&overrider); }
    void UnregisterOverrider(const ICellObjectPriorityOverrider& overrider);

    /// Queues a search for a target. Only a few of them run in each tick.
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
    EntropySource random; // separate, so that targets don't change the game's random numbers
    DeltaTime tillRecalculation;
    bool wasStable = false;
};

class TargetsManagerBoardComponentFeature
    : public BoardComponentFeature<TargetsManagerBoardComponentFeature, ITargetsManagerBoardComponent> {
public:
    static constexpr std::string_view Guid = "73A2C824-7A2E-4427-B74D-D22B7A877112";
};

} // namespace Puzzle::Match3
