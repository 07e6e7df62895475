/*
 * Checks that an independent sound plays on while the sound manager is blocked and told to stop
 * everything. The test writes two sound files into the content folder, starts them by name and
 * reads the outcome from the sound sources in the scenes, not from the player itself.
 */
#include "sdk/sound/SoundManager.h"

#include "engine/content/Content.h"
#include "engine/scene/Scenes.h"
#include "sdk/RegisterSdk.h"
#include "sdk/services/ServiceRoot.h"
#include "sdk/sound/SoundText.h"
#include "spare/sdk/sound/FeskIndependentSound.h"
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
    const SoundConfigsHolder& list = SoundConfigsHolder::Instance(); // empty list of sounds
    // Points into prefab, so it must be declared after it: members are built in this order and
    // destroyed in reverse.
    Modules::Sound::SoundManager sounds{&prefab->Add<AudioSourceWrapper>(), 3, true};

    SoundManagerTest() {
        RegisterSdk(app.content);
        sounds.SetSoundEnabled(true);
        sounds.SetMusicEnabled(true);
    }
};

} // namespace

TEST_F(SoundManagerTest, IndependentSoundIgnoresTheManager) {
    WriteSound(app.settings.contentFolder + "/sounds/Bell.ogg", 1);
    WriteSound(app.settings.contentFolder + "/sounds/Gong.ogg", 1);
    FeskIndependentSound independent;
    independent.StopSound(); // does nothing, because no sound is playing
    sounds.SetBlocked(true, "test");
    // Folder and extension do not matter here: this plays sounds/Bell.ogg.
    independent.PlaySound("church.old/Bell.wav");
    sounds.StopAll();
    // Joins the names of all audible clips, so a sound that went on beside the new one would
    // lengthen the text.
    const auto playing = [&] {
        std::string names;
        for (const auto* source : app.scenes.FindAll<Engine::SoundSource>())
            if (source->IsPlaying() && !source->muted) names += source->clip->Name();
        return names;
    };
    EXPECT_EQ(playing(), "Bell");
    independent.PlaySound("Gong");
    EXPECT_EQ(playing(), "Gong");
    independent.PlaySound("Missing");
    EXPECT_EQ(playing(), "");
}
