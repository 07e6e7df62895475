#pragma once

#include "engine/drawing/Camera.h"
#include "engine/input/PointerEvent.h"
#include "engine/scene/Component.h"
#include "merge/rules/Hints.h"

namespace MergeGame {

/// Detects double taps: every second one of several quick taps at about the same place. Uses game time.
class DoubleClickHandler {
public:
    void OnPointerDown(double now) { clickTime = now; }
    /// Returns true for a double tap.
    bool OnPointerUp(const Engine::PointerEvent& event, double now);

private:
    int count = 0;
    double clickTime = -1, releaseTime = -1;
    Base::Vector2 releasePosition;
};

/// Passes the player's touches of the board to MergeControlLogic.
class UserControl final : public Engine::Component,
                          public Engine::PointerDownHandler,
                          public Engine::PointerUpHandler,
                          public Engine::DragHandler,
                          public Engine::ClickHandler {
public:
    void Begin(Engine::Camera& camera, BoardLogic& board, MergeControlLogic& control, TutorialHighlightLogic& hints);
    /// Must be called before the board is destroyed.
    void End();

    /// False while the board appears.
    bool isTouchable = true;
    /// Raised when a cell with an item is touched.
    Base::Signal<const CellLogic&> Pressed;
    Base::Signal<const CellLogic&> DoubleClicked;

    void OnPointerDown(Engine::PointerEvent& event) override;
    void OnPointerUp(Engine::PointerEvent& event) override;
    void OnBeginDrag(Engine::PointerEvent& event) override;
    void OnDrag(Engine::PointerEvent& event) override;
    void OnEndDrag(Engine::PointerEvent& event) override;
    void OnClick(Engine::PointerEvent& event) override;

protected:
    void LateUpdate() override { dragDelta = dragPosition - std::exchange(previousDragPosition, dragPosition); }
    void Disabled() override;

private:
    /// True for the first finger and the left mouse button, if touches are allowed or this pointer is already dragging.
    bool ShouldHandle(const Engine::PointerEvent& event) const;
    Base::Vector2 ToBoardPoint(Base::Vector2 screenPoint) const;
    /// Must be called when the board has handled a touch. Detects double taps.
    void EndTouch(const Engine::PointerEvent& event);

    BoardLogic* board = nullptr;
    MergeControlLogic* control = nullptr;
    TutorialHighlightLogic* hints = nullptr;
    Engine::Ref<Engine::Camera> camera;
    std::optional<int> draggingPointer; // none = no item is dragged
    /// Positions of the finger in this frame and in the last one, and their difference, as fractions of the screen.
    Base::Vector2 dragPosition, previousDragPosition, dragDelta;
    DoubleClickHandler doubleClicks;
};

} // namespace MergeGame
