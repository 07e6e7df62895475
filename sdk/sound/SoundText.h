#pragma once

#include <string>

namespace Modules::Sound {

class AudioSourceWrapper;

/// Returns a description of the sound for the log.
std::string ToText(const AudioSourceWrapper& sound);

} // namespace Modules::Sound
