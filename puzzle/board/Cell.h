#pragma once

#include "base/Cast.h"
#include "base/Signal.h"
#include "puzzle/board/CellObject.h"
#include "puzzle/board/ObjectHolder.h"

namespace Puzzle {

/// One cell of the board, with the stack of objects in it. An inactive cell is a hole.
class Cell : public ObjectHolder<InCells> {
public:
    mutable Base::Signal<const ICellObject&> ObjectAttached, ObjectDetached;
    mutable Base::Signal<const Cell&> StateChanged;

    CellPosition Position() const { return position; }

    /// Locks the cell for at least this time.
    void LockByDelay(DeltaTime delay);

    /// Whether `object` may be placed in this cell, and its parts in the cells around.
    bool CanAttach(const ICellObject& object) const;

    /// Returns the first object of that kind, or null. Throws if it is no T.
    template <class T = ICellObject>
    T* FindCellObject(const EntityTypeId& id) {
        ICellObject* object = FindObject(id);
        return object ? &dynamic_cast<T&>(*object) : nullptr;
    }

    /// Returns all objects of these kinds.
    std::vector<ICellObject*> FindCellObjects(std::span<const EntityTypeId> ids);

    /// Returns the first object that is a T, or null.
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

    /// Returns the cell below, or null if that is off the board.
    Cell* Under();

private:
    friend Board;
    friend ICellObject;
    friend ObjectHolder;
    friend Component<Cell>;

    static constexpr const char* TypeName = "Puzzle.Cell";

    void Build(Board& newBoard, CellPosition newPosition, const CellData& data);
    void Tick(DeltaTime dt);

    /// True if the next tick has anything to do in this cell.
    bool IsBusy() const;
    void Wake();
    void SetAwake(int componentIndex, bool isAwake);

    void OnAdded(ICellObject& object);
    void OnRemoved(ICellObject& object);
    void OnAttached(ICellObject& object);
    void OnActiveChanged();
    /// Like CanAttach(), but ignores group parameters. Used when a level is loaded: its objects may have fallen to
    /// cells where they could not be placed.
    bool CanHold(const ICellObject& object) const;
    bool HasRoomForParts(const ICellObject& object) const;

    CellPosition position;
    std::uint64_t awakeComponents = 0; // one bit per component
    EnumerableSet<ICellObject> tickableObjects;
};

} // namespace Puzzle
