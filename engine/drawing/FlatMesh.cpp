/*
 * Draws a shape of the object's own and takes it along when the component is copied.
 */
#include "engine/drawing/FlatMesh.h"

#include "engine/drawing/Texture.h"
#include "engine/scene/SceneObject.h"

namespace Engine {

void FlatMesh::Draw(Painter& painter) {
    // Placing the member itself would move it further with each frame.
    Shape placed = shape;
    placed.Place(Object().WorldMatrix());
    painter.Draw(placed.vertices, placed.triangles, texture.get(), *SharedMaterial(), OwnValuesOrNone());
}

void FlatMesh::Describe(Base::Fields& f) {
    Renderer::Describe(f);
    f("texture", texture);
}

void FlatMesh::CopiedFrom(const Component& original) {
    Renderer::CopiedFrom(original);
    shape = static_cast<const FlatMesh&>(original).shape;
}

} // namespace Engine
