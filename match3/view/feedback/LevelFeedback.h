#pragma once

#include "engine/time/OwnRoutine.h"
#include "match3/view/feedback/Feedback.h"
#include "sdk/sound/SoundManager.h"

#include <map>
#include <vector>

namespace Puzzle::Match3 {

class FeedbackTable;
struct FeedbackMoment;
struct SoundStep;

/// Plays the sounds, the music and the vibration of levels, as the table says. When it goes, the music fades out.
class LevelFeedback final : public IFeedback {
public:
    /// Without a table it is silent.
    LevelFeedback(Modules::Sound::SoundManager& sounds, std::shared_ptr<const FeedbackTable> table);
    LevelFeedback(const LevelFeedback&) = delete;
    ~LevelFeedback() override;

    void Play(std::string_view moment) override;
    void Play(const EntityTypeId& kind, std::string_view moment) override;
    bool Knows(const EntityTypeId& kind, std::string_view moment) const override { return Find(kind, moment); }

    /// All that a level has let off falls silent, and its music.
    void End();

    /// The player's switches.
    void SetEffectsOn(bool value) { sounds.SetSoundEnabled(value); }
    void SetMusicOn(bool value) { sounds.SetMusicEnabled(value); }
    void SetVibrationOn(bool value);
    /// The host may have none for levels, though the device has.
    bool CanVibrate = true;
    /// For those who make levels: the log says what would be felt.
    bool LogsVibration = false;

    /// While a window is open above the board.
    void SetMusicDamped(bool value);
    bool IsMusicPlaying() const { return music && music->IsPlaying(); }
    void EndMusic(float seconds);

private:
    struct Rising {
        double lastStep = -1e9;
        std::size_t count = 0;
    };

    const FeedbackMoment* Find(const EntityTypeId& kind, std::string_view moment) const;
    Modules::Sound::SoundHandle Play(const FeedbackMoment& moment);
    Modules::Sound::SoundHandle PlaySound(const FeedbackMoment& moment);
    void PlayOfLevel(const FeedbackMoment& moment);
    bool MayPlay(const Engine::SoundClip& clip);
    std::size_t CountUp(const FeedbackMoment& moment);
    static const SoundStep* FindStep(const FeedbackMoment& moment, std::size_t count);
    void StartMusic();
    /// The music has nothing that is higher.
    void SetCutoff(float hertz);
    void Release(float seconds);

    Modules::Sound::SoundManager& sounds;
    const std::shared_ptr<const FeedbackTable> table;
    std::map<const Engine::SoundClip*, std::vector<double>> startTimes; // of those that may still be heard
    std::map<const FeedbackMoment*, double> momentTimes;                // when each was asked for last
    std::map<const FeedbackMoment*, Rising> rising;
    std::vector<Modules::Sound::SoundHandle> ofLevel; // what is heard of it
    Engine::OwnRoutines vibrations;
    Modules::Sound::SoundHandle music;
    const Engine::SoundClip* theme = nullptr; // that it plays
    float cutoff = 22000;                     // hertz
    Engine::OwnRoutine release;
};

} // namespace Puzzle::Match3
