#include "engine/app/Application.h"
#include "engine/files/Files.h"
#include "engine/scene/Scenes.h"
#include "engine/sound/SoundClip.h"
#include "engine/sound/SoundSource.h"
#include "engine/sound/Sounds.h"

#include <gtest/gtest.h>

#include <filesystem>

using namespace Engine;

namespace {

std::string Number(std::uint32_t value, int bytes) {
    std::string text;
    for (; bytes > 0; --bytes, value >>= 8) text += static_cast<char>(value);
    return text;
}

std::string Wav(float seconds) {
    const auto size = static_cast<std::uint32_t>(seconds * 8000) * 2;
    return "RIFF" + Number(36 + size, 4) + "WAVEfmt " + Number(16, 4) + Number(1, 2) + Number(1, 2) + Number(8000, 4) +
           Number(16000, 4) + Number(2, 2) + Number(16, 2) + "data" + Number(size, 4) + std::string(size, '\0');
}

struct SoundTest : testing::Test {
    const std::string path = std::filesystem::temp_directory_path() / "sound-test.wav";
    Application app;
    SoundSource& source = app.scenes.Add("source").Add<SoundSource>();

    ~SoundTest() override { Files::Delete(path); }
    std::shared_ptr<SoundClip> Clip(const std::string& content) {
        Files::Write(path, content);
        return SoundClip::Load(path);
    }
};

} // namespace

TEST_F(SoundTest, ItsTimeTellsTheStartAndTheEnd) {
    source.clip = Clip(Wav(0.01f));
    source.Play();
    app.RunFrame(0.1);
    EXPECT_GT(source.Time(), 0);
    app.RunFrame(0.1);
    EXPECT_EQ(source.Time(), 0);
    EXPECT_FALSE(source.IsPlaying());

    source.clip = Clip(Wav(1));
    source.loop = true;
    source.Play();
    for (int i = 0; i < 12; ++i) app.RunFrame(0.1);
    EXPECT_NEAR(source.Time(), 0.2f, 1e-3);
    source.Pause();
    app.RunFrame(0.1);
    EXPECT_NEAR(source.Time(), 0.2f, 1e-3);
    source.Resume();
    app.RunFrame(0.1);
    EXPECT_NEAR(source.Time(), 0.3f, 1e-3);
}

TEST_F(SoundTest, WhatStartsInALongFrameIsHeardWhole) {
    struct Click : Component {
        void Started() override { Object().Get<SoundSource>()->Play(); }
    };
    source.clip = Clip(Wav(0.4f));
    source.Object().Add<Click>();
    app.RunFrame(0.5); // a window was loaded
    EXPECT_NEAR(source.Time(), 0, 1e-3);
    app.RunFrame(0.1);
    EXPECT_NEAR(source.Time(), 0.1f, 1e-3);
}

TEST_F(SoundTest, DamagedFilesGiveNone) {
    EXPECT_EQ(SoundClip::Load("no such file"), nullptr);
    for (const std::string& bad : {std::string(), std::string("RIFF"), Wav(1).substr(0, 40), Wav(0), "x" + Wav(1)})
        EXPECT_EQ(Clip(bad), nullptr);
    EXPECT_NEAR(Clip(Wav(2).substr(0, 44 + 8000))->Length(), 0.5f, 1e-3); // what is there can be heard
}

TEST_F(SoundTest, SnapshotsMoveGroupsOverTime) {
    app.sounds.MoveTo("Music2", 1);
    for (int i = 0; i < 5; ++i) app.RunFrame(0.1);
    EXPECT_NEAR(app.sounds.Value("Music1"), 0.5f, 1e-3);
    for (int i = 0; i < 6; ++i) app.RunFrame(0.1);
    EXPECT_EQ(app.sounds.Value("Music1"), 0);
    EXPECT_EQ(app.sounds.Value("Music2"), 1);
}
