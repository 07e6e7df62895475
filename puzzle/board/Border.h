#pragma once

#include "puzzle/board/BorderObject.h"
#include "puzzle/board/ObjectHolder.h"
#include "puzzle/geometry/BorderPosition.h"

namespace Puzzle {

/// An edge between two cells, or around the board, with what stands on it.
class Border : public ObjectHolder<OnBorders> {
public:
    BorderPosition Position() const { return position; }

    /// Whether there was anything here when the game began.
    bool IsEmpty() const { return isEmpty; }

    /// Locks the border for at least so long.
    void LockByDelay(DeltaTime delay);
    bool IsLocked() const;

    /// Whether an object may come here.
    bool CanAttach(const IBorderObject& object) const;

    /// The first object of that kind, or null. One that is no T is an error.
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

    void OnAdded(IBorderObject&) {}
    void OnRemoved(IBorderObject&) {}
    void OnAttached(IBorderObject&) {}
    void OnActiveChanged() {}
    bool CanHold(const IBorderObject& object) const { return CanAttach(object); }
    bool HasRoomForParts(const IBorderObject&) const { return true; }

    BorderPosition position;
    Time lockedUntil; // borders have no ticks in which a delay could run down
    bool isEmpty = true;
};

} // namespace Puzzle
