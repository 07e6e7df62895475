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

CellPosition ToCell(Vector2 point) { return {Base::Round(point.x), Base::Round(point.y)}; }

EditorInput::Place ToPlace(Vector2 point) {
    using enum BorderDirection;
    const CellPosition cell = ToCell(point);
    const float x = point.x - static_cast<float>(cell.X), y = point.y - static_cast<float>(cell.Y);
    const bool isBeside = std::abs(x) > std::abs(y);
    return {cell, BorderPosition::Of(cell, isBeside ? (x < 0 ? Left : Right) : (y < 0 ? Down : Up))};
}

/// The border of the cell on the line of that border. The pointer may wander on both sides of the line.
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

void EditorInput::Init(const Engine::Camera& newCamera, const Board& board) {
    camera = &newCamera;
    const auto width = static_cast<float>(board.Width()), height = static_cast<float>(board.Height());
    auto& catcher = Object().GetOrAdd<Engine::BoxCollider2D>();
    catcher.offset = {(width - 1) / 2, (height - 1) / 2};
    catcher.size = {width + TouchCatcherOffset, height + TouchCatcherOffset}; // a stroke may begin beside the board
}

Vector2 EditorInput::PointAt(Vector2 screenPoint) const {
    return Object().WorldToLocal(camera->ScreenToWorld(Base::Vector3(screenPoint))).XY();
}

void EditorInput::OnClick(Engine::PointerEvent& event) {
    constexpr double Long = 1;
    const auto keys = GameplaySessionUserInput::KeysOf(event);
    const Vector2 point = PointAt(event.position);
    if (stroke || ToCell(point) != ToCell(PointAt(event.pressPosition))) return;
    const auto [cell, border] = ToPlace(point);
    Clicked.Raise({point, cell, border, keys, Engine::App().clock.RealSinceStart() - event.pressTime > Long});
}

/// As long as it stays in its first cell it may still be a click.
void EditorInput::OnDrag(Engine::PointerEvent& event) {
    const auto keys = GameplaySessionUserInput::KeysOf(event);
    const Vector2 point = PointAt(event.position);
    if (!stroke) {
        const Vector2 from = PointAt(event.pressPosition);
        const Place start = ToPlace(from);
        if (ToCell(point) == start.Cell) return;
        stroke = {start, from, {}};
        DragStart.Raise(start.Cell);
    }
    GoTo(point, keys);
}

/// A quick pointer is seen in few places. What lies between them belongs to the stroke as well.
void EditorInput::GoTo(Vector2 point, const HeldKeys& keys) {
    constexpr float PlacesInCell = 8;
    const Vector2 from = std::exchange(stroke->point, point);
    const int places = 1 + static_cast<int>((point - from).Length() * PlacesInCell);
    for (int i = 0; i <= places; ++i)
        ComeTo(ToCell(from + (point - from) * (static_cast<float>(i) / static_cast<float>(places))), keys);
}

void EditorInput::ComeTo(CellPosition cell, const HeldKeys& keys) {
    if (stroke->last == cell) return;
    stroke->last = cell;
    Drag.Raise(cell, keys);
    if (const auto border = BorderOnLine(cell, stroke->start.Border)) BorderDrag.Raise(*border, keys);
}

void EditorInput::OnEndDrag(Engine::PointerEvent& event) {
    if (const auto drawn = std::exchange(stroke, {}))
        DragEnd.Raise(drawn->start.Cell, *drawn->last, GameplaySessionUserInput::KeysOf(event));
}

void EditorInput::OnPointerExit(Engine::PointerEvent&) {
    isOver = false;
    hovered.reset();
    Hovered.Raise(hovered);
}

void EditorInput::Update() {
    if (!isOver) return;
    const Place place = ToPlace(PointAt(Engine::App().input.PointerPosition()));
    if (hovered == place) return;
    hovered = place;
    Hovered.Raise(hovered);
}

} // namespace Puzzle::Match3
