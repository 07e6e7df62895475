/*
 * Tests a sound manager whose items hold one or more variants (subItems) and sit in categories,
 * which can have parent categories. Play() looks an item up by name, picks a variant and starts a
 * sound object made from one of the prefabs; volume, pause and limits then come from item and
 * categories together. The fixture builds a small set with one item, "click", and the tests change
 * its fields before they play it. Starting, fading, ending and loading take place during frames,
 * so checks of these follow a call of Run().
 */
#include "engine/files/Files.h"
#include "engine/scene/Copy.h"
#include "engine/scene/Scenes.h"
#include "spare/sdk/RegisterObsolete.h"
#include "spare/sdk/sound/obsolete/SoundsManager.h"
#include "tests/TestApplication.h"
#include "tests/sdk/sound/SoundFile.h"

#include <gmock/gmock.h>

using namespace Modules::Sound::Obsolete;
using testing::ElementsAre;

namespace {

// The order of the members matters: app is built first, because the initializer of sounds already
// calls SoundsManager::Instance(), and it is destroyed after the prefabs.
struct ObsoleteSoundsTest : testing::Test {
    TestApplication app;
    std::vector<std::unique_ptr<Engine::SceneObject>> prefabs;
    SoundsManager& sounds = *SoundsManager::Instance();
    SoundItem* click = nullptr;

    // The returned reference stays valid when the vector grows, because only the unique_ptr moves
    // and not the object. The manager keeps pointers to these components, so the fixture has to
    // own the templates as long as sounds are played.
    template <class T>
    T& Prefab() {
        prefabs.push_back(Engine::Scenes::MakeTemplate("sound"));
        prefabs.back()->template Add<Modules::General::HelperClasses::PoolableObject>();
        return prefabs.back()->template Add<T>();
    }
    ObsoleteSoundsTest() {
        app.scenes.Add("ear").Add<Engine::SoundListener>();
        sounds.SimpleSoundPrefab = &Prefab<SingleSoundObject>();
        sounds.StreamingSoundPrefab = &Prefab<StreamingSoundObject>();
        SoundItem item;
        item.Name = "click";
        item.subItems.resize(1);
        item.subItems[0].clip = MakeSound("Click", 1);
        sounds.AudioCategories.resize(2);
        sounds.AudioCategories[0].Name = "all";
        sounds.AudioCategories[1].Name = "ui";
        sounds.AudioCategories[1].parentCategoryName = "all";
        sounds.AudioCategories[1].AudioItems.push_back(item);
        // push_back() stored a copy of the local item, so the tests need the address of the stored
        // one for their changes to have an effect.
        click = sounds.GetAudioItem("click");
    }
    // Advances in frames of 0.05 seconds, so that delays and fades are met step by step. The limit
    // of 0.001 absorbs rounding errors: Run(0.15) makes three frames, even if a tiny rest remains
    // after the third.
    void Run(double seconds) {
        for (; seconds > 0.001; seconds -= 0.05) app.RunFrame(0.05);
    }
};

} // namespace

TEST_F(ObsoleteSoundsTest, SoundsFollowTheSettingsOfCategoryAndItem) {
    sounds.SetCategoryVolume("all", 0.5f);
    click->Volume = 0.5f;
    click->Delay = 0.5f;
    click->subItems[0].PitchShift = 12; // semitones: an octave
    SoundObject* const sound = sounds.Play("click");
    ASSERT_TRUE(sound);
    const Engine::Ref<SoundObject> held = sound;
    const auto& source = *sound->Object().Get<Engine::SoundSource>();
    // 0.3 seconds are less than the delay of 0.5, and the 0.7 after the next call are more.
    Run(0.3);
    EXPECT_FALSE(source.IsPlaying());
    Run(0.4);
    EXPECT_TRUE(source.IsPlaying());
    // 0.5 of the parent category "all" times 0.5 of the item; "ui" itself leaves the volume as it
    // is.
    EXPECT_FLOAT_EQ(source.volume, 0.25f);
    EXPECT_FLOAT_EQ(source.pitch, 2);
    sound->FadeOut(0.1f);
    Run(0.05);
    // Half of the fade is over: 0.25 * 0.5.
    EXPECT_FLOAT_EQ(source.volume, 0.125f);
    sound->FadeIn(0.1f);
    Run(0.05);
    // The fade rises from 0.5 to 1 and is half done at 0.75, so 0.25 * 0.75 = 0.1875. A fade from
    // silence would give 0.125.
    EXPECT_FLOAT_EQ(source.volume, 0.1875f) << "the fade must begin where the last one was";

    // Pauses are kept by name. The category skips this sound, so "film" holds no pause on it, and
    // releasing "menu" is enough to resume. Releasing a name that never paused it does no harm.
    sound->Pause(true, "menu", 0);
    sounds.PauseCategory("all", "film");
    EXPECT_TRUE(sound->IsPaused());
    sound->Pause(false, "menu", 0);
    sound->Pause(false, "nobody", 0);
    EXPECT_EQ(sound->IsPaused(), false) << "PauseCategory() leaves out sounds that are paused already";
    Run(1.2);
    EXPECT_FALSE(held) << "the sound ends with its clip";
    EXPECT_EQ(sounds.Play("clack"), nullptr);
}

