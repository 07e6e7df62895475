/*
 * Keeps the views of a board in step with the model. OnInit() subscribes to the board's events and
 * builds views for what is there already; later events create, move or destroy single views.
 * Removal has two stages, because it can happen in the middle of an update: Remove() blanks the
 * view's list slots and notes the object's id, and RemoveDestroyed() erases both after the loops.
 * A view that still has to play its end waits in `finishing` until it calls Finish().
 */
#include "match3/view/binding/BoardViewBinding.h"

#include "engine/scene/SceneObject.h"
#include "match3/view/binding/GameViewBinding.h"
#include "match3/view/binding/ViewContext.h"
#include "match3/view/binding/ViewFactoryContract.h"
#include "match3/view/pool/EffectAwaiter.h"
#include "match3/view/pool/ObjectPool.h"

#include <algorithm>

namespace Puzzle::Match3 {

using Engine::Keep;

// --- objects in cells

void CellObjectViewBinding::FindCell() {
    // An object without a cell keeps the last known position, so a view can play its end where the
    // object was.
    const Cell* cell = Observer().Owner();
    if (!cell) return;
    cellPosition = cell->Position();
    cellViewPosition = game->Board().CellPositionToViewPosition(cellPosition);
}

void CellObjectViewBinding::OwnerChanged() {
    FindCell();
    OnChangedCell();
}

void CellObjectViewBinding::Finish() {
    if (!IsDestroyed()) game->Board().Finish(*this); // a view may call Finish() twice in its last step
}

// --- the board

void BoardViewBinding::OnInit() {
    objects.clear();
    objectList.clear();
    updatableObjects.clear();
    removed.clear();
    components.clear();
    updatableComponents.clear();

    const Board& board = Observer();
    modelEvents += board.CellObjectOwnerChange.Subscribe(
        [this](const ICellObject& object, const Cell* previous) { OnOwnerChange(object, previous); });
    modelEvents += board.CellObjectObserverDestroyed.Subscribe([this](const ICellObject& object) { Destroy(object); });
    modelEvents += board.BorderObjectOwnerChange.Subscribe(
        [this](const IBorderObject& object, const Border* previous) { OnOwnerChange(object, previous); });
    modelEvents += board.BorderObjectObserverDestroyed.Subscribe([this](const IBorderObject& object) {
        // The border is found through the object's owner, so the object must still have one when
        // this event comes.
        if (BorderViewBinding* border = FindBorder(object.Owner()->Position())) border->Destroy(object);
    });

    for (const Cell& cell : board.AllCells())
        for (const ICellObject* object : cell.Objects()) AddCellObject(*object);
    // Empty borders get no view here; OnOwnerChange() adds one when the first object arrives.
    for (const Border& border : board.AllBorders())
        if (!border.Objects().IsEmpty()) AddBorder(border);

    for (const IBoardComponent* component : board.Components()) {
        auto* view = Context().Factory().Construct<BoardComponentViewBinding>(component->TypeId());
        if (!view) continue;
        view->SetParent(*this);
        view->Init(*component, Context());
        view->Object().SetParent(&game->Object(), Keep::Local);
        view->Object().SetLocalPosition({});
        view->Object().SetName(component->TypeId().Id);
        components.push_back(view);
        if (view->Updatable()) updatableComponents.push_back(view);
    }
}

void BoardViewBinding::AddCellObject(const ICellObject& object) {
    auto* view = Context().Factory().Construct<CellObjectViewBinding>(object.TypeId());
    if (!view) return;
    view->Object().SetParent(&game->Object(), Keep::Local);
    // The game must be set before Init(), because FindCell() reaches the board through it.
    // OwnerChanged() comes after Init(), so OnChangedCell() also runs for the first cell.
    view->SetParent(*game);
    view->Init(object, Context());
    view->OwnerChanged();
    objects[object.Id()] = view;
    objectList.push_back(view);
    if (view->Updatable()) updatableObjects.push_back(view);
}

void BoardViewBinding::OnAfterInit() {
    // Loops by index, as a view's FinishInit() may add objects, which can reallocate the list, or
    // remove some, which leaves null slots.
    for (std::size_t i = 0; i < objectList.size(); ++i)
        if (objectList[i]) objectList[i]->FinishInit();
    for (std::size_t i = 0; i < components.size(); ++i) components[i]->FinishInit();
}

CellObjectViewBinding* BoardViewBinding::FindCellObject(const ICellObject& object) const {
    const auto found = objects.find(object.Id());
    return found == objects.end() ? nullptr : found->second;
}

CellObjectViewBinding* BoardViewBinding::FindAnyCellObject(const ICellObject& object) const {
    if (CellObjectViewBinding* view = FindCellObject(object)) return view;
    // Once RemoveDestroyed() has erased the id from the map, a view that plays its end is listed
    // only here, so it is matched by the address of its object.
    const auto found = std::ranges::find_if(finishing, [&](auto* view) { return &view->Observer() == &object; });
    return found == finishing.end() ? nullptr : *found;
}

BoardComponentViewBinding* BoardViewBinding::FindBoardComponent(const IBoardComponent& component) const {
    const auto found = std::ranges::find_if(components, [&](auto* view) { return &view->Observer() == &component; });
    return found == components.end() ? nullptr : *found;
}

Engine::SceneObject& BoardViewBinding::PlayVFX(const Engine::SceneObject& effect) const {
    Engine::SceneObject& played = Context().ObjectPool().GetObject(effect, Object());
    Context().FXDestroyAwaiter().PutFx(played);
    return played;
}

void BoardViewBinding::OnOwnerChange(const ICellObject& object, const Cell* previous) {
    if (!previous) return AddCellObject(object);
    CellObjectViewBinding* view = FindCellObject(object);
    // Without an owner the object has just left its cell: the view stays in place, and its removal
    // comes with the separate destroy event.
    if (!view || !object.Owner()) return;
    const CellPosition position = object.Owner()->Position();
    // An object that moves to cell (3, 5) is put at (3, 5, 0). This happens before OwnerChanged(),
    // so a view can still choose another position in OnChangedCell().
    view->Object().SetLocalPosition({static_cast<float>(position.X), static_cast<float>(position.Y), 0});
    view->OwnerChanged();
}

void BoardViewBinding::AddBorder(const Border& border) {
    const BorderPosition position = border.Position();
    Engine::SceneObject& object =
        game->Object().AddChild("border." + std::to_string(position.X) + "x" + std::to_string(position.Y));
    object.SetLocalPosition(BorderPositionToViewPosition(position));
    auto& view = object.Add<BorderViewBinding>();
    view.SetParent(*this);
    borders.push_back(&view);
    view.Init(border, Context());
}

BorderViewBinding* BoardViewBinding::FindBorder(BorderPosition position) const {
    const auto found = std::ranges::find(borders, position, [](auto* view) { return view->Observer().Position(); });
    return found == borders.end() ? nullptr : *found;
}

BorderObjectViewBinding* BoardViewBinding::FindBorderObject(const IBorderObject& object) const {
    // Asks every border instead of the object's owner, so a view that plays its end on its former
    // border is found as well.
    for (const BorderViewBinding* border : borders)
        if (BorderObjectViewBinding* view = border->GetObject(object)) return view;
    return nullptr;
}

void BoardViewBinding::OnOwnerChange(const IBorderObject& object, const Border* previous) {
    BorderViewBinding* const oldBorder = previous ? FindBorder(previous->Position()) : nullptr;
    BorderViewBinding* const newBorder = FindBorder(object.Owner()->Position());
    // If both borders have views, the object's view moves over and keeps its place on the screen;
    // Attach() ignores the null that DeAttach() returns for an object without a view. If the new
    // border has no view yet, the old object view is destroyed and AddBorder() builds a new one.
    if (oldBorder && newBorder) return newBorder->Attach(oldBorder->DeAttach(object), Keep::World);
    if (oldBorder) oldBorder->Destroy(object);
    if (newBorder)
        newBorder->AddObject(object);
    else
        AddBorder(*object.Owner()); // creates the views of all objects on it, too
}

CellObjectViewBinding* BoardViewBinding::Remove(const ICellObject& object) {
    // The id stays in `objects` until RemoveDestroyed(), so the map alone would give the same view
    // twice. Slots become null instead of being erased, which keeps the indices of a running
    // update loop valid.
    const bool isLeaving = std::ranges::find(removed, object.Id()) != removed.end();
    CellObjectViewBinding* view = isLeaving ? nullptr : FindCellObject(object);
    if (!view) return nullptr;
    removed.push_back(object.Id());
    // The pool may reuse the scene object for a new piece before the next step.
    for (auto* list : {&objectList, &updatableObjects}) std::ranges::replace(*list, view, nullptr);
    return view;
}

void BoardViewBinding::Destroy(const ICellObject& object) {
    CellObjectViewBinding* view = Remove(object);
    // A SmartDestroy() that returns false may have led to Finish() already; such a view must not
    // enter `finishing`.
    if (view && !view->SmartDestroy() && !view->IsDestroyed()) finishing.push_back(view);
}

void BoardViewBinding::Finish(CellObjectViewBinding& view) {
    // A view that isn't in `finishing` may still have its object on the board and must be taken
    // out of the lists first. Remove() does nothing if that has happened already.
    if (std::erase(finishing, &view) == 0) Remove(view.Observer());
    view.Destroy();
}

void BoardViewBinding::OnUpdate(DeltaTime dTime) {
    // Any view may destroy itself, other views or the whole level in its update.
    for (std::size_t i = 0; i < updatableObjects.size() && !IsDestroyed(); ++i)
        if (updatableObjects[i] && !updatableObjects[i]->IsDestroyed()) updatableObjects[i]->DoUpdate(dTime);
    // Runs backwards because Finish() erases from this list: if the last of three views ends at
    // index 2, indices 0 and 1 still hold the views to come. The size test covers a view that ends
    // several at once.
    for (std::size_t i = finishing.size(); i-- > 0 && !IsDestroyed();)
        if (i < finishing.size()) finishing[i]->DoUpdate(dTime);
    // Must wait until the object loop is over, since closing the gaps earlier would shift views
    // past its index.
    RemoveDestroyed();
    for (std::size_t i = 0; i < borders.size() && !IsDestroyed(); ++i) borders[i]->DoUpdate(dTime);
    for (std::size_t i = 0; i < updatableComponents.size() && !IsDestroyed(); ++i)
        updatableComponents[i]->DoUpdate(dTime);
}

void BoardViewBinding::RemoveDestroyed() {
    // Null slots appear only together with an id in `removed`, so an empty list means there is
    // nothing to clean up.
    if (removed.empty()) return;
    for (const ObjectId id : removed) objects.erase(id);
    removed.clear();
    for (auto* list : {&objectList, &updatableObjects}) std::erase(*list, nullptr);
}

void BoardViewBinding::OnBeforeDestroy() {
    // The scene object is kept for the next level.
    modelEvents.Clear();
    // Clears the null slots first, as the loops below call Destroy() without a test. Each list is
    // emptied before its views are destroyed, so a view that calls back can't change the list
    // being walked.
    RemoveDestroyed();
    for (CellObjectViewBinding* view : std::exchange(objectList, {})) view->Destroy();
    for (CellObjectViewBinding* view : std::exchange(finishing, {})) view->Destroy();
    for (BorderViewBinding* view : std::exchange(borders, {})) view->Destroy();
    for (BoardComponentViewBinding* view : std::exchange(components, {})) view->Destroy();
    objects.clear();
    updatableObjects.clear();
    updatableComponents.clear();
}

} // namespace Puzzle::Match3
