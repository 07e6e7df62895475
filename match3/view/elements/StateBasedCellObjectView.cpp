/*
 * Shows an element by its health, as a state machine driven by the ends of clips. ShowHit() queues
 * the health after each hit, Continue() plays the hit at the front, and OnAnimationFinished()
 * removes it, updates the look and continues until the queue is empty and the element rests. While
 * the state is Damaged, the queue is not empty and its front is the hit on show. Taps, highlights
 * and swaying are reactions that mostly need a resting element, and hits wait behind them unless
 * they are to be shown at once. Leaving is final until the next OnInit().
 */
#include "match3/view/elements/StateBasedCellObjectView.h"

#include "base/Random.h"
#include "engine/app/Application.h"
#include "engine/drawing/Sprite.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Text.h"
#include "match3/rules/board/Handling.h"
#include "match3/rules/elements/Appear.h"
#include "match3/rules/elements/CellParameters.h"
#include "match3/rules/elements/Health.h"
#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/binding/GameViewBinding.h"
#include "match3/view/binding/ViewContext.h"
#include "match3/view/pieces/Collecting.h"

#include <algorithm>

namespace Puzzle::Match3 {

namespace {

constexpr DeltaTime BlowTime(50); // from the start of a hit's clip

void ShowSprite(const Engine::Ref<Engine::SpriteRenderer>& renderer, std::shared_ptr<Engine::Sprite> sprite) {
    if (renderer) renderer->sprite = std::move(sprite);
}

} // namespace

void GradeData::Describe(Base::Fields& f) {
    FIELDS(f, sprite, editorSprite, back, shadow, damageFx, aura, tapFx, idle, tap, spawned, sway, damage, wind, hidden,
           appear, glint, highlight, glow, die);
    f("variants", variants, {.count = 0});
}

bool GradeData::Glints() const {
    // Variants count too, so a view may glint although its chosen variant doesn't; Activate()
    // copes with an empty clip.
    return glint || !highlight.clipName.empty() || std::ranges::any_of(variants, &GradeData::Glints);
}

void StateBasedCellObjectView::Describe(Base::Fields& f) {
    CellObjectView::Describe(f);
    FIELDS(f, grades, firstHealth, art, sprite, back, shadowPart, below, shadowBelow, hits, changesAtOnce, canHide,
           ignoresBoardMask, standsFirm, swaysAfterFalls, tapPauseMs, pausesAtRest, risesWhenTouched, goesAfterMs,
           healthText, pastimes, burst, dust);
    toGoal.Describe(f);
}

void StateBasedCellObjectView::BuildViewComponents(ViewComponents& components) {
    CellObjectView::BuildViewComponents(components);
    components.push_back(toGoal.MakeFlight());
}

void StateBasedCellObjectView::OnFirstInit() {
    CellObjectView::OnFirstInit();
    // Other methods take the first and last grade without a check, and GradeOf() clamps to the
    // last index, so there must be at least one.
    if (grades.empty()) grades.emplace_back();
}

void StateBasedCellObjectView::OnInit() {
    CellObjectView::OnInit();
    state = State::Resting;
    pendingHealths.clear();
    lastDamage.reset();
    // Health() reads this component, so it has to be found before the next line.
    healthComponent = Observer().GetComponent<IHealthCellObjectComponent>();
    health = Health();
    if (healthComponent)
        events +=
            healthComponent->DamageApplied.Subscribe([this](const auto&, const Damage& damage) { OnDamaged(damage); });
    events += art->OnAnimationFinished.Subscribe([this](int, const std::string& clip) {
        // The idle clip ending at rest is no event: Continue() would only start it again. With
        // pastimes it does count, because then the next one is drawn.
        const bool isAtRest = state == State::Resting && pastimes.empty() && clip == CurrentGrade().idle.clipName;
        if (!isAtRest) OnAnimationFinished(); // the art may leave its idle clip by itself
    });
    events += Observer().Died.Subscribe([this] { OnDied(); });
    nextTap = Time();
    isEndSoundPlayed = false;
    // ShowGrade() and Rest() both look up the variant, so it is drawn first. WaitToAppear() comes
    // after them, since its clip has to replace the resting one.
    ChooseVariant();
    ShowGrade();
    Rest();
    WaitToAppear();
    if (Glints()) Context().Inaction().AddObject(Observer().Class(), *this);
}

bool StateBasedCellObjectView::CanSelect() const {
    const Cell* cell = Observer().Owner();
    const auto* parameters = cell ? cell->GetComponent<IParametersComponent>() : nullptr;
    // Only the topmost tapable object of a cell can be selected, and none without a cell.
    return parameters && parameters->FindTopObject<TapableFeatureParameter>() == &Observer();
}

void StateBasedCellObjectView::Activate() {
    if (!IsAtRest()) return;
    const GradeData& grade = CurrentGrade();
    PlayVFX(grade.glint);
    // Without a clip the state must not change, because the end of a clip is what leads out of
    // Reacting.
    if (grade.highlight.clipName.empty()) return;
    state = State::Reacting;
    Play(grade.highlight);
}

bool StateBasedCellObjectView::Glints() const { return std::ranges::any_of(Grades(), &GradeData::Glints); }

void StateBasedCellObjectView::StopGlinting() {
    if (Glints()) Context().Inaction().RemoveObject(Observer().Class(), *this);
}

void StateBasedCellObjectView::WaitToAppear() {
    const auto* appear = Observer().GetComponent<IAppearCellObjectComponent>();
    if (!appear || !appear->IsNeedAppear()) return;
    // In this state the element is not at rest, so a hit normally waits in the queue until the
    // clip of its appearance ends.
    state = State::Hidden;
    Play(CurrentGrade().hidden);
    events += appear->StartAppear.Subscribe([this](auto&&...) {
        state = State::Appearing;
        Play(CurrentGrade().appear);
    });
}

void StateBasedCellObjectView::OnBeforeDestroy() {
    StopGlinting();
    toGoal.OnViewEnds();
    // The aura is attached to the art, so it is released before the art is cleaned.
    ShowAura(nullptr);
    art->CleanState();
    CellObjectView::OnBeforeDestroy();
}

const GradeData& StateBasedCellObjectView::GradeOf(int ofHealth) const {
    // Health beyond the grades uses the nearest one. With firstHealth 1 and three grades, number 5
    // gives index 4, which is clamped to 2, and number 0 gives -1, which becomes 0.
    const int lastIndex = static_cast<int>(Grades().size()) - 1;
    return VariantOf(Grades()[static_cast<std::size_t>(std::clamp(GradeNumber(ofHealth) - firstHealth, 0, lastIndex))]);
}

void StateBasedCellObjectView::ChooseVariant() {
    // One large number serves all grades, whatever their count of variants; VariantOf() reduces it
    // to the range of each.
    variant = static_cast<std::size_t>(Engine::App().random.Integer(0, 1 << 16));
}

const GradeData& StateBasedCellObjectView::VariantOf(const GradeData& grade) const {
    // Index 0 stands for the grade itself. With three variants and the number 10, 10 % 4 is 2,
    // which selects variants[1].
    const std::size_t index = variant % (grade.variants.size() + 1);
    return index ? grade.variants[index - 1] : grade;
}

// The state is tested first because the queue may be empty in any other.
bool StateBasedCellObjectView::ShowsLastHit() const { return state == State::Damaged && pendingHealths.front() < 1; }

const GradeData& StateBasedCellObjectView::CurrentGrade() const {
    // `health` keeps its old value while the last hit plays, so the first grade is taken directly.
    return ShowsLastHit() ? VariantOf(Grades().front()) : GradeOf(health);
}

/// Returns the look whose effect and clip show the current hit. Elements that take several hits with their first look
/// play its effect only for the last one.
const GradeData& StateBasedCellObjectView::GradeOfHit() const {
    // With firstHealth 1, a hit at health 1 that isn't the last looks up 2 instead, so the effect
    // of the first grade is kept for the end.
    return ShowsLastHit() || !Grades().front().damageFx ? CurrentGrade() : GradeOf(std::max(health, firstHealth + 1));
}

const MeshAnimation& StateBasedCellObjectView::RestingAnimation() const {
    if (pastimes.empty()) return CurrentGrade().idle;
    return pastimes[static_cast<std::size_t>(Engine::App().random.Integer(0, static_cast<int>(pastimes.size())))];
}

const std::shared_ptr<Engine::Sprite>& StateBasedCellObjectView::LookOf(const GradeData& grade) const {
    return Context().IsEditor() && grade.editorSprite ? grade.editorSprite : grade.sprite;
}

void StateBasedCellObjectView::ShowBody(const std::shared_ptr<Engine::Sprite>& newSprite) {
    // A grade without a sprite leaves the former body in place, whereas ShowLook() empties the
    // back and the shadow.
    if (newSprite && sprite) sprite->sprite = newSprite;
}

void StateBasedCellObjectView::ShowOnlyBody() {
    ShowAura(nullptr);
    art->CleanState();
    for (const auto& renderer : {below, shadowBelow, back, shadowPart}) ShowSprite(renderer, nullptr);
    ShowBody(Grades().back().sprite);
}

void StateBasedCellObjectView::ShowLook(const GradeData& grade) {
    ShowBody(LookOf(grade));
    ShowSprite(back, grade.back);
    ShowSprite(shadowPart, grade.shadow);
}

void StateBasedCellObjectView::ShowGrade() {
    ShowLook(CurrentGrade());
    // A number below firstHealth turns into a huge unsigned value and fails the size check, so
    // nothing is shown below. The same holds at health 1, where no further look follows.
    const auto next = static_cast<std::size_t>(GradeNumber(health - 1) - firstHealth);
    const GradeData* nextGrade = health > 1 && next < Grades().size() ? &VariantOf(Grades()[next]) : nullptr;
    ShowSprite(below, nextGrade ? LookOf(*nextGrade) : nullptr);
    ShowSprite(shadowBelow, nextGrade ? nextGrade->shadow : nullptr);
    ShowHealth();
    ShowAura(&CurrentGrade());
    InvalidatePose();
}

void StateBasedCellObjectView::ShowAura(const GradeData* grade) {
    // ShowGrade() runs often, and an unchanged grade must not restart its aura. Passing null just
    // releases it.
    if (std::exchange(auraOf, grade) == grade) return;
    Release(shownAura);
    if (grade) shownAura = PlayVFX(grade->aura, &art->Object(), false);
}

void StateBasedCellObjectView::ShowHealth() {
    if (healthText) healthText->SetText(std::to_string(Health()));
}

bool StateBasedCellObjectView::TryBeginTap() {
    const Time now = Game().Observer().CurrentTime();
    // The pause applies even at rest, and a pause of 0 turns this check off.
    if (tapPauseMs > 0 && now <= nextTap) return false;
    // With HitsShown::Newest a tap may interrupt a hit, unless it is the last one.
    const bool isBusy = state == State::Damaged && (hits != HitsShown::Newest || IsEnding());
    // A running tap or hit gives way only if the tap of the current grade also allows a restart.
    const bool canRestart = (state == State::Reacting || state == State::Damaged) && !isBusy;
    if (!IsAtRest() && !(canRestart && CurrentGrade().tap.isRestartAvailable)) return false;
    nextTap = now + DeltaTime(tapPauseMs);
    return true;
}

void StateBasedCellObjectView::Tap() {
    if (!TryBeginTap()) return;
    // Settles the interrupted hit first, so that it leaves the queue and the tap below uses the
    // look after it.
    if (state == State::Damaged) OnAnimationFinished();
    PlayOwn("Tap " + std::to_string(Health()));
    const GradeData& grade = CurrentGrade();
    PlayBeside(grade.tapFx, CellViewPosition());
    if (grade.tap.clipName.empty()) return;
    state = State::Reacting;
    if (risesWhenTouched) Sorter.SetTapAnimationOn();
    Play(grade.tap);
}

void StateBasedCellObjectView::PlayUnlessHit(const MeshAnimation& animation) {
    if (animation.clipName.empty()) return;
    if (state == State::Reacting) {
        // Ends the reaction without Continue(), which would start a resting clip or a queued hit.
        // The state then stays Resting during the new clip, so a hit can interrupt it.
        state = State::Resting;
        Sorter.SetTapAnimationOff();
    }
    if (IsAtRest()) Play(animation);
}

void StateBasedCellObjectView::OnSpawn() {
    const MeshAnimation& spawned = CurrentGrade().spawned;
    if (spawned.clipName.empty() || !IsAtRest()) return;
    state = State::Reacting;
    Play(spawned);
}

void StateBasedCellObjectView::WindShake() {
    if (!swaysAfterFalls || !IsAtRest()) return;
    state = State::Reacting;
    Play(CurrentGrade().wind);
}

void StateBasedCellObjectView::FailSwap(Direction direction) {
    if (!standsFirm) CellObjectView::FailSwap(direction);
}

/// Returns 0 for a dead element, because an element that grows back may have been healed when it died.
int StateBasedCellObjectView::Health() const {
    return healthComponent && !Observer().IsDead() ? healthComponent->Health() : 0;
}

void StateBasedCellObjectView::UpdateLook() {
    // A running hit brings the look up to date when its clip ends, and a leaving view keeps the
    // one it has.
    if (state == State::Damaged || state == State::Leaving) return;
    health = Health();
    ShowGrade();
    if (state == State::Reacting) return OnAnimationFinished(); // the new look ends the reaction
    if (IsAtRest()) Play(RestingAnimation());
}

void StateBasedCellObjectView::ShowHit(const Damage& damage) {
    // Suppose health falls from 3 to 2, 1 and 0 in quick succession. Each plays all three hits in
    // turn, Newest breaks off the running one for the latest, and First plays the one that came
    // first and lets the others be heard only.
    if (state == State::Leaving) return;
    lastDamage = damage;
    ShowHealth();
    if (hits == HitsShown::First) {
        PlayHitSound(Health());
        // The skipped health isn't lost: OnAnimationFinished() reads the current one in this mode.
        if (state == State::Damaged) return;
    }
    // With `goesAfterMs` the view may end before another animation does.
    const bool isShownAtOnce = hits == HitsShown::Newest || (goesAfterMs >= 0 && Health() < 1);
    // Except with Each, the queue thus holds one entry at most.
    if (hits != HitsShown::Each || isShownAtOnce) pendingHealths.clear();
    pendingHealths.push_back(Health());
    // During a reaction the hit waits, and OnAnimationFinished() gets to it through Continue().
    if (state == State::Resting || isShownAtOnce) Continue();
}

void StateBasedCellObjectView::SkipHit() {
    if (state != State::Damaged || pendingHealths.front() < 1) return;
    // Takes over the coming look early but leaves the entry in the queue, as the end of the clip
    // still has to remove it. The last hit can't be skipped.
    health = pendingHealths.front();
    ShowGrade();
}

void StateBasedCellObjectView::Rest() {
    Play(RestingAnimation());
    // Here the pause for taps counts from the return to rest, and no longer from the last tap.
    if (pausesAtRest) nextTap = Game().Observer().CurrentTime() + DeltaTime(tapPauseMs);
}

void StateBasedCellObjectView::Continue() {
    // The state isn't set on this path, so callers must have left Reacting or Damaged before.
    if (pendingHealths.empty()) return Rest();
    state = State::Damaged;
    if (changesAtOnce && hits == HitsShown::Newest) health = pendingHealths.front(); // also the clip
    Play(DamageAnimation());
    // Outside Newest, the clip above was still chosen by the old health, while the effect and the
    // look below follow the new one.
    if (changesAtOnce) health = pendingHealths.front();
    if (hits == HitsShown::First)
        PlayOwn("Felt"); // its sound was played on arrival
    else
        PlayHitSound(pendingHealths.front());
    PlayInMiddle(GradeOfHit().damageFx);
    if (ShowsLastHit()) {
        PlayInMiddle(dust);
        toGoal.OnUncovered();
    }
    if (changesAtOnce) ShowGrade();
    // The hit may be over or replaced before this runs, so ShowLookAfterHit() checks state and
    // queue again.
    ActionScheduler.AddAction("blow", BlowTime, [this] { ShowLookAfterHit(); });
}

/// The element looks damaged from the moment in which the clip squashes it most, and not only after the clip.
void StateBasedCellObjectView::ShowLookAfterHit() {
    if (state != State::Damaged || pendingHealths.empty() || pendingHealths.front() < 1) return;
    if (below) return; // the clip uncovers the next look
    // Drawn only here, so that ShowGrade() at the end of the clip shows the same variant and the
    // look doesn't change twice.
    ChooseVariant();
    ShowLook(GradeOf(pendingHealths.front()));
}

void StateBasedCellObjectView::OnAnimationFinished() {
    Sorter.SetTapAnimationOff();
    if (state == State::Leaving) return;
    // The state is Resting before any of the calls below, which may start the next hit or a
    // reaction.
    if (std::exchange(state, State::Resting) == State::Damaged) {
        // With Each, the look follows the hits one by one: if 2 and 1 are queued, it first shows 2
        // although the element already has 1.
        health = hits == HitsShown::Each ? pendingHealths.front() : Health();
        pendingHealths.erase(pendingHealths.begin());
        // Returns without Continue(), so that no resting clip plays on an element that is gone.
        if (health < 1) return LastHitShown();
        art->CleanState(); // the hit may have changed the art
        ShowGrade();
        DamageApplyFinished();
    }
    Continue();
}

// Finishing one clip can start the next queued hit, hence the loop. It ends because each round
// ends a reaction or removes one hit from the queue.
void StateBasedCellObjectView::SkipAnimations() {
    while (state == State::Reacting || state == State::Damaged) OnAnimationFinished();
}

void StateBasedCellObjectView::Leave() {
    if (state == State::Leaving) return;
    PlayEndSound();
    LeaveSilently();
}

void StateBasedCellObjectView::LeaveSilently() {
    // The last clip and a timer from OnDied() can both lead here; the exchange lets only the first
    // of them through to FatalDamageReceived().
    if (std::exchange(state, State::Leaving) == State::Leaving) return;
    pendingHealths.clear();
    FatalDamageReceived();
}

Engine::SceneObject* StateBasedCellObjectView::PlayInMiddle(const Engine::Ref<Engine::SceneObject>& effect) {
    return PlayAt(effect, art->Object().Position());
}

void StateBasedCellObjectView::PlayEndSound() {
    // Several paths ask for this sound, and the flag lets it through once until the next OnInit().
    if (!std::exchange(isEndSoundPlayed, true)) PlayOwn("Destroy");
}

void StateBasedCellObjectView::OnDied() {
    if (burst) ActionScheduler.AddAction("burst", DeltaTime(150), [this] { PlayInMiddle(burst); });
    if (hits == HitsShown::First) PlayEndSound();
    toGoal.OnDied();
    if (toGoal.FliesAtOnce() && toGoal.IsWanted()) {
        // The view leaves at once to fly to its goal, so the end of the hit's clip no longer
        // counts. This timer plays the sound at the moment when the clip would have ended.
        ActionScheduler.AddAction("breaks", art->DurationOf(DamageAnimation()), [this] {
            PlayEndSound();
            if (!toGoal.Flight().HasStarted()) toGoal.ShowCollected(); // the clip may have hidden the element
        });
        return LeaveSilently();
    }
    // A negative value means that no timer is set and the end of the last hit's clip ends the
    // view.
    if (goesAfterMs < 0) return;
    if (!toGoal.FliesAtOnce()) PlayEndSound();
    ActionScheduler.AddAction("goesAfterDeath", DeltaTime(goesAfterMs), [this] { LeaveSilently(); });
}

void StateBasedCellObjectView::FatalDamageReceived() {
    // If the flight to the goal starts, it takes over from here; otherwise the view finishes now.
    if (!toGoal.Start(lastDamage)) Finish();
}

bool StateBasedCellObjectView::IsEnding() const {
    // The whole queue is searched: with 2, 1 and 0 waiting, the view counts as ending while it
    // still shows the first hit.
    if (state == State::Leaving || std::ranges::any_of(pendingHealths, [](int ahead) { return ahead < 1; }))
        return true;
    if (goesAfterMs >= 0 && Observer().IsDead()) return true;
    return hits != HitsShown::Each && !pendingHealths.empty() && Health() < 1; // the current health counts then
}

bool StateBasedCellObjectView::SmartDestroy() {
    StopGlinting();
    if (CellObjectView::SmartDestroy()) return true;
    if (state == State::Hidden) Continue(); // the rules won't show it any more
    return false;
}

} // namespace Puzzle::Match3
