#include "rooms/boxes/RoomObjectDraggable.h"

#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/drawing/Camera.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
#include "engine/sound/Haptics.h"
#include "engine/time/Clock.h"
#include "rooms/objects/AnimationModule.h"
#include "rooms/objects/RoomEffects.h"
#include "rooms/objects/VisualComponent.h"
#include "rooms/room/RoomObjectSlot.h"

#include <algorithm>

namespace Dodi {

using Base::Vector2;
using Engine::App;

namespace {

// Radii in units of the world.
constexpr float DetectSnapRadius = 91, SnapRadius = 20, LeaveSnapRadius = DetectSnapRadius * 1.2f;
constexpr float DragDamping = 11, FastDragMultiply = 2, SlowDragMultiply = 0.9f;
constexpr int InFrontOfAll = 310; // sorting order

void SetVisible(const RoomObject& object, bool visible) {
    if (auto* visual = dynamic_cast<AnimatedVisualComponent*>(object.Visual())) visual->SetVisible(visible);
}

} // namespace

// --- RoomObjectDraggable

void RoomObjectDraggable::Setup(RoomObject& newRoomObject, Vector2 newSnapPosition) {
    roomObject = &newRoomObject;
    snapPosition = ToRoom(newSnapPosition);
    Object().SetActive(true);
    roomObject->Object().SetActive(true);
    roomObject->SetClickableComponentEnabled(false); // this component takes the touches
    if (VisualComponent* visual = roomObject->Visual()) visual->SetSortingOrder(InFrontOfAll);
    startPosition = targetPosition = Object().LocalPosition().XY();
    if (const auto* offset = roomObject->Object().Get<RoomObjectPivot>())
        pivot = ToRoom(Object().LocalToWorld(offset->PivotOffset).XY()) - startPosition;
    collider = roomObject->Object().GetBelow<Engine::Collider2D>(Engine::Inactive::Too);
    if (!collider) collider = Object().GetBelow<Engine::Collider2D>();
    if (collider)
        collider->SetEnabled(true);
    else
        Engine::Log::Error("RoomObject doesn't contains any Collider2D component. " + roomObject->ToText());
}

void RoomObjectDraggable::SetShown(bool isShown) const { SetVisible(*roomObject, isShown); }

void RoomObjectDraggable::OnPointerDown(Engine::PointerEvent& event) {
    eventCamera = event.hit.camera;
    pointer = event.position;
    pressAnimation.Kill();
    Engine::Sequence press = Engine::NewSequence();
    press.Append(Engine::ScaleAxisTo(Object(), 1, 1.2f, 0.075f).SetEase(Engine::Ease::InSine))
        .Append(Engine::ScaleAxisTo(Object(), 1, 1, 0.075f).SetEase(Engine::Ease::OutCirc));
    pressAnimation = press;
    App().haptics.Play(Engine::Haptic::Medium);
    isDragActive = true;
    OnDragged.Raise();
}

void RoomObjectDraggable::OnDrag(Engine::PointerEvent& event) {
    pointer = event.position;
    OnDragged.Raise();
}

void RoomObjectDraggable::OnPointerUp(Engine::PointerEvent&) {
    isDragActive = false;
    if (isObjectInSlot)
        App().haptics.Play(Engine::Haptic::Success);
    else
        targetPosition = startPosition;
    OnDragEnd.Raise();
}

Vector2 RoomObjectDraggable::ToWorld(Vector2 roomPoint) const {
    return Object().Parent()->LocalToWorld({roomPoint.x, roomPoint.y}).XY();
}

Vector2 RoomObjectDraggable::ToRoom(Vector2 worldPoint) const {
    return Object().Parent()->WorldToLocal({worldPoint.x, worldPoint.y}).XY();
}

Vector2 RoomObjectDraggable::PointerPosition() const {
    return eventCamera->ScreenToWorld({pointer.x, pointer.y, 0}).XY();
}

Vector2 RoomObjectDraggable::AttractedPosition() const {
    const Vector2 position = Object().Position().XY();
    return ToWorld(snapPosition) + (collider ? position - collider->Bounds().Center() : Vector2());
}

void RoomObjectDraggable::Attract(float speedFactor) {
    targetPosition = ToRoom(AttractedPosition());
    dragMultiply = speedFactor;
}

void RoomObjectDraggable::SetSnapped(bool isSnapped) {
    if (isObjectInSlot == isSnapped) return;
    isObjectInSlot = isSnapped;
    for (auto* fire : roomObject->Object().GetAllBelow<RoomObjectEffectFireplace>()) {
        if (isSnapped)
            fire->StopEffect();
        else
            fire->PlayEffect();
    }
    SetVisible(*roomObject, !isSnapped);
    App().haptics.Play(isSnapped ? Engine::Haptic::Success : Engine::Haptic::Medium);
    Snapped.Raise(isSnapped);
}

void RoomObjectDraggable::FollowFinger() {
    const float fingerDistance = (PointerPosition() - ToWorld(snapPosition)).Length();
    if (isObjectInSlot) {
        if (fingerDistance < LeaveSnapRadius)
            Attract(FastDragMultiply);
        else
            SetSnapped(false);
    } else if (fingerDistance < DetectSnapRadius) {
        const float distance = (AttractedPosition() - Object().Position().XY()).Length();
        if (distance > SnapRadius && fingerDistance > SnapRadius)
            Attract(SlowDragMultiply);
        else
            SetSnapped(true);
    } else {
        targetPosition = ToRoom(PointerPosition()) - pivot;
        dragMultiply = 1;
    }
}

void RoomObjectDraggable::Update() {
    if (!eventCamera || !roomObject) return; // the player hasn't touched the object yet
    if (isDragActive) {
        FollowFinger();
    } else if (const float distance = (AttractedPosition() - Object().Position().XY()).Length();
               distance < DetectSnapRadius) {
        if (distance > SnapRadius)
            Attract(SlowDragMultiply);
        else
            SetSnapped(true);
    }
    const Vector2 halfView{eventCamera->orthographicSize * eventCamera->Aspect(), eventCamera->orthographicSize};
    const Vector2 grip = ToWorld(targetPosition + pivot);
    const Vector2 visibleGrip{std::clamp(grip.x, -halfView.x, halfView.x), std::clamp(grip.y, -halfView.y, halfView.y)};
    const Base::Vector3 position = Object().LocalPosition();
    const float fraction = std::clamp(App().clock.Delta() * DragDamping * dragMultiply, 0.0f, 1.0f);
    const Vector2 next = position.XY() + (ToRoom(visibleGrip) - pivot - position.XY()) * fraction;
    Object().SetLocalPosition({next.x, next.y, position.z});
}

// --- RoomObjectDragSlot

Vector2 RoomObjectDragSlot::Setup(const RoomObject& baseRoomObject) {
    currentObject = baseRoomObject.Slot().GetActiveObject();
    ghost = &Engine::Copy(baseRoomObject, &Object());
    ghost->Object().SetActive(true);
    ghost->SetSortingOrder(baseRoomObject.Slot().SortingOrder);
    SetVisible(*ghost, false);
    const auto* ghostCollider = ghost->Object().GetBelow<Engine::Collider2D>(Engine::Inactive::Too);
    const auto* marker = ghost->Object().FindDescendant("RoomObjectDragSlotTarget");
    const Vector2 middle = marker          ? marker->Position().XY()
                           : ghostCollider ? ghostCollider->Bounds().Center()
                                           : ghost->Object().Position().XY();
    if (snapPointFx) snapPointFx->SetPosition({middle.x, middle.y, snapPointFx->Position().z});
    for (auto* collider : ghost->Object().GetAllBelow<Engine::Collider2D>()) collider->SetEnabled(false);
    return middle;
}

void RoomObjectDragSlot::SetSnapped(bool isSnapped) {
    punch.Kill();
    if (ghost) SetVisible(*ghost, isSnapped);
    if (currentObject) SetVisible(*currentObject, !isSnapped);
    if (snapPointFx) snapPointFx->SetActive(!isSnapped);
    if (isSnapped) punch = Engine::PunchPosition(Object(), {0, 2.4f, 0}, 0.35f, 9, 0.35f);
}

void RoomObjectDragSlot::Destroyed() {
    punch.Kill();
    if (!currentObject) return;
    SetVisible(*currentObject, true);
    if (!currentObject->Active) currentObject->Object().SetActive(false); // the slot shows the new object by now
}

} // namespace Dodi
