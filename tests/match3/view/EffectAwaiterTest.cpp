#include "match3/view/pool/EffectAwaiter.h"

#include "engine/content/Content.h"
#include "engine/content/CopyOf.h"
#include "engine/files/Files.h"
#include "engine/particles/ParticleEffect.h"
#include "engine/scene/Scenes.h"
#include "tests/TestApplication.h"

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

TEST(EffectAwaiter, AnEffectKnowsItsOwnEnd) {
    struct {
        const char* mode;
        double ends;
    } const cases[] = {{"OnlyTimer", 0.5}, {"OnlyPs", 0.1}, {"PsOrTimer", 0.5}, {"PsAfterTimer", 0.5}};
    TestApplication app;
    app.content.components.Add<Engine::ParticleEffect, FxHandler>();
    for (const auto& [mode, ends] : cases) {
        Engine::Files::Write(app.settings.contentFolder + "/templates/" + mode + ".json",
                             R"({"ParticleEffect": {"duration": 0.05, "life": {"from": 0.05, "to": 0.05}},
                                 "FxHandler": {"destroyTime": 0.5, "mode": ")" +
                                 std::string(mode) + "\"}}");
        auto& handler = Engine::CopyOf<FxHandler>(mode, &app.scenes.Add(mode));
        handler.AutoDestroy = false;
        double seconds = 0;
        for (; handler.IsAlive() && seconds < 2; seconds += 0.02) app.RunFrame(0.02);
        EXPECT_NEAR(seconds, ends, 0.05) << mode;
    }
}
