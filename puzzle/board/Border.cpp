/*
 * Decides which objects a border takes and for how long it stays locked. The shared holder code
 * asks CanAttach() both when a level is loaded, through CanHold(), and when a swap is tested.
 */
#include "puzzle/board/Border.h"

#include "puzzle/board/Board.h"
#include "puzzle/data/BoardData.h"
#include "puzzle/game/Game.h"

#include <algorithm>

namespace Puzzle {

void Border::Build(Board& newBoard, BorderPosition newPosition, const BorderData& data) {
    position = newPosition;
    ObjectHolder::Build(newBoard, data);
    // A record counts even if its object was rejected or never created; null records do not.
    isEmpty = Components().Count() == 0 && std::ranges::none_of(data.Objects, [](auto& record) { return !!record; });
}

// The later end wins: with a lock until 500 ms, a delay of 200 ms at time 400 moves the end to
// 600, and one of 50 ms changes nothing.
void Border::LockByDelay(DeltaTime delay) { lockedUntil = std::max(lockedUntil, Game().CurrentTime() + delay); }

bool Border::IsLocked() const { return ObjectHolder::IsLocked() || Game().CurrentTime() < lockedUntil; }

bool Border::CanAttach(const IBorderObject& object) const {
    if (object.Owner() == this) return true;
    if (!object.CanBeAttachedTo(*this)) return false;
    for (const IBorderObject* existing : Objects())
        if (!existing->CanAttachSibling(object)) return false;
    return true;
}

} // namespace Puzzle
