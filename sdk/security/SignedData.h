#pragma once

#include "base/Fields.h"

#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Dodi {

/// Signatures by which the game knows what it has written itself: saved files, and requests to its own services. Who
/// checks them needs the same key string, which is a setting.
class BuildLabelGenerator {
public:
    /// Of salts and of signatures.
    static constexpr int LabelLength = 65, FinalLabelLength = 64;
    static constexpr const char *PlatformHeaderName = "platform", *BVersionHeaderName = "bver";
    /// How texts are signed. In ASCII each letter that it lacks is a "?".
    enum class EncodingType { None = 0, ASCII = 1, UTF8 = 2 };

    /// A new salt, of small letters and digits.
    static std::string GetAdditionalBuildLabel();

    /// HMAC-SHA256 in hexadecimal, with small letters.
    static std::string ComputeBuildLabel(std::string_view value, std::string_view key,
                                         EncodingType encodingType = EncodingType::UTF8);
    /// The key that belongs to a key string. It is text, too, so that other systems can form it.
    static std::string GetBuildLabelPart(std::string_view keyString, EncodingType encodingType = EncodingType::UTF8);
    /// The signature under that key.
    static std::string GetBuildLabel(std::string_view value, std::string_view keyString,
                                     EncodingType encodingType = EncodingType::UTF8);

    /// What a signed request says in its headers.
    static std::vector<std::pair<std::string, std::string>>
    GenerateBuildLabel(const std::string& data, std::string_view keyString, std::string_view applicationVersion);
};

/// A text that shows whether somebody else has changed it.
class SignedData {
public:
    SignedData() = default;
    SignedData(std::string data, std::string_view keyString);

    bool IsValid(std::string_view keyString) const;
    /// For older versions of the game, which signed with a key that lacked its end.
    bool WasValid(std::string_view keyString) const;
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
