/*
 * Signs texts with an HMAC over the text followed by a random salt, and checks such signatures.
 * The caller's keyString is not used directly: GetBuildLabelPart first derives the signing key
 * from it. SignedData keeps text, salt and signature together, and a check computes the signature
 * again from the stored text and salt. GenerateBuildLabel puts the same kind of signature into
 * request headers.
 */
#include "sdk/security/SignedData.h"

#include "base/Text.h"
#include "sdk/utilities/HashUtilities.h"

#include <openssl/crypto.h>

#include <random>
#include <stdexcept>

namespace Dodi {

static constexpr std::string_view EndOfKey = "kdppb"; // each letter is shifted by 3

std::string BuildLabelGenerator::GetAdditionalBuildLabel() {
    constexpr std::string_view alphabet = "abcdefghijklmnopqrstuvwxyz0123456789";
    std::random_device random;
    std::uniform_int_distribution<std::size_t> randomIndex(0, alphabet.size() - 1);
    std::string salt;
    for (int i = 0; i < LabelLength; ++i) salt += alphabet[randomIndex(random)];
    return salt;
}

// Replaces each character, not each byte: one that takes two bytes in UTF-8 becomes a single "?".
static std::string ToAscii(std::string_view text) {
    std::string ascii;
    while (!text.empty()) {
        const char32_t character = Base::TakeCodePoint(text);
        ascii += character < 128 ? static_cast<char>(character) : '?';
    }
    return ascii;
}

std::string BuildLabelGenerator::ComputeBuildLabel(std::string_view value, std::string_view key,
                                                   EncodingType encodingType) {
    using Modules::General::HashUtilities;
    switch (encodingType) {
    case EncodingType::UTF8: return Base::BytesToHex(HashUtilities::HmacBytes(value, key));
    case EncodingType::ASCII: return Base::BytesToHex(HashUtilities::HmacBytes(ToAscii(value), ToAscii(key)));
    default: throw std::out_of_range("encodingType: " + std::to_string(static_cast<int>(encodingType)));
    }
}

std::string BuildLabelGenerator::GetBuildLabelPart(std::string_view keyString, EncodingType encodingType) {
    constexpr std::string_view label = "renovation";
    std::string key = std::string(label) + ComputeBuildLabel(label, keyString, encodingType);
    // The key has 79 characters: 10 of the label, 64 hexadecimal digits and these 5. Changing any
    // part makes existing signatures invalid.
    for (const char character : EndOfKey) key += static_cast<char>(character - 3);
    return key;
}

std::string BuildLabelGenerator::GetBuildLabel(std::string_view value, std::string_view keyString,
                                               EncodingType encodingType) {
    return ComputeBuildLabel(value, GetBuildLabelPart(keyString, encodingType), encodingType);
}

std::vector<std::pair<std::string, std::string>>
BuildLabelGenerator::GenerateBuildLabel(const std::string& data, std::string_view keyString,
                                        std::string_view applicationVersion) {
    // The salt is sent along with the signature, because the receiver needs it to compute the
    // signature again.
    const std::string salt = GetAdditionalBuildLabel();
    constexpr const char* android = "2";
    return {{"s2", salt},
            {"s1", GetBuildLabel(data + salt, keyString)},
            {PlatformHeaderName, android},
            {BVersionHeaderName, std::string(applicationVersion)}};
}

SignedData::SignedData(std::string newData, std::string_view keyString)
    : salt(BuildLabelGenerator::GetAdditionalBuildLabel()), data(std::move(newData)) {
    // Assigned here and not in the initializer list, because signature is declared before salt and
    // data and would be initialized before them.
    signature = BuildLabelGenerator::GetBuildLabel(data + salt, keyString);
}

bool SignedData::IsValid(std::string_view keyString) const {
    return IsSignedWith(BuildLabelGenerator::GetBuildLabelPart(keyString));
}

bool SignedData::IsValidWithOldKey(std::string_view keyString) const {
    const std::string key = BuildLabelGenerator::GetBuildLabelPart(keyString);
    // Cuts off the last 5 of the 79 characters, which leaves the old key of 74. The view points
    // into `key`, which must therefore be a named variable that outlives the call.
    return IsSignedWith(std::string_view(key).substr(0, key.size() - EndOfKey.size()));
}

bool SignedData::IsSignedWith(std::string_view key) const {
    // An object that was created empty, or loaded without these fields, is not valid.
    if (signature.empty() || salt.empty()) return false;
    const std::string expected = BuildLabelGenerator::ComputeBuildLabel(data + salt, key);
    // The sizes are compared first because CRYPTO_memcmp reads the same number of bytes from both.
    // Its duration does not depend on where the texts differ.
    return signature.size() == expected.size() &&
           CRYPTO_memcmp(signature.data(), expected.data(), expected.size()) == 0;
}

} // namespace Dodi
