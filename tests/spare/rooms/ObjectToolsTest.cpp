/*
 * Tests small scene components on one object: a bounce animation, a ring that fills over time, and
 * two ways to start a particle effect. The fixture owns the application, and Play() moves its time
 * forward in steps of 0.1 seconds, so the tests depend on simulated time only.
 */
#include "spare/rooms/objects/ObjectTools.h"

#include "engine/content/JsonFields.h"
#include "engine/scene/Scenes.h"
#include "tests/TestApplication.h"

#include <gtest/gtest.h>

using namespace Dodi;

namespace {

struct ObjectTools : testing::Test {
    TestApplication app;
    Engine::SceneObject& object = app.scenes.Add("thing");

    void Play(double seconds) {
        // The tolerance keeps the rounding errors of the added steps from causing an extra frame.
        for (double time = 0; time < seconds - 1e-6; time += 0.1) app.RunFrame(0.1);
    }
};

TEST_F(ObjectTools, ObjectBouncesAndComesToRest) {
    object.SetLocalPosition({1, 2});
    auto& bounce = object.Add<BounceAnimator>();
    ASSERT_TRUE(Engine::FromJsonText(R"({"bounceSettings": {
        "PositionX": {"shift": 50, "upAnimationCurve": "linear", "downAnimationCurve": "linear", "upDuration": 0.2, "downDuration": 0.4},
        "PositionY": {"shift": 30, "upAnimationCurve": "linear", "downAnimationCurve": "linear", "upDuration": 0.2, "downDuration": 0.4},
        "ScaleY": {"shift": 2, "upAnimationCurve": "linear", "downAnimationCurve": "linear", "upDuration": 0.2, "downDuration": 0.4}}})",
                                     bounce));
    app.RunFrame(0);
    bounce.Animate(BounceAnimator::PositionY | BounceAnimator::ScaleY);
    Play(0.2);
    // The top is reached after upDuration: y is 2 + 30 = 32. The scale's shift is not added in
    // this way, as 1 becomes 2 and not 3.
    EXPECT_NEAR(object.LocalPosition().y, 32, 0.1);
    EXPECT_NEAR(object.LocalScale().y, 2, 0.01);
    EXPECT_EQ(object.LocalPosition().x, 1) << "PositionX was not requested";
    // Longer than the downDuration of 0.4, so the object must be exactly at its old place again.
    Play(0.6);
    EXPECT_EQ(object.LocalPosition(), Base::Vector3(1, 2));
    EXPECT_EQ(object.LocalScale(), Base::Vector3::One);
}

TEST_F(ObjectTools, RingFillsWhileHeld) {
    auto& ring = object.Add<RoundFillHolder>();
    EXPECT_FALSE(object.IsActive());
    bool isFull = false;
    ring.Execute([&] { isFull = true; });
    // The ring needs between 0.4 and 0.8 seconds to fill.
    Play(0.4);
    EXPECT_FALSE(isFull);
    Play(0.4);
    EXPECT_TRUE(isFull);
    EXPECT_FALSE(object.IsActive());
}

TEST_F(ObjectTools, ClipsAndActivationStartParticles) {
    auto& fire = app.scenes.Add("fire").Add<Engine::ParticleEffect>();
    const auto light = [&](Engine::Component& invoker) {
        *static_cast<Engine::Ref<Engine::ParticleEffect>*>(Base::FindField(invoker, "particleSystem").field) = &fire;
        // The effect must be off here, so that emitting later proves that the invoker has started
        // it.
        fire.StopAndClear();
    };
    auto& called = object.Add<AnimationEventParticleSystemInvoker>();
    light(called);
    called.InvokeParticleSystem();
    EXPECT_TRUE(fire.IsEmitting());
    light(object.Add<ParticleSystemInvoker>());
    object.SetActive(false);
    EXPECT_FALSE(fire.IsEmitting());
    object.SetActive(true);
    EXPECT_TRUE(fire.IsEmitting());
}

} // namespace
