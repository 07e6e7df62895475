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

constexpr float StemLength = 0.47f, HeadScale = 1.32f;

/// Material that all flowers share.
struct PetalMaterial {
    std::shared_ptr<Engine::Material> material = std::make_shared<Engine::Material>("Petal");
    PetalMaterial() { material->SetFloat("_Glossiness", 0.08f); }
};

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
    sway = design->sway ? &*design->sway : &newSway;
    length = Engine::App().random.Real(sway->lengthA, sway->lengthB);
    physics = sway->GetValues(length);
    head = &AddPart(Object(), "Head");
    head->Object().SetLocalScale(Vector3::One * HeadScale);
    stem = &AddPart(Object(), "Stem");
    SetOpenness(openness);
    Cut(false);
    petals = AddEffect(design->particlePetals);
    dewDrop = AddEffect(design->particleDewDrop);
    sparks = AddEffect(design->particleFinalizeAnimationSparks);
    if (!petals) return;
    petals->playWhenLive = false; // ShowPetal() emits them one by one
    petals->Object().SetActive(true);
}

Engine::ParticleEffect* FlowerAsset::AddEffect(const std::string& effect) const {
    auto* own = CopyOfTemplate<Engine::ParticleEffect>(effect, head->Object());
    if (!own) return nullptr;
    own->Object().SetLayerOfTree(Object().Layer());
    own->Object().SetActive(false);
    return own;
}

void FlowerAsset::ShowDewDrop() {
    if (dewDrop) dewDrop->Object().SetActive(true);
}

float FlowerAsset::Length() const { return StemLength * design->stemLength; }

void FlowerAsset::SetState(FlowerState state) {
    CurrentState = state;
    Cut(state == FlowerState::InVase || state == FlowerState::FlyWhileChangingVase);
}

void FlowerAsset::Cut(bool isInVase) {
    const float wanted = isInVase ? design->DiscardingHeightInVase : design->DiscardingHeightDefault;
    if (std::exchange(foot, wanted) == wanted) return;
    stem->mesh->ChangeTriangles().clear();
    stem->mesh->ChangeCorners().clear();
    design->BuildStem(*stem->mesh, foot, Length());
    straight = stem->mesh->Corners();
    isMoved = true;
}

void FlowerAsset::SetOpenness(float value) {
    openness = Base::Clamp01(value);
    design->BuildHead(*head->mesh, openness, detail);
}

void FlowerAsset::PlayFinalAnimation() {
    if (!closed) closed = openness;
    if (const auto& clip = design->finalAnimationFlower)
        PlayClip(Object(), "final", clip);
    else
        openingSpeed = (1 - openness) / std::max(design->openingSeconds, 0.01f);
    if (sparks) sparks->Object().SetActive(true);
}

void FlowerAsset::StopFinalAnimation() {
    openingSpeed = 0;
    if (design->finalAnimationFlower) TakeClipBack(Object());
    if (sparks) sparks->Object().SetActive(false);
    if (const auto before = std::exchange(closed, {})) SetOpenness(*before);
}

void FlowerAsset::SetDetail(int value) {
    if (std::exchange(detail, value) == value) return;
    head->mesh->ChangeTriangles().clear();
    head->mesh->ChangeCorners().clear();
    SetOpenness(openness);
}

Vector3 FlowerAsset::BudPosition() const { return head->Object().Position(); }

Ball FlowerAsset::Bud() const {
    const auto& [min, max] = head->mesh->GetBounds();
    const Vector3 scale = Base::Mix(design->minScaleBudCollider, design->maxScaleBudCollider, openness);
    const float largest = std::max({scale.x, scale.y, scale.z});
    return {BudPosition(), std::max(max.x - min.x, max.z - min.z) / 2 * HeadScale * largest};
}

void FlowerAsset::SetBend(const StemBend& value) {
    bend = value;
    headTurn = StraightHead();
    isMoved = true;
    BendStem();
}

void FlowerAsset::ClearForces() {
    bottom.Rest();
    top.Rest();
}

