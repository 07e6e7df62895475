/*
 * Plays silent files through the sounds manager and follows them by running frames of a tenth of a
 * second. A played sound is held by a handle that turns empty when the sound ends or is stopped,
 * so most checks ask whether a handle is still filled after a given time. The tests share one
 * item, "step", and change its limits, variants or loop mode before they play it. Later tests
 * exchange the clip for a file that has to be loaded first.
 */
#include "sdk/sound/categories/SoundsManager.h"

#include "engine/content/Content.h"
#include "engine/files/Files.h"
#include "engine/scene/Scenes.h"
#include "sdk/pools/ObjectPoolController.h"
#include "sdk/sound/FeskSoundManager.h"
#include "sdk/sound/categories/StreamingAudioBuffer.h"
#include "tests/sdk/SoundFile.h"
#include "tests/sdk/TestApplication.h"

#include <gtest/gtest.h>

using namespace Modules::Sound;
using Modules::General::AssetLink;
using Modules::General::PoolableObject;

namespace {

struct SoundsManagerTest : testing::Test {
    // Comes first, so that the engine exists before the prefabs are made and until they are
    // destroyed.
    TestApplication app;
    std::unique_ptr<Engine::SceneObject> simple = Prefab<SingleSoundObject>(),
                                         streaming = Prefab<StreamingSoundObject>(),
                                         native = Prefab<NativeSoundObject>();
    SoundsManager& sounds = *SoundsManager::Instance();
    Engine::SceneObject& ear = app.scenes.Add("ear");
    // Points into the list of the category, so it holds only as long as neither list is changed in
    // size.
    SoundItem* item = nullptr;

    SoundsManagerTest() {
        ear.Add<Engine::SoundListener>();
        sounds.SimpleSoundPrefab = simple.get();
        sounds.StreamingSoundPrefab = streaming.get();
        // "Steps" has no volume of its own here; the 0.5 heard later comes from its parent.
        sounds.AudioCategories = {{.Name = "All", .Volume = 0.5f},
                                  {.Name = "Steps", .parentCategoryName = "All", .AudioItems = {{.Name = "step"}}}};
        item = &sounds.AudioCategories[1].AudioItems[0];
        // Lets a test play the item several times in the same frame.
        item->MinTimeBetweenPlays = 0;
        item->subItems = {{.clip = MakeSound("Step", 1)}};
    }
    template <class T>
    static std::unique_ptr<Engine::SceneObject> Prefab() {
        auto prefab = Engine::Scenes::MakeTemplate("sound");
        prefab->Add<T>();
        prefab->Add<PoolableObject>();
        return prefab;
    }
    void Run(int frames) {
        for (int i = 0; i < frames; ++i) app.RunFrame(0.1);
    }
    std::size_t Playing() const { return sounds.GetPlayingAudioObjects({}, false).size(); }
};

} // namespace

TEST_F(SoundsManagerTest, ASoundPlaysToItsEndAndItsObjectIsUsedAgain) {
    const auto first = sounds.Play("step");
    // Taken while the handle is filled; its address is compared after the sound has ended.
    Engine::SceneObject& object = first->Object();
    Run(3);
    EXPECT_TRUE(object.Get<Engine::SoundSource>()->IsPlaying());
    EXPECT_NEAR(object.Get<Engine::SoundSource>()->volume, 0.5f, 1e-3);
    // 1.5 seconds have passed by then, more than the clip's one.
    Run(12);
    EXPECT_FALSE(first);
    EXPECT_EQ(Playing(), 0u);

    const auto second = sounds.Play("step", ear);
    // The same address shows that the object came back from the pool.
    EXPECT_EQ(&second->Object(), &object);
    Run(2);
    second->Stop(0); // although the object was stopped before
    Run(1);
    EXPECT_FALSE(second);
    EXPECT_FALSE(sounds.Play("nobody"));
}

