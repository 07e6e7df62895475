#pragma once

#include "base/Math.h"
#include "engine/scene/Ref.h"

namespace Engine {

class Camera;
class Component;
class SceneObject;

/// Something that lies under a point of the screen.
struct Hit {
    Ref<SceneObject> object;
    /// What found it: the hit tester of a canvas, or a collider.
    Ref<Component> tester;
    /// None for canvases that are drawn over everything.
    Ref<Camera> camera;
    float distance = 0;     // from the camera
    Base::Vector3 point;    // in the world
    Base::Vector2 position; // on the screen
};

/// What a pointer has done, with its whole story since it was pressed.
struct PointerEvent {
    static constexpr int Mouse = -1;

    /// -1 is the left mouse button, -2 the right and -3 the middle one; fingers count from 0.
    int pointer = Mouse;
    int button = 0;
    /// On the screen, in pixels.
    Base::Vector2 position, pressPosition;
    /// The way since the last event of this pointer.
    Base::Vector2 way;
    /// On the clock's RealSinceStart().
    double pressTime = 0;
    bool isDragging = false;

    Hit hit, pressHit;
    /// Who took the press, and who takes the drag.
    Ref<SceneObject> pressed, dragged;
};

// What a component implements to be told. An event goes to the nearest object, at or above what was hit, that handles
// this kind; to pass it on, call the other object's handler with the same event.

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

/// Pressed and released over the same object, however far the pointer went.
struct ClickHandler {
    virtual void OnClick(PointerEvent& event) = 0;

protected:
    ~ClickHandler() = default;
};

struct DragHandler {
    virtual void OnBeginDrag(PointerEvent&) {}
    virtual void OnDrag(PointerEvent& event) = 0;
    virtual void OnEndDrag(PointerEvent&) {}

protected:
    ~DragHandler() = default;
};

/// Something that is being dragged was let go over this.
struct DropHandler {
    virtual void OnDrop(PointerEvent& event) = 0;

protected:
    ~DropHandler() = default;
};

} // namespace Engine
