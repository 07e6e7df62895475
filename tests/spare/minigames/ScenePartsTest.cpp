/*
 * Checks components that correct a scene object frame by frame: following another object, keeping
 * a rotation or scale against the parent, switching particle emission and passing an animated
 * value on to a material. The tests change a transform or a setting, run frames to let the
 * component act, and then read the result.
 */
#include "spare/minigames/framework/SceneParts.h"

#include "engine/motion/Animations.h"
#include "engine/scene/Scenes.h"
#include "minigames/framework/CraftController.h"
#include "spare/minigames/framework/rendering/HDRIUpdater.h"
#include "tests/TestApplication.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace QuonMinigames;

TEST(SceneParts, FollowOthersOrKeepTheirRotation) {
    TestApplication app{"content"};
    auto& table = app.scenes.Add("table");
    auto& frozen = table.AddChild("frozen");
    frozen.Add<RotationFreezer>().Freeze();
    auto& copycat = app.scenes.Add("copycat").Add<CopycatTransform>();
    copycat.source = &table;
    copycat.offsetPosition = {0, 1, 0};
    table.SetPosition({3, 0, 0});
    table.SetEuler({0, 40, 0});
    app.RunFrame(0.01);
    EXPECT_EQ(copycat.Object().Position(), Base::Vector3(3, 1, 0));
    EXPECT_NEAR(copycat.Object().Euler().y, 40, 0.01f);
    // The remainder turns an angle such as 359.995 into -0.005, so a rotation just short of a full
    // turn counts as zero too.
    EXPECT_NEAR(std::remainder(frozen.Euler().y, 360.0f), 0, 0.01f);
    frozen.Get<RotationFreezer>()->UnFreeze();
    table.SetEuler({0, 50, 0});
    app.RunFrame(0.01);
    // Freezing against the table's 40 degrees left a local turn of -40. It stays after the
    // release, so a table at 50 gives 50 - 40 = 10.
    EXPECT_NEAR(frozen.Euler().y, 10, 0.01f);
    const auto& label = table.AddChild("label").Add<IgnoreParentScaling>();
    table.SetLocalScale({1, 2, 1});
    app.RunFrame(0.01);
    EXPECT_EQ(label.Object().Scale(), Base::Vector3::One);
    table.SetLocalScale(Base::Vector3::One);

    auto& smoke = table.AddChild("smoke").Add<Engine::ParticleEffect>();
    auto& still = table.AddChild("still").Add<Engine::ParticleEffect>();
    // Set before the controller is added, as the effect must have no emission from the start.
    still.rate = 0;
    auto& effects = table.Add<ParticleSystemController>();
    effects.SetEmissionActivity(false);
    EXPECT_EQ(smoke.rate, 0);
    effects.SetEmissionActivity(true);
    EXPECT_GT(smoke.rate, 0);
    EXPECT_EQ(still.rate, 0) << "an effect without emission at the start stays off";
}

TEST(HDRIUpdater, ClipControlsTheGlow) {
    TestApplication app{"content"};
    auto& lamp = app.scenes.Add("lamp");
    const auto shared = std::make_shared<Engine::Material>("Solid");
    lamp.Add<Engine::MeshRenderer>().SetMaterial(shared);
    lamp.Add<HDRIUpdater>();
    const auto clip = std::make_shared<Engine::Clip>();
    clip->length = 1;
    clip->tracks.push_back({.field = "G", .curve = Base::Curve::Linear({0, 0}, {1, 2})});
    PlayClip(lamp, "Emission", clip);
    // 30 frames of 0.02 s make 0.6 s, where the line from 0 to 2 reaches 1.2. The limit of 0.9
    // below leaves room for a few frames of delay.
    for (int i = 0; i < 30; ++i) app.RunFrame(0.02);
    // The material is fetched from the renderer again because the glow is written to another one
    // than `shared`.
    const auto glow = lamp.Get<Engine::MeshRenderer>()->SharedMaterial()->Color("_EmissionColor");
    EXPECT_GT(glow.g, 0.9f);
    EXPECT_EQ(glow.r, 0);
    EXPECT_EQ(shared->Color("_EmissionColor").g, 0) << "the shared material does not change";
}