TEST_F(SoundsManagerTest, ItemsLimitTheirInstances) {
    item->MinTimeBetweenPlays = 0.05f;
    const auto first = sounds.Play("step");
    EXPECT_FALSE(sounds.Play("step")) << "too soon";
    item->MinTimeBetweenPlays = 0;
    item->MaxInstanceCount = 2;
    // With room for two, the third sound pushes out the oldest.
    const auto second = sounds.Play("step"), third = sounds.Play("step");
    Run(2);
    EXPECT_TRUE(!first && second && third);
    // Now the newcomer is refused instead, and those that play stay.
    item->SkipWhenExeeded = true;
    EXPECT_FALSE(sounds.Play("step"));
    EXPECT_TRUE(second);
}

TEST_F(SoundsManagerTest, ManyMayPauseASound) {
    const auto sound = sounds.Play("step");
    Run(2);
    // Pausing the parent also pauses the sounds of "Steps".
    sounds.PauseCategory("All", "shop");
    sounds.SetDisableAudio(true);
    EXPECT_FALSE(sounds.Play("step"));
    // Each pause belongs to whoever asked for it. The shop's is taken back, but the one from the
    // disabled audio still holds.
    sounds.PauseAllSounds(false, "shop");
    EXPECT_TRUE(sound->IsPaused());
    // Two seconds are twice the clip's length, so the sound survives only if its time stands
    // still.
    Run(20);
    sounds.SetDisableAudio(false);
    EXPECT_TRUE(sound->IsPlaying());
    sound->Stop(0.3f);
    // After 0.2 of the 0.3 seconds the sound is quieter but still there; after 0.4 it is gone.
    Run(2);
    EXPECT_TRUE(sound && sound->TotalVolume() < 0.3f);
    Run(2);
    EXPECT_FALSE(sound);
}

TEST_F(SoundsManagerTest, MusicIsReplacedAndOverlapsWithItself) {
    item->subItems[0].FadeOut = 0.2f;
    item->Loop = SoundLoopMode::LoopSubitem;
    const auto first = sounds.PlayMusic("step"), second = sounds.PlayMusic("step");
    // The replaced music fades for 0.2 seconds, so it has ended after 0.4.
    Run(4);
    EXPECT_TRUE(!first && second);
    EXPECT_TRUE(sounds.PauseMusic() && sounds.IsMusicPaused() && sounds.UnpauseMusic());
    EXPECT_FALSE(sounds.UnpauseMusic());
    // As long as the clip itself: another copy takes over from `second`, whose handle turns empty
    // while the music goes on.
    item->OverlapTime = 1;
    Run(12);
    EXPECT_FALSE(second);
    EXPECT_TRUE(sounds.GetCurrentMusic());
    item->OverlapTime = 0;
    EXPECT_TRUE(sounds.StopMusic(0));
    EXPECT_FALSE(sounds.StopMusic(0));
}

TEST_F(SoundsManagerTest, VariantsAreChosenByTheModeOfTheItem) {
    // A fixed seed gives the same choices in each run.
    Base::Random random{3};
    item->subItems = {{.Probability = 1}, {.Probability = 1}, {.Probability = 2}, {.Probability = 0}};
    int chosen[4] = {};
    for (int i = 0, last = -1; i < 1000; ++i) {
        item->ChooseSubItem(random);
        EXPECT_NE(item->lastChosen, last);
        last = item->lastChosen;
        ++chosen[last];
    }
    // Just "more often", not "twice as often": as no variant follows itself, the heavy one can't
    // take more than every other turn.
    EXPECT_GT(chosen[2], chosen[0]);
    EXPECT_EQ(chosen[3], 0);
    item->SubItemPickMode = SoundPickSubItemMode::Disabled;
    EXPECT_FALSE(item->ChooseSubItem(random));

    // Three copies of two seconds each, long enough for the first to be heard until the last
    // check.
    item->subItems = {3, {.clip = MakeSound("Step", 2)}};
    item->SubItemPickMode = SoundPickSubItemMode::Simultaneously;
    sounds.Play("step");
    EXPECT_EQ(Playing(), 3u);
    sounds.StopAllSounds();
    Run(1);
    // The copies now start at 0, 0.5 and 1 second, so two play after 0.6 seconds and three after
    // 1.1.
    item->delayBetweenSubItemsInSequence = 0.5f;
    sounds.Play("step");
    Run(6);
    EXPECT_EQ(Playing(), 2u);
    Run(5);
    EXPECT_EQ(Playing(), 3u);
}

