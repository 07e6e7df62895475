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

/// The name of the elements that the group is about: that of the first.
std::string_view TypeIdOf(const CellObjectGroupData& group);

/// Why an objective has changed.
struct LevelObjectiveUpdateData {
    std::vector<const ICellObject*> ReasonToIncrement; // the pieces that were collected
    bool ShouldAnimate = false;
};

/// A goal of the level, or a limit such as its moves: so many pieces of one kind. It takes them as they leave the
/// board, and tells once a tick what has changed.
class ILevelObjective : public IPriorityCollectObject {
public:
    /// The data is null when no piece and nobody from outside was the reason.
    mutable Base::Signal<const ILevelObjective&, const LevelObjectiveUpdateData*> Updated;

    ILevelObjective(Game& game, std::shared_ptr<const CellObjectGroupData> group)
        : game(game), group(std::move(group)) {}
    ILevelObjective(const ILevelObjective&) = delete;
    virtual ~ILevelObjective() = default;

    virtual LevelObjectiveType ObjectiveType() const = 0;

    /// What is left to collect, or what has been collected if the goal `CountsUp`.
    int Progress() const { return progress; }

    /// -1 as long as nobody knows.
    int InitialValue() const { return initialValue; }
    ObjectiveState State() const { return state; }
    const CellObjectGroupData& EntityData() const { return *group; }

    /// When play starts.
    virtual void Init() = 0;
    virtual void Tick() = 0;

    /// Given or bought from outside.
    virtual void SetProgressExternal(int newCount, bool shouldAnimate) = 0;

    /// Whether the goal counts what has been collected, without an end. Other goals count down to 0.
    virtual bool CountsUp() const { return false; }

    int UpdatePriority() const override { return 0; }
    const IEntity* GetObserver() const override;
    bool IsNeedCollect(const IEntityData& data) const override;
    bool TryCollectCellObject(ICellObject& object) override;

    void AddState(StateDigest& digest) const;

protected:
    /// Sets it going with what there is to count, without telling anybody.
    void Start(int newInitialValue, int newCount, ObjectiveState newState);
    void UpdateProgress(ObjectiveState newState, const LevelObjectiveUpdateData* data);

    /// The data is there if any piece was collected since the last time.
    void TellCollected(ObjectiveState newState);

    const CellObjectCache& FindMembers() const;
    const CellObjectCache& FindSpawners() const; // of members
    std::unique_ptr<ICellObjectCounter> CountMembers() const;

    Game& game;
    const std::shared_ptr<const CellObjectGroupData> group;
    int initialValue = -1;
    int count = 0; // the coming progress
    std::vector<const ICellObject*> collected;

private:
    int progress = 0;
    ObjectiveState state = ObjectiveState::InProgress;
};

/// What a level keeps of an objective.
class ILevelObjectiveData : public OrderedSerializer::IVersionedData {
public:
    std::shared_ptr<CellObjectGroupData> CellObjectGroup = std::make_shared<CellObjectGroupData>();

    /// It belongs to the game.
    virtual ILevelObjective* BuildObjective(Game& game) const = 0;
};

/// So many of a kind. The moves of a level are this as well: a token is collected with each of them.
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

/// All of a kind that are on the board and that may still come.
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

/// As many as the moves allow.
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

/// Measures how far an objective has got. One whose pieces take several hits each and never come anew is measured in
/// hits.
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
