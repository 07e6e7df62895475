#include "base/Guid.h"

#include "base/Random.h"
#include "base/Text.h"

#include <cinttypes>
#include <cstdio>

namespace Base {

std::string NewGuid() {
    std::string bytes;
    while (bytes.size() < 16) {
        const std::uint64_t randomBits = FreshSeed();
        for (int shift = 0; shift < 64; shift += 8) bytes += static_cast<char>(randomBits >> shift);
    }
    bytes[6] = static_cast<char>((bytes[6] & 0x0f) | 0x40); // these two bytes mark a random GUID (version 4)
    bytes[8] = static_cast<char>((bytes[8] & 0x3f) | 0x80);
    std::string guid = BytesToHex(bytes);
    for (const std::size_t position : {20u, 16u, 12u, 8u}) guid.insert(position, 1, '-');
    return guid;
}

// The first three groups are stored as little-endian numbers, the other two as bytes in the order of the text.

std::optional<Guid> Guid::FromText(const std::string& text) {
    std::uint64_t a, b, c, d, e;
    constexpr const char* format = "%8" SCNx64 "-%4" SCNx64 "-%4" SCNx64 "-%4" SCNx64 "-%12" SCNx64;
    if (!IsGuid(text) || std::sscanf(text.c_str(), format, &a, &b, &c, &d, &e) != 5) return {};
    return Guid{a | b << 32 | c << 48, __builtin_bswap64(d << 48 | e)};
}

std::string Guid::ToText() const {
    const std::uint64_t lastGroups = __builtin_bswap64(B);
    char text[37];
    std::snprintf(text, sizeof text, "%08" PRIx64 "-%04" PRIx64 "-%04" PRIx64 "-%04" PRIx64 "-%012" PRIx64,
                  A & 0xffffffff, A >> 32 & 0xffff, A >> 48, lastGroups >> 48, lastGroups & 0xffffffffffff);
    return text;
}

} // namespace Base
