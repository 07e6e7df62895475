/*
 * Shows a coloured piece from its spawn to the end of its last animation, with clips, effects and
 * a skin chosen by colour. While the piece lives, rule events and calls from the board start short
 * clips that return to "idle". Death branches in OnDied(): the piece plays a last clip in place,
 * flies to the bonus of its match, or flies to its goal. These paths meet in two flags, isClipOver
 * and isMoveOver, and OnUpdate() finishes the view once both are true and no scheduled action is
 * left.
 */
#include "match3/view/pieces/ChipView.h"

#include "base/EnumNames.h"
#include "base/Text.h"
#include "engine/app/Log.h"
#include "engine/drawing/Sprite.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/scene/SceneObject.h"
#include "match3/rules/board/Chip.h"
#include "match3/rules/elements/ColorComponent.h"
#include "match3/rules/elements/Health.h"
#include "match3/rules/events/Vantorre.h"
#include "match3/rules/matching/MatchDamage.h"
#include "match3/rules/matching/MatchHint.h"
#include "match3/rules/pieces/ColorLightning.h"
#include "match3/view/animation/DefaultAnimations.h"
#include "match3/view/animation/Vectors.h"
#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/binding/GameViewBinding.h"
#include "match3/view/binding/ViewContext.h"
#include "match3/view/board/SpawnViews.h"
#include "match3/view/pieces/Collecting.h"

