#include "minigames/sculpting/MainSculptureObject.h"

#include "base/Parallel.h"
#include "base/Random.h"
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

void MainSculptureObject::Init(const Figure& newFigure, const std::vector<SculptureProcessingStage>& polishingStages,
                               float stoneHeight) {
    figure = &newFigure;
    stageCount = static_cast<int>(polishingStages.size());
    finishing.assign(polishingStages.size(), 0);
    home = &Object().Parent()->AddChild("Decorations");
    home->SetLocalPosition(Object().LocalPosition());
    home->SetLocalRotation(Object().LocalRotation());
    home->SetLocalScale(Object().LocalScale());
    auto& body = *Object().Get<Engine::MeshRenderer>();
    body.SetMaterial(StoneLook::NewMaterial());
    body.mesh = std::make_shared<Engine::Mesh>(figure->Surface());
    CutRoughly();
    for (Cut& cut : surface) {
        if (cut.deepNormal.y < -0.6f) { // nobody gets there
            cut.polished = cut.shine = 1;
            cut.stage = -1;
            continue;
        }
        float best = -1000;
        for (int i = 0; i < stageCount; ++i) {
            // Turned by its angle, the table shows this side to the camera.
            const float angle = polishingStages[std::size_t(i)].RotationSettings.FixedAngle;
            const Vector3 toCamera = Base::Quaternion::Euler({0, -angle, 0}) * -Vector3::Forward;
            const auto& region = polishingStages[std::size_t(i)].Region;
            const bool isIts = region && region->Distance(cut.deep) < 0;
            const float seen = isIts ? 1000 : Base::Dot(cut.deepNormal + cut.deep, toCamera);
            if (seen <= best) continue;
            best = seen;
            cut.stage = i;
        }
    }
    auto& corners = body.mesh->ChangeCorners();
    for (auto& corner : corners) {
        corner.uv = {1, 0.2f};
        corner.color = {0, corner.color.a, corner.position.y / stoneHeight, corner.color.r};
    }
    isChanged = true;
}

void MainSculptureObject::CutRoughly() {
    // A chisel leaves even cuts around the figure. Each part of the surface lies below the nearest one.
    const auto& corners = figure->Surface().Corners();
    constexpr std::size_t cornersToACut = 60;
    constexpr float away = 0.03f, reach = 0.2f, least = 0.012f, most = 0.05f;
    Base::Random random(3);
    std::vector<Engine::Mesh::Corner> cuts;
    for (std::size_t i = 0; i < corners.size() / cornersToACut; ++i) cuts.push_back(random.Pick(corners));
    surface.resize(corners.size());
    const auto findCut = [&](std::size_t index) {
        const auto& corner = corners[index];
        float out = most;
        Vector3 normal = corner.normal;
        for (const auto& cut : cuts) {
            const float slant = Base::Dot(corner.normal, cut.normal);
            const Vector3 way = cut.position + cut.normal * away - corner.position;
            if (slant < 0.4f || Base::Dot(way, way) > reach * reach) continue;
            const float gap = Base::Dot(way, cut.normal) / slant;
            if (gap >= out) continue;
            out = std::max(gap, least);
            normal = cut.normal;
        }
        surface[index] = {.rough = corner.position + corner.normal * out,
                          .roughNormal = (normal * 4 + corner.normal).Normalized(),
                          .deep = corner.position,
                          .deepNormal = corner.normal};
    };
    Base::InParallel(corners.size(), findCut, 0, 256);
    SmoothCuts();
}

void MainSculptureObject::SmoothCuts() {
    const auto& triangles = figure->Surface().Triangles();
    for (int pass = 0; pass < 3; ++pass) {
        std::vector<std::pair<Vector3, float>> around(surface.size());
        for (std::size_t i = 0; i < triangles.size(); ++i) {
            auto& [sum, count] = around[triangles[i]];
            sum += surface[triangles[i % 3 == 2 ? i - 2 : i + 1]].rough;
            ++count;
        }
        for (std::size_t i = 0; i < surface.size(); ++i)
            if (around[i].second > 0)
                surface[i].rough = Base::Mix(surface[i].rough, around[i].first / around[i].second, 0.6f);
    }
}

