/*
 * Plays sounds through a SoundManager, advances the time with app.RunFrame(), and checks which
 * sounds are heard, muted, paused or over. The fixture supplies a manager with three sources, a
 * clip of 1 second and one of 0.05 seconds. A SoundHandle becomes empty when its sound has ended,
 * and that happens while a frame runs, so the tests run a frame before they look at it. Mutes and
 * pauses carry a reason as text, and several reasons can hold one sound at the same time.
 */
#include "sdk/sound/SoundManager.h"

#include "engine/content/Content.h"
#include "engine/files/Files.h"
#include "engine/scene/Scenes.h"
#include "sdk/RegisterSdk.h"
#include "sdk/player/StatisticsManager.h"
#include "sdk/services/EventDispatcher.h"
#include "sdk/services/ServiceRoot.h"
#include "sdk/sound/ChangeSoundStateEvent.h"
#include "sdk/sound/SoundDecorator.h"
#include "sdk/sound/SoundText.h"
#include "tests/TestApplication.h"
#include "tests/sdk/sound/SoundFile.h"

#include <gtest/gtest.h>

using namespace Modules::Sound;
using namespace Modules::General;

namespace {

struct SoundManagerTest : testing::Test {
    TestApplication app;
    ServiceRoot root;
    std::unique_ptr<Engine::SceneObject> prefab = Engine::Scenes::MakeTemplate("sound");
    std::shared_ptr<Engine::SoundClip> clip = MakeSound("Click", 1), shortClip = MakeSound("Tick", 0.05f);
    // Declared before `sounds`, as members are initialized in this order and the constructor of
    // the manager throws std::logic_error without a list.
    const SoundConfigsHolder& list = SoundConfigsHolder::Instance();  // empty
    SoundManager sounds{&prefab->Add<AudioSourceWrapper>(), 3, true}; // plays up to 3 sounds at once
    int ended = 0;
    // Counts only calls with a filled handle, so the handle must still be valid while the callback
    // runs.
    SoundCallback countEnds = [this](const SoundHandle& sound) { ended += sound ? 1 : 0; };

    SoundManagerTest() {
        RegisterSdk(app.content);
        sounds.SetSoundEnabled(true);
        sounds.SetMusicEnabled(true);
    }
    SoundHandle PlayMusic() {
        auto music = std::make_shared<SoundConfig>(clip);
        music->Override(&SoundProperties::soundType, SoundType::Music);
        music->Override(&SoundProperties::loop, true);
        // Keeps the music from being replaced when a new sound finds all sources busy.
        music->Override(&SoundProperties::canBeStoppedAutomatically, false);
        return sounds.Play(music);
    }
};

} // namespace

TEST(SoundManager, RequiresAListOfSounds) {
    TestApplication app;
    const auto prefab = Engine::Scenes::MakeTemplate("sound");
    EXPECT_THROW(SoundManager(&prefab->Add<AudioSourceWrapper>(), 3, true), std::logic_error);
    EXPECT_FALSE(SoundManager::Current());
}

TEST_F(SoundManagerTest, EndOfASoundIsReportedOnceAndEmptiesItsHandle) {
    // The clip lasts 0.05 seconds: it still plays after the first frame of 0.03, and ends in the
    // second. The frames after that must not report it again.
    const SoundHandle sound = sounds.Play(shortClip, {1, 2, 3}, countEnds);
    EXPECT_EQ(sound->Object().Position(), Base::Vector3(1, 2, 3));
    app.RunFrame(0.03);
    EXPECT_EQ(ended, 0);
    for (int i = 0; i < 4; ++i) app.RunFrame(0.03);
    EXPECT_EQ(ended, 1);
    EXPECT_FALSE(sound);
    EXPECT_FALSE(sounds.Stop(sound));

    const SoundHandle next = sounds.Play(clip, {}, countEnds);
    EXPECT_EQ(ToText(*next), "[AudioSourceWrapper] clip = Click; isPlaying = True; loop = False");
    // Stop() only marks the sound, which lives until the next frame. So the second call still
    // finds it and returns true, but the end is reported once.
    EXPECT_TRUE(sounds.Stop(next));
    EXPECT_TRUE(sounds.Stop(next));
    EXPECT_EQ(ended, 1) << "a stopped sound must end only in the next frame";
    app.RunFrame(0.03);
    EXPECT_EQ(ended, 2);
    EXPECT_EQ(sounds.ActiveCount(), 0u);
}

