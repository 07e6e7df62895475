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
    int delayAfterMs = 0; // until the next one
    int delayBeforeMs = 0;

    void Describe(Base::Fields& f) { FIELDS(f, kind, delayAfterMs, delayBeforeMs); }
};

/// A pattern that several moments share.
class HapticsConfigSO final : public Engine::Config {
public:
    std::vector<VibrationStep> Config;
    void Describe(Base::Fields& f) override { FIELDS(f, Config); }
};

enum class MusicCue { GoesOn, Begins, Ends };
ENUM_NAMES(MusicCue, GoesOn, Begins, Ends);

/// A part of a row of sounds.
struct SoundStep {
    std::vector<std::shared_ptr<Engine::SoundClip>> sounds; // one of them, by chance
    float volume = 1;                                       // of that of the moment
    bool muted = false;
    int countBeforeSwitch = 1; // so often before the next part; the first one once more
    // In place of those of the moment.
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

/// What the player hears and feels at one moment.
struct FeedbackMoment {
    std::vector<std::shared_ptr<Engine::SoundClip>> sounds; // one of them, by chance
    float volume = 1;
    bool muted = false;
    std::string channel = "Match3Basic"; // the mixer's group
    /// How many semitones higher it is played: one of these by chance, or, for what `rises`, the next one each time.
    std::vector<float> pitches;
    bool rises = false;
    std::vector<SoundStep> queue;     // for what rises, in place of the sounds: one part after the other
    float minTimeBeforeSwitch = 0.1f; // seconds; what comes sooner has the same pitch
    float resetTime = 1;              // what comes later begins anew

    float ducksMusic = 0; // 1 takes away as much of it as there can be
    MusicCue music = MusicCue::GoesOn;
    std::vector<VibrationStep> vibration; // its own one
    bool useExternalHapticConfig = false;
    std::shared_ptr<HapticsConfigSO> externalHapticsConfig;

    const std::vector<VibrationStep>& Vibration() const {
        return useExternalHapticConfig && externalHapticsConfig ? externalHapticsConfig->Config : vibration;
    }
    void Describe(Base::Fields& f);
};

/// All that a level sounds and feels like, by the names of its moments.
class FeedbackTable : public Engine::Config {
public:
    using Moments = std::map<std::string, FeedbackMoment, std::less<>>;
    Moments moments;
    std::map<std::string, Moments, std::less<>> pieces; // what only one kind of piece does: "Chip"
    bool hasAllMoments = false;                         // whoever asks for another one is mistaken

    int maxEqualClipCount = 3; // that play at the same time
    float minTimeBetweenEqualClips = 0.001f;
    /// Seconds for which a moment is neither heard nor felt again.
    float minTimeBetweenEqualMoments = 0;

    std::vector<MusicTheme> musicThemes;                       // one level after the other has the next
    std::string lastThemeIndexKey = "match3_last_theme_index"; // the preference that knows the last one
    float musicFadeTime = 1.5f; // seconds from silence to the volume of a theme; 0: it has it from the first moment
    float duckReleaseTime = 1; // seconds until music that was ducked as far as can be is back, along a straight line:
    Base::Curve duckRelease = Base::Curve::Linear(); // the steeper it is, the faster the music's high notes come back

    void Describe(Base::Fields& f) override;
};

} // namespace Puzzle::Match3
