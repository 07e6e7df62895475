/*
 * Plays the life of a special piece: creation, taps, merging with another special piece, and going
 * off. OnInit() subscribes to the events of the rules, which lead either to GoOff() or to Fuse();
 * `isFusing` makes sure that a merging piece doesn't also explode. Both normally end in
 * LeaveAfter(), which keeps the view past the removal of its piece and finishes it by a timer.
 * Bombs and rockets override single steps of this path.
 */
#include "match3/view/bonuses/BonusPieceView.h"

#include "engine/scene/SceneObject.h"
#include "match3/rules/elements/Fusion.h"
#include "match3/rules/pieces/Bomb.h"
#include "match3/rules/pieces/ColorLightning.h"
#include "match3/rules/pieces/Rocket.h"
#include "match3/rules/pieces/Seeker.h"
#include "match3/view/animation/DefaultAnimations.h"
#include "match3/view/animation/Vectors.h"
#include "match3/view/binding/ViewContext.h"

#include <utility>

namespace Puzzle::Match3 {

using Base::Vector3;

void BonusPieceView::Describe(Base::Fields& f) {
    CellObjectView::Describe(f);
    FIELDS(f, art, explosion, mergeEffect, fusionEffect, preGameEffect, preGameVfxDelayMs, tapsTwice);
}

void BonusPieceView::OnInit() {
    CellObjectView::OnInit();
    // Views come from a pool, so this copy may still carry the flags and the transparency of its
    // last use.
    isFusing = isKept = false;
    SetShown(true);
    Play("idle");
    events += Observer().Died.Subscribe([this] {
        if (!isFusing) GoOff();
    });
    if (const auto* fusion = Observer().GetComponent<IFusionCellObjectComponent>())
        events += fusion->BeforeMerge.Subscribe([this](const ICellObject& other, bool isFirstRole) {
            // The exchange lets the first merge through and ignores further ones, so the flight
            // and the timer start once.
            if (!Observer().IsDead() && !std::exchange(isFusing, true)) Fuse(other, isFirstRole);
        });
}

void BonusPieceView::OnBeforeDestroy() {
    art->CleanState();
    CellObjectView::OnBeforeDestroy();
}

// Replaces the running clip at once and queues `next` behind it. With the default, the piece
// returns to "idle" without a timer.
void BonusPieceView::Play(const char* clip, const char* next) {
    art->LaunchAnimation(AnimationMode::SetTrack, {clip, 0, true});
    art->LaunchAnimation(AnimationMode::SetNextTrack, {next});
}

// Changes the alpha and nothing else: the view stays alive, so its timers and events go on while
// it is hidden.
void BonusPieceView::SetShown(bool isShown) { Colors.SetAlpha(isShown ? 1 : 0); }

void BonusPieceView::Tap() {
    if (Observer().IsDead() || isFusing) return;
    Play("tap", tapsTwice ? "tap" : "idle");
    PlayOwn("Tap");
}

void BonusPieceView::WindShake() {
    if (!Observer().IsDead() && !isFusing) Play("shake");
}

// --- creation

void BonusPieceView::MergePrepare() {
    if (!Observer().IsDead() && !art->IsPlaying(0, "merge")) SetShown(false);
}

void BonusPieceView::Merge() {
    if (Observer().IsDead()) return; // went off before the chips arrived
    // Undoes MergePrepare(). It comes before the check below, so that a piece that is already
    // merging becomes visible as well.
    SetShown(true);
    if (isFusing || art->IsPlaying(0, "merge")) return; // called once for each chip of the match
    Play("merge");
    PlayVFX(mergeEffect);
    RaiseUpToLayer();
    ActionScheduler.AddAction("merge", art->Length("merge"), [this] { ResetToInitialLayer(); });
}

void BonusPieceView::Appear() {
    Play("appear");
    PlayOwn("Appear");
    Sorter.SetActiveOn();
    ActionScheduler.AddAction("showOff", art->Length("appear"), [this] { Sorter.SetActiveOff(); });
}

void BonusPieceView::PreGameSpawn() {
    Sorter.SetActiveOn();
    Play("preGame");
    ActionScheduler.AddAction("pre_game_spawn", DeltaTime(preGameVfxDelayMs), [this] { PlayPreGameEffect(); });
}

void BonusPieceView::PlayPreGameEffect() {
    // Ends the raised sorting that PreGameSpawn() began, whether the delay or Landed() leads here.
    Sorter.SetActiveOff();
    PlayVFX(preGameEffect);
}

void BonusPieceView::Landed() {
    PlayPreGameEffect();
    PlayOwn("Appear");
}

// --- end

DeltaTime BonusPieceView::FlyInto(const ICellObject& other, bool isFirstRole, bool isSwapped, bool isMoving) {
    const Animation flight =
        Defaults().simpleMerge.Construct(ToVector(other.Owner()->Position() - CellPosition()), isFirstRole, isSwapped);
    if (isMoving) Animator.AddAnimation("OnFusion", TranslateSquashLayer, flight);
    Sorter.SetSwapOn(isFirstRole);
    // The duration is returned even if nothing moves, so a piece that stays in place leaves after
    // the same time as one that flies.
    return flight->Duration();
}

void BonusPieceView::Fuse(const ICellObject& other, bool isFirstRole) {
    PlayVFX(fusionEffect);
    // Seekers come to this piece themselves. A lightning that the player has moved takes the cell of this piece.
    const bool isSeeker = dynamic_cast<const IColorlessSeekerCellObject*>(&other);
    const bool isLightning = dynamic_cast<const IColorLightningCellObject*>(&other);
    // A bomb that is hit by a moved seeker gets `isMoving` false and waits in its cell. Hit by a
    // moved lightning, it gets `isSwapped` true. The moved piece itself flies in both cases.
    LeaveAfter(FlyInto(other, isFirstRole, isLightning && !isFirstRole, isFirstRole || !isSeeker));
    const bool areRockets = dynamic_cast<const IColorlessRocketCellObject*>(&other) &&
                            dynamic_cast<const IColorlessRocketCellObject*>(&Observer());
    // Both partners run Fuse(), so the moved one plays this for the two of them.
    if (isFirstRole) PlayShared(areRockets ? "MergeOfRockets" : "Merge");
}

void BonusPieceView::GoOff() {
    Explode();
    PlayOwn("Destroy");
    LeaveAfter(TimeAfterDeath());
}

void BonusPieceView::LeaveAfter(DeltaTime time) {
    // Must be set before the rules remove the piece, which can happen long before the timer ends.
    // From here on Finish() is what ends the view.
    KeepView();
    ActionScheduler.AddAction("leave", time, [this] { Finish(); });
}

// --- bombs

void BombView::OnInit() {
    BonusPieceView::OnInit();
    hasGlowed = false;
    events += static_cast<const IColorlessBombCellObject&>(Observer()).Damaged.Subscribe([this](auto cell) {
        // The first hit also lights the bomb's own cell: three damaged cells lead to four glows.
        if (!std::exchange(hasGlowed, true)) GlowCell(CellPosition()); // nothing is left there to be damaged
        GlowCell(cell);
    });
}

/// Hides the view, but doesn't destroy it: it still plays the glow on each cell that the explosion hits.
void BombView::GoOff() {
    Explode();
    PlayOwn("Destroy");
    // Without LeaveAfter() the view is not marked as kept, so its end is left to the removal of
    // the piece by the rules.
    ActionScheduler.AddAction("leave", TimeAfterDeath(), [this] { SetShown(false); });
}

void BombView::Explode() {
    BonusPieceView::Explode();
    const bool isMadeByLightning = static_cast<const IColorlessBombCellObject&>(Observer()).IsLightingSpawn();
    ShakeBoard(isMadeByLightning ? lightningShake : boardShake);
}

// --- rockets

bool RocketView::IsVertical() const {
    return static_cast<const IColorlessRocketCellObject&>(Observer()).CurrentDirection() ==
           ColorlessRocketCellObjectDirection::Vertical;
}

void RocketView::OnInit() {
    BonusPieceView::OnInit();
    body->SetLocalEuler({0, 0, IsVertical() ? 90.0f : 0.0f});
}

void RocketView::Explode() {
    // Doesn't call the base method, because the effect it starts must be turned like the body.
    // PlayBeside() may return null.
    if (Engine::SceneObject* played = PlayBeside(explosion)) played->SetLocalEuler({0, 0, IsVertical() ? 90.0f : 0.0f});
    SetShown(false); // replaced by the views of its halves
}

} // namespace Puzzle::Match3
