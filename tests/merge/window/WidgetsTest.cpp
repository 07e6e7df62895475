/*
 * Checks parts of the merge window in a running application: a timer that removes objects, the
 * reflections, the change of skins and the energy effects. Time moves only by the frames that a
 * test plays, so the durations are chosen to fall clearly before or after a limit. All tests but
 * the first work on the window of the start board.
 */
#include "merge/window/Widgets.h"

#include "engine/content/Downloaded.h"
#include "engine/files/Files.h"
#include "engine/particles/ParticleEffect.h"
#include "engine/scene/Scenes.h"
#include "merge/board/DestroyAfterTime.h"
#include "merge/window/Skins.h"
#include "tests/TestApplication.h"
#include "tests/merge/board/MergeOnScreen.h"

using namespace MergeGame;

namespace {

TEST(DestroyAfterTime, DestroysOrDeactivatesItsObject) {
    TestApplication app{"content"};
    const auto make = [&](bool disable) -> Engine::SceneObject& {
        auto& object = app.scenes.Add("part");
        // The object stays inactive until its fields are set, because the time starts to run when
        // it becomes active.
        object.SetActive(false);
        auto& part = object.Add<DestroyAfterTime>();
        part.waitTime = 2;
        part.disable = disable;
        object.SetActive(true);
        return object;
    };
    Engine::SceneObject& deactivated = make(true);
    // A Ref becomes false once its object is gone, so it can be tested after the destruction. The
    // other object survives, and a plain reference is enough.
    const Engine::Ref<Engine::SceneObject> destroyed = &make(false);
    app.RunFrame(1.5);
    EXPECT_TRUE(deactivated.IsActive() && destroyed);
    app.RunFrame(1);
    // Adds a frame but no time: the total stays at 2.5 seconds, past the limit of 2.
    app.RunFrame(0);
    EXPECT_FALSE(deactivated.IsActive() || destroyed);
    deactivated.SetActive(true);
    // Had the earlier 2.5 seconds still counted, the object would be inactive again by now.
    app.RunFrame(1.5);
    EXPECT_TRUE(deactivated.IsActive()) << "the time must begin again";
    app.RunFrame(1);
    EXPECT_FALSE(deactivated.IsActive());
}

struct MergeWindow : MergeOnScreen {
    MergeWindow() { OpenStartBoard(); }
    // The result is dereferenced at once, so the path must name an existing child.
    Engine::SceneObject& Part(const char* path) { return *window->Object().FindChild(path); }
};

TEST_F(MergeWindow, ReflectionsOfItsPartsCanBeSwitchedOff) {
    const auto& panel = *window->Object().Get<BackgroundReflectionsPanel>();
    const auto count = [this] {
        int active = Part("Album/Reflection").IsActive() + Part("Buttons/Stack/Reflection").IsActive();
        for (auto& quest : Part("Quests/Viewport/Content").Children())
            active += quest->FindChild("Reflection")->IsActive();
        return active;
    };
    // Several reflections must be on at first, or DisableAll() would have nothing to prove.
    EXPECT_GT(count(), 1);
    panel.DisableAll();
    EXPECT_EQ(count(), 0);
    for (const int index : {-1, 0, 99}) panel.SetActiveReflectionAt(index, true); // -1 and 99 do not exist
    // Only index 0 exists, so exactly one reflection comes back.
    EXPECT_EQ(count(), 1);
}

TEST_F(MergeWindow, ChangesItsSkinImmediately) {
    EXPECT_TRUE(window->Object().GetBelow<MergeSkinChangeRouter>());
    // The search includes inactive objects because the decoration may be hidden under the current
    // skin.
    const auto* const snow = window->Object().GetBelow<Dodi::SkinConfigChanger>(Engine::Inactive::Too);
    ASSERT_TRUE(snow);
    MergeSkinChangeRouter::SetCurrentSkin(MergeSkinType::Christmas);
    // Read after the skin is set, so the difference below is due to RefreshCurrentSkin() alone.
    const bool before = snow->Object().IsActive();
    MergeSkinChangeRouter::RefreshCurrentSkin();
    EXPECT_NE(snow->Object().IsActive(), before);
}

TEST_F(MergeWindow, EnergyEffectsRestartOnlyAfterBothHaveEnded) {
    // Neither effect plays by itself, so PlayFX() is what starts them. The file must exist before
    // Load() asks for it.
    Engine::Files::Write(Engine::DownloadedContent() + "/templates/test/Energy.json", R"({
        "template": "merge/Bar", "CurrencyBar": {"energyRestoreFX": ["Short", "Long"]},
        "children": {
            "Short": {"ParticleEffect": {"playWhenLive": false, "duration": 0.3, "rate": 0}},
            "Long": {"ParticleEffect": {"playWhenLive": false, "duration": 0.7, "rate": 0}}
        }
    })");
    auto& bar = Engine::Copy(*app.content.Load<CurrencyBar>("test/Energy"), &window->Object());
    const auto isShortPlaying = [&] {
        return bar.Object().FindChild("Short")->Get<Engine::ParticleEffect>()->IsPlaying();
    };
    bar.PlayFX();
    EXPECT_TRUE(isShortPlaying());
    Play(0.5);
    bar.PlayFX();
    // After 0.5 seconds Short (0.3) has ended but Long (0.7) has not, so the call must change
    // nothing. After 1 second both are over and the effects start again.
    EXPECT_FALSE(isShortPlaying());
    Play(0.5);
    bar.PlayFX();
    EXPECT_TRUE(isShortPlaying());
}

} // namespace