TEST_F(SoundManagerTest, NewSoundsReplaceTheNewestWhenAllSourcesAreBusy) {
    // Music, `first` and `second` fill the three sources. `third` then replaces `second`, the
    // newest sound that may be replaced, and `fourth` replaces `third` for the same reason.
    const SoundHandle music = PlayMusic(), first = sounds.Play(clip), second = sounds.Play(clip);
    const SoundHandle third = sounds.Play(clip), fourth = sounds.Play(clip);
    app.RunFrame(0.03);
    EXPECT_TRUE(music && first && fourth);
    EXPECT_FALSE(second || third);

    sounds.StopAll();
    app.RunFrame(0.03);
    sounds.AddSound("click", clip, 1, false);
    sounds.AddSound("click", clip, 2, false); // ignored: the key has a sound already
    // All three would fit into the three sources, so it is the limit of 1 for the key that ends
    // `click`, though `other` is newer. With the limit 2 of the ignored call, `click` would go on.
    const SoundHandle click = sounds.Play("click"), other = sounds.Play(clip), again = sounds.Play("click");
    app.RunFrame(0.03);
    EXPECT_FALSE(click);
    EXPECT_TRUE(other && again);

    // Stopped sounds leave room for new ones in the same frame.
    sounds.StopAll();
    const SoundHandle one = sounds.Play(clip), two = sounds.Play(clip);
    app.RunFrame(0.03);
    EXPECT_TRUE(one && two);
}

TEST_F(SoundManagerTest, PrefersItsOwnSoundsToAddedLists) {
    auto holder = std::make_shared<InterchangeableSoundConfigsHolder>();
    holder->Add("tick", std::make_shared<SoundConfig>(shortClip));
    // An unknown key gives an empty handle here, as the manager was made with `true` as its last
    // argument. The strict manager below throws instead.
    EXPECT_FALSE(sounds.Play("tick"));
    sounds.AddDictionary(holder);
    EXPECT_EQ(sounds.Play("tick")->Source().clip, shortClip);
    // Looks only at the manager's own sounds, although Play() finds the key in the added list.
    EXPECT_FALSE(sounds.ContainsSound("tick"));
    EXPECT_EQ(sounds.AddSoundAndPlay("tick", clip)->Source().clip, clip);
    // The key has a sound since the line above, so that one is kept and played, and `shortClip` is
    // ignored.
    EXPECT_EQ(sounds.AddSoundAndPlay("tick", shortClip)->Source().clip, clip);
    sounds.RemoveDictionary(holder);
    EXPECT_EQ(sounds.Play("tick")->Source().clip, clip);
    EXPECT_TRUE(holder->IsEveryEntryValid());
    holder->Add("silence", std::make_shared<SoundConfig>());
    EXPECT_FALSE(holder->IsEveryEntryValid());

    bool hasEnded = false;
    sounds.Play(std::make_shared<SoundConfig>(), {}, [&](auto&) { hasEnded = true; });
    app.RunFrame(0.03);
    EXPECT_TRUE(hasEnded) << "a sound without a clip must end at once";

    // With `false`, mistakes throw: std::out_of_range for a key it doesn't know,
    // std::invalid_argument for a config without a clip. The key "tick" was added to `sounds`
    // only. A null prefab throws even with `true`.
    SoundManager strict(&prefab->Add<AudioSourceWrapper>(), 1, false);
    EXPECT_THROW(strict.Play("tick"), std::out_of_range);
    EXPECT_THROW(strict.Play(std::make_shared<SoundConfig>()), std::invalid_argument);
    EXPECT_THROW(SoundManager(nullptr, 1, true), std::invalid_argument);
}

TEST_F(SoundManagerTest, SettingsReasonsAndBlocksAllMute) {
    const SoundHandle sound = sounds.Play(clip), music = PlayMusic();
    // Turns off sounds but not music, which has a switch of its own.
    sounds.ToggleSoundAvailability(false);
    EXPECT_TRUE(sound->IsMuted() && !music->IsMuted());

    // The block mutes music although its switch is on, and IsMusicEnabled() is false as long as it
    // lasts.
    EventDispatcher::Dispatch(ChangeSoundStateEvent{true, "ad"});
    EXPECT_TRUE(music->IsMuted());
    EXPECT_FALSE(sounds.IsMusicEnabled());
    EXPECT_TRUE(PlayMusic()->IsMuted()) << "music that starts while blocked must be muted";
    // A reason that never muted the music must not lift the block of another one.
    sounds.Unmute(music, "something else");
    EXPECT_TRUE(music->IsMuted());
    // The music is heard again, but the sound stays muted, as its own switch has been off since
    // the start of the test.
    EventDispatcher::Dispatch(ChangeSoundStateEvent{false, "ad"});
    EXPECT_TRUE(sound->IsMuted() && !music->IsMuted());
    sounds.SetSoundEnabled(true);
    EXPECT_FALSE(sound->IsMuted()) << "after the end of the block, the sound must follow its switch again";

    // This reason must outlast the global mute: when that ends, only the sound is heard again.
    sounds.Mute(music, "shop");
    sounds.SetMutedGlobally(true);
    EXPECT_TRUE(sound->IsMuted());
    sounds.SetMutedGlobally(false);
    EXPECT_TRUE(!sound->IsMuted() && music->IsMuted());
    sounds.Unmute(music, "shop");
    EXPECT_FALSE(music->IsMuted());
    for (const SoundHandle& handle : {sound, music}) sounds.Mute(handle, "shop");
    sounds.UnmuteAll("shop");
    EXPECT_FALSE(sound->IsMuted() || music->IsMuted());
}

