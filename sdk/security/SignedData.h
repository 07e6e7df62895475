#pragma once

#include "base/Fields.h"

#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Dodi {

/// Signatures for saved files, and for requests to the game's own servers, so that changes by others are detected.
/// Signing and checking need the same `keyString`, which is a setting (TargetSettings::saveKey for saves).
class BuildLabelGenerator {
public:
    /// Lengths of salts and of signatures.
    static constexpr int LabelLength = 65, FinalLabelLength = 64;
    static constexpr const char *PlatformHeaderName = "platform", *BVersionHeaderName = "bver";
    /// Encoding in which texts are signed. ASCII replaces all other characters by "?".
    enum class EncodingType { None = 0, ASCII = 1, UTF8 = 2 };

    /// Returns a new salt of lower-case letters and digits.
    static std::string GetAdditionalBuildLabel();

    /// Returns the HMAC-SHA256 in lower-case hexadecimal digits.
    static std::string ComputeBuildLabel(std::string_view value, std::string_view key,
                                         EncodingType encodingType = EncodingType::UTF8);
    /// Derives the key for signing from a `keyString`. The key is a text, so that other systems can derive it, too.
    static std::string GetBuildLabelPart(std::string_view keyString, EncodingType encodingType = EncodingType::UTF8);
    /// Returns the signature of `value`, with the key derived from `keyString`.
    static std::string GetBuildLabel(std::string_view value, std::string_view keyString,
                                     EncodingType encodingType = EncodingType::UTF8);

    /// Returns the headers of a signed request.
    static std::vector<std::pair<std::string, std::string>>
    GenerateBuildLabel(const std::string& data, std::string_view keyString, std::string_view applicationVersion);
};

/// Text with a signature, which shows whether someone else has changed the text.
class SignedData {
public:
    SignedData() = default;
    SignedData(std::string data, std::string_view keyString);

    bool IsValid(std::string_view keyString) const;
    /// Accepts signatures of old versions of the game, whose key lacked the last letters.
    bool IsValidWithOldKey(std::string_view keyString) const;
    const std::string& Data() const { return data; }

    void Describe(Base::Fields& f) {
        f("s1", signature)("s2", salt);
        FIELDS(f, data);
    }

private:
    bool IsSignedWith(std::string_view key) const;

    std::string signature, salt, data;
};

} // namespace Dodi
