#include "engine/sound/SoundClip.h"

#include "engine/app/Log.h"

#include <algorithm>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <stdexcept>

namespace Engine {

namespace {

constexpr float LongestInMemory = 15; // seconds

template <class T>
T Take(std::istream& file) {
    T value{};
    file.read(reinterpret_cast<char*>(&value), sizeof value);
    if (!file) throw std::runtime_error("it ends too early");
    return value;
}

} // namespace

std::shared_ptr<SoundClip> SoundClip::Load(const std::string& path) {
    try {
        std::ifstream file(path, std::ios::binary);
        if (!file) throw std::runtime_error("there is no such file");
        const auto fileSize = std::filesystem::file_size(path);
        auto clip = std::make_shared<SoundClip>();
        clip->path = path;
        clip->name = std::filesystem::path(path).stem();
        if (Take<std::uint32_t>(file) != 0x46464952 ||
            (Take<std::uint32_t>(file), Take<std::uint32_t>(file)) != 0x45564157)
            throw std::runtime_error("it is no WAV file");
        int bits = 0;
        for (;;) {
            const auto id = Take<std::uint32_t>(file), size = Take<std::uint32_t>(file);
            const auto start = static_cast<std::size_t>(file.tellg());
            if (id == 0x20746D66) { // "fmt "
                const auto format = Take<std::uint16_t>(file);
                clip->channels = Take<std::uint16_t>(file);
                clip->rate = static_cast<int>(Take<std::uint32_t>(file));
                Take<std::uint32_t>(file);
                Take<std::uint16_t>(file);
                bits = Take<std::uint16_t>(file);
                if (format != 1 || bits != 16 || clip->channels < 1 || clip->channels > 2 || clip->rate < 1)
                    throw std::runtime_error("only plain 16-bit sound with one or two channels can be played");
            } else if (id == 0x61746164) { // "data"
                if (!bits) throw std::runtime_error("the sound comes before its format");
                clip->dataStart = start;
                clip->frames =
                    std::min<std::size_t>(size, fileSize - start) / 2 / static_cast<std::size_t>(clip->channels);
                if (!clip->frames) throw std::runtime_error("it holds no sound");
                break;
            }
            file.seekg(static_cast<std::streamoff>(start + size + (size & 1)));
        }
        if (clip->Length() <= LongestInMemory) clip->samples = clip->Read(0, clip->frames);
        return clip;
    } catch (const std::exception& error) {
        Log::Error("The sound " + path + " cannot be used: " + error.what());
        return nullptr;
    }
}

std::vector<std::int16_t> SoundClip::Read(std::size_t first, std::size_t count) const {
    const auto width = static_cast<std::size_t>(channels);
    first = std::min(first, frames);
    std::vector<std::int16_t> part(std::min(count, frames - first) * width);
    if (!samples.empty()) {
        std::copy_n(samples.begin() + static_cast<std::ptrdiff_t>(first * width), part.size(), part.begin());
        return part;
    }
    std::ifstream file(path, std::ios::binary);
    file.seekg(static_cast<std::streamoff>(dataStart + first * width * 2));
    file.read(reinterpret_cast<char*>(part.data()), static_cast<std::streamsize>(part.size() * 2));
    return part;
}

} // namespace Engine