TEST_F(SoundManagerTest, PausedSoundContinuesWhenAllReasonsAreGone) {
    const SoundHandle sound = sounds.Play(shortClip);
    // The same reason counts once, however often it is given. One Unpause() therefore removes
    // "shop", and only "popup" still holds the sound.
    sounds.Pause(sound, "shop");
    sounds.Pause(sound, "shop");
    sounds.PauseAll("popup");
    // These 0.3 seconds are far more than the 0.05 of the clip, so the sound would be over if its
    // time went on during the pause.
    for (int i = 0; i < 10; ++i) app.RunFrame(0.03);
    sounds.Unpause(sound, "shop");
    EXPECT_TRUE(sound && !sound->IsPlaying());
    sounds.UnpauseAll("popup");
    EXPECT_TRUE(sound->IsPlaying());
}

TEST_F(SoundManagerTest, FadesRunWhileTheSoundPlays) {
    const auto loud = std::make_shared<SoundConfig>(clip);
    loud->Override(&SoundProperties::volume, 1.6f);
    // The fade leads to 0.5 within 0.2 seconds, whatever the 1.6 of the config: after 0.1 seconds
    // the volume is 0.25, and after 0.25 seconds it stays at 0.5.
    const SoundHandle sound = sounds.PlayWithFade(loud, 0.5f, 0.2f);
    EXPECT_EQ(sound->Volume(), 0);
    app.RunFrame(0.1);
    EXPECT_NEAR(sound->Volume(), 0.25f, 1e-3);
    app.RunFrame(0.15);
    EXPECT_NEAR(sound->Volume(), 0.5f, 1e-3);

    int fadesEnded = 0;
    sounds.StopWithFade(sound, 0, [&] { ++fadesEnded; }); // ignored: a fade needs a duration
    sounds.Pause(sound, "shop");
    // The fade waits while the sound is paused, so the frame of 0.5 seconds changes nothing. After
    // Unpause(), 0.1 of its 0.2 seconds halve the volume to 0.25, and the next 0.1 end fade and
    // sound in the same frame.
    sounds.StopWithFade(sound, 0.2f, [&] { ++fadesEnded; });
    app.RunFrame(0.5);
    EXPECT_NEAR(sound->Volume(), 0.5f, 1e-3);
    sounds.Unpause(sound, "shop");
    app.RunFrame(0.1);
    EXPECT_NEAR(sound->Volume(), 0.25f, 1e-3);
    EXPECT_EQ(fadesEnded, 0);
    app.RunFrame(0.1);
    EXPECT_EQ(fadesEnded, 1);
    EXPECT_FALSE(sound);
}

TEST_F(SoundManagerTest, FirstFinishedFadeStopsTheSound) {
    const SoundHandle sound = sounds.Play(clip);
    // The clip lasts 1 second, as long as the first fade. The loop makes sure that it is the fade
    // that ends the sound.
    sound->SetLoop(true);
    std::string fadesEnded;
    sounds.StopWithFade(sound, 1, [&] { fadesEnded += "first"; });
    app.RunFrame(0.5);
    // Starts at volume 0.5, where the first fade has arrived. After a quarter of its time the
    // volume is 0.5 * 0.75 = 0.375; the first fade alone would give 0.25. Yet the first one still
    // runs out after its full second and stops the sound.
    sounds.StopWithFade(sound, 1, [&] { fadesEnded += "second"; });
    app.RunFrame(0.25);
    EXPECT_NEAR(sound->Volume(), 0.375f, 1e-3) << "of two fades, only one may set the volume";
    app.RunFrame(0.25);
    EXPECT_FALSE(sound);
    // Goes past the time at which the second fade would have finished, as its callback must not
    // come late either.
    app.RunFrame(1);
    EXPECT_EQ(fadesEnded, "first");
}

