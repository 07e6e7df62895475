/*
 * Checks how moments of the game become sounds, vibrations and music. Most tests load the shipped
 * table, change the entries they need, build a LevelFeedback on it and play moments by name, while
 * RunFrame or Play moves the time. The results are read from the playing sound sources, the
 * recorded vibrations and the mixer's values. The last two tests go the other way: they run a
 * level with a recorder and check which moments the board reports.
 */
#include "engine/app/Log.h"
#include "engine/files/Preferences.h"
#include "engine/sound/Haptics.h"
#include "engine/sound/Sounds.h"
#include "match3/rules/boosters/InGameBoosters.h"
#include "match3/rules/matching/ReshuffleContract.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/objectives/Objective.h"
#include "match3/rules/pieces/ColorLightning.h"
#include "match3/view/feedback/FeedbackTable.h"
#include "match3/view/feedback/LevelFeedback.h"
#include "sdk/RegisterSdk.h"
#include "sdk/services/ServiceRoot.h"
#include "tests/match3/view/BoardOnScreen.h"

#include <gmock/gmock.h>

namespace Puzzle::Match3 {

namespace {

using Engine::Haptic;
using testing::ElementsAre;

// The root is declared before the sounds, so it is built first and destroyed after them.
struct FeedbackTest : BoardOnScreen {
    Modules::General::ServiceRoot root;
    std::unique_ptr<Modules::Sound::SoundManager> sounds = MakeSounds();
    const EntityTypeId chipKind{EntityType::CellObject, "Chip"};

