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

Mesh::Bounds Mesh::GetBounds() const {
    if (corners.empty()) return {};
    Bounds bounds{corners[0].position, corners[0].position};
    for (const auto& [position, normal, uv, color] : corners) {
        bounds.min = {std::min(bounds.min.x, position.x), std::min(bounds.min.y, position.y),
                      std::min(bounds.min.z, position.z)};
        bounds.max = {std::max(bounds.max.x, position.x), std::max(bounds.max.y, position.y),
                      std::max(bounds.max.z, position.z)};
    }
    return bounds;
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
