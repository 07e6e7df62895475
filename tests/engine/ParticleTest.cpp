/*
 * Runs a particle effect in frames of a tenth of a second and checks how many particles live, when
 * it stops, and that a seed makes it repeatable. The fixture counts how often the effect reports
 * Stopped.
 */
#include "engine/particles/ParticleEffect.h"
#include "engine/scene/Scenes.h"
#include "tests/TestApplication.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace {

struct ParticleTest : testing::Test {
    TestApplication app{"content"};
    ParticleEffect& effect = app.scenes.Add("effect").Add<ParticleEffect>();
    int stops = 0;
    // Declared last, so it is destroyed before the counter and the effect it refers to.
    Base::Connection counting = effect.Stopped.Subscribe([this] { ++stops; });

    void Frames(int count) {
        while (count-- > 0) app.RunFrame(0.1);
    }
};

} // namespace

TEST_F(ParticleTest, PlaysUntilItsLastParticleHasEnded) {
    // The effect plays without being asked to, and StopAndClear() itself reports a stop; hence the
    // counter is reset afterwards.
    effect.StopAndClear();
    stops = 0;
    effect.rate = 0;
    effect.bursts = {{0, 5}, {0.5f, 5}};
    effect.life = 0.8f;
    effect.Play();
    Frames(1);
    EXPECT_EQ(effect.Count(), 5u);
    Frames(5);
    // After 0.6 seconds both bursts have come and the first, with a life of 0.8, is still there.
    EXPECT_EQ(effect.Count(), 10u);
    Frames(5);
    EXPECT_FALSE(effect.IsEmitting());
    // At 1.1 seconds nothing new is emitted, but the second burst lives until about 1.3.
    EXPECT_TRUE(effect.IsAlive());
    Frames(4);
    EXPECT_FALSE(effect.IsAlive());
    EXPECT_EQ(stops, 1);
}

TEST_F(ParticleTest, CanBeRestartedWhileOldParticlesLive) {
    effect.StopAndClear();
    effect.rate = 0;
    effect.bursts = {{0, 5}};
    effect.duration = 0.1f;
    effect.life = 2;
    for (const std::size_t count : {5u, 10u}) {
        effect.Play();
        Frames(3);
        // The second round starts after 0.3 seconds, well within the particles' life of 2, so the
        // old five are counted too.
        EXPECT_EQ(effect.Count(), count);
    }
}

TEST_F(ParticleTest, StoppingKeepsLiveParticles) {
    effect.loop = true;
    effect.rate = 100;
    Frames(20);
    const auto count = effect.Count();
    EXPECT_GT(count, 50u);
    effect.Stop();
    Frames(1);
    EXPECT_LE(effect.Count(), count);
    EXPECT_GT(effect.Count(), 0u);
    Frames(12);
    EXPECT_EQ(effect.Count(), 0u);
    EXPECT_EQ(stops, 1);
    effect.Play();
    Frames(1);
    EXPECT_TRUE(effect.IsEmitting());
    effect.StopAndClear();
    EXPECT_EQ(stops, 2);
}

TEST_F(ParticleTest, SameSeedGivesTheSameParticles) {
    effect.StopAndClear();
    effect.seed = 7;
    std::vector<Base::Vector3> positions;
    for (int run = 0; run < 2; ++run) {
        effect.Play();
        // Moves to the same moment in both runs without any frames in between.
        effect.RunTo(0.5f);
        positions.push_back(effect.Particles().back().position);
        effect.StopAndClear();
    }
    EXPECT_EQ(positions[0], positions[1]);
}
