/*
 * Tests pooled effects, the number of copies prepared in advance, and signals that follow an
 * animator's state. A pool object makes copies of a sample frame by frame, hands them out and
 * takes them back when their effects end. Time passes only in Play, so the numbers of frames
 * determine every expected count.
 */
#include "engine/motion/Animator.h"
#include "engine/scene/Scenes.h"
#include "spare/match3/view/pieces/StateMachineSignals.h"
#include "spare/match3/view/pool/FeaturePack.h"
#include "spare/match3/view/pool/VfxPool.h"
#include "tests/TestApplication.h"

#include <gtest/gtest.h>

using namespace Puzzle::Match3;

namespace {

struct EffectPool : testing::Test {
    TestApplication app{"content"};
    Engine::SceneObject &spark = app.scenes.Add("spark"), &place = app.scenes.Add("place");
    Engine::SceneObject& home = app.scenes.Add("pool");
    VfxPool& pool = home.Add<VfxPool>();
    // Nothing adds this component explicitly: it comes with VfxPool, so the line has to stay below
    // the one that adds the pool.
    ObjectPool& copies = *home.Get<ObjectPool>();

    EffectPool() {
        spark.SetActive(false);
        spark.Add<FxHandler>(); // makes the effect last 0.2 s
    }
    void Play(int frames) {
        // One frame is 0.05 s, so an effect of 0.2 s lasts about four frames.
        for (int i = 0; i < frames; ++i) app.RunFrame(0.05);
    }
};

// Has single, listed and unrelated fields, to show that the prewarming finds its attributes
// through Describe and passes over the number.
struct Owner {
    PrewarmAttribute hit;
    std::vector<PrewarmAttribute> more;
    int other = 3;
    void Describe(Base::Fields& f) { FIELDS(f, other, hit, more); }
};

} // namespace

TEST_F(EffectPool, ReusesFinishedEffects) {
    const auto& first = pool.CreateInstance(spark, place);
    EXPECT_EQ(first.Parent(), &place);
    Play(3);
    EXPECT_TRUE(first.IsLive());
    EXPECT_EQ(copies.GetInstanceCount(spark.Id()), 2u)
        << "one copy a frame is created in advance, but none in the frame of the first effect";
    Play(20);
    EXPECT_FALSE(first.IsLive());
    // More than twenty frames have passed, but the supply stops growing at ten copies.
    EXPECT_EQ(copies.GetInstanceCount(spark.Id()), 10u);
    for (int i = 0; i < 4; ++i) pool.CreateInstance(spark, place);
    // Only the first effect had to be created outside the pool; the four requested just now came
    // from the supply.
    EXPECT_EQ(copies.StatInstNonePool, 1);
    Play(1);
    // Ten copies minus the four in use, plus one made in this frame, give 7.
    EXPECT_EQ(copies.GetInstanceCount(spark.Id()), 7u) << "copies that are in use are replaced by new ones";

    // The reference turns false when its object is destroyed, which a plain pointer could not
    // show.
    const Engine::Ref<Engine::SceneObject> single(&app.scenes.Add("single"));
    single->Add<DestroyAfterAwaiterFinished>();
    Play(2);
    EXPECT_FALSE(single) << "an object without effects is destroyed at once";
}

TEST_F(EffectPool, FieldsDefineHowManyCopiesAreNeeded) {
    auto& dust = app.scenes.Add("dust");
    // The empty entry in the list names no object and has to be skipped.
    Owner owner{.hit = {&spark, 2}, .more = {{}, {&dust, 3, 1}}};
    PrewarmForType(copies, owner);
    // Copies are made over several frames; ten are more than enough, so the counts also show that
    // it stops at the requested number.
    Play(10);
    EXPECT_EQ(copies.GetInstanceCount(spark.Id()), 2u);
    EXPECT_EQ(copies.GetInstanceCount(dust.Id()), 3u);
}

TEST_F(EffectPool, SignalsReportTheStateOfAnAnimator) {
    auto& animator = place.Add<Engine::Animator>();
    auto& catcher = place.Add<StateMachineSignalCatcher>();
    // Fills the catcher's fields through its own description. Every field not named "animator" is
    // cast to the list of signals, so a new field of another type in the catcher needs its own
    // branch here.
    Base::FieldVisitor fill([&](const char* name, void* field, const Base::FieldType&, const Base::FieldMarks&) {
        if (std::string_view(name) == "animator")
            *static_cast<Engine::Ref<Engine::Animator>*>(field) = &animator;
        else
            *static_cast<std::vector<StateMachineSignal>*>(field) = {{.signalId = "bounce", .state = "Jump"}};
    });
    catcher.Describe(fill);
    std::string signals;
    const Base::Connection events = catcher.SignalActivated.Subscribe(
        [&](const std::string& signal, bool isActive) { signals += signal + (isActive ? "+ " : "- "); });
    Play(1);
    EXPECT_FALSE(catcher.IsSignalActive("bounce"));
    animator.Play("Jump");
    // The query looks at the animator directly and is right before the next frame, while the
    // events are collected over the frames that follow.
    EXPECT_TRUE(catcher.IsSignalActive("bounce"));
    Play(1);
    animator.Play("Idle");
    Play(1);
    // One event for each change: frames without a change add nothing.
    EXPECT_EQ(signals, "bounce+ bounce- ");
    EXPECT_FALSE(catcher.IsSignalActive("unknown"));
}
