/*
 * Ties a component to its owner and index, and passes Rest and Wake on to the owner.
 */
#include "puzzle/game/Component.h"

#include "puzzle/board/Board.h"

#include <utility>

namespace Puzzle {

template <class TOwner>
void Component<TOwner>::SetOwner(TOwner* newOwner, int newIndex) {
    if (owner == newOwner) return;
    owner = newOwner;
    index = newIndex;
    OnOwnerChange();
}

template <class TOwner>
void Component<TOwner>::Release() {
    // The flag is set first, so a Release called from within OnRelease does not run the hook
    // again.
    if (!std::exchange(isReleased, true)) {
        OnRelease();
        connections.Clear();
    }
    owner = nullptr;
}

template <class TOwner>
void Component<TOwner>::SetAwake(bool awake) {
    // For an owner type without a matching SetAwake, Rest and Wake do nothing.
    if constexpr (requires { owner->SetAwake(index, awake); })
        if (owner) owner->SetAwake(index, awake);
}

// The member functions are defined only in this file, so each further owner type needs a line here
// to link.
template class Component<Board>;
template class Component<Cell>;
template class Component<ICellObject>;
template class Component<Border>;
template class Component<IBorderObject>;

} // namespace Puzzle
