#include "engine/ui/Graphic.h"

#include "engine/drawing/Material.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>
#include <limits>

namespace Engine {

using Base::Color;

void Graphic::SetColor(Color value) {
    if (value == color) return;
    color = value;
    Redraw();
}

void Graphic::CopiedFrom(const Component& original) { CopyMaterialOf(static_cast<const Graphic&>(original)); }

void Graphic::Describe(Base::Fields& f) { FIELDS(f, color, material, takesTouches); }

void Graphic::FieldsChanged() {
    Redraw();
    LayoutPart::FieldsChanged();
}

void Graphic::Draw(Painter& painter, Color tint, const std::optional<Base::Rect>& visibleArea) {
    tint = tint * stateColor;
    if (!drawn) drawn = std::make_unique<Drawn>();
    auto& [parts, worldVertices, builtRectangle, placedAt, placedTint, bounds] = *drawn;
    const Base::Rect rectangle = Rectangle().OwnRect();
    // Without parts, a texture may be missing that is still being loaded.
    if (isOld || rectangle != builtRectangle || parts.empty()) {
        parts.clear();
        Build(parts);
        isOld = false;
        builtRectangle = rectangle;
        worldVertices.clear();
    }
    const Base::Matrix& world = Object().WorldMatrix();
    if (worldVertices.size() != parts.size() || placedAt != world || placedTint != tint) {
        placedAt = world;
        placedTint = tint;
        worldVertices.resize(parts.size());
        constexpr float far = std::numeric_limits<float>::max();
        Base::Vector2 low{far, far}, high{-far, -far};
        for (std::size_t i = 0; i < parts.size(); ++i) {
            worldVertices[i] = parts[i].shape.vertices;
            for (Vertex& vertex : worldVertices[i]) {
                vertex.position = world.Point(vertex.position);
                vertex.color = vertex.color * tint;
                low = {std::min(low.x, vertex.position.x), std::min(low.y, vertex.position.y)};
                high = {std::max(high.x, vertex.position.x), std::max(high.y, vertex.position.y)};
            }
        }
        bounds = {low.x, low.y, high.x - low.x, high.y - low.y};
    }
    constexpr int inside = 3; // value of graphics that are only seen inside their mask
    if (visibleArea && !bounds.Overlaps(*visibleArea) && SharedMaterial()->Int("_StencilComp") == inside) return;
    for (std::size_t i = 0; i < parts.size(); ++i)
        painter.Draw(worldVertices[i], parts[i].shape.triangles, parts[i].texture.get(),
                     parts[i].material ? *parts[i].material : *SharedMaterial());
}

} // namespace Engine