TEST_F(ObsoleteSoundsTest, DelayedSoundsCanBeMuted) {
    click->Delay = 0.2f;
    const auto& source = *sounds.Play("click")->Object().Get<Engine::SoundSource>();
    sounds.SetDisableAudio(true);
    // The delay of 0.2 runs out while audio is disabled. The sound must wait rather than be lost,
    // and start once audio is enabled again.
    Run(0.5);
    EXPECT_FALSE(source.IsPlaying());
    sounds.SetDisableAudio(false);
    Run(0.1);
    EXPECT_TRUE(source.IsPlaying());
}

TEST_F(ObsoleteSoundsTest, SoundsOfOtherObjectsEndWithTheManager) {
    auto& lamp = app.scenes.Add("lamp");
    // The sound hangs at the lamp and not below the manager, so it does not end merely by being a
    // child of a destroyed object.
    const Engine::Ref<SoundObject> hum = sounds.Play("click", lamp);
    Run(0.1);
    ASSERT_TRUE(hum);
    // The reference sounds of the fixture must not be used after this.
    sounds.Object().Destroy();
    Run(0.2);
    EXPECT_FALSE(hum);
}

TEST_F(ObsoleteSoundsTest, TooManyAndTooFrequentSoundsAreRefused) {
    click->MaxInstanceCount = 1;
    const Engine::Ref<SoundObject> first = sounds.Play("click");
    EXPECT_FALSE(sounds.Play("click")) << "MinTimeBetweenPlays is not over yet";
    Run(0.1);
    // The limit of one is reached, but the new sound is accepted and the oldest one ends for it.
    EXPECT_TRUE(sounds.Play("click"));
    Run(0.1);
    EXPECT_FALSE(first);
    // Now the newcomer is refused instead. The time since the last play is long enough, so the
    // limit alone is the reason.
    click->SkipWhenExeeded = true;
    EXPECT_FALSE(sounds.Play("click"));
    EXPECT_TRUE(sounds.Stop("click", 0));
    Run(0.1);
    EXPECT_FALSE(sounds.IsPlaying("click"));
}

TEST_F(ObsoleteSoundsTest, NextSoundCanStartBeforeTheEnd) {
    click->OverlapTime = 0.2f;
    auto& bell = app.scenes.Add("bell").Add<SingleSoundObject>(); // has no parent
    bell.Object().SetPosition({3, 0, 0});
    // The bell was not started by the manager. It counts as a "click" because its variant belongs
    // to that item.
    bell.SetSubItem(click->subItems[0]);
    bell.Play(0, 0);
    const Engine::Ref<SoundObject> first = &bell;
    Run(0.15);
    EXPECT_EQ(sounds.GetPlayingAudioObjects("click", false), std::vector<SoundObject*>{&bell});
    // 0.35 seconds have passed, more than the OverlapTime of 0.2. Another object has taken over
    // from the bell, at the same place, although the clip lasts a whole second.
    Run(0.2);
    EXPECT_FALSE(first);
    const auto next = sounds.GetPlayingAudioObjects("click", false);
    ASSERT_EQ(next.size(), 1u);
    EXPECT_EQ(next[0]->Object().Position(), Base::Vector3(3, 0, 0));
}

