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

/// What buttons of the developers' windows can do besides being pressed.
namespace Puzzle::Match3 {

/// Tells of each mouse button, of fingers, and of the pointer above it. One that goes away under the pointer says
/// that the pointer has left it.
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

/// Can be dragged onto others of its kind. The drag of one that goes away is over.
class DragDropComponent final : public Engine::Component, public Engine::DragHandler, public Engine::DropHandler {
public:
    Base::Signal<> DragBegin, DragEnd;
    Base::Signal<Base::Vector2 /*way*/> Drag;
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

/// Takes what is dropped there. It stays where it is itself, and drags on it scroll what it lies in.
class DropArea final : public Engine::Component, public Engine::DropHandler {
public:
    Base::Signal<> Drop;

    void OnDrop(Engine::PointerEvent& event) override;
};

/// A handle: what it moves goes along with the pointer that drags it.
class UIDragHandler final : public Engine::Component, public Engine::DragHandler {
public:
    Engine::Ref<Engine::SceneObject> moved; // none: what it stands on
    bool freezeX = false, freezeY = false;
    Base::Signal<Base::Vector2 /*way*/> Drag; // just before it has moved so far, in the space of its parent

    void Describe(Base::Fields& f) override;
    void OnDrag(Engine::PointerEvent& event) override;
};

/// Lets a text float above the button while the pointer is on it.
void AddHint(Engine::SceneObject& button, std::string text);

/// While it is dragged, its picture goes along with the pointer. It says what is dragged when that begins; whoever
/// takes it remembers.
void MakeDraggable(Engine::SceneObject& button, std::shared_ptr<Engine::Sprite> icon, std::function<void()> begun);

} // namespace Puzzle::Match3
