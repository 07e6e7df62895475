#pragma once

#include "tools/content/Synthesizer.h"

#include <memory>

namespace Base {
class Random;
}

namespace ContentBuild {

/// Generates the sound of one note: a tone, wind, a string or a voice.
class SoundSource {
public:
    virtual ~SoundSource() = default;
    /// Returns the next sample. The frequency may change with each call.
    virtual double Next(double frequency) = 0;
};

/// `length` is how many seconds the note is held. `number` is its index in the voice, and selects the syllable that is
/// spoken.
std::unique_ptr<SoundSource> MakeSource(const Voice& voice, double frequency, double length, std::size_t number,
                                        Base::Random& random);

} // namespace ContentBuild
