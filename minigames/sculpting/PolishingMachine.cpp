/*
 * Moves a polishing tool after the finger and polishes the figure where a ray from the cursor or
 * the tool's jet meets it. Init() binds the tool to its asset, settings, camera and figure;
 * Leave() clears the asset, which stops Update() until the next Init(). Take() decides whether a
 * touch holds the tool. This state and the contact with the figure together switch the effects and
 * animators. Movement is smoothed twice: the cursor follows the finger, and the tool follows the
 * target found from the cursor.
 */
#include "minigames/sculpting/PolishingMachine.h"

#include "base/Interpolation.h"
#include "engine/app/Application.h"
#include "engine/motion/Animator.h"
#include "engine/motion/Moves.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"
#include "minigames/framework/CopyOfTemplate.h"
#include "minigames/sculpting/MainSculptureObject.h"
#include "widgets/Vibrations.h"

#include <limits>

namespace QuonMinigames::DigIt {

using Base::Vector2;
using Base::Vector3;

namespace {

// On a screen of 1000 x 2000, the cursor starts at (550, 900) and rests at (720, 400).
constexpr Vector2 StartPosition(0.55f, 0.45f), RestPosition(0.72f, 0.2f); // fractions of the screen

/// Returns the rotation of the tool for a movement in this direction: the tip is on the figure, the handle drags
/// behind.
Base::Quaternion RotationAlong(Vector3 direction) {
    const Vector3 ahead = direction.Normalized(), toCamera = -Vector3::Forward;
    const Base::Quaternion rotation = Base::Turn(Vector3::Forward, ahead);
    // Takes away the share of `toCamera` that lies along `ahead`, so the rest is at a right angle
    // to it. With toCamera (0, 0, -1) and ahead (0.6, 0, -0.8), the share is 0.8 and the result is
    // (-0.8, 0, -0.6).
    const Vector3 up = (toCamera - ahead * Base::Dot(toCamera, ahead)).Normalized();
    const Vector3 toHand = Vector3(0, 0.8f, -0.55f).Normalized();
    // Applies from right to left: tilts the tool towards the hand, points it along the movement,
    // then rolls it about that direction until its upper side faces the camera.
    return Base::Turn(rotation * Vector3::Up, up) * rotation * Base::Turn(Vector3::Up, toHand);
}

} // namespace

void PolishingMachine::Init(const MachineAsset& newAsset, const MinigameGameplaySettings& newSettings,
                            Engine::Camera& newCamera, MainSculptureObject& newSculpture) {
    // If the shrinking from Leave() ran on, its last step would switch off the object that now
    // shows the new tool.
    leaving.Complete();
    asset = &newAsset;
    settings = &newSettings;
    camera = &newCamera;
    sculpture = &newSculpture;
    if (asset->figure) Object().Get<FigureView>()->Show(*asset->figure, asset->glossiness);
    if (turningPart) turningPart->Object().SetActive(static_cast<bool>(asset->turningFigure));
    if (turningPart && asset->turningFigure) turningPart->Show(*asset->turningFigure, asset->glossiness);
    CreateEffects();
    cursor = StartPosition * camera->TargetSize();
    Object().SetLocalPosition(asset->baseMachinePos);
    // Read after the local position is set. With the same start for `lastTarget`, the first
    // movement is measured from here.
    position = lastTarget = Object().Position();
    Object().SetLocalRotation(Base::Quaternion::Euler(asset->baseMachineRot));
    isTaken = isOverSculpture = false;
}

// Built-in dust and water serve only an asset that names no effects of its own. `workEffects` are
// switched with the work, while `stoneColoredEffects` only receive the colour of the stone.
void PolishingMachine::CreateEffects() {
    for (auto& effect : assetEffects) effect->Destroy();
    assetEffects.clear();
    animators.clear();
    stoneColoredEffects = {dust};
    workEffects = {dust};
    if (asset->DeformDirection) workEffects.push_back(water);
    if (asset->effects.empty() && asset->particlesToPaint.empty()) return;
    stoneColoredEffects.clear();
    workEffects.clear();
    for (const auto* templates : {&asset->effects, &asset->particlesToPaint})
        for (const std::string& address : *templates) {
            auto* effect = CopyOfTemplate<Engine::SceneObject>(address, Object());
            if (!effect) continue;
            assetEffects.emplace_back(effect);
            for (auto* animator : assetEffects.back()->GetAllBelow<Engine::Animator>(Engine::Inactive::Too))
                animators.emplace_back(animator);
            for (auto* particles : assetEffects.back()->GetAllBelow<Engine::ParticleEffect>(Engine::Inactive::Too)) {
                workEffects.emplace_back(particles);
                // The address of the list tells where the template came from; particles from
                // `effects` keep their own colours.
                if (templates == &asset->particlesToPaint) stoneColoredEffects.emplace_back(particles);
            }
        }
}

void PolishingMachine::SetDustColor(Base::Color color) {
    for (auto& effect : stoneColoredEffects) {
        if (!effect) continue;
        effect->colorFrom = Base::Mix(color, Base::Color::White, 0.3f).WithAlpha(effect->colorFrom.a);
        effect->colorTo = Base::Mix(color, Base::Color::White, 0.7f).WithAlpha(effect->colorTo.a);
    }
}

// Cuts the ray with the three pairs of sides of the mesh's box, widened by a thumb, in the tool's
// own space. If the ray is within the pairs from 2 to 5, 4 to 7 and 1 to 6, it is inside all of
// them from 4 to 5: a hit. `enters` starts at 0, so a box behind the origin doesn't count.
bool PolishingMachine::IsHitBy(const Engine::Ray& ray) const {
    const auto& mesh = Object().Get<Engine::MeshRenderer>()->mesh;
    if (!mesh) return false;
    constexpr float thumb = 0.06f;
    const auto& [min, max] = mesh->GetBounds();
    const Vector3 from = Object().WorldToLocal(ray.origin), direction = Object().WorldToLocalDirection(ray.direction);
    float enters = 0, leaves = std::numeric_limits<float>::max();
    for (float Vector3::*axis : {&Vector3::x, &Vector3::y, &Vector3::z}) {
        const float a = (min.*axis - thumb - from.*axis) / direction.*axis,
                    b = (max.*axis + thumb - from.*axis) / direction.*axis;
        enters = std::max(enters, std::min(a, b));
        leaves = std::min(leaves, std::max(a, b));
    }
    return enters <= leaves;
}

bool PolishingMachine::Take(Vector2 point) {
    const Engine::Ray ray = camera->ScreenRay(point);
    // Touching the figure is enough, the player needn't aim at the tool itself.
    isTaken = sculpture->Hit(ray) || IsHitBy(ray);
    finger = point;
    polishTime = 0;
    return isTaken;
}

void PolishingMachine::Leave() {
    constexpr float seconds = 0.2f;
    // Has to come before the asset is cleared, because the effects are stopped only while there is
    // one.
    Disabled();
    asset = nullptr; // it stays where it is, and no longer works
    leaving = Engine::ScaleTo(Object(), {}, seconds)
                  .SetEase(Engine::Ease::InBack)
                  .OnComplete([this, fullSize = Object().LocalScale()] {
                      // Hides the object before it gets its size back, so the full tool doesn't
                      // flash up again.
                      Object().SetActive(false);
                      Object().SetLocalScale(fullSize);
                  });
}

void PolishingMachine::SetOverSculpture(bool value) {
    // Update() calls this every frame, but the vibration is requested only on a change.
    if (isOverSculpture == value) return;
    isOverSculpture = value;
    Dodi::SetPermanentVibration(value, "Light");
}

// Needs an asset, for the key of the animators. Effects that already are in the wanted state
// aren't started again.
void PolishingMachine::UpdateEffects() {
    const bool isWorking = isTaken && isOverSculpture;
    for (auto& effect : workEffects)
        if (effect && effect->IsEmitting() != isWorking) {
            if (isWorking)
                effect->Play();
            else
                effect->Stop();
        }
    for (auto& animator : animators) animator->SetBool(asset->isWorkingKey, isWorking);
}

void PolishingMachine::Disabled() {
    isTaken = false;
    SetOverSculpture(false);
    if (asset) UpdateEffects();
}

Vector3 PolishingMachine::CursorInWorld() const {
    constexpr float distance = 0.8f; // keeps the tool from sinking into the table
    // With the camera at z = -5, the tool is 4.2 in front of it.
    const float depth = std::abs(camera->Object().Position().z) - distance;
    return camera->ViewportToWorld({cursor.x / camera->TargetSize().x, cursor.y / camera->TargetSize().y, depth});
}

void PolishingMachine::TurnAlongMovement(Vector3 target, float seconds) {
    // The last target moves on even if the movement is too small to turn the tool, so slow
    // drifting doesn't add up to a turn.
    const Vector3 movement = target - std::exchange(lastTarget, target);
    if (movement.Length() <= asset->eps) return;
    const Base::Quaternion rotation = RotationAlong({movement.x, asset->eps, movement.z});
    Object().SetRotation(Base::Slerp(Object().Rotation(), rotation, Base::Clamp01(3 * seconds)));
}

void PolishingMachine::Update() {
    if (!asset || !camera || !sculpture) return;
    const float seconds = Engine::App().clock.UnscaledDelta();
    const Vector2 rest = RestPosition * camera->TargetSize();
    // With a speed of 10 and a frame of 0.02 seconds, the cursor covers 0.2 of the gap. The clamp
    // keeps it from overshooting in a long frame.
    cursor += ((isTaken ? finger : rest) - cursor) * Base::Clamp01(settings->cursorSpeed * seconds);
    const Engine::Ray cursorRay = camera->ScreenRay(cursor);
    Vector3 targetPosition = CursorInWorld();
    std::optional<MainSculptureObject::SurfacePoint> hit;
    if (asset->DeformDirection) {
        // A tool with a jet moves in a plane through the middle of the figure. It also polishes on its way back.
        const Vector3 middle = sculpture->Object().Parent()->Position();
        // From z = -5 to a middle at z = 0, with a direction of 0.8 along z, the ray is followed
        // for 6.25.
        targetPosition = cursorRay.At((middle - cursorRay.origin).z / cursorRay.direction.z);
        hit = sculpture->Hit({Object().Position(), Object().LocalToWorldDirection(*asset->DeformDirection)});
    } else if (isTaken) {
        hit = sculpture->Hit(cursorRay);
        if (hit)
            targetPosition = {hit->point.x, hit->point.y,
                              sculpture->HitByBox(cursorRay, *hit, asset->boxRaycastSize).z};
    }
    if (hit && dust) dust->Object().SetPosition(hit->point - cursorRay.direction * 0.05f);
    // At a cursor speed of 10, polishing waits 0.1 seconds after the touch, so that the cursor can
    // first come near the finger. The time keeps its value after the release, so a jet can go on
    // working.
    if (hit && polishTime > 1 / settings->cursorSpeed) sculpture->Draw(*hit, *settings, seconds);
    if (isTaken) polishTime += seconds;
    // UpdateEffects() reads this state, so it is set first.
    SetOverSculpture(hit.has_value());
    UpdateEffects();
    position = Base::Mix(position, targetPosition, Base::Clamp01(25 * seconds));
    // Starts and stops the turning part gradually.
    constexpr float turnsPerSecond = 2.5f;
    partSpeed = Base::Mix(partSpeed, isOverSculpture ? turnsPerSecond : 0, Base::Clamp01(5 * seconds));
    // Counts in whole turns and drops the full ones: 0.98 + 2.5 * 0.02 = 1.03 becomes 0.03, which
    // is 10.8 degrees.
    partAngle = std::fmod(partAngle + partSpeed * seconds, 1.0f);
    if (turningPart) turningPart->Object().SetLocalEuler({0, partAngle * 360, 0});
    TurnAlongMovement(targetPosition, seconds);
    // Overrides the turn above for a released tool; that call still keeps `lastTarget` current.
    if (!isTaken) Object().SetLocalRotation(Base::Quaternion::Euler(asset->baseMachineRot));
    // Comes last, as the offset follows the new rotation. `position` itself stays without it, or
    // the offset would grow with every frame.
    Object().SetPosition(position + Object().LocalToWorldDirection(Vector3::Up) * asset->meshOffset);
}

} // namespace QuonMinigames::DigIt
