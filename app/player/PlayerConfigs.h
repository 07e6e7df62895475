#pragma once

#include "sdk/singletons/AssetSingleton.h"

#include <vector>

namespace Dodi {

/// Names of the opponents that the game makes up.
class NamesConfig final : public Modules::General::AssetSingleton<NamesConfig> {
public:
    std::vector<std::string> Names;
    std::vector<std::string> Men; // those of the names that are men's
    void Describe(Base::Fields& f) override { FIELDS(f, Names, Men); }
};

/// Avatars that players can choose from.
class AvatarsConfig final : public Modules::General::AssetSingleton<AvatarsConfig> {
public:
    std::vector<std::string> AvatarsRuntimeKeys;
    std::vector<std::string> Women, Men; // avatars that show one, also those that players cannot choose
    /// Returns the avatar of players who haven't chosen one: the first in the list.
    std::string DefaultAvatar() const { return AvatarsRuntimeKeys.empty() ? "" : AvatarsRuntimeKeys.front(); }
    /// Returns the sprite of an avatar. It may be given by its index: "avatar_3" is the fourth one.
    const std::string& SpriteOf(const std::string& avatarId) const;
    void Describe(Base::Fields& f) override { FIELDS(f, AvatarsRuntimeKeys, Women, Men); }
};

} // namespace Dodi
