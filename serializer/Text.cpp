#include "serializer/Text.h"

#include <algorithm>

namespace OrderedSerializer {
namespace {

/// How many bytes from `at` on belong to one character, or to the beginning of one; `isWhole` tells which.
std::size_t CharacterSize(const std::string& text, std::size_t at, bool& isWhole) {
    const auto byte = [&](std::size_t i) { return i < text.size() ? static_cast<unsigned char>(text[i]) : 0u; };
    const unsigned first = byte(at);
    isWhole = first < 0x80;
    if (isWhole || first < 0xC2 || first > 0xF4) return 1;

    // The second byte excludes overlong forms, surrogates and what lies beyond the last character.
    const unsigned low = first == 0xE0 ? 0xA0 : first == 0xF0 ? 0x90 : 0x80;
    const unsigned high = first == 0xED ? 0x9F : first == 0xF4 ? 0x8F : 0xBF;
    if (byte(at + 1) < low || byte(at + 1) > high) return 1;

    const std::size_t size = first < 0xE0 ? 2 : first < 0xF0 ? 3 : 4;
    for (std::size_t i = 2; i < size; ++i)
        if ((byte(at + i) & 0xC0) != 0x80) return i;
    isWhole = true;
    return size;
}

} // namespace

void ReplaceMalformed(std::string& text) {
    if (std::ranges::all_of(text, [](char c) { return (c & 0x80) == 0; })) return;
    std::string sound;
    for (std::size_t at = 0; at < text.size();) {
        bool isWhole;
        const auto size = CharacterSize(text, at, isWhole);
        isWhole ? sound.append(text, at, size) : sound.append("\uFFFD");
        at += size;
    }
    text = std::move(sound);
}

std::string Character(char16_t unit) {
    const auto tail = [](unsigned bits) { return char(0x80 | (bits & 0x3F)); };
    if (unit < 0x80) return {char(unit)};
    if (unit < 0x800) return {char(0xC0 | unit >> 6), tail(unit)};
    if (unit >= 0xD800 && unit < 0xE000) return "\uFFFD"; // half of a character
    return {char(0xE0 | unit >> 12), tail(unit >> 6), tail(unit)};
}

} // namespace OrderedSerializer
