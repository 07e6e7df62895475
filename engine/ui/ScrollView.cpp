/*
 * Moves a content rectangle within its viewport by drags, by gliding after a release and by calls
 * from code. For each axis both are reduced to a low end and a length in the viewport's space,
 * from which Gap() tells how far the content is out of range. A drag runs through OnGrab(),
 * OnBeginDrag(), OnDrag() and OnEndDrag(), while LateUpdate() measures its speed, which Glide()
 * uses up later. MoveBy() records each new position, so that FollowOutsideMove() can tell moves by
 * other code from those made here.
 */
#include "engine/ui/ScrollView.h"

#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/input/FingerSlip.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"

#include <algorithm>

namespace Engine {

using Base::Vector2;

namespace {

constexpr Axis BothAxes[] = {Axis::Horizontal, Axis::Vertical};
// Fraction of the viewport: a smaller distance, or speed per second, counts as 0.
constexpr float NegligibleFraction = 0.001f;
constexpr float ReturnPerSecond = 20; // how fast an elastic end pulls the content back
constexpr float ElasticStretch = 0.55f;

/// Returns how far the content follows a pointer that pulls it beyond its end by `pulled`. It never moves by more than
/// `maxOffset`.
float Stretched(float pulled, float maxOffset) {
    // The first units pulled move the content by about 0.55 each, later ones by less and less.
    // With a limit of 400, a pull of 100 gives about 48 and a pull of 400 about 142.
    if (maxOffset <= 0) return 0;
    return std::copysign((1 - 1 / (std::abs(pulled) * ElasticStretch / maxOffset + 1)) * maxOffset, pulled);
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

ScrollView::Span ScrollView::ViewportSpan(Axis axis) const {
    const Base::Rect seen = Viewport().OwnRect();
    return {Along(axis, seen.Min()), Along(axis, seen.Size())};
}

ScrollView::Span ScrollView::ContentSpan(Axis axis) const {
    const Base::Rect rect = content->OwnRect();
    const SceneObject& object = content->Object();
    const float scale = Along(axis, object.LocalScale().XY());
    // The object's position is its pivot, so the low end, counted from the pivot, is scaled before
    // it is added: position 10, minimum -50 and scale 2 give -90. The content must not be null
    // here.
    return {Along(axis, object.LocalPosition().XY()) + Along(axis, rect.Min()) * scale,
            Along(axis, rect.Size()) * scale};
}

float ScrollView::Position(Axis axis) const {
    const float defaultPosition = axis == Axis::Horizontal ? 0 : 1;
    if (!content) return defaultPosition;
    const Span seen = ViewportSpan(axis), contentSpan = ContentSpan(axis);
    const float hidden = contentSpan.length - seen.length;
    // A viewport from 0 to 400 and a content from -100 to 500 hide 200 units, of which 100 lie
    // below: the position is 0.5. If nothing is hidden, the default stands for the left or upper
    // end.
    return hidden > 0 ? (seen.low - contentSpan.low) / hidden : defaultPosition;
}

void ScrollView::SetPosition(Vector2 value) {
    SetPosition(Axis::Horizontal, value.x);
    SetPosition(Axis::Vertical, value.y);
}

void ScrollView::SetPosition(Axis axis, float value) {
    if (!content) return;
    const Span seen = ViewportSpan(axis), contentSpan = ContentSpan(axis);
    const float hidden = contentSpan.length - seen.length;
    Vector2 offset;
    // The value is not limited, so one outside 0 to 1 puts the content beyond its end. Content
    // that fits has no range to choose from and goes to its place at the upper left.
    if (hidden > 0)
        Along(axis, offset) = seen.low - value * hidden - contentSpan.low;
    else if (Scrolls(axis))
        Along(axis, offset) = Gap(axis);
    MoveBy(offset);
}

float ScrollView::Gap(Axis axis, Span seen, Span contentSpan) {
    if (contentSpan.length <= seen.length)
        return axis == Axis::Horizontal ? seen.low - contentSpan.low : seen.High() - contentSpan.High();
    if (contentSpan.low > seen.low) return seen.low - contentSpan.low;
    return std::max(0.0f, seen.High() - contentSpan.High());
}

float ScrollView::OffsetInside(Axis axis, float offset) const {
    Span contentSpan = ContentSpan(axis);
    // The gap is measured as if the content had moved already, then added. In a viewport from 0 to
    // 400, content from -100 to 500 that is to move by 150 would begin at 50; the gap of -50
    // shortens the movement to 100.
    contentSpan.low += offset;
    return offset + Gap(axis, ViewportSpan(axis), contentSpan);
}

void ScrollView::Settle(Axis axis) {
    // A layout during a drag or a glide must not snap back content that is stretched beyond its
    // end; LateUpdate() returns it smoothly.
    if (!content || !Scrolls(axis) || isDragged || isMoving) return;
    Vector2 offset;
    Along(axis, offset) = Gap(axis);
    MoveBy(offset);
}

void ScrollView::MoveBy(Vector2 offset) {
    if (offset == Vector2()) return;
    SceneObject& object = content->Object();
    object.SetLocalPosition(object.LocalPosition() + offset);
    // Recorded before Changed is raised, so if a handler moves the content again, that counts as
    // an outside move.
    lastContentPosition = object.LocalPosition().XY();
    Changed.RaiseGuarded([this] { Log::Exception("the scrolling of '" + Object().Name() + "'"); }, Position());
}

void ScrollView::FollowOutsideMove() {
    const Vector2 position = content->Object().LocalPosition().XY();
    const Vector2 shift = position - lastContentPosition;
    lastContentPosition = position;
    // Shifting both by the same amount keeps the outside move out of the dragged distance and out
    // of the measured speed.
    contentAtGrab += shift;
    contentInLastFrame += shift;
}

// --- drags

bool ScrollView::OnGrab(PointerEvent& event) {
    constexpr float SlowFraction = 0.1f; // of the viewport per second: the content seems to rest
    if (!content || !dragEnabled || event.button != 0) return false;
    if (scrolling.Exists()) {
        scrolling.Kill();
        return true;
    }
    if (!isMoving) return false;
    const bool isGliding = std::ranges::any_of(BothAxes, [this](Axis axis) {
        return Scrolls(axis) && std::abs(Along(axis, velocity)) > ViewportSpan(axis).length * SlowFraction;
    });
    // isMoving stays true, so LateUpdate() goes on and pulls stretched content back although its
    // speed is gone.
    velocity = {}; // beyond its end, the content still returns
    return isGliding;
}

bool ScrollView::IsDrag(const PointerEvent& event) const {
    const bool isOnButton = event.pressed && event.pressed->IsBelow(Object());
    if (!isOnButton || InchesBetween(event.position, event.pressPosition) >= SlipInches) return true;
    const bool isResting = App().clock.RealSinceStart() - event.pressTime > RestingSeconds;
    return !isResting && CanFollow(event.position - event.pressPosition);
}

bool ScrollView::CanFollow(Vector2 movement) const {
    if (!content || (!horizontal && !vertical)) return true;
    const Axis axis = std::abs(movement.x) > std::abs(movement.y) ? Axis::Horizontal : Axis::Vertical;
    return Scrolls(axis) && ContentSpan(axis).length > ViewportSpan(axis).length;
}

void ScrollView::OnBeginDrag(PointerEvent& event) {
    if (!content || !dragEnabled || event.button != 0 || !IsLive()) return;
    // The movement that has begun the drag counts, too.
    const auto point = Viewport().ScreenToLocal(event.position - event.delta, event.pressHit.camera.Get());
    // Without a point the drag does not start: isDragged stays false, and OnDrag() and OnEndDrag()
    // then do nothing.
    if (!point) return;
    isDragged = true;
    velocity = {};
    grabbedAt = *point;
    contentAtGrab = contentInLastFrame = lastContentPosition = content->Object().LocalPosition().XY();
}

void ScrollView::OnDrag(PointerEvent& event) {
    if (!isDragged || !content || !dragEnabled) return;
    FollowOutsideMove();
    const auto point = Viewport().ScreenToLocal(event.position, event.pressHit.camera.Get());
    if (!point) return;
    // Counted from the grab and not from the last event, so rounding does not add up and
    // Stretched() gets the whole pull beyond the end, not just its latest part.
    const Vector2 wanted = contentAtGrab + *point - grabbedAt - content->Object().LocalPosition().XY();
    Vector2 offset;
    for (const Axis axis : BothAxes) {
        if (!Scrolls(axis)) continue;
        const float inside = OffsetInside(axis, Along(axis, wanted)), beyond = Along(axis, wanted) - inside;
        Along(axis, offset) = inside + (ends == Ends::Elastic ? Stretched(beyond, ViewportSpan(axis).length) : 0);
    }
    MoveBy(offset);
}

void ScrollView::OnEndDrag(PointerEvent&) {
    if (!std::exchange(isDragged, false)) return;
    if (!hasInertia || !dragEnabled) velocity = {};
    // Set even without inertia, because content that was released beyond its end still has to
    // return.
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
        FollowOutsideMove();
        const Vector2 currentVelocity = (lastContentPosition - contentInLastFrame) / seconds;
        contentInLastFrame = lastContentPosition;
        // Blends over about a tenth of a second: at 60 frames per second each frame counts for a
        // sixth. A finger that rests before its release thus brings the speed down to almost 0.
        velocity = Base::Mix(velocity, currentVelocity, std::min(1.0f, seconds * 10));
        return;
    }
    // Speed and isMoving are kept, so the glide goes on when an axis is switched on again.
    if (!horizontal && !vertical) return; // code that waits for a swipe sideways has stopped the content for a while
    Vector2 offset;
    isMoving = false;
    for (const Axis axis : BothAxes)
        if (Scrolls(axis)) Glide(axis, seconds, offset);
    MoveBy(offset);
}

void ScrollView::Glide(Axis axis, float seconds, Vector2& offset) {
    float& speed = Along(axis, velocity);
    const float gap = Gap(axis), threshold = ViewportSpan(axis).length * NegligibleFraction;
    if (gap != 0) {
        speed = 0;
        const bool hasArrived = ends == Ends::Clamped || std::abs(gap) < threshold;
        // The exponential makes the return independent of the frame rate: a frame of 1/60 second
        // covers about 28 % of the gap. Below the threshold the rest is covered at once, as it
        // would otherwise never quite end.
        Along(axis, offset) = hasArrived ? gap : gap * (1 - std::exp(-ReturnPerSecond * seconds));
        isMoving = isMoving || !hasArrived;
        return;
    }
    speed *= std::pow(speedKept, seconds);
    if (std::abs(speed) < threshold) speed = 0;
    const float wanted = speed * seconds;
    // An elastic content may glide past its end here. Its speed is not 0 then, so isMoving stays
    // true and the next frame finds a gap and begins the return.
    Along(axis, offset) = ends == Ends::Clamped ? OffsetInside(axis, wanted) : wanted;
    if (Along(axis, offset) != wanted) speed = 0; // the content has reached its end
    isMoving = isMoving || speed != 0;
}

void ScrollView::Describe(Base::Fields& f) {
    f("content", content, {.child = "Viewport/Content"});
    FIELDS(f, horizontal, vertical, dragEnabled, hasInertia, speedKept, ends);
}

} // namespace Engine
