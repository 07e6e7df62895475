#pragma once

#include "puzzle/board/PlacedObject.h"
#include "puzzle/game/TypeLookupCache.h"
#include "puzzle/geometry/CellPosition.h"

#include <memory>
#include <span>
#include <vector>

namespace Puzzle {

enum class CellObjectBehaviour : std::int32_t {
    Single = 0,
    Master = 1, // the main part of an object that covers several cells
    Slave = 2,  // one of its other parts
};

/// Base class of everything that stands in a cell: pieces, what lies over and under them, spawners, and the parts of
/// large objects.
class ICellObject : public PlacedObject<InCells> {
public:
    explicit ICellObject(const Origin& origin, int priority = 0);

    /// Raised when a portal has moved the object. A conveyor also raises it for its own parts, when its parcels have
    /// moved.
    mutable Base::Signal<> Teleported;
    /// Raises Teleported.
    void Portal();

    CellObjectBehaviour BehaviourType() const { return behaviour; }
    ICellObject* Master() { return master; }
    const ICellObject* Master() const { return master; }
    /// Returns the master if this object is a part, else the object itself.
    ICellObject& Whole() { return master ? *master : *this; }
    const ICellObject& Whole() const { return master ? *master : *this; }
    std::span<ICellObject* const> Slaves() { return {slaves.data(), slaves.size()}; }
    std::span<const ICellObject* const> Slaves() const { return {slaves.data(), slaves.size()}; }
    std::span<const CellOffset> SlavesOffsets() const { return {slavesOffsets.data(), slavesOffsets.size()}; }

    /// Returns the first component that is a T, or else that of the master, or null.
    template <class T>
    T* GetComponent() {
        T* component = Components().Get<T>();
        return component || !master ? component : master->GetComponent<T>();
    }
    template <class T>
    const T* GetComponent() const {
        return const_cast<ICellObject*>(this)->GetComponent<T>();
    }

    /// Returns the first parameter of the object's own feature that is a T, or null.
    template <class T>
    const T* TryGetOwnParameter() const {
        return parameterCache.Get<const T>([this] { return GetFeature().TryGetParameter<T>(); });
    }

    /// Like TryGetOwnParameter(), but falls back to the feature of the master.
    template <class T>
    const T* TryGetParameter() const {
        const T* parameter = TryGetOwnParameter<T>();
        return parameter || !master ? parameter : master->TryGetParameter<T>();
    }

    bool CanBeAttachedTo(const Cell& cell) const override;
    bool CanAttachSibling(const ICellObject& sibling) const override;

    /// Called in each tick, after the ticks of the components. Objects that override it start awake, and can stop and
    /// resume the calls by Rest() and Wake().
    virtual void OnTick(DeltaTime) {}
    void Rest() { SetAwake(ObjectBit, false); }
    void Wake() { SetAwake(ObjectBit, true); }

    /// Makes a part independent and kills it. Its offset stays in SlavesOffsets(), which no longer fits Slaves() then:
    /// do not move this object afterwards.
    void DetachSlave(ICellObject& slave);

protected:
    /// Makes the object cover further cells, each with a part of its own. All parts are created from the same record,
    /// or each from the one with its index. Must be called from `OnPreInit`.
    void MakeMaster(std::vector<CellOffset> offsets, std::shared_ptr<ICellObjectData> slaveData);
    void MakeMaster(std::vector<CellOffset> offsets, const std::vector<std::shared_ptr<ICellObjectData>>& slaveData);
    /// Makes the object a part without a master.
    void MakeSlave();

    void OnDie() override;
    void OnRelease() override;

private:
    friend Cell;
    friend Puzzle::Component<ICellObject>;

    static constexpr int ObjectBit = ComponentShape::MaxCount; // bit of the object, after those of its components

    void CheckIsStillSingle() const;
    void OnMade() override;
    void AttachSlaves() override;

    bool Tickable() const { return tickable != 0; }
    bool IsAwake() const { return awake != 0; }
    void SetAwake(int index, bool isAwake);
    void Tick(DeltaTime dt);

    std::uint64_t tickable = 0, awake = 0; // one bit per component, and `ObjectBit`
    const TypeLookupCache& parameterCache;
    CellObjectBehaviour behaviour = CellObjectBehaviour::Single;
    ICellObject* master = nullptr;
    std::vector<ICellObject*> slaves;
    std::vector<CellOffset> slavesOffsets;
};

/// Base class of concrete cell objects. Their constructors add the components:
///
///     Ice::Ice(const Origin& origin) : CellObject(origin, 10) {
///         health = Add<HealthComponent>(Data().health);
///         Add<ShakeComponent>();
///     }
template <class TData>
class CellObject : public EntityOf<ICellObject, TData> {
public:
    using EntityOf<ICellObject, TData>::EntityOf;
};

} // namespace Puzzle
