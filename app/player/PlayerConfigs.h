#pragma once

#include "sdk/singletons/AssetSingleton.h"

#include <vector>

namespace Dodi {

/// Names of the opponents that the game makes up.
class NamesConfig final : public Modules::General::AssetSingleton<NamesConfig> {
public:
    std::vector<std::string> Names;
    void Describe(Base::Fields& f) override { FIELDS(f, Names); }
};

/// Avatars that players can choose from.
class AvatarsConfig final : public Modules::General::AssetSingleton<AvatarsConfig> {
public:
    std::vector<std::string> AvatarsRuntimeKeys;
    /// Returns the avatar of players who haven't chosen one: the fifth, or the first of a shorter list.
    std::string DefaultAvatar() const {
        const auto& keys = AvatarsRuntimeKeys;
        return keys.empty() ? "" : keys[keys.size() > 4 ? 4 : 0];
    }
    void Describe(Base::Fields& f) override { FIELDS(f, AvatarsRuntimeKeys); }
};

} // namespace Dodi
