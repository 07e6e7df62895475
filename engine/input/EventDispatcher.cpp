#include "engine/input/EventDispatcher.h"

#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/drawing/Camera.h"
#include "engine/input/Collider2D.h"
#include "engine/input/FingerSlip.h"
#include "engine/input/Input.h"
#include "engine/input/ScreenPoint.h"
#include "engine/scene/Scenes.h"
#include "engine/time/Clock.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Control.h"
#include "engine/ui/PaidButton.h"

#include <algorithm>

namespace Engine {

using Base::Vector2;

namespace {

constexpr float DragBeginsAfterInches = 0.05f;
// Taps in a quick series follow each other within this distance and time.
constexpr float QuickTapInches = 0.2f;
constexpr double QuickTapSeconds = 0.3;
constexpr double QuickPaymentSeconds = 0.6; // if one of the taps pays for something

template <class Handler>
bool CanHandle(Handler& handler) {
    const auto& component = dynamic_cast<Component&>(handler);
    // A progress bar is a slider that can't be used: it must leave drags to the list that it lies in.
    const auto* control = std::is_same_v<Handler, DragHandler> ? dynamic_cast<const Control*>(&component) : nullptr;
    return control ? control->CanBeUsed() : component.IsLive();
}

template <class Handler>
SceneObject* FindHandler(const Ref<SceneObject>& from) {
    for (SceneObject* object = from.Get(); object; object = object->Parent())
        for (Handler* handler : object->GetAll<Handler>())
            if (CanHandle(*handler)) return object;
    return nullptr;
}

/// Returns the names of an object and of all above it. They stay the same if a button is created anew by its own click,
/// as in lists that are filled again.
std::string FullNameOf(const SceneObject* object) {
    return object ? FullNameOf(object->Parent()) + "/" + object->Name() : "";
}

bool IsPaid(const SceneObject* object) { return object && object->GetAbove<PaidButton>(); }

/// Returns true if the pointer has moved further since the press than a finger slips by accident.
bool IsSwipe(const PointerEvent& event) {
    constexpr float QuickSlipInches = 0.1f; // much less than a cell of a level, also on the smallest phones
    const bool isResting = App().clock.RealSinceStart() - event.pressTime > RestingSeconds;
    return InchesBetween(event.position, event.pressPosition) > (isResting ? SlipInches : QuickSlipInches);
}

/// Calls every handler of this kind on the object.
template <class Handler>
void Notify(const Ref<SceneObject>& object, void (Handler::*handle)(PointerEvent&), PointerEvent& event) {
    if (!object) return;
    for (Handler* handler : object->GetAll<Handler>()) {
        auto* component = dynamic_cast<Component*>(handler);
        if (!component->IsDestroyed() && component->IsLive())
            Guarded("a pointer event of", component->Object().Name(), [&] { (handler->*handle)(event); });
    }
}

/// Returns true if the object takes the press from the buttons in it.
bool Grab(const Ref<SceneObject>& object, PointerEvent& event) {
    bool isTaken = false;
    if (object)
        for (DragHandler* handler : object->GetAll<DragHandler>())
            Guarded("a pointer event of", object->Name(), [&] { isTaken |= handler->OnGrab(event); });
    return isTaken;
}

/// Returns true if the pointer has moved so far that a drag begins.
bool IsDrag(const PointerEvent& event) {
    return InchesBetween(event.position, event.pressPosition) >= DragBeginsAfterInches &&
           std::ranges::all_of(event.dragged->GetAll<DragHandler>(),
                               [&](const DragHandler* handler) { return handler->IsDrag(event); });
}

} // namespace

void EventDispatcher::Enabled() { App().input.dispatchers.push_back(this); }

void EventDispatcher::Disabled() {
    std::erase(App().input.dispatchers, this);
    // Objects that are pressed or dragged must get the end of it.
    for (std::size_t i = 0; i < pointers.size(); ++i) Release(*pointers[i], /*isCancelled*/ true);
}

std::vector<Hit> EventDispatcher::HitsAt(Vector2 screenPoint) const {
    std::vector<Hit> hits;
    HitTester::FindHits(screenPoint, hits);
    Collider2D::FindHits(screenPoint, hits);
    return hits;
}

Hit EventDispatcher::HitAt(Vector2 screenPoint) const {
    const auto hits = HitsAt(screenPoint);
    return hits.empty() ? Hit{.position = screenPoint} : hits.front();
}

EventDispatcher::Pointer& EventDispatcher::GetOrAdd(int pointer) {
    for (auto& known : pointers)
        if (known->event.pointer == pointer) return *known;
    auto& added = *pointers.emplace_back(std::make_unique<Pointer>());
    added.event.pointer = pointer;
    return added;
}

void EventDispatcher::MoveTo(Pointer& pointer, Vector2 position) {
    PointerEvent& event = pointer.event;
    event.delta = position - event.position;
    event.position = position;
    event.hit = HitAt(position);
    // Of the mouse buttons only the left one hovers, since all of them are on the same mouse.
    if (event.pointer >= PointerEvent::Mouse) Hover(pointer, event.hit.object.Get());
}

void EventDispatcher::Hover(Pointer& pointer, SceneObject* over) {
    std::vector<Ref<SceneObject>> current;
    for (SceneObject* object = over; object; object = object->Parent()) current.emplace_back(object);
    const auto previous = std::exchange(pointer.entered, current);
    const auto contains = [](const auto& list, const Ref<SceneObject>& object) {
        return std::find(list.begin(), list.end(), object) != list.end();
    };
    for (auto& object : previous)
        if (!contains(current, object)) Notify(object, &PointerExitHandler::OnPointerExit, pointer.event);
    for (auto object = current.rbegin(); object != current.rend(); ++object)
        if (!contains(previous, *object)) Notify(*object, &PointerEnterHandler::OnPointerEnter, pointer.event);
}

void EventDispatcher::PointerMoved(int pointer, Vector2 position) {
    Pointer& moved = GetOrAdd(pointer);
    MoveTo(moved, position);
    Drag(moved);
    if (pointer != PointerEvent::Mouse) return;
    for (std::size_t i = 0; i < pointers.size(); ++i) {
        Pointer& button = *pointers[i];
        if (button.event.pointer >= PointerEvent::Mouse || !button.isHeld) continue;
        MoveTo(button, position);
        Drag(button);
    }
}

void EventDispatcher::PointerPressed(int pointer, int button, Vector2 position) {
    Pointer& pressed = GetOrAdd(pointer);
    Release(pressed, /*isCancelled*/ true); // if its release was not reported
    PointerEvent& event = pressed.event;
    event.position = position;
    MoveTo(pressed, position);
    pressed.isHeld = true;
    event.button = button;
    event.pressPosition = position;
    event.pressHit = event.hit;
    event.pressTime = App().clock.RealSinceStart();
    event.isDragging = false;
    pressed.clickTarget = FindHandler<ClickHandler>(event.hit.object);
    pressed.pressedScale = event.hit.object ? event.hit.object->Scale() : Base::Vector3();
    event.pressed = FindHandler<PointerDownHandler>(event.hit.object);
    if (!event.pressed) event.pressed = pressed.clickTarget;
    event.dragged = FindHandler<DragHandler>(event.hit.object);
    pressedAt = App().clock.SteadyNow();
    const bool isPayment = IsPaid(event.hit.object.Get()) || (lastClick && lastClick->isPaid);
    const bool isQuick = pressedAt < releasedAt + (isPayment ? QuickPaymentSeconds : QuickTapSeconds) &&
                         InchesBetween(position, releasePosition) < QuickTapInches;
    if (!isQuick) tapsBeganAt = pressedAt;
    const bool isStray = NotePress(event);
    if (isStray) pressed.clickTarget = event.pressed = event.dragged = nullptr;
    if (Grab(event.dragged, event)) pressed.clickTarget = event.pressed = nullptr;
    Notify(event.pressed, &PointerDownHandler::OnPointerDown, event);
}

bool EventDispatcher::NotePress(const PointerEvent& press) {
    if (tapsBeganAt < pressedAt) {
        if (!IsNew(press.hit)) {
            strayUntil.reset();
            return false;
        }
        if (!strayUntil) strayUntil = releasedAt + LookingSeconds;
        if (pressedAt < strayUntil) return true;
    }
    seenIds.clear();
    for (ClickHandler* handler : App().scenes.FindAll<ClickHandler>())
        seenIds.push_back(dynamic_cast<Component&>(*handler).Object().Id());
    std::ranges::sort(seenIds);
    lastClick.reset();
    strayUntil.reset();
    return false;
}

bool EventDispatcher::IsNew(const Hit& hit) const {
    const SceneObject* object = FindHandler<ClickHandler>(hit.object);
    if (!lastClick) return object && !std::ranges::binary_search(seenIds, object->Id());
    return FullNameOf(object) != lastClick->object &&
           FullNameOf(FindHandler<ClickHandler>(HitAt(lastClick->position).object)) != lastClick->object;
}

void EventDispatcher::NoteClick(const SceneObject* clicked, Vector2 position) {
    lastClick = {FullNameOf(clicked), position, IsPaid(clicked)};
    strayUntil.reset();
}

void EventDispatcher::CountPressAsClick() {
    const Input& input = App().input;
    if (input.dispatchers.empty()) return;
    EventDispatcher& events = *input.dispatchers.back();
    events.NoteClick(FindHandler<ClickHandler>(events.HitAt(input.PressPosition()).object), input.PressPosition());
}

void EventDispatcher::CancelPress(Pointer& pointer) {
    pointer.clickTarget = nullptr;
    Notify(std::exchange(pointer.event.pressed, nullptr), &PointerUpHandler::OnPointerUp, pointer.event);
}

void EventDispatcher::CancelPresses() {
    for (std::size_t i = 0; i < pointers.size(); ++i) CancelPress(*pointers[i]); // by index: handlers may add pointers
}

void EventDispatcher::Drag(Pointer& pointer) {
    PointerEvent& event = pointer.event;
    if (!pointer.isHeld) return;
    if (IsPaid(pointer.clickTarget.Get()) && IsSwipe(event)) CancelPress(pointer);
    if (!event.dragged) return;
    if (!event.isDragging) {
        if (!IsDrag(event)) return;
        event.isDragging = true;
        // Another object may take over the pointer, for example a list from a button inside it.
        if (event.pressed != event.dragged) CancelPress(pointer);
        Notify(event.dragged, &DragHandler::OnBeginDrag, event);
    }
    Notify(event.dragged, &DragHandler::OnDrag, event);
}

void EventDispatcher::PointerReleased(int pointer, Vector2 position) {
    Pointer& released = GetOrAdd(pointer);
    if (released.isHeld && position != released.event.position) PointerMoved(pointer, position);
    Release(released, /*isCancelled*/ false);
}

void EventDispatcher::PointerCancelled(int pointer) { Release(GetOrAdd(pointer), /*isCancelled*/ true); }

bool EventDispatcher::IsOverClickTarget(const Pointer& pointer) const {
    const auto isAt = [&](const Hit& hit) { return pointer.clickTarget == FindHandler<ClickHandler>(hit.object); };
    const PointerEvent& event = pointer.event;
    if (!pointer.clickTarget) return false;
    if (isAt(event.hit)) return true;
    // Many buttons shrink while they are pressed. They are still hit where they were before.
    const SceneObject* object = event.pressHit.object.Get();
    const Camera* camera = event.pressHit.camera.Get();
    const auto planePoint = object ? FindOnPlane(*object, event.position, camera) : std::nullopt;
    if (!planePoint || pointer.pressedScale.x == 0 || pointer.pressedScale.y == 0) return false;
    const Base::Vector3 scale = object->Scale();
    const Base::Vector3 localPoint(planePoint->local.x * scale.x / pointer.pressedScale.x,
                                   planePoint->local.y * scale.y / pointer.pressedScale.y, 0);
    return isAt(
        HitAt(ViewOnScreen(camera).value_or(ViewOf(camera)).WorldToScreen(object->LocalToWorld(localPoint)).XY()));
}

void EventDispatcher::Release(Pointer& pointer, bool isCancelled) {
    if (!std::exchange(pointer.isHeld, false)) return;
    PointerEvent& event = pointer.event;
    event.hit = HitAt(event.position);
    const bool isClick = !isCancelled && IsOverClickTarget(pointer);
    if (!isCancelled) {
        const bool isTap = isClick || !event.isDragging; // a drag ends a series of taps
        releasedAt = isTap ? App().clock.SteadyNow() : -1;
        releasePosition = event.position;
    }
    const auto clicked = std::exchange(pointer.clickTarget, nullptr);
    Notify(event.pressed, &PointerUpHandler::OnPointerUp, event);
    if (isClick) {
        NoteClick(clicked.Get(), event.position);
        Notify(clicked, &ClickHandler::OnClick, event);
    }
    if (event.isDragging) {
        if (!isCancelled)
            Notify(Ref<SceneObject>(FindHandler<DropHandler>(event.hit.object)), &DropHandler::OnDrop, event);
        Notify(event.dragged, &DragHandler::OnEndDrag, event);
    }
    event.isDragging = false;
    event.pressed = event.dragged = nullptr;
    if (event.pointer >= 0) {
        event.hit = {};
        Hover(pointer, nullptr); // a lifted finger is over nothing
    }
}

} // namespace Engine
