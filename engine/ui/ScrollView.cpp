#include "engine/ui/ScrollView.h"

#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/drawing/Camera.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"

#include <algorithm>

namespace Engine {

using Base::Vector2;

namespace {

constexpr Axis BothAxes[] = {Axis::Horizontal, Axis::Vertical};
constexpr float HardlyAnything = 0.001f; // share of the viewport: a smaller distance, or speed per second, counts as 0
constexpr float ReturnPerSecond = 20;    // how fast an elastic end pulls the content back
constexpr float ElasticStretch = 0.55f;

/// Returns how far the content follows a pointer that pulls it beyond its end by `pulled`. It never moves by more than
/// `room`.
float Stretched(float pulled, float room) {
    if (room <= 0) return 0;
    return std::copysign((1 - 1 / (std::abs(pulled) * ElasticStretch / room + 1)) * room, pulled);
}

} // namespace

// --- where the content stands

void ScrollView::SetContent(RectTransform* value) {
    content = value;
    MarkForLayout();
}

RectTransform& ScrollView::Viewport() const {
    RectTransform* parent = content ? content->ParentRectangle() : nullptr;
    return parent ? *parent : Rectangle();
}

ScrollView::Span ScrollView::SeenSpan(Axis axis) const {
    const Base::Rect seen = Viewport().OwnRect();
    return {Along(axis, seen.Min()), Along(axis, seen.Size())};
}

ScrollView::Span ScrollView::ContentSpan(Axis axis) const {
    const Base::Rect own = content->OwnRect();
    const SceneObject& object = content->Object();
    const float scale = Along(axis, object.LocalScale().XY());
    return {Along(axis, object.LocalPosition().XY()) + Along(axis, own.Min()) * scale, Along(axis, own.Size()) * scale};
}

float ScrollView::Position(Axis axis) const {
    const float restingPlace = axis == Axis::Horizontal ? 0 : 1;
    if (!content) return restingPlace;
    const Span seen = SeenSpan(axis), all = ContentSpan(axis);
    const float hidden = all.length - seen.length;
    return hidden > 0 ? (seen.low - all.low) / hidden : restingPlace;
}

void ScrollView::SetPosition(Vector2 value) {
    SetPosition(Axis::Horizontal, value.x);
    SetPosition(Axis::Vertical, value.y);
}

void ScrollView::SetPosition(Axis axis, float value) {
    if (!content) return;
    const Span seen = SeenSpan(axis), all = ContentSpan(axis);
    const float hidden = all.length - seen.length;
    Vector2 way;
    if (hidden > 0)
        Along(axis, way) = seen.low - value * hidden - all.low;
    else
        Along(axis, way) = Gap(axis);
    MoveBy(way);
}

float ScrollView::Gap(Axis axis, Span seen, Span all) {
    if (all.length <= seen.length) return axis == Axis::Horizontal ? seen.low - all.low : seen.High() - all.High();
    if (all.low > seen.low) return seen.low - all.low;
    return std::max(0.0f, seen.High() - all.High());
}

float ScrollView::WayInside(Axis axis, float way) const {
    Span all = ContentSpan(axis);
    all.low += way;
    return way + Gap(axis, SeenSpan(axis), all);
}

void ScrollView::Settle(Axis axis) {
    if (!content || !Scrolls(axis) || isDragged || isMoving) return;
    Vector2 way;
    Along(axis, way) = Gap(axis);
    MoveBy(way);
}

void ScrollView::MoveBy(Vector2 way) {
    if (way == Vector2()) return;
    SceneObject& object = content->Object();
    object.SetLocalPosition(object.LocalPosition() + way);
    lastPlace = object.LocalPosition().XY();
    Changed.RaiseGuarded([this] { Log::Exception("the scrolling of '" + Object().Name() + "'"); }, Position());
}

void ScrollView::TakeShift() {
    const Vector2 place = content->Object().LocalPosition().XY(), shift = place - std::exchange(lastPlace, place);
    contentAtGrab += shift;
    contentBefore += shift;
}

// --- drags

void ScrollView::OnBeginDrag(PointerEvent& event) {
    if (!content || !dragEnabled || event.button != 0 || !IsLive()) return;
    // The movement that has begun the drag counts, too.
    const auto point = Viewport().ScreenToLocal(event.position - event.way, event.pressHit.camera.Get());
    if (!point) return;
    isDragged = true;
    velocity = {};
    grabbedAt = *point;
    contentAtGrab = contentBefore = lastPlace = content->Object().LocalPosition().XY();
}

void ScrollView::OnDrag(PointerEvent& event) {
    if (!isDragged || !content || !dragEnabled) return;
    TakeShift();
    const auto point = Viewport().ScreenToLocal(event.position, event.pressHit.camera.Get());
    if (!point) return;
    const Vector2 wanted = contentAtGrab + *point - grabbedAt - content->Object().LocalPosition().XY();
    Vector2 way;
    for (const Axis axis : BothAxes) {
        if (!Scrolls(axis)) continue;
        const float inside = WayInside(axis, Along(axis, wanted)), beyond = Along(axis, wanted) - inside;
        Along(axis, way) = inside + (ends == Ends::Elastic ? Stretched(beyond, SeenSpan(axis).length) : 0);
    }
    MoveBy(way);
}

void ScrollView::OnEndDrag(PointerEvent&) {
    if (!std::exchange(isDragged, false)) return;
    if (!hasInertia || !dragEnabled) velocity = {};
    isMoving = true;
}

void ScrollView::SetVelocity(Vector2 value) {
    velocity = value;
    isMoving = true;
}

void ScrollView::Disabled() {
    LayoutPart::Disabled();
    isDragged = isMoving = false;
    velocity = {};
}

// --- gliding

void ScrollView::LateUpdate() {
    if ((!isDragged && !isMoving) || !content) return;
    const float seconds = App().clock.UnscaledDelta();
    if (seconds <= 0) return;
    if (isDragged) {
        TakeShift();
        const Vector2 place = lastPlace;
        const Vector2 now = (place - std::exchange(contentBefore, place)) / seconds;
        velocity = Base::Mix(velocity, now, std::min(1.0f, seconds * 10));
        return;
    }
    Vector2 way;
    isMoving = false;
    for (const Axis axis : BothAxes)
        if (Scrolls(axis)) Glide(axis, seconds, way);
    MoveBy(way);
}

void ScrollView::Glide(Axis axis, float seconds, Vector2& way) {
    float& speed = Along(axis, velocity);
    const float gap = Gap(axis), little = SeenSpan(axis).length * HardlyAnything;
    if (gap != 0) {
        speed = 0;
        const bool isThere = ends == Ends::Clamped || std::abs(gap) < little;
        Along(axis, way) = isThere ? gap : gap * (1 - std::exp(-ReturnPerSecond * seconds));
        isMoving = isMoving || !isThere;
        return;
    }
    speed *= std::pow(speedKept, seconds);
    if (std::abs(speed) < little) speed = 0;
    Along(axis, way) = ends == Ends::Clamped ? WayInside(axis, speed * seconds) : speed * seconds;
    isMoving = isMoving || speed != 0;
}

void ScrollView::Describe(Base::Fields& f) {
    f("content", content, {.child = "Viewport/Content"});
    FIELDS(f, horizontal, vertical, dragEnabled, hasInertia, speedKept, ends);
}

} // namespace Engine
