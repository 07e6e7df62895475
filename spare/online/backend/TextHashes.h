#pragma once

#include "base/Text.h"
#include "engine/content/JsonFields.h"
#include "sdk/utilities/HashUtilities.h"

#include <unordered_map>

namespace ZephOnline {

/// SHA-256 as hexadecimal text.
struct HashGen {
    /// Returns the hash in upper case.
    static std::string GetHash(std::string_view text) { return Base::Upper(GetHash2(text)); }
    /// Returns the hash in lower case.
    static std::string GetHash2(std::string_view text) { return Modules::General::HashUtilities::Sha256Hash(text); }
    /// Returns the hash of the value's JSON, in lower case.
    template <class T>
    static std::string GetObjectHash2(const T& value) {
        return GetHash2(Engine::ToJson(value).ToText());
    }
};

/// Calculates the hash of each text only once.
class StringHashCache {
public:
    const std::string& GetHash(const std::string& text) {
        const auto [entry, isNew] = hashes.try_emplace(text);
        if (isNew) entry->second = HashGen::GetHash2(text);
        return entry->second;
    }
    template <class Texts>
    void Precalculate(const Texts& texts) {
        for (const auto& text : texts) GetHash(text);
    }

private:
    std::unordered_map<std::string, std::string> hashes;
};

} // namespace ZephOnline
