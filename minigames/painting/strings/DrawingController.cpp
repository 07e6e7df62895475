/*
 * Paints the area that a moving string sweeps over a canvas. UpdateCorners() turns the corners
 * into positions in the painting and gives each moved corner a stroke of positions and colours;
 * Draw() then fills the space between neighbouring strokes with triangles. Until the last segment
 * lies, the strokes just cross the string where it lies, and afterwards they follow its movement.
 * The corners keep their colour, path and last bend between calls, so their number and order must
 * stay the same.
 */
#include "minigames/painting/strings/DrawingController.h"

#include "base/Interpolation.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace QuonMinigames::StringPull {

using Base::Color;
using Base::Vector2;
using Base::Vector3;

void DrawingConfig::Describe(Base::Fields& f) { FIELDS(f, startAlpha, alphaMode, halfAlphaDistance, spreadingSpeed); }

// With startAlpha 1 and halfAlphaDistance 40, Linear gives 0.5 after 40 units and 0 from 80 on.
// Hyperbolic also gives 0.5 after 40, but 0.25 after 120, and doesn't reach 0.
float DrawingConfig::AlphaAfter(float path) const {
    switch (alphaMode) {
    case AlphaMode::Const: break;
    case AlphaMode::Linear: return startAlpha * std::max(1 - path / (2 * halfAlphaDistance), 0.0f);
    case AlphaMode::Hyperbolic: return startAlpha * halfAlphaDistance / (halfAlphaDistance + path);
    }
    return startAlpha;
}

DrawingController::DrawingController(const DrawingConfig& config, PaintingMinigames::Canvas& canvas,
                                     const std::vector<Color>& colors, float ropeRadius)
    : config(config), canvas(canvas), ropeRadius(ropeRadius) {
    for (const Color color : colors) cornersData.emplace_back().color = color.WithAlpha(config.startAlpha);
    canvas.SetSpreadingSpeed(config.spreadingSpeed);
}

// Positions in the painting are fractions of its width and height, so lengths in them can't be
// compared unless the canvas is square.
Vector2 DrawingController::InUnits(Vector2 offset) const {
    return {offset.x * canvas.BoundsSize.x, offset.y * canvas.BoundsSize.z};
}

void DrawingController::CornerData::SetPositions(int segmentCount, Vector2 start, Vector2 end, Color endColor,
                                                 Vector2 newPivot) {
    // Must be read before the old stroke is replaced.
    wasMoved = !positions.empty();
    positions = {start};
    colors = {color};
    for (int i = 1; i < segmentCount; ++i) {
        const float t = float(i) / float(segmentCount);
        positions.push_back(Base::Bezier(start, newPivot, end, t));
        colors.push_back(Base::Mix(color, endColor, t));
    }
    positions.push_back(end);
    colors.push_back(endColor);
    color = endColor;
    pivot = newPivot;
    wasChanged = true;
}

void DrawingController::CornerData::ExtendTo(Vector2 start, Vector2 end, Color endColor, int segmentCount) {
    // Goes on in the direction in which the corner has arrived. A corner that turns back moves in a straight line.
    const Vector2 arrivalDirection = (start - pivot).Normalized(), offset = end - start;
    // The end of a curve points away from its control point, so start - pivot is the direction of
    // arrival. The new control point lies on this line, which avoids a kink between both strokes.
    if (Base::Dot(offset, arrivalDirection) > 0)
        SetPositions(segmentCount, start, end, endColor, start + arrivalDirection * (offset.Length() / 2));
    else
        SetPositions(1, start, end, endColor, (start + end) / 2);
}

void DrawingController::UpdateCorners(const std::vector<Vector3>& corners, const std::vector<bool>& isSegmentLaying) {
    std::vector<Vector2> positions;
    for (const Vector3 corner : corners) positions.push_back(canvas.Downscale(canvas.Object().WorldToLocal(corner)));
    const std::size_t count = isSegmentLaying.size();
    if (isCompletelyPlaced) {
        // Corner i lies between segments i - 1 and i, and moves if at least one of them lies.
        // There is one corner more than segments.
        for (std::size_t i = 0; i <= count; ++i)
            if ((i > 0 && isSegmentLaying[i - 1]) || (i < count && isSegmentLaying[i]))
                Follow(cornersData[i], positions[i]);
    } else {
        SetInitialPositions(positions, 0, 0, 1);
        // Stops at the first segment that doesn't lie. Each corner takes its direction from its
        // two neighbours, the last one from its predecessor and itself.
        for (std::size_t i = 0; i < count && isSegmentLaying[i]; ++i)
            SetInitialPositions(positions, i + 1, i, std::min(i + 2, count));
        isCompletelyPlaced = isSegmentLaying.back();
    }
    Draw(isSegmentLaying);
}

