#pragma once

#include <algorithm>
#include <bit>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace OrderedSerializer {

static_assert(std::endian::native == std::endian::little, "stored numbers are little-endian");

/// The compact form: numbers as they lie in memory, texts and sections behind their length.
class BinaryWriter {
public:
    template <class T>
    void Write(T value) {
        std::memcpy(Extend(sizeof value), &value, sizeof value);
    }
    void WriteText(const std::string* text); // may be null

    /// Everything up to the matching `EndSection(start)` can be skipped by a reader.
    std::size_t BeginSection();
    void EndSection(std::size_t start);

    /// What has been written. Valid until more is.
    std::span<const std::uint8_t> Bytes() const { return {buffer.data(), size}; }
    void Clear() { size = 0; }

private:
    std::uint8_t* Extend(std::size_t count) {
        if (buffer.size() - size < count) Grow(count);
        return buffer.data() + std::exchange(size, size + count);
    }
    void Grow(std::size_t count);

    std::vector<std::uint8_t> buffer;
    std::size_t size = 0;
};

/// Reads what BinaryWriter has written, in place, and never past the end of the innermost open section, nor past that
/// of the bytes.
class BinaryReader {
public:
    explicit BinaryReader(std::span<const std::uint8_t> bytes)
        : position(bytes.data()), limit(bytes.data() + bytes.size()) {}

    template <class T>
    T Read() {
        T value;
        std::memcpy(&value, Take(sizeof value), sizeof value);
        return value;
    }
    /// False for a null text. Malformed characters are replaced.
    bool ReadText(std::string& text);

    /// Answers what `EndSection` needs to open the outer section again.
    const std::uint8_t* BeginSection();
    void EndSection(const std::uint8_t* outer) {
        position = limit;
        limit = outer;
    }
    /// Whether a section has reached past the one around it since this was asked last, as where the end was cut off.
    bool WasCut() { return std::exchange(isCut, false); }

    /// Bytes left in the innermost open section.
    std::size_t Remaining() const { return limit - position; }

    /// Calls `found(index, guid)` for each class that is named for the first time in the rest of this section.
    template <class Found>
    void FindClasses(Found&& found) const {
        for (auto at = position; limit - at >= classNameSize; ++at)
            if (const auto guid = GuidAt(at); !guid.empty()) found(std::int16_t(at[0] | at[1] << 8), guid);
    }

private:
    static constexpr std::ptrdiff_t classNameSize = 2 + 1 + 4 + 36;

    const std::uint8_t* Take(std::size_t count) {
        if (Remaining() < count) FailAtEnd();
        return std::exchange(position, position + count);
    }
    [[noreturn]] static void FailAtEnd();
    static std::string_view GuidAt(const std::uint8_t* at);

    const std::uint8_t* position;
    const std::uint8_t* limit;
    bool isCut = false;
};

} // namespace OrderedSerializer
