/*
 * Moves a helicopter from its cell to its target and animates it in one of two styles. SetOff()
 * starts a path; while time remains, OnUpdate() calls Fly(), which advances the path, passes the
 * remaining time to the animations and calls Arrive() when none is left. Without cargo,
 * HelicopterFlyTransformAnimation supplies size and tilt of the craft. With cargo, Swing() applies
 * the poses of CargoRotateAnimationController to craft and cargo. Both animations need Begin()
 * before a flight, and plan their ending from the remaining time, so they adapt when a new target
 * changes it.
 */
#include "match3/view/bonuses/HelicopterView.h"

#include "engine/drawing/Renderer.h"
#include "engine/scene/PartOf.h"
#include "engine/scene/SceneObject.h"
#include "match3/rules/pieces/Cargo.h"
#include "match3/rules/pieces/Helicopter.h"
#include "match3/rules/pieces/Seeker.h"
#include "match3/view/animation/TransformAnimations.h"
#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/binding/GameViewBinding.h"
#include "match3/view/binding/ViewContext.h"
#include "match3/view/bonuses/FlyerViews.h"

#include <algorithm>
#include <cmath>

namespace Puzzle::Match3 {

using Base::Curve;
using Base::Vector3;

// --- without cargo

void HelicopterFlyTransformAnimation::Describe(Base::Fields& f) {
    FIELDS(f, liftUpMilliseconds, liftDownMilliseconds, liftCurve, angleSpeed, maxAngle, maxSpeed, angleCurve);
}

void HelicopterFlyTransformAnimation::Begin() {
    lift = maxLift = angle = targetAngle = 0;
    // Without this, the first step of a new flight would take its speed from the place where an
    // earlier one ended.
    lastPosition.reset();
}

void HelicopterFlyTransformAnimation::Update(DeltaTime dTime, DeltaTime remaining, Base::Vector2 position) {
    UpdateLift(dTime, remaining);
    UpdateAngle(dTime.FloatSeconds(), position);
}

// The height grows with time but is capped by the time left, so a short flight turns around early.
// With 1000 ms for each direction and a flight of 1500 ms, it rises to 0.75 after 750 ms, then
// follows the cap down to 0. `maxLift` keeps the 0.75.
void HelicopterFlyTransformAnimation::UpdateLift(DeltaTime dTime, DeltaTime remaining) {
    const auto fraction = [](DeltaTime time, int total) {
        return static_cast<float>(time.Milliseconds()) / static_cast<float>(std::max(total, 1));
    };
    const float liftLimit = std::clamp(fraction(remaining, liftDownMilliseconds), 0.0f, 1.0f);
    lift = std::min(lift + fraction(dTime, liftUpMilliseconds), liftLimit);
    maxLift = std::max(maxLift, lift);
}

void HelicopterFlyTransformAnimation::UpdateAngle(float seconds, Base::Vector2 position) {
    constexpr float MinDistance = 1e-5f;
    // The first position gives no speed, and a step without time would divide by zero. In these
    // cases, and when it hardly moves, the last target angle stays.
    if (lastPosition && seconds > 0 && (position - *lastPosition).Length() >= MinDistance) {
        const float speed = (position.x - lastPosition->x) / seconds;
        // Flying right gives a negative angle, flying left a positive one. At half of `maxSpeed`
        // to the right, a curve value of 0.5 and a `maxAngle` of 30 give -15 degrees.
        targetAngle = angleCurve.At(std::min(std::abs(speed / maxSpeed), 1.0f)) * maxAngle * (speed > 0 ? -1.0f : 1.0f);
    }
    lastPosition = position;
    angle = MoveTowards(angle, targetAngle, angleSpeed * seconds) * maxLift; // leans less while it rises
}

// --- with cargo

CargoRotateAnimationController::CargoRotateAnimationController()
    : progressEasing(Curve::Linear()), xTranslate(Curve({{0, 0}, {0.25f, 1}, {0.5f, 0}, {0.75f, -1}, {1, 0}})),
      yTranslate(Curve({{0, 1}, {0.25f, 0}, {0.5f, -1}, {0.75f, 0}, {1, 1}})), xScale(Curve::Constant(1)),
      yScale(Curve::Constant(1)), amplitudeScale(Curve::Constant(1)), rotate(Curve::Constant(0)) {}

void CargoRotateAnimationController::Describe(Base::Fields& f) {
    FIELDS(f, cycleMilliseconds, xAmplitude, yAmplitude, amplitudeMinimum, layerSwitchThreshold, progressEasing,
           xTranslate, yTranslate, xScale, yScale, amplitudeScale, rotate);
}

void CargoRotateAnimationController::Begin(bool isCargoOnTop) {
    // The cargo is half a turn ahead of the craft, so 0.5 puts the cargo at phase 0, the top of
    // the default circle, and the craft at the bottom.
    progress = isCargoOnTop ? 0.5f : 0;
    isCargoInFront = isCargoOnTop;
    amplitude = 0;
    Expand();
}

void CargoRotateAnimationController::Expand() {
    state = State::Expand;
    target = 1;
    // A full circle is reached in a quarter of a turn: a cycle of 1000 ms gives 0.25 s. That is
    // also when the two are first side by side, so they are already apart when their order may
    // change.
    secondsPerUnit = static_cast<float>(cycleMilliseconds) / 4000;
}

/// Returns true if the next step passes one of the two points at which helicopter and cargo are side by side.
bool CargoRotateAnimationController::PassesQuarter(float step) const {
    // The side changes at 0.25 and 0.75. A step from 0.24 to 0.26 counts; one from 0.98 to 1.02
    // doesn't, as both values lie outside the range.
    const auto isLow = [](float value) { return value > 0.25f && value <= 0.75f; };
    return isLow(progress) != isLow(progress + step);
}

void CargoRotateAnimationController::Update(DeltaTime dTime, DeltaTime remaining) {
    const DeltaTime cycle(std::max(cycleMilliseconds, 1));
    const float step = dTime.FloatSeconds() / cycle.FloatSeconds();
    const bool isBeside = PassesQuarter(step);
    // Shrinking starts when the two are side by side within the last turn, or at the latest half a
    // turn before the arrival.
    if (state != State::Shrink && ((isBeside && cycle >= remaining) || DeltaTime(cycleMilliseconds / 2) >= remaining)) {
        state = State::Shrink;
        target = 0;
        // The target is 0, but the rate is chosen so that about `amplitudeMinimum` is left at the
        // arrival. From 1 to 0.2 in 0.8 s makes 1 s per unit. The lower bound avoids a division by
        // zero.
        secondsPerUnit = remaining.FloatSeconds() / std::max(std::abs(amplitude - amplitudeMinimum), 0.001f);
    } else if (state == State::Shrink && cycle < remaining) {
        Expand(); // has got a new target, farther away
    }
    if (secondsPerUnit > 0) amplitude = MoveTowards(amplitude, target, dTime.FloatSeconds() / secondsPerUnit);
    if (state == State::Expand && amplitude >= 1) state = State::Max;
    // The order changes only while the two are side by side and far enough apart, because a swap
    // while they overlap would be visible as a jump.
    if (isBeside && amplitude >= layerSwitchThreshold) isCargoInFront = !isCargoInFront;
    progress = std::fmod(progress + step, 1.0f);
}

TransformPose CargoRotateAnimationController::PoseOf(bool isCargo) const {
    const float phase = progressEasing.At(isCargo ? std::fmod(progress + 0.5f, 1.0f) : progress);
    const float strength = std::clamp(amplitude, 0.0f, 1.0f), size = amplitudeScale.At(amplitude);
    // Rotation and scale fade in with the amplitude: a curve value of 1.2 at half strength gives a
    // scale of 1.1. At amplitude 0 both parts are in the middle, without rotation.
    return {{xTranslate.At(phase) * xAmplitude * amplitude, yTranslate.At(phase) * yAmplitude * amplitude, 0},
            {0, 0, rotate.At(phase) * strength},
            {(1 + (xScale.At(phase) - 1) * strength) * size, (1 + (yScale.At(phase) - 1) * strength) * size, 1}};
}

// --- HelicopterView

void HelicopterView::Describe(Base::Fields& f) {
    CellObjectView::Describe(f);
    FIELDS(f, art, craft, cargo, bomb, rocket, hit, cross, flightShadow, flying, swing);
}

const IHelicopter& HelicopterView::Flight() const { return dynamic_cast<const IHelicopter&>(Observer()); }

void HelicopterView::OnInit() {
    CellObjectView::OnInit();
    path.Stop();
    position = CellViewPosition();
    flying.Begin();
    swing.Begin(Flight().CargoOnTop());
    flightShadow.Move(DeltaTime::Zero, DeltaTime::Zero);
    events += Flight().UpdateTarget.Subscribe([this] { SetOff(); });
    if (!Flight().Cargo()) events += Flight().BeforeDamage.Subscribe([this] { GlowCell(Flight().Target()); });
    // The path may already be known, and then no event has to come first. Otherwise the helicopter
    // stays at its cell until UpdateTarget.
    if (Flight().Path()) SetOff();
    SetUpCargo();
    Sorter.SetActiveOn();
    if (!Flight().Cargo()) return; // the seeker plays the sound
    const bool carriesBomb = dynamic_cast<const ColorlessSeekerCargoBombCellObjectData*>(Flight().Cargo().get());
    PlayOwn(carriesBomb ? "Appear WithBomb" : "Appear WithRocket");
}

/// Without cargo, continues the animations of the seeker for a moment.
void HelicopterView::OnChangedCell() {
    constexpr DeltaTime Along(200), Back(800);
    CellObjectView::OnChangedCell();
    const IColorlessSeekerCellObject* seeker = Flight().Cargo() ? nullptr : Flight().Base;
    const auto* view = seeker ? dynamic_cast<CellObjectView*>(Game().Board().FindAnyCellObject(*seeker)) : nullptr;
    if (!view) return;
    // Works on a copy of the seeker's animator, so the movement doesn't depend on how long the
    // seeker's view exists.
    const auto movement = std::make_shared<TransformAnimator>();
    movement->CopyFrom(view->Animator);
    for (const int layer : view->Animator.GetActiveLayers())
        Animator.AddAnimation("BackAnimation" + std::to_string(layer), RootLayer,
                              std::make_shared<SmoothMirrorAnimation>(Along, Back, movement, layer));
}

void HelicopterView::SetUpCargo() {
    constexpr DeltaTime CrossDelay(30);
    cargo->SetActive(Flight().Cargo() != nullptr);
    ShowCargo(Flight().Cargo().get(), *bomb, *rocket);
    if (Flight().Cargo()) ActionScheduler.AddAction("delay_cross_vfx", CrossDelay, [this] { PlayBeside(cross); });
}

void HelicopterView::SetOff() {
    if (!path.IsFlying() || !Flight().Cargo()) { // with cargo, a new target only changes the path
        art->LaunchAnimation(AnimationMode::SetTrack, {"start", 0, true});
        art->LaunchAnimation(AnimationMode::SetNextTrack, {"fly"});
    }
    // The flight ends early by the length of the clip "explosion", which then fills the rest: 1500
    // ms with a clip of 400 ms leave 1100 ms. At least 1 ms remains, or OnUpdate() would skip
    // Fly() and Arrive() would not be called.
    duration = remaining = std::max(Flight().Time() - art->Length("explosion"), DeltaTime(1));
    path.Start(Flight().Path(), duration);
}

void HelicopterView::OnUpdate(DeltaTime dTime) {
    CellObjectView::OnUpdate(dTime);
    // Once `remaining` is zero, Fly() isn't called again, so a flight arrives only once.
    if (path.IsFlying() && remaining > DeltaTime::Zero) Fly(dTime);
    // Animations taken over from the seeker.
    TransformPose seekerPose;
    Animator.TryGetTransform(seekerPose, RootLayer);
    // Only the shift of the seeker's pose is used. Rotation and scale of the whole object are set
    // anew below, and the tilt and size belong to `craft`.
    Object().SetLocalPosition(position + seekerPose.translate);
    Object().SetLocalEuler({});
    Object().SetLocalScale(Vector3::One * Context().CellObjectScale);
    if (Flight().Cargo()) return; // moved by Swing()
    craft->SetLocalEuler({0, 0, flying.Angle()});
    craft->SetLocalScale(Vector3::One * flying.Size());
}

void HelicopterView::Fly(DeltaTime dTime) {
    remaining = std::max(remaining - dTime, DeltaTime::Zero);
    path.Advance(dTime);
    position = path.Position();
    flying.Update(dTime, remaining, path.Position());
    if (Flight().Cargo()) Swing(dTime);
    flightShadow.Move(duration - remaining, duration);
    if (remaining == DeltaTime::Zero) Arrive();
}

void HelicopterView::Swing(DeltaTime dTime) {
    swing.Update(dTime, remaining);
    const auto groupOf = [](const auto& part) -> auto& { return Engine::PartOf<Engine::SortingGroup>(*part); };
    // Both orders are read before the loop, since SetOrder() overwrites them. Craft and cargo only
    // trade these two values: with 3 and 5, the one in front gets 5.
    const auto [below, above] = std::minmax({groupOf(craft).Order(), groupOf(cargo).Order()});
    for (Engine::SceneObject* part : {craft.Get(), cargo.Get()}) {
        const bool isCargo = part == cargo.Get();
        const TransformPose pose = swing.PoseOf(isCargo);
        part->SetLocalPosition(pose.translate);
        part->SetLocalEuler(pose.rotate);
        part->SetLocalScale(pose.scale);
        groupOf(part).SetOrder(isCargo == swing.IsCargoInFront() ? above : below);
    }
}

void HelicopterView::Arrive() {
    art->LaunchAnimation(AnimationMode::SetTrack, {"explosion", 0, true});
    PlayBeside(hit, Vector3(ToVector(Flight().TargetCenter())));
    PlayOwn("Activate");
}

// Undoes what Swing() and OnUpdate() did to the parts. A flight without cargo doesn't set the
// position of `craft`, so a shift left by an earlier swing would stay.
void HelicopterView::OnBeforeDestroy() {
    art->CleanState();
    for (Engine::SceneObject* part : {craft.Get(), cargo.Get()}) {
        part->SetLocalPosition({});
        part->SetLocalEuler({});
        part->SetLocalScale(Vector3::One);
    }
    CellObjectView::OnBeforeDestroy();
}

} // namespace Puzzle::Match3
