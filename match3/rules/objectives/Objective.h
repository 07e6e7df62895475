#pragma once

#include "base/EnumNames.h"
#include "base/Signal.h"
#include "match3/rules/objectives/Collect.h"
#include "puzzle/data/CellObjectGroupData.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

namespace Puzzle {
class StateDigest;
}

namespace Puzzle::Match3 {

class CellObjectCache;
class ICellObjectCounter;

enum class ObjectiveState : std::int32_t {
    Initialized = 0,
    InProgress = 1,
    CompletedInRegion = 2, // some are still to be collected, but none is on the board now
    Completed = 3,         // only this counts for the end of the level
};

enum class LevelObjectiveType : std::int32_t {
    CollectNObjects = 0,
    CollectAllObjects = 1,
    BonusObjective = 2,
    CollectCoins = 3, // for views that show coins as a goal
};
ENUM_NAMES(LevelObjectiveType, CollectNObjects, CollectAllObjects, BonusObjective, CollectCoins);

/// Returns the type of the first object in a group, which stands for the whole group.
std::string_view TypeIdOf(const CellObjectGroupData& group);

/// Why an objective has changed.
struct LevelObjectiveUpdateData {
    std::vector<const ICellObject*> ReasonToIncrement; // the pieces that were collected
    bool ShouldAnimate = false;
};

/// Goal of the level, or a limit such as its moves. It counts the pieces of a group that leave the board, and reports
/// changes once per tick.
class ILevelObjective : public IPriorityCollectObject {
public:
    /// The data is null if neither a collected piece nor SetProgressExternal() was the reason.
    mutable Base::Signal<const ILevelObjective&, const LevelObjectiveUpdateData*> Updated;

    ILevelObjective(Game& game, std::shared_ptr<const CellObjectGroupData> group)
        : game(game), group(std::move(group)) {}
    ILevelObjective(const ILevelObjective&) = delete;
    virtual ~ILevelObjective() = default;

    virtual LevelObjectiveType ObjectiveType() const = 0;

    /// Number of pieces that are left to collect; if CountsUp(), number of pieces that have been collected.
    int Progress() const { return progress; }

    /// -1 if it is not known before Init().
    int InitialValue() const { return initialValue; }
    ObjectiveState State() const { return state; }
    const CellObjectGroupData& EntityData() const { return *group; }

    /// Called when the game starts.
    virtual void Init() = 0;
    virtual void Tick() = 0;

    /// Changes the progress from outside, for example when the player has bought moves. Throws for a goal that asks for
    /// all pieces: its progress follows from the board.
    virtual void SetProgressExternal(int newCount, bool shouldAnimate) = 0;

    /// True if the goal counts the collected pieces, without a limit. Other goals count down to 0.
    virtual bool CountsUp() const { return false; }

    int UpdatePriority() const override { return 0; }
    const IEntity* GetObserver() const override;
    bool IsNeedCollect(const IEntityData& data) const override;
    bool TryCollectCellObject(ICellObject& object) override;

    void AddState(StateDigest& digest) const;

protected:
    /// Sets the initial value and state without raising Updated, and begins to collect pieces.
    void Start(int value, ObjectiveState newState);
    void UpdateProgress(ObjectiveState newState, const LevelObjectiveUpdateData* data);

    /// Updates the progress, and reports the pieces that have been collected since the last call.
    void ReportCollected(ObjectiveState newState);

    const CellObjectCache& FindMembers() const;
    const CellObjectCache& FindSpawners() const; // elements that leave members behind
    std::unique_ptr<ICellObjectCounter> MakeMemberCounter() const;

    Game& game;
    const std::shared_ptr<const CellObjectGroupData> group;
    int initialValue = -1;
    int count = 0; // next value of `progress`
    std::vector<const ICellObject*> collected;

private:
    int progress = 0;
    ObjectiveState state = ObjectiveState::InProgress;
};

/// Record of an objective in a level.
class ILevelObjectiveData : public OrderedSerializer::IVersionedData {
public:
    std::shared_ptr<CellObjectGroupData> CellObjectGroup = std::make_shared<CellObjectGroupData>();

    /// Creates the objective, which lives as long as the game.
    virtual ILevelObjective* BuildObjective(Game& game) const = 0;
};

/// Asks for a number of pieces. Also counts the moves of a level: each move creates a token, which is collected.
class CollectNCellObjectsObjectiveData
    : public OrderedSerializer::DataClass<CollectNCellObjectsObjectiveData, ILevelObjectiveData> {
public:
    static constexpr std::string_view Guid = "BD299797-9AE2-432D-B9FA-A96FDDE9C893";
    std::int32_t NumberToCollect = 0;

    CollectNCellObjectsObjectiveData() = default;
    CollectNCellObjectsObjectiveData(std::int32_t numberToCollect, std::shared_ptr<CellObjectGroupData> group);

    ILevelObjective* BuildObjective(Game& game) const override;
    std::uint8_t Version() const override { return 1; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
};

/// Asks for all pieces of a group that are on the board or may still be spawned.
class CollectAllCellObjectsObjectiveData
    : public OrderedSerializer::DataClass<CollectAllCellObjectsObjectiveData, ILevelObjectiveData> {
public:
    static constexpr std::string_view Guid = "4386BE37-C6BA-40E9-914E-FC7B7212B6CD";

    CollectAllCellObjectsObjectiveData() = default;
    explicit CollectAllCellObjectsObjectiveData(std::shared_ptr<CellObjectGroupData> group);

    ILevelObjective* BuildObjective(Game& game) const override;
    std::uint8_t Version() const override { return 1; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
};

/// Goal of a bonus level: as many pieces as the player can collect with the given moves.
class BonusLevelObjectiveData : public OrderedSerializer::DataClass<BonusLevelObjectiveData, ILevelObjectiveData> {
public:
    static constexpr std::string_view Guid = "DAD1C509-5F24-4B70-8861-793B3B2218CF";
    bool CompleteAfterCollectedAll = false;

    BonusLevelObjectiveData() = default;
    BonusLevelObjectiveData(std::shared_ptr<CellObjectGroupData> group, bool completeAfterCollectedAll);

    ILevelObjective* BuildObjective(Game& game) const override;
    std::uint8_t Version() const override { return 1; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
};

/// Measures the progress of an objective: in points of health if its pieces have health and spawners make no new ones,
/// or else in pieces.
class ObjectiveCounter {
public:
    ObjectiveCounter(Game& game, const ILevelObjective& objective);

    void Update() { count = measure(); }
    int Count() const { return count; }
    int InitialCount() const { return initialCount; }

private:
    std::function<int()> measure;
    int initialCount, count;
};

} // namespace Puzzle::Match3
