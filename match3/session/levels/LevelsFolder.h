#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace Puzzle::Match3 {

/// The preference with the folder of levels that a developer has chosen on this device, for the editor and for the
/// game.
inline constexpr std::string_view LevelRepositoryFolderKey = "EDITOR_LEVEL_REPOSITORY";

/// None when there is no such choice. A folder that has gone is forgotten.
std::optional<std::string> FindLevelRepositoryFolder();

} // namespace Puzzle::Match3
