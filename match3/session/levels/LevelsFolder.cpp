#include "match3/session/levels/LevelsFolder.h"

#include "engine/app/Application.h"
#include "engine/files/Preferences.h"

#include <filesystem>

namespace Puzzle::Match3 {

std::optional<std::string> FindLevelRepositoryFolder() {
    auto& preferences = Engine::App().preferences;
    const std::string folder = preferences.GetText(LevelRepositoryFolderKey);
    if (folder.empty()) return {};
    if (std::filesystem::is_directory(folder)) return folder;
    preferences.Delete(LevelRepositoryFolderKey);
    return {};
}

} // namespace Puzzle::Match3