    std::unique_ptr<Modules::Sound::SoundManager> MakeSounds() {
        using namespace Modules::Sound;
        // The SDK is registered before the sound source is loaded, because its template holds a
        // component of the SDK.
        Modules::General::RegisterSdk(app.content);
        auto manager =
            std::make_unique<SoundManager>(app.content.Load<AudioSourceWrapper>("SoundSource").get(), 24, true);
        manager->SetSoundEnabled(true);
        manager->SetMusicEnabled(true);
        return manager;
    }
    std::shared_ptr<FeedbackTable> ShippedTable() {
        // The result is null if the config is of another class. Tests change the table in place,
        // which is fine because the fixture is built anew for each test.
        return std::dynamic_pointer_cast<FeedbackTable>(app.content.Load<Engine::Config>("match3/FeedbackTable"));
    }
    // Lists the sources that sound right now, in the order of the scenes. Tests that need the
    // newest sound call StopAll after each step, so that the last entry is the one just started.
    std::vector<Engine::SoundSource*> Playing() {
        std::vector<Engine::SoundSource*> playing;
        for (auto* found : app.scenes.FindAll<Engine::SoundSource>())
            if (found->IsPlaying()) playing.push_back(found);
        return playing;
    }
};

} // namespace

TEST_F(FeedbackTest, EveryShippedMomentCanBePlayed) {
    std::vector<std::string> errors;
    // The subscription has to exist before the table is loaded, or errors during loading would be
    // missed. It lasts as long as this variable.
    const auto listening =
        app.content.LoadingFailed.Subscribe([&](const Base::Error& error) { errors.push_back(error.ToText()); });
    const auto table = ShippedTable();
    ASSERT_TRUE(table);
    EXPECT_THAT(errors, testing::IsEmpty());
    for (const char* moment : {"SwapSuccess", "SwapFail", "Matched", "Merge", "Portal", "CollectStarted",
                               "CollectFinished", "WinJingle", "LoseJingle"})
        EXPECT_FALSE(table->moments[moment].sounds.empty()) << moment;

    // No sound may click: sounds have to end in silence, and the end of music has to lead into its beginning.
    for (const auto& clip : app.content.LoadAll<Engine::SoundClip>("match3")) {
        const auto first = clip->Read(0, 1), last = clip->Read(clip->Frames() - 1, 1);
        EXPECT_NEAR(first[0], last[0], 1000) << clip->Name(); // compression blurs the samples a little
        // Streamed clips are the music, which loops and may end at any level that fits its
        // beginning. Other clips have to end close to zero.
        if (!clip->IsStreamed()) EXPECT_NEAR(last[0], 0, 10) << clip->Name();
    }
}

TEST_F(FeedbackTest, EqualSoundsAreLimited) {
    const auto table = ShippedTable();
    table->minTimeBetweenEqualClips = 0.01f;
    table->maxEqualClipCount = 2;
    FeedbackMoment& landing = table->pieces["Chip"]["GravityFallFinish"];
    landing.pitches = {12}; // an octave higher, which halves their length
    LevelFeedback feedback(*sounds, table);
    std::size_t maxCount = 0;
    for (int i = 0; i < 10; ++i) {
        // No time passes between these four calls, so the minimum of 0.01 seconds lets just the
        // first one sound. The next frame comes 0.02 seconds later and may add a second, and then
        // the limit of two equal clips holds.
        for (int piece = 0; piece < 4; ++piece) feedback.Play(chipKind, "GravityFallFinish");
        if (i == 0) EXPECT_EQ(Playing().size(), 1u);
        maxCount = std::max(maxCount, Playing().size());
        app.RunFrame(0.02);
    }
    EXPECT_EQ(maxCount, 2u);
    Play(1);
    EXPECT_THAT(Playing(), testing::IsEmpty());
    feedback.Play({EntityType::CellObject, "Stone"}, "GravityFallFinish");
    feedback.Play("Nothing");
    EXPECT_THAT(Playing(), testing::IsEmpty()) << "moments that the table lacks have to be silent";
}

TEST_F(FeedbackTest, FrequentMomentsAreThinnedOut) {
    const auto table = ShippedTable();
    table->minTimeBetweenEqualMoments = 0.045f;
    // With the limit for equal clips off, just the limit for equal moments can thin out the
    // sounds.
    table->minTimeBetweenEqualClips = 0;
    LevelFeedback feedback(*sounds, table);
    int heard = 0;
    for (int frame = 0; frame < 9; ++frame) {
        feedback.Play("Matched");
        heard += static_cast<int>(Playing().size());
        // Stopping the sounds in every frame makes each count cover new sounds only.
        sounds->StopAll();
        app.RunFrame(1 / 60.0);
    }
    // Frames are 16.7 milliseconds apart and the minimum is 45, so every third frame is heard:
    // those at 0, 50 and 100 milliseconds.
    EXPECT_EQ(heard, 3);
}

TEST_F(FeedbackTest, CascadesRiseInPitchUntilAPause) {
    const auto table = ShippedTable();
    auto& moment = table->moments["Matched"];
    // The pitches are in semitones: 0, 12 and 24 give the factors 1, 2 and 4.
    moment.pitches = {0, 12, 24};
    moment.minTimeBeforeSwitch = 0.1f;
    moment.resetTime = 1;
    table->maxEqualClipCount = 10;
    LevelFeedback feedback(*sounds, table);
    std::vector<float> heard;
    // Each pause follows its match, so the matches come at 0, 0.3, 0.35, 0.41, 0.71, 1.01 and 2.11
    // seconds. The one at 0.35 is too close to the rise at 0.3. The one at 0.41 rises although the
    // match before it is just 0.06 seconds away, because the time counts from the last rise. The
    // highest pitch then stays until the pause of 1.1 seconds exceeds the reset time of 1.
    for (const double pause : {0.3, 0.05, 0.06, 0.3, 0.3, 1.1, 0.1}) {
        feedback.Play("Matched");
        heard.push_back(Playing().back()->pitch);
        sounds->StopAll();
        app.RunFrame(pause);
    }
    EXPECT_THAT(heard, ElementsAre(1, 2, 2, 4, 4, 4, 1)) << "the pitch must not rise when a match follows too soon";
}

TEST_F(FeedbackTest, RisingSoundsContinuePartByPart) {
    const auto table = ShippedTable();
    auto& moment = table->moments["Row"];
    moment.rises = true;
    for (auto& [clip, count] : {std::pair("Tap", 2), std::pair("Pop", 3), std::pair("Land", 1)})
        moment.queue.push_back({.sounds = {app.content.Load<Engine::SoundClip>(std::string("match3/") + clip)},
                                .countBeforeSwitch = count});
    moment.queue[1].channel = "Effects";
    moment.queue[1].ducksMusic = 1;
    LevelFeedback feedback(*sounds, table);
    std::string heard;
    for (int i = 0; i < 8; ++i) {
        feedback.Play("Row");
        heard += Playing().back()->clip->Name()[0];
        // The second part has its own channel; the others take the channel of the moment.
        EXPECT_EQ(Playing().back()->group, i == 3 || i == 4 || i == 5 ? "Effects" : moment.channel);
        // Looks at the step into the second part: the music is still clear at the last "Tap" and
        // damped at the first "Pop".
        if (i == 2 || i == 3) EXPECT_EQ(app.sounds.Value("BgmLowpass") < 100, i == 3);
        sounds->StopAll();
        app.RunFrame(0.3);
    }
    // "Tap" with a count of 2 is heard three times, as the play that opens the row comes on top.
    // "Pop" with 3 is heard three times, and the last part goes on beyond its count.
    EXPECT_EQ(heard, "TTTPPPLL");
    // The feedback shares the table, so this late change still works. Silence also shows that the
    // pause of 2 seconds led back to the first part; otherwise "Land" would sound.
    moment.queue[0].muted = true;
    app.RunFrame(2);
    feedback.Play("Row");
    EXPECT_THAT(Playing(), testing::IsEmpty());
}

TEST_F(FeedbackTest, HitSoundDependsOnTheRemainingHealth) {
    const auto table = ShippedTable();
    table->pieces["Chip"]["Damage"].vibration = {{Haptic::Light}};
    table->pieces["Chip"]["Damage 0"].vibration = {{Haptic::Heavy}};
    LevelFeedback feedback(*sounds, table);
    // "Damage 12" has no entry of its own and falls back to "Damage", while "Damage 0" has one.
    for (const char* moment : {"Damage 12", "Damage 0", "Damage"}) feedback.Play(chipKind, moment);
    EXPECT_THAT(app.haptics.Played(), ElementsAre(Haptic::Light, Haptic::Heavy, Haptic::Light));
}

TEST_F(FeedbackTest, VibrationsFollowTheirPatternAndSetting) {
    const auto table = ShippedTable();
    // Each number is the wait in milliseconds before the next vibration, so they are due at 0, 50
    // and 150.
    table->moments["Drum"].vibration = {{Haptic::Heavy, 50}, {Haptic::Light, 100}, {Haptic::Success, 999}};
    LevelFeedback feedback(*sounds, table);
    feedback.Play("Drum");
    EXPECT_THAT(app.haptics.Played(), ElementsAre(Haptic::Heavy));
    app.RunFrame(0.04);
    EXPECT_EQ(app.haptics.Played().size(), 1u);
    app.RunFrame(0.02);
    EXPECT_THAT(app.haptics.Played(), ElementsAre(Haptic::Heavy, Haptic::Light));
    // The time is now 155 milliseconds. "Light" was due at 50 but came at 60; counting its 100
    // from there would put the last vibration at 160, too late for this frame.
    app.RunFrame(0.095);
    EXPECT_THAT(app.haptics.Played(), ElementsAre(Haptic::Heavy, Haptic::Light, Haptic::Success))
        << "the time that the last frame was late has to count";

    std::vector<std::string> written;
    const Base::Connection writing = Engine::Log::Written().Subscribe(
        [&](Engine::LogKind, const std::string& line, const std::string&) { written.push_back(line); });
    feedback.LogsVibration = true;
    feedback.Play("Drum");
    feedback.SetVibrationOn(false);
    feedback.Play("Drum");
    // The whole pattern is written as one line at once. The second call adds nothing, because
    // vibration is off.
    EXPECT_THAT(written, ElementsAre("Match3HapticPlayer: Heavy 50; Light 100; Success 999; "));
    feedback.LogsVibration = false;
    feedback.Play("Drum");
    feedback.SetVibrationOn(true);
    feedback.CanVibrate = false;
    feedback.Play("Drum");
    // Still the three from before: logging takes the place of vibrating, and both the setting and
    // CanVibrate can silence it.
    EXPECT_EQ(app.haptics.Played().size(), 3u);
}

TEST_F(FeedbackTest, MusicStartsWithTheLevelAndFadesForTheWin) {
    const auto table = ShippedTable();
    table->musicThemes = {{app.content.Load<Engine::SoundClip>("match3/Win"), 0.6f},
                          {app.content.Load<Engine::SoundClip>("match3/GardenMusic")}};
    const auto themes = [&] {
        std::vector<std::string> names;
        for (auto* source : Playing())
            if (source->loop) names.push_back(source->clip->Name());
        return names;
    };
    auto feedback = std::make_unique<LevelFeedback>(*sounds, table);
    feedback->Play("LevelStart");
    Play(2);
    EXPECT_THAT(themes(), ElementsAre("GardenMusic"));
    // The second start moves on from the last theme and wraps around to the first one.
    feedback->Play("LevelStart");
    EXPECT_THAT(themes(), ElementsAre("GardenMusic", "Win")) << "both themes have to fade into each other";
    Play(2);
    EXPECT_THAT(themes(), ElementsAre("Win"));
    EXPECT_FLOAT_EQ(Playing().front()->volume, 0.6f);

    feedback->Play("LoseJingle");
    EXPECT_LT(app.sounds.Value("BgmLowpass"), 100);
    // The release time has to pass before the filter is open again.
    Play(table->duckReleaseTime + 0.1);
    EXPECT_EQ(app.sounds.Value("BgmLowpass"), 22000);

    feedback->SetMusicOn(false);
    // Music that is switched off is muted but keeps playing, so it can come back without a new
    // start.
    EXPECT_TRUE(Playing().front()->muted);
    feedback->SetMusicOn(true);
    feedback->SetEffectsOn(false);
    feedback->Play("WinJingle");
    Play(2);
    EXPECT_TRUE(feedback->IsMusicPlaying()) << "without effects, the music has to go on";
    feedback->Play("LoseJingle");
    EXPECT_LT(app.sounds.Value("BgmLowpass"), 100) << "the music has to be damped all the same";
    feedback->SetEffectsOn(true);
    // With effects on, the jingle for the win ends the music. Above, with effects off, the same
    // moment left it alone.
    feedback->Play("WinJingle");
    Play(2);
    EXPECT_THAT(themes(), testing::IsEmpty());

    feedback->Play("LevelStart");
    Play(2);
    // Destroying the feedback has to take its music along, after a fade.
    feedback.reset();
    Play(2);
    EXPECT_THAT(themes(), testing::IsEmpty());

    app.preferences.SetInteger("match3_last_theme_index", -5);
    LevelFeedback other(*sounds, table);
    other.Play("LevelStart");
    EXPECT_THAT(themes(), ElementsAre("Win")) << "a damaged index has to begin with the first theme";
    other.EndMusic(0);
    Play(0.05);
    EXPECT_THAT(themes(), testing::IsEmpty()) << "EndMusic(0) has to stop at once";
}

TEST_F(FeedbackTest, EachLevelHasTheNextMusicTheme) {
    const auto table = ShippedTable();
    table->musicThemes.clear();
    for (const char* clip : {"match3/GardenMusic", "match3/Win", "match3/Wings"})
        table->musicThemes.push_back({app.content.Load<Engine::SoundClip>(clip)});
    const auto play = [this](const std::shared_ptr<FeedbackTable>& feedbackTable, const char* moment) {
        // Every call builds a new feedback, so the place in the list of themes has to outlast the
        // object. It is kept in the preferences.
        LevelFeedback feedback(*sounds, feedbackTable);
        feedback.Play(moment);
        Play(2);
        for (auto* source : Playing())
            if (source->loop) return std::string(source->clip->Name());
        return std::string();
    };
    EXPECT_EQ(play(table, "LevelStart"), "Win");
    EXPECT_EQ(
        play(std::dynamic_pointer_cast<FeedbackTable>(app.content.Load<Engine::Config>("merge/Sounds")), "main_music"),
        "Music");
    // The table in between plays its own music and must not move the place in this list, so the
    // theme after "Win" follows.
    EXPECT_EQ(play(table, "LevelStart"), "Wings");
}

TEST_F(FeedbackTest, EventsOfTheBoardAreHeard) {
    struct Heard : IFeedback {
        std::vector<std::string> moments;
        void Play(std::string_view moment) override { moments.emplace_back(moment); }
        void Play(const EntityTypeId&, std::string_view) override {}
    } heard;
    feedback = &heard;
    Open("r = chip red\nb = chip blue\ng = chip green\nv = chip violet\nboard\nrrrvgbg\nbgvvbgr\nrvgbrrv");
    game->Board().StartGameplay();
    Play(2);
    // The three reds in the first row match at the start. The level has no spawner, so nothing
    // falls in that could match again.
    EXPECT_THAT(heard.moments, ElementsAre("LevelStart", "Matched"));

    game->Board().GetComponent<IReshuffleBoardComponent>()->Force();
    Play(4);
    EXPECT_THAT(heard.moments, testing::Contains("AutoReshuffle"));
    game->Board().GetComponent<IInGameBoostersBoardComponent>()->SelectBooster({InGameBoosterType::Single});
    Play(0.1);
    EXPECT_EQ(heard.moments.back(), "BoosterInHand") << "a booster selected by a guide has to be heard, too";
    // Setting the progress to 0 completes the objective.
    game->Board().GetComponent<ILevelObjectivesBoardComponent>()->ObjectivesToWin()[0]->SetProgressExternal(0, false);
    Play(0.1);
    EXPECT_EQ(heard.moments.back(), "ObjectiveComplete");

    heard.moments.clear();
    // The second level reports to the same recorder, so a leftover subscription of the old view
    // would show up as additional moments.
    view.Destroy();
    Open("r = chip red\nb = chip blue\nboard\nrrb");
    Play(0.1);
    EXPECT_THAT(heard.moments, ElementsAre("LevelStart")) << "the old level must not be heard any more";
}

TEST_F(FeedbackTest, VoicesCommentOnALightningOnceInAWhile) {
    struct Heard : IFeedback {
        int voices = 0;
        void Play(std::string_view) override {}
        void Play(const EntityTypeId&, std::string_view moment) override { voices += moment == "SpawnVoice"; }
    } heard;
    feedback = &heard;
    Open("l = lightning\nr = chip red\nb = chip blue\nboard\nlrlb\nbrbr");
    const auto add = [&](CellPosition position) {
        Cell& cell = *game->Board().GetCell(position);
        // The old piece leaves first, so that the lightning takes its place in the cell.
        cell.FindTopObject()->Release();
        cell.Attach(*game->Factory().Build(ColorLightningCellObjectData()));
    };
    Play(1);
    EXPECT_EQ(heard.voices, 1) << "two lightnings at once need only one voice";
    add({0, 0});
    EXPECT_EQ(heard.voices, 1);
    Play(5);
    add({1, 0});
    Play(0.3);
    // Four lightnings have appeared by now. The one added at {0, 0} came too soon, and its voice
    // was dropped, not postponed, or there would be three.
    EXPECT_EQ(heard.voices, 2);
}

} // namespace Puzzle::Match3
