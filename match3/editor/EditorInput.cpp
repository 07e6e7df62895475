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

BorderPosition NearestBorder(Vector2 point) {
    using enum BorderDirection;
    const CellPosition cell = ToCell(point);
    const float x = point.x - static_cast<float>(cell.X), y = point.y - static_cast<float>(cell.Y);
    const bool isBeside = std::abs(x) > std::abs(y);
    return BorderPosition::Of(cell, isBeside ? (x < 0 ? Left : Right) : (y < 0 ? Down : Up));
}

} // namespace

void EditorInput::Init(const Engine::Camera& newCamera, const Board& board) {
    camera = &newCamera;
    const auto width = static_cast<float>(board.Width()), height = static_cast<float>(board.Height());
    auto& catcher = Object().GetOrAdd<Engine::BoxCollider2D>();
    catcher.offset = {(width - 1) / 2, (height - 1) / 2};
    catcher.size = {width, height};
}

Vector2 EditorInput::PointAt(Vector2 screenPoint) const {
    return Object().WorldToLocal(camera->ScreenToWorld(Base::Vector3(screenPoint))).XY();
}
CellPosition EditorInput::CellAt(Vector2 screenPoint) const { return ToCell(PointAt(screenPoint)); }

void EditorInput::OnClick(Engine::PointerEvent& event) {
    constexpr double Long = 1;
    if (!stroke.empty()) return;
    const Vector2 point = PointAt(event.position);
    const bool isLong = Engine::App().clock.RealSinceStart() - event.pressTime > Long;
    Clicked.Raise({point, ToCell(point), NearestBorder(point), GameplaySessionUserInput::KeysOf(event), isLong});
}

void EditorInput::OnBeginDrag(Engine::PointerEvent& event) {
    stroke = {CellAt(event.pressPosition)};
    DrawingBegan.Raise(stroke.front());
}

void EditorInput::OnDrag(Engine::PointerEvent& event) {
    if (const CellPosition cell = CellAt(event.position); cell != stroke.back()) stroke.push_back(cell);
}

void EditorInput::OnEndDrag(Engine::PointerEvent& event) {
    const auto drawn = std::exchange(stroke, {});
    if (drawn.size() > 1) return Drawn.Raise(drawn, GameplaySessionUserInput::KeysOf(event));
    OnClick(event); // it has hardly moved
}

void EditorInput::OnPointerExit(Engine::PointerEvent&) {
    isOver = false;
    hovered.reset();
    Hovered.Raise(hovered);
}

void EditorInput::Update() {
    if (!isOver) return;
    const Vector2 point = PointAt(Engine::App().input.PointerPosition());
    const Place place{ToCell(point), NearestBorder(point)};
    if (hovered == place) return;
    hovered = place;
    Hovered.Raise(hovered);
}

} // namespace Puzzle::Match3
