/*
 * Checks sounds in two ways. SoundTest looks at what clips and sources report: positions, decoded
 * samples, rejected files and group volumes. HeardSounds listens to the output itself, because the
 * two OpenAL functions defined here replace the sound card by a loopback device. Its Hear method
 * runs a frame and then renders just as many samples, so engine and device keep the same time.
 * Decoding happens on another thread, so tests that need its result run frames of zero length
 * until the used memory changes.
 */
#include "engine/files/Files.h"
#include "engine/scene/Scenes.h"
#include "engine/sound/SoundClip.h"
#include "engine/sound/SoundSource.h"
#include "engine/sound/Sounds.h"
#include "tests/OwnFolder.h"
#include "tests/TestApplication.h"

#include <gtest/gtest.h>

#define AL_ALEXT_PROTOTYPES
#include <AL/alc.h>
#include <AL/alext.h>

#include <algorithm>
#include <cmath>
#include <dlfcn.h>

using namespace Engine;

namespace {

constexpr int Rate = 8000; // samples a second

std::string Silence(float seconds) {
    return ToOgg({std::vector<double>(static_cast<std::size_t>(seconds * Rate))}, Rate);
}

struct SoundTest : testing::Test {
    const std::string path = OwnFolder("sound-test");
    TestApplication app{"content"};
    SoundSource& source = app.scenes.Add("source").Add<SoundSource>();

    ~SoundTest() override { Files::Delete(path); }
    // All clips of a test go through the same file, each overwriting the last. The result is null
    // if the content is rejected.
    std::shared_ptr<SoundClip> Clip(const std::string& content) {
        Files::Write(path, content);
        return SoundClip::Load(path);
    }
};

} // namespace

TEST_F(SoundTest, ReportsItsPositionAndItsEnd) {
    source.clip = Clip(Silence(0.01f));
    source.Play();
    // The clip lasts only a tenth of this frame, yet a position is still reported after it. The
    // end shows one frame later, with the time back at 0.
    app.RunFrame(0.1);
    EXPECT_GT(source.Time(), 0);
    app.RunFrame(0.1);
    EXPECT_EQ(source.Time(), 0);
    EXPECT_FALSE(source.IsPlaying());

    source.clip = Clip(Silence(1));
    source.loop = true;
    source.Play();
    // Twelve frames make 1.2 s, which is 0.2 s into the second round of the one-second loop.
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
    // The sound began during the frame, so the frame's 0.5 s must not count for it. Otherwise this
    // clip of 0.4 s would be over before it was heard.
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
    // Reads frames 19500 to 20499, around the step of the left channel at 20000. Channels
    // alternate, so part[1800] is the left sample of frame 20400, and part[1801] the right one:
    // 0.5 * 32768 = 16384 and 0.25 * 32768 = 8192. The tolerance leaves room for losses in
    // encoding.
    const auto part = clip->Read(left.size() / 2 - 500, 1000);
    ASSERT_EQ(part.size(), 2000u);
    EXPECT_NEAR(part[200], 0, 1000);
    EXPECT_NEAR(part[1800], 16384, 1000);
    EXPECT_NEAR(part[1801], 8192, 1000);
    // Only ten frames are left, so a read past the end returns those 20 samples and adds no
    // silence.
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
    // A well-formed file without samples counts as damaged too, as does an intact one that begins
    // a byte too late.
    for (const std::string& damaged :
         {std::string(), std::string("OggS"), intactFile.substr(0, 58), Silence(0), "x" + intactFile, fast})
        EXPECT_EQ(Clip(damaged), nullptr);
    // A file without its end may be rejected, or read up to there.
    if (const auto broken = Clip(intactFile.substr(0, intactFile.size() - 20)))
        EXPECT_LE(broken->Read(0, Rate).size(), Rate);
}

TEST_F(SoundTest, SnapshotsChangeGroupVolumesOverTime) {
    app.sounds.FadeToSnapshot("Music2", 1);
    for (int i = 0; i < 5; ++i) app.RunFrame(0.1);
    EXPECT_NEAR(app.sounds.Value("Music1"), 0.5f, 1e-3);
    for (int i = 0; i < 6; ++i) app.RunFrame(0.1);
    // The fade took 1 s of the 1.1 s that have passed. The comparison is exact, so a fade must end
    // on its target and not just near it.
    EXPECT_EQ(app.sounds.Value("Music1"), 0);
    EXPECT_EQ(app.sounds.Value("Music2"), 1);
}

