/*
 * Turns names of moments into sounds, vibration and music. The public overloads of Play look up an
 * entry in the table and hand it to PlayAndKeep, which keeps the handle of the sound so that End
 * can fade it out. The private Play checks how soon the moment comes again, then handles music,
 * vibration and sound in this order. PlaySound may lower the cutoff of the music, and a routine
 * started by the constructor raises it again frame by frame. The maps use addresses of entries and
 * clips as keys, which stay valid because this object holds the table.
 */
#include "match3/view/feedback/LevelFeedback.h"

#include "base/Random.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/files/Preferences.h"
#include "engine/sound/Sounds.h"
#include "engine/time/Clock.h"
#include "match3/view/feedback/FeedbackTable.h"
#include "puzzle/data/EntityTypeId.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace Puzzle::Match3 {

using Engine::App;
using Modules::Sound::SoundConfig, Modules::Sound::SoundProperties;

namespace {

constexpr float TransitionDelay = 1.5f, EndDelay = 0.5f, DampingDelay = 0.15f; // seconds
constexpr float LowestCutoff = 22, HighestCutoff = 22000;                      // hertz

// Takes the steps by value, because the routine goes on after its caller has returned. With
// delayAfterMs 100 and then delayBeforeMs 50, the second step is due 150 ms after the first, even
// if the first was played late.
Engine::Routine Vibrate(std::vector<VibrationStep> steps) {
    double due = App().clock.Now(); // counts from the planned time, so that late frames don't add up
    for (const VibrationStep& step : steps) {
        due += step.delayBeforeMs / 1000.0;
        // A step that is already overdue is played at once, without another wait.
        if (due > App().clock.Now()) co_await Engine::Seconds(due - App().clock.Now());
        App().haptics.Play(step.kind);
        due += step.delayAfterMs / 1000.0;
    }
}

void LogVibration(const std::vector<VibrationStep>& steps) {
    if (!App().haptics.IsOn()) return;
    std::string line = "Match3HapticPlayer: ";
    for (const VibrationStep& step : steps)
        line += Base::Format("{0} {1}; ", Base::NameOf(step.kind), step.delayAfterMs);
    Engine::Log::Message(line);
}

} // namespace

void FeedbackMoment::Describe(Base::Fields& f) {
    FIELDS(f, sounds, volume, muted, channel, pitches, rises, queue, minTimeBeforeSwitch, resetTime, ducksMusic, music,
           vibration, useExternalHapticConfig, externalHapticsConfig);
}

void FeedbackTable::Describe(Base::Fields& f) {
    FIELDS(f, moments, pieces, hasAllMoments, maxEqualClipCount, minTimeBetweenEqualClips, minTimeBetweenEqualMoments,
           musicThemes, lastThemeIndexKey, musicFadeTime);
    // These two are stored under names that differ from their fields, so they can't be in the
    // FIELDS list.
    f("filterDuckReleaseTime", duckReleaseTime)("filterDuckReleaseCurve", duckRelease);
}

// A null table becomes an empty one, so that the other methods can use it without a check.
// Look-ups then find nothing, and no error is logged.
LevelFeedback::LevelFeedback(Modules::Sound::SoundManager& sounds, std::shared_ptr<const FeedbackTable> newTable)
    : sounds(sounds), table(newTable ? std::move(newTable) : std::make_shared<FeedbackTable>()) {
    cutoffRoutine.Start([this]() -> Engine::Routine {
        for (;; co_await Engine::NextFrame()) RaiseCutoff(App().clock.Delta());
    });
}

LevelFeedback::~LevelFeedback() {
    // The cutoff and the snapshot belong to the sounds of the application, so they would stay
    // changed after this object is gone.
    EndMusic(EndDelay);
    SetCutoff(HighestCutoff);
    SetMusicDamped(false);
}

void LevelFeedback::SetVibrationOn(bool value) { App().haptics.SetOn(value); }

void LevelFeedback::Play(std::string_view moment) {
    const auto found = table->moments.find(moment);
    if (found != table->moments.end()) return PlayAndKeep(found->second);
    if (table->hasAllMoments) Engine::Log::Error(Base::Format("Don't have sound config with id: {0}!", moment));
}

void LevelFeedback::Play(const EntityTypeId& kind, std::string_view moment) {
    if (const FeedbackMoment* found = Find(kind, moment)) PlayAndKeep(*found);
}

