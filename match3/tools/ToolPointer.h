#pragma once

#include "base/Function.h"
#include "base/Signal.h"
#include "engine/input/PointerEvent.h"
#include "engine/scene/Component.h"

#include <memory>
#include <string>

namespace Engine {
class Sprite;
}

// Pointer input for buttons in windows for developers.
namespace Puzzle::Match3 {

/// Reports clicks of each mouse button, taps of a finger, and the pointer above the object. A tap raises LeftMouseClick
/// as well as FingerClick. If the object is disabled under the pointer, PointerExit is raised.
class ClickableObject final : public Engine::Component,
                              public Engine::ClickHandler,
                              public Engine::PointerEnterHandler,
                              public Engine::PointerExitHandler {
public:
    Base::Signal<> LeftMouseClick, RightMouseClick, MiddleMouseClick, FingerClick, PointerEnter, PointerExit;

    void OnClick(Engine::PointerEvent& event) override;
    void OnPointerEnter(Engine::PointerEvent& event) override;
    void OnPointerExit(Engine::PointerEvent& event) override;

protected:
    void Disabled() override;

private:
    bool isUnderPointer = false;
};

/// Lets an object be dragged onto others with this component. If it is disabled during the drag, the drag ends.
class DragDropComponent final : public Engine::Component, public Engine::DragHandler, public Engine::DropHandler {
public:
    Base::Signal<> DragBegin, DragEnd;
    Base::Signal<Base::Vector2 /*delta*/> Drag; // in pixels of the screen
    Base::Signal<Engine::SceneObject& /*dragged*/> Drop;

    void OnBeginDrag(Engine::PointerEvent& event) override;
    void OnDrag(Engine::PointerEvent& event) override;
    void OnEndDrag(Engine::PointerEvent& event) override;
    void OnDrop(Engine::PointerEvent& event) override;

protected:
    void Disabled() override { End(); }

private:
    void End();
    bool isDragged = false;
};

/// Place where dragged objects can be dropped. It can't be dragged itself, so drags on it scroll the list that contains
/// it.
class DropArea final : public Engine::Component, public Engine::DropHandler {
public:
    Base::Signal<> Drop;

    void OnDrop(Engine::PointerEvent& event) override;
};

/// Handle that moves an object with the pointer.
class UIDragHandler final : public Engine::Component, public Engine::DragHandler {
public:
    Engine::Ref<Engine::SceneObject> moved; // null: the object of this component
    bool freezeX = false, freezeY = false;
    Base::Signal<Base::Vector2 /*delta*/> Drag; // raised before the object moves by `delta`, in the space of its parent

    void Describe(Base::Fields& f) override;
    void OnDrag(Engine::PointerEvent& event) override;
};

/// Shows a text above the button while the pointer is on it.
void AddHint(Engine::SceneObject& button, std::string text);

/// Lets a button be dragged; its icon follows the pointer. `onDragBegun` is called at the start, so that the owner can
/// remember what is dragged.
void MakeDraggable(Engine::SceneObject& button, std::shared_ptr<Engine::Sprite> icon,
                   std::function<void()> onDragBegun);

} // namespace Puzzle::Match3
