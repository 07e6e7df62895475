/*
 * Keeps two kinds of scrolling list going by reusing their objects. InfinityScroll makes its views
 * once, on the first InitItemsViews, so Init has to come before that. From then on LateUpdate
 * works out from the content's position which items are in sight, moves the views whose item
 * changed and raises OnItemChanged, so that a subscriber can fill them. InfiniteScroll has no
 * views: it reorders the real children of its content and shifts the content by the same length.
 */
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

Axis InfinityScroll::ScrollAxis() const { return scrollRect->horizontal ? Axis::Horizontal : Axis::Vertical; }

float InfinityScroll::Step() const { return Along(ScrollAxis(), itemPrefab->Rectangle()->Size()) + itemsSpacing; }

void InfinityScroll::InitItemsViews(int size) {
    scrollSize = size;
    MakeViews();
    const Engine::Padding& padding = scrollPaddings;
    const float paddings =
        ScrollAxis() == Axis::Horizontal ? padding.left + padding.right : padding.top + padding.bottom;
    // Spacing lies only between items: 10 items of 100 with a spacing of 10 and paddings of 20 +
    // 20 give 10 * 110 - 10 + 40 = 1130.
    scrollRect->Content()->SetSize(ScrollAxis(),
                                   static_cast<float>(size) * Step() - (size > 0 ? itemsSpacing : 0) + paddings);
    scrollRect->SetPosition({0, 1});
    Refresh();
}

void InfinityScroll::ReverseInitItemsViews(int size) {
    InitItemsViews(size);
    InitItemsAtPlaceViews(size - 1);
}

void InfinityScroll::InitItemsAtPlaceViews(int item) {
    // Of 21 items, item 5 gives 5 / 20 = 0.25, which is 0.75 on the vertical axis, where 1 is the
    // top. A single item would divide by zero, so it counts as the start.
    const float fraction =
        scrollSize > 1 ? Base::Clamp01(static_cast<float>(item) / static_cast<float>(scrollSize - 1)) : 0;
    scrollRect->SetPosition(ScrollAxis(), ScrollAxis() == Axis::Horizontal ? fraction : 1 - fraction);
    ShowItems();
}

void InfinityScroll::Refresh() {
    // No item has the number -1, so ShowItems places each view in use again and raises its signal.
    for (View& view : views) view.item = -1;
    ShowItems();
}

void InfinityScroll::MakeViews() {
    if (!views.empty()) return;
    // The layout comes first, because the number of views is taken from the viewport's size and
    // does not change afterwards.
    Engine::Ui::LayOut(scrollRect->Object());
    const float visibleLength = Along(ScrollAxis(), scrollRect->Viewport().Size()), itemLength = Step() - itemsSpacing;
    // A visible length of 1000 and items of 200 give 5 + 2 = 7 views.
    const int count = std::max(1, Base::Round(visibleLength / itemLength) + itemsAdditionalCount);
    for (int i = 0; i < count; ++i) {
        SceneObject& object = Engine::Copy(*itemPrefab, &scrollRect->Content()->Object());
        object.SetActive(false);
        views.push_back({&object});
    }
}

void InfinityScroll::ShowItems() {
    if (views.empty()) return;
    const RectTransform& content = *scrollRect->Content();
    const Base::Rect visibleRect = scrollRect->Viewport().OwnRect(), contentRect = content.OwnRect();
    const Vector2 position = content.Object().LocalPosition().XY();
    const float scrolled = ScrollAxis() == Axis::Horizontal
                               ? visibleRect.x - (position.x + contentRect.x) - scrollPaddings.left
                               : position.y + contentRect.Max().y - visibleRect.Max().y - scrollPaddings.top;
    const int count = static_cast<int>(views.size());
    // With a step of 110 and 250 scrolled, the first item is 2. The clamp keeps the window inside
    // the list when it is pulled beyond an end.
    const int first = std::clamp(Base::Truncate(scrolled / Step()), 0, std::max(0, scrollSize - count));
    for (int item = first; item < first + count; ++item) {
        // Any `count` numbers in a row have different remainders, so no two items share a view. Of
        // 5 views, items 3 to 7 use 3, 4, 0, 1, 2; going on to items 4 to 8 changes view 3 alone.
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
    const Engine::Padding& padding = scrollPaddings;
    const float offset = static_cast<float>(item) * Step();
    view.object->SetName(std::to_string(item + 1));
    if (ScrollAxis() == Axis::Vertical) {
        rectangle.SetPivot({0.5f, 1});
        rectangle.SetAnchors({isSpreadable ? 0 : 0.5f, 1}, {isSpreadable ? 1 : 0.5f, 1});
        // With paddings of 30 left and 10 right, a spread item is 40 narrower than the content,
        // and its middle moves by (30 - 10) / 2 = 10 to leave just these margins.
        rectangle.SetExtraSize({isSpreadable ? -padding.left - padding.right : size.x, size.y});
        rectangle.SetAnchoredPosition({(padding.left - padding.right) / 2, -padding.top - offset});
    } else {
        rectangle.SetPivot({0, 0.5f});
        rectangle.SetAnchors({0, isSpreadable ? 0 : 0.5f}, {0, isSpreadable ? 1 : 0.5f});
        rectangle.SetExtraSize({size.x, isSpreadable ? -padding.top - padding.bottom : size.y});
        rectangle.SetAnchoredPosition({padding.left + offset, (padding.bottom - padding.top) / 2});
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
    return Along(ScrollAxis(), item.Rectangle()->Size()) + Content()->Object().Get<Engine::LineLayout>()->Spacing();
}

void InfiniteScroll::ScrollBy(float distance) {
    SceneObject& content = Content()->Object();
    content.SetLocalPosition(content.LocalPosition() +
                             (horizontal ? Base::Vector3(-distance, 0, 0) : Base::Vector3(0, distance, 0)));
}

void InfiniteScroll::LateUpdate() {
    ScrollView::LateUpdate();
    if (isInitialized && Content()->Object().ChildCount() > 0) Wrap();
}

/// Moves one child per frame to the other end, and the strip by its length, so that the picture stands still.
void InfiniteScroll::Wrap() {
    const Base::Rect visibleRect = Viewport().OwnRect(), contentRect = TransformBoundsTo(*Content(), Viewport());
    const float hiddenLeft = visibleRect.x - contentRect.x, hiddenRight = contentRect.Max().x - visibleRect.Max().x;
    const float hiddenAbove = contentRect.Max().y - visibleRect.Max().y, hiddenBelow = visibleRect.y - contentRect.y;
    const SceneObject& content = Content()->Object();
    // A child put in front pushes the others on by its length, and ScrollBy takes the content back
    // by as much. With 600 visible and 250 hidden before it, 250 < 300, so a last child of 200
    // moves and 450 are hidden.
    if ((horizontal ? hiddenLeft : hiddenAbove) < Along(ScrollAxis(), visibleRect.Size()) / 2) {
        SceneObject& last = content.Child(content.ChildCount() - 1);
        last.SetAsFirstSibling();
        ScrollBy(GetSize(last));
    } else if ((horizontal ? hiddenRight : hiddenBelow) < 0) {
        SceneObject& first = content.Child(0);
        first.SetAsLastSibling();
        ScrollBy(-GetSize(first));
    }
}

void InfiniteScroll::Dispose() {
    const SceneObject& content = Content()->Object();
    while (content.ChildCount() > 0) {
        SceneObject& last = content.Child(content.ChildCount() - 1);
        ScrollBy(-GetSize(last));
        last.DestroyNow();
    }
    // New children do not wrap until Initialize is called again.
    isInitialized = false;
}

} // namespace Dodi