namespace Puzzle::Match3 {

using Base::Vector3;

void ChipView::Skin::Describe(Base::Fields& f) {
    FIELDS(f, sprite, shadow, removed, swap, hint, collectTrail, mergeTrail, held, struck);
}

void ChipView::Describe(Base::Fields& f) {
    CellObjectView::Describe(f);
    FIELDS(f, skins, uncoloredSkin, art, sprite, shadowSprite, lastMovesGlow, ticket, spawnClip, removedVfxDelayMs,
           mergingTimeMs, delayBonusMergeForCollectMs, diesWhileMerging, mergesOnItsWay, shinesForFusion, flight);
}

void ChipView::BuildViewComponents(ViewComponents& components) {
    CellObjectView::BuildViewComponents(components);
    auto collect = std::make_unique<CollectViewComponent>(*this, /*hasOwnEnd*/ true);
    // The component list takes ownership below; the raw pointer stays valid because moving the
    // unique_ptr doesn't move the component. OnInit() already uses it.
    collecting = collect.get();
    if (flight) collecting->SetCollectAnimation(&*flight);
    components.push_back(std::move(collect));
    components.push_back(std::make_unique<GrowingAnimationViewComponent>(*this, Animator, Defaults().growing));
}

// --- before death

void ChipView::OnFirstInit() {
    CellObjectView::OnFirstInit();
    skin = &uncoloredSkin;
}

void ChipView::OnInit() {
    CellObjectView::OnInit();
    // With both flags false, OnUpdate() can't finish the view. They have to be reset here because
    // a view is used again for other pieces.
    isClipOver = isMoveOver = false;
    matchAwaitingBonus = nullptr;
    isHeld = isReplaced = skipsGlowAndBurst = false;

    collecting->SetTargetDelta({});
    SetColor();
    Play(AnimationMode::SetNextTrack, "idle");
    events += static_cast<const IColoredPiece&>(Observer()).ColorComponent().ColorChanged.Subscribe([this](auto&&...) {
        SetColor();
    });
    if (lastMovesGlow) ShowWhenFewMovesAreLeft(*lastMovesGlow);
    FollowTicket();
    if (const auto* health = Observer().GetComponent<IHealthCellObjectComponent>())
        events += health->DamageApplied.Subscribe([this](auto&&...) { PlayOwn("Damage"); });
    events += Observer().Died.Subscribe([this] { OnDied(); });
    events += collecting->OnCollectBefore.Subscribe([this](Engine::SceneObject&) { OnCollectBefore(); });
    events += collecting->OnCollectAfter.Subscribe([this] { OnCollectAfter(); });
}

Color ChipView::Color() const { return static_cast<const IColoredPiece&>(Observer()).Color(); }

void ChipView::SetColor() {
    // Points into `skins`, so that container must not change while the view is in use. A colour
    // without an entry gets uncoloredSkin, which keeps `skin` from being null.
    skin = FindOfColor(skins, Color());
    if (!skin) skin = &uncoloredSkin;
    sprite->sprite = skin->sprite;
    if (shadowSprite) shadowSprite->sprite = skin->shadow;
}

void ChipView::FollowTicket() {
    const auto* ticketComponent = Observer().GetComponent<IVantorreTicketCellObjectComponent>();
    if (!ticket || !ticketComponent) return;
    ticket->SetActive(ticketComponent->IsActive());
    events += ticketComponent->Activated.Subscribe([this] { ticket->SetActive(true); });
}

void ChipView::OnSpawn() {
    if (spawnClip.empty() || Observer().IsDead()) return;
    Play(AnimationMode::SetTrack, spawnClip.c_str());
    Play(AnimationMode::SetNextTrack, "idle");
}

void ChipView::Tap() {
    if (Observer().IsDead()) return;
    Play(AnimationMode::SetTrack, "tap");
    Play(AnimationMode::SetNextTrack, "idle");
    PlayOwn("Tap");
}

void ChipView::WindShake() {
    // A shake would take the track from the last clip, and OnUpdate() waits for the end of that
    // clip.
    if (Observer().IsDead() && (!diesWhileMerging || lastClipEvents.IsConnected())) return; // plays its last clip
    Play(AnimationMode::SetTrack, "shake");
    Play(AnimationMode::SetNextTrack, "idle");
}

void ChipView::Swap(Direction direction, bool isUpper, bool isReverse) {
    CellObjectView::Swap(direction, isUpper, isReverse);
    // Of the two pieces in a swap, just the upper one shows the trail.
    if (!isUpper) return;
    if (direction == Direction::None || IsDiagonal(direction))
        return Engine::Log::Warning(Base::Format("Swap direction: {0}", Base::NameOf(direction)));
    swapTrail = PlayVFX(skin->swap);
    if (swapTrail) swapTrail->SetLocalEuler({0, 0, AngleOf(direction)});
}

void ChipView::CancelSwapAnimation() {
    Release(swapTrail);
    CellObjectView::CancelSwapAnimation();
}

DeltaTime ChipView::PlayHint(const MatchHint& hint) {
    const DeltaTime duration = CellObjectView::PlayHint(hint);
    // The piece at the target cell of the hint gets no glow, and a repeated hint doesn't start a
    // second one.
    if (CellPosition() == hint.To || hintEffect) return duration;
    hintEffect = PlayVFX(skin->hint, nullptr, false);
    if (hintEffect && ticket && ticket->IsActive()) Sorter.SetActiveOn2(0); // so that no neighbour covers the ticket
    return duration;
}

void ChipView::StopHint() {
    CellObjectView::StopHint();
    // Has to come before Release(), which clears hintEffect and with it the sign that a hint was
    // shown.
    if (hintEffect) Sorter.SetActiveOff();
    Release(hintEffect);
}

void ChipView::ReshufflePlay(Puzzle::CellPosition from, Puzzle::CellPosition to, DeltaTime duration) {
    Release(hintEffect);
    CellObjectView::ReshufflePlay(from, to, duration);
}

// --- held by a lightning

bool ChipView::LightningVibrateStart(DeltaTime delay, bool isFusionBonus) {
    // Counts as held from this call on, not from the end of the delay. A second call returns false
    // and schedules nothing.
    if (std::exchange(isHeld, true)) return false;
    // Stays set after the vibration ends, because DieInPlace() and DieOfLightning() read it too.
    skipsGlowAndBurst = isFusionBonus && !shinesForFusion;
    ActionScheduler.AddAction("vibrate", delay, [this] {
        Play(AnimationMode::SetTrack, "activate_lg");
        if (!skipsGlowAndBurst) lightning = PlayVFX(skin->held, nullptr, false);
    });
    return true;
}

void ChipView::LightningVibrateEnd() {
    if (!std::exchange(isHeld, false)) return;
    // The hold may end before the delay is over; without this the glow would start on a piece that
    // is no longer held.
    ActionScheduler.RemoveAction("vibrate");
    Release(lightning);
    if (isReplaced && !collecting->CollectionInProgress()) return Finish(); // otherwise on arrival at the goal
    if (!Observer().IsDead()) Play(AnimationMode::SetTrack, "idle");
}

// --- dying

const std::optional<Damage>& ChipView::LastHit() const {
    return Observer().GetComponent<IHealthCellObjectComponent>()->LastDamage();
}

void ChipView::OnDied() {
    ActionScheduler.RemoveAction("vibrate"); // a lightning may have scheduled it
    if (ticket) ticket->SetActive(false);    // shown separately
    const std::optional<Damage>& killer = LastHit();
    // Both flags stay false on this path, so OnUpdate() doesn't finish the view.
    if (!killer && !collecting->CollectionInProgress()) return; // replaced by another piece
    const IDamageCustomData* cause = killer ? killer->CustomData : nullptr;
    const auto* match = dynamic_cast<const MatchDamageCustomData*>(cause);
    PlayOwn("Destroy");
    isMoveOver = !collecting->CollectionInProgress();
    bonusWait = DeltaTime::Zero;
    // Set before the return for collected pieces, since a piece on the way to its goal may still
    // pass its bonus; FlyToBonus() decides that.
    matchAwaitingBonus = match && match->HasBonus ? match : nullptr;
    if (collecting->CollectionInProgress()) return;
    if (matchAwaitingBonus) {
        // Such a piece plays its clip during the flight; the others wait in OnUpdate() until the
        // bonus exists.
        if (diesWhileMerging) DieInPlace();
        return;
    }
    if (dynamic_cast<const ColorLightningDamageCustomData*>(cause)) return DieOfLightning();
    // Without a cause every cast here gives null, and the piece ends in DieInPlace().
    const auto* quick = diesWhileMerging ? nullptr : dynamic_cast<const SkipChipAnimationDamageCustomData*>(cause);
    if (!quick || !Context().IsEnabledCustomChipAnimation) return DieInPlace();
    if (!quick->DisableVfx) Burst();
    PlayLastClip("force_destroy");
}

void ChipView::DieInPlace() {
    // The pending action also keeps the view alive: if the clip ends after 200 ms and the delay is
    // 300, OnUpdate() finishes the view only after the burst.
    if (!skipsGlowAndBurst)
        ActionScheduler.AddAction("removedVfxDelayMs", DeltaTime(removedVfxDelayMs), [this] { Burst(); });
    PlayLastClip("damage");
}

void ChipView::DieOfLightning() {
    Release(lightning);
    PlayBeside(skin->struck);
    if (!skipsGlowAndBurst) Burst();
    PlayLastClip("damage");
}

void ChipView::PlayLastClip(const char* clip) {
    lastClipEvents = art->OnAnimationFinished.Subscribe([this, clip](int, const std::string& finished) {
        // Compares names because other clips report their end through the same event. isClipOver
        // isn't reset here, so a caller that has set it to true must clear it first.
        if (finished == clip) isClipOver = true;
    });
    Play(AnimationMode::SetTrack, clip);
}

void ChipView::FlyToBonus(const MatchDamageCustomData& match) {
    auto* bonus = Game().Board().FindView<CellObjectView>(match.BonusObserver());
    if (bonus && !diesWhileMerging) bonus->MergePrepare();
    if (collecting->CollectionInProgress() && !mergesOnItsWay) { // flies to its goal only
        // MergePrepare() may have hidden the bonus, and no merge flight will follow to show it.
        if (bonus) bonus->Merge();
        return;
    }
    const Vector3 from = Object().LocalPosition();
    const Base::Vector2 to = ToVector(match.TryGetBonusPosition());
    // No clip runs during this flight, so the move alone holds the view back.
    if (!diesWhileMerging) isClipOver = true;
    isMoveOver = false;
    Animator.AddAnimation("merging", RootLayer, Defaults().ConstructMerge({from.x, from.y}, to));
    if (to != from.XY()) PlayVFX(skin->mergeTrail);

    if (diesWhileMerging) {
        if (bonus) bonus->Merge();
        // The "damage" clip may be longer or shorter than the flight; the view waits for both.
        return ActionScheduler.AddAction("merged", DeltaTime(mergingTimeMs), [this] { isMoveOver = true; });
    }
    const bool isCollected = collecting->CollectionInProgress();
    // Tells the flight to the goal how far the merge shifts the piece: from (3, 2) to (5, 2) the
    // delta is (-2, 0). OnInit() sets it back to zero.
    collecting->SetTargetDelta({from.x - to.x, from.y - to.y});
    const Engine::Ref<CellObjectView> bonusView(bonus);
    // With a merging time of 200 and an extra delay of 50, the bonus appears after 250 ms if the
    // piece is collected, otherwise after 200.
    ActionScheduler.AddAction("merged", DeltaTime(mergingTimeMs + (isCollected ? delayBonusMergeForCollectMs : 0)),
                              [this, bonusView, isCollected] {
                                  if (bonusView) bonusView->Merge();
                                  // OnCollectAfter() ends a collected piece.
                                  if (isCollected) return;
                                  isMoveOver = true;
                                  // It was set to true for the flight; left so, the view would
                                  // finish before "force_destroy" has played.
                                  isClipOver = false;
                                  PlayLastClip("force_destroy");
                              });
}

void ChipView::OnCollectBefore() {
    // The "collect" clip is optional and isn't waited for. The arrival, reported by
    // OnCollectAfter(), decides when the view may finish.
    isClipOver = true;
    isMoveOver = false;
    if (art->Length("collect") > DeltaTime::Zero) Play(AnimationMode::SetTrack, "collect");
    collectTrail = PlayVFX(skin->collectTrail, nullptr, false);
    Sorter.SetCollect();
}

void ChipView::OnCollectAfter() {
    // Hides the piece at the goal while remaining actions run out; SetColor() puts a sprite back
    // at the next OnInit().
    sprite->sprite = nullptr;
    isClipOver = isMoveOver = true;
    SetCounted();
    PlayShared("CollectFinished");
    Release(collectTrail);
}

void ChipView::OnUpdate(DeltaTime dTime) {
    constexpr DeltaTime MaxBonusWait(100);
    CellObjectView::OnUpdate(dTime);
    if (matchAwaitingBonus) {
        bonusWait += dTime;
        // Checked before the time limit, so a bonus that appears in the last update still counts.
        // With frames of 40 ms the wait adds up to 40, 80 and 120, and the third update gives up.
        if (matchAwaitingBonus->BonusObserver()) {
            FlyToBonus(*std::exchange(matchAwaitingBonus, nullptr));
        } else if (bonusWait > MaxBonusWait) {
            matchAwaitingBonus = nullptr;
            // isMoveOver is still true from OnDied(), so the end of the clip is enough to finish.
            // A piece that dies while merging has started its clip already.
            if (!diesWhileMerging && !collecting->CollectionInProgress()) DieInPlace();
        }
    }
    if (isClipOver && isMoveOver && !ActionScheduler.HasActions()) Finish();
}

void ChipView::OnBeforeDestroy() {
    // This connection isn't part of `events`, and WindShake() takes it as a sign that a last clip
    // plays.
    lastClipEvents.Disconnect();
    isHeld = false;    // a lightning may call LightningVibrateEnd() later
    art->CleanState(); // for the next piece that uses this view
    for (Effect* effect : {&swapTrail, &hintEffect, &collectTrail, &lightning}) Release(*effect);
    CellObjectView::OnBeforeDestroy();
}

bool ChipView::OutlivesObject() const {
    // A piece that was replaced has neither a hit nor a flight to the goal, so its view doesn't
    // stay for a death animation.
    return Observer().IsDead() && (LastHit() || collecting->CollectionInProgress());
}

} // namespace Puzzle::Match3
