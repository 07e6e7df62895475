#pragma once

#include "base/Text.h"
#include "engine/content/JsonFields.h"
#include "sdk/utilities/HashUtilities.h"

#include <unordered_map>

namespace ZephOnline {

/// SHA-256 in hexadecimal.
struct HashGen {
    /// With capital letters.
    static std::string GetHash(std::string_view text) { return Base::Upper(GetHash2(text)); }
    /// With small ones.
    static std::string GetHash2(std::string_view text) { return Modules::General::HashUtilities::Sha256Hash(text); }
    /// Of its JSON.
    template <class T>
    static std::string GetObjectHash2(const T& value) {
        return GetHash2(Engine::ToJson(value).ToText());
    }
};

/// Works the hash of each text out once.
class StringHashCache {
public:
    const std::string& GetHash(const std::string& text) {
        const auto [known, isNew] = hashes.try_emplace(text);
        if (isNew) known->second = HashGen::GetHash2(text);
        return known->second;
    }
    template <class Texts>
    void Precalculate(const Texts& texts) {
        for (const auto& text : texts) GetHash(text);
    }

private:
    std::unordered_map<std::string, std::string> hashes;
};

} // namespace ZephOnline
