/*
 * Scrolls lists to an item, at once or gliding, and adds two helpers for objects that lie on a
 * list. Both ways of scrolling use PositionFor, which lays out the list, finds the middle of the
 * item in the content and turns it into a position from 0 to 1 on each axis, with 0 at the left or
 * lower end. The drag router and the fade share no state with this.
 */
#include "ui/widgets/ScrollFocus.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Ui.h"

#include <algorithm>

namespace Dodi {

using Base::Clamp01;
using Base::Vector2;
using Engine::Along;
using Engine::Axis;
using Engine::RectTransform;
using Engine::ScrollView;

Base::Rect TransformBoundsTo(const RectTransform& source, const RectTransform& target) {
    // The first corner replaces these start values. Taking in all corners gives the upright box
    // around a rotated rectangle, too.
    Vector2 low{1e9f, 1e9f}, high{-1e9f, -1e9f};
    for (const Base::Vector3 corner : source.WorldCorners()) {
        const Vector2 point = target.Object().WorldToLocal(corner).XY();
        low = {std::min(low.x, point.x), std::min(low.y, point.y)};
        high = {std::max(high.x, point.x), std::max(high.y, point.y)};
    }
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

Vector2 CalculateFocusedScrollPosition(const ScrollView& view, Vector2 focusPoint) {
    Vector2 position = view.Position();
    const Vector2 scale = view.Content()->Object().LocalScale().XY();
    for (const Axis axis : {Axis::Horizontal, Axis::Vertical}) {
        const bool canScroll = axis == Axis::Horizontal ? view.horizontal : view.vertical;
        const float visibleLength = Along(axis, view.Viewport().Size());
        const float hiddenLength = Along(axis, view.Content()->Size() * scale) - visibleLength;
        // Content of 2000 in a viewport of 600 hides 1400: point 1000 gives (1000 - 300) / 1400 =
        // 0.5, while point 100 falls below 0 and is held at the end. An axis that cannot scroll
        // keeps its position.
        if (canScroll && hiddenLength > 0)
            Along(axis, position) = Clamp01((Along(axis, focusPoint * scale) - visibleLength / 2) / hiddenLength);
    }
    return position;
}

namespace {

Vector2 PositionFor(ScrollView& view, const RectTransform& item, const ScrollTarget& target) {
    Engine::Ui::LayOut(view.Object());
    const RectTransform& content = *view.Content();
    const Vector2 point = TransformBoundsTo(item, content).Center() - content.OwnRect().Min();
    // Aiming 100 below the item leaves it 100 above the middle.
    Vector2 position = CalculateFocusedScrollPosition(view, point - Vector2(0, target.offset));
    const float snap = target.bordersSnapThreshold;
    if (snap <= 0) return position;
    for (float* coordinate : {&position.x, &position.y}) {
        // With a threshold of 0.05, 0.96 becomes 1 and 0.03 becomes 0.
        if (1 - *coordinate <= snap)
            *coordinate = 1;
        else if (*coordinate <= snap)
            *coordinate = 0;
    }
    return position;
}

struct Glide final : Engine::Motion {
    Glide(ScrollView& view, const RectTransform& item, ScrollTarget target)
        : view(&view), item(&item), target(target) {}

    void Begin() override {
        from = view->Position();
        // If the item is gone by now, the list stays where it is. Losing it later does not matter,
        // as the goal is already fixed.
        to = item ? PositionFor(*view, *item, target) : from;
        view->Stop();
    }
    void Apply(float progress) override { view->SetPosition(Base::Mix(from, to, progress)); }
    bool IsTargetGone() const override { return !view; }

    Engine::Ref<ScrollView> view;
    Engine::Ref<const RectTransform> item;
    // This is a copy, because the default target of DOScrollToTarget does not outlive that call.
    ScrollTarget target;
    Vector2 from, to;
};

} // namespace

void ScrollToCenter(ScrollView& view, const RectTransform& item, const ScrollTarget& target) {
    view.SetPosition(PositionFor(view, item, target));
}

Engine::Tween DOScrollToTarget(ScrollView& view, const RectTransform& item, float seconds, const ScrollTarget& target) {
    const Engine::Tween glide = Engine::StartTween(std::make_unique<Glide>(view, item, target), seconds).SetUnscaled();
    view.EndWhenGrabbed(glide);
    return glide;
}

// --- DragInputEventsRouter

void DragInputEventsRouter::Pass(void (Engine::DragHandler::*method)(Engine::PointerEvent&),
                                 Engine::PointerEvent& event) const {
    // The target must not be the router's own object, or the router would pass events to itself
    // without end.
    if (!target) return;
    for (auto* handler : target->GetAll<Engine::DragHandler>()) (handler->*method)(event);
}

bool DragInputEventsRouter::OnGrab(Engine::PointerEvent& event) {
    // Each handler is asked, even after one has accepted.
    bool isTaken = false;
    if (target)
        for (auto* handler : target->GetAll<Engine::DragHandler>()) isTaken |= handler->OnGrab(event);
    return isTaken;
}
void DragInputEventsRouter::OnBeginDrag(Engine::PointerEvent& event) {
    // The signal is raised before the event is passed on, and without a target as well.
    BeginDrag.Raise(event);
    Pass(&Engine::DragHandler::OnBeginDrag, event);
}
void DragInputEventsRouter::OnDrag(Engine::PointerEvent& event) {
    Drag.Raise(event);
    Pass(&Engine::DragHandler::OnDrag, event);
}
void DragInputEventsRouter::OnEndDrag(Engine::PointerEvent& event) {
    EndDrag.Raise(event);
    Pass(&Engine::DragHandler::OnEndDrag, event);
}

void DragInputEventsRouter::Describe(Base::Fields& f) { FIELDS(f, target); }

// --- ListFade

void ListFade::LateUpdate() {
    const auto* list = Object().GetAbove<ScrollView>();
    auto* image = Object().Get<Engine::Image>();
    if (!list || !list->Content() || !image) return;
    // The vertical position is 1 at the top. Content of 1600 in a viewport of 600 at position 0.05
    // hides 50 below, so a fade 100 high gets an alpha of 0.5.
    const float hiddenBelow = (list->Content()->Height() - list->Viewport().Height()) * list->Position(Axis::Vertical);
    const float alpha = Clamp01(hiddenBelow / Object().Rectangle()->Height());
    if (image->Alpha() != alpha) image->SetAlpha(alpha);
}

} // namespace Dodi
