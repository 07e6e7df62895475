/*
 * Keeps the play state of a source and registers it with App().sounds, which plays it and advances
 * its time. A paused source stays registered, so both flags are checked before it is removed.
 */
#include "engine/sound/SoundSource.h"

#include "engine/app/Application.h"
#include "engine/sound/SoundClip.h"
#include "engine/sound/Sounds.h"

#include <algorithm>

namespace Engine {

SoundSource::~SoundSource() {
    if (isPlaying || isPaused) App().sounds.Remove(*this);
}

void SoundSource::Describe(Base::Fields& f) {
    FIELDS(f, clip, group, loop, muted, playWhenLive, volume, pitch, pan, spatial, nearest, farthest, priority, rolloff,
           spread, doppler);
}

void SoundSource::Enabled() {
    if (playWhenLive) Play();
}

void SoundSource::Play() {
    if (!clip) return;
    // Resets the time and the registration, so that a playing source starts again and is not
    // listed twice.
    Stop();
    isPlaying = true;
    App().sounds.Add(*this);
}

void SoundSource::Pause() {
    // A source that is stopped stays stopped, so Resume() does not start it.
    isPaused = isPaused || isPlaying;
    isPlaying = false;
}

void SoundSource::Resume() {
    isPlaying = isPlaying || isPaused;
    isPaused = false;
}

void SoundSource::Stop() {
    if (isPlaying || isPaused) App().sounds.Remove(*this);
    isPlaying = isPaused = false;
    time = 0;
}

void SoundSource::SetTime(float seconds) {
    time = clip ? std::clamp(seconds, 0.0f, clip->Length()) : 0;
    if (!isPlaying) return;
    App().sounds.Remove(*this); // the device starts again at the new time
    App().sounds.Add(*this);
}

} // namespace Engine
