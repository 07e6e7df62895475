#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace Puzzle::HierarchicalDB {
class DirNode;
}

namespace Puzzle::Match3 {

/// The preference with the folder of levels that a developer has chosen on this device, for the editor and for the
/// game.
inline constexpr std::string_view LevelRepositoryFolderKey = "EDITOR_LEVEL_REPOSITORY";

/// None when there is no such choice. A folder that has gone is forgotten.
std::optional<std::string> FindLevelRepositoryFolder();

/// Where developers work who have not chosen a folder. It keeps only what they have changed.
std::string OwnLevelsFolder();

/// What the editor shows: the chosen folder, or that one.
std::string LevelsInWork();

/// The levels of the folder. With the own one they are those of the game, as its updates bring them, but for what is
/// changed or thrown away there.
std::shared_ptr<HierarchicalDB::DirNode> OpenLevels(const std::string& folder);

} // namespace Puzzle::Match3