/// Replaces the sound card by one that plays only what a test asks for.
extern "C" ALCdevice* alcOpenDevice(const ALCchar*) { return alcLoopbackOpenDeviceSOFT(nullptr); }
// Being defined in the program, this is found before the library's function of the same name, so
// the real one has to be looked up with RTLD_NEXT. The attributes of the caller are ignored: a
// loopback device needs its format stated, and Hear relies on one float channel at Rate.
extern "C" ALCcontext* alcCreateContext(ALCdevice* card, const ALCint*) {
    constexpr ALCint format[]{
        ALC_FORMAT_CHANNELS_SOFT, ALC_MONO_SOFT, ALC_FORMAT_TYPE_SOFT, ALC_FLOAT_SOFT, ALC_FREQUENCY, Rate, 0};
    static const auto create = reinterpret_cast<decltype(&alcCreateContext)>(dlsym(RTLD_NEXT, "alcCreateContext"));
    return create(card, format);
}

namespace {

struct HeardSounds : testing::Test {
    const std::string folder = TestApplication::Folder();
    Application app{{.contentFolder = folder, .dataFolder = folder, .audible = true}};

    HeardSounds() { app.scenes.Create("Game"); }
    ~HeardSounds() override { Files::Delete(folder); }

    SoundSource& Add(std::shared_ptr<SoundClip> clip) {
        auto& source = app.scenes.Add("source").Add<SoundSource>();
        source.clip = std::move(clip);
        return source;
    }
    /// Returns a clip that is decoded already.
    std::shared_ptr<SoundClip> Decoded(const std::string& name, const std::string& content) {
        Files::Write(folder + "/" + name, content);
        auto& source = Add(SoundClip::Load(folder + "/" + name));
        // Taken before Play, so that the loop can notice the decoded samples arriving. Its frames
        // of zero length don't move the sound on. Afterwards Hear lets the stopped sound fade out,
        // so that a test begins in silence.
        const std::size_t memoryBefore = app.sounds.Memory();
        source.Play();
        while (app.sounds.Memory() == memoryBefore) app.RunFrame(0);
        source.Stop();
        Hear(0.1);
        return source.clip;
    }
    /// A deep tone, whose samples differ little from each other.
    std::shared_ptr<SoundClip> Tone(std::size_t seconds = 3) {
        std::vector<double> samples(Rate * seconds);
        // Neighbouring samples differ by at most 0.5 * 0.08 = 0.04, while a cut at the peak would
        // jump by 0.5. That makes a click easy to tell from the tone.
        for (std::size_t i = 0; i < samples.size(); ++i) samples[i] = 0.5 * std::sin(double(i) * 0.08);
        return Decoded("tone.ogg", ToOgg({samples}, Rate));
    }
    /// Runs frames, and returns what is heard meanwhile.
    std::vector<float> Hear(double seconds) {
        constexpr double frame = 0.02;
        std::vector<float> heard;
        // Half a frame is taken off against rounding errors: 0.1 s gives five frames, the last at
        // 0.08, although the sum of the steps may miss 0.1 slightly.
        for (double time = 0; time < seconds - frame / 2; time += frame) {
            app.RunFrame(frame);
            std::vector<float> samples(static_cast<std::size_t>(Rate * frame));
            alcRenderSamplesSOFT(alcGetContextsDevice(alcGetCurrentContext()), samples.data(),
                                 static_cast<ALCsizei>(samples.size()));
            heard.insert(heard.end(), samples.begin(), samples.end());
        }
        return heard;
    }
    // Looks at the highest value and not at the magnitude, which is enough for a tone that swings
    // equally both ways. There must be at least one sample.
    static float Loudest(const std::vector<float>& samples) { return std::ranges::max(samples); }
    /// Returns the largest step between two samples.
    static float Steepest(const std::vector<float>& samples) {
        float steepest = 0;
        for (std::size_t i = 1; i < samples.size(); ++i)
            steepest = std::max(steepest, std::abs(samples[i] - samples[i - 1]));
        return steepest;
    }
};

} // namespace

