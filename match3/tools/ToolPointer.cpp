/*
 * Turns pointer events of the engine into signals, and builds hints and dragged icons on top of
 * these signals. The components for clicks and drags each hold a flag, so that a begin is matched
 * by one end even if the object is disabled in between. AddHint() and MakeDraggable() subscribe
 * callbacks that share one reference to the object on show: the first callback fills it, the last
 * one empties it and destroys the object.
 */
#include "match3/tools/ToolPointer.h"

#include "engine/app/Application.h"
#include "engine/input/Input.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Text.h"
#include "engine/ui/Build.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "match3/tools/ToolWindow.h"

#include <algorithm>
#include <utility>

namespace Puzzle::Match3 {

using Base::Vector2;
using Engine::PointerEvent;

// --- clicks

void ClickableObject::OnClick(PointerEvent& event) {
    if (event.button == 0) LeftMouseClick.Raise();
    if (event.button == 1) RightMouseClick.Raise();
    if (event.button == 2) MiddleMouseClick.Raise();
    if (event.pointer > PointerEvent::Mouse) FingerClick.Raise();
}
void ClickableObject::OnPointerEnter(PointerEvent&) {
    // A repeated enter raises nothing, so listeners see enter and exit in turns.
    if (!std::exchange(isUnderPointer, true)) PointerEnter.Raise();
}
void ClickableObject::OnPointerExit(PointerEvent&) {
    if (std::exchange(isUnderPointer, false)) PointerExit.Raise();
}
void ClickableObject::Disabled() {
    // Clears the flag as well, so an exit event that still arrives later is not reported twice.
    if (std::exchange(isUnderPointer, false)) PointerExit.Raise();
}

// --- drags

void DragDropComponent::OnBeginDrag(PointerEvent&) {
    isDragged = true;
    DragBegin.Raise();
}
void DragDropComponent::OnDrag(PointerEvent& event) { Drag.Raise(event.delta); }
void DragDropComponent::OnEndDrag(PointerEvent&) { End(); }
void DragDropComponent::End() {
    // Reached from the end of a drag and from Disabled(). The first of them clears the flag, and
    // the other does nothing.
    if (std::exchange(isDragged, false)) DragEnd.Raise();
}
void DragDropComponent::OnDrop(PointerEvent& event) {
    // Ignores objects that are dragged by other means, such as a UIDragHandler.
    if (event.dragged && event.dragged->Get<DragDropComponent>()) Drop.Raise(*event.dragged);
}

void DropArea::OnDrop(PointerEvent& event) {
    if (event.dragged && event.dragged->Get<DragDropComponent>()) Drop.Raise();
}

void UIDragHandler::Describe(Base::Fields& f) { FIELDS(f, moved, freezeX, freezeY); }

void UIDragHandler::OnDrag(PointerEvent& event) {
    Engine::RectTransform& rect = *(moved ? *moved : Object()).Rectangle();
    const auto* camera = event.pressHit.camera.Get();
    // Both the previous and the current pointer position are converted to the parent's space, so
    // the object keeps up with the pointer at any scale of the canvas. From (10, 20) to (15, 32)
    // with freezeX gives a delta of (0, 12).
    const auto from = rect.ParentRectangle()->ScreenToLocal(event.position - event.delta, camera);
    const auto to = rect.ParentRectangle()->ScreenToLocal(event.position, camera);
    if (!from || !to) return;
    const Vector2 delta(freezeX ? 0 : to->x - from->x, freezeY ? 0 : to->y - from->y);
    Drag.Raise(delta);
    rect.SetAnchoredPosition(rect.AnchoredPosition() + delta);
}

// --- hints and dragged icons

namespace {

constexpr Vector2 HintPadding(20, 20);
constexpr float HintOffset = 10;

Engine::SceneObject& ShowHint(const Engine::SceneObject& button, const std::string& text) {
    Engine::Canvas& canvas = AddToolCanvas("Hint", 1);
    Engine::Image& background = Engine::AddChild<Engine::Image>(canvas.Object(), "Back", {});
    background.SetColor({0, 0, 0, 0.9f});
    // Otherwise the hint could take the pointer from the button that it explains.
    background.takesTouches = false;
    Engine::Text& label = Engine::AddText(background.Object(), text, 34);
    const Vector2 size = label.PreferredSize() + HintPadding;
    background.Rectangle().SetSize(size);

    const auto corners = button.Rectangle()->WorldCorners();
    const Vector2 buttonTop = canvas.Object().WorldToLocal((corners[1] + corners[2]) * 0.5f).XY();
    // Largest distance of the hint's centre from the middle of the canvas. A hint 325 wide on a
    // canvas of 1125 may go 400 to each side; one wider than the canvas stays in the middle.
    const float maxX = std::max(canvas.Object().Rectangle()->Width() - size.x, 0.0f) / 2;
    background.Rectangle().SetAnchoredPosition(
        {std::clamp(buttonTop.x, -maxX, maxX), buttonTop.y + size.y / 2 + HintOffset});
    return canvas.Object();
}

void FollowPointer(Engine::SceneObject& icon) {
    // The icon has to be a direct child of its canvas, as its position is set in the space of the
    // parent.
    Engine::RectTransform& canvas = *icon.Parent()->Rectangle();
    if (const auto point = canvas.ScreenToLocal(Engine::App().input.PointerPosition(), nullptr))
        icon.Rectangle()->SetAnchoredPosition(*point);
}

void Remove(Engine::Ref<Engine::SceneObject>& object) {
    // The reference is emptied first. Calling this with nothing on show is harmless.
    if (auto* shown = std::exchange(object, nullptr).Get()) shown->Destroy();
}

} // namespace

void AddHint(Engine::SceneObject& button, std::string text) {
    auto& pointer = button.GetOrAdd<ClickableObject>();
    const auto hint = std::make_shared<Engine::Ref<Engine::SceneObject>>();
    pointer.PointerEnter
        .Subscribe([&button, hint, text = std::move(text)] {
            // Takes away a hint that is still there, since the reference can hold only one.
            Remove(*hint);
            *hint = &ShowHint(button, text);
        })
        .Release();
    pointer.PointerExit.Subscribe([hint] { Remove(*hint); }).Release();
}

void MakeDraggable(Engine::SceneObject& button, std::shared_ptr<Engine::Sprite> icon,
                   std::function<void()> onDragBegun) {
    auto& drag = button.GetOrAdd<DragDropComponent>();
    const auto draggedIcon = std::make_shared<Engine::Ref<Engine::SceneObject>>();
    drag.DragBegin
        .Subscribe([draggedIcon, icon = std::move(icon), onDragBegun = std::move(onDragBegun)] {
            onDragBegun();
            Engine::Image& image =
                Engine::AddChild<Engine::Image>(AddToolCanvas("Dragged", 1).Object(), "Picture", {90, 90});
            image.SetSprite(icon);
            image.SetKeepsAspect(true);
            image.SetColor({1, 1, 1, 0.6f});
            // Lets the pointer reach the objects below the icon, where it is to be dropped.
            image.takesTouches = false;
            *draggedIcon = &image.Object();
            // No Drag has been raised yet, so without this the icon would wait in its initial
            // place for the first movement.
            FollowPointer(image.Object());
        })
        .Release();
    drag.Drag.Subscribe([draggedIcon](Vector2) { FollowPointer(**draggedIcon); }).Release();
    drag.DragEnd
        .Subscribe([draggedIcon] {
            // The parent is the canvas that was made for this drag alone; destroying it removes
            // the icon too.
            if (auto* shown = std::exchange(*draggedIcon, nullptr).Get()) shown->Parent()->Destroy();
        })
        .Release();
}

} // namespace Puzzle::Match3
