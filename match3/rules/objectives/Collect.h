#pragma once

#include "puzzle/game/Features.h"
#include "puzzle/locks/LockStack.h"
#include "puzzle/values/ValueRef.h"

#include <deque>
#include <functional>
#include <memory>
#include <vector>

namespace Puzzle::Match3 {

class CollectBoardComponentFeature;

/// Collector of destroyed pieces: a goal of the level, or an element such as a bank.
class IPriorityCollectObject {
public:
    /// Collectors with a higher number are asked first.
    virtual int UpdatePriority() const = 0;

    /// Returns the object to which views let the collected pieces fly.
    virtual const IEntity* GetObserver() const = 0;

    /// Whether the collector wants pieces like this one.
    virtual bool IsNeedCollect(const IEntityData& data) const = 0;

    /// Collects a piece that has left the board. Returns false if the collector doesn't want it.
    virtual bool TryCollectCellObject(ICellObject& object) = 0;

protected:
    ~IPriorityCollectObject() = default;
};

class CollectComponentData : public BoardComponentData<CollectComponentData> {
public:
    static constexpr std::string_view Name = "CollectBoard", Guid = "AA4AF001-02AE-4327-A68B-13884793354F";
};

/// Gives each destroyed piece to the first collector that wants it. Also delays equal pieces, so that they fly to their
/// collector one after the other; the more there are, the faster they follow each other.
class ICollectBoardComponent : public BoardComponent<CollectComponentData> {
public:
    using DelayHandler = std::function<void(int milliseconds)>;

    ICollectBoardComponent(const Origin& origin, const CollectBoardComponentFeature& feature)
        : BoardComponent(origin), feature(feature) {}

    /// Adds a collector, and shuffles the order of collectors with the same priority.
    void Register(IPriorityCollectObject& collector);
    void Unregister(IPriorityCollectObject& collector);

    /// Called for a piece that has died, with the lock on its cell. Releases the lock when the piece may fly to its
    /// collector, or at once if no collector wants it.
    void RegisterCollectLock(std::shared_ptr<const IEntityData> data, std::shared_ptr<ReleasableLock> lock);

    /// Returns the collector that will get pieces like this one, or null.
    const IPriorityCollectObject* TryCollect(const IEntityData& data) const;

    /// Returns how many milliseconds the latest piece like this one waits before it flies to its collector. `onChange`
    /// is called with a new delay if further pieces shorten it.
    int GetDelay(const IEntityData& data, DelayHandler onChange = nullptr) const;

    void Tick(DeltaTime dt) override;
    void AddState(StateDigest& digest) const override;

protected:
    void OnInit() override;

private:
    /// Equal pieces that died at about the same time.
    struct Group {
        std::shared_ptr<const IEntityData> Kind;
        DeltaTime TillClosed, TillNext;
        DeltaTime Interval; // from one piece to the next
        int CollectDelay = 0;
        std::deque<std::shared_ptr<ReleasableLock>> Locks;
        mutable std::vector<DelayHandler> Handlers;
    };

    void AddLock(Group& group, std::shared_ptr<ReleasableLock> lock);
    /// Releases the oldest lock of the group if its time has come.
    static void ReleaseNextIfDue(Group& group);
    const Group* FindGroup(const IEntityData& data) const;

    const CollectBoardComponentFeature& feature;
    std::vector<IPriorityCollectObject*> collectors;
    std::vector<Group> open, closed; // closed ones take no more pieces
};

class CollectBoardComponentFeature
    : public BoardComponentFeature<CollectBoardComponentFeature, ICollectBoardComponent> {
public:
    static constexpr std::string_view Guid = "722C185D-655F-476A-8539-5BA98A149A4D";

    // Milliseconds. They are not stored.
    ValueRef<int> CollectIntervalMin = 25, CollectIntervalMax = 100;
    ValueRef<int> CollectIntervalDenominator = 5; // by which each piece beyond five shortens the interval
    ValueRef<int> StackCollectDelay = 200;        // how long a group takes more pieces, from its first one

    bool WorkInEditor() const override { return true; }
};

} // namespace Puzzle::Match3
