/*
 * Lets a sculpture be polished in stages, then painted and decorated. Every corner has an entry in
 * work, at the same index as in the sculpture and the mesh; Draw() raises the entries under the
 * brush and LateUpdate() writes them to the mesh when something has changed. Completing a stage
 * moves on to the next one at once, while its remaining roughness is smoothed over the following
 * updates. Init() must come first, since the other methods use the sculpture and materials it
 * sets.
 */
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

void MainSculptureObject::UpdateVertex(const SculptureConfigPiece::Corner& corner, Work progress,
                                       Engine::Mesh::Vertex& vertex) {
    // Runs from the rough to the deep shape. The mix of two unit normals is shorter than 1, hence
    // the normalizing. Of the colour only r changes; the other channels keep what CornersOf()
    // stored.
    vertex.position = Base::Mix(corner.rough, corner.deep, progress.polished);
    vertex.normal = Base::Mix(corner.roughNormal, corner.deepNormal, progress.polished).Normalized();
    vertex.color.r = progress.shine;
}

std::vector<Engine::Mesh::Vertex> MainSculptureObject::CornersOf(const SculptureConfigPiece& sculpture,
                                                                 float stoneHeight) {
    std::vector<Engine::Mesh::Vertex> corners;
    corners.reserve(sculpture.corners.size());
    for (const auto& corner : sculpture.corners) {
        // The colour carries data: shine, light, height as a fraction of the stone, and stone. A
        // corner at 1.5 in a stone 3 high gets 0.5, so stoneHeight must not be 0.
        corners.push_back({{}, {}, {1, 0.2f}, {0, corner.light, corner.deep.y / stoneHeight, corner.stone}});
        UpdateVertex(corner, {SmoothAtFirst(corner), SmoothAtFirst(corner)}, corners.back());
    }
    return corners;
}

void MainSculptureObject::Init(const SculptureConfigPiece& newSculpture, std::vector<Engine::Mesh::Vertex> corners,
                               std::size_t polishingStageCount) {
    // Only the address is kept, so the sculpture must outlive this object. The corners passed in
    // must have the same order as its own.
    sculpture = &newSculpture;
    stageCount = static_cast<int>(polishingStageCount);
    // A sibling, not a child, so that it keeps the figure's first placement when SetDecor() moves
    // and scales the figure.
    decorations = &Object().Parent()->AddChild("Decorations");
    decorations->SetLocalPosition(Object().LocalPosition());
    decorations->SetLocalRotation(Object().LocalRotation());
    decorations->SetLocalScale(Object().LocalScale());
    auto& body = *Object().Get<Engine::MeshRenderer>();
    body.SetMaterial(StoneLook::NewMaterial());
    body.mesh = std::make_shared<Engine::Mesh>();
    body.mesh->ChangeTriangles() = sculpture->triangles;
    body.mesh->ChangeVertices() = std::move(corners);
    work.clear();
    for (const auto& corner : sculpture->corners) work.push_back({SmoothAtFirst(corner), SmoothAtFirst(corner)});
}

void MainSculptureObject::SetMaterial(const SculptureMaterialAsset& asset) {
    asset.ApplyToFigure(*Object().Get<Engine::MeshRenderer>()->SharedMaterial());
}

float MainSculptureObject::Paint(const SculptureMaterialAsset& asset, const MinigameEnvironment& environment) {
    // Each paint is a copy of the figure, visible from its own lower edge up to that of the next paint. When the newest
    // one has reached the foot, the figure itself gets its colour, and the copies are destroyed.
    Engine::Ref body = Object().Get<Engine::MeshRenderer>();
    Engine::Ref previous = coat ? coat : body;
    auto& newCoat = Object().AddChild(asset.id).Add<Engine::MeshRenderer>();
    newCoat.Object().SetLayer(Object().Layer());
    newCoat.SetOrder(body->Order());
    // The mesh is shared, so polishing also shows on the paint.
    newCoat.mesh = body->mesh;
    newCoat.SetMaterial(StoneLook::NewMaterial());
    asset.ApplyToFigure(*newCoat.SharedMaterial());
    coat = &newCoat;
    const float duration = environment.AppearCurve.Duration();
    // The environment is held by reference for the whole animation and must live until it ends,
    // whereas the asset is copied for the last step.
    const auto showAt = [previous, &environment](Engine::MeshRenderer& paint, float remaining) {
        paint.SharedMaterial()->SetFloat("_PortalGate", environment.AppearCurve.At(remaining));
        if (previous)
            previous->SharedMaterial()->SetFloat("_PortalUpperGate", environment.DisappearCurve.At(remaining));
    };
    // Sets the starting state at once, before the animation first runs.
    showAt(newCoat, duration);
    // A duration of 2 at speed 4 takes 0.5 seconds; the lower limit avoids dividing by 0.
    const float seconds = duration / std::max(environment.transitionSpeed, 0.01f);
    Engine::Animate(
        newCoat, [duration](const Engine::MeshRenderer&) { return duration; }, showAt, 0.0f, seconds)
        .SetEase(Engine::Ease::Linear)
        .OnComplete([this, body, previous, asset, newest = Engine::Ref(&newCoat)] {
            if (previous && previous != body) previous->Object().Destroy();
            // A newer paint has started meanwhile. This copy must stay as its background, and is
            // destroyed as its previous one when the newer paint completes.
            if (coat != newest) return;
            SetMaterial(asset);
            // The first paint has been moving this gate of the figure, so it is set anew before
            // the copy that covers the figure goes.
            body->SharedMaterial()->SetFloat("_PortalUpperGate", 2);
            std::exchange(coat, {})->Object().Destroy();
        });
    return seconds;
}

