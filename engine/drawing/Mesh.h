#pragma once

#include "engine/drawing/Renderer.h"
#include "engine/drawing/Shadows.h"

#include <vector>

namespace Engine {

/// A body in space: its surface in triangles, with the directions it faces, so that it can be lit.
class Mesh {
public:
    struct Corner {
        Base::Vector3 position, normal;
        Base::Vector2 uv;
        Base::Color color;
    };

    const std::vector<Corner>& Corners() const { return corners; }
    const std::vector<std::uint32_t>& Triangles() const { return triangles; }
    /// To write to; the change is seen the next time the mesh is drawn. The same number of corners costs least.
    std::vector<Corner>& ChangeCorners();
    std::vector<std::uint32_t>& ChangeTriangles();

    /// The lowest and the highest corner, by axis.
    struct Bounds {
        Base::Vector3 min, max;
        void Include(Base::Vector3 point);
    };
    const Bounds& GetBounds() const;
    /// From the middle of the bounds to the furthest corner. However it turns, it stays within.
    float GetRadius() const;

private:
    friend class GraphicsDevice;

    std::vector<Corner> corners;
    std::vector<std::uint32_t> triangles;
    mutable std::optional<Bounds> bounds; // once somebody has asked
    mutable std::optional<float> radius;
    mutable bool cornersChanged = true, trianglesChanged = true;
    mutable std::shared_ptr<void> onDevice; // releases what the device made of it
};

/// Shows a mesh. Of two meshes that one camera sees, the nearer one hides the other wherever they overlap; among flat
/// things a mesh has its place in the order like any other. Its material needs a shader for meshes, such as "Lit".
class MeshRenderer final : public Renderer {
public:
    std::shared_ptr<Mesh> mesh;
    /// Where there are shadows. What hides nothing throws none.
    ShadowCasting castsShadows = ShadowCasting::On;
    bool receivesShadows = true;

    void Draw(Painter& painter) override;
    void Describe(Base::Fields& f) override;

protected:
    const std::shared_ptr<Material>& StandardMaterial() const override;
    void CopiedFrom(const Component& original) override;
};

/// Of all meshes on and below an object, in the world.
Mesh::Bounds BoundsOfTree(const SceneObject& object);

} // namespace Engine