TEST_F(ObsoleteSoundsTest, VariantsTakeTurns) {
    click->subItems.resize(3, click->subItems[0]);
    sounds.GetAudioItem("click");
    // Gives the index of the chosen variant, or -1 if there is none.
    const auto choose = [&](SoundPickSubItemMode mode) {
        const SoundSubItem* chosen = click->ChooseSubItem(mode);
        return chosen ? int(chosen - click->subItems.data()) : -1;
    };
    using enum SoundPickSubItemMode;
    EXPECT_EQ(choose(Disabled), -1);
    // Braces evaluate their elements from left to right, so the calls are made in the order in
    // which they are compared. After the last variant the sequence begins again at 0.
    EXPECT_THAT((std::vector{choose(Sequence), choose(Sequence), choose(Sequence), choose(Sequence)}),
                ElementsAre(0, 1, 2, 0));
    std::set<int> chosen;
    // The sequence above ended with variant 0, so the first random choice must already differ from
    // 0.
    for (int i = 0, last = 0; i < 100; ++i) {
        const int next = choose(RandomNotSameTwice);
        EXPECT_NE(next, last);
        chosen.insert(next);
        last = next;
    }
    EXPECT_EQ(chosen.size(), 3u);

    click->SubItemPickMode = Simultaneously;
    click->delayBetweenSubItemsInSequence = 0.5f;
    sounds.Play("click");
    std::vector<std::size_t> counts;
    // Counts at 0, 0.5 and 1 seconds, as Run() comes after each count. The variants start at these
    // same times and last one second each. At 0.5 the second may or may not have begun, hence only
    // a lower bound for counts[1].
    for (int i = 0; i < 3; ++i, Run(0.5)) counts.push_back(sounds.GetPlayingAudioObjects("click", false).size());
    EXPECT_EQ(counts[0], 1u);
    EXPECT_GE(counts[1], 1u);
    EXPECT_EQ(counts[2], 2u) << "the first of three variants has ended";
}

TEST_F(ObsoleteSoundsTest, StreamedFilesAreBufferedAndNewMusicReplacesTheOld) {
    const std::string root = app.settings.contentFolder;
    // The link holds just the id "1"; this file maps it to a path, whose part after
    // StreamingAssets is looked up in the content folder.
    Engine::Files::Write(root + "/guids", R"({"1": "Assets/StreamingAssets/tune.ogg"})");
    WriteSound(root + "/tune.ogg", 3);
    // Without a clip of its own, the variant has to be streamed through clipref.
    click->subItems[0].clip = nullptr;
    click->subItems[0].clipref = Modules::General::HelperClasses::AssetLink<Engine::SoundClip>("1");
    const Engine::Ref<SoundObject> tune = sounds.PlayMusic("click");
    Run(0.2);
    ASSERT_TRUE(tune);
    EXPECT_TRUE(tune->Object().Get<Engine::SoundSource>()->IsPlaying());
    EXPECT_GT(sounds.AudioBuffer().BufferSize(), 0);
    sounds.AudioBuffer().UnloadAssets();
    EXPECT_GT(sounds.AudioBuffer().BufferSize(), 0) << "clips that are playing are not unloaded";
    EXPECT_TRUE(sounds.PauseMusic(0));
    EXPECT_TRUE(sounds.IsMusicPaused());
    EXPECT_TRUE(sounds.UnpauseMusic(0));
    EXPECT_TRUE(sounds.PlayMusic("click"));
    Run(0.2);
    EXPECT_FALSE(tune);
    EXPECT_TRUE(sounds.StopMusic(0));
    Run(0.1);
    // Nothing plays the clip any more, so this time the buffer gives it up.
    sounds.AudioBuffer().UnloadAssets();
    EXPECT_FLOAT_EQ(sounds.AudioBuffer().BufferSize(), 0);
}

TEST_F(ObsoleteSoundsTest, ListsCanChangeWhileTheyPlay) {
    const Engine::Ref<SoundObject> sound = sounds.Play("click");
    Run(0.1);
    // Inserting at the front moves the existing categories to other places, so a playing sound
    // must not rely on where its category was.
    for (int i = 0; i < 9; ++i) sounds.AudioCategories.insert(sounds.AudioCategories.begin(), SoundsCategory());
    sounds.SetCategoryVolume("all", 0.5f);
    Run(0.1);
    ASSERT_TRUE(sound);
    EXPECT_FLOAT_EQ(sound->TotalVolume(), 0.5f);
    EXPECT_TRUE(sound->DoesBelongToCategory("all"));
    sounds.AudioCategories.clear();
    Run(0.1);
    // The sound still knows its name, though the item and its categories are gone.
    EXPECT_EQ(sound->SoundID(), "click");
    EXPECT_FALSE(sound->DoesBelongToCategory("all"));
}

