/*
 * Sets two triangles one behind the other before a perspective camera and casts rays through
 * points given as fractions of the view.
 */
#include "spare/minigames/repair/RaycastTarget.h"

#include "tests/TestApplication.h"

#include <gtest/gtest.h>

using namespace Minigames::Screws;

TEST(RaycastTarget, RaysHitTheNearestObject) {
    TestApplication app{"content"};
    auto& camera = app.scenes.Add("camera").Add<Engine::Camera>();
    camera.orthographic = false;
    camera.Object().SetPosition({0, 0, -5});
    const auto put = [&app](const char* id, float z) -> RaycastTarget& {
        auto& target = app.scenes.Add(id).Add<RaycastTarget>();
        target.raycastTargetId = id;
        target.Object().SetPosition({0, 0, z});
        auto& body = target.Object().AddChild("body").Add<Engine::MeshRenderer>();
        body.mesh = std::make_shared<Engine::Mesh>();
        body.mesh->ChangeVertices() = {{.position = {-1, -1, 0}}, {.position = {0, 1, 0}}, {.position = {1, -1, 0}}};
        body.mesh->ChangeTriangles() = {0, 1, 2};
        return target;
    };
    // The far target is added first, so the order of creation cannot pass for the order of
    // distance.
    put("far", 2);
    const RaycastTarget& near = put("near", 0);
    EXPECT_EQ(TryRaycastAll<RaycastTarget>(camera, {0.5f, 0.5f}).size(), 2u);
    EXPECT_EQ(TryRaycast<RaycastTarget>(camera, {0.5f, 0.5f}), &near);
    // A target asked for by ID is found even behind another one; the point lies on its own
    // triangle at z = 2, not on the near one.
    EXPECT_NEAR(GetRaycastTarget(camera, {0.5f, 0.5f}, "far")->worldPoint.z, 2, 0.001f);
    EXPECT_FALSE(CanRaycastTarget(camera, {0.5f, 0.5f}, "elsewhere"));
    // Close to the edge of the view the ray passes both triangles, so no target is hit, whatever
    // its ID.
    EXPECT_FALSE(CanRaycastTarget(camera, {0.5f, 0.95f}));
}
