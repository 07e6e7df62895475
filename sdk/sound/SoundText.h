#pragma once

#include <string>

namespace Modules::Sound {

class AudioSourceWrapper;

/// What the log may say of a sound.
std::string ToText(const AudioSourceWrapper& sound);

} // namespace Modules::Sound
