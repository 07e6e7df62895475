/*
 * Moves the views of bees, seekers and firework rockets along paths that the rules supply, and
 * shows fireballs, which just react to events. A flyer starts hidden, may wait in a fixed pose,
 * and then flies until it strikes. In each frame of the flight its position is the point on the
 * path plus the offsets of its animations, while the art turns towards the direction of the path.
 * The derived views decide when to call Fly(): a seeker at once, a rocket on an event of the rules
 * after it has waited in the box of its firework.
 */
#include "match3/view/bonuses/FlyerViews.h"

#include "engine/drawing/Sprite.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/particles/ParticleEffect.h"
#include "engine/scene/SceneObject.h"
#include "match3/rules/generators/Fireball.h"
#include "match3/rules/mechanisms/BeeHive.h"
#include "match3/rules/pieces/Cargo.h"
#include "match3/rules/pieces/Firework.h"
#include "match3/rules/pieces/Seeker.h"
#include "match3/rules/pieces/SeekerInstance.h"
#include "match3/view/animation/DefaultAnimations.h"
#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/binding/GameViewBinding.h"
#include "match3/view/binding/ViewContext.h"
#include "match3/view/pool/ObjectPool.h"

#include <algorithm>
#include <cmath>

namespace Puzzle::Match3 {

using Base::Vector3;

void FlyerView::Describe(Base::Fields& f) {
    CellObjectView::Describe(f);
    FIELDS(f, body, hit, aim, flightShadow, artAngle, beeAngleClamp, beeLerpSpeed, speed, size, launch, eyes,
           eyesClampX, eyesClampY, eyesLerpSpeed);
}

void FlyerView::OnInit() {
    CellObjectView::OnInit();
    hasStruck = isMirrored = false;
    angle = 0;
    body->SetActive(false);
    if (flightShadow.shade) flightShadow.shade->Object().SetActive(false);
    Sorter.SetActiveOn();
    if (const auto* bee = dynamic_cast<const IBeeProjectileCellObject*>(&Observer())) {
        speed = Defaults().beeFlight;
        // A bee at X = 5 with its target at X = 2 is mirrored. Without a target it keeps the side
        // that the art was drawn for.
        isMirrored = bee->Target() && bee->Target()->Position().X < CellPosition().X;
        Fly(bee->Path(), CellViewPosition(), bee->FlightTime());
        events += bee->Died.Subscribe([this] { Strike(); });
    }
}

// The position is stored in `start`, from which a later Fly() departs, so the flyer leaves its
// waiting place without a jump.
void FlyerView::WaitAt(Vector3 position, float degrees) {
    start = position;
    angle = degrees;
    body->SetActive(true);
    Wait();
}

// Called anew in each frame of waiting, so that animations copied from another view keep moving
// the flyer.
void FlyerView::Wait() {
    const TransformPose pose = AnimatedPose();
    Object().SetLocalPosition(start + pose.translate);
    body->SetLocalEuler(Vector3(0, 0, angle) + pose.rotate);
}

void FlyerView::Fly(std::shared_ptr<const IPath> path, Vector3 newOrigin, DeltaTime duration) {
    flight.Start(std::move(path), duration);
    Animator.AddAnimation("launch", RootLayer, std::make_shared<CurveBasedTransformAnimation>(launch, duration));
    origin = newOrigin;
    // A hidden body means that the flyer hasn't waited anywhere, so it departs from the first
    // point of the path. This has to stay after flight.Start(), which sets the path, and before
    // the body is shown.
    if (!body->IsActive()) start = origin + Vector3(flight.Position());
    body->SetActive(true);
    if (flightShadow.shade) flightShadow.shade->Object().SetActive(true);
    PlayBeside(aim, CellViewPosition());
    PlayOwn("Activate");
}

void FlyerView::OnUpdate(DeltaTime dTime) {
    constexpr float LeaveTime = 0.25f; // seconds in which it moves from its start position to the path
    CellObjectView::OnUpdate(dTime);
    // After the strike the view stays where it is while it fades.
    if (hasStruck) return;
    if (!flight.IsFlying()) return body->IsActive() ? Wait() : void();
    flight.Advance(dTime);
    // Falls from 1 to 0 during LeaveTime and is squared below. After 0.125 s it is 0.5, so a
    // quarter of the way back to `start` is still added; from 0.25 s on the flyer is on the path
    // itself.
    const float remaining = 1 - std::min(flight.FlownSeconds() / LeaveTime, 1.0f);
    const Vector3 position = origin + Vector3(flight.Position(speed));
    const TransformPose pose = AnimatedPose();
    Object().SetLocalPosition(position + (start - position) * (remaining * remaining) + pose.translate);
    // Only the scale of the pose is handed on. Its rotation counts while waiting, but in flight
    // the angle follows the path.
    OrientArt(dTime, pose.scale);
    flightShadow.Move(flight.Flown(), flight.Duration());
}

/// Returns the sum of all animations, including those copied from another view.
TransformPose FlyerView::AnimatedPose() const {
    TransformPose sum;
    // The translation of the root layer is included, because the callers overwrite the position of
    // the whole object and would lose it otherwise.
    for (const int layer : Animator.GetActiveLayers()) {
        TransformPose pose;
        Animator.TryGetTransform(pose, layer);
        sum.translate += pose.translate;
        if (layer == RootLayer) continue; // applied by the root already
        sum.scale = sum.scale * pose.scale;
        sum.rotate += pose.rotate;
    }
    return sum;
}

/// Rotates the art to the direction of the flight, within its limits, and scales it.
void FlyerView::OrientArt(DeltaTime dTime, Vector3 scale) {
    const Base::Vector2 direction = flight.Direction(speed);
    // The remainder lies between -180 and 180, so 350 becomes -10 and the limits apply to the
    // short way round. For mirrored art half a turn is taken off: a flight straight to the left,
    // 180 degrees, gives 0 if artAngle is 0, and the bee stays upright.
    const float targetAngle = std::remainder(AngleOf(direction) - artAngle - (isMirrored ? 180.0f : 0.0f), 360.0f);
    // With a speed of 5 and a frame of 0.02 s the art makes a tenth of the remaining turn. The
    // upper limit of 1 prevents it from turning too far in a long frame, and a speed of 0 means
    // turning at once.
    const float turnFraction = beeLerpSpeed > 0 ? std::min(dTime.FloatSeconds() * beeLerpSpeed, 1.0f) : 1;
    angle = Base::Mix(angle, beeAngleClamp.GetClampValue(targetAngle), turnFraction);
    scale *= size.At(flight.Progress());
    body->SetLocalEuler({0, 0, angle});
    body->SetLocalScale({isMirrored ? -scale.x : scale.x, scale.y, 1});
    if (eyes) MoveEyes(direction, dTime);
}

void FlyerView::MoveEyes(Base::Vector2 direction, DeltaTime dTime) {
    // The eyes are mirrored together with the body, so `ahead` is relative to the art: a mirrored
    // bee that flies to the left gets 1, like an unmirrored one that flies to the right.
    const float ahead = (direction.x > 0) != isMirrored ? 1.0f : -1.0f, up = direction.y > 0 ? 1.0f : -1.0f;
    // The clamp turns 1 or -1 into a limit of the range: with -0.1 to 0.1 the eyes go to 0.1 or
    // -0.1.
    const Vector3 target(eyesClampX.GetClampValue(ahead), eyesClampY.GetClampValue(up));
    eyes->SetLocalPosition(
        Base::Mix(eyes->LocalPosition(), target, std::min(dTime.FloatSeconds() * eyesLerpSpeed, 1.0f)));
}

void FlyerView::ShowStrike() {
    PlayBeside(hit);
    PlayStrikeSound();
}

void FlyerView::Strike() {
    if (std::exchange(hasStruck, true)) return;
    ShowStrike();
    FadeOut();
}

void FlyerView::OnBeforeDestroy() {
    // A view that is used again must not continue the old flight before Fly() is called.
    flight.Stop();
    CellObjectView::OnBeforeDestroy();
}

// --- seekers of old levels

void ShowCargo(const ICellObjectData* cargo, Engine::SceneObject& bomb, Engine::SceneObject& rocket) {
    // A null cargo makes all the casts null, which hides both the bomb and the rocket.
    const auto* line = dynamic_cast<const ColorlessSeekerCargoRocketCellObjectData*>(cargo);
    bomb.SetActive(dynamic_cast<const ColorlessSeekerCargoBombCellObjectData*>(cargo));
    rocket.SetActive(line);
    if (line) rocket.SetLocalEuler({0, 0, line->Line() == Direction::Vertical ? 90.0f : 0.0f});
}

const IColorlessSeekerInstanceCellObject& SeekerInstanceView::Seeker() const {
    return static_cast<const IColorlessSeekerInstanceCellObject&>(Observer());
}

void SeekerInstanceView::OnInit() {
    FlyerView::OnInit();
    ShowCargo(Seeker().Data().Cargo.get(), *bomb, *rocket);
    art->LaunchAnimation(AnimationMode::SetTrack, {"start", 0, true});
    art->LaunchAnimation(AnimationMode::SetNextTrack, {"fly"});
    // The flight ends early, so that the clip "explosion" is over when the rules remove the seeker.
    const DeltaTime time = std::max(Seeker().Time() - art->Length("explosion"), DeltaTime(1));
    // A seeker with 1000 ms and an explosion of 400 ms flies for 600 ms. The lower limit of 1 ms
    // keeps the duration above zero if the clip is longer than the whole time. The origin is
    // empty, so the points of the path are used as they are.
    Fly(Seeker().Path(), {}, time);
    ActionScheduler.AddAction("arrive", time, [this] {
        art->LaunchAnimation(AnimationMode::SetTrack, {"explosion", 0, true});
        // Not Strike(), which would also fade the view out while the clip "explosion" is still
        // playing.
        ShowStrike();
    });
}

/// Continues the animations of the seeker that has sent it.
void SeekerInstanceView::OnChangedCell() {
    FlyerView::OnChangedCell();
    const ICellObject* sender = Seeker().Base;
    // Without a sender, or if it has no view, the seeker keeps its own animations.
    const auto* view = sender ? dynamic_cast<CellObjectView*>(Game().Board().FindAnyCellObject(*sender)) : nullptr;
    if (view) Animator.CopyFrom(view->Animator);
}

void SeekerInstanceView::PlayStrikeSound() const {
    // The view of a dropped cargo plays its own sound when it gets its cell, so the seeker stays
    // silent.
    if (!Seeker().Data().Cargo) FlyerView::PlayStrikeSound();
}

void SeekerInstanceView::OnBeforeDestroy() {
    art->CleanState();
    FlyerView::OnBeforeDestroy();
}

// --- fireworks

void FireworkView::Describe(Base::Fields& f) {
    StateBasedCellObjectView::Describe(f);
    FIELDS(f, projectileSpawnPoints);
}

const Engine::SceneObject& FireworkView::GetSpawnTransform(int index) const {
    // The index is clamped: with three points, 5 gives the last one. Without points the object
    // itself serves as the place.
    const int lastIndex = static_cast<int>(projectileSpawnPoints.size()) - 1;
    return lastIndex < 0 ? Object() : *projectileSpawnPoints[static_cast<std::size_t>(std::clamp(index, 0, lastIndex))];
}

void FireworkView::FatalDamageReceived() { Finish(); }

void FireworkProjectileView::Describe(Base::Fields& f) {
    FlyerView::Describe(f);
    FIELDS(f, picture, looks);
}

void FireworkProjectileView::OnInit() {
    FlyerView::OnInit();
    const auto& rocket = static_cast<const IFireworkProjectileCellObject&>(Observer());
    // The looks repeat: with three of them, the rocket with index 4 gets the second. An empty list
    // leaves the picture of the template.
    if (!looks.empty()) picture->sprite = looks[static_cast<std::size_t>(rocket.Index()) % looks.size()];
    isInBox = false;
    events += rocket.OnAction.Subscribe([this, &rocket] {
        Fly(rocket.Path(), Game().Board().CellPositionToViewPosition(rocket.SourcePosition()), rocket.Duration());
        // The trail stops when the flight is over, while the strike waits for SmartDestroy().
        ActionScheduler.AddAction("stop_vfx", rocket.Duration(), [this] {
            for (auto* trail : Object().GetAllBelow<Engine::ParticleEffect>()) trail->Stop(false);
        });
    });
}

/// Called a little after the rocket has hit its target.
bool FireworkProjectileView::SmartDestroy() {
    Strike();
    return false;
}

/// Places the rocket in its box. The rules set the box only after the rocket has been created.
void FireworkProjectileView::OnUpdate(DeltaTime dTime) {
    FlyerView::OnUpdate(dTime);
    const auto& rocket = static_cast<const IFireworkProjectileCellObject&>(Observer());
    // The order matters: isInBox is set only when the box is known, so until then the check is
    // repeated in each frame. After that there is one attempt, even if the box has no view.
    if (!rocket.SourceFirework() || std::exchange(isInBox, true)) return;
    const auto* box = dynamic_cast<FireworkView*>(Game().Board().FindAnyCellObject(*rocket.SourceFirework()));
    if (!box) return;
    Animator.CopyFrom(box->Animator); // so that both sway together
    const Engine::SceneObject& point = box->GetSpawnTransform(rocket.Index());
    // The point is local to the box, so it is scaled like the pieces on the board: 0.5 at a scale
    // of 0.8 is 0.4 from the middle of the cell.
    WaitAt(box->CellViewPosition() + point.LocalPosition() * Context().CellObjectScale, point.LocalEuler().z);
}

// --- fireballs

void FireballView::Describe(Base::Fields& f) {
    CellObjectView::Describe(f);
    FIELDS(f, root, skins, colorless, bounce, strike, guardHit, delayAfterDieMs);
}

void FireballView::OnInit() {
    isDying = false;
    const auto& fireball = static_cast<const IColorlessFireballCellObject&>(Observer());
    const auto* colorSkin = FindOfColor(skins, fireball.Color());
    // A colour without a skin of its own gets `colorless`. The skin has to be there before the
    // base class is initialised and the first clip starts, because `art` is looked up inside it.
    skin = &Context().ObjectPool().GetObject(colorSkin ? **colorSkin : *colorless, *root);
    art = skin->GetBelow<IMeshAnimator>();
    OnFirstInit(); // again, to include the skin
    CellObjectView::OnInit();
    events += fireball.Collision.Subscribe([this](FireballCollisionType type) {
        PlayBeside(type == FireballCollisionType::LockBank   ? bounce
                   : type == FireballCollisionType::OpenBank ? strike
                                                             : guardHit);
        // The name of the enum value is the key of the sound, so renaming a value changes what is
        // looked up.
        PlayOwn(Base::NameOf(type));
    });
    events += fireball.Died.Subscribe([this] {
        isDying = true;
        art->LaunchAnimation(AnimationMode::SetTrack, {"stop"});
        // The view is kept for delayAfterDieMs, which leaves time for the clip "stop".
        ActionScheduler.AddAction("delay_die", DeltaTime(delayAfterDieMs), [this] { Finish(); });
    });
    Sorter.SetActiveOn();
    PlayOwn("Appear");
    art->LaunchAnimation(AnimationMode::SetTrack, {"start"});
    art->LaunchAnimation(AnimationMode::SetNextTrack, {"idle"});
}

void FireballView::OnBeforeDestroy() {
    // Has to come before the call of the base class, because `art` belongs to the skin and is no
    // longer this view's own afterwards.
    art->CleanState();
    CellObjectView::OnBeforeDestroy(); // returns the skin to the pool, too
}

} // namespace Puzzle::Match3
