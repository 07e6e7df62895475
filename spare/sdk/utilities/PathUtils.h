#pragma once

#include <string>
#include <string_view>

namespace Modules::General::HelperClasses {

/// Functions for paths and addresses, for the old tools in this folder. Names that come from outside must be checked
/// with Files::Inside().
class PathUtils {
public:
    enum class PathPatternType { File = 1, Directory };

    /// Returns the content folder.
    static std::string GetDataRoot();
    static std::string GetStreamingAssetsFile(const std::string& fileName, const std::string& extension = {});
    static std::string GetStreamingAssetsCsv(const std::string& fileName) {
        return GetStreamingAssetsFile(fileName, "csv");
    }
    static std::string GetStreamingAssetsPng(const std::string& fileName) {
        return GetStreamingAssetsFile(fileName, "png");
    }
    static std::string GetStreamingAssetsCaf(const std::string& fileName) {
        return GetStreamingAssetsFile(fileName, "caf");
    }

    static std::string AppendPathComponent(const std::string& path, const std::string& component);
    static std::string AppendPathExtension(const std::string& path, const std::string& extension) {
        return path + "." + extension;
    }
    /// These two add a prefix, unless the path contains it already.
    static std::string AppendWebFilePrefix(const std::string& path) { return WithPrefix("file://", path); }
    static std::string AppendWebJarPrefix(const std::string& path) { return WithPrefix("jar:", path); }

    /// "a/b/c" and "a/b/c/" become "a/b"; "a" becomes "".
    static std::string RemoveLastPathComponent(std::string_view path) { return PathBefore('/', path); }
    /// Returns the path without its extension, or an empty text if there is no dot in it.
    static std::string RemovePathExtension(std::string_view path) { return PathBefore('.', path); }
    static std::string ShellString(const std::string& text) { return '"' + text + '"'; }
    /// "a//b\c/" becomes "a/b/c".
    static std::string ValidatePathSeparators(std::string_view path);

    /// Returns the first path below the content folder that matches, for example "configs/ui/*.json". Only the name of
    /// a file can have wildcards, not its folders.
    static std::string FindPathByPattern(std::string_view pathPattern, PathPatternType pathPatternType);
    /// Whether `directory` ends with the folders of the pattern.
    static bool IsDirectoryInDirectoriesPattern(std::string_view directory, std::string_view directoriesPattern);

private:
    static std::string WithPrefix(const std::string& prefix, const std::string& path);
    /// Returns the part before the last separator, or an empty text. A separator at the very end does not count.
    static std::string PathBefore(char separator, std::string_view path);
};

} // namespace Modules::General::HelperClasses
