/*
 * Tests small components that adjust effects and objects while a scene runs: a shared random seed,
 * lighting from a part of a texture, disabling at the end of an animator state, and following
 * another object. Each test sets up the component's fields, runs frames of 0.1 s and looks at the
 * result, because the components do their work during frames.
 */
#include "spare/match3/view/board/RendererHelpers.h"

#include "engine/drawing/ShaderValues.h"
#include "engine/drawing/Sprite.h"
#include "engine/drawing/Texture.h"
#include "engine/motion/Animator.h"
#include "engine/particles/ParticleEffect.h"
#include "engine/scene/Scenes.h"
#include "tests/TestApplication.h"

#include <gtest/gtest.h>

using namespace Puzzle::Match3;
using Engine::ParticleEffect;
using Engine::Ref;
using Engine::SceneObject;

namespace {

struct RendererHelpers : testing::Test {
    TestApplication app{"content"};

    // The cast is not checked, so T must be exactly the type of the field. That is why callers
    // pass a std::string rather than a literal.
    template <class T>
    static void Set(Engine::Component& component, const char* field, T value) {
        *static_cast<T*>(Base::FindField(component, field).field) = std::move(value);
    }
    void Play(int frames) {
        while (frames-- > 0) app.RunFrame(0.1);
    }
};

} // namespace

TEST_F(RendererHelpers, ListedEffectsShareARandomSeed) {
    const auto add = [&](const char* name) -> ParticleEffect& {
        auto& effect = app.scenes.Add(name).Add<ParticleEffect>();
        effect.loop = true;
        // A range of speeds makes the positions depend on the random numbers; with a fixed speed
        // the comparison would prove less.
        effect.speed = {1, 5};
        return effect;
    };
    ParticleEffect &left = add("left"), &right = add("right");
    Play(3); // both effects are playing already when they get their ParticleSeed
    auto& both = app.scenes.Add("both").Add<ParticleSeed>();
    // The empty reference in the middle must be skipped without ending the list.
    Set(both, "systems", std::vector<Ref<ParticleEffect>>{&left, nullptr, &right});
    Play(8);
    // Makes sure that the loop below really compares something, and the next check keeps its index
    // valid for both effects.
    ASSERT_GT(left.Count(), 3u);
    ASSERT_EQ(left.Count(), right.Count());
    for (std::size_t i = 0; i < left.Count(); ++i)
        EXPECT_EQ(left.Particles()[i].position, right.Particles()[i].position) << i;
    const auto seed = left.seed;
    // The argument decides about the seed: false repeats the same sequence from the start, true
    // draws a new one.
    both.Refresh(false);
    EXPECT_EQ(left.Count(), 0u) << "the effects start again without particles";
    EXPECT_TRUE(left.IsPlaying());
    EXPECT_EQ(left.seed, seed);
    both.Refresh(true);
    EXPECT_NE(left.seed, seed);
}

TEST_F(RendererHelpers, ParticlesAreLitByAPartOfAnAtlas) {
    auto& effect = app.scenes.Add("glass").Add<ParticleEffect>();
    auto picture = std::make_shared<Engine::Sprite>(std::make_shared<Engine::Texture>(200, 100), 1);
    // The part is passed on as fractions of the 200 x 100 texture: 50/200 = 0.25, 25/100 = 0.25,
    // 100/200 = 0.5 and 50/100 = 0.5.
    picture->rectangle = {50, 25, 100, 50};
    Set(effect.Object().Add<ParticleMatcap>(), "matcap", picture);
    Play(1);
    // The shader gets the whole texture, so it needs the part as a separate value to find the
    // picture.
    EXPECT_EQ(effect.OwnValues().Find("_MatCap")->texture, picture->texture);
    const Base::Vector4 part = effect.OwnValues().Find("_MatCapPart")->number;
    EXPECT_EQ(part, Base::Vector4(0.25f, 0.25f, 0.5f, 0.5f));
}

TEST_F(RendererHelpers, ObjectsAreDisabledWhenTheirAnimatorLeavesAState) {
    SceneObject& object = app.scenes.Add("flash");
    auto& animator = object.Add<Engine::Animator>();
    Set(object.Add<DisableOnExit>(), "state", std::string("Shine"));
    Play(2);
    // Being outside the state is not enough: the object is disabled only after the state was
    // entered and left.
    EXPECT_TRUE(object.IsActive()) << "the animator has not entered the state yet";
    animator.Play("Shine");
    Play(2);
    EXPECT_TRUE(object.IsActive());
    animator.Play("Idle");
    Play(1);
    EXPECT_FALSE(object.IsActive());
}

TEST_F(RendererHelpers, ObjectsCanFollowOthersAndEndAtATarget) {
    SceneObject &flyer = app.scenes.Add("flyer"), &finish = app.scenes.Add("finish");
    finish.SetPosition({7, 0, 0});
    // Held by a reference, so the test can see when the component destroys its object.
    const Ref<SceneObject> tail(&app.scenes.Add("tail"));
    auto& follow = tail->Add<FollowObjectTransform>();
    follow.FollowTransform = &flyer;
    follow.FinishTransform = &finish;
    // Two frames after the flyer is gone (0.2 s) the tail still exists; three frames later (0.5 s)
    // the time is over.
    follow.DestroyTimer = 0.35f;
    flyer.SetPosition({2, 3, 0});
    Play(1);
    EXPECT_EQ(tail->Position(), Base::Vector3(2, 3, 0));
    flyer.Destroy();
    Play(2);
    ASSERT_TRUE(tail);
    // With nothing left to follow, the tail goes to the finish instead of staying where the flyer
    // was last seen.
    EXPECT_EQ(tail->Position(), finish.Position());
    Play(3);
    EXPECT_FALSE(tail);
}
