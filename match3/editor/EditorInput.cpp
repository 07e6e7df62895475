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
        const int above = line.Y / 2;
        return cell.Y == above || cell.Y == above - 1 ? std::optional(BorderPosition{cell.X, line.Y}) : std::nullopt;
    }
    return cell.X == line.X || cell.X == line.X - 1 ? std::optional(BorderPosition{line.X, 2 * cell.Y + 1})
                                                    : std::nullopt;
}

} // namespace

static constexpr float TouchCatcherOffset = 20;

void EditorInput::Init(const Engine::Camera& newCamera, const Board& newBoard) {
    camera = &newCamera;
    board = &newBoard;
    const auto width = static_cast<float>(board->Width()), height = static_cast<float>(board->Height());
    auto& catcher = Object().GetOrAdd<Engine::BoxCollider2D>();
    catcher.offset = {(width - 1) / 2, (height - 1) / 2};
    catcher.size = {width + TouchCatcherOffset, height + TouchCatcherOffset}; // a stroke may begin beside the board
}

Vector2 EditorInput::PointAt(Vector2 screenPoint) const {
    return Object().WorldToLocal(camera->ScreenToWorld(Base::Vector3(screenPoint))).XY();
}

EditorInput::Place EditorInput::PlaceAt(Vector2 point) const {
    using enum BorderDirection;
    const CellPosition cell(Base::Round(point.x), Base::Round(point.y));
    if (!board->IsCorrectCellPosition(cell)) return {CellPosition::Invalid, BorderPosition::Invalid};
    const float x = point.x - static_cast<float>(cell.X), y = point.y - static_cast<float>(cell.Y);
    const bool isBeside = std::abs(x) > std::abs(y) || Vector2(x, y).Length() < 1e-5f; // exact middle: right border
    return {cell, BorderPosition::Of(cell, isBeside ? (x < 0 ? Left : Right) : (y < 0 ? Down : Up))};
}

void EditorInput::OnClick(Engine::PointerEvent& event) {
    constexpr double Long = 1;
    const auto keys = GameplaySessionUserInput::KeysOf(event);
    const Vector2 point = PointAt(event.position);
    const auto [cell, border] = PlaceAt(point);
    if (stroke || cell != PlaceAt(PointAt(event.pressPosition)).Cell) return;
    Clicked.Raise({point, cell, border, keys, Engine::App().clock.RealSinceStart() - event.pressTime > Long});
}

void EditorInput::OnBeginDrag(Engine::PointerEvent& event) {
    const auto keys = GameplaySessionUserInput::KeysOf(event);
    const Place start = PlaceAt(PointAt(event.pressPosition));
    stroke = {start};
    ComeTo(start.Cell, keys);
    ComeTo(PlaceAt(PointAt(event.position)).Cell, keys);
    DragStart.Raise(start.Cell);
}

void EditorInput::OnDrag(Engine::PointerEvent& event) {
    if (stroke) ComeTo(PlaceAt(PointAt(event.position)).Cell, GameplaySessionUserInput::KeysOf(event));
}

void EditorInput::ComeTo(CellPosition cell, const HeldKeys& keys) {
    if (stroke->last == cell) return;
    stroke->last = cell;
    Drag.Raise(cell, keys);
    if (const auto border = BorderOnLine(cell, stroke->start.Border)) BorderDrag.Raise(*border, keys);
}

void EditorInput::OnEndDrag(Engine::PointerEvent& event) {
    if (const auto drawn = std::exchange(stroke, {}))
        DragEnd.Raise(drawn->start.Cell, drawn->last, GameplaySessionUserInput::KeysOf(event));
}

void EditorInput::OnPointerExit(Engine::PointerEvent&) {
    isOver = false;
    hovered.reset();
    Hovered.Raise(hovered);
}

void EditorInput::Update() {
    if (!isOver) return;
    const Place place = PlaceAt(PointAt(Engine::App().input.PointerPosition()));
    if (hovered == place) return;
    hovered = place;
    Hovered.Raise(hovered);
}

} // namespace Puzzle::Match3
