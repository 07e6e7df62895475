#pragma once

#include "engine/content/AssetField.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Engine {

/// Sound with one or two channels in an Ogg Vorbis file. The samples stay in the file until they are played.
class SoundClip {
public:
    /// Reads only the length. Returns null, and logs the file and the reason, if the sound cannot be used.
    static std::shared_ptr<SoundClip> Load(const std::string& path);

    const std::string& Name() const { return name; }
    /// Seconds.
    float Length() const { return static_cast<float>(frames) / static_cast<float>(rate); }
    int Channels() const { return channels; }
    int Rate() const { return rate; }
    /// A frame has one sample for each channel.
    std::size_t Frames() const { return frames; }
    /// True for long clips, which are read while they play.
    bool IsStreamed() const { return Length() > 4; }

    /// Returns up to `count` frames, beginning with frame `first`.
    std::vector<std::int16_t> Read(std::size_t first, std::size_t count) const;

private:
    friend class SoundReader;

    std::string name, path;
    int channels = 1, rate = 44100;
    std::size_t frames = 0;
};

/// Reads a clip piece by piece. Opens its file at the first Read().
class SoundReader {
public:
    explicit SoundReader(const SoundClip& clip);
    ~SoundReader();

    void GoTo(std::size_t frame) { next = frame; }
    /// Returns the next frames, at most `count`; none at the end, or if the file is damaged.
    std::vector<std::int16_t> Read(std::size_t count);

private:
    struct File;
    const SoundClip& clip;
    std::unique_ptr<File> file;
    std::optional<std::size_t> next; // frame that GoTo() has chosen
};

/// Returns the content of an Ogg Vorbis file with these samples, which are from -1 to 1.
std::string ToOgg(const std::vector<std::vector<double>>& channels, int rate);

} // namespace Engine

template <>
struct Base::Detail::FieldTypeFor<std::shared_ptr<Engine::SoundClip>> : Engine::AssetField<Engine::SoundClip> {};
