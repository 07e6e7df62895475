/*
 * Shows the boosters that act on the board: a tool that strikes a cell, and a glove that carries a
 * piece to another cell. Each view waits for BoosterActivated, places itself by the cell's
 * position and runs the rest through delayed actions, whose delays are fields of the template. The
 * glove also moves in OnUpdate() while `isBusy` is set, and LetGo() is both its starting state and
 * its end.
 */
#include "match3/view/bonuses/BoosterViews.h"

#include "engine/drawing/Renderer.h"
#include "engine/particles/ParticleEffect.h"
#include "engine/scene/SceneObject.h"
#include "match3/rules/movement/Mass.h"
#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/board/BoardEffectViews.h"
#include "match3/view/pieces/CellObjectView.h"
#include "match3/view/pieces/MeshAnimators.h"
#include "match3/view/pool/ObjectPool.h"

#include <algorithm>

namespace Puzzle::Match3 {

void HammerBoardView::Describe(Base::Fields& f) {
    FIELDS(f, hammer, group, impact, vfxDelayMs, vfxTimeMs, animationTimeMs, changeLayerDelayMs);
}

void HammerBoardView::OnInit() {
    hammer->Object().SetActive(false);
    modelEvents += Rule().BoosterActivated.Subscribe([this](CellPosition cell) { Swing(cell); });
    // The rule may be of another type than the hammer's. Then the view still swings, but no cell
    // glows.
    if (const auto* hammerRule = dynamic_cast<const IHammerBoosterBoardComponent*>(&Rule()))
        modelEvents += hammerRule->BeforeDamaged.Subscribe([this](CellPosition cell) {
            if (auto* glow = Owner().GetBoardComponent<GlowCellView>()) glow->GlowCell(cell);
        });
}

/// The tool strikes from the side of the board's middle, so that it stays on the screen.
void HammerBoardView::Swing(CellPosition cell) {
    const auto& bounds = GetBoard().Bounds();
    // Comparing the doubled value avoids halves. With columns 0 to 8, column 4 gives 8 > 8 and
    // isn't mirrored, while column 5 gives 10 > 8 and is.
    const bool isOnTheRight = 2 * cell.X > bounds.MinX + bounds.MaxX;
    Object().SetLocalPosition(Owner().CellPositionToViewPosition(cell));
    Object().SetLocalScale({isOnTheRight ? -1.0f : 1.0f, 1, 1});
    // The tool starts above the board in the UI layer and drops to `m3Upper` during the swing,
    // after `changeLayerDelayMs`.
    if (group) group->SetLayer(Engine::SortingLayer::UI);
    hammer->Object().SetActive(true);
    hammer->CleanState();
    hammer->LaunchAnimation(AnimationMode::SetTrack, {"strike", 0, true});
    ActionScheduler.AddAction("impact", DeltaTime(vfxDelayMs), [this, cell] { ShowImpact(cell); });
    ActionScheduler.AddAction("layer", DeltaTime(changeLayerDelayMs), [this] {
        if (group) group->SetLayer(Engine::SortingLayer::m3Upper);
    });
    ActionScheduler.AddAction("hide", DeltaTime(animationTimeMs), [this] { hammer->Object().SetActive(false); });
}

void HammerBoardView::ShowImpact(CellPosition cell) {
    if (!impact) return;
    const DeltaTime duration(vfxTimeMs);
    Engine::SceneObject& instance = Owner().PlayVFX(*impact);
    instance.SetLocalPosition(Owner().CellPositionToViewPosition(cell));
    for (auto* effect : instance.GetAllBelow<Engine::ParticleEffect>()) {
        effect->RunTo(duration.FloatSeconds());
        effect->Stop(false);
        effect->Play(false);
    }
    // The reference is checked when the time is up, because the effect may have been destroyed
    // before, for example together with the board.
    ActionScheduler.AddAction("impact is over", duration, [effect = Engine::Ref(&instance)] {
        if (effect) DestroyWithPool(*effect);
    });
}

// --- glove

void GloveBoardView::Describe(Base::Fields& f) { FIELDS(f, glove, animationInDelayMs, moveTimeMs); }

void GloveBoardView::OnInit() {
    LetGo();
    modelEvents += Rule().BoosterActivated.Subscribe([this](CellPosition cell, CellPosition to) { Take(cell, to); });
}

void GloveBoardView::Take(CellPosition cell, CellPosition to) {
    const auto* mass = GetBoard().GetCell(cell)->FindObjectComponent<IMassCellObjectComponent>();
    // Without an object that has mass, or without a view for it, the glove makes its way empty.
    // The later steps check for null.
    carriedPiece = mass ? Owner().FindView<CellObjectView>(mass->Owner()) : nullptr;
    if (carriedPiece) carriedPiece->Sorter.SetSwapOn(true);
    from = Owner().CellPositionToViewPosition(cell);
    delta = Owner().CellPositionToViewPosition(to) - from;
    // Starts below zero, so the glove waits while it fades in. With a delay of 300 and a move of
    // 400 milliseconds, `progress` is 0 until 300, 0.5 at 500 and 1 at 700, just when "out"
    // begins.
    elapsed = DeltaTime::Zero - DeltaTime(animationInDelayMs);
    isBusy = true;
    glove->Object().SetActive(true);
    glove->CleanState();
    glove->LaunchAnimation(AnimationMode::SetTrack, {"in", 0, true});
    constexpr DeltaTime OutTime(500);
    const DeltaTime arrivalTime(animationInDelayMs + moveTimeMs);
    ActionScheduler.AddAction("out", arrivalTime, [this] {
        glove->LaunchAnimation(AnimationMode::SetTrack, {"out", 0, true});
    });
    ActionScheduler.AddAction("gone", arrivalTime + OutTime, [this] { LetGo(); });
}

void GloveBoardView::LetGo() {
    isBusy = false;
    glove->Object().SetActive(false);
    // Ends the raised sorting that Take() and OnUpdate() keep up. It must come before the piece is
    // forgotten.
    if (carriedPiece) carriedPiece->Sorter.SetSwapOff();
    carriedPiece = nullptr;
}

void GloveBoardView::OnUpdate(DeltaTime dTime) {
    BoardComponentView::OnUpdate(dTime);
    if (!isBusy) return;
    if (carriedPiece) carriedPiece->Sorter.SetSwapOn(true); // the piece's own swap animation would end it too early
    elapsed += dTime;
    const float progress = std::clamp(elapsed.FloatSeconds() * 1000 / static_cast<float>(moveTimeMs), 0.0f, 1.0f);
    // Moves the glove alone; the piece follows its own swap animation. After arrival the clamp
    // holds the glove at the target until LetGo().
    Object().SetLocalPosition(from + delta * progress);
}

} // namespace Puzzle::Match3
