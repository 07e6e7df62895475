/*
 * Lets a pendulum and hanging chains move over simulated frames and checks where they are, how
 * fast they settle and how they follow their ends. The components get their settings through Set,
 * which writes fields by name. This has to happen before they start, so the pendulum is
 * initialised by hand afterwards, and the chains are added to inactive objects that are switched
 * on when all is set.
 */
#include "engine/scene/SceneObject.h"
#include "minigames/framework/CraftController.h"
#include "minigames/repair/PhysicalChain.h"
#include "tests/minigames/CraftOnScreen.h"

using namespace QuonMinigames;
using namespace Minigames::Screws;
using Base::Vector3;

namespace {

struct Dynamics : CraftOnScreen {
    // The value is written through an untyped pointer, so T has to be exactly the type of the
    // field; nothing checks it. An unknown name fails the test and returns before the write.
    template <class T>
    static void Set(Engine::Component& component, const char* name, T value) {
        const Base::FoundField field = Base::FindField(component, name);
        ASSERT_TRUE(field) << name;
        *static_cast<T*>(field.field) = std::move(value);
    }
};

} // namespace

TEST_F(Dynamics, HangingObjectsSwingAlikeAtAnyFrameRate) {
    // Each call builds its own pendulum and splits the same half second: 10 frames of 0.05 seconds
    // or 50 of 0.01.
    const auto swing = [this](int frames) {
        auto& hook = app.scenes.Add("hook");
        auto& weight = app.scenes.Add("weight");
        weight.SetPosition({1, -1, 0});
        auto& pendulum = weight.Add<PhysicalPendulum>();
        Set(pendulum, "parent", Engine::Ref(&hook));
        pendulum.InitSelf();
        for (int i = 0; i < frames; ++i) app.RunFrame(0.5 / frames);
        const float afterHalfASecond = weight.Position().x;
        // 600 frames at 30 per second are 20 seconds, enough to come to rest below the hook.
        for (int i = 0; i < 600; ++i) app.RunFrame(1 / 30.0);
        EXPECT_LT((weight.Position() - Vector3(0, -1, 0)).Length(), 0.001f);
        EXPECT_LT((pendulum.GetToPivotDirection() - Vector3::Up).Length(), 0.001f);
        pendulum.OffsetPosition({1, 0, 0});
        app.RunFrame(1 / 30.0);
        EXPECT_GT(weight.Position().x, 0.8f) << "the offset has to move the weight";
        return afterHalfASecond;
    };
    // Both have to be past half of the way from x = 1, and nearly at the same place.
    const float slow = swing(10), fast = swing(50);
    EXPECT_LT(slow, 0.5f);
    EXPECT_NEAR(slow, fast, 0.03f);
}

TEST_F(Dynamics, ChainHangsBetweenItsEndsAndFollowsThem) {
    auto &from = app.scenes.Add("from"), &to = app.scenes.Add("to"), &rope = app.scenes.Add("rope");
    from.SetPosition({-1, 2, 0});
    to.SetPosition({1, 2, 0});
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
    EXPECT_LT(lowest, 1.9f) << "the chain has to sag";
    to.SetPosition({3, 2, 0});
    // A single frame: the end must not lag behind, while the rest of the chain may take two
    // seconds to settle.
    app.RunFrame(1 / 60.0);
    EXPECT_NEAR(box().max.x, 3, 0.05f) << "the end has to follow at once";
    Play(2);
    EXPECT_GT(box().min.y, lowest) << "the chain has to be tighter now";
}

TEST_F(Dynamics, BulbsHangOnAChainAndGrowInWaves) {
    auto& garland = app.scenes.Add("garland");
    garland.SetActive(false);
    std::vector<Engine::Ref<Engine::SceneObject>> bulbs;
    // The first and last bulbs are the fixed ends, the three between them hang freely.
    for (int i = 0; i < 5; ++i) bulbs.emplace_back(&app.scenes.Add("bulb"));
    bulbs.front()->SetPosition({-1, -3, 0});
    bulbs.back()->SetPosition({1, -3, 0});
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
    EXPECT_LT(bulbs[2]->Position().y, -3.05f) << "the chain has to sag at any height";
    EXPECT_NEAR(bulbs[2]->Position().x, 0, 0.01f);
    // This bulb hangs between the first end and the middle, where the chain slopes, so its
    // direction needs a vertical part.
    EXPECT_GT(bulbs[1]->LocalToWorldDirection(Vector3::Forward).y, 0.05f) << "bulbs have to point along the chain";
    EXPECT_EQ(bulbs[2]->LocalScale(), Vector3::One);

    const auto clip = std::make_shared<Engine::Clip>();
    clip->length = 1;
    // Keeps the waves on until 0.9 seconds and switches them off at 0.91, before the clip ends.
    // The sizes can then return to normal.
    clip->tracks.push_back({.field = "wavesTurnedOn", .curve = Base::Curve({{0, 1}, {0.9f, 1}, {0.91f, 0}})});
    PlayClip(garland, "waves", clip);
    float farthest = 0;
    // Watches half a second, well within the waves, and keeps the maximum because the bulb swings
    // back.
    for (int i = 0; i < 30; ++i) {
        app.RunFrame(1 / 60.0);
        farthest = std::max(farthest, bulbs[2]->Position().z);
    }
    EXPECT_GT(farthest, 0.02f) << "the wave has to move the bulb";
    EXPECT_GT(bulbs[2]->LocalScale().x, 1.2f);
    EXPECT_EQ(bulbs.front()->LocalScale(), Vector3::One);
    Play(2);
    EXPECT_EQ(bulbs[2]->LocalScale(), Vector3::One);
}
