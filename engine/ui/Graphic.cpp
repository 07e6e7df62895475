/*
 * Draws a graphic from two cached stages, so that an unchanged one need not be computed again.
 * Build() gives parts in the object's own space, and Draw() places and tints copies of their
 * vertices for the world. Redraw() only marks the first stage as old; the next Draw() brings both
 * up to date.
 */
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
    // The colour of the state is applied here and not in Build(), so a change of state costs a new
    // tint but no new parts.
    tint = tint * stateColor;
    if (!drawn) drawn = std::make_unique<Drawn>();
    Drawn& last = *drawn;
    const Base::Rect rectangle = Rectangle().OwnRect();
    // Without parts, a texture may be missing that is still being loaded.
    if (isOld || rectangle != last.rectangle || last.parts.empty()) {
        last.parts.clear();
        Build(last.parts);
        isOld = false;
        last.rectangle = rectangle;
        // Makes the sizes below differ as soon as there is a part, so new parts are placed even if
        // matrix and tint are the same.
        last.worldVertices.clear();
    }
    const Base::Matrix& world = Object().WorldMatrix();
    if (last.worldVertices.size() != last.parts.size() || last.world != world || last.tint != tint) {
        last.world = world;
        last.tint = tint;
        last.worldVertices.resize(last.parts.size());
        constexpr float far = std::numeric_limits<float>::max();
        Base::Vector2 low{far, far}, high{-far, -far};
        for (std::size_t i = 0; i < last.parts.size(); ++i) {
            // Starts from the untouched vertices each time; otherwise matrices and tints would add
            // up from one change to the next.
            last.worldVertices[i] = last.parts[i].shape.vertices;
            for (Vertex& vertex : last.worldVertices[i]) {
                vertex.position = world.Point(vertex.position);
                vertex.color = vertex.color * tint;
                low = {std::min(low.x, vertex.position.x), std::min(low.y, vertex.position.y)};
                high = {std::max(high.x, vertex.position.x), std::max(high.y, vertex.position.y)};
            }
        }
        last.bounds = {low.x, low.y, high.x - low.x, high.y - low.y};
    }
    const Material& usualMaterial = stateMaterial ? *stateMaterial : *SharedMaterial();
    // Leaving out a graphic beyond the area is right only for a material that draws inside the
    // mask. Others may have something to show there.
    if (visibleArea && !last.bounds.Overlaps(*visibleArea) && usualMaterial.Int("_StencilComp") == StencilComp::Inside)
        return;
    for (std::size_t i = 0; i < last.parts.size(); ++i) {
        const Part& part = last.parts[i];
        painter.Draw(last.worldVertices[i], part.shape.triangles, part.texture.get(),
                     part.material ? *part.material : usualMaterial);
    }
}

} // namespace Engine
