/*
 * Fits a view without perspective around the meshes that throw shadows near the camera, for
 * drawing a shadow map. It gathers their bounding spheres in the lamp's space, then rounds size
 * and position so that shadow edges don't flicker as things move.
 */
#include "engine/drawing/Shadows.h"

#include "base/Interpolation.h"
#include "engine/drawing/Mesh.h"
#include "engine/drawing/Painter.h"

#include <algorithm>
#include <cmath>

namespace Engine {

using Base::Vector3;

namespace {

/// Rounds up, in few steps, so that the pixels of the map keep their places while things move.
float RoundedUp(float size) {
    // A step is an eighth of the power of two below the size: for 10.3 that is 8 / 8 = 1, which
    // gives 11. The minimum keeps log2 away from 0.
    const float step = std::exp2(std::floor(std::log2(std::max(size, 0.0001f)))) / 8;
    return std::ceil(size / step) * step;
}

} // namespace

std::optional<View> ViewOfLamp(const Painter& painter, Vector3 toLamp, const ShadowSettings& settings) {
    View view;
    view.rotation = Base::Turn(Vector3::Forward, -toLamp);
    const Base::Quaternion worldToLight = view.rotation.Inverse();
    std::optional<Mesh::Bounds> bounds; // in the light's own space
    for (const Painter::Batch& batch : painter.Batches()) {
        if (!batch.mesh || batch.shadowing.casts == ShadowCasting::Off || batch.mesh->Vertices().empty()) continue;
        const auto& [min, max] = batch.mesh->GetBounds();
        const Vector3 middle = batch.worldMatrix.Point((min + max) / 2);
        // The largest of the three scales keeps the sphere around the mesh even if it is stretched
        // in one direction.
        const float scale = std::max({batch.worldMatrix.Direction(Vector3::Right).Length(),
                                      batch.worldMatrix.Direction(Vector3::Up).Length(),
                                      batch.worldMatrix.Direction(Vector3::Forward).Length()});
        const float radius = batch.mesh->GetRadius() * scale;
        // Measures to the near side of the sphere, so a large mesh counts even if its middle is
        // too far away.
        if ((middle - painter.view.position).Length() - radius > settings.ShadowDistance) continue;
        const Vector3 point = worldToLight * middle;
        if (!bounds) bounds = {point, point};
        bounds->Include(point - Vector3::One * radius);
        bounds->Include(point + Vector3::One * radius);
    }
    // Nothing throws a shadow, so there is no map to draw.
    if (!bounds) return std::nullopt;

    // With a side of 1024, the meshes fill 1020 pixels, which leaves about 2 at each edge.
    const float pixels = float(settings.Side() - 4); // leaves a margin without shadows
    const Vector3 size = bounds->max - bounds->min;
    const float pixelWidth = RoundedUp(size.x) / pixels, pixelHeight = RoundedUp(size.y) / pixels;
    const auto snapped = [](float value, float step) { return std::round(value / step) * step; };
    const Vector3 middle = (bounds->min + bounds->max) / 2;
    // Moves in whole pixels of the map across the view. Depth needs no snapping, as it doesn't
    // shift the pixels.
    view.position = view.rotation * Vector3(snapped(middle.x, pixelWidth), snapped(middle.y, pixelHeight), middle.z);
    // Counts all pixels, with the margin. Width and height are rounded apart, so the aspect makes
    // up for pixels that aren't square.
    view.halfHeight = pixelHeight * float(settings.Side()) / 2;
    view.aspect = pixelWidth / pixelHeight;
    // The view sits in the middle of the meshes, so it reaches half the depth both ways, hence the
    // negative near. The small extras keep the outermost points inside and the depth above 0.
    view.far = size.z * 0.51f + 0.001f;
    view.near = -view.far;
    view.pixels = {0, 0, float(settings.Side()), float(settings.Side())};
    return view;
}

} // namespace Engine
