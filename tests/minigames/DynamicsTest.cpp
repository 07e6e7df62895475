#include "engine/app/Device.h"
#include "engine/scene/SceneObject.h"
#include "minigames/painting/SpreadingBlots.h"
#include "minigames/repair/CodeAnimation.h"
#include "minigames/repair/DeviceGravityListener.h"
#include "minigames/repair/PhysicalChain.h"
#include "tests/minigames/CraftOnScreen.h"

using namespace QuonMinigames;
using namespace Minigames::Screws;
using Base::Vector3;

namespace {

struct Dynamics : CraftOnScreen {
    template <class T>
    static void Set(Engine::Component& component, const char* name, T value) {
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
    rope.SetActive(false);
    auto& chain = rope.Add<PhysicalChain>();
    Set(chain, "from", Engine::Ref(&from));
    Set(chain, "to", Engine::Ref(&to));
    rope.SetActive(true);
    const auto box = [&] { return rope.Get<Engine::MeshRenderer>()->mesh->GetBounds(); };
    Play(2);
    EXPECT_NEAR(box().max.x, 1, 0.05f);
    const float lowest = box().min.y;
    EXPECT_LT(lowest, 1.9f) << "it sags";
    to.SetPosition({3, 2, 0});
    app.RunFrame(1 / 60.0);
    EXPECT_NEAR(box().max.x, 3, 0.05f) << "at once";
    Play(2);
    EXPECT_GT(box().min.y, lowest) << "it is tighter now";
}

TEST_F(Dynamics, AShakeIsFeltOnce) {
    Vector3 felt(0, -1, 0);
    app.device.acceleration = [&felt] { return felt; };
    DeviceGravityListener listener({});
    EXPECT_FALSE(listener.UpdateSelf().hasShake) << "it only lies there";
    felt.x = 0.5f;
    const auto shake = listener.UpdateSelf();
    EXPECT_EQ(shake.shakeVector, Vector3(0.5f, 0, 0));
    EXPECT_EQ(shake.acceleration, Vector3(0.5f, 0, -1));
    felt.x = 0.6f;
    EXPECT_FALSE(listener.UpdateSelf().hasShake) << "the tail of the same one";
    EXPECT_EQ(listener.RecalculateMagnitude(2), 1);
    DeviceGravityListenerDebugOptions options(listener);
    options.Set("AxisX_X", 50);
    options.Set("ShakesMaxY", 2);
    EXPECT_EQ(listener.settings.axisX.x, 0.5f);
    EXPECT_EQ(options.Get("AxisX_X"), 50);
    EXPECT_EQ(listener.RecalculateMagnitude(2), 2);
}

TEST_F(Dynamics, PaintSpreadsAndIsMeasured) {
    if (!window) OpenWindow();
    app.drawing.isOn = true;
    PaintingMinigames::DrawableSurface surface(256, 256);
    surface.Clear();
    PaintingMinigames::CalculatedFillTexture filling(surface, 0.1f);
    const auto measure = [&] {
        for (int i = 0; i < 2; ++i) app.RunFrame(1 / 60.0), filling.UpdateSelf();
        return filling.Filling();
    };
    EXPECT_EQ(measure(), 0);
    const Engine::Vertex half[] = {{{0, 0}, {}, {}}, {{0.5f, 0}, {}, {}}, {{0, 1}, {}, {}}, {{0.5f, 1}, {}, {}}};
    const std::uint16_t triangles[] = {0, 1, 2, 1, 3, 2};
    surface.Draw(half, triangles);
    EXPECT_NEAR(measure(), 0.5f, 0.02f);
    PaintingMinigames::SpreadingBlots blots;
    blots.blotSpeed = {0.2f, 0.2f};
    for (int i = 0; i < 60; ++i) blots.CheckRefresh(surface, 1 / 30.0f);
    EXPECT_GT(measure(), 0.505f);
}

TEST_F(Dynamics, AMovementInCodeCanBeShownAtAnyMoment) {
    using enum Minigames::CodeAnimation::Transformation;
    auto& lid = app.scenes.Add("lid");
    lid.SetLocalPosition({5, 5, 5});
    const Base::Curve up = Base::Curve::Linear({0, 0}, {1, 2});
    const Minigames::CodeAnimation animation{.items = {{&lid, PositionX, up},
                                                       {&lid, PositionY, up},
                                                       {&lid, RotationZ, Base::Curve::Constant(30)},
                                                       {&lid, ScaleZ, Base::Curve::Constant(1)},
                                                       {&lid, ScaleZ, up}},
                                             .duration = 4};
    EXPECT_FALSE(animation.Apply(1));
    EXPECT_LT((lid.LocalPosition() - Vector3(0.5f, 0.5f, 5)).Length(), 0.001f);
    EXPECT_NEAR(lid.LocalEuler().z, 30, 0.01f);
    EXPECT_FLOAT_EQ(lid.LocalScale().z, 0.5f) << "the later one";
    EXPECT_TRUE(animation.Apply(9));
    EXPECT_FLOAT_EQ(lid.LocalPosition().x, 2);
    EXPECT_FALSE(animation.Apply(-1));
    EXPECT_FLOAT_EQ(lid.LocalPosition().x, 0);
}

TEST(CallbackCounter, CallsWhenAllHaveCome) {
    int calls = 0;
    Minigames::CallbackCounter counter([&] { ++calls; });
    counter.RegisterCallback();
    counter.RegisterCallback(2);
    for (int i = 0; i < 2; ++i) counter.InvokeCallback();
    EXPECT_EQ(calls, 0);
    for (int i = 0; i < 3; ++i) counter.InvokeCallback();
    EXPECT_EQ(calls, 1);
}
