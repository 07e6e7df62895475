/*
 * Converts pointer positions from the screen to cells and borders, and raises signals for clicks,
 * strokes and hovering. Every position goes through PointAt() and TargetAt(), which need the
 * camera and board from Init(), so that must run first. `stroke` exists from the begin to the end
 * of a drag and keeps clicks out meanwhile.
 */
#include "match3/editor/EditorInput.h"

#include "base/Numbers.h"
#include "engine/app/Application.h"
#include "engine/drawing/Camera.h"
#include "engine/input/Collider2D.h"
#include "engine/input/Input.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"
#include "match3/screen/touch/GameplaySessionUserInput.h"
#include "puzzle/board/Board.h"

#include <cmath>

namespace Puzzle::Match3 {

using Base::Vector2;

namespace {

/// Returns the border of `cell` on the same line as `line`, if the cell touches that line. So the pointer may wander to
/// both sides of the line.
std::optional<BorderPosition> BorderOnLine(CellPosition cell, BorderPosition line) {
    if (line.Align() == BorderAlign::Horizontal) {
        // A horizontal border has an even Y, twice the row above it. A line with Y 6 touches rows
        // 3 and 2.
        const int rowAbove = line.Y / 2;
        return cell.Y == rowAbove || cell.Y == rowAbove - 1 ? std::optional(BorderPosition{cell.X, line.Y})
                                                            : std::nullopt;
    }
    // A vertical line at X 4 touches columns 4 and 3; for the cell (3, 5) the result is (4, 11).
    return cell.X == line.X || cell.X == line.X - 1 ? std::optional(BorderPosition{line.X, 2 * cell.Y + 1})
                                                    : std::nullopt;
}

} // namespace

static constexpr float TouchMargin = 20; // cells, on both sides together

void EditorInput::Init(const Engine::Camera& newCamera, const Board& newBoard) {
    camera = &newCamera;
    board = &newBoard;
    const auto width = static_cast<float>(board->Width()), height = static_cast<float>(board->Height());
    auto& catcher = Object().GetOrAdd<Engine::BoxCollider2D>();
    // Cells have their middle at whole numbers, so 9 columns span -0.5 to 8.5 and their centre is
    // 4, not 4.5.
    catcher.offset = {(width - 1) / 2, (height - 1) / 2};
    catcher.size = {width + TouchMargin, height + TouchMargin}; // a stroke may begin beside the board
}

Vector2 EditorInput::PointAt(Vector2 screenPoint) const {
    return Object().WorldToLocal(camera->ScreenToWorld(Base::Vector3(screenPoint))).XY();
}

EditorInput::Target EditorInput::TargetAt(Vector2 point) const {
    using enum BorderDirection;
    const CellPosition cell(Base::Round(point.x), Base::Round(point.y));
    if (!board->IsCorrectCellPosition(cell)) return {CellPosition::Invalid, BorderPosition::Invalid};
    const float x = point.x - static_cast<float>(cell.X), y = point.y - static_cast<float>(cell.Y);
    // The larger offset from the middle decides: the point (2.3, 4.1) lies in cell (2, 4) and is
    // nearest to its right border.
    const bool isSideBorder = std::abs(x) > std::abs(y) || Vector2(x, y).Length() < 1e-5f; // exact middle: right border
    return {cell, BorderPosition::Of(cell, isSideBorder ? (x < 0 ? Left : Right) : (y < 0 ? Down : Up))};
}

void EditorInput::OnClick(Engine::PointerEvent& event) {
    constexpr double LongPressSeconds = 1;
    const auto keys = GameplaySessionUserInput::KeysOf(event);
    const Vector2 point = PointAt(event.position);
    const auto [cell, border] = TargetAt(point);
    // The press and the release must be in the same cell. Two points beside the board are both
    // Invalid and so do count as a click.
    if (stroke || cell != TargetAt(PointAt(event.pressPosition)).Cell) return;
    Clicked.Raise(
        {point, cell, border, keys, Engine::App().clock.RealSinceStart() - event.pressTime > LongPressSeconds});
}

void EditorInput::OnBeginDrag(Engine::PointerEvent& event) {
    const auto keys = GameplaySessionUserInput::KeysOf(event);
    const Target start = TargetAt(PointAt(event.pressPosition));
    stroke = {start};
    // Does nothing if the drag began beside the board, since lastCell is Invalid at first, too.
    MoveStrokeTo(start.Cell, keys);
    MoveStrokeTo(TargetAt(PointAt(event.position)).Cell, keys);
    DragStart.Raise(start.Cell);
}

void EditorInput::OnDrag(Engine::PointerEvent& event) {
    if (stroke) MoveStrokeTo(TargetAt(PointAt(event.position)).Cell, GameplaySessionUserInput::KeysOf(event));
}

void EditorInput::MoveStrokeTo(CellPosition cell, const HeldKeys& keys) {
    // Raises one Drag per change of cell, not per pointer event. Leaving the board is a change to
    // Invalid, so returning to the same cell raises it again.
    if (stroke->lastCell == cell) return;
    stroke->lastCell = cell;
    Drag.Raise(cell, keys);
    if (const auto border = BorderOnLine(cell, stroke->start.Border)) BorderDrag.Raise(*border, keys);
}

void EditorInput::OnEndDrag(Engine::PointerEvent& event) {
    // Empties `stroke` before the signal, so listeners already find the drag finished.
    if (const auto endedStroke = std::exchange(stroke, {}))
        DragEnd.Raise(endedStroke->start.Cell, endedStroke->lastCell, GameplaySessionUserInput::KeysOf(event));
}

void EditorInput::OnPointerExit(Engine::PointerEvent&) {
    isOver = false;
    // Forgotten so that Update() reports the place again after a return, even if it is the same
    // one.
    hovered.reset();
    Hovered.Raise(hovered);
}

void EditorInput::Update() {
    if (!isOver) return;
    const Target target = TargetAt(PointAt(Engine::App().input.PointerPosition()));
    if (hovered == target) return;
    hovered = target;
    Hovered.Raise(hovered);
}

} // namespace Puzzle::Match3
