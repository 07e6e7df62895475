#pragma once

#include "base/Curve.h"
#include "engine/content/Config.h"
#include "engine/sound/Haptics.h"
#include "engine/sound/SoundClip.h"

#include <map>
#include <optional>
#include <string>
#include <vector>

namespace Puzzle::Match3 {

struct VibrationStep {
    Engine::Haptic kind = Engine::Haptic::Light;
    int delayAfterMs = 0; // before the next step
    int delayBeforeMs = 0;

    void Describe(Base::Fields& f) { FIELDS(f, kind, delayAfterMs, delayBeforeMs); }
};

/// Vibration that several moments share.
class HapticsConfigSO final : public Engine::Config {
public:
    std::vector<VibrationStep> Config;
    void Describe(Base::Fields& f) override { FIELDS(f, Config); }
};

enum class MusicCue { GoesOn, Begins, Ends };
ENUM_NAMES(MusicCue, GoesOn, Begins, Ends);

/// Step of a sequence of sounds; see FeedbackMoment::queue.
struct SoundStep {
    std::vector<std::shared_ptr<Engine::SoundClip>> sounds; // one of them is chosen at random
    float volume = 1;                                       // multiplies the volume of the moment
    bool muted = false;
    int countBeforeSwitch = 1; // repetitions before the next step; the first has one more
    // Replace those of the moment.
    std::optional<std::string> channel;
    std::optional<float> ducksMusic;

    void Describe(Base::Fields& f) { FIELDS(f, sounds, volume, muted, countBeforeSwitch, channel, ducksMusic); }
};

struct MusicTheme {
    std::shared_ptr<Engine::SoundClip> clip;
    float volume = 1;
    bool muted = false;

    void Describe(Base::Fields& f) { FIELDS(f, clip, volume, muted); }
};

/// Sounds, music and vibration of one moment.
struct FeedbackMoment {
    std::vector<std::shared_ptr<Engine::SoundClip>> sounds; // one of them is chosen at random
    float volume = 1;
    bool muted = false;
    std::string channel = "Match3Basic"; // group of the mixer
    /// Pitch in semitones: one of these at random, or with `rises` the next one each time.
    std::vector<float> pitches;
    bool rises = false;
    std::vector<SoundStep> queue;     // with `rises`: replaces `sounds`, one step after the other
    float minTimeBeforeSwitch = 0.1f; // seconds; if repeated sooner, pitch and step stay
    float resetTime = 1;              // seconds; if repeated later, starts with the first pitch

    float ducksMusic = 0; // lowers the music's high notes; 1: as far as possible
    MusicCue music = MusicCue::GoesOn;
    std::vector<VibrationStep> vibration; // used without useExternalHapticConfig
    bool useExternalHapticConfig = false;
    std::shared_ptr<HapticsConfigSO> externalHapticsConfig;

    const std::vector<VibrationStep>& Vibration() const {
        return useExternalHapticConfig && externalHapticsConfig ? externalHapticsConfig->Config : vibration;
    }
    void Describe(Base::Fields& f);
};

/// Sounds, music and vibration of levels, by the names of moments.
class FeedbackTable : public Engine::Config {
public:
    using Moments = std::map<std::string, FeedbackMoment, std::less<>>;
    Moments moments;
    std::map<std::string, Moments, std::less<>> pieces; // by kind of piece, such as "Chip"
    bool hasAllMoments = false;                         // logs an error for unknown moments

    int maxEqualClipCount = 3;               // at the same time
    float minTimeBetweenEqualClips = 0.001f; // seconds
    /// Seconds before the same moment can be played again.
    float minTimeBetweenEqualMoments = 0;

    std::vector<MusicTheme> musicThemes;                       // each level plays the next one
    std::string lastThemeIndexKey = "match3_last_theme_index"; // preference with the index of the last one
    float musicFadeTime = 1.5f; // seconds in which a theme fades in; 0: starts at full volume
    /// Seconds in which the music's high notes return after they were lowered completely, if duckRelease is linear.
    /// The steeper that curve is, the faster they return.
    float duckReleaseTime = 1;
    Base::Curve duckRelease = Base::Curve::Linear();

    void Describe(Base::Fields& f) override;
};

} // namespace Puzzle::Match3
