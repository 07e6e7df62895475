/*
 * Writes silent WAV files of a chosen length and loads them as clips, so that sound tests need no
 * recordings.
 */
#pragma once

#include "engine/app/Application.h"
#include "engine/files/Files.h"
#include "engine/sound/SoundClip.h"

/// Silence, as a WAV file.
inline void WriteSound(const std::string& path, float seconds) {
    // The lowest byte comes first: 8000 is 0x1F40 and becomes 40 1F 00 00.
    const auto number = [](std::uint32_t value, int bytes) {
        std::string text;
        for (; bytes > 0; --bytes, value >>= 8) text += static_cast<char>(value);
        return text;
    };
    // 8000 samples a second of two bytes each. Doubling after the cast keeps the size even, so no
    // sample is cut in half.
    const auto size = static_cast<std::uint32_t>(seconds * 8000) * 2;
    Engine::Files::Write(path, "RIFF" + number(36 + size, 4) + "WAVEfmt " + number(16, 4) + number(1, 2) +
                                   number(1, 2) + number(8000, 4) + number(16000, 4) + number(2, 2) + number(16, 2) +
                                   "data" + number(size, 4) + std::string(size, '\0'));
}

// Needs a running application, whose data folder takes the file.
inline std::shared_ptr<Engine::SoundClip> MakeSound(const std::string& name, float seconds) {
    const std::string path = Engine::App().settings.dataFolder + "/" + name + ".wav";
    WriteSound(path, seconds);
    return Engine::SoundClip::Load(path);
}
