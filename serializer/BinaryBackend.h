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

/// Writes the compact binary format: numbers as they are in memory, texts and sections with their length before them.
class BinaryWriter {
public:
    template <class T>
    void Write(T value) {
        std::memcpy(Extend(sizeof value), &value, sizeof value);
    }
    void WriteText(const std::string* text); // may be null

    /// Begins a section, which a reader can skip. Its end must be marked by EndSection(), with the returned value.
    std::size_t BeginSection();
    void EndSection(std::size_t start);

    /// Returns all written bytes. They are valid until the next write.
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

/// Reads the format of BinaryWriter without copying the bytes. Never reads past the end of the innermost open section.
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
    /// Reads a text. Returns false for a null text. Invalid characters are replaced.
    bool ReadText(std::string& text);

    /// Enters a section. EndSection(), called with the returned value, skips its rest and returns to the outer section.
    const std::uint8_t* BeginSection();
    void EndSection(const std::uint8_t* outer) {
        position = limit;
        limit = outer;
    }
    /// Returns and clears a flag that means that the data was cut off: a section was longer than the rest of the outer
    /// one.
    bool TakeCutFlag() { return std::exchange(isCut, false); }

    /// Returns the number of bytes left in the innermost open section.
    std::size_t Remaining() const { return limit - position; }

    /// Searches the rest of this section for class definitions, which are the number of a class and its Guid. Calls
    /// `found(number, guid)` for each, also for texts that only look like one.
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
