/*
 * Keeps the objects and components of a cell or border, and moves objects between places. Build()
 * fills a place from level data, PreInit() and Init() start its contents, and Attach(), Swap() and
 * Destroy() change them during play. AddObject() and RemoveObject() change only the set and call
 * the hooks of the place; the owner stored in the object is set separately, so the two differ for
 * a few steps of each move. What cells and borders do differently is reached through Self(),
 * without virtual calls.
 */
#include "puzzle/board/ObjectHolder.h"

#include "puzzle/board/Board.h"
#include "puzzle/board/BuildComponents.h"
#include "puzzle/data/BoardData.h"
#include "puzzle/diagnostics/Debug.h"
#include "puzzle/game/Game.h"
#include "puzzle/game/GameRules.h"
#include "puzzle/game/StateDigest.h"

#include <algorithm>
#include <stdexcept>

namespace Puzzle {

namespace {

// The tag type, InCells or OnBorders, picks the overload at compile time; its value is not used.
auto& FeaturesFor(const GameRules& rules, InCells) { return rules.CellComponentFeatures; }
auto& FeaturesFor(const GameRules& rules, OnBorders) { return rules.BorderComponentFeatures; }

} // namespace

template <class Types>
Game& ObjectHolder<Types>::Game() {
    return board->Game();
}

template <class Types>
const Game& ObjectHolder<Types>::Game() const {
    return Owner().Game();
}

template <class Types>
void ObjectHolder<Types>::SetActive(bool value) {
    if (isActive == value) return;
    isActive = value;
    // Called before the objects are destroyed, so listeners find the place inactive but still
    // filled.
    Self().OnActiveChanged();
    if (isActive) return;
    // A list of its own, because Destroy() changes `objects` during the loop.
    std::vector<TObject*> fromTheTop;
    WriteSortedObjectsTo(fromTheTop);
    // Destroying one object may have taken a later one away too, and Destroy() throws for objects
    // that are not here.
    for (TObject* object : fromTheTop)
        if (object->Owner() == &Self()) Destroy(*object);
}

template <class Types>
bool ObjectHolder<Types>::TryLock(std::shared_ptr<const ILock> lock) {
    if (locks.IsLocked()) return false;
    locks.AddLock(std::move(lock));
    return true;
}

template <class Types>
void ObjectHolder<Types>::Build(Board& newBoard, const typename Types::PlaceData& data) {
    // Must come first: Game() and the waking of a cell both go through the board.
    board = &newBoard;
    isActive = data.IsActive;
    components = ComponentList<TComponent>(Game().Shapes());
    BuildComponents(FeaturesFor(Game().Rules(), Types()), data.Components, Game(), [&](TComponent* component) {
        // The count before adding is the index the component gets: the third one gets 2.
        const int index = components.Count();
        components.Add(component);
        // Cells start with their ticking components awake; borders have no SetAwake(), so the call
        // is dropped for them. It follows Add() because the shape of the list decides whether the
        // bit counts.
        if constexpr (requires { Self().SetAwake(index, true); }) Self().SetAwake(index, true);
        component->SetOwner(&Self(), index);
    });

    for (auto& record : data.Objects) {
        TObject* object = record ? Game().Factory().Build(*record) : nullptr;
        if (!object) continue;
        // Each object is tested against those accepted before it, so the order of the records
        // matters: if the first refuses the second, the first stays. The owner is not set before
        // Init().
        if (Self().CanHold(*object)) {
            AddObject(*object);
        } else {
            ReportRejected(*object);
            board->rejectedObjects.push_back(object);
        }
    }
}

template <class Types>
void ObjectHolder<Types>::ReportRejected(const TObject& object) {
    Debug::Error([&] { return "Failed to attach " + object.ToString() + " to " + std::string(TPlace::TypeName); });
}

template <class Types>
void ObjectHolder<Types>::PreInit() {
    for (TObject* object : objects) object->PreInit();
    for (TComponent* component : components) component->PreInit();
}

template <class Types>
void ObjectHolder<Types>::Init() {
    for (TObject* object : objects) {
        // Parts are made in `OnPreInit`, after the test in Build(), so only now are their offsets
        // known.
        if (!Self().HasRoomForParts(*object)) {
            RemoveObject(*object);
            ReportRejected(*object);
            // Released without Destroy(), as the board has not been told of this object yet.
            object->Release();
            continue;
        }
        object->Init();
        RegisterObject(*object, nullptr);
    }
    for (TComponent* component : components) component->Init();
}

template <class Types>
void ObjectHolder<Types>::Attach(TObject& object) {
    // Kept here because RegisterObject() overwrites the owner, while siblings and the board still
    // need the old one.
    TPlace* const previousOwner = object.Owner();
    if (previousOwner == &Self()) return;
    if (previousOwner) previousOwner->RemoveObject(object);
    AddObject(object);
    // Both calls are made on moves too, not only for new objects, and before the owner changes to
    // this place.
    object.PreInit();
    object.Init();
    RegisterObject(object, previousOwner);
    Self().OnAttached(object);
}

template <class Types>
void ObjectHolder<Types>::Destroy(TObject& object) {
    if (object.Owner() != &Self()) throw std::logic_error(object.ToString() + " belongs to another holder");
    RemoveObject(object);
    // The board is told while the object still knows its owner, which is cleared only afterwards.
    board->OnObjectDestroy(object);
    object.SetOwner(nullptr);
    object.Release();
}

template <class Types>
bool ObjectHolder<Types>::CanSwap(TObject& a, TObject& b) {
    TPlace* const placeA = a.Owner();
    TPlace* const placeB = b.Owner();
    if (placeA == placeB) return true;
    if (!placeA || !placeB) return false;
    // Both are taken out so that neither stands in the way of the other. Their owners stay
    // unchanged, so CanAttach() really tests them instead of accepting them as already present.
    placeA->RemoveObject(a);
    placeB->RemoveObject(b);
    const bool canSwap = placeA->CanAttach(b) && placeB->CanAttach(a);
    placeA->AddObject(a);
    placeB->AddObject(b);
    return canSwap;
}

template <class Types>
void ObjectHolder<Types>::Swap(TObject& a, TObject& b) {
    TPlace* const placeA = a.Owner();
    TPlace* const placeB = b.Owner();
    if (placeA == placeB || !placeA || !placeB) return;
    placeA->RemoveObject(a);
    placeB->RemoveObject(b);
    placeA->AddObject(b);
    placeB->AddObject(a);
    // Both owners are set before siblings or the board hear of the swap, so that nobody sees it
    // half done. Unlike Attach(), this calls neither PreInit() and Init() nor OnAttached().
    a.SetOwner(placeB);
    b.SetOwner(placeA);
    placeB->NotifySiblings(a, placeA);
    placeA->NotifySiblings(b, placeB);
    placeA->board->OnOwnerChange(a, placeA);
    placeA->board->OnOwnerChange(b, placeB);
}

template <class Types>
void ObjectHolder<Types>::WriteSortedObjectsTo(std::vector<TObject*>& list) {
    list.clear();
    for (TObject* object : objects) list.push_back(object);
    // Stable, so equals keep their order: A, B and C with the priorities 10, 20 and 10 become B,
    // A, C.
    std::ranges::stable_sort(list, std::greater(), &TObject::Priority);
}

template <class Types>
auto ObjectHolder<Types>::FindObject(const EntityTypeId& id) -> TObject* {
    for (TObject* object : objects)
        if (object->TypeId() == id) return object;
    return nullptr;
}

template <class Types>
void ObjectHolder<Types>::AddObject(TObject& object) {
    objects.Add(&object);
    Self().OnAdded(object);
}

template <class Types>
bool ObjectHolder<Types>::RemoveObject(TObject& object) {
    // The hook runs only for an object that was here, so a needless call raises no signal.
    if (!objects.Remove(&object)) return false;
    Self().OnRemoved(object);
    return true;
}

template <class Types>
void ObjectHolder<Types>::RegisterObject(TObject& object, TPlace* previousOwner) {
    object.SetOwner(&Self());
    NotifySiblings(object, previousOwner);
    board->OnOwnerChange(object, previousOwner);
    // Without a previous owner the object is new to the board, not just moved.
    if (!previousOwner) board->OnObjectAdded(object);
}

template <class Types>
void ObjectHolder<Types>::NotifySiblings(TObject& newSibling, TPlace* previousOwner) {
    // Only the objects already here are told of the newcomer; it is not told of them.
    for (TObject* object : objects)
        if (object != &newSibling) object->SetSibling(newSibling, previousOwner);
}

template <class Types>
void ObjectHolder<Types>::AddState(StateDigest& digest) const {
    digest.Add(isActive);
    digest.Add(lockTimeout.Milliseconds());
    // Objects are added in the order of the set, so the same objects in another order are fed to
    // the digest differently.
    for (const TObject* object : Objects()) {
        digest.Add(object->Id().Id);
        digest.Add(object->IsDead());
        digest.Add(object->GetData());
        object->AddState(digest);
        for (const auto* component : object->Components()) component->AddState(digest);
    }
    for (const TComponent* component : Components()) {
        digest.Add(component->GetData());
        component->AddState(digest);
    }
}

// The member templates are defined in this source file, so the two versions in use must be
// instantiated here for other files to link.
template class ObjectHolder<InCells>;
template class ObjectHolder<OnBorders>;

} // namespace Puzzle
