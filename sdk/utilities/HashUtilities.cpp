/*
 * Computes digests with OpenSSL, and one simple hash of its own. The MD5, SHA1 and SHA256 methods
 * share Hash(), which returns hexadecimal text, while SHA256HMAC() writes the bytes of HmacBytes()
 * as Base64. Interleaved() uses plain integer arithmetic and is not cryptographic.
 */
#include "sdk/utilities/HashUtilities.h"

#include "base/Text.h"
#include "engine/files/Base64.h"

#include <openssl/evp.h>
#include <openssl/hmac.h>

#include <stdexcept>

namespace Modules::General {

std::string HashUtilities::Hash(std::string_view data, std::string_view salt, const std::string& algorithm) {
    const EVP_MD* const digestType = EVP_get_digestbyname(algorithm.c_str());
    if (!digestType) throw std::invalid_argument("Unknown digest algorithm: " + algorithm);
    // The salt goes behind the data; another order would change the resulting hashes.
    const std::string salted = std::string(data).append(salt);
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned size = 0;
    EVP_Digest(salted.data(), salted.size(), digest, &size, digestType, nullptr);
    return Base::BytesToHex({reinterpret_cast<const char*>(digest), size});
}

std::string HashUtilities::Md5Hash(std::string_view data, std::string_view salt) { return Hash(data, salt, "MD5"); }

std::string HashUtilities::Sha1Hash(std::string_view data, std::string_view salt) { return Hash(data, salt, "SHA1"); }

std::string HashUtilities::Sha256Hash(std::string_view data, std::string_view salt) {
    return Hash(data, salt, "SHA256");
}

std::string HashUtilities::SHA256HMAC(std::string_view text, std::string_view key) {
    return Engine::ToBase64(HmacBytes(text, key));
}

std::string HashUtilities::HmacBytes(std::string_view text, std::string_view key) {
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned size = 0;
    HMAC(EVP_sha256(), key.data(), static_cast<int>(key.size()), reinterpret_cast<const unsigned char*>(text.data()),
         text.size(), digest, &size);
    // These are raw bytes, 32 for SHA-256, and can include zeros, so the length is passed
    // explicitly.
    return {reinterpret_cast<const char*>(digest), size};
}

std::uint32_t HashUtilities::Interleaved(std::u16string_view text, std::uint32_t start) {
    std::uint32_t halves[] = {start, start};
    // Even positions feed the first half, odd ones the second. With start 1, "ab" gives 33 ^ 97 =
    // 64 and 33 ^ 98 = 67. Overflow wraps modulo 2^32 and is part of the result.
    for (std::size_t i = 0; i < text.size(); ++i) halves[i % 2] = (halves[i % 2] * 33) ^ text[i];
    return halves[0] + halves[1] * 1566083941;
}

} // namespace Modules::General
