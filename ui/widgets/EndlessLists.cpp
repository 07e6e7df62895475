#include "ui/widgets/EndlessLists.h"

#include "base/Numbers.h"
#include "engine/scene/Copy.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Ui.h"

#include <algorithm>

namespace Dodi {

using Base::Vector2;
using Engine::Along;
using Engine::Axis;
using Engine::RectTransform;
using Engine::SceneObject;

// --- InfinityScroll

Axis InfinityScroll::Line() const { return scrollRect->horizontal ? Axis::Horizontal : Axis::Vertical; }

float InfinityScroll::Step() const { return Along(Line(), itemPrefab->Rectangle()->Size()) + itemsSpacing; }

void InfinityScroll::InitItemsViews(int size) {
    scrollSize = size;
    MakeViews();
    const Engine::Padding& edge = scrollPaddings;
    const float edges = Line() == Axis::Horizontal ? edge.left + edge.right : edge.top + edge.bottom;
    scrollRect->Content()->SetSize(Line(), static_cast<float>(size) * Step() - (size > 0 ? itemsSpacing : 0) + edges);
    scrollRect->SetPosition({0, 1});
    Refresh();
}

void InfinityScroll::ReverseInitItemsViews(int size) {
    InitItemsViews(size);
    InitItemsAtPlaceViews(size - 1);
}

void InfinityScroll::InitItemsAtPlaceViews(int place) {
    const float share =
        scrollSize > 1 ? Base::Clamp01(static_cast<float>(place) / static_cast<float>(scrollSize - 1)) : 0;
    scrollRect->SetPosition(Line(), Line() == Axis::Horizontal ? share : 1 - share);
    ShowItems();
}

void InfinityScroll::Refresh() {
    for (View& view : views) view.item = -1;
    ShowItems();
}

void InfinityScroll::MakeViews() {
    if (!views.empty()) return;
    Engine::Ui::LayOut(scrollRect->Object());
    const float seen = Along(Line(), scrollRect->Viewport().Size()), item = Step() - itemsSpacing;
    const int count = std::max(1, Base::Round(seen / item) + itemsAdditionalCount);
    for (int i = 0; i < count; ++i) {
        SceneObject& object = Engine::Copy(*itemPrefab, &scrollRect->Content()->Object());
        object.SetActive(false);
        views.push_back({&object});
    }
}

void InfinityScroll::ShowItems() {
    if (views.empty()) return;
    const RectTransform& content = *scrollRect->Content();
    const Base::Rect seen = scrollRect->Viewport().OwnRect(), own = content.OwnRect();
    const Vector2 place = content.Object().LocalPosition().XY();
    const float hidden = Line() == Axis::Horizontal ? seen.x - (place.x + own.x) - scrollPaddings.left
                                                    : place.y + own.Max().y - seen.Max().y - scrollPaddings.top;
    const int count = static_cast<int>(views.size());
    const int first = std::clamp(Base::Truncate(hidden / Step()), 0, std::max(0, scrollSize - count));
    for (int item = first; item < first + count; ++item) {
        View& view = views[static_cast<std::size_t>(item % count)];
        view.object->SetActive(item < scrollSize);
        if (view.item == item || item >= scrollSize) continue;
        view.item = item;
        Place(view, item);
        OnItemChanged.Raise(item, *view.object);
    }
}

void InfinityScroll::Place(View& view, int item) {
    RectTransform& rectangle = *view.object->Rectangle();
    const Vector2 size = itemPrefab->Rectangle()->Size();
    const Engine::Padding& edge = scrollPaddings;
    const float way = static_cast<float>(item) * Step();
    view.object->SetName(std::to_string(item + 1));
    if (Line() == Axis::Vertical) {
        rectangle.SetPivot({0.5f, 1});
        rectangle.SetAnchors({isSpreadable ? 0 : 0.5f, 1}, {isSpreadable ? 1 : 0.5f, 1});
        rectangle.SetExtraSize({isSpreadable ? -edge.left - edge.right : size.x, size.y});
        rectangle.SetAnchoredPosition({(edge.left - edge.right) / 2, -edge.top - way});
    } else {
        rectangle.SetPivot({0, 0.5f});
        rectangle.SetAnchors({0, isSpreadable ? 0 : 0.5f}, {0, isSpreadable ? 1 : 0.5f});
        rectangle.SetExtraSize({size.x, isSpreadable ? -edge.top - edge.bottom : size.y});
        rectangle.SetAnchoredPosition({edge.left + way, (edge.bottom - edge.top) / 2});
    }
}

void InfinityScroll::ForeachItems(const std::function<void(SceneObject&)>& callback) const {
    for (const View& view : views) callback(*view.object);
}

void InfinityScroll::Describe(Base::Fields& f) {
    f("scrollRect", scrollRect, {.child = "."})("itemPrefab", itemPrefab)("scrollPaddings", scrollPaddings);
    f("itemsSpacing", itemsSpacing)("itemsAdditionalCount", itemsAdditionalCount)("isSpreadable", isSpreadable);
}

// --- InfiniteScroll

void InfiniteScroll::LateUpdate() {
    auto* view = Object().Get<Engine::ScrollView>();
    if (!isInitialized || !view || !view->Content()) return;
    const Axis axis = view->horizontal ? Axis::Horizontal : Axis::Vertical;
    const bool isRow = axis == Axis::Horizontal;
    RectTransform& content = *view->Content();
    SceneObject& list = content.Object();
    const auto* layout = list.Get<Engine::LineLayout>();
    if (!layout || list.ChildCount() < 2) return;

    // How much of the list is hidden before what is seen, and behind it.
    const Base::Rect seen = view->Viewport().OwnRect(), own = content.OwnRect();
    const Vector2 place = list.LocalPosition().XY();
    const float low = Along(axis, seen.Min()) - Along(axis, place + own.Min());
    const float high = Along(axis, place + own.Max()) - Along(axis, seen.Max());
    const float before = isRow ? low : high, behind = isRow ? high : low;

    const auto roomOf = [&](const SceneObject& child) {
        return Along(axis, child.Rectangle()->Size()) + layout->Spacing();
    };
    SceneObject &first = list.Child(0), &last = list.Child(list.ChildCount() - 1);
    float way = 0; // forwards
    if (before < behind && before < roomOf(last)) {
        way = -roomOf(last);
        last.SetAsFirstSibling();
    } else if (behind < before && behind < roomOf(first)) {
        way = roomOf(first);
        first.SetAsLastSibling();
    } else {
        return;
    }
    Vector2 shift;
    Along(axis, shift) = isRow ? way : -way;
    list.SetLocalPosition(list.LocalPosition() + shift);
    content.MarkForLayout();
}

void InfiniteScroll::Dispose() {
    isInitialized = false;
    const auto* view = Object().Get<Engine::ScrollView>();
    if (!view || !view->Content()) return;
    SceneObject& list = view->Content()->Object();
    while (list.ChildCount() > 0) list.Child(list.ChildCount() - 1).DestroyNow();
}

} // namespace Dodi
