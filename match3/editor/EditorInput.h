#pragma once

#include "engine/input/PointerEvent.h"
#include "engine/scene/Component.h"
#include "match3/view/input/UserInputBroker.h"
#include "puzzle/geometry/BorderPosition.h"

#include <optional>

namespace Engine {
class Camera;
}
namespace Puzzle {
class Board;
}

namespace Puzzle::Match3 {

/// Turns pointer events over an edited board into clicks and strokes. A stroke is a drag from cell to cell.
class EditorInput final : public Engine::Component,
                          public Engine::ClickHandler,
                          public Engine::DragHandler,
                          public Engine::PointerEnterHandler,
                          public Engine::PointerExitHandler {
public:
    struct Click {
        Base::Vector2 Point; // in cells; the middle of each has whole numbers
        CellPosition Cell;
        BorderPosition Border; // the nearest one
        HeldKeys Keys;
        bool IsLong;
    };

    /// What is under the pointer. `Invalid` outside the board.
    struct Target {
        CellPosition Cell;
        BorderPosition Border;
        friend bool operator==(const Target&, const Target&) = default;
    };

    Base::Signal<const Click&> Clicked;
    // Raised during a stroke. Drag: for each cell that the pointer reaches. BorderDrag: for each border on the line
    // where the stroke began. DragStart comes after the Drag of the first cells.
    Base::Signal<CellPosition, const HeldKeys&> Drag;
    Base::Signal<BorderPosition, const HeldKeys&> BorderDrag;
    Base::Signal<CellPosition> DragStart;
    Base::Signal<CellPosition /*from*/, CellPosition /*to*/, const HeldKeys&> DragEnd;
    /// None: the pointer has left the area that takes input. That area is larger than the board; beside the board, the
    /// place is `Invalid`.
    Base::Signal<const std::optional<Target>&> Hovered;

    /// Starts taking input for a board. The object's own space must be that of the cells: one unit per cell.
    void Init(const Engine::Camera& newCamera, const Board& newBoard);

    void OnClick(Engine::PointerEvent& event) override;
    void OnBeginDrag(Engine::PointerEvent& event) override;
    void OnDrag(Engine::PointerEvent& event) override;
    void OnEndDrag(Engine::PointerEvent& event) override;
    void OnPointerEnter(Engine::PointerEvent&) override { isOver = true; }
    void OnPointerExit(Engine::PointerEvent&) override;

protected:
    void Update() override;

private:
    Base::Vector2 PointAt(Base::Vector2 screenPoint) const;
    Target TargetAt(Base::Vector2 point) const;
    void MoveStrokeTo(CellPosition cell, const HeldKeys& keys);

    const Engine::Camera* camera = nullptr;
    const Board* board = nullptr;
    struct Stroke {
        Target start;
        CellPosition lastCell = CellPosition::Invalid;
    };
    std::optional<Stroke> stroke;
    bool isOver = false;
    std::optional<Target> hovered;
};

} // namespace Puzzle::Match3
