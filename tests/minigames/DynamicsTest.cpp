/*
 * Checks things that move by themselves or along curves: pendulums, chains, interpolated objects,
 * and paint that spreads on a surface. Scenes are built in code, and private settings are written
 * by field name through Set(). The tests then run frames of a chosen length and compare positions,
 * sizes or filled area with values that follow from the settings. The paint test alone needs a
 * window and drawing, which the fixture otherwise keeps off.
 */
#include "engine/drawing/Camera.h"
#include "engine/scene/SceneObject.h"
#include "minigames/framework/CraftController.h"
#include "minigames/painting/SpreadingBlots.h"
#include "minigames/repair/PhysicalChain.h"
#include "tests/minigames/CraftOnScreen.h"

using namespace QuonMinigames;
using namespace Minigames::Screws;
using Base::Vector3;

namespace {

struct Dynamics : CraftOnScreen {
    template <class T>
    static void Set(Engine::Component& component, const char* name, T value) {
        // T must be exactly the type of the field, as the cast below can't check it. A wrong name
        // ends only this function, and the test goes on with a failure noted.
        const Base::FoundField field = Base::FindField(component, name);
        ASSERT_TRUE(field) << name;
        *static_cast<T*>(field.field) = std::move(value);
    }
};

} // namespace

TEST_F(Dynamics, WhatHangsSwingsTheSameAtAnyFrameRate) {
    const auto swing = [this](int frames) {
        auto& hook = app.scenes.Add("hook");
        auto& weight = app.scenes.Add("weight");
        weight.SetPosition({1, -1, 0});
        auto& pendulum = weight.Add<PhysicalPendulum>();
        Set(pendulum, "parent", Engine::Ref(&hook));
        pendulum.InitSelf();
        // The same half second is cut into 10 frames of 0.05 s or 50 of 0.01 s. The 600 frames
        // that follow are 20 seconds, enough for the weight to come to rest straight below the
        // hook.
        for (int i = 0; i < frames; ++i) app.RunFrame(0.5 / frames);
        const float half = weight.Position().x;
        for (int i = 0; i < 600; ++i) app.RunFrame(1 / 30.0);
        EXPECT_LT((weight.Position() - Vector3(0, -1, 0)).Length(), 0.001f);
        EXPECT_LT((pendulum.GetToPivotDirection() - Vector3::Up).Length(), 0.001f);
        return half;
    };
    const float slow = swing(10), fast = swing(50);
    EXPECT_LT(slow, 0.5f);
    EXPECT_NEAR(slow, fast, 0.03f);
}

TEST_F(Dynamics, AChainHangsBetweenItsEndsAndFollowsThem) {
    auto &from = app.scenes.Add("from"), &to = app.scenes.Add("to"), &rope = app.scenes.Add("rope");
    from.SetPosition({-1, 2, 0}), to.SetPosition({1, 2, 0});
    // The rope stays inactive until its fields are set, so that the chain starts with both ends
    // known. The garland below is built the same way.
    rope.SetActive(false);
    auto& chain = rope.Add<PhysicalChain>();
    Set(chain, "from", Engine::Ref(&from));
    Set(chain, "to", Engine::Ref(&to));
    Set(chain, "startFixedNodeOffset", Vector3());
    Set(chain, "endFixedNodeOffset", Vector3());
    rope.SetActive(true);
    const auto box = [&] { return rope.Get<Engine::MeshRenderer>()->mesh->GetBounds(); };
    Play(2);
    EXPECT_NEAR(box().max.x, 1, 0.05f);
    const float lowest = box().min.y;
    EXPECT_LT(lowest, 1.9f) << "it sags";
    // The ends are now 4 apart instead of 2. The end of the mesh must follow within one frame,
    // while the sag needs time to settle.
    to.SetPosition({3, 2, 0});
    app.RunFrame(1 / 60.0);
    EXPECT_NEAR(box().max.x, 3, 0.05f) << "at once";
    Play(2);
    EXPECT_GT(box().min.y, lowest) << "it is tighter now";
}

