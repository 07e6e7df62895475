#pragma once

#include "engine/content/AssetField.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Engine {

/// A recorded sound with one or two channels, in an Ogg Vorbis file. It stays there until it is played.
class SoundClip {
public:
    /// Reads only how long it is. None, with a line in the log that names the file and what is wrong with it.
    static std::shared_ptr<SoundClip> Load(const std::string& path);

    const std::string& Name() const { return name; }
    /// In seconds.
    float Length() const { return static_cast<float>(frames) / static_cast<float>(rate); }
    int Channels() const { return channels; }
    int Rate() const { return rate; }
    /// A frame is a sample for each channel.
    std::size_t Frames() const { return frames; }
    /// So long that it is read while it plays.
    bool IsStreamed() const { return Length() > 4; }

    /// Reads up to `count` frames from frame `first` on; fewer at the end.
    std::vector<std::int16_t> Read(std::size_t first, std::size_t count) const;

private:
    friend class SoundReader;

    std::string name, path;
    int channels = 1, rate = 44100;
    std::size_t frames = 0;
};

/// Reads a clip piece by piece. Its file is first looked at for the first of them.
class SoundReader {
public:
    explicit SoundReader(const SoundClip& clip);
    ~SoundReader();

    void GoTo(std::size_t frame) { next = frame; }
    /// The next frames, at most so many; none at the end, and of a file that is damaged.
    std::vector<std::int16_t> Read(std::size_t count);

private:
    struct File;
    const SoundClip& clip;
    std::unique_ptr<File> file;
    std::optional<std::size_t> next; // where it does not go on from the last one
};

/// What a file holds of these samples, which go from -1 to 1.
std::string ToOgg(const std::vector<std::vector<double>>& channels, int rate);

} // namespace Engine

template <>
struct Base::Detail::FieldTypeFor<std::shared_ptr<Engine::SoundClip>> : Engine::AssetField<Engine::SoundClip> {};
