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

/// Vertices that no stage polishes are smooth from the beginning.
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
    // Each paint is a copy of the figure, visible from its own lower edge up to that of the next paint. When the newest
    // one has reached the foot, the figure itself gets its colour, and the copies are destroyed.
    Engine::Ref body = Object().Get<Engine::MeshRenderer>();
    Engine::Ref old = coat ? coat : body;
    auto& next = Object().AddChild(asset.id).Add<Engine::MeshRenderer>();
    next.Object().SetLayer(Object().Layer());
    next.SetOrder(body->Order());
    next.mesh = body->mesh;
    next.SetMaterial(StoneLook::NewMaterial());
    asset.ShowOnFigure(*next.SharedMaterial());
    coat = &next;
    const float whole = environment.AppearCurve.Duration();
    const auto show = [old, &environment](Engine::MeshRenderer& shown, float left) {
        shown.SharedMaterial()->SetFloat("_PortalGate", environment.AppearCurve.At(left));
        if (old) old->SharedMaterial()->SetFloat("_PortalUpperGate", environment.DisappearCurve.At(left));
    };
    show(next, whole);
    const float seconds = whole / std::max(environment.transitionSpeed, 0.01f);
    Engine::Animate(
        next, [whole](const Engine::MeshRenderer&) { return whole; }, show, 0.0f, seconds)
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
    if (exemplar) {
        Object().SetLocalScale(home->LocalScale() * exemplar->scale);
        StandOn(*home);
    }
    if (!isAny) return;
    decor = &home->AddChild(asset.id);
    decor->Add<FigureView>().Show(*asset.figure, asset.glossiness);
    decor->SetLayer(Object().Layer());
}

void MainSculptureObject::StandOn(const Engine::SceneObject& support) {
    Object().SetPosition(support.LocalToWorld(exemplar->position));
    Object().SetRotation(support.Rotation() * Base::Quaternion::Euler(exemplar->rotation));
}

std::optional<MainSculptureObject::Place> MainSculptureObject::Hit(const Engine::Ray& ray) const {
    auto place = sculpture->Hit({Object().WorldToLocal(ray.origin), Object().WorldToLocalDirection(ray.direction)});
    if (place) *place = {Object().LocalToWorld(place->point), Object().LocalToWorldDirection(place->normal)};
    return place;
}

Vector3 MainSculptureObject::HitByBox(const Engine::Ray& ray, const Place& place, Vector3 halfSize) const {
    const Vector3 from = Object().WorldToLocal(ray.origin), to = Object().WorldToLocal(place.point);
    const Vector3 way = (to - from).Normalized();
    const Vector3 right = Object().WorldToLocalDirection(Vector3::Right),
                  up = Object().WorldToLocalDirection(Vector3::Up);
    float nearest = (to - from).Length();
    for (const auto& corner : sculpture->corners) {
        const Vector3 there = corner.deep - from;
        const float along = Base::Dot(there, way);
        if (along >= nearest) continue;
        const Vector3 beside = there - way * along;
        if (std::abs(Base::Dot(beside, right)) <= halfSize.x && std::abs(Base::Dot(beside, up)) <= halfSize.y)
            nearest = along;
    }
    return Object().LocalToWorld(from + way * nearest);
}

std::optional<Vector3> MainSculptureObject::RoughPlace(Vector3 eye, float radius) const {
    const Vector3 from = Object().WorldToLocal(eye);
    struct Spot {
        Vector3 sum;
        float rough = 0;
    };
    std::map<std::array<int, 3>, Spot> spots; // the surface, divided into cubes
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
    const auto polish = [&](float& done, Vector3 place, float multiplier) {
        const Vector3 way = place - middle;
        const float out = Base::Dot(way, facing), away = Base::Dot(way, way) - out * out, reach = radius * multiplier;
        if (out >= settings.polishingBrushDeepOut || -out >= settings.polishingBrushDeepIn || away >= reach) return;
        done += (1 - done) * Base::Clamp01((1 - away / reach) * settings.paintingIntencity * seconds / 100);
    };
    float all = 0, sum = 0;
    for (std::size_t i = 0; i < work.size(); ++i) {
        const auto& corner = sculpture->corners[i];
        Work& done = work[i];
        polish(done.polished, Base::Mix(corner.rough, corner.deep, done.polished),
               settings.abstractMeshBrushRadiusMultiplier);
        polish(done.shine, corner.deep, settings.polishingBrushRadiusMultiplier);
        if (corner.group != stage) continue;
        if (corner.isCounted) ++all;                                            // the others only add to the sum
        sum += corner.rough == corner.deep ? 1 : done.polished * done.polished; // a vertex without depth counts as done
    }
    progress = all > 0 ? std::min(sum / all, 1.0f) : 1;
    isChanged = true;
}

void MainSculptureObject::CompleteCurrentPolishingStage(float seconds) {
    if (stage < 0) return;
    for (std::size_t i = 0; i < work.size(); ++i)
        if (sculpture->corners[i].group == stage) work[i].shine = 1;
    finishing.push_back({stage, std::max(seconds, 0.001f)});
    stage = stage + 1 < stageCount ? stage + 1 : -1;
    progress = 0;
}

void MainSculptureObject::PaintWholeGroup(int group, float share) {
    for (std::size_t i = 0; i < work.size(); ++i)
        if (sculpture->corners[i].group == group) work[i].polished = Base::Mix(work[i].polished, 1.0f, share);
    isChanged = true;
}

void MainSculptureObject::PolishAll() {
    stage = -1;
    std::ranges::fill(work, Work{1, 1});
    isChanged = true;
    LateUpdate();
}

void MainSculptureObject::LateUpdate() {
    if (decor && exemplar) StandOn(*decor); // follows the decoration's animation
    const float seconds = Engine::App().clock.UnscaledDelta();
    for (Finishing& group : finishing) {
        PaintWholeGroup(group.stage, group.progressTime);
        group.progressTime += seconds / group.seconds;
        if (group.progressTime > 1) PaintWholeGroup(group.stage, 1);
    }
    std::erase_if(finishing, [](const Finishing& group) { return group.progressTime > 1; });
    if (!std::exchange(isChanged, false)) return;
    auto& corners = Object().Get<Engine::MeshRenderer>()->mesh->ChangeCorners();
    for (std::size_t i = 0; i < work.size(); ++i) Show(sculpture->corners[i], work[i], corners[i]);
}

} // namespace QuonMinigames::DigIt
