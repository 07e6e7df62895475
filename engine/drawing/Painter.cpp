/*
 * Turns drawing calls into one list of vertices, one of indices and one of batches in drawing
 * order. Both Draw() functions stamp the present `stencil` on what they add, so masks work through
 * this shared state: PushMask() and PopMask() add triangles that change pixel levels, then move
 * `stencil.level`. `maskAreas` holds one area for each open mask, so the two calls must come in
 * pairs.
 */
#include "engine/drawing/Painter.h"

#include "engine/app/Log.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/Shape.h"

#include <algorithm>
#include <stdexcept>

namespace Engine {

using Base::Vector3;

Painter::Painter(const View& view) : view(view), shape(std::make_unique<Shape>()) {}
Painter::Painter(Painter&&) noexcept = default;
Painter::~Painter() = default;

// There is one shape for all callers, so what was built in it is gone at the next call.
Shape& Painter::NewShape() {
    shape->Clear();
    return *shape;
}

void Painter::Reset(const View& newView) {
    view = newView;
    vertices.clear();
    indices.clear();
    batches.clear();
    maskAreas.clear();
    stencil = {};
}

void Painter::Draw(std::span<const Vertex> newVertices, std::span<const std::uint16_t> triangles,
                   const Texture* texture, const Material& material, const ShaderValues* ownValues) {
    Add(newVertices, triangles, {0, 0, texture, &material, ownValues, stencil});
}

void Painter::Draw(const Mesh& mesh, const Base::Matrix& worldMatrix, const Material& material,
                   const ShaderValues* ownValues, Shadowing shadowing) {
    // A value of the renderer's own wins even if it is 0: with 1 in the material and 0 here, the
    // mesh casts shadows as usual.
    const ShaderValues::Value* hidesNothing = ownValues ? ownValues->Find("_HidesNothing") : nullptr;
    if (hidesNothing ? hidesNothing->number.x != 0 : material.Float("_HidesNothing") != 0) {
        if (shadowing.casts == ShadowCasting::ShadowsOnly) return;
        shadowing.casts = ShadowCasting::Off;
    }
    // Index range and texture stay empty, as the mesh brings its own triangles. Add() never joins
    // anything to such a batch, which keeps the order of drawing.
    batches.push_back({0, 0, nullptr, &material, ownValues, stencil, &mesh, worldMatrix, shadowing});
}

void Painter::Add(std::span<const Vertex> newVertices, std::span<const std::uint16_t> triangles,
                  const Batch& settings) {
    if (triangles.empty()) return;
    const auto first = static_cast<std::uint32_t>(vertices.size());
    const auto firstIndex = static_cast<std::uint32_t>(indices.size());
    // Indices count from the caller's first vertex. With 100 vertices already collected, index 2
    // becomes 102.
    for (const std::uint16_t index : triangles) {
        if (index >= newVertices.size()) {
            // The vertices are not added yet, so taking back the indices leaves the painter as it
            // was before the call.
            indices.resize(firstIndex);
            throw std::out_of_range("The index of a triangle's corner is out of range");
        }
        indices.push_back(first + index);
    }
    vertices.insert(vertices.end(), newVertices.begin(), newVertices.end());

    const auto count = static_cast<std::uint32_t>(triangles.size());
    if (!batches.empty()) {
        // Only the last batch may grow: its indices end where the new ones begin, and joining an
        // earlier one would change the order.
        Batch& last = batches.back();
        if (!last.mesh && last.LooksLike(settings)) {
            last.indexCount += count;
            return;
        }
    }
    batches.push_back(settings);
    batches.back().firstIndex = firstIndex;
    batches.back().indexCount = count;
}

void Painter::DrawShape(const std::function<void()>& drawShape, Stencil maskStencil) {
    const Stencil before = stencil;
    stencil = maskStencil;
    Guarded("the shape of a mask", drawShape);
    stencil = before;
}

auto Painter::WholeView() const -> Area {
    // The depth must lie between the near and far planes, or the rectangle would be clipped away.
    const float depth = view.orthographic ? (view.near + view.far) / 2 : view.near * 2;
    Area area;
    for (int i = 0; i < 4; ++i) area[std::size_t(i)] = view.ViewportToWorld({float(i & 1), float(i >> 1), depth});
    return area;
}

auto Painter::AreaFrom(std::size_t first) const -> Area {
    Area area = WholeView();
    // World x and y run along the screen's edges only if an orthographic camera is not rotated.
    // Otherwise, or without vertices to measure, the whole view is used.
    if (first == vertices.size() || !view.orthographic || !(view.rotation == Base::Quaternion())) return area;
    const auto corners = std::span(vertices).subspan(first);
    const auto [left, right] = std::ranges::minmax(corners, {}, [](const Vertex& v) { return v.position.x; });
    const auto [lower, upper] = std::ranges::minmax(corners, {}, [](const Vertex& v) { return v.position.y; });
    for (std::size_t i = 0; i < area.size(); ++i) {
        area[i].x = (i & 1 ? right : left).position.x;
        area[i].y = (i >> 1 ? upper : lower).position.y;
    }
    return area;
}

void Painter::ChangeLevel(const Area& area, Stencil::Change change) {
    Vertex corners[4];
    for (std::size_t i = 0; i < area.size(); ++i) corners[i].position = area[i];
    constexpr std::uint16_t triangles[] = {0, 1, 2, 2, 1, 3};
    // The batch carries the level from before the change, so callers must adjust `stencil.level`
    // afterwards.
    Add(corners, triangles, {0, 0, nullptr, nullptr, nullptr, {.level = stencil.level, .change = change}});
}

// A pixel inside n masks has the level n, and only pixels of the present level are drawn to. With MaskSide::Inside, the
// shape raises the level of what it covers. With MaskSide::Outside, all pixels are raised first, and the shape lowers
// what it covers. In both cases PopMask() lowers all pixels that still have the mask's level. It only looks for them
// where the mask was: phones have little time for each pixel, and a screen can have many masks.

void Painter::PushMask(const std::function<void()>& drawShape, MaskSide side) {
    const std::uint8_t inner = stencil.level + 1;
    if (inner > MaxMasks) throw std::length_error("Masks are nested too deeply");
    // Just above 1/255, about 0.0039: a pixel with alpha 1 of 255 is outside the shape, one with 2
    // is inside.
    constexpr float visible = 0.004f;
    if (side == MaskSide::Inside) {
        const std::size_t first = vertices.size();
        DrawShape(drawShape, {.level = stencil.level, .change = Stencil::Change::RaiseLevel, .alphaCutoff = visible});
        maskAreas.push_back(AreaFrom(first));
    } else {
        maskAreas.push_back(WholeView());
        // From level 1, all pixels of level 1 go to 2 and the shape puts its own back to 1. Where
        // its triangles overlap, the second finds level 1, not 2, and lowers nothing.
        ChangeLevel(maskAreas.back(), Stencil::Change::RaiseLevel);
        DrawShape(drawShape, {.level = inner, .change = Stencil::Change::LowerLevel, .alphaCutoff = visible});
    }
    stencil.level = inner;
}

void Painter::PopMask() {
    if (stencil.level == 0) throw std::logic_error("There is no mask to end");
    ChangeLevel(maskAreas.back(), Stencil::Change::LowerLevel);
    maskAreas.pop_back();
    --stencil.level;
}

void Painter::AddSpriteMask(const std::function<void()>& drawShape, float alphaCutoff) {
    DrawShape(drawShape, {.change = Stencil::Change::AddSpriteMask, .alphaCutoff = alphaCutoff});
}

} // namespace Engine
