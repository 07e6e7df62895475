#include "engine/ui/Graphic.h"

#include "engine/app/Application.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/Material.h"
#include "engine/scene/SceneObject.h"

namespace Engine {

using Base::Color;

void Graphic::SetColor(Color value) {
    if (value == color) return;
    color = value;
    Redraw();
}

const std::shared_ptr<Material>& Graphic::SharedMaterial() const { return material ? material : StandardMaterial(); }

const std::shared_ptr<Material>& Graphic::StandardMaterial() const { return App().drawing.StandardMaterial(); }

void Graphic::SetMaterial(std::shared_ptr<Material> value) {
    material = std::move(value);
    hasOwnMaterial = false;
}

Material& Graphic::OwnMaterial() {
    if (!hasOwnMaterial) material = std::make_shared<Material>(*SharedMaterial());
    hasOwnMaterial = true;
    return *material;
}

void Graphic::CopiedFrom(const Component& original) {
    auto& other = static_cast<const Graphic&>(original);
    if (!other.hasOwnMaterial) return;
    material = std::make_shared<Material>(*other.material);
    hasOwnMaterial = true;
}

void Graphic::Describe(Base::Fields& f) { f("color", color)("material", material)("takesTouches", takesTouches); }

void Graphic::FieldsChanged() {
    Redraw();
    LayoutPart::FieldsChanged();
}

void Graphic::Draw(Painter& painter, Color tint) {
    tint = tint * stateColor;
    const Base::Vector2 size = Rectangle().Size();
    if (isOld || size != builtSize) {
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