void MainSculptureObject::SetDecor(const std::vector<DecorAsset>& assets, int index) {
    if (decor) decor->Destroy();
    decor = nullptr;
    // An index out of range, or an asset without a figure, just removes the current decoration.
    const bool isAny = index >= 0 && std::size_t(index) < assets.size() && assets[std::size_t(index)].figure;
    const DecorAsset asset = isAny ? assets[std::size_t(index)] : DecorAsset();
    exemplar = asset.sculptureObjectExemplar;
    if (exemplar) {
        // Starts from the first scale each time, so changes don't multiply: exemplars of 0.8 and
        // then 0.5 end at 0.5, not at 0.4.
        Object().SetLocalScale(decorations->LocalScale() * exemplar->scale);
        StandOn(*decorations);
    }
    if (!isAny) return;
    decor = &decorations->AddChild(asset.id);
    decor->Add<FigureView>().Show(*asset.figure, asset.glossiness);
    decor->SetLayer(Object().Layer());
}

void MainSculptureObject::StandOn(const Engine::SceneObject& support) {
    // Reads the exemplar without a check, so callers must make sure that there is one.
    Object().SetPosition(support.LocalToWorld(exemplar->position));
    Object().SetRotation(support.Rotation() * Base::Quaternion::Euler(exemplar->rotation));
}

std::optional<MainSculptureObject::SurfacePoint> MainSculptureObject::Hit(const Engine::Ray& ray) const {
    auto hit = sculpture->Hit({Object().WorldToLocal(ray.origin), Object().WorldToLocalDirection(ray.direction)});
    if (hit) *hit = {Object().LocalToWorld(hit->point), Object().LocalToWorldDirection(hit->normal)};
    return hit;
}

// Moves a box along the ray and stops it at the first vertex within its width and height, so that
// a wide tool doesn't sink into parts beside the contact. The search starts at the contact's
// distance, which is the result if no vertex is nearer. The sides of the box follow the world's
// axes, turned into local space.
Vector3 MainSculptureObject::HitByBox(const Engine::Ray& ray, const SurfacePoint& contact, Vector3 halfSize) const {
    const Vector3 from = Object().WorldToLocal(ray.origin), to = Object().WorldToLocal(contact.point);
    const Vector3 direction = (to - from).Normalized();
    const Vector3 right = Object().WorldToLocalDirection(Vector3::Right),
                  up = Object().WorldToLocalDirection(Vector3::Up);
    float nearest = (to - from).Length();
    for (const auto& corner : sculpture->corners) {
        const Vector3 offset = corner.deep - from;
        const float distance = Base::Dot(offset, direction);
        if (distance >= nearest) continue;
        const Vector3 sideways = offset - direction * distance;
        if (std::abs(Base::Dot(sideways, right)) <= halfSize.x && std::abs(Base::Dot(sideways, up)) <= halfSize.y)
            nearest = distance;
    }
    return Object().LocalToWorld(from + direction * nearest);
}

std::optional<Vector3> MainSculptureObject::RoughestPoint(Vector3 eye, float radius) const {
    const Vector3 from = Object().WorldToLocal(eye);
    struct Spot {
        Vector3 sum;
        float rough = 0;
    };
    std::map<std::array<int, 3>, Spot> spots; // the surface, divided into cubes
    for (std::size_t i = 0; i < work.size(); ++i) {
        const auto& corner = sculpture->corners[i];
        const float facing = Base::Dot(corner.deepNormal, (from - corner.deep).Normalized());
        // Skips corners of other stages and those seen at a flat angle, beyond about 78 degrees,
        // or from behind.
        if (corner.group != stage || facing <= 0.2f) continue;
        // Otherwise the edges of the plinth, which have many vertices, would come before the face.
        const float importance = std::max(corner.deep.y, 0.01f);
        const float rough = (1 - work[i].polished) * facing * importance;
        const auto cube = [radius](float coordinate) {
            // Rounds down so that the cubes on both sides of 0 stay apart: with a radius of 0.5,
            // -0.2 falls into cube -1 and 0.2 into cube 0. A cast alone would put both into 0.
            return static_cast<int>(std::floor(coordinate / (2 * radius)));
        };
        Spot& spot = spots[{cube(corner.deep.x), cube(corner.deep.y), cube(corner.deep.z)}];
        spot.sum += corner.deep * rough;
        spot.rough += rough;
    }
    const auto roughest = std::ranges::max_element(spots, {}, [](const auto& spot) { return spot.second.rough; });
    // Nothing is left to polish; this also avoids dividing by 0 below.
    if (roughest == spots.end() || roughest->second.rough <= 0) return std::nullopt;
    // The mean, weighted by roughness: weights 1 and 3 at heights 1 and 2 give 7 / 4 = 1.75. It
    // can lie off the surface, so a ray from the eye then finds the visible point there.
    const Vector3 middle = roughest->second.sum / roughest->second.rough;
    const auto hit = sculpture->Hit({from, (middle - from).Normalized()});
    return Object().LocalToWorld(hit ? hit->point : middle);
}