TEST_F(Dynamics, BulbsHangOnAChainAndSwellInWaves) {
    auto& garland = app.scenes.Add("garland");
    garland.SetActive(false);
    std::vector<Engine::Ref<Engine::SceneObject>> bulbs;
    for (int i = 0; i < 5; ++i) bulbs.emplace_back(&app.scenes.Add("bulb"));
    // Only the two outer bulbs are placed. The three between them start at the origin, and the
    // chain has to bring them down to its height.
    bulbs.front()->SetPosition({-1, -3, 0}), bulbs.back()->SetPosition({1, -3, 0});
    auto& chain = garland.Add<PhysicalChain>();
    Set(chain, "controllingNodes", bulbs);
    Set(chain, "startFixedNodeOffset", Vector3());
    Set(chain, "endFixedNodeOffset", Vector3());
    Set(chain, "startingImpulse", Vector3(0, 0, 0.2f));
    Set(chain, "wavesSettings",
        PhysicalChainWaves::Settings{.amplitudeRaisingSpeed = 10, .amplitudeDowngradeSpeed = 10});
    garland.SetActive(true);
    Play(2);
    EXPECT_EQ(bulbs.front()->Position(), Vector3(-1, -3, 0));
    EXPECT_LT(bulbs[2]->Position().y, -3.05f) << "it hangs there, deep below the ground";
    EXPECT_NEAR(bulbs[2]->Position().x, 0, 0.01f);
    EXPECT_GT(bulbs[1]->LocalToWorldDirection(Vector3::Forward).y, 0.05f) << "it looks back up along the chain";
    EXPECT_EQ(bulbs[2]->LocalScale(), Vector3::One);

    const auto clip = std::make_shared<Engine::Clip>();
    clip->length = 1;
    // The clip keeps the waves on until 0.9 s and has them off at 0.91 s. The 30 frames below end
    // at 0.5 s, when the middle bulb must be swollen, and the two seconds after them leave time to
    // shrink back to exactly One.
    clip->tracks.push_back({.field = "wavesTurnedOn", .curve = Base::Curve({{0, 1}, {0.9f, 1}, {0.91f, 0}})});
    PlayClip(garland, "waves", clip);
    float farthest = 0;
    for (int i = 0; i < 30; ++i) app.RunFrame(1 / 60.0), farthest = std::max(farthest, bulbs[2]->Position().z);
    EXPECT_GT(farthest, 0.02f) << "it has twitched";
    EXPECT_GT(bulbs[2]->LocalScale().x, 1.2f);
    EXPECT_EQ(bulbs.front()->LocalScale(), Vector3::One);
    Play(2);
    EXPECT_EQ(bulbs[2]->LocalScale(), Vector3::One);
}

TEST_F(Dynamics, CurvesLeadThingsThereAndBack) {
    auto &box = app.scenes.Add("box"), &goal = app.scenes.Add("goal");
    goal.SetPosition({4, 2, 0});
    goal.SetEuler({0, 90, 0});
    goal.SetLocalScale({3, 3, 3});
    CurvedInterpolator::Config config{.xOffset = Base::Curve({{0, 7}}), // a single key adds nothing
                                      .yOffset = Base::Curve({{0, 0}, {0.5f, 1}, {1, 0}}),
                                      .durationForward = 2,
                                      .durationBackward = 0.5f};
    CurvedInterpolator way(config, box, goal);
    const auto play = [&way](float seconds) {
        // 0.125 has an exact binary form, so the subtraction leaves no remainder and play(1) makes
        // exactly 8 steps.
        for (float left = seconds; left > 0; left -= 0.125f) way.Refresh(0.125f);
    };
    play(1);
    EXPECT_FALSE(way.IsDone());
    // Halfway the straight line is at (2, 1, 0), and the curve for y adds its peak of 1. Rotation
    // and scale are simply halved: 45 of 90 degrees, and 2 between 1 and 3.
    EXPECT_EQ(box.Position(), Vector3(2, 2, 0));
    EXPECT_NEAR(box.Euler().y, 45, 0.01f);
    EXPECT_EQ(box.LocalScale(), Vector3(2, 2, 2));
    play(1);
    EXPECT_TRUE(way.IsDone());
    EXPECT_EQ(box.Position(), goal.Position());
    // Turning round makes a finished way unfinished again. The way back has its own duration of
    // 0.5 s.
    way.ChangeDiraction(false);
    EXPECT_FALSE(way.IsDone());
    play(0.5f);
    EXPECT_TRUE(way.IsDone());
    EXPECT_EQ(box.Position(), Vector3());
    way.ChangeDiraction(true);
    play(1);
    // Reset in the middle of the way puts the box back to its start at once and counts as done.
    way.Reset();
    EXPECT_TRUE(way.IsDone());
    EXPECT_EQ(box.LocalScale(), Vector3::One);

    auto &leader = app.scenes.Add("leader"), &follower = app.scenes.Add("follower");
    leader.SetEuler({0, 80, 0});
    auto& rotor = leader.Add<CurvedRotor>();
    Set(rotor, "rotatedTransform", Engine::Ref(&follower));
    // The curve is read at the angle still to go, and gives the share of it that a step covers:
    // about a quarter from 40 degrees up, about a half below 39.
    Set(rotor, "lerpCurve", Base::Curve({{0, 0.5f}, {39, 0.5f}, {40, 0.25f}, {180, 0.25f}}));
    constexpr MinigameDynamicsSettings settings;
    settings.Apply();
    const auto step = [&] {
        // Each frame lasts exactly one step of the dynamics, so every call moves the follower
        // once.
        app.RunFrame(settings.dynamicsUpdateDeltaTime);
        return follower.Euler().y;
    };
    EXPECT_NEAR(step(), 19.4f, 0.1f);
    EXPECT_NEAR(step(), 34.3f, 0.1f);
    EXPECT_NEAR(step(), 45.6f, 0.1f);
    // 80 - 45.6 leaves 34.4 degrees, which is below 39, so half of it is covered: 45.6 + 17.2 =
    // 62.8. The step before covered only about 11.
    EXPECT_NEAR(step(), 62.8f, 0.1f) << "faster when it is near";
}

