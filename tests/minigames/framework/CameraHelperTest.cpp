/*
 * Checks the camera correction on a bare View first, which needs no application, and then the
 * drawing of rays, which needs loaded scenes because the rays are Line objects in them.
 */
#include "minigames/framework/CameraHelper.h"

#include "engine/drawing/Line.h"
#include "engine/scene/Scenes.h"
#include "tests/TestApplication.h"

#include <gtest/gtest.h>

using namespace QuonMinigames;

TEST(CameraHelper, MovesBackUntilATallObjectIsVisible) {
    Engine::View view;
    view.orthographic = false;
    view.halfHeight = 0.4f;
    view.near = 0.1f;
    view.rotation = Base::Quaternion::Euler({15, 0, 0});
    view.position = {0, 1.5f, -4};
    const Engine::Ray lowest = view.ScreenRay({0, 0});
    // Viewport y is 0 at the lower edge and 1 at the upper one. The foot lies on the ray through
    // the lower edge, so it starts at 0, while the top starts above 1.2, out of sight.
    const Base::Vector3 foot = lowest.At(3), top(0, 4, 0), low(0, 0.5f, 0);
    EXPECT_EQ(CameraHelper::RecalculatePosition(view, low), view.position);
    EXPECT_GT(view.WorldToViewport(top).y, 1.2f);
    view.position = CameraHelper::RecalculatePosition(view, top);
    EXPECT_NEAR(view.WorldToViewport(top).y, 1, 0.001f);
    EXPECT_NEAR(view.WorldToViewport(foot).y, 0, 0.001f) << "what was at the lower edge has to stay there";

    TestApplication app{"content"};
    CameraHelper::DrawCameraRays(lowest, lowest, lowest, lowest);
    const auto rays = app.scenes.FindAll<Engine::Line>();
    ASSERT_EQ(rays.size(), 4u);
    EXPECT_NEAR((rays[0]->points[1] - rays[0]->points[0]).Length(), 100, 0.01f);
    for (int i = 0; i < 2; ++i) app.RunFrame(0.01);
    EXPECT_TRUE(app.scenes.FindAll<Engine::Line>().empty()) << "the rays are shown for one frame only";
}
