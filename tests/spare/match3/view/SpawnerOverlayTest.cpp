/*
 * Checks that the overlay builds one quad for the single spawner cell, and that generating again
 * without spawners empties the mesh.
 */
#include "spare/match3/view/board/SpawnerOverlay.h"

#include "engine/drawing/Mesh.h"
#include "tests/match3/view/BoardOnScreen.h"

using namespace Puzzle::Match3;

TEST_F(BoardOnScreen, OverlayHidesSpawnersBehindTheBackground) {
    auto& overlay = app.scenes.Add("overlay").Add<SpawnerOverlay>();
    overlay.SetGridTransform(view.Object());
    overlay.SetSpawners({{true, false}, {false, false}, {false, false}});
    overlay.Generate();
    const Engine::Mesh& mesh = *overlay.Object().Get<Engine::MeshRenderer>()->mesh;
    ASSERT_EQ(mesh.Vertices().size(), 4u);
    // Three columns of two cells centred on the origin begin at (-1.5, -1), so the first cell ends
    // at (-0.5, 0).
    EXPECT_EQ(mesh.Vertices()[0].position, Base::Vector3(-1.5f, -1));
    EXPECT_EQ(mesh.Vertices()[3].position, Base::Vector3(-0.5f, 0));
    EXPECT_EQ(mesh.Triangles().size(), 6u);
    EXPECT_LT(mesh.Vertices()[0].uv.x, mesh.Vertices()[1].uv.x);
    EXPECT_LT(mesh.Vertices()[0].uv.y, mesh.Vertices()[2].uv.y);

    overlay.SetSpawners({{false, false}});
    overlay.Generate();
    // The reference was taken before the second Generate(), which therefore has to refill the same
    // mesh.
    EXPECT_TRUE(mesh.Vertices().empty());
}
