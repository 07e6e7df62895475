#pragma once

#include "base/Math.h"

#include <cstdint>
#include <vector>

/// Flat figures. Their outlines are closed: the last point is followed by the first one.
namespace Geometry {

using Outline = std::vector<Base::Vector2>;

struct Triangles {
    Outline points;
    std::vector<std::uint16_t> corners; // three for each
};

/// Fills an outline, but for its holes. Lines that cross each other give something, which may not look like much.
Triangles Triangulate(Outline outline, std::vector<Outline> holes = {});

/// Edges shorter than this go, and their neighbours meet where they point to.
Outline MergeShortEdges(const Outline& points, float threshold);

} // namespace Geometry
