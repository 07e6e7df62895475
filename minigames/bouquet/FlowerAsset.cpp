#include "minigames/bouquet/FlowerAsset.h"

#include "base/Interpolation.h"
#include "engine/app/Application.h"
#include "engine/drawing/Material.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"

#include <algorithm>

namespace QuonMinigames::Florist {

using Base::Vector3;

namespace {

constexpr float StemLength = 0.47f, HeadScale = 1.32f;

/// All flowers have the same.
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

void FlowerAsset::Init(std::shared_ptr<const FlowerDesign> newDesign, const StemPhysics& newPhysics) {
    design = std::move(newDesign);
    physics = newPhysics;
    head = &AddPart(Object(), "Head");
    head->Object().SetLocalScale(Vector3::One * HeadScale);
    stem = &AddPart(Object(), "Stem");
    SetOpenness(openness);
    SetFoot(foot);
}

float FlowerAsset::Length() const { return StemLength * design->stemLength; }

void FlowerAsset::SetFoot(float length) {
    foot = length;
    stem->mesh->ChangeTriangles().clear();
    stem->mesh->ChangeCorners().clear();
    design->BuildStem(*stem->mesh, -foot, Length());
    straight = stem->mesh->Corners();
    isMoved = true;
}

void FlowerAsset::SetOpenness(float value) {
    openness = Base::Clamp01(value);
    design->BuildHead(*head->mesh, openness);
}

Vector3 FlowerAsset::BudPosition() const { return head->Object().Position(); }

void FlowerAsset::SetBend(Vector3 value) {
    bend = value;
    isMoved = true;
    BendStem();
}

void FlowerAsset::FixedUpdate() {
    const Vector3 swing = end.Follow(Object().LocalToWorld(Vector3::Up * Length()), physics);
    // In flight it trails behind only a little.
    const float share = CurrentState == FlowerState::Fly ? 0.3f : 1;
    Vector3 way = Object().WorldToLocalDirection(swing) * share;
    way.y = 0;
    const float most = physics.amplitudeLimit * Length(), far = way.Length();
    if (far > most) way *= most / far;
    if ((way - bend).Length() < 0.0005f) return;
    bend = way;
    isMoved = true;
}

void FlowerAsset::LateUpdate() {
    if (openingSpeed > 0 && openness < 1) SetOpenness(openness + openingSpeed * Engine::App().clock.UnscaledDelta());
    BendStem();
}

void FlowerAsset::BendStem() {
    if (!std::exchange(isMoved, false)) return;
    const float length = Length();
    auto& corners = stem->mesh->ChangeCorners();
    for (std::size_t i = 0; i < corners.size(); ++i) {
        const float share = Base::Clamp01(straight[i].position.y / length);
        corners[i].position = straight[i].position + bend * (share * share);
    }
    head->Object().SetLocalPosition(Vector3::Up * length + bend);
    head->Object().SetLocalRotation(Base::Turn(Vector3::Up, Vector3::Up * length + bend * 2));
}

} // namespace QuonMinigames::Florist
