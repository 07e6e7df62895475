#pragma once

#include <bit>
#include <cstdint>
#include <cstring>
#include <vector>

namespace Engine {

/// Hash of everything that a picture is made of. If two hashes are equal, so are the pictures.
class ContentHash {
public:
    void Add(std::uint64_t value) { number = std::rotl((number ^ value) * 0x9E3779B97F4A7C15u, 29); }
    /// For types without gaps between their members, such as vectors and colours.
    template <class T>
    void AddBytes(const T* first, std::size_t count) {
        static_assert(sizeof(T) % 4 == 0 && std::is_trivially_copyable_v<T>);
        const auto* const bytes = reinterpret_cast<const char*>(first);
        const std::size_t size = count * sizeof(T), roundedSize = size / 8 * 8;
        for (std::size_t i = 0; i < roundedSize; i += 8) {
            std::uint64_t value;
            std::memcpy(&value, bytes + i, sizeof value);
            Add(value);
        }
        std::uint32_t last = 0;
        if (roundedSize < size) std::memcpy(&last, bytes + roundedSize, sizeof last);
        Add(last);
    }
    template <class T>
    void AddBytes(const T& value) {
        AddBytes(&value, 1);
    }
    template <class T>
    void AddBytes(const std::vector<T>& values) {
        AddBytes(values.data(), values.size());
    }

    std::uint64_t Number() const { return number; }

private:
    std::uint64_t number = 0;
};

} // namespace Engine
