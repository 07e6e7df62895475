#pragma once

#include "tools/content/Synthesizer.h"

#include <memory>

namespace Base {
class Random;
}

namespace ContentBuild {

/// What makes the sound of one note: a tone, wind, a string or a throat.
class SoundSource {
public:
    virtual ~SoundSource() = default;
    /// The next sample. The frequency may move from one to the next.
    virtual double Next(double frequency) = 0;
};

/// `length` is how long the note is held, and `number` which one of its voice it is: it says that syllable.
std::unique_ptr<SoundSource> MakeSource(const Voice& voice, double frequency, double length, std::size_t number,
                                        Base::Random& random);

} // namespace ContentBuild
