/*
 * Generates meshes for rounded polygons and strokes and compares their areas with values computed
 * by hand. Summing the triangles makes the tests independent of how a shape is divided, while
 * missing or overlapping triangles still change the total. Curves are made of short straight
 * edges, so the rounded shapes are compared with a tolerance of 2. The last tests check the
 * merging of edges and the triangle strips directly.
 */
#include "spare/widgets/SmoothShapes.h"

#include "engine/scene/Scenes.h"

#include <gmock/gmock.h>

using namespace Geometry;
using Base::Vector2;
using testing::ElementsAre;

namespace {

constexpr float Pi = 3.14159265f;

// Adds half the length of the cross product for each three indices. The absolute value makes the
// winding irrelevant, and at() throws if an index lies beyond the vertices.
float AreaOf(const MeshBuilder& mesh) {
    float area = 0;
    for (std::size_t i = 0; i < mesh.Triangles.size(); i += 3) {
        const Base::Vector3 a = mesh.Vertices.at(mesh.Triangles[i]);
        area += std::abs(Base::Cross(mesh.Vertices.at(mesh.Triangles[i + 1]) - a,
                                     mesh.Vertices.at(mesh.Triangles[i + 2]) - a)
                             .z) /
                2;
    }
    return area;
}

/// Returns the area of a square with round corners.
float RoundedSquareArea(float side, float radius) { return side * side - (4 - Pi) * radius * radius; }

// The square has an area of 10000, the hole 20 * 20 = 400 and the slot 10 * 80 = 800. Both
// cut-outs wind in the opposite direction to the square.
struct SmoothShapes : testing::Test {
    const Outline square{{0, 0}, {100, 0}, {100, 100}, {0, 100}};
    const Outline hole{{40, 40}, {40, 60}, {60, 60}, {60, 40}}, slot{{10, 10}, {10, 90}, {20, 90}, {20, 10}};
    std::unique_ptr<Engine::SceneObject> plate = Engine::Scenes::MakeTemplate("plate");

    // Adds a new shape to the shared plate. Its second polygon lies inside the first, so the full
    // area of 10000 shows that it is ignored.
    template <class Shape>
    Shape& Make(SmoothSettings settings, std::initializer_list<Outline> cut = {}) {
        auto& shape = plate->Add<Shape>();
        shape.SetSettings(settings);
        shape.AddPolygon(square);
        shape.AddPolygon(hole); // only the first polygon is drawn
        for (const Outline& outline : cut) shape.AddHole(outline);
        return shape;
    }
};

} // namespace

TEST_F(SmoothShapes, AreFilledExceptTheirHoles) {
    const SmoothSettings plain{.Padding = 0, .SmoothRadius = 0};
    EXPECT_FLOAT_EQ(AreaOf(Make<SmoothPolygonMesh>(plain).GenerateMesh()), 10000);
    EXPECT_FLOAT_EQ(AreaOf(Make<SmoothPolygonMesh>(plain, {hole, slot}).GenerateMesh()), 10000 - 400 - 800);

    auto& smooth = Make<SmoothPolygonMesh>({});
    EXPECT_EQ(smooth.GenerateMesh().Vertices.size(), 4 * 21u);
    // The default padding adds 3 on each side: 100 + 2 * 3 = 106.
    EXPECT_NEAR(AreaOf(smooth.GenerateMesh()), RoundedSquareArea(106, 14), 2);
    auto& radial = Make<SmoothPolygonRadialMesh>({});
    EXPECT_EQ(radial.GenerateMesh().Vertices.size(), 4 * 19u);
    EXPECT_NEAR(AreaOf(radial.GenerateMesh()), RoundedSquareArea(106, 11), 2);
    // The radius is the padding plus the root of 15 * 15 - 3 * 3 = 216, the formula that is also
    // used for the strokes below.
    EXPECT_NEAR(AreaOf(Make<SmoothPolygonConjugateMesh>({}).GenerateMesh()),
                RoundedSquareArea(106, 3 + std::sqrt(216.0f)), 2);
    // A padding of 2 widens the square to 104 and the edges of the hole from 20 to 24.
    EXPECT_NEAR(AreaOf(Make<SmoothPolygonMesh>({.Padding = 2, .Margin = 0, .SmoothRadius = 0}, {hole}).GenerateMesh()),
                RoundedSquareArea(104, 2) - RoundedSquareArea(24, 2), 2)
        << "the padding enlarges the holes, too";
}

