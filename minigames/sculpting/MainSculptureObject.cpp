#include "minigames/sculpting/MainSculptureObject.h"

#include "engine/app/Application.h"
#include "engine/drawing/Material.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"
#include "minigames/framework/rendering/FigureView.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>

namespace QuonMinigames::DigIt {

using Base::Vector3;

/// What nobody gets to is smooth from the beginning.
static float SmoothAtFirst(const SculptureConfigPiece::Corner& corner) { return corner.group < 0 ? 1 : 0; }

void MainSculptureObject::Show(const SculptureConfigPiece::Corner& corner, Work done, Engine::Mesh::Corner& shown) {
    shown.position = Base::Mix(corner.rough, corner.deep, done.polished);
    shown.normal = Base::Mix(corner.roughNormal, corner.deepNormal, done.polished).Normalized();
    shown.color.r = done.shine;
}

std::vector<Engine::Mesh::Corner> MainSculptureObject::CornersOf(const SculptureConfigPiece& sculpture,
                                                                 float stoneHeight) {
    std::vector<Engine::Mesh::Corner> corners;
    corners.reserve(sculpture.corners.size());
    for (const auto& corner : sculpture.corners) {
        corners.push_back({{}, {}, {1, 0.2f}, {0, corner.light, corner.deep.y / stoneHeight, corner.stone}});
        Show(corner, {SmoothAtFirst(corner), SmoothAtFirst(corner)}, corners.back());
    }
    return corners;
}

void MainSculptureObject::Init(const SculptureConfigPiece& newSculpture, std::vector<Engine::Mesh::Corner> corners,
                               std::size_t polishingStageCount) {
    sculpture = &newSculpture;
    stageCount = static_cast<int>(polishingStageCount);
    finishing.assign(polishingStageCount, 0);
    home = &Object().Parent()->AddChild("Decorations");
    home->SetLocalPosition(Object().LocalPosition());
    home->SetLocalRotation(Object().LocalRotation());
    home->SetLocalScale(Object().LocalScale());
    auto& body = *Object().Get<Engine::MeshRenderer>();
    body.SetMaterial(StoneLook::NewMaterial());
    body.mesh = std::make_shared<Engine::Mesh>();
    body.mesh->ChangeTriangles() = sculpture->triangles;
    body.mesh->ChangeCorners() = std::move(corners);
    work.clear();
    for (const auto& corner : sculpture->corners) work.push_back({SmoothAtFirst(corner), SmoothAtFirst(corner)});
}

void MainSculptureObject::SetMaterial(const SculptureMaterialAsset& asset) {
    asset.ShowOnFigure(*Object().Get<Engine::MeshRenderer>()->SharedMaterial());
}

float MainSculptureObject::Paint(const SculptureMaterialAsset& asset, const MinigameEnvironment& environment) {
    // Each paint is a coat of its own, seen from its lower edge up to that of the next one. When the last one is all
    // the way down, the figure itself has its colour.
    Engine::Ref body = Object().Get<Engine::MeshRenderer>();
    Engine::Ref old = coat ? coat : body;
    auto& next = Object().AddChild(asset.id).Add<Engine::MeshRenderer>();
    next.Object().SetLayer(Object().Layer());
    next.SetOrder(body->Order());
    next.mesh = body->mesh;
    next.SetMaterial(StoneLook::NewMaterial());
    asset.ShowOnFigure(*next.SharedMaterial());
    coat = &next;
    const Base::Curve comes = environment.AppearCurve,
                      goes = environment.DisappearCurve ? environment.DisappearCurve : comes;
    const auto show = [old, comes, goes](Engine::MeshRenderer& shown, float time) {
        const auto edge = [time](const Base::Curve& way) { return Base::Mix(1.05f, -0.05f, way.At(time)); };
        shown.SharedMaterial()->SetFloat("_PortalGate", edge(comes));
        if (old) old->SharedMaterial()->SetFloat("_PortalUpperGate", edge(goes));
    };
    show(next, 0);
    const float seconds = comes.Duration() / std::max(environment.transitionSpeed, 0.01f);
    Engine::Animate(
        next, [](const Engine::MeshRenderer&) { return 0.0f; }, show, comes.Duration(), seconds)
        .SetEase(Engine::Ease::Linear)
        .OnComplete([this, body, old, asset, last = Engine::Ref(&next)] {
            if (old && old != body) old->Object().Destroy();
            if (coat != last) return;
            SetMaterial(asset);
            body->SharedMaterial()->SetFloat("_PortalUpperGate", 2);
            std::exchange(coat, {})->Object().Destroy();
        });
    return seconds;
}

void MainSculptureObject::SetDecor(const std::vector<DecorAsset>& assets, int index) {
    if (decor) decor->Destroy();
    decor = nullptr;
    const bool isAny = index >= 0 && std::size_t(index) < assets.size() && assets[std::size_t(index)].figure;
    const DecorAsset asset = isAny ? assets[std::size_t(index)] : DecorAsset();
    exemplar = asset.sculptureObjectExemplar;
    Object().SetLocalScale(home->LocalScale() * exemplar.value_or(SculptureExemplar()).scale);
    StandOn(*home);
    if (!isAny) return;
    decor = &home->AddChild(asset.id);
    decor->Add<FigureView>().Show(*asset.figure, asset.glossiness);
    decor->SetLayer(Object().Layer());
}

void MainSculptureObject::StandOn(const Engine::SceneObject& support) {
    const auto [position, rotation, scale] = exemplar.value_or(SculptureExemplar());
    Object().SetPosition(support.LocalToWorld(position));
    Object().SetRotation(support.Rotation() * Base::Quaternion::Euler(rotation));
}

std::optional<MainSculptureObject::Place> MainSculptureObject::Hit(const Engine::Ray& ray) const {
    auto place = sculpture->Hit({Object().WorldToLocal(ray.origin), Object().WorldToLocalDirection(ray.direction)});
    if (place) *place = {Object().LocalToWorld(place->point), Object().LocalToWorldDirection(place->normal)};
    return place;
}

std::optional<Vector3> MainSculptureObject::RoughPlace(Vector3 eye, float radius) const {
    const Vector3 from = Object().WorldToLocal(eye);
    struct Spot {
        Vector3 sum;
        float rough = 0;
    };
    std::map<std::array<int, 3>, Spot> spots; // the surface in cubes
    for (std::size_t i = 0; i < work.size(); ++i) {
        const auto& corner = sculpture->corners[i];
        const float facing = Base::Dot(corner.deepNormal, (from - corner.deep).Normalized());
        if (corner.group != stage || facing <= 0.2f) continue;
        const float rough = (1 - work[i].polished) * facing;
        const auto cube = [radius](float way) { return static_cast<int>(std::floor(way / (2 * radius))); };
        Spot& spot = spots[{cube(corner.deep.x), cube(corner.deep.y), cube(corner.deep.z)}];
        spot.sum += corner.deep * rough;
        spot.rough += rough;
    }
    const auto roughest = std::ranges::max_element(spots, {}, [](const auto& spot) { return spot.second.rough; });
    if (roughest == spots.end() || roughest->second.rough <= 0) return std::nullopt;
    const Vector3 middle = roughest->second.sum / roughest->second.rough;
    const auto place = sculpture->Hit({from, (middle - from).Normalized()});
    return Object().LocalToWorld(place ? place->point : middle);
}

void MainSculptureObject::Draw(const Place& place, const MinigameGameplaySettings& settings, float seconds) {
    const Vector3 middle = Object().WorldToLocal(place.point);
    const Vector3 facing = Object().WorldToLocalDirection(place.normal).Normalized();
    const float radius = settings.polishingBrushRadius * settings.polishingBrushRadius;
    for (std::size_t i = 0; i < work.size(); ++i) {
        const auto& corner = sculpture->corners[i];
        const Vector3 way = corner.deep - middle;
        const float out = Base::Dot(way, facing), away = Base::Dot(way, way) - out * out;
        if (out >= settings.polishingBrushDeepOut || -out >= settings.polishingBrushDeepIn) continue;
        if (Base::Dot(corner.deepNormal, facing) < -0.2f) continue; // not through thin parts
        for (const auto& [done, reach] :
             {std::pair(&work[i].polished, radius * settings.abstractMeshBrushRadiusMultiplier),
              {&work[i].shine, radius * settings.polishingBrushRadiusMultiplier}}) {
            if (away >= reach) continue;
            *done += (1 - *done) * Base::Clamp01((1 - away / reach) * settings.paintingIntencity * seconds / 100);
        }
    }
    isChanged = true;
}

float MainSculptureObject::GetCurrentPolishingStageProgress() const {
    float all = 0, done = 0;
    for (std::size_t i = 0; i < work.size(); ++i) {
        if (sculpture->corners[i].group != stage || !sculpture->corners[i].isCounted) continue;
        ++all;
        done += work[i].polished * work[i].polished;
    }
    return all > 0 ? done / all : 1;
}

void MainSculptureObject::CompleteCurrentPolishingStage(float seconds) {
    if (stage < 0) return;
    finishing[std::size_t(stage)] = std::max(seconds, 0.001f);
    stage = stage + 1 < stageCount ? stage + 1 : -1;
}

void MainSculptureObject::PolishAll() {
    stage = -1;
    std::ranges::fill(work, Work{1, 1});
    isChanged = true;
    LateUpdate();
}

void MainSculptureObject::LateUpdate() {
    if (decor && exemplar) StandOn(*decor); // wherever that is on its way
    const float seconds = Engine::App().clock.UnscaledDelta();
    for (std::size_t i = 0; i < finishing.size(); ++i) {
        if (finishing[i] <= 0) continue;
        const float share = Base::Clamp01(seconds / finishing[i]);
        finishing[i] = std::max(finishing[i] - seconds, 0.0f);
        isChanged = true;
        for (std::size_t corner = 0; corner < work.size(); ++corner)
            if (sculpture->corners[corner].group == static_cast<int>(i))
                for (float* done : {&work[corner].polished, &work[corner].shine}) *done = Base::Mix(*done, 1.0f, share);
    }
    if (!std::exchange(isChanged, false)) return;
    auto& corners = Object().Get<Engine::MeshRenderer>()->mesh->ChangeCorners();
    for (std::size_t i = 0; i < work.size(); ++i) Show(sculpture->corners[i], work[i], corners[i]);
}

} // namespace QuonMinigames::DigIt
