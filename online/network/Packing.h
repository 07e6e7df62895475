#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace ZephOnline {

/// LZF compression. The text form is hexadecimal; it is used to make the game's credentials unreadable at first sight.
class LZFCompression {
public:
    static std::string Compress(std::string_view bytes);
    /// Returns nothing if the data is damaged.
    static std::optional<std::string> Decompress(std::string_view packed);

    static std::string CompressToText(std::string_view text);
    static std::optional<std::string> DecompressText(std::string_view hexadecimal);
};

/// Format of saves on the server: the length in four bytes, followed by a gzip stream.
class GZIPCompression {
public:
    static constexpr std::size_t MaxBytes = 16 << 20; // larger data is rejected

    static std::string CompressString(std::string_view text);
    /// Returns nothing if the data is damaged.
    static std::optional<std::string> DecompressToString(std::string_view packed);
};

/// True if a JSON text has far more values than any save or answer. Parsing it would block the game.
bool HasTooManyValues(std::string_view json);

} // namespace ZephOnline
