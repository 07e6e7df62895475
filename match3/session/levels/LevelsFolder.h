#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace Puzzle::HierarchicalDB {
class DirNode;
}

namespace Puzzle::Match3 {

/// Preference with the folder of levels that a developer has chosen on this device, for the editor and the game.
inline constexpr std::string_view LevelRepositoryFolderKey = "EDITOR_LEVEL_REPOSITORY";

/// Returns the chosen folder, or none if it can't be reached now. Forgets a folder that no longer exists.
std::optional<std::string> FindLevelRepositoryFolder();

/// Default folder of the level editor, for developers who have not chosen one. It stores only differences from the
/// shipped levels.
std::string DefaultEditorFolder();

/// Folder that the level editor works in: the chosen folder, or DefaultEditorFolder().
std::string EditorFolder();

/// Opens a folder of levels. For DefaultEditorFolder() the result shows all shipped levels, with the changes and
/// deletions from that folder.
std::shared_ptr<HierarchicalDB::DirNode> OpenLevels(const std::string& folder);

} // namespace Puzzle::Match3
