#pragma once

#include "base/EnumNames.h"
#include "engine/scene/Component.h"

#include <memory>
#include <string>

namespace Engine {

class SoundClip;

/// How a sound with a place gets softer: Logarithmic halves it each time the distance doubles, Linear is even.
enum class SoundRolloff { Logarithmic, Linear };
ENUM_NAMES(SoundRolloff, Logarithmic, Linear)

/// Plays one sound. Time() tells whether it has ended: from the frame after the start on it is above 0, even for the
/// shortest clip, and after the end it is 0 again.
class SoundSource : public Component {
public:
    std::shared_ptr<SoundClip> clip; // must not change while the source plays
    std::string group;               // the name or path of a mixer group
    bool loop = false, muted = false, playWhenLive = false;
    float volume = 1, pitch = 1;
    float pan = 0;                     // -1 = left, 1 = right
    float spatial = 0;                 // 0 = the same everywhere, 1 = from the object's position
    float nearest = 1, farthest = 500; // distances between which the sound gets softer
    SoundRolloff rolloff = SoundRolloff::Logarithmic;
    float spread = 0;   // degrees: how wide it is heard
    float doppler = 1;  // how much movement changes the pitch; 0 = not at all
    int priority = 128; // 0 = most important

    ~SoundSource() override;
    void Describe(Base::Fields& f) override;

    void Play();
    void Pause();
    void Resume();
    void Stop();
    bool IsPlaying() const { return isPlaying; }
    /// Seconds. A paused source keeps its time.
    float Time() const { return time; }
    void SetTime(float seconds);

protected:
    void Enabled() override;
    void Disabled() override { Stop(); }

private:
    friend class Sounds;

    bool isPlaying = false, isPaused = false;
    float time = 0;
    double timeSetAt = 0; // last change of `time`, on the real clock
};

} // namespace Engine