void MainSculptureObject::SetMaterial(const SculptureMaterialAsset& asset) {
    asset.Show(*Object().Get<Engine::MeshRenderer>()->SharedMaterial());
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
    asset.Show(*next.SharedMaterial());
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
    const auto& [position, rotation, scale] = asset.sculptureObjectExemplar;
    Object().SetPosition(home->LocalToWorld(position));
    Object().SetLocalRotation(home->LocalRotation() * Base::Quaternion::Euler(rotation));
    Object().SetLocalScale(home->LocalScale() * scale);
    if (!isAny) return;
    decor = &home->AddChild(asset.id);
    decor->Add<FigureView>().Show(*asset.figure, asset.glossiness);
    decor->SetLayer(Object().Layer());
}

std::optional<Vector3> MainSculptureObject::Hit(const Engine::Ray& ray) const {
    const auto point = figure->Hit({Object().WorldToLocal(ray.origin), Object().WorldToLocalDirection(ray.direction)});
    return point ? std::optional(Object().LocalToWorld(*point)) : std::nullopt;
}

std::optional<Vector3> MainSculptureObject::RoughPlace(Vector3 eye, float radius) const {
    const Vector3 from = Object().WorldToLocal(eye);
    struct Spot {
        Vector3 sum;
        float rough = 0;
    };
    std::map<std::array<int, 3>, Spot> spots; // the surface in cubes
    for (const Cut& cut : surface) {
        const float facing = Base::Dot(cut.deepNormal, (from - cut.deep).Normalized());
        if (cut.stage != stage || facing <= 0.2f) continue;
        const float rough = (1 - cut.polished) * facing;
        const auto cube = [radius](float way) { return static_cast<int>(std::floor(way / (2 * radius))); };
        Spot& spot = spots[{cube(cut.deep.x), cube(cut.deep.y), cube(cut.deep.z)}];
        spot.sum += cut.deep * rough;
        spot.rough += rough;
    }
    const auto roughest = std::ranges::max_element(spots, {}, [](const auto& spot) { return spot.second.rough; });
    if (roughest == spots.end() || roughest->second.rough <= 0) return std::nullopt;
    const Vector3 middle = roughest->second.sum / roughest->second.rough;
    return Object().LocalToWorld(figure->Hit({from, (middle - from).Normalized()}).value_or(middle));
}

void MainSculptureObject::Draw(Vector3 point, const MinigameGameplaySettings& settings, float seconds) {
    const Vector3 middle = Object().WorldToLocal(point), facing = figure->Normal(middle);
    const float radius = settings.polishingBrushRadius * settings.polishingBrushRadius;
    for (Cut& cut : surface) {
        const Vector3 way = cut.deep - middle;
        const float away = Base::Dot(way, way);
        if (Base::Dot(cut.deepNormal, facing) < -0.2f) continue; // not through thin parts
        for (const auto& [done, reach] : {std::pair(&cut.polished, radius * settings.abstractMeshBrushRadiusMultiplier),
                                          {&cut.shine, radius * settings.polishingBrushRadiusMultiplier}}) {
            if (away >= reach) continue;
            *done += (1 - *done) * (1 - std::pow(1 - settings.paintingIntencity, seconds * (1 - away / reach)));
            if (*done > 0.97f) *done = 1;
        }
    }
    isChanged = true;
}

float MainSculptureObject::GetCurrentPolishingStageProgress() const {
    float all = 0, done = 0;
    for (const Cut& cut : surface) {
        if (cut.stage != stage) continue;
        ++all;
        done += cut.polished * cut.polished;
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
    for (Cut& cut : surface) cut.polished = cut.shine = 1;
    isChanged = true;
    LateUpdate();
}

void MainSculptureObject::LateUpdate() {
    const float seconds = Engine::App().clock.UnscaledDelta();
    for (std::size_t i = 0; i < finishing.size(); ++i) {
        if (finishing[i] <= 0) continue;
        const float share = Base::Clamp01(seconds / finishing[i]);
        finishing[i] = std::max(finishing[i] - seconds, 0.0f);
        isChanged = true;
        for (Cut& cut : surface)
            if (cut.stage == static_cast<int>(i))
                for (float* done : {&cut.polished, &cut.shine}) *done = Base::Mix(*done, 1.0f, share);
    }
    if (!std::exchange(isChanged, false)) return;
    auto& corners = Object().Get<Engine::MeshRenderer>()->mesh->ChangeCorners();
    for (std::size_t i = 0; i < surface.size(); ++i) {
        const Cut& cut = surface[i];
        corners[i].position = Base::Mix(cut.rough, cut.deep, cut.polished);
        corners[i].normal = Base::Mix(cut.roughNormal, cut.deepNormal, cut.polished).Normalized();
        corners[i].color.r = cut.shine;
    }
}

} // namespace QuonMinigames::DigIt
