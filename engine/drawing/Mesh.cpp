#include "engine/drawing/Mesh.h"

#include "engine/app/Application.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/Painter.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace Engine {

std::vector<Mesh::Corner>& Mesh::ChangeCorners() {
    cornersChanged = true;
    return corners;
}

std::vector<std::uint32_t>& Mesh::ChangeTriangles() {
    trianglesChanged = true;
    return triangles;
}

namespace {

void Extend(Mesh::Bounds& bounds, Base::Vector3 point) {
    bounds.min = {std::min(bounds.min.x, point.x), std::min(bounds.min.y, point.y), std::min(bounds.min.z, point.z)};
    bounds.max = {std::max(bounds.max.x, point.x), std::max(bounds.max.y, point.y), std::max(bounds.max.z, point.z)};
}

} // namespace

Mesh::Bounds Mesh::GetBounds() const {
    if (corners.empty()) return {};
    Bounds bounds{corners[0].position, corners[0].position};
    for (const Corner& corner : corners) Extend(bounds, corner.position);
    return bounds;
}

Mesh::Bounds BoundsOfTree(const SceneObject& object) {
    Mesh::Bounds whole{object.Position(), object.Position()};
    for (const MeshRenderer* part : object.GetAllBelow<MeshRenderer>()) {
        if (!part->mesh) continue;
        const auto [min, max] = part->mesh->GetBounds();
        for (int i = 0; i < 8; ++i)
            Extend(whole,
                   part->Object().LocalToWorld({i & 1 ? min.x : max.x, i & 2 ? min.y : max.y, i & 4 ? min.z : max.z}));
    }
    return whole;
}

void MeshRenderer::Draw(Painter& painter) {
    if (mesh) painter.Draw(*mesh, Object().WorldMatrix(), *SharedMaterial(), OwnValuesOrNone());
}

const std::shared_ptr<Material>& MeshRenderer::StandardMaterial() const {
    return App().drawing.StandardMaterial("Lit");
}

void MeshRenderer::CopiedFrom(const Component& original) {
    Renderer::CopiedFrom(original);
    mesh = static_cast<const MeshRenderer&>(original).mesh;
}

} // namespace Engine
