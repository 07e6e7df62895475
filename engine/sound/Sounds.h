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

/// A part of all that is heard: "Master/BGM/Music1" is a part of "Master/BGM".
struct SoundGroup {
    std::string path;
    float volume = 1;
    /// The value that holds the frequency, in hertz, above which this group is muffled; empty for none.
    std::string lowpass;

    std::string_view Name() const;
    void Describe(Base::Fields& f) { FIELDS(f, path, volume, lowpass); }
};

/// Named values that the mixer can be moved to: volumes by the name of their group, frequencies by their own.
struct SoundSnapshot {
    std::string name;
    std::map<std::string, float> values;
    void Describe(Base::Fields& f) { FIELDS(f, name, values); }
};

struct SoundMixerSettings {
    std::vector<SoundGroup> groups;
    std::vector<SoundSnapshot> snapshots;
    void Describe(Base::Fields& f) { FIELDS(f, groups, snapshots); }

    /// Effects, and two pieces of music that fade into each other and can be muffled.
    static SoundMixerSettings Usual();
};

/// All that is heard: the mixer with its groups, and the sources that play. Without a sound device everything runs as
/// if there were one.
class Sounds {
public:
    Sounds(const Clock& clock, bool audible);
    ~Sounds();

    void SetMixer(SoundMixerSettings settings);

    /// Sets a group's volume or a frequency at once.
    void SetValue(const std::string& name, float value);
    float Value(std::string_view name) const;
    /// Moves all values of a snapshot over time, also while the game is frozen.
    void MoveTo(std::string_view snapshot, float seconds);

    /// Of everything that is heard.
    void SetVolume(float value) { volume = value; }
    float Volume() const { return volume; }

    /// While the player is away the sound card rests, and then all goes on where it was. No frame has to come between.
    void SetSilent(bool value);

    /// What is unpacked of all sounds, in bytes.
    std::size_t Memory() const;

    /// From where sounds with a place are heard.
    void SetListener(Base::Vector3 position) { listener = position; }

    /// Once a frame.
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