TEST_F(HeardSounds, AreDecodedOnAnotherThread) {
    auto& source = Add(nullptr);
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
    EXPECT_EQ(app.sounds.Memory(), 0u) << "a sound that wasn't played for a while must leave the memory";

    Files::Write(folder + "/tick.ogg", Silence(0.1f));
    source.clip = SoundClip::Load(folder + "/tick.ogg");
    source.Play();
    app.RunFrame(0.2); // a window is loaded
    // The thread may or may not have finished by now, so both outcomes are allowed. Only a sound
    // that ended undecoded is wrong.
    const bool isDecoded = app.sounds.Memory() > 0;
    app.RunFrame(0.016);
    EXPECT_TRUE(source.IsPlaying() || isDecoded) << "a sound must not end before it has been decoded";

    Files::Write(folder + "/music.ogg", Silence(5));
    source.clip = SoundClip::Load(folder + "/music.ogg");
    source.Play();
    // Set before the first frame, so that reading starts near the end and the beginning stays
    // unread.
    source.SetTime(4.9f);
    source.Pause(); // a paused sound is read, too
    while (!app.sounds.Memory()) app.RunFrame(0);
    const std::size_t memoryOfTheEnd = app.sounds.Memory();
    source.loop = true; // now it continues at its beginning, which was not read yet
    // The number of rounds is limited, so that a loop that isn't read again fails the check below
    // instead of hanging the test.
    for (int i = 0; i < 100000 && app.sounds.Memory() <= memoryOfTheEnd; ++i) app.RunFrame(0);
    EXPECT_GT(app.sounds.Memory(), memoryOfTheEnd) << "a loop has to read its beginning again";
}

TEST_F(HeardSounds, AreNoLouderIfSeveralEqualOnesBeginTogether) {
    const auto tone = Tone();
    auto &first = Add(tone), &second = Add(tone);
    first.Play();
    const float loudness = Loudest(Hear(0.2));
    EXPECT_GT(loudness, 0.1f);
    // No frame runs between the two calls, so both sounds begin together. Simply added up, they
    // would be twice as loud.
    first.Play();
    second.Play();
    Hear(0.1); // the stopped sound fades out
    EXPECT_NEAR(Loudest(Hear(0.2)), loudness, 0.01f);
    second.Stop(); // for example because its window closes
    EXPECT_NEAR(Loudest(Hear(0.2)), loudness, 0.01f) << "the first sound must still be heard";
    first.Stop();
    Hear(0.1);
    EXPECT_EQ(Loudest(Hear(0.1)), 0);

    second.muted = true;
    first.Play();
    second.Play();
    EXPECT_NEAR(Loudest(Hear(0.2)), loudness, 0.01f) << "a muted sound must not silence the other one";
}

TEST_F(HeardSounds, StopAndPauseWithoutAClick) {
    auto& source = Add(Tone());
    source.Play();
    Hear(0.1);
    const float usualStep = Steepest(Hear(0.2));
    std::vector<float> heard;
    const auto hearMore = [&] {
        const auto more = Hear(0.13);
        heard.insert(heard.end(), more.begin(), more.end());
        return more.back();
    };
    hearMore();
    source.Pause();
    EXPECT_EQ(hearMore(), 0);
    source.Resume();
    EXPECT_NE(hearMore(), 0);
    source.Stop();
    EXPECT_EQ(hearMore(), 0);
    // The pieces were heard without a gap and are joined in order, so jumps at the moments of
    // pausing, resuming and stopping count as well.
    EXPECT_LT(Steepest(heard), 2 * usualStep);
}

TEST_F(HeardSounds, EndSoftlyIfTheyAreMusic) {
    auto& music = Add(Tone(6));
    music.Play();
    while (app.sounds.Memory() < Rate * sizeof(std::int16_t)) app.RunFrame(0); // until a second of it has been read
    // From here on exactly 1 s is heard, as much as the loop above waited for. Only its length of
    // 6 s sets this tone apart from the one of 3 s, which is silent 0.1 s after Stop. This one
    // must still be fading then, and be silent after 0.4 s.
    const float loudness = Loudest(Hear(0.5));
    music.Stop();
    Hear(0.1);
    const float rest = Loudest(Hear(0.1));
    EXPECT_GT(rest, 0.2f * loudness);
    EXPECT_LT(rest, 0.9f * loudness);
    Hear(0.2);
    EXPECT_EQ(Loudest(Hear(0.1)), 0);
}

TEST_F(HeardSounds, FreeVoicesGoToTheMostImportantLoops) {
    const auto silence = Decoded("silence.ogg", Silence(3));
    auto &music = Add(Tone()), &wind = Add(silence);
    for (auto* loop : {&music, &wind}) {
        loop->loop = true;
        loop->Play();
    }
    // A lower number is more important: the effects with 0 take all the voices, and the music
    // loses its own. Everything else is silent, so whatever is heard must be the music.
    music.priority = 100;
    std::vector<SoundSource*> effects;
    for (int i = 0; i < 32; ++i) { // as many as can be heard
        effects.push_back(&Add(silence));
        effects.back()->priority = 0;
        effects.back()->Play();
        // Lets each effect begin in a frame of its own, so that they don't count as equal sounds
        // beginning together.
        Hear(0.02);
    }
    Hear(0.1);
    EXPECT_EQ(Loudest(Hear(0.1)), 0);
    effects[0]->Stop();
    EXPECT_GT(Loudest(Hear(0.1)), 0.1f);
}
