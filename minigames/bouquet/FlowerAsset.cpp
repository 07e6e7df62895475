/*
 * Builds one flower out of a FlowerDesign and lets it sway. Init() has to run first, because the
 * other methods use the design, the sway settings and both meshes without checks. FixedUpdate()
 * works out how far the stem gives way and turns the head after it; LateUpdate() advances the
 * opening and calls BendStem(). What changes the shape of the stem sets isShapeDirty, and
 * BendStem() rewrites the corners only then, starting from the straight ones kept in
 * straightCorners.
 */
#include "minigames/bouquet/FlowerAsset.h"

#include "base/BezierSampler.h"
#include "base/Interpolation.h"
#include "base/Random.h"
#include "engine/app/Application.h"
#include "engine/drawing/Material.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"
#include "minigames/framework/CopyOfTemplate.h"
#include "minigames/framework/CraftController.h"

#include <algorithm>

namespace QuonMinigames::Florist {

using Base::Vector3;

namespace {

// HeadScale is set on the head's object, not in its mesh, so Bud() has to multiply the mesh bounds
// by it again.
constexpr float StemLength = 0.47f, HeadScale = 1.32f;

/// Material that all flowers share.
struct PetalMaterial {
    std::shared_ptr<Engine::Material> material = std::make_shared<Engine::Material>("Petal");
    PetalMaterial() { material->SetFloat("_Glossiness", 0.08f); }
};

// Gives each part a mesh of its own, since flowers bend and open independently; only the material
// is shared.
Engine::MeshRenderer& AddPart(Engine::SceneObject& object, const char* name) {
    auto& part = object.AddChild(name).Add<Engine::MeshRenderer>();
    part.mesh = std::make_shared<Engine::Mesh>();
    part.SetMaterial(Engine::App().The<PetalMaterial>().material);
    part.Object().SetLayer(object.Layer());
    return part;
}

} // namespace

void FlowerAsset::Init(std::shared_ptr<const FlowerDesign> newDesign, const SwayConfig& newSway, int newDetail) {
    design = std::move(newDesign);
    detail = newDetail;
    // Points either into the design, which `design` keeps alive, or to the caller's settings,
    // which must outlive the flower.
    sway = design->sway ? &*design->sway : &newSway;
    lengthMix = Engine::App().random.Float(sway->lengthA, sway->lengthB);
    physics = sway->GetValues(lengthMix);
    head = &AddPart(Object(), "Head");
    head->Object().SetLocalScale(Vector3::One * HeadScale);
    stem = &AddPart(Object(), "Stem");
    SetOpenness(openness);
    CutStem(design->DiscardingHeightDefault);
    petals = AddEffect(design->particlePetals);
    dewDrop = AddEffect(design->particleDewDrop);
    sparks = AddEffect(design->particleFinalizeAnimationSparks);
    if (!petals) return;
    petals->playWhenLive = false; // ShowPetal() emits them one by one
    petals->Object().SetActive(true);
}

// Needs the head, so Init() adds that first. The effect stays inactive until something shows it,
// and the result may be null, which callers check.
Engine::ParticleEffect* FlowerAsset::AddEffect(const std::string& templateName) const {
    auto* copy = CopyOfTemplate<Engine::ParticleEffect>(templateName, head->Object());
    if (!copy) return nullptr;
    copy->Object().SetLayerOfTree(Object().Layer());
    copy->Object().SetActive(false);
    return copy;
}

void FlowerAsset::ShowDewDrop() {
    if (dewDrop) dewDrop->Object().SetActive(true);
}

float FlowerAsset::Length() const { return StemLength * design->stemLength; }

void FlowerAsset::SetState(FlowerState state) {
    CurrentState = state;
    // In a vase the stem is cut higher: with the default heights it starts at -0.1 instead of
    // -0.27. The state also selects the PhysicsSet in the next FixedUpdate().
    const bool isInVase = state == FlowerState::InVase || state == FlowerState::FlyWhileChangingVase;
    CutStem(isInVase ? design->DiscardingHeightInVase : design->DiscardingHeightDefault);
}

void FlowerAsset::CutStem(float newCutHeight) {
    if (std::exchange(cutHeight, newCutHeight) == newCutHeight) return;
    stem->mesh->ChangeTriangles().clear();
    stem->mesh->ChangeVertices().clear();
    design->BuildStem(*stem->mesh, cutHeight, Length());
    // Must be copied before BendStem() moves the corners. It reads both lists with the same index,
    // so they need equal sizes.
    straightCorners = stem->mesh->Vertices();
    isShapeDirty = true;
}

void FlowerAsset::SetOpenness(float value) {
    openness = Base::Clamp01(value);
    design->BuildHead(*head->mesh, openness, detail);
}

void FlowerAsset::PlayFinalAnimation() {
    // Only the first call stores the openness; playing again before StopFinalAnimation() would
    // otherwise save a half-opened state. Without a clip, a flower at 0.5 with 0.7 seconds opens
    // by about 0.71 per second.
    if (!opennessBeforeFinale) opennessBeforeFinale = openness;
    if (const auto& clip = design->finalAnimationFlower)
        PlayClip(Object(), "final", clip);
    else
        openingSpeed = (1 - openness) / std::max(design->openingSeconds, 0.01f);
    if (sparks) sparks->Object().SetActive(true);
}

void FlowerAsset::StopFinalAnimation() {
    openingSpeed = 0;
    if (design->finalAnimationFlower) RewindClip(Object());
    if (sparks) sparks->Object().SetActive(false);
    // Comes last, so that the saved value wins over what the clip left behind. Emptying it makes a
    // second stop leave the openness alone.
    if (const auto before = std::exchange(opennessBeforeFinale, {})) SetOpenness(*before);
}

void FlowerAsset::SetDetail(int value) {
    if (std::exchange(detail, value) == value) return;
    // Another detail means another number of corners per petal, so the old triangles no longer fit
    // and the head is built from nothing.
    head->mesh->ChangeTriangles().clear();
    head->mesh->ChangeVertices().clear();
    SetOpenness(openness);
}

Vector3 FlowerAsset::BudPosition() const { return head->Object().Position(); }

// The radius is half the wider horizontal extent of the head; its height doesn't count. For
// extents of 0.1 and 0.08 and a collider scale of 1 it is 0.1 / 2 * 1.32 = 0.066.
Ball FlowerAsset::Bud() const {
    const auto& [min, max] = head->mesh->GetBounds();
    const Vector3 scale = Base::Mix(design->minScaleBudCollider, design->maxScaleBudCollider, openness);
    const float largest = std::max({scale.x, scale.y, scale.z});
    return {BudPosition(), std::max(max.x - min.x, max.z - min.z) / 2 * HeadScale * largest};
}

void FlowerAsset::SetBend(const StemBend& value) {
    bend = value;
    // Reads the new bend, so it must follow the assignment. The head takes its final rotation at
    // once, without the usual delay.
    headRotation = StraightHead();
    isShapeDirty = true;
    BendStem();
}

void FlowerAsset::ClearForces() {
    bottom.Rest();
    top.Rest();
}

// Needs currentSet, which FixedUpdate() fills first. Mass divides the following force, and drag is
// an exponent: an inertia of 0.9 with a drag of 2 becomes 0.81. The height of the offset is
// dropped, so both points of the stem shift only sideways.
Vector3 FlowerAsset::Sway(StemEnd& part, float height, const StemPhysics& values) const {
    const Vector3 swing = part.Follow(Object().LocalToWorld(Vector3::Up * height),
                                      {.followingForce = values.followingForce / currentSet->mass,
                                       .physicsInertia = std::pow(values.physicsInertia, currentSet->drag)});
    const Vector3 offset = Object().WorldToLocalDirection(swing) * values.physicsForce;
    return currentSet->PrepareForce({offset.x, 0, offset.z}, values.amplitudeLimit * Length());
}

void FlowerAsset::FixedUpdate() {
    constexpr float setSmoothing = 0.01f, bendSmoothing = 0.25f; // fractions per fixed step
    const PhysicsSet wantedSet = sway->Get(CurrentState, lengthMix);
    if (currentSet)
        currentSet->MoveTo(wantedSet, setSmoothing);
    else
        currentSet = wantedSet;
    // A copy, so that the weaker force in flight lasts for this step only. The lower limit of 1
    // prevents a division by zero and a stronger force.
    StemPhysics topPhysics = physics.top;
    const bool isOnItsWay = CurrentState == FlowerState::None || CurrentState == FlowerState::Fly;
    if (isOnItsWay) topPhysics.physicsForce /= std::max(sway->inertiaMultiplyer, 1.0f);
    const StemBend next{Base::Mix(bend.bottom, Sway(bottom, Length() / 2, physics.bottom), bendSmoothing),
                        Base::Mix(bend.top, Sway(top, Length(), topPhysics), bendSmoothing)};
    // A step covers a quarter of the remaining way, so the bend rests once both targets are less
    // than 0.002 away, and the mesh needn't be rewritten.
    constexpr float minMovement = 0.0005f;
    if ((next.top - bend.top).Length() >= minMovement || (next.bottom - bend.bottom).Length() >= minMovement) {
        bend = next;
        isShapeDirty = true;
    }
    const Base::Quaternion straightRotation = StraightHead();
    // Rounding can push the dot product slightly beyond 1, for which acos() would return NaN;
    // hence the clamp.
    const float angle =
        std::acos(std::clamp(Base::Dot(headRotation * Vector3::Up, straightRotation * Vector3::Up), -1.0f, 1.0f));
    if (angle * Base::RadiansToDegrees <= sway->anglePrecission) return;
    headRotation = Base::Slerp(headRotation, straightRotation, Base::Clamp01(sway->headFollowingForce));
    isShapeDirty = true;
}

void FlowerAsset::LateUpdate() {
    if (openingSpeed > 0 && openness < 1) SetOpenness(openness + openingSpeed * Engine::App().clock.UnscaledDelta());
    BendStem();
}

Base::Quaternion FlowerAsset::StraightHead() const {
    const auto anchors = Anchors();
    // A Bezier curve ends in the direction from its last but one control point to the last.
    return Base::Turn(Vector3::Up, (anchors[4] - anchors[3]).Normalized());
}

std::array<Vector3, 5> FlowerAsset::Anchors() const {
    const Vector3 middle = Vector3::Up * (Length() / 2) + bend.bottom, end = Vector3::Up * Length() + bend.top;
    std::array<Vector3, 5> anchors{Vector3(), middle / 2, middle, (middle + end) / 2, end};
    // For a straight stem the two directions cancel out, and no plane of the bend exists. The
    // evenly spaced points are returned then: for a length of 0.47 at 0, 0.1175, 0.235, 0.3525 and
    // 0.47.
    const Vector3 toFoot = (-middle).Normalized(), toEnd = (end - middle).Normalized(), inward = toFoot + toEnd;
    constexpr float minBend = 0.0002f;
    if (inward.Length() < minBend) return anchors;
    // Lies in the plane of the bend, at right angles to `inward`. Its length is the sine of the
    // angle between both halves times SplineFactor, so a sharper bend up to a right angle moves
    // the outer points further from the middle.
    const Vector3 tangent = Base::Cross(Base::Cross(toFoot, toEnd), inward.Normalized()) * sway->SplineFactor;
    anchors[1] = middle - tangent * middle.Length();
    anchors[3] = middle + tangent * (end - middle).Length();
    return anchors;
}

void FlowerAsset::BendStem() {
    if (!std::exchange(isShapeDirty, false)) return;
    static const Base::BezierSampler sampler(5, 20);
    const std::vector<Vector3> points = sampler.GetSpline(Anchors());
    std::vector<float> distances{0}; // length of the stem up to each point
    for (std::size_t i = 1; i < points.size(); ++i)
        distances.push_back(distances.back() + (points[i] - points[i - 1]).Length());
    const float length = Length();
    auto& corners = stem->mesh->ChangeVertices();
    for (std::size_t i = 0; i < corners.size(); ++i) {
        // Corners below the origin get the fraction 0 and stay where they are, so the part of the
        // stem under the binding doesn't bend.
        const float height = straightCorners[i].position.y, fraction = Base::Clamp01(height / length),
                    distance = fraction * distances.back();
        // Leaving out the first and last entry keeps `next` between 1 and the last index. With
        // distances 0, 0.1, 0.3 and 0.45, a distance of 0.2 gives next = 2 and a localFraction of
        // 0.5.
        const auto next = std::size_t(std::ranges::lower_bound(distances.begin() + 1, distances.end() - 1, distance) -
                                      distances.begin());
        const float localFraction =
            (distance - distances[next - 1]) / std::max(distances[next] - distances[next - 1], 1e-6f);
        const Vector3 bent = Base::Mix(points[next - 1], points[next], localFraction);
        // Replaces the point on the straight axis by the one on the curve. Corners are shifted but
        // not turned, so normals stay those of the straight stem.
        corners[i].position = straightCorners[i].position + bent - Vector3::Up * (fraction * length);
    }
    head->Object().SetLocalPosition(Vector3::Up * length + bend.top);
    head->Object().SetLocalRotation(headRotation);
}

} // namespace QuonMinigames::Florist
