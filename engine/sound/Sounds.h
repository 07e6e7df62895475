#pragma once

#include "base/Fields.h"

#include <cstddef>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

class Clock;
class SoundSource;

/// Group of the mixer. Its path says what it belongs to: "Master/BGM/Music1" is a part of "Master/BGM".
struct SoundGroup {
    std::string path;
    float volume = 1;
    /// Name of the value with the frequency, in hertz, above which the group is muffled; empty = never.
    std::string lowpass;

    std::string_view Name() const;
    void Describe(Base::Fields& f) { FIELDS(f, path, volume, lowpass); }
};

/// Values for Sounds::FadeToSnapshot(): volumes by the name of their group, and frequencies by their own names.
struct SoundSnapshot {
    std::string name;
    std::map<std::string, float> values;
    void Describe(Base::Fields& f) { FIELDS(f, name, values); }
};

struct SoundMixerSettings {
    std::vector<SoundGroup> groups;
    std::vector<SoundSnapshot> snapshots;
    void Describe(Base::Fields& f) { FIELDS(f, groups, snapshots); }

    /// Groups for effects, and for two pieces of music that can fade into each other and be muffled.
    static SoundMixerSettings Usual();
};

/// Plays all sounds: the mixer with its groups, and the sources. Without a sound device, everything runs as if there
/// were one.
class Sounds {
public:
    Sounds(const Clock& clock, bool audible);
    ~Sounds();

    void SetMixer(SoundMixerSettings settings);

    /// Sets the volume of a group, or a frequency, at once.
    void SetValue(const std::string& name, float value);
    float Value(std::string_view name) const;
    /// Changes all values of a snapshot gradually, also while the game is frozen.
    void FadeToSnapshot(std::string_view snapshot, float seconds);

    /// Volume of everything.
    void SetVolume(float value) { volume = value; }
    float Volume() const { return volume; }

    /// Pauses all sounds, for example while the game is in the background, or lets them go on where they were. Needs no
    /// frame to take effect.
    void SetPaused(bool value);

    /// Size of all decoded sounds in bytes.
    std::size_t Memory() const;

    /// Sets the position from which sounds with a place are heard.
    void SetListener(Base::Vector3 position) { listener = position; }

    /// Called once a frame.
    void Run();

private:
    friend class SoundSource;
    struct Device;

    void Add(SoundSource& source);
    void Remove(SoundSource& source);
    float GainOf(const SoundSource& source) const;
    float LowpassOf(const SoundSource& source) const;
    template <class Visit>
    void ForEachGroupAbove(std::string_view name, Visit&& visit) const;

    const Clock& clock;
    SoundMixerSettings mixer;
    std::map<std::string, float, std::less<>> values;
    struct Move {
        float from, to;
        double start, seconds;
    };
    std::map<std::string, Move, std::less<>> moves;
    float volume = 1;
    Base::Vector3 listener;
    std::vector<SoundSource*> playing;
    std::unique_ptr<Device> device;
};

} // namespace Engine
