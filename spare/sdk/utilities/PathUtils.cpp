/*
 * Builds and takes apart paths as plain text, and searches the content folder for a file or
 * folder. Most functions only transform their arguments; FindPathByPattern also reads the disk. It
 * normalizes the pattern, splits it into a name and folders, and compares both with each entry
 * below the content folder.
 */
#include "spare/sdk/utilities/PathUtils.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "sdk/log/CustomDebug.h"

#include <filesystem>
#include <fnmatch.h>

namespace Modules::General::HelperClasses {

std::string PathUtils::GetDataRoot() { return Engine::App().settings.contentFolder; }

std::string PathUtils::GetStreamingAssetsFile(const std::string& fileName, const std::string& extension) {
    const std::string path = AppendPathComponent(GetDataRoot(), fileName);
    return extension.empty() ? path : AppendPathExtension(path, extension);
}

std::string PathUtils::AppendPathComponent(const std::string& path, const std::string& component) {
    // The operator adds a separator where one is needed. An absolute component replaces `path`
    // instead of extending it.
    return (std::filesystem::path(path) / component).string();
}

std::string PathUtils::WithPrefix(const std::string& prefix, const std::string& path) {
    return path.find(prefix) == path.npos ? prefix + path : path;
}

std::string PathUtils::PathBefore(char separator, std::string_view path) {
    // Starting at the last character but one skips a separator at the end: in "a/b/" the search
    // begins at "b" and finds index 1, which leaves "a". The size check keeps the subtraction from
    // wrapping around.
    const auto position = path.size() > 1 ? path.rfind(separator, path.size() - 2) : path.npos;
    return std::string(position == path.npos ? "" : path.substr(0, position));
}

std::string PathUtils::ValidatePathSeparators(std::string_view path) {
    std::string valid;
    for (const char c : path) {
        const bool isSeparator = c == '/' || c == '\\';
        // Writes a separator only behind another character, so runs shrink to one and a leading
        // one disappears: "/a//b" becomes "a/b". At most one can then remain at the end.
        if (!isSeparator || (!valid.empty() && valid.back() != '/')) valid += isSeparator ? '/' : c;
    }
    if (valid.ends_with('/')) valid.pop_back();
    return valid;
}

std::string PathUtils::FindPathByPattern(std::string_view pathPattern, PathPatternType pathPatternType) {
    const std::string pattern = ValidatePathSeparators(pathPattern);
    if (pattern.empty()) return {};
    const bool isFile = pathPatternType == PathPatternType::File;
    if (!isFile && pathPatternType != PathPatternType::Directory) {
        CustomDebug::LogWarning("Unknown path pattern type!");
        return {};
    }
    const std::string name = pattern.substr(pattern.rfind('/') + 1);
    const std::string folders = isFile ? RemoveLastPathComponent(pattern) : pattern;

    std::string result;
    for (auto& entry : std::filesystem::recursive_directory_iterator(GetDataRoot())) {
        const std::string path = entry.path().string(), folder = isFile ? entry.path().parent_path().string() : path;
        if (entry.is_directory() == isFile || fnmatch(name.c_str(), entry.path().filename().c_str(), 0) != 0) continue;
        if (!IsDirectoryInDirectoriesPattern(folder, folders)) continue;
        // After the first match the search goes on just to warn about a second. Which of them
        // comes first depends on the directory order, which the standard leaves open.
        if (!result.empty()) {
            CustomDebug::LogWarning("Found multiple paths with pattern: " + pattern +
                                    ". It may leads to inconsistent results!");
            break;
        }
        result = path;
    }
    return result;
}

bool PathUtils::IsDirectoryInDirectoriesPattern(std::string_view directory, std::string_view directoriesPattern) {
    // The added separators make whole folder names match: "a/configs" ends with "configs", but not
    // with "figs". They also let a directory match that equals the pattern.
    return directoriesPattern.empty() ||
           ('/' + std::string(directory)).ends_with('/' + std::string(directoriesPattern));
}

} // namespace Modules::General::HelperClasses
