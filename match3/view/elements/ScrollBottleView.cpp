/*
 * Shows an open scroll while the element flies to its goal. OnCollectBefore brings the target,
 * whose puzzle piece is copied to the scroll, and CollectStarted brings the duration over which
 * OnUpdate() fades the shadow. If no goal wants the element, FatalDamageReceived() plays an ending
 * of its own and finishes the view after a delay.
 */
#include "match3/view/elements/ScrollBottleView.h"

#include "base/Random.h"
#include "engine/app/Application.h"
#include "engine/drawing/Sprite.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/scene/SceneObject.h"
#include "match3/view/elements/PuzzlePieceView.h"
#include "match3/view/pieces/Collecting.h"

namespace Puzzle::Match3 {

void ScrollBottleView::Describe(Base::Fields& f) {
    StateBasedCellObjectView::Describe(f);
    FIELDS(f, puzzlePiece, pieceShade, collectShadowAlpha, deathDelay, deathAudioDelay);
}

void ScrollBottleView::OnInit() {
    StateBasedCellObjectView::OnInit();
    ToGoal().CountAfterArrival();
    ToGoal().Flight().DisableMoveToCollectLayer();
    // Equal times mean that no flight is running, so OnUpdate() returns before it would divide by
    // a duration of zero.
    flown = flightTime = DeltaTime::Zero;
    puzzlePiece->Object().SetActive(false);
    pieceShade->Object().SetActive(false);
    events += Observer().Died.Subscribe([this] {
        ActionScheduler.AddAction("lateSound", DeltaTime::FromSeconds(deathAudioDelay),
                                  [this] { PlayOwn("Collect late"); });
    });
    events += ToGoal().Flight().OnCollectBefore.Subscribe([this](Engine::SceneObject& target) {
        // The search includes inactive objects, so a map piece that is still hidden is found too.
        // For a target without one, the scroll stays hidden.
        if (const auto* mapPiece = target.GetBelow<PuzzlePieceView>(Engine::Inactive::Too)) BringPiece(*mapPiece);
    });
    events += ToGoal().Flight().CollectStarted.Subscribe([this](DeltaTime duration) { flightTime = duration; });
}

void ScrollBottleView::BringPiece(const PuzzlePieceView& mapPiece) {
    ToGoal().ShowArrived();
    puzzlePiece->CopySetup(mapPiece);
    puzzlePiece->Object().SetActive(true);
    pieceShade->sprite = mapPiece.Shape();
    pieceShade->Object().SetActive(true);
}

void ScrollBottleView::OnUpdate(DeltaTime dTime) {
    StateBasedCellObjectView::OnUpdate(dTime);
    if (flown >= flightTime) return;
    flown += dTime;
    pieceShade->color.a = collectShadowAlpha.At(flown.FloatSeconds() / flightTime.FloatSeconds());
}

MeshAnimation ScrollBottleView::DamageAnimation() const {
    const bool isLast = IsEnding(), isAlternative = Engine::App().random.Fraction() < 0.5f;
    // About half of the hits before the last one play "damage"; the last one always gets the
    // animation of the base class.
    return !isLast && isAlternative ? MeshAnimation{"damage"} : StateBasedCellObjectView::DamageAnimation();
}

void ScrollBottleView::FatalDamageReceived() {
    if (ToGoal().IsWanted()) return StateBasedCellObjectView::FatalDamageReceived();
    ToGoal().ShowCollected();
    Sorter.SetActiveOn(); // in front of the next piece in its cell
    Play({"leave"});
    // This ends the view whether or not the clip is over, so `deathDelay` has to cover the length
    // of "leave".
    ActionScheduler.AddAction("dead", DeltaTime::FromSeconds(deathDelay), [this] { Finish(); });
}

} // namespace Puzzle::Match3
