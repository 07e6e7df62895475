/*
 * Makes silent Ogg files for tests and loads them as clips; MakeSound() needs a running
 * application for its data folder.
 */
#pragma once

#include "engine/app/Application.h"
#include "engine/files/Files.h"
#include "engine/sound/SoundClip.h"

/// Writes a sound file with `seconds` of silence.
inline void WriteSound(const std::string& path, float seconds) {
    constexpr int rate = 8000;
    // One second gives 8000 samples, 0.05 seconds give 400.
    Engine::Files::Write(path, Engine::ToOgg({std::vector<double>(static_cast<std::size_t>(seconds * rate))}, rate));
}

inline std::shared_ptr<Engine::SoundClip> MakeSound(const std::string& name, float seconds) {
    const std::string path = Engine::App().settings.dataFolder + "/" + name + ".ogg";
    WriteSound(path, seconds);
    return Engine::SoundClip::Load(path);
}
