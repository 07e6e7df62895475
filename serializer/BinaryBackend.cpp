#include "serializer/BinaryBackend.h"

#include "base/Guid.h"
#include "base/Text.h"

#include <algorithm>
#include <limits>
#include <stdexcept>

namespace OrderedSerializer {

void BinaryWriter::Grow(std::size_t count) {
    buffer.resize(std::max({std::size_t(1024), buffer.size() * 2, std::bit_ceil(size + count)}));
}

void BinaryWriter::WriteText(const std::string* text) {
    if (!text) return Write(std::int32_t(0));
    if (text->size() >= std::numeric_limits<std::int32_t>::max()) throw std::length_error("The text is too long");
    Write(std::int32_t(text->size() + 1));
    std::copy(text->begin(), text->end(), Extend(text->size()));
}

std::size_t BinaryWriter::BeginSection() {
    const auto start = size;
    Write(std::int32_t(0));
    return start;
}

void BinaryWriter::EndSection(std::size_t start) {
    const auto length = size - start - sizeof(std::int32_t);
    if (length > std::numeric_limits<std::int32_t>::max()) throw std::length_error("The object is too large");
    const auto stored = std::int32_t(length);
    std::memcpy(buffer.data() + start, &stored, sizeof stored);
}

bool BinaryReader::ReadText(std::string& text) {
    const auto stored = Read<std::int32_t>();
    if (stored < 0) throw std::out_of_range("A text of negative length");
    if (stored == 0) return false;
    const auto size = std::size_t(stored) - 1;
    text.assign(reinterpret_cast<const char*>(Take(size)), size);
    const bool isAscii = std::ranges::all_of(text, [](char byte) { return (byte & 0x80) == 0; });
    if (!isAscii) text = Base::ToUtf8(Base::ToUtf16(text)); // replaces invalid characters
    return true;
}

const std::uint8_t* BinaryReader::BeginSection() {
    const auto length = Read<std::int32_t>();
    if (length < 0) throw std::out_of_range("A section of negative length");
    isCut |= std::size_t(length) > Remaining();
    return std::exchange(limit, position + std::min<std::size_t>(length, Remaining()));
}

void BinaryReader::FailAtEnd() { throw std::out_of_range("The data ends too early"); }

std::string_view BinaryReader::GuidAt(const std::uint8_t* at) {
    static constexpr std::uint8_t guidHeader[] = {0, 37, 0, 0, 0}; // 0 (a Guid follows), then its length plus one
    if (std::memcmp(at + 2, guidHeader, sizeof guidHeader) != 0) return {};
    const std::string_view text(reinterpret_cast<const char*>(at + 7), 36);
    return Base::IsGuid(text) ? text : std::string_view();
}

} // namespace OrderedSerializer
