#include "engine/files/Files.h"
#include "engine/scene/Scenes.h"
#include "engine/sound/SoundClip.h"
#include "engine/sound/SoundSource.h"
#include "engine/sound/Sounds.h"
#include "tests/OwnFolder.h"
#include "tests/TestApplication.h"

#include <gtest/gtest.h>

#include <filesystem>

using namespace Engine;

namespace {

constexpr int Rate = 8000;

std::string Silence(float seconds) {
    return ToOgg({std::vector<double>(static_cast<std::size_t>(seconds * Rate))}, Rate);
}

struct SoundTest : testing::Test {
    const std::string path = OwnFolder("sound-test");
    TestApplication app{"content"};
    SoundSource& source = app.scenes.Add("source").Add<SoundSource>();

    ~SoundTest() override { Files::Delete(path); }
    std::shared_ptr<SoundClip> Clip(const std::string& content) {
        Files::Write(path, content);
        return SoundClip::Load(path);
    }
};

} // namespace

TEST_F(SoundTest, ReportsItsPositionAndItsEnd) {
    source.clip = Clip(Silence(0.01f));
    source.Play();
    app.RunFrame(0.1);
    EXPECT_GT(source.Time(), 0);
    app.RunFrame(0.1);
    EXPECT_EQ(source.Time(), 0);
    EXPECT_FALSE(source.IsPlaying());

    source.clip = Clip(Silence(1));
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

TEST_F(SoundTest, SoundsStartedInALongFramePlayCompletely) {
    struct Click : Component {
        void Started() override { Object().Get<SoundSource>()->Play(); }
    };
    source.clip = Clip(Silence(0.4f));
    source.Object().Add<Click>();
    app.RunFrame(0.5); // a long frame, as when a window is loaded
    EXPECT_NEAR(source.Time(), 0, 1e-3);
    app.RunFrame(0.1);
    EXPECT_NEAR(source.Time(), 0.1f, 1e-3);
}

TEST_F(SoundTest, CanBeReadFromAnyPosition) {
    std::vector<double> left(Rate * 5), right(left.size(), 0.25);
    for (std::size_t i = left.size() / 2; i < left.size(); ++i) left[i] = 0.5;
    const auto clip = Clip(ToOgg({left, right}, Rate));
    ASSERT_TRUE(clip);
    EXPECT_EQ(clip->Channels(), 2);
    EXPECT_EQ(clip->Frames(), left.size());
    const auto part = clip->Read(left.size() / 2 - 500, 1000);
    ASSERT_EQ(part.size(), 2000u);
    EXPECT_NEAR(part[200], 0, 1000);
    EXPECT_NEAR(part[1800], 16384, 1000);
    EXPECT_NEAR(part[1801], 8192, 1000);
    EXPECT_EQ(clip->Read(left.size() - 10, 1000).size(), 20u);

    SoundReader reader(*clip);
    std::size_t frames = 0;
    for (auto piece = reader.Read(3000); !piece.empty(); piece = reader.Read(3000)) frames += piece.size() / 2;
    EXPECT_EQ(frames, left.size());
}

TEST_F(SoundTest, DamagedFilesAreRejected) {
    EXPECT_EQ(SoundClip::Load("no such file"), nullptr);
    const std::string intactFile = Silence(1);
    std::string fast = intactFile; // with two thousand million samples a second
    fast.replace(40, 4, "\xFF\xFF\xFF\x7F");
    for (const std::string& damaged :
         {std::string(), std::string("OggS"), intactFile.substr(0, 58), Silence(0), "x" + intactFile, fast})
        EXPECT_EQ(Clip(damaged), nullptr);
    // A file without its end may be rejected, or read up to there.
    if (const auto broken = Clip(intactFile.substr(0, intactFile.size() - 20)))
        EXPECT_LE(broken->Read(0, Rate).size(), Rate);
}

TEST_F(SoundTest, SnapshotsChangeGroupVolumesOverTime) {
    app.sounds.MoveTo("Music2", 1);
    for (int i = 0; i < 5; ++i) app.RunFrame(0.1);
    EXPECT_NEAR(app.sounds.Value("Music1"), 0.5f, 1e-3);
    for (int i = 0; i < 6; ++i) app.RunFrame(0.1);
    EXPECT_EQ(app.sounds.Value("Music1"), 0);
    EXPECT_EQ(app.sounds.Value("Music2"), 1);
}

TEST(HeardSounds, AreDecodedOnAnotherThread) {
    setenv("ALSOFT_DRIVERS", "null", 0);
    const std::string folder = TestApplication::Folder();
    {
        Application app({.contentFolder = folder, .dataFolder = folder, .audible = true});
        app.scenes.Create("Game");
        auto& source = app.scenes.Add("source").Add<SoundSource>();
        Files::Write(folder + "/click.ogg", Silence(3));
        source.clip = SoundClip::Load(folder + "/click.ogg");
        source.Play();
        while (!app.sounds.Memory()) app.RunFrame(0);
        EXPECT_EQ(app.sounds.Memory(), source.clip->Frames() * sizeof(std::int16_t));
        app.RunFrame(0.5);
        app.Pause();
        app.Resume();
        app.RunFrame(0.4);
        EXPECT_TRUE(source.IsPlaying());
        app.RunFrame(40);
        EXPECT_FALSE(source.IsPlaying());
        EXPECT_EQ(app.sounds.Memory(), 0u) << "a sound that wasn't played for a while leaves the memory";

        Files::Write(folder + "/music.ogg", Silence(5));
        source.clip = SoundClip::Load(folder + "/music.ogg");
        source.Play();
        source.SetTime(4.9f);
        source.Pause(); // a paused sound is read, too
        while (!app.sounds.Memory()) app.RunFrame(0);
        const std::size_t memoryOfTheEnd = app.sounds.Memory();
        source.loop = true; // now it continues at its beginning, which was not read yet
        for (int i = 0; i < 100000 && app.sounds.Memory() <= memoryOfTheEnd; ++i) app.RunFrame(0);
        EXPECT_GT(app.sounds.Memory(), memoryOfTheEnd) << "a loop has to read its beginning again";

        Files::Write(folder + "/tick.ogg", Silence(0.1f));
        auto& tick = app.scenes.Add("tick").Add<SoundSource>();
        std::size_t memory = 0;
        do { // again if the other thread was so quick that the clip has been decoded already
            tick.Stop();
            tick.clip = SoundClip::Load(folder + "/tick.ogg");
            memory = app.sounds.Memory();
            tick.Play();
        } while (app.sounds.Memory() > memory);
        app.RunFrame(0.2); // a window is loaded
        app.RunFrame(0.016);
        EXPECT_TRUE(tick.IsPlaying()) << "a sound must not end before it has been decoded";
    }
    Files::Delete(folder);
}

TEST(HeardSounds, AreNoLouderIfSeveralEqualOnesBeginTogether) {
    setenv("ALSOFT_DRIVERS", "null", 0);
    const std::string folder = TestApplication::Folder();
    {
        Application app({.contentFolder = folder, .dataFolder = folder, .audible = true});
        app.scenes.Create("Game");
        Files::Write(folder + "/gift.ogg", Silence(60)); // each frame takes a little of it
        const auto clip = SoundClip::Load(folder + "/gift.ogg");
        SoundSource* sources[5];
        for (auto& source : sources) {
            source = &app.scenes.Add("source").Add<SoundSource>();
            source->clip = clip;
        }
        constexpr std::size_t oneSecond = Rate * sizeof(std::int16_t); // as far ahead a voice reads
        sources[3]->muted = true;
        for (int i : {0, 1, 2, 3}) sources[i]->Play();
        app.RunFrame(0);
        sources[4]->Play(); // later, so it has a voice of its own
        for (int i = 0; i < 500000 && app.sounds.Memory() < 3 * oneSecond; ++i) app.RunFrame(0);
        EXPECT_EQ(app.sounds.Memory(), 3 * oneSecond) << "a muted sound must not share the voice of others";
        for (int i = 0; i < 3000; ++i) app.RunFrame(0);
        EXPECT_LE(app.sounds.Memory(), 3 * oneSecond) << "the first three must share a voice";
        for (int i : {4, 3, 2, 0}) sources[i]->Stop(); // a limit may stop any of them
        EXPECT_GT(app.sounds.Memory(), 0u) << "the second one must still be heard";
    }
    Files::Delete(folder);
}
