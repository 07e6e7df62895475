#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace Modules::General {

/// Digests of texts and bytes.
class HashUtilities {
public:
    /// In hexadecimal, with small letters. The salt follows the data. Algorithms have names such as "SHA512"; one that
    /// nobody knows throws.
    static std::string Hash(std::string_view data, std::string_view salt, const std::string& algorithm);
    static std::string Md5Hash(std::string_view data, std::string_view salt = {});
    static std::string Sha1Hash(std::string_view data, std::string_view salt = {});
    static std::string Sha256Hash(std::string_view data, std::string_view salt = {});
    /// In Base64.
    static std::string SHA256HMAC(std::string_view text, std::string_view key);
    /// The same as it is.
    static std::string HmacBytes(std::string_view text, std::string_view key);
    /// A quick one, of every other character in turn.
    static std::uint32_t Interleaved(std::u16string_view text, std::uint32_t start);
};

} // namespace Modules::General
