#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace ZephOnline {

/// The format of liblzf. Its text form, in hexadecimal, hides the game's credentials from a casual look.
class LZFCompression {
public:
    static std::string Compress(std::string_view bytes);
    /// None when the data is damaged.
    static std::optional<std::string> Decompress(std::string_view packed);

    static std::string CompressToText(std::string_view text);
    static std::optional<std::string> DecompressText(std::string_view hexadecimal);
};

/// The form of saves on the server: their length in four bytes, and a gzip stream.
class GZIPCompression {
public:
    static constexpr std::size_t MostBytes = 16 << 20; // no save is so large

    static std::string CompressString(std::string_view text);
    /// None when the data is damaged.
    static std::optional<std::string> DecompressToString(std::string_view packed);
};

/// No save and no answer has so many. To read them would hold up the game.
bool HasTooManyValues(std::string_view json);

} // namespace ZephOnline
