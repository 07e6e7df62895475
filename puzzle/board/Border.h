#pragma once

#include "puzzle/board/BorderObject.h"
#include "puzzle/board/ObjectHolder.h"
#include "puzzle/geometry/BorderPosition.h"

namespace Puzzle {

/// Edge between two cells, or around the board, with the objects on it.
class Border : public ObjectHolder<OnBorders> {
public:
    BorderPosition Position() const { return position; }

    /// True if the border had no components and no objects when the game began.
    bool IsEmpty() const { return isEmpty; }

    /// Locks the border for at least this time.
    void LockByDelay(DeltaTime delay);
    bool IsLocked() const;

    /// Whether `object` may be placed on this border.
    bool CanAttach(const IBorderObject& object) const;

    /// Returns the first object of that kind, or null. Throws if it is no T.
    template <class T = IBorderObject>
    T* FindBorderObject(const EntityTypeId& id) {
        IBorderObject* object = FindObject(id);
        return object ? &dynamic_cast<T&>(*object) : nullptr;
    }

private:
    friend Board;
    friend ObjectHolder;

    static constexpr const char* TypeName = "Puzzle.Border";

    void Build(Board& newBoard, BorderPosition newPosition, const BorderData& data);

    // Hooks of ObjectHolder that only cells need.
    void OnAdded(IBorderObject&) {}
    void OnRemoved(IBorderObject&) {}
    void OnAttached(IBorderObject&) {}
    void OnActiveChanged() {}

    bool CanHold(const IBorderObject& object) const { return CanAttach(object); }
    bool HasRoomForParts(const IBorderObject&) const { return true; }

    BorderPosition position;
    Time lockedUntil; // a point in time, as borders have no ticks to count down a delay
    bool isEmpty = true;
};

} // namespace Puzzle