void DrawingController::SetInitialPositions(const std::vector<Vector2>& positions, std::size_t index,
                                            std::size_t previous, std::size_t next) {
    const Vector2 direction = (positions[next] - positions[previous]).Normalized();
    // Leads from the middle of the string to its side, with the radius converted from units to
    // fractions of the painting. The stroke from -half to +half is as wide as the string.
    const Vector2 half(direction.y * ropeRadius / canvas.BoundsSize.x, -direction.x * ropeRadius / canvas.BoundsSize.z);
    CornerData& corner = cornersData[index];
    corner.SetPositions(1, positions[index] - half, positions[index] + half, corner.color, positions[index]);
}

void DrawingController::Follow(CornerData& corner, Vector2 position) const {
    const Vector2 from = corner.wasMoved ? corner.positions.back() : corner.pivot, offset = position - from;
    const Vector2 pixel(1 / canvas.textureDimensions.x, 1 / canvas.textureDimensions.y);
    // Nothing is stored for a movement below the diagonal of a pixel, so slow movements add up
    // until they are large enough.
    if (offset.Length() < pixel.Length()) return;
    // The stroke gets about one step per ropeRadius: 2.5 units with a radius of 1 make 3 steps.
    // Alpha comes from the whole path, not from the previous alpha, so the number of frames
    // doesn't matter for it.
    const float distance = InUnits(offset).Length();
    corner.path += distance;
    corner.ExtendTo(from, position, corner.color.WithAlpha(config.AlphaAfter(corner.path)),
                    Base::Truncate(std::ceil(distance / ropeRadius)));
}

void DrawingController::Draw(const std::vector<bool>& isSegmentLaying) {
    std::vector<Engine::Vertex> corners;
    std::vector<std::uint16_t> triangles;
    for (std::size_t i = 0; i < isSegmentLaying.size(); ++i) {
        if (!isSegmentLaying[i] || (!cornersData[i].wasChanged && !cornersData[i + 1].wasChanged)) continue;
        // Fills the area between both strokes with triangles, along the longer one.
        const CornerData* sides[] = {&cornersData[i], &cornersData[i + 1]};
        if (sides[0]->positions.size() < sides[1]->positions.size()) std::swap(sides[0], sides[1]);
        std::uint32_t first[2];
        for (int side = 0; side < 2; ++side) {
            first[side] = static_cast<std::uint32_t>(corners.size());
            for (std::size_t k = 0; k < sides[side]->positions.size(); ++k)
                corners.push_back({sides[side]->positions[k], {}, sides[side]->colors[k]});
        }
        // Indices have 16 bits. The segments from here on are left out, and the triangles
        // collected so far are still drawn.
        if (corners.size() > UINT16_MAX) break;
        const auto add = [&](std::size_t a, std::size_t b, std::size_t c) {
            for (const std::size_t corner : {a, b, c}) triangles.push_back(static_cast<std::uint16_t>(corner));
        };
        const std::size_t longCount = sides[0]->positions.size() - 1, shortCount = sides[1]->positions.size();
        std::size_t previous = shortCount;
        for (std::size_t a = 0; a < longCount; ++a) {
            // Spreads the steps of the shorter stroke over the longer one. With 5 and 3 positions,
            // b is 0, 0, 1, 1. Each new b adds a triangle on the short side and each a one on the
            // long side, here 2 + 4. As b rises by 1 at most, no gap remains.
            const std::size_t b = (shortCount - 1) * a / longCount;
            if (b != previous) add(first[0] + a, first[1] + b, first[1] + b + 1);
            add(first[0] + a, first[0] + a + 1, first[1] + b + 1);
            previous = b;
        }
    }
    for (CornerData& corner : cornersData) corner.wasChanged = false;
    if (!triangles.empty()) canvas.Surface().Draw(corners, triangles, canvas.drawingMaterial.get());
}

} // namespace QuonMinigames::StringPull
