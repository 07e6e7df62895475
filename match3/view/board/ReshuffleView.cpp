/*
 * Shows a shuffle that the rules have planned: effects over the board, and pieces that slide to
 * each other's cells. OnInit() listens to the rule, PlayEffect() starts the effects, and Show()
 * turns the plan into slides and notes when they end. OnUpdate() then moves the runner and, once
 * the time is over, tells the sliding views to finish. All times come from the game's clock, not
 * from the frame time.
 */
#include "match3/view/board/ReshuffleView.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/drawing/Camera.h"
#include "engine/particles/ParticleEffect.h"
#include "engine/scene/SceneObject.h"
#include "match3/rules/boosters/JesterCap.h"
#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/board/BoardEffectViews.h"
#include "match3/view/board/MainCamera.h"
#include "match3/view/pieces/CellObjectView.h"
#include "match3/view/pieces/MeshAnimators.h"
#include "puzzle/game/Game.h"

#include <algorithm>
#include <utility>

namespace Puzzle::Match3 {

void ReshuffleBoardComponentView::Describe(Base::Fields& f) { FIELDS(f, effect, runner, dice, crossing); }

void ReshuffleBoardComponentView::OnInit() {
    sliding.clear();
    for (const auto& art : {runner, dice})
        if (art) art->Object().SetActive(false);
    // The dice hide when their animation ends, while the runner is hidden by PlaceRunner() when it
    // has crossed the board.
    if (dice)
        modelEvents += dice->OnAnimationFinished.Subscribe([this](auto&&...) { dice->Object().SetActive(false); });
    // The automatic shuffle starts effects and slides with one event. The booster has two: the
    // effects start at Activated, the slides only at Shuffled. With a rule of another type the
    // view stays idle.
    if (const auto* automatic = dynamic_cast<const PatternBasedReshuffle*>(&Rule()))
        modelEvents += automatic->Shuffled.Subscribe([this](const PieceShuffle::Plan& plan, DeltaTime duration) {
            PlayEffect();
            Show(plan, duration);
        });
    else if (const auto* booster = dynamic_cast<const IJesterCapBoosterBoardComponent*>(&Rule())) {
        modelEvents += booster->Activated.Subscribe([this] { PlayEffect(); });
        modelEvents += booster->Shuffled.Subscribe([this](const PieceShuffle::Plan& plan, DeltaTime duration) {
            Show(plan, duration);
            auto* glow = Owner().GetBoardComponent<GlowCellView>();
            if (!glow) return;
            // `From` glows for each move, but `To` only if a piece comes back from there.
            for (const ShuffleObjectData& move : plan) {
                glow->GlowCell(move.From);
                if (move.CellObjectTo) glow->GlowCell(move.To);
            }
        });
    }
}

void ReshuffleBoardComponentView::PlayEffect() {
    const auto& bounds = GetBoard().Bounds();
    // The cast comes before the division to keep halves: MinX 0 and MaxX 7 give 3.5.
    const Base::Vector2 middle(static_cast<float>(bounds.MinX + bounds.MaxX) / 2,
                               static_cast<float>(bounds.MinY + bounds.MaxY) / 2);
    if (effect) {
        effect->Object().SetLocalPosition(middle);
        effect->Play();
    }
    for (const auto& [art, clip] : {std::pair(runner.Get(), "run"), std::pair(dice.Get(), "dice_animation")}) {
        if (!art) continue;
        art->Object().SetLocalPosition(middle);
        art->Object().SetActive(true);
        art->CleanState();
        art->LaunchAnimation(AnimationMode::SetTrack, {clip, 0, true});
    }
    runStart = GetBoard().Game().CurrentTime();
    // Moves the runner from the middle to its starting side at once. PlaceRunner() changes only x,
    // so the height set above stays.
    if (runner) PlaceRunner();
}

// Gets the position from the time since `runStart`, so it doesn't depend on the frame rate. With
// `from` -2, `to` 10 and `crossing` 2, the runner is at x = 1 after half a second.
void ReshuffleBoardComponentView::PlaceRunner() {
    constexpr float Beyond = 2, HalfRunner = 1.5f; // cells
    const auto& bounds = GetBoard().Bounds();
    float from = static_cast<float>(bounds.MinX) - Beyond, to = static_cast<float>(bounds.MaxX) + Beyond;
    if (const auto* main = MainCamera::Instance()) { // on wide screens the runner starts farther away from the board
        // Converts a side of the screen, 0 for left and 1 for right, to the space of the runner's
        // parent, in which its local position counts. The runner therefore needs a parent.
        const auto edge = [&](float x) {
            return runner->Object().Parent()->WorldToLocal(main->Camera().ViewportToWorld({x, 0.5f, 0})).x;
        };
        from = std::min(from, edge(0) - HalfRunner);
        to = std::max(to, edge(1) + HalfRunner);
    }
    // The minimum keeps the division valid when `crossing` is 0; the run is then over after a
    // hundredth of a second.
    const float progress = (GetBoard().Game().CurrentTime() - runStart).FloatSeconds() / std::max(crossing, 0.01f);
    runner->Object().SetActive(progress < 1);
    runner->Object().SetLocalPosition(
        {Base::Mix(from, to, std::min(progress, 1.0f)), runner->Object().LocalPosition().y});
}

// Each entry is an exchange, so it can start two slides in opposite directions. A plan that comes
// during earlier slides sets a new `slideEnd` for those, too.
void ReshuffleBoardComponentView::Show(const PieceShuffle::Plan& plan, DeltaTime duration) {
    slideEnd = GetBoard().Game().CurrentTime() + duration;
    for (const ShuffleObjectData& pair : plan) {
        Slide(pair.CellObjectFrom, pair.From, pair.To, duration);
        Slide(pair.CellObjectTo, pair.To, pair.From, duration);
    }
}

void ReshuffleBoardComponentView::Slide(const ICellObject* piece, CellPosition from, CellPosition to,
                                        DeltaTime duration) {
    // An entry may have a piece on one side only, and a piece may have no view; there is nothing
    // to slide then.
    CellObjectViewBinding* view = piece ? Owner().FindCellObject(*piece) : nullptr;
    if (!view) return;
    if (!dynamic_cast<CellObjectView*>(view))
        return Engine::Log::Error(Base::Format("{0} in {1} doesn't implement {2}",
                                               Engine::App().content.components.NameOf(view->Class()), from.ToString(),
                                               "IReshuffleSupportedObject"));
    view->ReshufflePlay(from, to, duration);
    // Only views that got ReshufflePlay() enter the list, so that each ReshuffleFinish() has its
    // start.
    sliding.push_back(view);
}

void ReshuffleBoardComponentView::OnUpdate(DeltaTime dTime) {
    BoardComponentView::OnUpdate(dTime);
    if (runner && runner->Object().IsActive()) PlaceRunner();
    // At `slideEnd` the rules have moved the pieces to their new cells.
    if (sliding.empty() || GetBoard().Game().CurrentTime() < slideEnd) return;
    // The list is emptied before the first call, so the next update doesn't finish the same slides
    // again. References that have become empty are skipped.
    for (const auto& view : std::exchange(sliding, {}))
        if (view) view->ReshuffleFinish();
}

} // namespace Puzzle::Match3
