#pragma once

#include "base/Fields.h"
#include "base/Math.h"

#include <string>
#include <vector>

namespace ContentBuild {

constexpr int SampleRate = 44100;
using Channel = std::vector<double>;

/// One instrument and what it plays. content/README.md says what the fields do.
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

/// A sound, written down as the voices that make it.
struct Recipe {
    float loudness = -20, room = 0, drive = 0;
    Base::Vector2 echo;
    bool loop = false;
    std::vector<Voice> voices;

    void Describe(Base::Fields& f);
};

/// One channel, or two if a voice stands aside. Throws when something cannot be played.
std::vector<Channel> Render(const Recipe& recipe);

/// How loud the loudest tenth of a second is to the ear, in decibels below the most there can be.
double LoudnessOf(const std::vector<Channel>& channels);

} // namespace ContentBuild
