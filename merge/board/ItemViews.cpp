/*
 * Animates the pictures of items and blockers and shows their state. A movement changes scale,
 * turn and position of the body inside the view, while Travel() takes a tween for the view as a
 * whole, so both can run together. Leaning adds an offset that ApplyMovement() works into the
 * body's position, and LateUpdate() places the shadow from the result. Items are refreshed from
 * the rules by Refresh(), which also plays an idle movement when no other one runs. The views are
 * pooled, so Created() has to reset what the last use left behind.
 */
#include "merge/board/ItemViews.h"

#include "base/Numbers.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/drawing/DrawingMoves.h"
#include "engine/drawing/Sprite.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/motion/Moves.h"
#include "engine/text/Text.h"
#include "engine/time/Clock.h"
#include "engine/ui/Image.h"
#include "match3/view/pool/ObjectPool.h"
#include "merge/rules/Generators.h"

#include <algorithm>
#include <cmath>

namespace MergeGame {

using Base::Vector3;

namespace {

void SetActive(const Engine::Ref<Engine::SceneObject>& object, bool active) {
    // Ignores missing parts and a state that is already right, so it can be called in each frame
    // for optional parts.
    if (object && object->IsActive() != active) object->SetActive(active);
}

/// Shows or hides a badge. It appears with an animation.
void ShowBadge(const Engine::Ref<Engine::SceneObject>& badge, bool isShown) {
    // The early return keeps a badge that is already shown from growing anew at each refresh.
    if (!badge || badge->IsActive() == isShown) return;
    badge->SetActive(isShown);
    if (!isShown) return;
    badge->SetLocalScale({0, 0, 1});
    Engine::ScaleTo(*badge, Vector3::One, 0.3f).SetEase({Engine::Ease::OutBack, 2.5f});
}

} // namespace

// --- movements

void AnimationSetConfig::Movement::Describe(Base::Fields& f) { FIELDS(f, seconds, width, height, turn, lift); }

const AnimationSetConfig::Movement& AnimationSetConfig::At(Moment moment) const {
    // Play() keeps the returned reference in its tween, so it must outlive the call. The fallback
    // for a moment without curves is therefore static, and entries of Movements must stay in place
    // while views move.
    static const Movement none;
    const auto found = Movements.find(moment);
    return found == Movements.end() ? none : found->second;
}

void AnimationSetConfig::Describe(Base::Fields& f) {
    FIELDS(f, Movements);
    f("FingerFollowAnimationConfig", FingerFollow)("ChangeCellAnimationConfig", ChangeCell)(
        "SpawnAnimationConfig", Spawn)("AlternativeSpawnAnimationConfig", AlternativeSpawn)(
        "HintAnimationConfig", Hint)("HintBlockerAnimationConfig", HintBlocker)("AcceleratorActivateAnimationConfig",
                                                                                Accelerated);
    FIELDS(f, MergeSourceMove, NewObjectSpawnDelay, WakingSeconds, HighlightDelay, HighlightSize, OrderedMarkFade);
}

// --- PieceView

void PieceView::Describe(Base::Fields& f) {
    FIELDS(f, animations, body, picture, shadow, mainSpriteRenderers, shadowSpriteRenderers, group, viewsData);
}

void PieceView::Created() {
    if (!group) group = &Object().GetOrAdd<Engine::SortingGroup>();
    // The offsets must be zero before ApplyMovement(), which uses leanOffset as the resting
    // position. The sorting group has to exist before SetRaised() sets its order.
    leanOffset = {}; // may be left from the last use
    lift = height = idleStrength = 0;
    ApplyMovement({}, 0);
    picture->color = Base::Color::White;
    SetRaised(false);
}

void PieceView::Destroyed() {
    // The tweens work on this view, so they must not run on after it is gone.
    for (Engine::Tween* tween : {&movement, &travelTween, &leanTween}) tween->Kill();
}

void PieceView::ApplySkin(MergeSkinType skin) {
    skinAnimations = nullptr;
    for (const SkinViewData& data : viewsData) {
        const bool isCurrent = data.SkinType == skin;
        for (const auto& root : data.roots) SetActive(root, isCurrent);
        // The first matching entry that has an animator wins. If there is none, skinAnimations
        // stays null.
        if (isCurrent && !skinAnimations) skinAnimations = data.animator.get();
    }
}

void PieceView::SetSprites(const std::string& sprite, const std::string& shadowSprite) {
    const auto icon = Engine::App().content.Load<Engine::Sprite>(sprite);
    // Without a sprite of its own, the shadow has the outline of the icon.
    const auto iconShadow = shadowSprite.empty() ? icon : Engine::App().content.Load<Engine::Sprite>(shadowSprite);
    picture->sprite = icon;
    if (shadow) shadow->sprite = iconShadow;
    for (const auto& renderer : mainSpriteRenderers)
        if (renderer) renderer->sprite = icon;
    for (const auto& renderer : shadowSpriteRenderers)
        if (renderer) renderer->sprite = iconShadow;
}

void PieceView::SetAlpha(float alpha) {
    // Includes hidden parts, so that one that is shown later has the same alpha. The old values
    // return when the object is pooled.
    for (auto* sprite : Object().GetAllBelow<Engine::SpriteRenderer>(Engine::Inactive::Too))
        Puzzle::Match3::SetUntilPooled(Object(), sprite->color.a, alpha);
}

void PieceView::SetRaised(bool raised) {
    isRaised = raised;
    group->SetOrder(raised ? 100 : 0);
    // A raised item must not keep a sideways offset from a hint. Lowering it puts the whole tree
    // back on layer 0.
    if (raised)
        StopLeaning();
    else
        Object().SetLayerOfTree(0);
}

void PieceView::StopLeaning() {
    leanTween.Kill();
    // Takes away just the lean and keeps what a running movement has added: a body at (0.1, 0.3)
    // with a lean of (0.1, 0) goes to (0, 0.3).
    body->SetLocalPosition(body->LocalPosition() - Vector3(leanOffset.x, leanOffset.y, 0));
    leanOffset = {};
}

void PieceView::StopHint() {
    StopLeaning();
    // Another movement, such as a landing, goes on. A hint is cut off, so the body has to be put
    // back to its resting pose.
    if (!movement || (lastMoment != Moment::Hint && lastMoment != Moment::Flutter)) return;
    movement.Kill();
    ApplyMovement({}, 0);
}

void PieceView::LateUpdate() {
    if (!shadow) return;
    // Eases between lying and raised: with a frame of 0.02 seconds, 28 percent of the remaining
    // way. The clamp keeps long frames from overshooting.
    height = Base::Mix(height, isRaised ? 1.0f : 0.0f, Base::Clamp01(14 * Engine::App().clock.Delta()));
    const float elevation = height + 2 * lift;
    Engine::SceneObject& shadowObject = shadow->Object();
    shadowObject.SetActive(body->IsActive());
    // What is left after lift and lean is the shift that ApplyCurves() makes for the height: a
    // body squashed to half its height gives -0.21. The shadow goes down with it, but a jump must
    // not move it this way.
    const float sinking = std::min(body->LocalPosition().y - lift - leanOffset.y, 0.0f); // of a small or squashed item
    // The higher the item, the farther and paler its shadow. At rest it lies at (0.05, -0.06) with
    // 0.3 of the picture's alpha; fully raised, with an elevation of 1, at (0.15, -0.26) with
    // 0.18.
    shadowObject.SetLocalPosition(
        {leanOffset.x + 0.05f + 0.1f * elevation, leanOffset.y + sinking - 0.06f - 0.2f * elevation, 0});
    shadowObject.SetLocalEuler(body->LocalEuler());
    const Base::Vector3 scale = body->LocalScale() * picture->Object().LocalScale().x;
    shadowObject.SetLocalScale({scale.x, scale.y, 1});
    shadow->color.a = picture->color.a * (0.3f - 0.12f * Base::Clamp01(elevation));
}

void PieceView::ApplyCurves(Engine::SceneObject& part, const AnimationSetConfig::Movement& curves, float progress,
                            Vector3 restPosition, float strength) {
    constexpr float Feet = 0.42f; // below the middle
    // Strength mixes between the resting size, at 0, and the curve, at 1. A missing curve means
    // the normal size; read as a value of 0 it would make the part vanish.
    const auto scaleAt = [=](const Base::Curve& curve) {
        return curve ? Base::Mix(1.0f, curve.At(progress), strength) : 1;
    };
    const float height = scaleAt(curves.height);
    part.SetLocalScale({scaleAt(curves.width), height, 1});
    // Scaling works around the middle, so the part is shifted to keep its feet in place: at half
    // height they would rise from -0.42 to -0.21, and the shift of -0.21 brings them back.
    part.SetLocalPosition(restPosition + Vector3(0, curves.lift.At(progress) * strength + (height - 1) * Feet, 0));
    part.SetLocalEuler({0, 0, curves.turn.At(progress) * strength});
}

void PieceView::ApplyMovement(const AnimationSetConfig::Movement& curves, float progress, float strength) {
    // Kept for LateUpdate(), which must tell a jump from a squash. The lean becomes visible
    // through the resting position below, so it needs a movement or an idle that is applied in
    // each frame.
    lift = curves.lift.At(progress) * strength;
    ApplyCurves(*body, curves, progress, {leanOffset.x, leanOffset.y, 0}, strength);
}

void PieceView::Play(Moment moment, float delay, float seconds) {
    // There is one movement at a time. Leave() and Beg() rely on the new tween being in `movement`
    // when this returns, as they attach their callbacks to it.
    movement.Kill();
    lastMoment = moment;
    idleStrength = 0;
    const auto& curves = Animations().At(moment);
    // Applied at once, so that the view doesn't stay in its old pose during the delay.
    ApplyMovement(curves, 0);
    // A time of 0 or less means the one from the config; Fly() and Settle() pass their own to
    // match the travel.
    movement = Engine::Over(seconds > 0 ? seconds : curves.seconds,
                            [this, &curves](float progress) { ApplyMovement(curves, progress); })
                   .SetEase(Engine::Ease::Linear)
                   .SetDelay(delay)
                   .TieTo(Object());
}

void PieceView::Travel(Engine::Tween newTravel) {
    travelTween.Kill();
    travelTween = std::move(newTravel);
}

void PieceView::Lean(Base::Vector2 direction, const LeanAnimationConfig& config, float delay) {
    leanTween.Kill();
    // Only the config decides how far it leans: with 0.1 cells, a direction of (3, 4) gives (0.06,
    // 0.08). A curve for the way takes precedence over the swinging punch.
    const Base::Vector2 amplitude = direction.Normalized() * config.cells;
    const auto swing = [this, amplitude, config](float progress) {
        leanOffset = amplitude * (config.way ? config.way.At(progress)
                                             : Engine::PunchAt(progress, config.seconds, config.swings, 0));
    };
    leanTween = Engine::Over(config.seconds, swing).SetEase(Engine::Ease::Linear).SetDelay(delay).TieTo(Object());
}

// Goes below the usual order of 0, so that the view of the next stage covers this one.
void PieceView::StepBack() { group->SetOrder(-1); }

void PieceView::Leave(Moment moment, float delay, std::function<void()> onGone) {
    Play(moment, delay);
    movement.OnComplete([this, onGone = std::move(onGone)] {
        // The view is back in the pool when onGone runs, so the callback must not use it.
        // BoardView looks up the current view by id instead.
        Puzzle::Match3::DestroyWithPool(Object());
        if (onGone) onGone();
    });
}

// --- items

void ObjectView::Describe(Base::Fields& f) {
    PieceView::Describe(f);
    FIELDS(f, sleep, energy, clock, hand, sector, crown, bubble, glow, ready, meal, mealBottom, mealTop, activeView,
           inactiveView, accumulatingView, viewSpriteRenderers, indicators, debugStageNumber, disableTimerOnInactive,
           lerpFactor, boostDuration, boostDelay);
}

void ObjectView::Created() {
    PieceView::Created();
    // Views are reused: resets what belonged to the last item.
    burstTween.Kill();
    secondsUntilReady = 0;
    // Hides them without an animation, so that a later ShowBadge() finds them inactive and lets
    // them grow in.
    for (const auto& badge : {energy, clock, bubble, glow, ready, sleep, mealBottom, mealTop}) SetActive(badge, false);
}

void ObjectView::Show(const ObjectLogic& item) {
    ApplySkin(item.Board.Config.SkinType);
    SetSprites(item.Skin().icon, item.Skin().iconShadow);
    SetActive(crown, item.IsFinalStage());
    if (debugStageNumber) debugStageNumber->SetText(std::to_string(item.Stage() + 1));
    // Sets the state at once, so that a new view doesn't show its template's state until the next
    // update.
    Refresh(item);
}

void ObjectView::Refresh(const ObjectLogic& item) {
    try {
        SetState(item);
    } catch (...) {
        // Names the object for the log and passes the exception on; the error is not swallowed.
        Engine::Log::Error("SHIT ON " + Object().Name());
        throw;
    }
}

void ObjectView::SetState(const ObjectLogic& item) {
    const auto* generator = item.Get<GeneratorAddon>();
    // An item without a generator counts as active, so it is not shown as resting.
    const auto state = generator ? generator->GetState() : GeneratorAddon::State::Active;
    const BlockerLogic* const blocker = item.Cell ? item.Cell->ChildBlocker : nullptr;
    // This also counts down the waking time, so it has to run once per refresh, before the
    // conditions that depend on it.
    const bool isResting = IsResting(item, state == GeneratorAddon::State::Inactive);
    const bool isReady = generator && state == GeneratorAddon::State::Active && !isResting && !blocker;
    const auto hiding = blocker ? blocker->StageConfig().objectHideActionType : ObjectHideActionType::None;
    const bool isTinted = hiding == ObjectHideActionType::Tint,
               isDisabled = state == GeneratorAddon::State::ForceDisabled;
    ShowBadge(energy, isReady && generator->Settings().spawnEnergyCost > 0);
    SetActive(ready, generator && !isDisabled && !isTinted);
    for (const auto& indicator : indicators) SetActive(indicator, !isDisabled && !isTinted);
    // Null hides the clock, which also happens when the item has no timed generator.
    UpdateClock(isResting && !blocker && !disableTimerOnInactive ? item.Get<TimedGeneratorAddon>() : nullptr);
    // The bubble is only switched on here. Switching it off as soon as the item is free would cut
    // short BurstBubble(), which hides it at the end.
    if (item.IsBubbled()) ShowBadge(bubble, true);

    const auto* piggy = item.Get<MultiMergeAddon>();
    SetActive(meal, piggy);
    if (piggy) ShowFeedingProgress(piggy->GetTargetsPercents());

    SetActive(body.Get(), hiding != ObjectHideActionType::Disable);
    // A view without an accumulating part shows a piggy that isn't full like other items, through
    // the active or inactive part.
    const bool isHungry = accumulatingView && piggy && piggy->GetTargetsPercents() < 1;
    SetActive(accumulatingView, isHungry);
    SetActive(activeView, !isResting && !isHungry);
    SetActive(inactiveView, isResting && !isHungry);
    // A resting item is darkened only if it has no inactive part to show that it rests. A tint
    // from a blocker darkens it in both cases.
    const bool isDarkened = isTinted || (isResting && !inactiveView);
    const Base::Color color = isDarkened ? Base::Color{0.8f, 0.8f, 0.88f, 1} : Base::Color::White;
    // Changes the colour but keeps the alpha, which SetAlpha() may have lowered.
    picture->color = color.WithAlpha(picture->color.a);
    for (const auto& sprite : viewSpriteRenderers)
        if (sprite) sprite->color = color.WithAlpha(sprite->color.a);
    const bool isPassive = blocker || isDisabled;
    SetActive(sleep, !isPassive && isResting && item.Get<SpawnerMultiMergeableAddon>());
    // An idle would overwrite the pose of a running movement, and a held item stays still.
    if (!movement && !IsRaised()) PlayIdleMovement(item, isReady, isPassive);
}

void ObjectView::ShowFeedingProgress(float progress) {
    constexpr float Begun = 0.1f, AlmostFull = 0.8f;
    // The layers add up: a progress of 0.5 shows the bottom one, 0.8 or more shows both.
    ShowBadge(mealBottom, progress >= Begun);
    ShowBadge(mealTop, progress >= AlmostFull);
}

bool ObjectView::IsResting(const ObjectLogic& item, bool isInactive) {
    if (isInactive)
        secondsUntilReady = item.Get<DelayedSpawnerAddon>() ? 0 : Animations().WakingSeconds;
    else
        secondsUntilReady -= Engine::App().clock.Delta();
    return isInactive || secondsUntilReady > 0;
}

void ObjectView::UpdateClock(const TimedGeneratorAddon* generator) {
    if (!clock) return;
    // A clock that appears starts at the true progress instead of sweeping there from an old
    // value.
    if (generator && !clock->IsActive()) shownProgress = generator->Progress();
    ShowBadge(clock, generator);
    if (!generator) return;
    // While a boost runs, its tween alone moves the shown progress; mixing as well would pull it
    // ahead of the animation.
    if (!clockTween)
        shownProgress =
            Base::Mix(shownProgress, generator->Progress(), Base::Clamp01(lerpFactor * Engine::App().clock.Delta()));
    // A progress of 0.25 turns the hand by -90 degrees, a quarter clockwise.
    if (hand) hand->SetLocalEuler({0, 0, -360 * shownProgress});
    if (sector) sector->SetFillAmount(shownProgress);
}

void ObjectView::BoostClock(const TimedGeneratorAddon& generator) {
    if (!clock || !clock->IsActive()) return;
    clockTween.Kill();
    // The target is read now, so the generator must already have its boosted progress. The sweep
    // starts from what is shown, and the punch below lasts as long as delay and sweep together.
    clockTween = Engine::Animate([this] { return shownProgress; }, [this](float progress) { shownProgress = progress; },
                                 generator.Progress(), boostDuration)
                     .SetEase(Engine::Ease::InCubic)
                     .SetDelay(boostDelay)
                     .TieTo(Object());
    Engine::PunchScale(*clock, {0.45f, 0.45f, 0}, boostDelay + boostDuration, 4, 0);
}

/// Generators and badges move all at the same time, other items in a wave that goes over the board. After another
/// movement an idle begins softly, and it fades out before another idle.
void ObjectView::PlayIdleMovement(const ObjectLogic& item, bool isReady, bool isPassive) {
    const auto phaseOf = [](const AnimationSetConfig::Movement& idle, float offset) {
        // Phases come from the common clock, so views with the same idle stay in step whenever
        // they were created. Taking the floor keeps negative values in range: -0.35 becomes 0.65.
        // The minimum avoids a division by zero.
        const double cycles = Engine::App().clock.RealSinceStart() / std::max(idle.seconds, 0.1f) + offset;
        return static_cast<float>(cycles - std::floor(cycles));
    };
    const Moment wanted = isPassive                     ? Moment::Passive
                          : isReady                     ? Moment::Idle
                          : item.Get<MultiMergeAddon>() ? Moment::Sleep
                                                        : Moment::Breathe;
    constexpr float FadeSeconds = 0.2f;
    const float change = Engine::App().clock.Delta() / FadeSeconds;
    // Fades in 0.2 seconds, so a frame of 0.05 changes the strength by 0.25. The idle is exchanged
    // at strength 0, where the body is at rest and the change can't be seen. Play() sets 0 too, so
    // an idle after it begins there.
    idleStrength = Base::Clamp01(idleStrength + (lastMoment == wanted ? change : -change));
    if (idleStrength == 0) lastMoment = wanted;
    const auto& idle = Animations().At(lastMoment);
    const Base::Vector2 position = item.Cell ? item.Cell->Center() : Base::Vector2();
    // Items farther to the right or higher up lag behind: a position of (3, 2) gives -0.35 of a
    // cycle.
    const float offset = lastMoment == Moment::Idle ? 0 : -0.07f * (position.x + position.y);
    ApplyMovement(idle, phaseOf(idle, offset), idleStrength);
    const auto& badgeMovement = Animations().At(Moment::Badge);
    for (const auto& badge : {energy, clock})
        if (badge && badge->IsActive()) badge->SetLocalEuler({0, 0, badgeMovement.turn.At(phaseOf(badgeMovement, 0))});
}

void ObjectView::SetHighlighted(bool highlighted) {
    if (!glow || std::exchange(isHighlighted, highlighted) == highlighted) return;
    // A shrinking that still runs would hide the glow at its end, even if the item has become the
    // target again.
    glowTween.Kill();
    group->SetOrder(highlighted ? -1 : IsRaised() ? 100 : 0); // the glow must lie behind the items around it
    if (highlighted) {
        glow->SetActive(true);
        glow->SetLocalScale({0, 0, 1});
        const float size = Animations().HighlightSize;
        glowTween = Engine::ScaleTo(*glow, {size, size, 1}, 0.2f)
                        .SetEase(Engine::Ease::OutBack)
                        .SetDelay(Animations().HighlightDelay);
    } else {
        glowTween = Engine::ScaleTo(*glow, {0, 0, 1}, 0.15f).OnComplete([this] { glow->SetActive(false); });
    }
}

void ObjectView::BurstBubble() {
    constexpr float Seconds = 1;
    // Does nothing if the bubble is already bursting, so the fade isn't started twice.
    if (!bubble || !bubble->IsActive() || burstTween) return;
    for (auto* part : bubble->GetAllBelow<Engine::SpriteRenderer>()) {
        Puzzle::Match3::SetUntilPooled(Object(), part->color,
                                       part->color); // restores the colour for the next use
        Engine::FadeTo(*part, 0, Seconds).SetEase(Engine::Ease::OutExpo);
    }
    burstTween = Engine::ScaleTo(*bubble, {1.5f, 1.5f, 1}, Seconds).SetEase(Engine::Ease::OutExpo).OnComplete([this] {
        bubble->SetActive(false);
    });
}

// --- blockers

void BlockerView::Describe(Base::Fields& f) {
    PieceView::Describe(f);
    FIELDS(f, lock, openLock, level, light);
}

void BlockerView::PlayUnlockAnimation() {
    // Blockers that show no lock have nothing to open.
    if (!lock || !lock->IsActive()) return;
    const auto& curves = Animations().At(Moment::Unlock);
    // The open lock takes the place of the closed one and moves around its position, which stays
    // readable while the lock is hidden.
    lock->SetActive(false);
    if (!openLock) return;
    openLock->SetActive(true);
    Engine::Animate(
        [] { return 0.0f; },
        [this, &curves](float progress) { ApplyCurves(*openLock, curves, progress, lock->LocalPosition()); }, 1.0f,
        curves.seconds)
        .SetEase(Engine::Ease::Linear)
        .TieTo(*openLock)
        .OnComplete([this] { openLock->SetActive(false); });
}

void BlockerView::Show(const BlockerLogic& blocker) {
    ApplySkin(blocker.Board.Config.SkinType);
    const SkinsData& skin = blocker.Config.GetSkinsData(blocker.Stage(), blocker.Board.Config.SkinType);
    SetSprites(skin.icon, skin.iconShadow);
    // Webs and blockers without an unlock level have no lock, so the level text is left alone for
    // them.
    const bool isLocked = blocker.UnlockLevelIndex > 0 && !blocker.IsWeb();
    SetActive(lock, isLocked);
    SetActive(openLock, false);
    if (isLocked && level) level->SetText(std::to_string(blocker.UnlockLevelIndex));
    SetActive(light, blocker.IsHighlighted());
    // The first movement starts at once; the configured delay applies from then on.
    if (blocker.IsHighlighted()) Beg(blocker.Board.Config.BlockersShakeAnimationsDelay, 0);
}

void BlockerView::Beg(float interval, float delay) {
    Play(Moment::Beg, delay);
    // The interval counts from start to start: 5 seconds with a movement of 1 leave a pause of 4.
    // If the movement is longer than the interval, it repeats without a pause. The chain goes on
    // until another movement replaces this one or the view goes.
    movement.OnComplete([this, interval] { Beg(interval, std::max(interval - Seconds(Moment::Beg), 0.0f)); });
}

} // namespace MergeGame
