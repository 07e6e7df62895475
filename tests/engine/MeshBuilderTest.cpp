/*
 * Checks the shapes that MeshBuilder writes into a mesh, first the extent and normals of whole
 * bodies, then the vertex and triangle counts of flat nets. In both tests the builder is gone
 * before the mesh is read, through a scope of its own or as a temporary.
 */
#include "engine/drawing/MeshBuilder.h"

#include <gtest/gtest.h>

#include <functional>

using namespace Engine;
using Base::Vector2;
using Base::Vector3;

TEST(MeshBuilder, BodiesFaceOutwards) {
    // Half the outline of a circle, from pole to pole; turned around the axis it gives a ball of
    // radius 1.
    const std::vector<Vector2> ball = {{0, -1}, {0.7f, -0.7f}, {1, 0}, {0.7f, 0.7f}, {0, 1}};
    const std::vector<MeshBuilder::Joint> stick = {
        {{0, -1, 0}, 0.2f, {}}, {{0, 0, 0}, 0.2f, {}}, {{0, 1, 0}, 0.2f, {}}};
    struct Case {
        const char* name;
        std::function<void(MeshBuilder&)> build;
        Vector3 halfSize;
    };
    // The round ends add the radius to the tube: 1 + 0.2 = 1.2. A box reaches half its size to
    // each side, with or without rounded edges.
    for (const Case& c :
         {Case{"revolved", [&](MeshBuilder& b) { b.AddRevolved(ball); }, {1, 1, 1}},
          Case{"tube", [&](MeshBuilder& b) { b.AddTube(stick, 8, MeshBuilder::Ends::Round); }, {0.2f, 1.2f, 0.2f}},
          Case{"box",
               [&](MeshBuilder& b) {
                   b.AddBox({2, 4, 6}, 0.1f);
               },
               {1, 2, 3}},
          Case{"box with edges",
               [&](MeshBuilder& b) {
                   b.AddBox({2, 4, 6}, 0);
               },
               {1, 2, 3}}}) {
        SCOPED_TRACE(c.name);
        Mesh mesh;
        {
            MeshBuilder builder(mesh);
            c.build(builder);
        }
        EXPECT_NEAR((mesh.GetBounds().max - c.halfSize).Length(), 0, 1e-4f);
        EXPECT_NEAR((mesh.GetBounds().min + c.halfSize).Length(), 0, 1e-4f);
        for (const auto& corner : mesh.Vertices()) {
            EXPECT_NEAR(corner.normal.Length(), 1, 1e-3f);
            // The bodies are convex and lie around the origin, so a normal that points outwards
            // forms an acute angle with the position of its corner.
            EXPECT_GT(Base::Dot(corner.normal, corner.position), 0);
        }
    }
}

TEST(MeshBuilder, ReplacesOrExtendsTheMesh) {
    Mesh mesh;
    const auto square = [](int x, int y) -> Mesh::Vertex { return {{float(x), float(y), 0}, {}, {}, {}}; };
    MeshBuilder(mesh).AddNet(3, 3, square);
    // A net of 3 x 3 points has 2 x 2 squares of two triangles each: 4 * 2 * 3 = 24 indices.
    EXPECT_EQ(mesh.Triangles().size(), 24u);
    MeshBuilder(mesh).AddNet(2, 2, square);
    EXPECT_EQ(mesh.Vertices().size(), 4u);
    EXPECT_EQ(mesh.Triangles(), (std::vector<std::uint32_t>{0, 2, 1, 1, 2, 3}))
        << "the smaller net must replace the larger one";
    MeshBuilder(mesh, MeshBuilder::Old::Kept).AddNet(2, 2, square);
    EXPECT_EQ(mesh.Vertices().size(), 8u);
    // The added net's indices start after the four old vertices, so its last corner is 3 + 4 = 7.
    EXPECT_EQ(mesh.Triangles().back(), 7u);
}
