#pragma once

#include "base/Fields.h"
#include "base/Math.h"

#include <string>
#include <vector>

namespace ContentBuild {

constexpr int SampleRate = 44100;
using Channel = std::vector<double>;

/// One instrument and the notes that it plays. content/README.md explains the fields.
struct Voice {
    std::vector<std::string> notes{"C5"};
    float start = 0, step = 0.1f;
    Base::Vector3 scatter;

    std::vector<Base::Vector3> partials{{1, 1, 1}};
    Base::Vector3 metal;
    bool noise = false;
    float width = 0.5f;
    float string = 0;
    std::string says;

    float attack = 0.003f, decay = 0.3f, release = 0.1f;
    Base::Vector2 glide, vibrato, tremolo, drift;
    float unison = 0;
    float volume = 1, pan = 0;

    void Describe(Base::Fields& f);
};

/// Description of a sound: the voices that make it, and effects.
struct Recipe {
    float loudness = -20, room = 0, drive = 0;
    Base::Vector2 echo;
    bool loop = false;
    std::vector<Voice> voices;

    void Describe(Base::Fields& f);
};

/// Returns one channel, or two if a voice isn't in the middle. Throws if something can't be played.
std::vector<Channel> Render(const Recipe& recipe);

/// Returns the loudness of the loudest tenth of a second, as the ear perceives it, in decibels: 0 is the maximum, and
/// softer sounds have negative values.
double LoudnessOf(const std::vector<Channel>& channels);

} // namespace ContentBuild
