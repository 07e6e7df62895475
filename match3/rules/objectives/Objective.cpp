/*
 * Tracks how far each goal has been reached and tells listeners about it. Collecting a piece
 * changes `count` at once and remembers the piece; the next Tick() copies `count` to `progress`
 * and raises Updated with the pieces gathered since the last report. Init() has to run before
 * Tick(), because it looks up the caches and counters that Tick() reads and registers the goal for
 * collecting. The serialized records further down create the matching objective, and
 * ObjectiveCounter measures what is left of a goal, by health where the pieces have it.
 */
#include "match3/rules/objectives/Objective.h"

#include "match3/rules/elements/GameCache.h"
#include "match3/rules/elements/Health.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/spawning/GlobalEmitConfigure.h"
#include "match3/rules/spawning/Spawner.h"
#include "puzzle/diagnostics/Debug.h"
#include "puzzle/game/StateDigest.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

namespace Puzzle::Match3 {

namespace {

const CellObjectCache& FindObjects(Game& game, CellObjectCache::Predicate predicate) {
    return game.Board().GetComponent<IGameCacheBoardComponent>()->ConstructActiveCellObjectCache(std::move(predicate));
}

// The predicate shares ownership of the group, so the cache can go on using it after the caller
// has returned.
const CellObjectCache& FindMembersOf(Game& game, std::shared_ptr<const CellObjectGroupData> group) {
    return FindObjects(game, [group = std::move(group)](const ICellObject& o) { return group->Contains(o.GetData()); });
}

// Returns 0 if the board has no such component; callers treat that as no limit.
int SpawnLimitOf(Game& game, const CellObjectGroupData& group) {
    const auto* emission = game.Board().GetComponent<IGlobalEmitConfigureBoardComponent>();
    return emission ? emission->GetBoardObjectSpawnLimit(group) : 0;
}

// Counts down from a given number. Whether enough pieces exist doesn't matter for completion, only
// for the state shown meanwhile.
class CollectNCellObjectsObjective final : public ILevelObjective {
public:
    CollectNCellObjectsObjective(Game& game, std::shared_ptr<const CellObjectGroupData> group, int numberToCollect)
        : ILevelObjective(game, std::move(group)) {
        // Set here as well as in Start(), so that the number can be read from an objective that is
        // never initialised, as in the editor.
        initialValue = count = numberToCollect;
    }

    LevelObjectiveType ObjectiveType() const override { return LevelObjectiveType::CollectNObjects; }

    void Init() override {
        members = &FindMembers();
        spawners = &FindSpawners();
        // Needs `spawners` to be set already, since the state of a goal of 0 depends on it.
        Start(count, StateUntilNextTick());
    }

    void Tick() override {
        // With 5 pieces still to collect and none on the board, the state is CompletedInRegion; it
        // returns to InProgress once a piece appears.
        ReportCollected(count < 1          ? ObjectiveState::Completed
                        : members->Count() ? ObjectiveState::InProgress
                                           : ObjectiveState::CompletedInRegion);
    }

    void SetProgressExternal(int newCount, bool shouldAnimate) override {
        count = newCount;
        // The list of pieces stays empty, which tells listeners that nothing was collected. Pieces
        // already waiting in `collected` go out with the next Tick().
        const LevelObjectiveUpdateData data{{}, shouldAnimate};
        UpdateProgress(StateUntilNextTick(), &data);
    }

private:
    ObjectiveState StateUntilNextTick() const {
        return count > 0 || spawners->Count() ? ObjectiveState::Initialized : ObjectiveState::Completed;
    }

    const CellObjectCache *members = nullptr, *spawners = nullptr;
};

// Asks for all pieces of the group. The counter is the authority: Tick() overwrites what
// collecting has done to `count`. The goal is reached when no piece is left and no object on the
// board can spawn one.
class CollectAllCellObjectsObjective final : public ILevelObjective {
public:
    using ILevelObjective::ILevelObjective;

    LevelObjectiveType ObjectiveType() const override { return LevelObjectiveType::CollectAllObjects; }

    void Init() override {
        counter = MakeMemberCounter();
        spawners = &FindSpawners();
        const int total = counter->Count();
        Start(total, total > 0 || spawners->Count() ? ObjectiveState::Initialized : ObjectiveState::Completed);
    }

    void Tick() override {
        count = counter->Count();
        const bool isOver = count == 0 && !spawners->Count();
        // lastCount starts at 0, so a level with 12 pieces reports InProgress in its first tick.
        if (count != std::exchange(lastCount, count))
            return ReportCollected(isOver ? ObjectiveState::Completed : ObjectiveState::InProgress);
        // The total is unchanged, for example because one piece was collected and another
        // appeared. The pieces are dropped so that they don't turn up in a later report.
        collected.clear();
        // Covers the case where the last spawner goes after the last piece: the count stays 0, but
        // the goal is now complete.
        if (isOver) UpdateProgress(ObjectiveState::Completed, nullptr);
    }