TEST_F(SoundManagerTest, ReferencedClipsAreLoadedWhenPlayed) {
    WriteSound(app.settings.contentFolder + "/sounds/Bell.ogg", 1);
    // The config's own volume 0.5 counts because "overrides" names it. The priority is not named
    // there, so it comes from the template.
    Engine::Files::Write(app.settings.contentFolder + "/sounds/Bell.json",
                         R"({"assetReference": "Bell", "isReferenceAsset": true, "volume": 0.5, "overrides": ["volume"],
                             "template": {"volume": 0.1, "priority": 7}})");
    const auto bell = app.content.Load<SoundConfig>("Bell");
    // The handle exists at once, with volume and priority set, but the sound starts only when its
    // clip has been loaded in one of the next frames.
    const SoundHandle sound = sounds.Play(bell, {}, countEnds);
    EXPECT_FALSE(sound->IsPlaying());
    EXPECT_EQ(sound->Volume(), 0.5f);
    EXPECT_EQ(sound->Source().priority, 7);
    for (int i = 0; i < 3; ++i) app.RunFrame(0.03);
    EXPECT_TRUE(sound->IsPlaying());

    WriteSound(app.settings.contentFolder + "/sounds/Horn.ogg", 1);
    const auto horn = std::make_shared<SoundConfig>();
    horn->assetReference = Engine::AssetLink<Engine::SoundClip>("Horn");
    horn->isReferenceAsset = true;
    horn->clip = clip; // ignored because of isReferenceAsset
    const SoundHandle unwanted = sounds.PlayWithFade(horn, 0.7f, 0.2f);
    unwanted->SetLoop(true);
    int fadesEnded = 0;
    // Both fades are requested before the clip is there. The stop must be remembered, or the sound
    // would start once it is loaded.
    sounds.StopWithFade(unwanted, 0.2f, [&] { ++fadesEnded; });
    EXPECT_FALSE(unwanted->IsPlaying() || unwanted->Source().clip);
    // These 0.45 seconds leave room for loading and for the fade of 0.2. The handle may become
    // empty on the way, so it is tested before each use.
    for (int i = 0; i < 15; ++i) {
        app.RunFrame(0.03);
        EXPECT_FALSE(unwanted && unwanted->IsPlaying() && unwanted->Volume() > 0)
            << "a stopped sound must not be heard";
    }
    EXPECT_FALSE(unwanted) << "a sound that is stopped while it loads must end";
    EXPECT_EQ(fadesEnded, 1);

    auto missing = std::make_shared<SoundConfig>();
    missing->assetReference = Engine::AssetLink<Engine::SoundClip>("Nowhere");
    missing->isReferenceAsset = true;
    const SoundHandle silent = sounds.Play(missing, {}, countEnds);
    // Even a pause must not keep a sound alive whose clip can't be loaded.
    sounds.Pause(silent, "while it is on its way");
    for (int i = 0; i < 3; ++i) app.RunFrame(0.03);
    EXPECT_FALSE(silent) << "a sound that can't be loaded must end";
    // Bell reports to the same counter, but at most 0.63 of its 1 second have passed, so this one
    // end is that of `silent`.
    EXPECT_EQ(ended, 1);
    EXPECT_TRUE(sound->IsPlaying());
}

TEST_F(SoundManagerTest, StartQueueCreatesItFromATemplateWithThePlayersSettings) {
    const auto folder = app.settings.contentFolder + "/templates/";
    Engine::Files::Write(folder + "AudioSource.json", R"({"AudioSourceWrapper": {}})");
    // The "@" refers to the other template by its name, so both files must exist before "Sounds"
    // is loaded.
    Engine::Files::Write(folder + "Sounds.json", R"({"SoundDecorator": {"sourceWrapperPrefab": "@AudioSource"}})");
    StatisticsManager statistics;
    statistics.IsMusicEnabled = false;
    // Must come before Apply(), as the new manager takes the player's switches from this service.
    root.services.AddSingletonService<StatisticsManager>(statistics);
    const auto decorator = app.content.Load<Engine::SceneObject>("Sounds");
    root.queue.AddService<SoundDecorator>(*decorator).Apply();

    auto& manager = Services::GetRequiredService<SoundManager>();
    EXPECT_TRUE(manager.IsSoundEnabled());
    EXPECT_FALSE(manager.IsMusicEnabled());
    EXPECT_TRUE(manager.Play(clip)->IsPlaying());
    // The container refers to the local object, which ends before the `root` of the fixture, so it
    // must be taken out first.
    root.services.RemoveService<StatisticsManager>();
}