const FeedbackMoment* LevelFeedback::Find(const EntityTypeId& kind, std::string_view moment) const {
    const auto piece = table->pieces.find(kind.Id);
    if (piece == table->pieces.end()) return nullptr;
    auto found = piece->second.find(moment);
    // "Damage 1" is cut at the space to "Damage". Without a space, find returns npos and substr
    // the whole name, so the second look-up fails like the first.
    if (found == piece->second.end()) found = piece->second.find(moment.substr(0, moment.find(' ')));
    return found == piece->second.end() ? nullptr : &found->second;
}

void LevelFeedback::PlayAndKeep(const FeedbackMoment& moment) {
    // Drops handles that have become empty, so that the list doesn't grow during a long level.
    std::erase_if(levelSounds, [](const auto& sound) { return !sound; });
    if (const auto sound = Play(moment)) levelSounds.push_back(sound);
}

void LevelFeedback::End() {
    constexpr float Seconds = 0.15f;
    for (const auto& sound : std::exchange(levelSounds, {}))
        if (sound) sounds.StopWithFade(sound, Seconds);
    vibrations.Stop();
    EndMusic(EndDelay);
}

Modules::Sound::SoundHandle LevelFeedback::Play(const FeedbackMoment& moment) {
    // A moment that comes too soon is dropped completely: no music cue, no vibration, no sound.
    if (table->minTimeBetweenEqualMoments > 0) {
        const double now = App().clock.UnscaledNow();
        const auto [lastPlay, isFirst] = momentTimes.try_emplace(&moment, now);
        if (!isFirst && now - lastPlay->second < table->minTimeBetweenEqualMoments) return {};
        // Refused attempts don't move the time. With a minimum of 0.2 s, plays at 0 s and 0.25 s
        // are heard, although one at 0.15 s was refused.
        lastPlay->second = now;
    }
    if (moment.music == MusicCue::Begins) StartMusic();
    // The music ends in favour of a sound. If sounds are off, it goes on.
    if (moment.music == MusicCue::Ends && sounds.IsSoundEnabled()) sounds.Stop(std::exchange(music, {}));
    if (LogsVibration && !moment.Vibration().empty()) {
        LogVibration(moment.Vibration());
    } else if (CanVibrate && !moment.Vibration().empty()) {
        vibrations.Start([steps = moment.Vibration()] { return Vibrate(steps); });
    }
    return PlaySound(moment);
}

Modules::Sound::SoundHandle LevelFeedback::PlaySound(const FeedbackMoment& moment) {
    const std::size_t count = moment.rises ? CountRepetition(moment) : 0;
    const SoundStep* step = FindStep(moment, count);
    const auto& pitches = moment.pitches;
    // With `rises`, the last pitch stays once the list is used up: pitches 0, 2, 4 give 4 for the
    // third repetition and later.
    const float pitch =
        moment.rises && !pitches.empty() ? pitches[std::min(count, pitches.size() - 1)] : App().random.Pick(pitches);
    const auto clip = App().random.Pick(step ? step->sounds : moment.sounds);
    if (!clip) return {};
    if (!TryCountStart(*clip)) return {};
    const float duck = step ? step->ducksMusic.value_or(moment.ducksMusic) : moment.ducksMusic;
    // From 22000, a duck of 0.5 leaves 11000; a second one would give 0, which SetCutoff clamps to
    // 22.
    SetCutoff(cutoff - duck * HighestCutoff); // several sounds add up, muted ones, too
    if (moment.muted || (step && step->muted)) return {};
    const auto config = std::make_shared<SoundConfig>(clip);
    config->Override(&SoundProperties::outputGroup, step ? step->channel.value_or(moment.channel) : moment.channel);
    config->Override(&SoundProperties::volume, moment.volume * (step ? step->volume : 1));
    // Twelve semitones are an octave: 12 gives a factor of 2, 0 gives 1 and -12 gives 0.5.
    config->Override(&SoundProperties::pitch, std::exp2(pitch / 12));
    return sounds.Play(config);
}

/// Counts another start of the clip. Returns false if the clip already plays too often, such as when forty pieces land
/// at once.
bool LevelFeedback::TryCountStart(const Engine::SoundClip& clip) {
    const double now = App().clock.UnscaledNow();
    std::vector<double>& starts = startTimes[&clip];
    if (!starts.empty() && now - starts.back() < table->minTimeBetweenEqualClips) return false;
    std::erase_if(starts, [&](double start) { return now >= start + clip.Length(); });
    // Without max, a negative count would turn into a huge unsigned number and lift the limit. As
    // it is, 0 or less refuses every start.
    if (starts.size() >= static_cast<std::size_t>(std::max(table->maxEqualClipCount, 0))) return false;
    starts.push_back(now);
    return true;
}

