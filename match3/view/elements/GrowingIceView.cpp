#include "match3/view/elements/GrowingIceView.h"

#include "engine/drawing/Sprite.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/scene/SceneObject.h"
#include "match3/rules/playing/Selection.h"
#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/binding/ViewContext.h"
#include "match3/view/board/TilemapController.h"
#include "match3/view/pool/ObjectPool.h"

#include <algorithm>

namespace Puzzle::Match3 {

void GrowingIceView::Describe(Base::Fields& f) {
    f("surface", surface)("addedFx", addedFx)("removedFx", removedFx)("tapFx", tapFx)("bubble", bubble);
    f("bubbleSprites", bubbleSprites)("showDelay", showDelay)("addedFxDelay", addedFxDelay)("hideDelay", hideDelay);
    f("bubbleCounts", bubbleCounts);
    f("removedFxDelay", removedFxDelay);
}

void GrowingIceView::OnInit() {
    BoardComponentView::OnInit();
    surface->UpdateConfiguration(GetBoard().Width(), GetBoard().Height());
    for (const CellPosition cell : Rule().IcePositions()) Show(cell);
    modelEvents += Rule().OnIceAdded.Subscribe([this](CellPosition cell) {
        Later("Show", cell, showDelay, [=, this] { Show(cell); });
        Later("AddedFx", cell, addedFxDelay, [=, this] { PlayVFX(addedFx, cell); });
    });
    modelEvents += Rule().OnIceRemoved.Subscribe([this](CellPosition cell) {
        Later("Hide", cell, hideDelay, [=, this] { Hide(cell); });
        Later("RemovedFx", cell, removedFxDelay, [=, this] { PlayVFX(removedFx, cell); });
    });
    if (const auto* selection = GetBoard().GetComponent<ISelectionBoardComponent>())
        modelEvents += selection->Tapped.Subscribe([this](CellPosition cell) { OnTapped(cell); });
}

void GrowingIceView::OnBeforeDestroy() {
    while (!bubbles.empty()) RemoveBubbles({bubbles.begin()->first.first, bubbles.begin()->first.second});
    BoardComponentView::OnBeforeDestroy();
}

void GrowingIceView::Later(const std::string& what, CellPosition cell, int delay, std::function<void()> action) {
    if (delay > 0 && !Context().IsEditor())
        ActionScheduler.AddAction(what + cell.ToString(), DeltaTime(delay), std::move(action));
    else
        action();
}

void GrowingIceView::Show(CellPosition cell) {
    surface->OnTryChange(cell, true);
    SpawnBubbles(cell);
}

void GrowingIceView::Hide(CellPosition cell) {
    surface->OnTryChange(cell, false);
    RemoveBubbles(cell);
}

void GrowingIceView::SpawnBubbles(CellPosition cell) {
    auto& here = bubbles[{cell.X, cell.Y}];
    if (!here.empty() || !bubble) return;
    std::vector<Base::Vector2> quarters{{-0.24f, -0.24f}, {0.24f, -0.24f}, {-0.24f, 0.24f}, {0.24f, 0.24f}};
    random.Shuffle(quarters);
    quarters.resize(static_cast<std::size_t>(std::clamp(random.Pick(bubbleCounts), 0, 4)));
    for (const Base::Vector2 quarter : quarters) {
        const Base::Vector2 place = quarter + random.PointInCircle() * 0.13f;
        Engine::SceneObject& copy = Context().ObjectPool().GetObject(*bubble, Object());
        copy.SetLocalPosition(Owner().CellPositionToViewPosition(cell) + Base::Vector3(place.x, place.y));
        if (auto* picture = copy.Get<Engine::SpriteRenderer>(); picture && !bubbleSprites.empty())
            picture->sprite = random.Pick(bubbleSprites);
        here.emplace_back(&copy);
    }
}

void GrowingIceView::RemoveBubbles(CellPosition cell) {
    const auto node = bubbles.extract({cell.X, cell.Y});
    if (node.empty()) return;
    for (auto& copy : node.mapped())
        if (copy) DestroyWithPool(*copy);
}

void GrowingIceView::PlayVFX(const Engine::Ref<Engine::SceneObject>& effect, CellPosition cell) {
    if (!effect || Context().IsEditor()) return;
    Owner().PlayVFX(*effect).SetLocalPosition(Owner().CellPositionToViewPosition(cell));
}

void GrowingIceView::OnTapped(CellPosition cell) {
    if (!std::ranges::count(Rule().IcePositions(), cell)) return;
    if (!IsHiddenObject(GetBoard().GetCell(cell)->GetFirstObject<IGrowingIceCellObject>())) PlayVFX(tapFx, cell);
}

} // namespace Puzzle::Match3
