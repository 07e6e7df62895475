/*
 * Packs text in two formats and unpacks it again. The LZF half replaces repeated bytes by
 * references to earlier ones and can write the result as hexadecimal text; the gzip half puts the
 * original length in front of the compressed stream. Unpacking compares the stated lengths and
 * distances with the bytes at hand and returns nothing if they don't fit.
 */
#include "online/network/Packing.h"

#include "base/Text.h"
#include "engine/files/Files.h"

#include <algorithm>
#include <unordered_map>
#include <utility>

namespace ZephOnline {

namespace {

using Byte = unsigned char;

// Format: a control byte below 32 is followed by that number of bytes plus one. Any other control byte begins a
// reference to earlier bytes: 3 bits for the length (if 7, the next byte is added to it), and 13 bits for the distance.
constexpr std::size_t MaxRun = 32, MaxDistance = 8192, MinReference = 3, MaxReference = 264;
// The added byte holds up to 255. With these 7 and the 2 that the stored length leaves out, that
// makes the 264 of MaxReference.
constexpr unsigned ExtendedLength = 7;

void AddRuns(std::string& packed, std::string_view bytes) {
    for (; !bytes.empty(); bytes.remove_prefix(std::min(MaxRun, bytes.size()))) {
        const std::string_view run = bytes.substr(0, MaxRun);
        packed += static_cast<char>(run.size() - 1);
        packed += run;
    }
}

} // namespace

// Looks up the last place with the same three bytes and extends the match as far as it goes. In
// "abcabcabc", position 3 matches position 0 with length 6 and distance 3, so the result is the
// bytes 2, a, b, c, 128, 2.
std::string LZFCompression::Compress(std::string_view bytes) {
    std::string packed;
    std::unordered_map<std::string_view, std::size_t> lastSeen; // position of the last occurrence of three bytes
    std::size_t position = 0, written = 0;
    while (position + MinReference <= bytes.size()) {
        const auto [seen, isNew] = lastSeen.try_emplace(bytes.substr(position, MinReference), position);
        // A new entry already holds the current position, so only isNew tells it from a real
        // match.
        const std::size_t earlier = std::exchange(seen->second, position);
        if (isNew || position - earlier > MaxDistance) {
            ++position;
            continue;
        }
        std::size_t length = MinReference;
        while (length < MaxReference && position + length < bytes.size() &&
               bytes[earlier + length] == bytes[position + length])
            ++length;
        AddRuns(packed, bytes.substr(written, position - written));
        // A match has at least 3 bytes, so code is at least 1 and the control byte at least 32,
        // which keeps it apart from a run.
        const auto distance = static_cast<unsigned>(position - earlier - 1), code = static_cast<unsigned>(length - 2);
        packed += static_cast<char>((std::min(code, ExtendedLength) << 5) | (distance >> 8));
        if (code >= ExtendedLength) packed += static_cast<char>(code - ExtendedLength);
        packed += static_cast<char>(distance);
        position += length;
        written = position;
    }
    AddRuns(packed, bytes.substr(written));
    return packed;
}

std::optional<std::string> LZFCompression::Decompress(std::string_view packed) {
    std::string bytes;
    std::size_t position = 0;
    const auto next = [&] { return static_cast<Byte>(packed[position++]); };
    while (position < packed.size()) {
        const unsigned control = next();
        if (control < MaxRun) {
            if (packed.size() - position <= control) return {};
            bytes += packed.substr(position, control + 1);
            position += control + 1;
            continue;
        }
        unsigned length = control >> 5;
        if (packed.size() - position < (length == ExtendedLength ? 2 : 1)) return {};
        // The added length byte comes before the low byte of the distance, so this must be read
        // first.
        if (length == ExtendedLength) length += next();
        const std::size_t distance = ((control & 31) << 8) + next() + 1;
        if (distance > bytes.size()) return {};
        for (length += 2; length > 0; --length) bytes += bytes[bytes.size() - distance]; // may overlap
    }
    return bytes;
}

std::string LZFCompression::CompressToText(std::string_view text) {
    return Base::Upper(Base::BytesToHex(Compress(text)));
}

std::optional<std::string> LZFCompression::DecompressText(std::string_view hexadecimal) {
    const auto packed = Base::BytesFromHex(hexadecimal);
    return packed ? Decompress(*packed) : std::nullopt;
}

std::string GZIPCompression::CompressString(std::string_view text) {
    std::string packed;
    // Lowest byte first: a length of 300 becomes 44, 1, 0, 0.
    for (int shift = 0; shift < 32; shift += 8) packed += static_cast<char>(text.size() >> shift);
    return packed + Engine::Pack(text, Engine::Packing::Gzip);
}

std::optional<std::string> GZIPCompression::DecompressToString(std::string_view packed) {
    if (packed.size() < 4) return {};
    std::size_t size = 0;
    for (std::size_t i = 0; i < 4; ++i) size |= std::size_t(static_cast<Byte>(packed[i])) << (8 * i);
    auto text = size > MaxBytes ? std::nullopt : Engine::Unpack(packed.substr(4), MaxBytes);
    // A stream shorter than the stated length counts as damaged; a longer one is cut to it.
    if (!text || text->size() < size) return {};
    text->resize(size);
    return text;
}

bool HasTooManyValues(std::string_view json) {
    constexpr std::ptrdiff_t maxValues = 300'000;
    // Counts commas instead of parsing, so those inside strings count too.
    return std::ranges::count(json, ',') > maxValues;
}

} // namespace ZephOnline