/// Returns null if the moment has no queue.
const SoundStep* LevelFeedback::FindStep(const FeedbackMoment& moment, std::size_t count) {
    // With countBeforeSwitch 1 and 2, counts 0 and 1 get the first step and counts 2 and 3 the
    // second. Higher counts stay at the last step.
    std::size_t total = 0;
    for (const SoundStep& step : moment.queue)
        if ((total += static_cast<std::size_t>(step.countBeforeSwitch)) >= count) return &step;
    return moment.queue.empty() ? nullptr : &moment.queue.back();
}

/// Returns how often the moment has been repeated without a pause, 0 for the first time.
std::size_t LevelFeedback::CountRepetition(const FeedbackMoment& moment) {
    const double now = App().clock.UnscaledNow();
    Repetition& state = repetitions[&moment];
    // The initial lastStep lies so far back that the first call counts as a long pause and gives
    // 0. With the defaults, calls at 0, 0.06 and 0.12 s give 0, 0 and 1: lastStep moves only when
    // the count is set, so quick repetitions still advance.
    if (const double passed = now - state.lastStep; passed >= moment.minTimeBeforeSwitch) {
        state.count = passed >= moment.resetTime ? 0 : state.count + 1;
        state.lastStep = now;
    }
    return state.count;
}

void LevelFeedback::StartMusic() {
    if (table->musicThemes.empty()) return;
    const auto count = static_cast<std::int64_t>(table->musicThemes.size());
    const std::int64_t lastIndex = App().preferences.GetInteger(table->lastThemeIndexKey);
    // Three themes go 0, 1, 2, 0. An index out of range, such as one saved with a longer list,
    // starts again at 0.
    const std::int64_t nextIndex = lastIndex >= 0 && lastIndex < count - 1 ? lastIndex + 1 : 0;
    // Saved before the checks below, so that a theme without a clip or a muted one doesn't hold up
    // the sequence.
    App().preferences.SetInteger(table->lastThemeIndexKey, nextIndex);

    const MusicTheme& chosen = table->musicThemes[static_cast<std::size_t>(nextIndex)];
    // A theme that is already playing goes on without a restart.
    if (!chosen.clip || (music && theme == chosen.clip.get())) return;
    EndMusic(TransitionDelay);
    if (chosen.muted) return;
    const auto config = std::make_shared<SoundConfig>(chosen.clip);
    config->Override(&SoundProperties::soundType, Modules::Sound::SoundType::Music);
    config->Override(&SoundProperties::outputGroup, "Music1");
    config->Override(&SoundProperties::loop, true);
    config->Override(&SoundProperties::priority, 0);
    config->Override(&SoundProperties::canBeStoppedAutomatically, false);
    config->Override(&SoundProperties::volume, chosen.volume);
    music = table->musicFadeTime > 0 ? sounds.PlayWithFade(config, chosen.volume, table->musicFadeTime)
                                     : sounds.Play(config);
    theme = chosen.clip.get();
}

void LevelFeedback::EndMusic(float seconds) {
    if (seconds <= 0)
        sounds.Stop(music);
    else if (music)
        sounds.StopWithFade(music, seconds);
    // The handle is dropped while the fade still runs, so StartMusic may begin the same theme
    // again, and IsMusicPlaying returns false.
    music = {};
}

void LevelFeedback::SetMusicDamped(bool value) {
    App().sounds.FadeToSnapshot(value ? "Music1Lowpass" : "Music1", DampingDelay);
}

void LevelFeedback::SetCutoff(float hertz) {
    cutoff = std::clamp(hertz, LowestCutoff, HighestCutoff);
    App().sounds.SetValue("BgmLowpass", cutoff);
}

/// Restores the high notes of the music after they were lowered, at the speed of the duckRelease curve.
void LevelFeedback::RaiseCutoff(float seconds) {
    constexpr float Step = 500;
    if (cutoff >= HighestCutoff) return;
    // The last 500 Hz are skipped in one jump, so the curve isn't read beyond its end.
    if (cutoff >= HighestCutoff - Step) return SetCutoff(HighestCutoff);
    const auto curveAt = [this](float hertz) { return table->duckRelease.At(hertz / HighestCutoff); };
    // Slope of the curve over the next 500 Hz, 1 for a linear curve. With a release time of 1 s, a
    // frame of 0.02 s then raises the cutoff by 440 Hz.
    const float slope = (curveAt(cutoff + Step) - curveAt(cutoff)) / (Step / HighestCutoff);
    SetCutoff(cutoff + HighestCutoff / std::max(table->duckReleaseTime, 0.01f) * seconds * slope);
}

} // namespace Puzzle::Match3
