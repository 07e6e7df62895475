/*
 * Hangs a set of buckets on a rope and swings them in steps of constant length. Input goes into
 * the motion object; Update() turns frame time into steps, each of which advances the motion and
 * then copies its end point to the buckets and the rope. Init() has to run first, and
 * SwitchBucket() before CurrentBucket() is used, because no bucket is chosen until then.
 */
#include "minigames/painting/pendulum/PendulumController.h"

#include "base/Interpolation.h"
#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"
#include "minigames/painting/PaintingEnvironment.h"

namespace QuonMinigames::Pendulum {

using Base::Vector2;
using Base::Vector3;

void PendulumAsset::Describe(Base::Fields& f) {
    FIELDS(f, motion, heightAboveFloor, inputSensetivity, autoPrecessionForce, timeMultiplier);
}

void PendulumController::Init(const PendulumAsset& newAsset, const std::vector<BucketPreset>& presets,
                              const PaintingMinigames::MinigameGameplaySettings& settings,
                              const std::vector<Canvas*>& canvases) {
    const auto controlling = settings.GetControllingSettings();
    asset = newAsset;
    motion = asset.motion;
    // PendulumMotion does not describe this limiter as a field, so it is set here, after the copy
    // from the asset, which would overwrite it.
    motion.totalSpeedLimiter = controlling.SpeedLimiter;
    sensByBucketSpeed = settings.sensByBucketSpeed;
    gravity = controlling.BucketGravity;
    inertia = controlling.BucketInertia;
    particlesGravity = controlling.ParticlesGravity;
    Object().SetLocalPosition({0, motion.height + asset.heightAboveFloor, 0});
    for (const BucketPreset& preset : presets) {
        Bucket& bucket = Object().AddChild(preset.id).Add<Bucket>();
        bucket.Init(preset, canvases, settings.paintingTailTexture, *Object().Parent());
        buckets.emplace_back(&bucket);
    }
    rope = &Object().AddChild("Rope").Add<Engine::Line>();
    rope->SetOrder(3);
    rope->widthScale = 0.4f;
    rope->colors = Base::Gradient({{{0.93f, 0.84f, 0.68f, 1}, 0}, {{0.62f, 0.5f, 0.36f, 1}, 1}}, {});
    ApplyCalculatedPosition();
}

void PendulumController::SwitchBucket(int activeBucket) {
    current = buckets.at(std::size_t(activeBucket));
    for (auto& bucket : buckets) bucket->SetActive(bucket == current);
}

void PendulumController::Move(Vector2 delta) {
    // Keeps the offset shorter than the rope: at a height of 150 the limit is 120, and a straight
    // rope then still reaches sqrt(150 * 150 - 120 * 120) = 90 down.
    const float maxDistance = 0.8f * motion.height;
    Vector2 point = motion.Position() + delta * asset.inputSensetivity;
    if (point.Length() > maxDistance) point = point.Normalized() * maxDistance;
    motion.PlaceAt(point);
    ApplyCalculatedPosition();
}

void PendulumController::AddVelocity(Vector2 delta) {
    motion.AddVelocity(drag.OnDrag(delta) * sensByBucketSpeed.At(motion.CurrentSpeed()));
}

void PendulumController::StartPainting(Vector2 initialSpeed) { motion.SetSpeed(initialSpeed * asset.inputSensetivity); }

void PendulumController::ResetPendulum(bool resetBucketPosition, bool resetDyeLevel) {
    if (resetBucketPosition) motion.PlaceAt({});
    for (auto& bucket : buckets) bucket->ResetBucket(resetDyeLevel);
    ApplyCalculatedPosition();
}

void PendulumController::Update() {
    elapsedTime += Engine::App().clock.Delta() * asset.timeMultiplier;
    // A frame of 0.05 s gives two steps and leaves about 0.01 s for the next frame, so no time is
    // lost.
    for (; elapsedTime >= ManualFixedDeltaTime; elapsedTime -= ManualFixedDeltaTime) ManualFixedStep();
}

void PendulumController::ManualFixedStep() {
    if (IsMoving) {
        AutoPrecession();
        motion.EvaluateAndApply(inertia, double(gravity) * 1e-6);
        ApplyCalculatedPosition();
    }
    for (auto& bucket : buckets) bucket->UpdateSelf(IsMoving && IsDrawing, particlesGravity, ManualFixedDeltaTime);
}

void PendulumController::AutoPrecession() {
    // Pushes the bucket to the side on which it passes the middle, and the more, the nearer it passes. The push depends
    // on the length of the frame, not of the step: at a lower frame rate it is stronger.
    const Vector2 toMiddle = -motion.Position(), direction = motion.Velocity().Normalized(),
                  inwards = toMiddle.Normalized();
    // Distance from the middle to the line of travel. At (3, 4) with direction (1, 0), toMiddle is
    // (-3, -4); without its part along the travel, (0, -4) remains, so the distance is 4.
    const float missDistance = (toMiddle - direction * Base::Dot(toMiddle, direction)).Length();
    // This expression is also the dot product of the travel direction and the sideways vector
    // below, so its sign keeps the push from pointing against the travel.
    const float side = direction.x * inwards.y - direction.y * inwards.x >= 0 ? 1 : -1;
    AddVelocity(Vector2(inwards.y, -inwards.x) *
                (side * asset.autoPrecessionForce / (missDistance + 1) * Engine::App().clock.Delta()));
}

void PendulumController::ApplyCalculatedPosition() {
    const Vector3 end = motion.EndPoint(), direction = end.Normalized();
    const auto rotation = Base::Turn(-Vector3::Up, direction);
    for (auto& bucket : buckets) {
        bucket->Object().SetLocalPosition(end);
        bucket->Object().SetLocalRotation(rotation);
    }
    // The line stops 12 units before the end point: at rest, with a height of 150, it ends at
    // -138.
    if (rope) rope->points = {end - direction * 12, Vector3::Zero};
}

} // namespace QuonMinigames::Pendulum