Vector3 FlowerAsset::Sway(StemEnd& part, float height, const StemPhysics& values) const {
    const Vector3 swing = part.Follow(Object().LocalToWorld(Vector3::Up * height),
                                      {.followingForce = values.followingForce / std::max(currentSet->mass, 0.1f),
                                       .physicsInertia = std::pow(values.physicsInertia, currentSet->drag)});
    const Vector3 way = Object().WorldToLocalDirection(swing) * values.physicsForce;
    return currentSet->PrepareForce({way.x, 0, way.z}, values.amplitudeLimit * Length());
}

void FlowerAsset::FixedUpdate() {
    constexpr float settling = 0.01f, giving = 0.25f; // shares per fixed step
    const PhysicsSet wantedSet = sway->Get(CurrentState, length);
    if (currentSet)
        currentSet->MoveTo(wantedSet, settling);
    else
        currentSet = wantedSet;
    StemPhysics topNow = physics.top;
    const bool isOnItsWay = CurrentState == FlowerState::None || CurrentState == FlowerState::Fly;
    if (isOnItsWay) topNow.physicsForce /= std::max(sway->inertiaMultiplyer, 1.0f);
    const StemBend next{Base::Mix(bend.bottom, Sway(bottom, Length() / 2, physics.bottom), giving),
                        Base::Mix(bend.top, Sway(top, Length(), topNow), giving)};
    constexpr float still = 0.0005f;
    if ((next.top - bend.top).Length() >= still || (next.bottom - bend.bottom).Length() >= still) {
        bend = next;
        isMoved = true;
    }
    const Base::Quaternion wanted = StraightHead();
    const float off = std::acos(std::clamp(Base::Dot(headTurn * Vector3::Up, wanted * Vector3::Up), -1.0f, 1.0f));
    if (off * Base::RadiansToDegrees <= sway->anglePrecission) return;
    headTurn = Base::Slerp(headTurn, wanted, Base::Clamp01(sway->headFollowingForce));
    isMoved = true;
}

void FlowerAsset::LateUpdate() {
    if (openingSpeed > 0 && openness < 1) SetOpenness(openness + openingSpeed * Engine::App().clock.UnscaledDelta());
    BendStem();
}

Base::Quaternion FlowerAsset::StraightHead() const {
    const auto anchors = Anchors();
    return Base::Turn(Vector3::Up, (anchors[4] - anchors[3]).Normalized());
}

std::array<Vector3, 5> FlowerAsset::Anchors() const {
    const Vector3 middle = Vector3::Up * (Length() / 2) + bend.bottom, end = Vector3::Up * Length() + bend.top;
    std::array<Vector3, 5> anchors{Vector3(), middle / 2, middle, (middle + end) / 2, end};
    const Vector3 toFoot = (-middle).Normalized(), toEnd = (end - middle).Normalized(), inside = toFoot + toEnd;
    constexpr float straight = 0.0002f;
    if (inside.Length() < straight) return anchors;
    const Vector3 along = Base::Cross(Base::Cross(toFoot, toEnd), inside.Normalized()) * sway->SplineFactor;
    anchors[1] = middle - along * middle.Length();
    anchors[3] = middle + along * (end - middle).Length();
    return anchors;
}

void FlowerAsset::BendStem() {
    if (!std::exchange(isMoved, false)) return;
    static const Base::BezierSampler sampler(5, 20);
    const std::vector<Vector3> line = sampler.GetSpline(Anchors());
    std::vector<float> ways{0}; // length of the stem up to each point
    for (std::size_t i = 1; i < line.size(); ++i) ways.push_back(ways.back() + (line[i] - line[i - 1]).Length());
    const float length = Length();
    auto& corners = stem->mesh->ChangeCorners();
    for (std::size_t i = 0; i < corners.size(); ++i) {
        const float height = straight[i].position.y, share = Base::Clamp01(height / length), way = share * ways.back();
        const auto next = std::size_t(std::ranges::lower_bound(ways.begin() + 1, ways.end() - 1, way) - ways.begin());
        const float part = (way - ways[next - 1]) / std::max(ways[next] - ways[next - 1], 1e-6f);
        const Vector3 bent = Base::Mix(line[next - 1], line[next], part);
        corners[i].position = straight[i].position + bent - Vector3::Up * (share * length);
    }
    head->Object().SetLocalPosition(Vector3::Up * length + bend.top);
    head->Object().SetLocalRotation(headTurn);
}

} // namespace QuonMinigames::Florist
