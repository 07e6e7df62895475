/*
 * Checks when particle effects are removed. The awaiter gets effects with a time limit and has to
 * drop them even if they loop or last too long. The handler ends by its timer, by its particles or
 * by the later of both, depending on the mode in its template.
 */
#include "match3/view/pool/EffectAwaiter.h"

#include "engine/content/Content.h"
#include "engine/content/CopyOf.h"
#include "engine/files/Files.h"
#include "engine/particles/ParticleEffect.h"
#include "engine/scene/Scenes.h"
#include "tests/TestApplication.h"

#include <gtest/gtest.h>

#include <algorithm>

using namespace Puzzle::Match3;

TEST(EffectAwaiter, EndlessAndSlowEffectsAreRemoved) {
    TestApplication app{"content"};
    auto& awaiter = app.scenes.Add("pool").Add<EffectAwaiter>();
    const auto play = [&app](int frames) {
        for (int i = 0; i < frames; ++i) app.RunFrame(0.05);
    };
    const auto add = [&](float seconds, bool loops) {
        auto& effect = app.scenes.Add("effect").Add<Engine::ParticleEffect>();
        effect.life = {seconds, seconds};
        effect.loop = loops;
        awaiter.PutFx(effect.Object(), 1); // for a second at most
        return Engine::Ref<Engine::SceneObject>(&effect.Object());
    };
    const auto endless = add(0.1f, true), slow = add(60, false);
    // Two frames make 0.1 seconds, the life of one particle. The looping effect can be gone by
    // then only if it stops emitting once it is handed over.
    play(2);
    EXPECT_FALSE(endless);
    EXPECT_TRUE(slow);
    // In all, 22 * 0.05 = 1.1 seconds have passed, just over the limit of one second, though the
    // particles would live for 60.
    play(20);
    EXPECT_FALSE(slow);
}

TEST(EffectAwaiter, EffectsEndByTimerOrParticles) {
    constexpr double timer = 0.5;
    for (const double particles : {0.1, 0.9}) {
        const double later = std::max(timer, particles);
        const std::pair<const char*, double> ends[] = {
            {"OnlyTimer", timer}, {"OnlyPs", particles}, {"PsOrTimer", later}, {"PsAfterTimer", later}};
        TestApplication app;
        app.content.components.Add<Engine::ParticleEffect, FxHandler>();
        for (const auto& [mode, end] : ends) {
            Engine::Files::Write(app.settings.contentFolder + "/templates/" + mode + ".json",
                                 R"({"ParticleEffect": {"life": {"from": 0.05, "to": 0.05}, "duration": )" +
                                     std::to_string(particles - 0.05) +
                                     R"(}, "FxHandler": {"destroyTime": 0.5, "mode": ")" + mode + "\"}}");
            auto& handler = Engine::CopyOf<FxHandler>(mode, &app.scenes.Add(mode));
            // Without this, the handler could remove itself before IsAlive is read.
            handler.AutoDestroy = false;
            double seconds = 0;
            // The limit of 2 seconds keeps a handler that does not end from blocking the test.
            for (; handler.IsAlive() && seconds < 2; seconds += 0.02) app.RunFrame(0.02);
            EXPECT_NEAR(seconds, end, 0.05) << mode << " with particles of " << particles;
        }
    }
}
