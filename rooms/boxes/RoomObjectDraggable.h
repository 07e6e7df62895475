#pragma once

#include "engine/input/Collider2D.h"
#include "engine/motion/Tween.h"
#include "rooms/room/RoomObject.h"

namespace Dodi {

/// Point of a room object that stays under the finger while the player drags the object.
class RoomObjectPivot final : public Engine::Component {
public:
    Base::Vector3 PivotOffset;
    void Describe(Base::Fields& f) override { f("offset", PivotOffset); }
};

/// Lets the player drag a room object to a target, which attracts the object when it is near. Released elsewhere, the
/// object flies back.
class RoomObjectDraggable final : public Engine::Component,
                                  public Engine::PointerDownHandler,
                                  public Engine::PointerUpHandler,
                                  public Engine::DragHandler {
public:
    /// OnDragged: the player has touched or moved the object. OnDragEnd: they have released it.
    Base::Signal<> OnDragged, OnDragEnd;
    /// True: the object has snapped into the target. False: it has left the target again.
    Base::Signal<bool> Snapped;

    /// Shows or hides the dragged object. If an object is packed into a box, its dragged copy is hidden until the drag
    /// begins: the original is still visible in its slot.
    void SetShown(bool isShown) const;
    void Setup(RoomObject& newRoomObject, Base::Vector2 newSnapPosition);
    /// Returns true after the player has released the object in the target.
    bool IsDone() const { return isObjectInSlot && !isDragActive; }

    void OnPointerDown(Engine::PointerEvent& event) override;
    void OnPointerUp(Engine::PointerEvent& event) override;
    void OnDrag(Engine::PointerEvent& event) override;

protected:
    void Update() override;
    void Destroyed() override { pressAnimation.Kill(); }

private:
    Base::Vector2 ToWorld(Base::Vector2 roomPoint) const;
    Base::Vector2 ToRoom(Base::Vector2 worldPoint) const;
    Base::Vector2 PointerPosition() const;
    Base::Vector2 AttractedPosition() const;
    void FollowFinger();
    void Attract(float speedFactor);
    void SetSnapped(bool isSnapped);

    Engine::Ref<RoomObject> roomObject;
    Engine::Ref<Engine::Collider2D> collider;
    Engine::Ref<Engine::Camera> eventCamera;
    Base::Vector2 pointer; // screen position of the finger
    // In the space of the room, whose scale changes with the size of the screen
    Base::Vector2 pivot, snapPosition, startPosition, targetPosition;
    float dragMultiply = 1; // factor for the speed at which the object follows
    bool isDragActive = false, isObjectInSlot = false;
    Engine::Tween pressAnimation;
};

/// Target for a dragged object: marks the place, and shows the object there as soon as it has snapped in.
class RoomObjectDragSlot final : public Engine::Component {
public:
    /// Prepares the target for an object of a slot. Returns where the middle of the object has to be, in the world.
    Base::Vector2 Setup(const RoomObject& baseRoomObject);
    /// True: shows the awaited object. False: shows the mark, and the object that is still there.
    void SetSnapped(bool isSnapped);

    void Describe(Base::Fields& f) override { FIELDS(f, snapPointFx); }

protected:
    void Destroyed() override;

private:
    Engine::Ref<RoomObject> ghost, currentObject; // copy of the awaited object; object that is still there
    Engine::Ref<Engine::SceneObject> snapPointFx;
    Engine::Tween punch;
};

} // namespace Dodi