TEST_F(SmoothShapes, CanHaveManyHolesInARow) {
    const auto squareAt = [](float x, float y, float side) {
        return Outline{{x, y}, {x + side, y}, {x + side, y + side}, {x, y + side}};
    };
    for (const int rows : {1, 3}) {
        auto& plain = plate->Add<SmoothPolygonMesh>();
        plain.SetSettings({.Padding = 0, .SmoothRadius = 0});
        plain.AddPolygon(squareAt(0, 0, 7));
        // Places unit holes at 1, 3 and 5 in both directions: i = 4 gives (3, 3). These wind like
        // the polygon itself, so the direction of a hole does not matter. The areas left are 49 -
        // 3 and 49 - 9.
        for (int i = 0; i < 3 * rows; ++i) plain.AddHole(squareAt(float(1 + i % 3 * 2), float(1 + i / 3 * 2), 1));
        EXPECT_FLOAT_EQ(AreaOf(plain.GenerateMesh()), float(49 - 3 * rows));
    }
}

/// To the right of the first hole there is a corner of another hole, and no edge.
TEST_F(SmoothShapes, CanHaveHolesThatFaceATip) {
    const auto diamondAt = [](float x) { return Outline{{x, 1}, {x + 0.5f, 1.5f}, {x, 2}, {x - 0.5f, 1.5f}}; };
    // Seen from (2, 1), the rightmost corner of the first hole, both variants touch the horizontal
    // line to the right only in their corner (3.5, 1). The diamond has an area of 0.5 and the
    // triangle 1 * 0.75 / 2 = 0.375.
    const std::pair<Outline, float> between[] = {{diamondAt(3.5f), 0.5f},
                                                 {{{3, 0.25f}, {4, 0.25f}, {3.5f, 1}}, 0.375f}};
    for (const auto& [hole, area] : between) {
        auto& plain = plate->Add<SmoothPolygonMesh>();
        plain.SetSettings({.Padding = 0, .SmoothRadius = 0});
        plain.AddPolygon({{0, 0}, {7, 0}, {7, 3}, {0, 3}});
        plain.AddHole({{1, 1}, {2, 1}, {1.5f, 2}});
        plain.AddHole(hole);
        plain.AddHole(diamondAt(5.5f));
        EXPECT_FLOAT_EQ(AreaOf(plain.GenerateMesh()), 21 - 0.5f - area - 0.5f);
    }
}

TEST_F(SmoothShapes, StrokesFormAFrame) {
    // The band begins at the padded outline, 106 wide, and is 8 thick: 106 + 2 * 8 = 122, and the
    // radius grows from 14 to 22.
    EXPECT_NEAR(AreaOf(Make<SmoothStrokeMesh>({}).GenerateMesh()),
                RoundedSquareArea(122, 22) - RoundedSquareArea(106, 14), 2);
    const auto radius = [](float padding) { return padding + std::sqrt(15 * 15 - padding * padding); };
    // Here the band is centred on the padding of 3, reaching from 1.5 to 4.5, which gives sides of
    // 103 and 109.
    EXPECT_NEAR(AreaOf(Make<SmoothStrokeConjugateMesh>({.StrokeWidth = 3}).GenerateMesh()),
                RoundedSquareArea(109, radius(4.5f)) - RoundedSquareArea(103, radius(1.5f)), 2);
}

TEST_F(SmoothShapes, MergeShortEdgesFirst) {
    // The edge from (100, 100) to (95, 105) is about 7 long, less than 20. It is replaced by the
    // point where its neighbours meet: the upper edge rises 5 in 95 and reaches 105.26 at x = 100.
    const auto shape = SmoothPolygonMeshBase::ReshapePolygon({{0, 0}, {100, 0}, {100, 100}, {95, 105}, {0, 100}}, 20);
    ASSERT_EQ(shape.size(), 4u);
    EXPECT_EQ(shape[0], Vector2(100, 0));
    EXPECT_NEAR(shape[1].y, 105.26f, 0.01f);
    // All edges are shorter than 200, but the square is returned unchanged.
    EXPECT_EQ(SmoothPolygonMeshBase::ReshapePolygon(square, 200), square);
}

TEST(FlatMeshBuilder, JoinsTheCornersOfABand) {
    MeshBuilder builder;
    builder.SetAutoshape(MeshBuilderAutoshape::TriangleStrip);
    for (float x : {0, 1, 2, 3}) builder.AddVertex({x, 0});
    builder.ApplyAutoshape().AddVertex({9, 0}, Base::Color::Black).AddVertex({9, 9}, Vector2(1, 1));
    // Neighbouring triangles of a strip wind in opposite directions, so the first is reversed to
    // make both face the same way. The two vertices added after ApplyAutoshape() belong to no
    // triangle.
    EXPECT_THAT(builder.Triangles, ElementsAre(2, 1, 0, 1, 2, 3));
    const auto mesh = builder.Build();
    EXPECT_EQ(mesh->Vertices().size(), 6u);
    EXPECT_EQ(mesh->Vertices()[4].color, Base::Color::Black);
}