    void SetProgressExternal(int, bool) override {
        throw std::logic_error("The progress of this goal cannot be set: it follows from the board");
    }

private:
    std::unique_ptr<ICellObjectCounter> counter;
    const CellObjectCache* spawners = nullptr;
    int lastCount = 0;
};

// Counts collected pieces upwards from 0 without a target. It ends when the moves are used up or,
// with completeAfterCollectedAll, when the counter finds no pieces left.
class BonusLevelObjective final : public ILevelObjective {
public:
    BonusLevelObjective(Game& game, std::shared_ptr<const CellObjectGroupData> group, bool completeAfterCollectedAll)
        : ILevelObjective(game, std::move(group)), completeAfterCollectedAll(completeAfterCollectedAll) {}

    LevelObjectiveType ObjectiveType() const override { return LevelObjectiveType::BonusObjective; }
    bool CountsUp() const override { return true; }

    void Init() override {
        // Null if no losing objective counts the moves; Tick() then assumes that moves remain.
        moves = game.Board().GetComponent<ILevelObjectivesBoardComponent>()->UserActionObjective();
        counter = MakeMemberCounter();
        Start(0, ObjectiveState::Initialized);
    }

    void Tick() override {
        const bool hasMoves = !moves || moves->Progress() != 0;
        // Goes on only if pieces were collected, or if the moves have run out and the goal is not
        // over yet. In the second case `data` below has an empty list.
        if (collected.empty() && (isOver || hasMoves)) return;
        isOver = completeAfterCollectedAll ? counter->Count() == 0 : !hasMoves;
        const LevelObjectiveUpdateData data{std::exchange(collected, {})};
        UpdateProgress(isOver ? ObjectiveState::Completed : ObjectiveState::InProgress, &data);
    }

    /// `Updated` follows with the next collected piece, or when the moves are used up.
    void SetProgressExternal(int newCount, bool) override { count = newCount; }

private:
    const bool completeAfterCollectedAll;
    const ILevelObjective* moves = nullptr;
    std::unique_ptr<ICellObjectCounter> counter;
    bool isOver = false;
};

// Has to be called before the first field is read, so that data of version 0 is rejected and not
// misread.
void RefuseFirstVersion(const OrderedSerializer::IOrderedSerializer& s, const char* name) {
    if (s.Version() == 0) throw std::runtime_error(std::string("can't deserialize ") + name + " version 0");
}

} // namespace

// Lets the first member stand for the whole group. The result is empty if the group has no members
// or the first one is null.
std::string_view TypeIdOf(const CellObjectGroupData& group) {
    auto& members = group.CellObjectDatas();
    return !members.empty() && members[0] ? members[0]->TypeId() : std::string_view();
}

const IEntity* ILevelObjective::GetObserver() const {
    return game.Board().GetComponent<ILevelObjectivesBoardComponent>();
}

bool ILevelObjective::IsNeedCollect(const IEntityData& data) const {
    // A goal that counts down stops accepting pieces at 0: with 1 left, the second of two pieces
    // collected in the same tick is refused. One that counts up accepts any number.
    return (CountsUp() || count > 0) && group->Contains(data);
}

bool ILevelObjective::TryCollectCellObject(ICellObject& object) {
    if (!IsNeedCollect(object.GetData())) return false;
    count += CountsUp() ? 1 : -1;
    collected.push_back(&object);
    return true;
}

// Sets all three numbers alike and raises nothing, so the level starts without a reported change.
// Registers last, when the values are in place.
void ILevelObjective::Start(int value, ObjectiveState newState) {
    initialValue = progress = count = value;
    state = newState;
    game.Board().GetComponent<ICollectBoardComponent>()->Register(*this);
}

// Does nothing if neither number nor state differs from the last report. The new values are stored
// before the signal, so listeners can read them from the objective. `data` may live on the
// caller's stack and is meant for the duration of the call.
void ILevelObjective::UpdateProgress(ObjectiveState newState, const LevelObjectiveUpdateData* data) {
    if (progress == count && state == newState) return;
    progress = count;
    state = newState;
    Updated.Raise(*this, data);
}

void ILevelObjective::ReportCollected(ObjectiveState newState) {
    if (collected.empty()) return UpdateProgress(newState, nullptr);
    // Empties the list before listeners run, so a piece that one of them collects goes into the
    // next report.
    const LevelObjectiveUpdateData data{std::exchange(collected, {})};
    UpdateProgress(newState, &data);
}

const CellObjectCache& ILevelObjective::FindMembers() const { return FindMembersOf(game, group); }

// Spawners are matched by the type they make, which is compared with each member of the group and
// not just the first.
const CellObjectCache& ILevelObjective::FindSpawners() const {
    return FindObjects(game, [group = group](const ICellObject& object) {
        const auto* spawner = object.TryGetOwnParameter<SpawnerFeatureParameter>();
        return spawner && std::ranges::any_of(group->CellObjectDatas(), [&](auto& member) {
                   return member && member->TypeId() == spawner->TypeIdOfObjectToSpawn;
               });
    });
}

// A limit below 1 means that only the pieces on the board count.
std::unique_ptr<ICellObjectCounter> ILevelObjective::MakeMemberCounter() const {
    const int limit = SpawnLimitOf(game, *group);
    if (limit < 1) return std::make_unique<CellObjectsOnBoardCounter>(FindMembers());
    return std::make_unique<CellObjectLimitedSpawnCounter>(FindMembers(), limit);
}

// `count` and `progress` differ between collecting a piece and the next Tick(), so both belong to
// the state.
void ILevelObjective::AddState(StateDigest& digest) const {
    digest.Add(count);
    digest.Add(progress);
    digest.Add(static_cast<int>(state));
}

CollectNCellObjectsObjectiveData::CollectNCellObjectsObjectiveData(std::int32_t numberToCollect,
                                                                   std::shared_ptr<CellObjectGroupData> group)
    : NumberToCollect(numberToCollect) {
    // The group is a member of the base class and so can't be set in the initialiser list.
    CellObjectGroup = std::move(group);
}

ILevelObjective* CollectNCellObjectsObjectiveData::BuildObjective(Game& game) const {
    return game.Make<CollectNCellObjectsObjective>(game, CellObjectGroup, NumberToCollect);
}

void CollectNCellObjectsObjectiveData::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    RefuseFirstVersion(s, "CollectNCellObjectsObjectiveData");
    s.AddAny(NumberToCollect);
    s.AddRequired(CellObjectGroup);
}

