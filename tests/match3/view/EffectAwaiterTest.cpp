#include "match3/view/pool/EffectAwaiter.h"

#include "engine/particles/ParticleEffect.h"
#include "engine/scene/Scenes.h"
#include "tests/sdk/TestApplication.h"

#include <gtest/gtest.h>

using namespace Puzzle::Match3;

TEST(EffectAwaiter, SomeEffectsMayNotStay) {
    TestApplication app{"content"};
    auto& awaiter = app.scenes.Add("pool").Add<EffectAwaiter>();
    const auto play = [&app](int frames) {
        for (int i = 0; i < frames; ++i) app.RunFrame(0.05);
    };
    const auto add = [&](float seconds, bool loops) {
        auto& effect = app.scenes.Add("effect").Add<Engine::ParticleEffect>();
        effect.life = {seconds, seconds};
        effect.loop = loops;
        awaiter.PutFx(effect.Object(), 1);
        return Engine::Ref<Engine::SceneObject>(&effect.Object());
    };
    const auto endless = add(0.1f, true), slow = add(60, false);
    play(2);
    EXPECT_FALSE(endless);
    EXPECT_TRUE(slow);
    play(20);
    EXPECT_FALSE(slow);
}
