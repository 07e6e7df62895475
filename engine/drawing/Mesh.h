#pragma once

#include "engine/drawing/Renderer.h"
#include "engine/drawing/Shadows.h"

#include <vector>

namespace Engine {

/// Body in space, made of triangles. Its corners have normals, so that it can be lit.
class Mesh {
public:
    struct Vertex {
        Base::Vector3 position, normal;
        Base::Vector2 uv;
        Base::Color color;
    };

    const std::vector<Vertex>& Vertices() const { return corners; }
    const std::vector<std::uint32_t>& Triangles() const { return triangles; }
    /// ChangeVertices() and ChangeTriangles() return the data to be changed. The change is visible when the mesh is
    /// next drawn. It is cheaper to change only the vertices.
    std::vector<Vertex>& ChangeVertices();
    std::vector<std::uint32_t>& ChangeTriangles();

    /// Lowest and highest value on each axis.
    struct Bounds {
        Base::Vector3 min, max;
        void Include(Base::Vector3 point);
    };
    const Bounds& GetBounds() const;
    /// Distance from the middle of the bounds to the furthest corner. The mesh stays within, however it is turned.
    float GetRadius() const;

private:
    friend class GraphicsDevice;

    std::vector<Vertex> corners;
    std::vector<std::uint32_t> triangles;
    mutable std::optional<Bounds> bounds; // computed when it is first needed
    mutable std::optional<float> radius;
    mutable bool cornersChanged = true, trianglesChanged = true;
    mutable std::shared_ptr<void> onDevice; // counterpart on the graphics chip, which is freed with the mesh
};

/// Shows a mesh. Of two meshes that one camera sees, the nearer one hides the other where they overlap; among flat
/// renderers, a mesh has its place in the sorting order. The material needs a shader for meshes, such as "Lit".
class MeshRenderer final : public Renderer {
public:
    std::shared_ptr<Mesh> mesh;
    /// Only have an effect if shadows are on (see Drawing::shadows), except that ShadowsOnly always hides the mesh
    /// itself. A mesh whose material hides nothing throws no shadow.
    ShadowCasting castsShadows = ShadowCasting::On;
    bool receivesShadows = true;

    void Draw(Painter& painter) override;
    void Describe(Base::Fields& f) override;

protected:
    const std::shared_ptr<Material>& StandardMaterial() const override;
    void CopiedFrom(const Component& original) override;
};

/// Returns the bounds in the world of an object's position and of the meshes on and below it, without inactive objects.
Mesh::Bounds BoundsOfTree(const SceneObject& object);

} // namespace Engine
