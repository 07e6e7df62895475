#pragma once

#include "puzzle/board/PlacedObject.h"
#include "puzzle/game/AnswerTable.h"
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

/// Everything that stands in a cell: chips, what lies over and under them, spawners, the parts of large things.
class ICellObject : public PlacedObject<InCells> {
public:
    explicit ICellObject(const Origin& origin, int priority = 0);

    /// Raised when a portal or a conveyor carries it.
    mutable Base::Signal<> Teleported;
    void Portal();

    CellObjectBehaviour BehaviourType() const { return behaviour; }
    ICellObject* Master() { return master; }
    const ICellObject* Master() const { return master; }
    /// What it is a part of, or itself.
    ICellObject& Whole() { return master ? *master : *this; }
    const ICellObject& Whole() const { return master ? *master : *this; }
    std::span<ICellObject* const> Slaves() { return {slaves.data(), slaves.size()}; }
    std::span<const ICellObject* const> Slaves() const { return {slaves.data(), slaves.size()}; }
    std::span<const CellOffset> SlavesOffsets() const { return {slavesOffsets.data(), slavesOffsets.size()}; }

    /// The first component that is a T, else that of the master, else null.
    template <class T>
    T* GetComponent() {
        T* own = Components().Get<T>();
        return own || !master ? own : master->GetComponent<T>();
    }
    template <class T>
    const T* GetComponent() const {
        return const_cast<ICellObject*>(this)->GetComponent<T>();
    }

    /// The first parameter of its own feature that is a T, or null.
    template <class T>
    const T* TryGetOwnParameter() const {
        return parameters.Get<const T>([this] { return GetFeature().TryGetParameter<T>(); });
    }

    /// The same, or else that of its master's feature.
    template <class T>
    const T* TryGetParameter() const {
        const T* own = TryGetOwnParameter<T>();
        return own || !master ? own : master->TryGetParameter<T>();
    }

    bool CanBeAttachedTo(const Cell& cell) const override;
    bool CanAttachSibling(const ICellObject& sibling) const override;

    /// Objects that override it are ticked from the start, after their components, unless they rest.
    virtual void OnTick(DeltaTime) {}
    void Rest() { SetAwake(Itself, false); }
    void Wake() { SetAwake(Itself, true); }

    /// Makes a part independent and kills it.
    void DetachSlave(ICellObject& slave);

protected:
    /// Makes it cover more cells, each with a part that is made from `slaveData`. To be called from `OnPreInit`.
    void MakeMaster(std::vector<CellOffset> offsets, std::shared_ptr<ICellObjectData> slaveData);
    void MakeMaster(std::vector<CellOffset> offsets, const std::vector<std::shared_ptr<ICellObjectData>>& slaveData);
    /// Makes it a part that has no whole.
    void MakeSlave();

    void OnDie() override;
    void OnRelease() override;

private:
    friend Cell;
    friend Puzzle::Component<ICellObject>;

    static constexpr int Itself = ComponentShape::MaxCount; // its bit, after those of the components

    void CheckIsStillSingle() const;
    void OnMade() override;
    void AttachSlaves() override;

    bool Tickable() const { return tickable != 0; }
    bool IsAwake() const { return awake != 0; }
    void SetAwake(int index, bool isAwake);
    void Tick(DeltaTime dt);

    std::uint64_t tickable = 0, awake = 0;
    const AnswerTable& parameters;
    CellObjectBehaviour behaviour = CellObjectBehaviour::Single;
    ICellObject* master = nullptr;
    std::vector<ICellObject*> slaves;
    std::vector<CellOffset> slavesOffsets;
};

/// The base of concrete cell objects. Their constructors add their components:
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
