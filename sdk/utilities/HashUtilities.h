#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace Modules::General {

/// Hashes of texts and bytes.
class HashUtilities {
public:
    /// Returns lower-case hexadecimal digits. The salt is appended to the data. `algorithm` is a name such as "SHA512";
    /// unknown names throw.
    static std::string Hash(std::string_view data, std::string_view salt, const std::string& algorithm);
    static std::string Md5Hash(std::string_view data, std::string_view salt = {});
    static std::string Sha1Hash(std::string_view data, std::string_view salt = {});
    static std::string Sha256Hash(std::string_view data, std::string_view salt = {});
    /// Returns Base64.
    static std::string SHA256HMAC(std::string_view text, std::string_view key);
    /// Returns the raw bytes of the HMAC with SHA-256.
    static std::string HmacBytes(std::string_view text, std::string_view key);
    /// Fast 32-bit hash that is not secure. Characters at even and odd positions are hashed separately.
    static std::uint32_t Interleaved(std::u16string_view text, std::uint32_t start);
};

} // namespace Modules::General
