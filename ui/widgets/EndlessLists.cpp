#include "ui/widgets/EndlessLists.h"

#include "base/Numbers.h"
#include "engine/scene/Copy.h"
#include "engine/ui/Ui.h"
#include "ui/widgets/ScrollFocus.h"

#include <algorithm>
#include <cmath>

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
    f("scrollRect", scrollRect, {.child = "."});
    FIELDS(f, itemPrefab, scrollPaddings, itemsSpacing, itemsAdditionalCount, isSpreadable);
}

// --- InfiniteScroll

float InfiniteScroll::GetSize(const SceneObject& item) const {
    return Along(Line(), item.Rectangle()->Size()) + Content()->Object().Get<Engine::LineLayout>()->Spacing();
}

void InfiniteScroll::ScrollBy(float way) {
    SceneObject& strip = Content()->Object();
    strip.SetLocalPosition(strip.LocalPosition() + (horizontal ? Base::Vector3(-way, 0, 0) : Base::Vector3(0, way, 0)));
}

void InfiniteScroll::LateUpdate() {
    ScrollView::LateUpdate();
    if (isInitialized && Content()->Object().ChildCount() > 0) Wrap();
}

/// Moves one child per frame to the other end, and the strip by its length, so that the picture stands still.
void InfiniteScroll::Wrap() {
    const Base::Rect seen = Viewport().OwnRect(), all = TransformBoundsTo(*Content(), Viewport());
    const float left = seen.x - all.x, right = all.Max().x - seen.Max().x;
    const float above = all.Max().y - seen.Max().y, below = seen.y - all.y;
    const SceneObject& strip = Content()->Object();
    if ((horizontal ? left : above) < Along(Line(), seen.Size()) / 2) {
        SceneObject& last = strip.Child(strip.ChildCount() - 1);
        last.SetAsFirstSibling();
        ScrollBy(GetSize(last));
    } else if ((horizontal ? right : below) < 0) {
        SceneObject& first = strip.Child(0);
        first.SetAsLastSibling();
        ScrollBy(-GetSize(first));
    }
}

void InfiniteScroll::Dispose() {
    const SceneObject& strip = Content()->Object();
    while (strip.ChildCount() > 0) {
        SceneObject& last = strip.Child(strip.ChildCount() - 1);
        ScrollBy(-GetSize(last));
        last.DestroyNow();
    }
    isInitialized = false;
}

} // namespace Dodi