TEST_F(ObsoleteSoundsTest, SoundsLeaveInactiveObjects) {
    auto& lamp = app.scenes.Add("lamp");
    // The test plays the same item again shortly after, which must not be refused for its
    // frequency.
    click->MinTimeBetweenPlays = 0;
    sounds.Play("click", lamp);
    Run(0.1);
    EXPECT_EQ(lamp.Children().size(), 1u);
    // The sound object must leave the lamp, or it would be stuck below an inactive object and
    // could not be reused.
    lamp.SetActive(false);
    Run(0.1);
    EXPECT_EQ(lamp.Children().size(), 0u);
    sounds.Play("click", lamp);
    Run(0.1);
    EXPECT_EQ(lamp.Children().size(), 0u);
    EXPECT_TRUE(sounds.Play("click")) << "the pool can use the sound object again";
}

TEST_F(ObsoleteSoundsTest, StreamedSoundPlaysOnlyIfStillWanted) {
    const std::string root = app.settings.contentFolder;
    Engine::Files::Write(root + "/guids", R"({"1": "Assets/StreamingAssets/tune.ogg"})");
    WriteSound(root + "/tune.ogg", 3);
    click->subItems[0].clip = nullptr;
    click->subItems[0].clipref = Modules::General::HelperClasses::AssetLink<Engine::SoundClip>("1");
    // A sound that is audible would take a second to fade out. The first two tunes must be gone
    // much sooner, since they were stopped or replaced before they could be heard.
    click->subItems[0].FadeOut = 1;
    click->MinTimeBetweenPlays = 0;
    auto& buffer = sounds.AudioBuffer();
    const auto& link = click->subItems[0].clipref;
    buffer.LoadClip(link.Name(), link.FullPath()); // before any sound needs it
    // The three calls of PlayMusic() follow each other without a frame in between, so the file is
    // still being loaded for all of them.
    const Engine::Ref<SoundObject> stoppedTune = sounds.PlayMusic("click");
    EXPECT_TRUE(sounds.StopMusic(1));
    const Engine::Ref<SoundObject> replacedTune = sounds.PlayMusic("click");
    // While its file is loading, a streamed sound counts as paused and not as playing.
    EXPECT_TRUE(replacedTune->IsPaused() && !sounds.IsPlaying("click"));
    const Engine::Ref<SoundObject> tune = sounds.PlayMusic("click");
    Run(0.2);
    EXPECT_FALSE(stoppedTune || replacedTune);
    ASSERT_TRUE(tune);
    EXPECT_TRUE(tune->Object().Get<Engine::SoundSource>()->IsPlaying());
    buffer.LoadClip(link.Name(), link.FullPath());
}

