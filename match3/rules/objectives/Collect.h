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

/// Takes pieces that leave the board: a goal, a bank.
class IPriorityCollectObject {
public:
    /// The higher, the earlier it is asked.
    virtual int UpdatePriority() const = 0;

    /// Where views let the pieces fly.
    virtual const IEntity* GetObserver() const = 0;

    /// Whether it wants pieces of this kind.
    virtual bool IsNeedCollect(const IEntityData& data) const = 0;

    /// Takes a piece that has left the board, and says whether it did.
    virtual bool TryCollectCellObject(ICellObject& object) = 0;

protected:
    ~IPriorityCollectObject() = default;
};

class CollectComponentData : public BoardComponentData<CollectComponentData> {
public:
    static constexpr std::string_view Name = "CollectBoard", Guid = "AA4AF001-02AE-4327-A68B-13884793354F";
};

/// Hands each piece that is destroyed to the first collector who wants it, and lets like pieces of a match set off one
/// after the other, the faster the more there are.
class ICollectBoardComponent : public BoardComponent<CollectComponentData> {
public:
    using DelayHandler = std::function<void(int milliseconds)>;

    ICollectBoardComponent(const Origin& origin, const CollectBoardComponentFeature& feature)
        : BoardComponent(origin), feature(feature) {}

    /// Those of one priority are shuffled each time.
    void Register(IPriorityCollectObject& collector);
    void Unregister(IPriorityCollectObject& collector);

    /// The lock holds the cell of a piece that has died. It is released when it is the turn of that piece to set off,
    /// or at once when nobody collects its kind.
    void RegisterCollectLock(std::shared_ptr<const IEntityData> data, std::shared_ptr<ReleasableLock> lock);

    /// Who will collect pieces of this kind, or null.
    const IPriorityCollectObject* TryCollect(const IEntityData& data) const;

    /// How long the latest piece of this kind waits. The handler is told when more of them make it go faster.
    int GetDelay(const IEntityData& data, DelayHandler onChange = nullptr) const;

    void Tick(DeltaTime dt) override;
    void AddState(StateDigest& digest) const override;

protected:
    void OnInit() override;

private:
    /// Like pieces that died at about the same time.
    struct Group {
        std::shared_ptr<const IEntityData> Kind;
        DeltaTime TillClosed, TillNext;
        DeltaTime Interval; // from one piece to the next
        int CollectDelay = 0;
        std::deque<std::shared_ptr<ReleasableLock>> Locks;
        mutable std::vector<DelayHandler> Handlers;
    };

    void AddLock(Group& group, std::shared_ptr<ReleasableLock> lock);
    bool LetNextGo(Group& group); // whether that was the last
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
    ValueRef<int> CollectIntervalDenominator = 5; // how much shorter it gets with each piece
    ValueRef<int> StackCollectDelay = 200;        // how long pieces join the same group

    bool WorkInEditor() const override { return true; }
};

} // namespace Puzzle::Match3