CollectAllCellObjectsObjectiveData::CollectAllCellObjectsObjectiveData(std::shared_ptr<CellObjectGroupData> group) {
    CellObjectGroup = std::move(group);
}

ILevelObjective* CollectAllCellObjectsObjectiveData::BuildObjective(Game& game) const {
    return game.Make<CollectAllCellObjectsObjective>(game, CellObjectGroup);
}

void CollectAllCellObjectsObjectiveData::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    RefuseFirstVersion(s, "CollectAllCellObjectsObjectiveData");
    s.AddRequired(CellObjectGroup);
}

BonusLevelObjectiveData::BonusLevelObjectiveData(std::shared_ptr<CellObjectGroupData> group,
                                                 bool completeAfterCollectedAll)
    : CompleteAfterCollectedAll(completeAfterCollectedAll) {
    CellObjectGroup = std::move(group);
}

ILevelObjective* BonusLevelObjectiveData::BuildObjective(Game& game) const {
    return game.Make<BonusLevelObjective>(game, CellObjectGroup, CompleteAfterCollectedAll);
}

// Version 0 is accepted here, unlike in the other two records; it holds the group alone, and the
// flag keeps its value.
void BonusLevelObjectiveData::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    s.AddRequired(CellObjectGroup);
    if (s.Version() >= 1) s.AddAny(CompleteAfterCollectedAll);
}

// Measures total health if the first member of the group has health and spawning has no limit,
// otherwise the progress of the goal. Three pieces with 2 health each give 6, so a hit that
// destroys nothing still shows. `measure` refers to the cache or the objective, which must outlive
// its use.
ObjectiveCounter::ObjectiveCounter(Game& game, const ILevelObjective& objective) {
    auto& group = objective.EntityData();
    auto& members = group.CellObjectDatas();
    const bool hasHealth =
        !members.empty() && members[0] && members[0]->TryGetComponent<HealthCellObjectComponentData>();
    if (hasHealth && SpawnLimitOf(game, group) == 0) {
        // The cache needs shared ownership of the group, but only a reference is at hand, hence
        // the copy.
        const CellObjectCache& cache = FindMembersOf(game, std::make_shared<CellObjectGroupData>(group));
        measure = [&cache] {
            int health = 0;
            for (ICellObject* object : cache.Objects())
                if (const auto* component = object->GetComponent<IHealthCellObjectComponent>())
                    health += component->Health();
            return health;
        };
        initialCount = count = measure();
    } else {
        measure = [&objective] {
            Debug::Log([&] { return "ObjectBasedObjectiveCounter.Update=" + std::to_string(objective.Progress()); });
            return objective.Progress();
        };
        // Starts from the full number even if part of the goal has been reached; `measure` gives
        // the current one.
        initialCount = count = objective.InitialValue();
    }
}

} // namespace Puzzle::Match3
