/*
 * Keeps a tile surface and its bubbles in step with the ice positions of the board component.
 * OnInit() draws the ice that exists already and then follows the events for added and removed
 * ice, which change the tiles and play an effect with separate delays. `bubbles` holds the pooled
 * copies by cell, so that Hide() and OnBeforeDestroy() can give them back. OnUpdate() fits the
 * background picture to the board anew each time.
 */
#include "match3/view/elements/GrowingIceView.h"

#include "engine/drawing/ShaderValues.h"
#include "engine/drawing/Sprite.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/drawing/TileMap.h"
#include "engine/scene/SceneObject.h"
#include "match3/rules/playing/Selection.h"
#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/binding/ViewContext.h"
#include "match3/view/board/TilemapController.h"
#include "match3/view/elements/PuzzlePieceView.h"
#include "match3/view/feedback/Feedback.h"
#include "match3/view/pool/ObjectPool.h"

#include <algorithm>
#include <limits>

namespace Puzzle::Match3 {

void GrowingIceView::Describe(Base::Fields& f) {
    FIELDS(f, border, mask, background, addedFx, removedFx, tapFx, bubble, bubbleSpawnSettings, showIceCellDelayMs,
           addIceVfxDelayMs, hideIceCellDelayMs, removeIceVfxDelayMs);
}

void GrowingIceView::OnInit() {
    BoardComponentView::OnInit();
    for (TilemapController* surface : {border.Get(), mask.Get()}) {
        surface->UpdateConfiguration(GetBoard().Width(), GetBoard().Height());
        surface->ClearMap();
        surface->SetEditorMode(Context().IsEditor());
    }
    for (const CellPosition cell : Rule().IcePositions()) Show(cell);
    modelEvents += Rule().OnIceAdded.Subscribe([this](CellPosition cell) {
        RunLater("Show", cell, showIceCellDelayMs, [=, this] { Show(cell); });
        RunLater("AddedFx", cell, addIceVfxDelayMs, [=, this] { Play("Appear", addedFx, cell); });
    });
    modelEvents += Rule().OnIceRemoved.Subscribe([this](CellPosition cell) {
        RunLater("Hide", cell, hideIceCellDelayMs, [=, this] { Hide(cell); });
        RunLater("RemovedFx", cell, removeIceVfxDelayMs, [=, this] { Play("Destroy", removedFx, cell); });
    });
    if (const auto* selection = GetBoard().GetComponent<ISelectionBoardComponent>())
        modelEvents += selection->Tapped.Subscribe([this](CellPosition cell) { OnTapped(cell); });
}

void GrowingIceView::OnUpdate(DeltaTime dTime) {
    BoardComponentView::OnUpdate(dTime);
    StretchBackground(); // the board may have moved
}

// RemoveBubbles() takes the entry out of the map, so the loop comes to an end. `begin()` is read
// anew in each round, because the iterator to the removed entry is no longer valid.
void GrowingIceView::OnBeforeDestroy() {
    while (!bubbles.empty()) RemoveBubbles({bubbles.begin()->first.first, bubbles.begin()->first.second});
    BoardComponentView::OnBeforeDestroy();
}

// The name of the action joins its kind and its cell, so tiles and effects, and different cells,
// are scheduled under different names. With a delay of 0, or in the editor, the action runs before
// this method returns.
void GrowingIceView::RunLater(const std::string& name, CellPosition cell, int delay, std::function<void()> action) {
    if (delay > 0 && !Context().IsEditor())
        ActionScheduler.AddAction(name + cell.ToString(), DeltaTime(delay), std::move(action));
    else
        action();
}

void GrowingIceView::Show(CellPosition cell) {
    for (TilemapController* surface : {border.Get(), mask.Get()}) surface->OnTryChange(cell, true);
    SpawnBubbles(cell);
}

void GrowingIceView::Hide(CellPosition cell) {
    for (TilemapController* surface : {border.Get(), mask.Get()}) surface->RemoveCell(cell);
    RemoveBubbles(cell);
}

/// Stretches the picture over the bounds of the board.
void GrowingIceView::StretchBackground() const {
    if (mask->IsCompletelyDisabled() || !background || !background->texture) return; // not loaded yet
    const auto& bounds = GetBoard().Bounds();
    const auto corner = [this](int x, int y) {
        return Owner().Object().LocalToWorld({static_cast<float>(x) - 0.5f, static_cast<float>(y) - 0.5f});
    };
    // Cells have their centres at whole coordinates, so the edges of the board lie half a cell
    // further out. For bounds from 0 to 8 the corners are at -0.5 and 9 - 0.5 = 8.5, which spans
    // all nine cells.
    const Base::Vector3 low = corner(bounds.MinX, bounds.MinY), high = corner(bounds.MaxX + 1, bounds.MaxY + 1);
    for (auto* tiles : mask->Object().GetAllBelow<Engine::TileMap>()) {
        SetPictureBehind(tiles->OwnValues(), *background, {{}, background->pixelSize});
        tiles->OwnValues().SetInt("_InWorld", 1);
        tiles->OwnValues().SetVector("_Area", {low.x, low.y, high.x, high.y});
    }
}

void GrowingIceView::SpawnBubbles(CellPosition cell) {
    // This makes an entry even if there is no `bubble`; RemoveBubbles() then just finds an empty
    // list. A cell that has bubbles keeps them, so a repeated Show() adds no second set.
    auto& cellBubbles = bubbles[{cell.X, cell.Y}];
    if (!cellBubbles.empty() || !bubble) return;
    const auto nextRandom = [this] { return random.Integer(0, std::numeric_limits<int>::max()); };
    AreaRandomizer(bubbleSpawnSettings).RandomizeArea(scattered, nextRandom);
    for (const auto& [position, sprite] : scattered) {
        Engine::SceneObject& copy = Context().ObjectPool().GetObject(*bubble, Object());
        copy.SetLocalPosition(Owner().CellPositionToViewPosition(cell) + Base::Vector3(position));
        if (auto* renderer = copy.Get<Engine::SpriteRenderer>()) renderer->sprite = sprite;
        cellBubbles.emplace_back(&copy);
    }
}

void GrowingIceView::RemoveBubbles(CellPosition cell) {
    const auto node = bubbles.extract({cell.X, cell.Y});
    if (node.empty()) return;
    for (auto& copy : node.mapped())
        if (copy) DestroyWithPool(*copy);
}

void GrowingIceView::Play(std::string_view moment, const Engine::Ref<Engine::SceneObject>& effect, CellPosition cell) {
    if (Context().IsEditor()) return;
    // Feedback is looked up by the entity type of growing ice, taken from a temporary data object,
    // because this view belongs to a board component and not to a single cell object.
    if (auto* feedback = Context().GetCustomObject<IFeedback>())
        feedback->Play(GrowingIceCellObjectData().EntityTypeId(), moment);
    if (effect) Owner().PlayVFX(*effect).SetLocalPosition(Owner().CellPositionToViewPosition(cell));
}

void GrowingIceView::OnTapped(CellPosition cell) {
    // Taps on cells without ice are dropped first, so the ice object is looked up only where the
    // component lists ice. Hidden ice gives no response.
    if (!std::ranges::count(Rule().IcePositions(), cell)) return;
    if (!IsHiddenObject(GetBoard().GetCell(cell)->GetFirstObject<IGrowingIceCellObject>())) Play("Tap", tapFx, cell);
}

} // namespace Puzzle::Match3
