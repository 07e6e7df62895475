/*
 * Manages the views of the objects and components in one place, a cell or a border, with the same
 * template code for both. AddObject() creates a view and hands it to Attach(); a move takes it out
 * with DeAttach() and attaches it to another place. Destroy() ends a view or parks it in
 * `finishing`, where OnUpdate() keeps it running. The overloads of Prepare() and SetPlace() hold
 * what differs between cells and borders.
 */
#include "match3/view/binding/PlaceViewBinding.h"

#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/binding/ViewContext.h"
#include "match3/view/binding/ViewFactoryContract.h"

#include <algorithm>
#include <utility>

namespace Puzzle::Match3 {

namespace {

template <class TObjectView, class TObject>
TObjectView* Find(const std::vector<TObjectView*>& views, const TObject& object) {
    const auto found = std::ranges::find_if(views, [&](auto* view) { return &view->Observer() == &object; });
    return found == views.end() ? nullptr : *found;
}

template <class TObjectView, class TObject>
TObjectView* Take(std::vector<TObjectView*>& views, const TObject& object) {
    TObjectView* view = Find(views, object);
    // If nothing was found, this erases nothing, because Attach() never lets a null into the
    // lists.
    std::erase(views, view);
    return view;
}

// Views in cells look up their position through the game, so AddObject() calls this before Init().
void Prepare(CellObjectViewBinding& view, const BoardViewBinding& board) { view.SetParent(board.Game()); }
void Prepare(BorderObjectViewBinding&, const BoardViewBinding&) {}

void SetPlace(CellObjectViewBinding&, CellViewBinding*) {}
void SetPlace(BorderObjectViewBinding& view, BorderViewBinding* border) { view.SetParent(border); }

} // namespace

template <class Types, class TObjectView, class TSelf>
void PlaceViewBinding<Types, TObjectView, TSelf>::OnInit() {
    for (const auto* component : this->Observer().Components()) {
        auto* view = this->Context().Factory().template Construct<ComponentView>(component->TypeId());
        if (!view) continue;
        // The owner is set before Init(), so a component can use Owner() there.
        view->SetParent(static_cast<TSelf&>(*this));
        view->Init(*component, this->Context());
        view->Object().SetParent(&this->Object(), Engine::Keep::Local);
        components.push_back(view);
    }
    for (const TObject* object : this->Observer().Objects()) AddObject(*object);
}

template <class Types, class TObjectView, class TSelf>
TObjectView* PlaceViewBinding<Types, TObjectView, TSelf>::GetObject(const TObject& object) const {
    TObjectView* view = Find(objects, object);
    return view ? view : Find(finishing, object);
}

template <class Types, class TObjectView, class TSelf>
void PlaceViewBinding<Types, TObjectView, TSelf>::AddObject(const TObject& object) {
    auto* view = this->Context().Factory().template Construct<TObjectView>(object.TypeId());
    if (!view) return;
    Prepare(*view, Board());
    view->Init(object, this->Context());
    // Attached only after Init(), so that the OnChangedCell() of a border object runs on a view
    // that is ready.
    Attach(view, Engine::Keep::Local);
}

template <class Types, class TObjectView, class TSelf>
void PlaceViewBinding<Types, TObjectView, TSelf>::Attach(TObjectView* view, Engine::Keep keep) {
    if (!view) return;
    objects.push_back(view);
    view->Object().SetParent(&this->Object(), keep);
    SetPlace(*view, static_cast<TSelf*>(this));
}

template <class Types, class TObjectView, class TSelf>
TObjectView* PlaceViewBinding<Types, TObjectView, TSelf>::DeAttach(const TObject& object) {
    // Searches `objects` only: a view that plays its end stays with its old place. The returned
    // view is in no list, so the caller has to attach it again.
    TObjectView* view = Take(objects, object);
    if (view) SetPlace(*view, nullptr);
    return view;
}

template <class Types, class TObjectView, class TSelf>
void PlaceViewBinding<Types, TObjectView, TSelf>::Destroy(const TObject& object) {
    // The first call may leave the view playing its end; a second call for the same object cuts
    // that short.
    if (TObjectView* view = Take(objects, object)) {
        if (!view->SmartDestroy()) finishing.push_back(view);
    } else if (TObjectView* finished = Take(finishing, object)) {
        finished->Destroy();
    }
}

template <class Types, class TObjectView, class TSelf>
void PlaceViewBinding<Types, TObjectView, TSelf>::OnUpdate(DeltaTime dTime) {
    // Any view may destroy itself in its update. Views that play their end are updated in every step, Updatable() or
    // not.
    for (auto* views : {&objects, &finishing})
        for (std::size_t i = views->size(); i-- > 0;)
            if (i < views->size() && (views == &finishing || (*views)[i]->Updatable())) (*views)[i]->DoUpdate(dTime);
}

template <class Types, class TObjectView, class TSelf>
void PlaceViewBinding<Types, TObjectView, TSelf>::OnBeforeDestroy() {
    for (auto* views : {&objects, &finishing})
        for (TObjectView* view : std::exchange(*views, {})) view->Destroy();
    for (ComponentView* view : std::exchange(components, {})) view->Destroy();
}

// The template bodies are in this source file, so each kind of place has to be instantiated here.
// A new kind also needs its own Prepare() and SetPlace().
template class PlaceViewBinding<InCells, CellObjectViewBinding, CellViewBinding>;
template class PlaceViewBinding<OnBorders, BorderObjectViewBinding, BorderViewBinding>;

void BorderViewBinding::OnBeforeDestroy() {
    PlaceViewBinding::OnBeforeDestroy();
    ViewBinding::OnBeforeDestroy();
}

void BorderObjectViewBinding::SetParent(BorderViewBinding* newBorder) {
    // The border is null between DeAttach() and the next Attach(), so OnChangedCell() has to cope
    // with that.
    border = newBorder;
    OnChangedCell();
}

void BorderObjectViewBinding::OnBeforeDestroy() {
    // Set directly rather than through SetParent(), which would call OnChangedCell() on a view
    // that is being destroyed.
    border = nullptr;
    ViewOf::OnBeforeDestroy();
}

} // namespace Puzzle::Match3
