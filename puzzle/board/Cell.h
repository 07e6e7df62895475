#pragma once

#include "base/Cast.h"
#include "base/Signal.h"
#include "puzzle/board/CellObject.h"
#include "puzzle/board/ObjectHolder.h"

namespace Puzzle {

/// One square of the board, with the stack of objects that stand in it. An inactive cell is a hole.
class Cell : public ObjectHolder<InCells> {
public:
    mutable Base::Signal<const ICellObject&> ObjectAttached, ObjectDetached;
    mutable Base::Signal<const Cell&> StateChanged;

    CellPosition Position() const { return position; }

    /// Locks the cell for at least so long.
    void LockByDelay(DeltaTime delay);

    /// Whether an object may come here, with all its parts beside it.
    bool CanAttach(const ICellObject& object) const;

    /// The first object of that kind, or null. One that is no T is an error.
    template <class T = ICellObject>
    T* FindCellObject(const EntityTypeId& id) {
        ICellObject* object = FindObject(id);
        return object ? &dynamic_cast<T&>(*object) : nullptr;
    }

    /// All objects of these kinds.
    std::vector<ICellObject*> FindCellObjects(std::span<const EntityTypeId> ids);

    /// The first object that is a T, or null.
    template <class T>
    T* GetFirstObject() {
        for (ICellObject* object : objects)
            if (T* found = Base::As<T>(object)) return found;
        return nullptr;
    }
    template <class T>
    const T* GetFirstObject() const {
        return const_cast<Cell*>(this)->GetFirstObject<T>();
    }

    /// The cell below, or null.
    Cell* Under();

private:
    friend Board;
    friend ICellObject;
    friend ObjectHolder;
    friend Component<Cell>;

    static constexpr const char* TypeName = "Puzzle.Cell";

    void Build(Board& newBoard, CellPosition newPosition, const CellData& data);
    void Tick(DeltaTime dt);

    /// Whether the next tick has anything to do here.
    bool IsBusy() const;
    void Wake();
    void SetAwake(int index, bool isAwake);

    void OnAdded(ICellObject& object);
    void OnRemoved(ICellObject& object);
    void OnAttached(ICellObject& object);
    void OnActiveChanged();
    /// The same without a look at the groups: what had fallen somewhere before a level was stored is there again.
    bool CanHold(const ICellObject& object) const;
    bool HasRoomForParts(const ICellObject& object) const;

    CellPosition position;
    std::uint64_t awake = 0; // a bit a component
    EnumerableSet<ICellObject> tickableObjects;
};

} // namespace Puzzle
