#pragma once

#include "engine/drawing/Renderer.h"
#include "engine/drawing/Shape.h"

namespace Engine {

/// Triangles that the game has made itself.
class FlatMesh final : public Renderer {
public:
    /// In the object's own space.
    Shape shape;
    std::shared_ptr<Texture> texture;

    void Draw(Painter& painter) override;
    void Describe(Base::Fields& f) override;

protected:
    void CopiedFrom(const Component& original) override;
};

} // namespace Engine
