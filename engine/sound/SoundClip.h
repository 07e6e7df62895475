#pragma once

#include "engine/content/AssetField.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace Engine {

/// A recorded sound: 16-bit samples of one or two channels. Long ones stay on the disk and are read while they play.
class SoundClip {
public:
    /// From a WAV file. None, with a line in the log that names the file and what is wrong with it.
    static std::shared_ptr<SoundClip> Load(const std::string& path);

    const std::string& Name() const { return name; }
    /// In seconds.
    float Length() const { return static_cast<float>(frames) / static_cast<float>(rate); }
    int Channels() const { return channels; }
    int Rate() const { return rate; }
    bool IsStreamed() const { return samples.empty(); }
    const std::vector<std::int16_t>& Samples() const { return samples; }

    /// Reads up to `count` frames (a sample for each channel) from frame `first` on; fewer at the end.
    std::vector<std::int16_t> Read(std::size_t first, std::size_t count) const;
    std::size_t Frames() const { return frames; }

private:
    std::string name, path;
    int channels = 1, rate = 44100;
    std::size_t frames = 0, dataStart = 0;
    std::vector<std::int16_t> samples;
};

} // namespace Engine

template <>
struct Base::Detail::FieldTypeFor<std::shared_ptr<Engine::SoundClip>> : Engine::AssetField<Engine::SoundClip> {};
