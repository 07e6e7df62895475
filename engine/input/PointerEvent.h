#pragma once

#include "base/Math.h"
#include "engine/scene/Ref.h"

namespace Engine {

class Camera;
class Component;
class SceneObject;

/// Object under a point of the screen.
struct Hit {
    Ref<SceneObject> object;
    /// The HitTester of a canvas, or a collider.
    Ref<Component> tester;
    /// Null for canvases that are drawn over everything.
    Ref<Camera> camera;
    float distance = 0;     // from the camera
    Base::Vector3 point;    // in the world
    Base::Vector2 position; // on the screen
};

/// Event of a finger or a mouse button, with its history since the press.
struct PointerEvent {
    static constexpr int Mouse = -1;

    /// -1 is the left mouse button, -2 the right and -3 the middle one; fingers count from 0.
    int pointer = Mouse;
    int button = 0;
    /// Pixels on the screen.
    Base::Vector2 position, pressPosition;
    /// Movement since the last event of this pointer.
    Base::Vector2 delta;
    /// Time by Clock::RealSinceStart().
    double pressTime = 0;
    bool isDragging = false;

    Hit hit, pressHit;
    /// Objects that handle the press and the drag.
    Ref<SceneObject> pressed, dragged;
};

// Interfaces of components that want events. An event goes to the nearest object, at or above the one that was hit,
// that handles this kind. Enter and exit go to the object that was hit and to all above it. To pass an event on, call
// the other object's handler with it.

struct PointerEnterHandler {
    virtual void OnPointerEnter(PointerEvent& event) = 0;

protected:
    ~PointerEnterHandler() = default;
};

struct PointerExitHandler {
    virtual void OnPointerExit(PointerEvent& event) = 0;

protected:
    ~PointerExitHandler() = default;
};

struct PointerDownHandler {
    virtual void OnPointerDown(PointerEvent& event) = 0;

protected:
    ~PointerDownHandler() = default;
};

struct PointerUpHandler {
    virtual void OnPointerUp(PointerEvent& event) = 0;

protected:
    ~PointerUpHandler() = default;
};

/// Called if the pointer is pressed and released over the same object, however far it has moved, unless a drag has
/// taken it over or it has swiped over a PaidButton.
struct ClickHandler {
    virtual void OnClick(PointerEvent& event) = 0;

protected:
    ~ClickHandler() = default;
};

struct DragHandler {
    /// Called when the pointer goes down on the object or on something in it. Returns true if this alone is what the
    /// player wants, such as stopping a list: then nothing is pressed, but a drag can follow.
    virtual bool OnGrab(PointerEvent&) { return false; }
    /// Returns false while the movement since the press may only be the slip of a finger. Until then, no drag begins,
    /// and the press can still become a click.
    virtual bool IsDrag(const PointerEvent&) const { return true; }
    virtual void OnBeginDrag(PointerEvent&) {}
    virtual void OnDrag(PointerEvent& event) = 0;
    virtual void OnEndDrag(PointerEvent&) {}

protected:
    ~DragHandler() = default;
};

/// Called if something that is being dragged is released over this object.
struct DropHandler {
    virtual void OnDrop(PointerEvent& event) = 0;

protected:
    ~DropHandler() = default;
};

} // namespace Engine
