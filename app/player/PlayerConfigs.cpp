/*
 * Turns the id of an avatar into the name of its sprite, reading ids such as "avatar_3" as an
 * index into the configured list.
 */
#include "app/player/PlayerConfigs.h"

#include "base/Text.h"

namespace Dodi {

const std::string& AvatarsConfig::SpriteOf(const std::string& avatarId) const {
    constexpr std::string_view numbered = "avatar_";
    if (!avatarId.starts_with(numbered)) return avatarId;
    const auto number = Base::ParseNumber<std::uint32_t>(std::string_view(avatarId).substr(numbered.size()));
    // Without a valid index the result refers to the argument itself, so the caller must keep that
    // string alive.
    return number && *number < AvatarsRuntimeKeys.size() ? AvatarsRuntimeKeys[*number] : avatarId;
}

} // namespace Dodi
