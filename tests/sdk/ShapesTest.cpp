/*
 * Checks the geometry behind smooth shapes by measuring what comes out: outlines are cut into
 * triangles or built into meshes, and the areas of the triangles are added up. An area that
 * differs from the expected one shows a gap, an overlap or a filled hole. The mesh tests put
 * vertex count, area and left edge into one short text, so that a single comparison covers all
 * three.
 */
#include "sdk/shapes/SmoothShapes.h"

#include <gtest/gtest.h>

using namespace Geometry;
using Base::Vector2;

namespace {

const Outline Square = {{0, 0}, {100, 0}, {100, 100}, {0, 100}};

/// The sum of all triangles. Where some lie over each other, or face the other way, it is wrong.
template <class Points>
float AreaOf(const Points& points, const std::vector<std::uint16_t>& corners) {
    float area = 0;
    for (std::size_t i = 0; i < corners.size(); i += 3) {
        // Mesh vertices hold their place in `position`, while an outline is a plain list of
        // points.
        const auto at = [&](std::size_t k) {
            if constexpr (std::is_same_v<Points, Outline>)
                return points[corners[i + k]];
            else
                return points[corners[i + k]].position.XY();
        };
        const Vector2 a = at(1) - at(0), b = at(2) - at(0);
        // Half the cross product of two sides. For (0,0), (100,0), (100,100) that is |100 * 100 -
        // 0 * 100| / 2 = 5000, half of the square.
        area += std::abs(a.x * b.y - a.y * b.x) / 2;
    }
    return area;
}

TEST(Triangulate, FillsOutlinesAndLeavesHoles) {
    // 100 by 50 with a notch of 60 by 40, so 5000 - 2400 = 2600.
    const Outline comb = {{0, 0}, {100, 0}, {100, 50}, {80, 50}, {80, 10}, {20, 10}, {20, 50}, {0, 50}};
    const struct {
        Outline outline;
        std::vector<Outline> holes;
        // The two holes take 20 * 20 and 20 * 60 from the square, which leaves 8400; they run in
        // opposite directions, which must not matter. A point in the middle of a straight edge
        // adds nothing, and two points have no area.
        float area;
    } cases[] = {
        {Square, {}, 10000},
        {{{0, 100}, {100, 100}, {100, 0}, {0, 0}}, {}, 10000}, // the other way round
        {comb, {}, 2600},
        {Square, {{{20, 20}, {20, 40}, {40, 40}, {40, 20}}, {{60, 20}, {80, 20}, {80, 80}, {60, 80}}}, 8400},
        {{{0, 0}, {50, 0}, {100, 0}, {100, 100}}, {}, 5000},
        {{{0, 0}, {1, 1}}, {}, 0},
    };
    for (auto& [outline, holes, area] : cases) {
        const Triangles triangles = Triangulate(outline, holes);
        EXPECT_FLOAT_EQ(AreaOf(triangles.points, triangles.corners), area);
    }
}

TEST(MergeShortEdges, LetsTheirNeighboursMeet) {
    // The edge from (100,100) to (95,105) is about 7 long and goes. Its neighbours are extended
    // until they meet at x = 100, where the upper one has risen to 100 + 100 * 5 / 95 = 105.26.
    const Outline merged = MergeShortEdges({{0, 0}, {100, 0}, {100, 100}, {95, 105}, {0, 100}}, 20);
    ASSERT_EQ(merged.size(), 4u);
    EXPECT_EQ(merged[0], Vector2(100, 0));
    EXPECT_NEAR(merged[1].y, 105.26f, 0.01f);
    EXPECT_EQ(merged[3], Vector2(0, 0));
    // An edge exactly as long as the limit stays.
    EXPECT_EQ(MergeShortEdges(Square, 100), Square);
}

template <class Shape>
struct Built : Shape {
    /// Vertices, area, and how far it reaches to the left.
    std::string operator()() {
        std::vector<typename Shape::Part> parts;
        // `this->` is needed, as the base class depends on the template parameter and its names
        // aren't found otherwise.
        this->Build(parts);
        if (parts.empty()) return "nothing";
        float left = 1000;
        for (auto& vertex : parts[0].shape.vertices) left = std::min(left, vertex.position.x);
        const float area = AreaOf(parts[0].shape.vertices, parts[0].shape.triangles);
        return std::to_string(parts[0].shape.vertices.size()) + " " + std::to_string(std::lround(area)) + " " +
               std::to_string(std::lround(left));
    }
};

TEST(SmoothShapes, RoundTheirCorners) {
    // The square is set before `change` runs, so a change may replace the outline.
    const auto describe = [](auto shape, auto change) {
        shape.outline = Square;
        change(shape);
        return shape();
    };
    const auto nothing = [](auto&) {};
    const auto withHole = [](auto& shape) { shape.holes = {{{20, 20}, {20, 80}, {80, 80}, {80, 20}}}; };
    EXPECT_EQ(describe(Built<SmoothPolygonMesh>(), nothing), "84 11067 -3");
    EXPECT_EQ(describe(Built<SmoothPolygonRadialMesh>(), nothing), "76 11132 -3");
    EXPECT_EQ(describe(Built<SmoothPolygonConjugateMesh>(), nothing), "84 10966 -3");
    EXPECT_EQ(describe(Built<SmoothStrokeMesh>(), nothing), "168 3400 -11");
    EXPECT_EQ(describe(Built<SmoothStrokeConjugateMesh>(), nothing), "168 1200 -5");
    EXPECT_EQ(describe(Built<SmoothPolygonMesh>(), withHole), "170 6880 -3");

    // Without padding and radius the mesh is the square itself, with its four corners.
    const auto sharp = [](auto& shape) { shape.Padding = shape.SmoothRadius = 0; };
    EXPECT_EQ(describe(Built<SmoothPolygonMesh>(), sharp), "4 10000 0");
    // Points that coincide or run back on themselves enclose nothing. The number of vertices is
    // left open here.
    const auto unusable = [](auto& shape) { shape.outline = {{0, 0}, {0, 0}, {5, 0}, {0, 0}}; };
    EXPECT_TRUE(describe(Built<SmoothPolygonMesh>(), unusable).ends_with(" 0 0"));
}

} // namespace