void MainSculptureObject::Draw(const SurfacePoint& contact, const MinigameGameplaySettings& settings, float seconds) {
    const Vector3 center = Object().WorldToLocal(contact.point);
    const Vector3 facing = Object().WorldToLocalDirection(contact.normal).Normalized();
    const float squaredRadius = settings.polishingBrushRadius * settings.polishingBrushRadius;
    const auto polish = [&](float& done, Vector3 point, float multiplier) {
        const Vector3 offset = point - center;
        // The brush is a cylinder along the contact's normal. The multiplier applies to the
        // squared radius, so 4 doubles the radius.
        const float height = Base::Dot(offset, facing), squaredDistance = Base::Dot(offset, offset) - height * height,
                    maxSquaredDistance = squaredRadius * multiplier;
        if (height >= settings.polishingBrushDeepOut || -height >= settings.polishingBrushDeepIn ||
            squaredDistance >= maxSquaredDistance)
            return;
        // Takes a share of what is still missing, so the value approaches 1 and can't pass it. At
        // the centre, an intensity of 500 over 0.02 seconds gives 0.1, which raises 0.5 to 0.55.
        done += (1 - done) *
                Base::Clamp01((1 - squaredDistance / maxSquaredDistance) * settings.paintingIntencity * seconds / 100);
    };
    float countedVertices = 0, sum = 0;
    for (std::size_t i = 0; i < work.size(); ++i) {
        const auto& corner = sculpture->corners[i];
        Work& done = work[i];
        // Tests the corner where it is now, partly polished, while the shine is tested against the
        // final shape.
        polish(done.polished, Base::Mix(corner.rough, corner.deep, done.polished),
               settings.abstractMeshBrushRadiusMultiplier);
        polish(done.shine, corner.deep, settings.polishingBrushRadiusMultiplier);
        if (corner.group != stage) continue;
        if (corner.isCounted) ++countedVertices;                                // the others only add to the sum
        sum += corner.rough == corner.deep ? 1 : done.polished * done.polished; // a vertex without depth counts as done
    }
    // Uncounted corners can lift the sum above the count, hence the limit. The squares make
    // half-polished corners count as 0.25. A stage with nothing to count is complete.
    progress = countedVertices > 0 ? std::min(sum / countedVertices, 1.0f) : 1;
    isChanged = true;
}

void MainSculptureObject::CompleteCurrentPolishingStage(float seconds) {
    if (stage < 0) return;
    // The shine is finished at once; the shape follows through the entry in finishing.
    for (std::size_t i = 0; i < work.size(); ++i)
        if (sculpture->corners[i].group == stage) work[i].shine = 1;
    // LateUpdate() divides by these seconds, so they must not be 0.
    finishing.push_back({stage, std::max(seconds, 0.001f)});
    // After the last stage there is none, marked by -1.
    stage = stage + 1 < stageCount ? stage + 1 : -1;
    progress = 0;
}

void MainSculptureObject::PolishGroup(int group, float fraction) {
    // The fraction is of the remaining way, so calls build on each other: 0.25 and then 0.5 take a
    // corner from 0 to 0.625.
    for (std::size_t i = 0; i < work.size(); ++i)
        if (sculpture->corners[i].group == group) work[i].polished = Base::Mix(work[i].polished, 1.0f, fraction);
    isChanged = true;
}

void MainSculptureObject::PolishAll() {
    stage = -1;
    std::ranges::fill(work, Work{1, 1});
    isChanged = true;
    // Writes the mesh now instead of waiting for the next update.
    LateUpdate();
}

void MainSculptureObject::LateUpdate() {
    if (decor && exemplar) StandOn(*decor); // follows the decoration's animation
    const float seconds = Engine::App().clock.UnscaledDelta();
    for (Finishing& group : finishing) {
        PolishGroup(group.stage, group.progressTime);
        group.progressTime += seconds / group.seconds;
        // The growing fractions only come near 1, so the last step sets it exactly before the
        // entry is removed.
        if (group.progressTime > 1) PolishGroup(group.stage, 1);
    }
    std::erase_if(finishing, [](const Finishing& group) { return group.progressTime > 1; });
    // Comes after the loop above, whose calls can set the flag; without a change the mesh isn't
    // touched.
    if (!std::exchange(isChanged, false)) return;
    auto& corners = Object().Get<Engine::MeshRenderer>()->mesh->ChangeVertices();
    for (std::size_t i = 0; i < work.size(); ++i) UpdateVertex(sculpture->corners[i], work[i], corners[i]);
}

} // namespace QuonMinigames::DigIt