TEST_F(SoundsManagerTest, StreamedSoundsWaitForTheirFile) {
    WriteSound(app.settings.contentFolder + "/rain.wav", 0.5f);
    item->subItems = {{.clipref = AssetLink::ToPath("StreamingAssets/rain.wav")}};
    // Both ask for the same file before it is loaded, and both must get it.
    const auto one = sounds.Play("step"), two = sounds.Play("step");
    Run(3);
    EXPECT_TRUE(one->Object().Get<Engine::SoundSource>()->IsPlaying());
    EXPECT_TRUE(two->Object().Get<Engine::SoundSource>()->IsPlaying());
    Run(8);
    EXPECT_TRUE(!one && !two);

    // A sound whose file is missing must not wait for ever; it ends by itself.
    item->subItems = {{.clipref = AssetLink::ToPath("StreamingAssets/nothing.wav")}};
    sounds.Play("step");
    Run(3);
    EXPECT_EQ(Playing(), 0u);
}

TEST_F(SoundsManagerTest, TheBufferLetsUnusedSoundsGo) {
    // The settings are handed out as constant, and the cast lets the test set limits that three
    // short files exceed.
    const auto& settings = FeskSoundsSettings::Instance();
    const_cast<FeskSoundsSettings&>(settings).maxBufferSize = 0.25f;
    const_cast<FeskSoundsSettings&>(settings).clipsSizeToUnload = 0.12f;
    auto& buffer = sounds.AudioBuffer();
    Base::Connections connections;
    for (const char* name : {"a", "b", "c"}) {
        const std::string path = app.settings.contentFolder + "/" + name + ".wav";
        WriteSound(path, 6); // 0.093 MB
        connections += buffer.LoadClip(path, [](auto clip) { EXPECT_TRUE(clip); });
        Run(2);
    }
    // Three clips make 0.279, above the limit of 0.25. Freeing at least 0.12 takes two of them, so
    // one is left.
    EXPECT_NEAR(buffer.CurrentBufferSize(), 0.093f, 0.01f);
}

TEST_F(SoundsManagerTest, ThePhonesOwnPlayerTellsTheEnd) {
    WriteSound(app.settings.contentFolder + "/rain.wav", 0.5f);
    // Streamed sounds now use the native object instead.
    sounds.StreamingSoundPrefab = native.get();
    item->subItems = {{.clipref = AssetLink::ToPath("StreamingAssets/rain.wav")}};
    const auto sound = sounds.Play("step");
    Run(3);
    EXPECT_TRUE(sound);
    Run(6);
    EXPECT_FALSE(sound);

    auto& player = *FeskSoundManager::Instance();
    int errors = 0;
    const auto connection = player.OnErrorSound.Subscribe([&](const std::string&) { ++errors; });
    player.PlaySound("id", "no such file", {});
    // This file exists, but outside the folder `sounds`, so it counts as an error like the missing
    // one.
    FeskIndependentSound().PlaySound("../rain");
    EXPECT_EQ(errors, 2) << "only what stands among the sounds is played";
    WriteSound(app.settings.contentFolder + "/sounds/rain.wav", 0.5f);
    FeskIndependentSound().PlaySound("rain");
    FeskIndependentSound().StopSound();
    EXPECT_EQ(errors, 2);
}
