/*
 * Checks that a sound reports its natural end but not a forced stop, and that music pieces replace
 * each other while a low-pass filter outlasts the change. Each test builds the same small stack on
 * a TestApplication: services, SDK content, and a SoundManager that plays through an audio source
 * of a prefab. The classes under test sit on top of it, and sound advances only while the test
 * runs frames, so each expectation follows a RunFrame.
 */
#include "meta/GameSounds.h"

#include "engine/scene/Scenes.h"
#include "engine/sound/Sounds.h"
#include "sdk/RegisterSdk.h"
#include "sdk/services/ServiceRoot.h"
#include "tests/TestApplication.h"
#include "tests/sdk/sound/SoundFile.h"
#include "widgets/UiSoundManagerWrapper.h"

using namespace Dodi;

/// The callback may refer to objects that no longer exist when the sound is stopped.
TEST(UiSounds, CallBackAtTheirEndUnlessStopped) {
    TestApplication app;
    Modules::General::ServiceRoot root;
    Modules::General::RegisterSdk(app.content);
    const auto prefab = Engine::Scenes::MakeTemplate("sound");
    Modules::Sound::SoundConfigsHolder::Instance(); // creates an empty holder
    Modules::Sound::SoundManager sounds(&prefab->Add<Modules::Sound::AudioSourceWrapper>(), 9, true);
    sounds.AddSound("pop", MakeSound("pop", 1), 0, true);
    UiSoundManagerWrapper uiSounds;
    int ended = 0;
    const auto play = [&] { uiSounds.Play("pop", [&](auto&) { ++ended; }); };
    const auto wait = [&] {
        // Twenty frames of 0.1 s make 2 s. The second play ends within this span, so a callback
        // that was merely late after the stop would also show up in it.
        for (int i = 0; i < 20; ++i) app.RunFrame(0.1);
    };
    play();
    uiSounds.StopAllPlayingSounds();
    wait();
    EXPECT_EQ(ended, 0);
    play();
    wait();
    EXPECT_EQ(ended, 1);
}

TEST(GameSounds, OnlyOneMusicPlaysAtATime) {
    TestApplication app;
    Modules::General::ServiceRoot root;
    Modules::General::RegisterSdk(app.content);
    const auto prefab = Engine::Scenes::MakeTemplate("sound");
    Modules::Sound::SoundConfigsHolder::Instance(); // creates an empty holder
    Modules::Sound::SoundManager sounds(&prefab->Add<Modules::Sound::AudioSourceWrapper>(), 9, true);
    for (const char* name : {"garden", "kitchen"}) sounds.AddSound(name, MakeSound(name, 9), 0, true);
    GameSounds game(sounds);

    // With 0 the change is immediate. With 2 s the single frame of 0.1 s falls into the middle of
    // the transition, and the old piece must no longer count as active even then.
    for (const float transition : {0.0f, 2.0f}) {
        game.PlayMusic("garden", transition);
        app.RunFrame(0.1);
        game.PlayMusic("kitchen", transition);
        app.RunFrame(0.1);
        EXPECT_EQ(sounds.ActiveCount(), 1u) << "only one piece of music may play at a time";
        game.PlayMusic("", transition);
        app.RunFrame(0.1);
        EXPECT_EQ(sounds.ActiveCount(), 0u);
    }

    game.Lowpass(true);
    // Half a second lets the filter settle before its value is taken as the reference.
    for (int i = 0; i < 5; ++i) app.RunFrame(0.1);
    const float muffled = app.sounds.Value("MusicLowpass");
    game.PlayMusic("garden", 0.1f);
    for (int i = 0; i < 5; ++i) app.RunFrame(0.1);
    EXPECT_LT(muffled, 2000);
    EXPECT_EQ(app.sounds.Value("MusicLowpass"), muffled) << "music that starts later must be muffled, too";
}
