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

/// Plays sounds, music and vibration of levels as the table describes them. The music fades out when this object is
/// destroyed.
class LevelFeedback final : public IFeedback {
public:
    /// Silent if `table` is null.
    LevelFeedback(Modules::Sound::SoundManager& sounds, std::shared_ptr<const FeedbackTable> table);
    LevelFeedback(const LevelFeedback&) = delete;
    ~LevelFeedback() override;

    void Play(std::string_view moment) override;
    void Play(const EntityTypeId& kind, std::string_view moment) override;
    bool HasMoment(const EntityTypeId& kind, std::string_view moment) const override { return Find(kind, moment); }

    /// Fades out all sounds and the music of the level.
    void End();

    /// Settings of the player.
    void SetEffectsOn(bool value) { sounds.SetSoundEnabled(value); }
    void SetMusicOn(bool value) { sounds.SetMusicEnabled(value); }
    void SetVibrationOn(bool value);
    /// False if the host of the level has turned vibration off for levels.
    bool CanVibrate = true;
    /// For level designers: writes vibration to the log instead of playing it.
    bool LogsVibration = false;

    /// Muffles the music while a window is open above the board.
    void SetMusicDamped(bool value);
    bool IsMusicPlaying() const { return music && music->IsPlaying(); }
    void EndMusic(float seconds);

private:
    struct Repetition {
        double lastStep = -1e9;
        std::size_t count = 0;
    };

    const FeedbackMoment* Find(const EntityTypeId& kind, std::string_view moment) const;
    Modules::Sound::SoundHandle Play(const FeedbackMoment& moment);
    Modules::Sound::SoundHandle PlaySound(const FeedbackMoment& moment);
    void PlayAndKeep(const FeedbackMoment& moment);
    bool TryCountStart(const Engine::SoundClip& clip);
    std::size_t CountRepetition(const FeedbackMoment& moment);
    static const SoundStep* FindStep(const FeedbackMoment& moment, std::size_t count);
    void StartMusic();
    /// Cuts off the frequencies of the music above this one.
    void SetCutoff(float hertz);
    void RaiseCutoff(float seconds);

    Modules::Sound::SoundManager& sounds;
    const std::shared_ptr<const FeedbackTable> table;
    std::map<const Engine::SoundClip*, std::vector<double>> startTimes; // of clips that may still play
    std::map<const FeedbackMoment*, double> momentTimes;                // when each was played last
    std::map<const FeedbackMoment*, Repetition> repetitions;
    std::vector<Modules::Sound::SoundHandle> levelSounds; // sounds of the level that play now
    Engine::OwnRoutines vibrations;
    Modules::Sound::SoundHandle music;
    const Engine::SoundClip* theme = nullptr; // clip of the music
    float cutoff = 22000;                     // hertz
    Engine::OwnRoutine cutoffRoutine;
};

} // namespace Puzzle::Match3
