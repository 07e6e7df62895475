/*
 * Chooses the folder that levels are read from and opens it. A folder kept in the preferences
 * takes precedence over the default one, and only the default one is layered over the shipped
 * levels. A chosen folder is opened alone.
 */
#include "match3/session/levels/LevelsFolder.h"

#include "engine/app/Application.h"
#include "engine/files/Files.h"
#include "engine/files/Preferences.h"
#include "match3/session/levels/FileSystemDB.h"

#include <filesystem>

namespace Puzzle::Match3 {

std::optional<std::string> FindLevelRepositoryFolder() {
    auto& preferences = Engine::App().preferences;
    const std::string folder = preferences.GetText(LevelRepositoryFolderKey);
    if (folder.empty()) return {};
    std::error_code error;
    const auto kind = std::filesystem::status(folder, error).type();
    if (kind == std::filesystem::file_type::directory) return folder;
    const bool isUnreachable = kind == std::filesystem::file_type::none; // a network drive may come back
    if (!isUnreachable) preferences.Delete(LevelRepositoryFolderKey);
    return {};
}

std::string DefaultEditorFolder() { return Engine::App().settings.dataFolder + "/levels"; }

std::string EditorFolder() { return FindLevelRepositoryFolder().value_or(DefaultEditorFolder()); }

std::shared_ptr<HierarchicalDB::DirNode> OpenLevels(const std::string& folder) {
    using namespace HierarchicalDB;
    std::error_code error;
    // The text comparison comes first because equivalent() gives false when a path doesn't exist,
    // as the default folder may not before its first use. equivalent() then recognizes other
    // spellings of that folder, such as a path through a link.
    if (folder != DefaultEditorFolder() && !std::filesystem::equivalent(folder, DefaultEditorFolder(), error))
        return OpenFolder(folder);
    Engine::Files::MakeFolder(folder);
    return OpenLayered(OpenFolder(Engine::App().settings.contentFolder + "/levels"), OpenFolder(folder));
}

} // namespace Puzzle::Match3
