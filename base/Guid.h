#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>

namespace Base {

/// Returns a new random GUID: 36 characters, lower-case hexadecimal digits in groups of 8-4-4-4-12.
std::string NewGuid();

/// Whether the text has the form of a GUID. Upper-case letters are accepted.
constexpr bool IsGuid(std::string_view text) {
    if (text.size() != 36) return false;
    for (std::size_t i = 0; i < text.size(); ++i) {
        const char c = text[i];
        const bool isDigit = (c >= '0' && c <= '9') || (c >= 'a' && c <= 'f') || (c >= 'A' && c <= 'F');
        const bool isHyphen = i == 8 || i == 13 || i == 18 || i == 23;
        if (isHyphen ? c != '-' : !isDigit) return false;
    }
    return true;
}

/// GUID in 16 bytes, for records that hold many of them.
struct Guid {
    std::uint64_t A = 0, B = 0; // the stored bytes, as two little-endian numbers

    /// Empty if the text is no GUID.
    static std::optional<Guid> FromText(const std::string& text);
    std::string ToText() const;

    friend constexpr bool operator==(const Guid&, const Guid&) = default;

    void Serialize(auto& serializer) { serializer.AddAny(A, B); }
};

} // namespace Base

template <>
struct std::hash<Base::Guid> {
    std::size_t operator()(const Base::Guid& guid) const { return guid.A ^ (guid.B * 0x9e3779b97f4a7c15); }
};
