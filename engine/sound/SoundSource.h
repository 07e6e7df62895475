#pragma once

#include "base/EnumNames.h"
#include "engine/scene/Component.h"

#include <memory>
#include <string>

namespace Engine {

class SoundClip;

/// How a sound with a place gets softer with the distance: by half each time that doubles, or evenly.
enum class SoundRolloff { Logarithmic, Linear };
ENUM_NAMES(SoundRolloff, Logarithmic, Linear)

/// Plays one sound. Whether it has ended can be seen by its time: above 0 from the frame after the start on, also for
/// the shortest clip, and 0 again after the end.
class SoundSource : public Component {
public:
    std::shared_ptr<SoundClip> clip;
    std::string group; // the name or path of a mixer group
    bool loop = false, muted = false, playWhenLive = false;
    float volume = 1, pitch = 1;
    float pan = 0;     // -1 left, 1 right
    float spatial = 0; // 0 is heard the same everywhere, 1 where the object is
    float nearest = 1, farthest = 500;
    SoundRolloff rolloff = SoundRolloff::Logarithmic;
    float spread = 0;   // in degrees: how wide it is heard
    float doppler = 1;  // how much its movement changes its pitch
    int priority = 128; // 0 is the most important

    ~SoundSource() override;
    void Describe(Base::Fields& f) override;

    void Play();
    void Pause();
    void Resume();
    void Stop();
    bool IsPlaying() const { return isPlaying; }
    /// In seconds. A paused source keeps it.
    float Time() const { return time; }
    void SetTime(float seconds);

protected:
    void Enabled() override;
    void Disabled() override { Stop(); }

private:
    friend class Sounds;

    bool isPlaying = false, isPaused = false;
    float time = 0;
    double movedAt = 0; // on the real clock
};

} // namespace Engine