TEST_F(ObsoleteSoundsTest, PlayerOfThePhoneIsInitializedOnceAndReceivesAllCalls) {
    // Stands in for the player of a device: it writes each call into a string, and keeps the
    // callbacks of Init() so that the test can report stops and errors itself.
    struct Phone final : NativeSoundPlayer {
        explicit Phone(std::string& calls) : calls(calls) {}
        void Init(int sources, Callback onStopped, Callback onError) override {
            calls += "init " + std::to_string(sources) + ", ";
            stopped = std::move(onStopped), failed = std::move(onError);
        }
        void PlaySound(const std::string& uid, const std::string& path, const Playback& place) override {
            // A whole percentage avoids comparing decimals: 0.5 becomes 50.
            calls += "play " + uid + " " + path + " " + std::to_string(int(place.volume * 100)) + ", ";
        }
        void UpdateSound(const std::string& uid, const Playback& place) override {
            calls += "update " + uid + " " + std::to_string(int(place.position.x)) + ", ";
        }
        void StopSound(const std::string& uid) override { calls += "stop " + uid + ", "; }
        void PauseSound(const std::string& uid, bool pause) override {
            calls += (pause ? "pause " : "resume ") + uid + ", ";
        }
        void SetListenerPosition(Base::Vector3 position) override {
            calls += "ear " + std::to_string(int(position.x)) + ", ";
        }
        std::string& calls;
        Callback stopped, failed;
    };
    std::string calls, signals;
    auto& native = FeskSoundManager::Instance();
    auto fakePlayer = std::make_unique<Phone>(calls);
    // Taken before the pointer is moved, because the manager owns the player from then on.
    Phone& phone = *fakePlayer;
    native.player = std::move(fakePlayer);
    const auto ends = native.OnStoppedSound.Subscribe([&](auto& uid) { signals += "end " + uid + ", "; });
    const auto errors = native.OnErrorSound.Subscribe([&](auto& error) { signals += error; });
    sounds.GetCurrentAudioListener()->Object().SetPosition({5, 0, 0});
    Run(0.1);
    // Two frames have passed, yet Init() and the unchanged position of the listener were each sent
    // once.
    EXPECT_EQ(calls, "init 28, ear 5, ");
    calls.clear();
    native.PlaySound("a", "a.ogg", {.volume = 0.5f});
    native.UpdateSound("a", {.position = {3, 0, 0}});
    native.PauseSound("a", true);
    native.PauseSound("a", false);
    native.StopSound("a");
    // With a path alone, the path is also the id, and the volume is full.
    native.PlaySound("b.ogg");
    EXPECT_EQ(calls, "play a a.ogg 50, update a 3, pause a, resume a, stop a, play b.ogg b.ogg 100, ");
    phone.stopped("a");
    phone.failed("no such file");
    EXPECT_EQ(signals, "end a, no such file");

    calls.clear();
    auto& bell = app.scenes.Add("bell").Add<NativeSoundObject>();
    bell.SetSubItem(click->subItems[0]);
    bell.Play(0, 0);
    Run(0.1);
    // Only the beginning is compared, as path and volume follow. The object made up the id "__1"
    // itself.
    EXPECT_TRUE(calls.starts_with("play __1 ")) << calls;
    const Engine::Ref<SoundObject> played = &bell;
    // The object cannot see the end of a sound that the device plays, so it ends when the player
    // reports its id.
    phone.stopped("__1");
    Run(0.1);
    EXPECT_FALSE(played);
}

TEST_F(ObsoleteSoundsTest, CategoriesCanReferToEachOther) {
    // Now "ui" and "all" are each other's parent. Each must be visited once, or the walk to the
    // top would not end.
    sounds.AudioCategories[0].parentCategoryName = "ui";
    EXPECT_EQ(sounds.AudioCategories[1].VolumeTotal(), 1);
    EXPECT_EQ(sounds.AudioCategories[1].WithParents().size(), 2u);
}

TEST(ObsoleteSounds, CanBeConfiguredInTemplates) {
    TestApplication app;
    Modules::General::RegisterObsolete(app.content);
    const std::string root = app.settings.contentFolder;
    WriteSound(root + "/sounds/Click.ogg", 1);
    Engine::Files::Write(root + "/templates/Sound.json", R"({"PoolableObject": {}, "SingleSoundObject": {}})");
    Engine::Files::Write(root + "/templates/Sounds.json", R"({
        "SoundsManager": {
            "SimpleSoundPrefab": "@Sound", "SoundSettings": "Usual",
            "AudioCategories": [{"Name": "ui", "volume": 0.5, "AudioItems": [
                {"Name": "click", "Loop": "LoopSubitem", "subItems": [{"clip": "Click", "Volume": 0.5}]}]}]},
        "children": {"Usual": {"SoundSettings": {"priority": 7}}}})");
    app.scenes.Add("ear").Add<Engine::SoundListener>();
    // "@Sound" refers to another template, while "Usual" names the child object that holds the
    // settings.
    auto& sounds = Engine::Copy(*app.content.Load<SoundsManager>("Sounds"));
    const SoundObject* sound = sounds.Play("click");
    ASSERT_TRUE(sound);
    app.RunFrame(0.1);
    EXPECT_TRUE(sound->IsPlaying());
    // The category gives 0.5 and the variant 0.5; the item adds no factor.
    EXPECT_FLOAT_EQ(sound->TotalVolume(), 0.25f);
    EXPECT_TRUE(sound->Parameters().loop);
    EXPECT_EQ(sound->Parameters().priority, 7);
}
