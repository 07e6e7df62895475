#pragma once

#include "engine/input/Collider2D.h"
#include "engine/motion/Tween.h"
#include "engine/particles/ParticleEffect.h"
#include "rooms/room/RoomObject.h"

namespace Dodi {

/// Where the point that the finger holds lies in a room object.
class RoomObjectPivot final : public Engine::Component {
public:
    Base::Vector3 PivotOffset;
    void Describe(Base::Fields& f) override { f("offset", PivotOffset); }
};

/// Lets the player carry what its slot shows to a place that attracts it. Let go elsewhere, it flies back.
class RoomObjectDraggable final : public Engine::Component,
                                  public Engine::PointerDownHandler,
                                  public Engine::PointerUpHandler,
                                  public Engine::DragHandler {
public:
    /// The player has touched it, or moves it on; he has let go.
    Base::Signal<> OnDragged, OnDragEnd;
    /// It is where it belongs, or has left that again.
    Base::Signal<bool> Snapped;

    /// What is to be packed is not seen twice, as long as it stands in the room.
    void SetShown(bool isShown) const;
    void Setup(RoomObject& newRoomObject, Base::Vector2 newSnapPosition);
    /// It was let go where it belongs.
    bool IsDone() const { return isObjectInSlot && !isDragActive; }

    void OnPointerDown(Engine::PointerEvent& event) override;
    void OnPointerUp(Engine::PointerEvent& event) override;
    void OnDrag(Engine::PointerEvent& event) override;

protected:
    void Update() override;
    void Destroyed() override { pressing.Kill(); }

private:
    Base::Vector2 PointerPosition() const;
    Base::Vector2 AttractedPosition() const;
    void FollowFinger();
    void Attract(float multiply);
    void SetInSnapPoint(bool value);

    Engine::Ref<RoomObject> roomObject;
    Engine::Ref<Engine::Collider2D> collider;
    Engine::Ref<Engine::Camera> eventCamera;
    Base::Vector2 pointer; // on the screen
    Base::Vector2 pivot, snapPosition, startPosition, targetPosition;
    float dragMultiply = 1;
    bool isDragActive = false, isObjectInSlot = false;
    Engine::Tween pressing;
};

/// Keeps the place for something that is on its way, and shows it there as soon as it snaps in.
class RoomObjectDragSlot final : public Engine::Component {
public:
    /// Answers where the middle of the thing has to come.
    Base::Vector2 Setup(const RoomObject& baseRoomObject);
    void SetInSnapPoint(bool value);

    void Describe(Base::Fields& f) override { FIELDS(f, snapPointFx); }

protected:
    void Destroyed() override;

private:
    Engine::Ref<RoomObject> ghost, inTheWay; // what stands there so far
    Engine::Ref<Engine::SceneObject> snapPointFx;
    Engine::Tween punch;
};

} // namespace Dodi
