/*
 * Checks the vertices and triangles of a turned vessel, and the outline that is read from the
 * vertex colours of a chisel.
 */
#include "engine/drawing/Mesh.h"
#include "spare/minigames/pottery/ChiselShape.h"
#include "spare/minigames/pottery/CylinderConstructor.h"

#include <gtest/gtest.h>

using namespace QuonMinigames::Potter;
using Base::Vector3;

TEST(CylinderConstructor, BuildsAVesselInOnePiece) {
    CylinderConstructor constructor(4, 6, 3, 1, 0.2f);
    ASSERT_EQ(constructor.radiuses.size(), 7u);
    // No radii were passed, so the constructor supplies its own, from 0.5 down to 0.
    EXPECT_FLOAT_EQ(constructor.radiuses[0], 0.5f);
    EXPECT_EQ(constructor.radiuses[6], 0);
    constructor.Init(4, 6, 3, 1, 0.2f, std::vector<float>(6, 0.5f));
    const Engine::Mesh mesh = constructor.Generate(true);
    // This gives 14 rows of 6 vertices, 84 in all. Each of the 13 gaps between rows is closed by 6
    // quads, or 36 indices.
    constexpr std::size_t rows = 2 * 4 + 3 + 3;
    EXPECT_EQ(mesh.Vertices().size(), 6 * rows);
    EXPECT_EQ(mesh.Triangles().size(), 6 * 6 * (rows - 1));
    const auto& outside = mesh.Vertices()[6 * 3];
    // The radius of 0.5 plus half of the 0.2 passed to Init.
    EXPECT_NEAR(outside.position.x, 0.6f, 1e-5f);
    EXPECT_EQ(outside.uv, Base::Vector2(2, 1));
}

TEST(ChiselShape, ConsistsOfThePartsPaintedWhite) {
    Engine::Mesh chisel;
    const Base::Color white = Base::Color::White, yellow{1, 1, 0.6f, 1};
    // The second vertex is white but only 0.005 from the first, so it is merged with it; the
    // yellow one is left out.
    chisel.ChangeVertices() = {{.position = {0, 0, 0}, .color = white},
                               {.position = {0.005f, 0, 0}, .color = white},
                               {.position = {1, 0, 0}, .color = yellow},
                               {.position = {0, 0.2f, 0}, .color = white}};
    EXPECT_EQ(ChiselShape::CalculateShape(chisel), (std::vector{Vector3(), Vector3(0, 0.2f, 0)}));
}
