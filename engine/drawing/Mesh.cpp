/*
 * Keeps the data of a mesh, with bounds and radius that are computed on demand and kept until
 * ChangeVertices() is called again. The change flags are set as soon as the data is handed out,
 * whether or not it is then changed. MeshRenderer passes the mesh to the painter with its matrix,
 * material and shadow settings.
 */
#include "engine/drawing/Mesh.h"

#include "engine/app/Application.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/Painter.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace Engine {

std::vector<Mesh::Vertex>& Mesh::ChangeVertices() {
    cornersChanged = true;
    // Whoever keeps the returned reference must call this again before a later change, or bounds
    // computed in between stay as they were.
    bounds.reset();
    radius.reset();
    return corners;
}

std::vector<std::uint32_t>& Mesh::ChangeTriangles() {
    trianglesChanged = true;
    return triangles;
}

void Mesh::Bounds::Include(Base::Vector3 point) {
    min = {std::min(min.x, point.x), std::min(min.y, point.y), std::min(min.z, point.z)};
    max = {std::max(max.x, point.x), std::max(max.y, point.y), std::max(max.z, point.z)};
}

const Mesh::Bounds& Mesh::GetBounds() const {
    if (!bounds) {
        // Starting at a corner and not at 0 keeps the origin out of the bounds of a mesh that lies
        // elsewhere.
        bounds = corners.empty() ? Bounds() : Bounds{corners[0].position, corners[0].position};
        for (const Vertex& corner : corners) bounds->Include(corner.position);
    }
    return *bounds;
}

float Mesh::GetRadius() const {
    if (!radius) {
        const Base::Vector3 middle = (GetBounds().min + GetBounds().max) / 2;
        radius = 0;
        for (const Vertex& corner : corners) radius = std::max(*radius, (corner.position - middle).Length());
    }
    return *radius;
}

Mesh::Bounds BoundsOfTree(const SceneObject& object) {
    Mesh::Bounds bounds{object.Position(), object.Position()};
    for (const MeshRenderer* renderer : object.GetAllBelow<MeshRenderer>()) {
        if (!renderer->mesh) continue;
        const auto [min, max] = renderer->mesh->GetBounds();
        // The bits of i choose a corner of the box: 5 is min.x, max.y, min.z. In a turned object
        // any of the eight can be outermost, so all are needed.
        for (int i = 0; i < 8; ++i)
            bounds.Include(
                renderer->Object().LocalToWorld({i & 1 ? min.x : max.x, i & 2 ? min.y : max.y, i & 4 ? min.z : max.z}));
    }
    return bounds;
}

void MeshRenderer::Draw(Painter& painter) {
    if (mesh)
        painter.Draw(*mesh, Object().WorldMatrix(), *SharedMaterial(), OwnValuesOrNone(),
                     {castsShadows, receivesShadows});
}

void MeshRenderer::Describe(Base::Fields& f) {
    Renderer::Describe(f);
    FIELDS(f, castsShadows, receivesShadows);
}

const std::shared_ptr<Material>& MeshRenderer::StandardMaterial() const {
    return App().drawing.StandardMaterial("Lit");
}

void MeshRenderer::CopiedFrom(const Component& original) {
    Renderer::CopiedFrom(original);
    // Both renderers then show the same mesh, and changes to it appear in both.
    mesh = static_cast<const MeshRenderer&>(original).mesh;
}

} // namespace Engine
