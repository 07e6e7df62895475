#include "engine/ui/Graphic.h"

#include "engine/drawing/Material.h"
#include "engine/scene/SceneObject.h"

namespace Engine {

using Base::Color;

void Graphic::SetColor(Color value) {
    if (value == color) return;
    color = value;
    Redraw();
}

void Graphic::CopiedFrom(const Component& original) { CopyMaterialOf(static_cast<const Graphic&>(original)); }

void Graphic::Describe(Base::Fields& f) { f("color", color)("material", material)("takesTouches", takesTouches); }

void Graphic::FieldsChanged() {
    Redraw();
    LayoutPart::FieldsChanged();
}

void Graphic::Draw(Painter& painter, Color tint) {
    tint = tint * stateColor;
    const Base::Vector2 size = Rectangle().Size();
    if (isOld || size != builtSize || parts.empty()) { // without parts it may wait for a texture
        parts.clear();
        Build(parts);
        isOld = false;
        builtSize = size;
        placed.clear();
    }
    const Base::Matrix& world = Object().WorldMatrix();
    if (placed.size() != parts.size() || placedAt != world || placedTint != tint) {
        placedAt = world;
        placedTint = tint;
        placed.resize(parts.size());
        for (std::size_t i = 0; i < parts.size(); ++i) {
            placed[i] = parts[i].shape.vertices;
            for (Vertex& vertex : placed[i]) {
                vertex.position = world.Point(vertex.position);
                vertex.color = vertex.color * tint;
            }
        }
    }
    for (std::size_t i = 0; i < parts.size(); ++i)
        painter.Draw(placed[i], parts[i].shape.triangles, parts[i].texture.get(),
                     parts[i].material ? *parts[i].material : *SharedMaterial());
}

} // namespace Engine
