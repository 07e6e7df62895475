#pragma once

#include "engine/drawing/Camera.h"
#include "engine/input/PointerEvent.h"
#include "engine/scene/Component.h"
#include "merge/rules/Hints.h"

namespace MergeGame {

/// Of quick taps on one place every second one is a double tap, also when the finger has slipped a little. Its time
/// stands still with the game's.
class DoubleClickHandler {
public:
    void OnPointerDown(double now) { clickTime = now; }
    bool OnPointerUp(const Engine::PointerEvent& event, double now);

private:
    int count = 0;
    double clickTime = -1, releaseTime = -1;
    Base::Vector2 releasePosition;
};

/// Gives the player's finger to the control of the merge board on whose object it lies.
class UserControl final : public Engine::Component,
                          public Engine::PointerDownHandler,
                          public Engine::PointerUpHandler,
                          public Engine::DragHandler,
                          public Engine::ClickHandler {
public:
    void Begin(Engine::Camera& camera, BoardLogic& board, MergeControlLogic& control, TutorialHighlightLogic& hints);
    /// The board is about to end.
    void End();

    /// Not while the board comes in.
    bool isTouchable = true;
    /// Where an item lies.
    Base::Signal<const CellLogic&> Pressed;
    Base::Signal<const CellLogic&> DoubleClicked;

    void OnPointerDown(Engine::PointerEvent& event) override;
    void OnPointerUp(Engine::PointerEvent& event) override;
    void OnBeginDrag(Engine::PointerEvent& event) override;
    void OnDrag(Engine::PointerEvent& event) override;
    void OnEndDrag(Engine::PointerEvent& event) override;
    void OnClick(Engine::PointerEvent& event) override;

protected:
    void LateUpdate() override { dragDelta = dragged - std::exchange(draggedBefore, dragged); }
    void Disabled() override;

private:
    /// Only the left button of the mouse and the first finger are; what is held they can also put down.
    bool IsHeard(const Engine::PointerEvent& event) const;
    Base::Vector2 PointOf(Base::Vector2 screenPoint) const;
    /// The board has heard of it.
    void EndTouch(const Engine::PointerEvent& event);

    BoardLogic* board = nullptr;
    MergeControlLogic* control = nullptr;
    TutorialHighlightLogic* hints = nullptr;
    Engine::Ref<Engine::Camera> camera;
    std::optional<int> holding;                      // the pointer that drags
    Base::Vector2 dragged, draggedBefore, dragDelta; // in shares of the screen; the last one is that of a frame
    DoubleClickHandler doubleClicks;
};

} // namespace MergeGame
