/*
 * Implements what objects in cells and on borders have in common: passing lifecycle steps on to
 * their components and moving from place to place. SetOwner() carries out a move, informing the
 * object itself before the listeners of OwnerChanged.
 */
#include "puzzle/board/PlacedObject.h"

#include "puzzle/board/Board.h"
#include "puzzle/board/BorderObject.h"
#include "puzzle/board/CellObject.h"
#include "puzzle/game/Game.h"

#include <utility>

namespace Puzzle {

template <class Types>
bool PlacedObject<Types>::CanBeAttachedTo(const TPlace& place) const {
    return place.IsActive() && !place.IsLocked();
}

template <class Types>
bool PlacedObject<Types>::CanAttachSibling(const TObject& sibling) const {
    // A dead object keeps nothing out, not even one of its own class.
    return IsDead() || Class() != sibling.Class();
}

template <class Types>
std::string PlacedObject<Types>::ToString() const {
    return TypeId().ToString() + ":" + Id().ToString() + ":" + (owner ? owner->Position().ToString() : "[]");
}

template <class Types>
auto PlacedObject<Types>::Build(std::shared_ptr<typename Types::ComponentData> record) -> TComponent* {
    return game.Factory().Build(std::move(record));
}

template <class Types>
void PlacedObject<Types>::OnMade() {
    for (int i = 0; i < components.Count(); ++i) components[i]->SetOwner(static_cast<TObject*>(this), i);
}

template <class Types>
void PlacedObject<Types>::OnPreInit() {
    for (TComponent* component : components) component->PreInit();
}

template <class Types>
void PlacedObject<Types>::OnInit() {
    for (TComponent* component : components) component->Init();
}

template <class Types>
void PlacedObject<Types>::OnRelease() {
    if (owner) owner->Destroy(static_cast<TObject&>(*this));
    // Comes before the components are released, so OnChangeOwner() and the listeners run first.
    // Has no effect if the owner is null already.
    SetOwner(nullptr);
    for (TComponent* component : components) component->Release();
}

template <class Types>
void PlacedObject<Types>::SetOwner(TPlace* newOwner) {
    if (owner == newOwner) return;
    // Set before the hooks run, as they may move the object again. If OnChangeOwner() moves it on
    // to C during a move from A to B, the inner call raises (B, C) and the outer one raises
    // nothing.
    TPlace* const oldOwner = std::exchange(owner, newOwner);
    if (newOwner) AttachSlaves();
    OnChangeOwner(oldOwner, newOwner);
    if (owner == newOwner) OwnerChanged.Raise(oldOwner, newOwner); // else a later move has raised it already
}

template class PlacedObject<InCells>;
template class PlacedObject<OnBorders>;

} // namespace Puzzle