TEST_F(Dynamics, PaintSpreadsAndIsMeasured) {
    if (!window) OpenWindow();
    app.drawing.isOn = true;
    PaintingMinigames::DrawableSurface surface(256, 256);
    surface.Clear();
    PaintingMinigames::CalculatedFillTexture filling("Filling", surface, 0.1f);
    const auto measure = [&] {
        // Measures over two frames, with an update after each, before the value is read.
        for (int i = 0; i < 2; ++i) app.RunFrame(1 / 60.0), filling.UpdateSelf();
        return filling.Filling();
    };
    EXPECT_EQ(measure(), 0);
    // Two triangles cover x from 0 to 0.5 over the full height, which is half of the surface.
    const Engine::Vertex half[] = {{{0, 0}, {}, {}}, {{0.5f, 0}, {}, {}}, {{0, 1}, {}, {}}, {{0.5f, 1}, {}, {}}};
    const std::uint16_t triangles[] = {0, 1, 2, 1, 3, 2};
    surface.Draw(half, triangles);
    EXPECT_NEAR(measure(), 0.5f, 0.02f);
    PaintingMinigames::SpreadingBlots blots;
    blots.blotSpeed = 20;
    blots.spreadingBlotsShader = "Sprite"; // which makes nothing of it
    // Two seconds with a shader that only copies must leave the filled share as it was. This shows
    // that the growth measured next comes from the "Spread" shader.
    for (int i = 0; i < 60; ++i) blots.CheckRefresh(surface, 1 / 30.0f);
    EXPECT_NEAR(measure(), 0.5f, 0.001f);
    blots.spreadingBlotsShader = "Spread";
    for (int i = 0; i < 60; ++i) blots.CheckRefresh(surface, 1 / 30.0f);
    EXPECT_GT(measure(), 0.505f);

    auto& demo = app.scenes.Add("demo").Add<PaintingMinigames::SpreadingBlotsDemo>();
    demo.visualizationMaterial = std::make_shared<Engine::Material>();
    demo.blotTexture = surface.CurrentRT();
    demo.position = {0.25f, 0.25f}, demo.size = {0.5f, 0.5f}, demo.draw = true;
    for (int i = 0; i < 3; ++i) app.RunFrame(1 / 30.0);
    // The flag works as a request: the demo clears it once it has drawn.
    EXPECT_FALSE(demo.draw);
    const auto shown = app.drawing.Device()->Read(*demo.visualizationMaterial->GetTexture("_MainTex"));
    EXPECT_GT(shown->Pixel(160, 256).a, 0.5f);
    // This pixel lies to the left of the drawn area and must stay fully transparent.
    EXPECT_EQ(shown->Pixel(20, 256).a, 0);
}
