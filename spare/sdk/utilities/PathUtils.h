#pragma once

#include <string>
#include <string_view>

namespace Modules::General::HelperClasses {

/// Paths and addresses as texts, for the older tools beside this one. What comes from outside goes through Files::Inside.
class PathUtils {
public:
    enum class PathPatternType { File = 1, Directory };

    /// Of what was shipped with the game.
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
    /// Unless it is somewhere in it.
    static std::string AppendWebFilePrefix(const std::string& path) { return Prefixed("file://", path); }
    static std::string AppendWebJarPrefix(const std::string& path) { return Prefixed("jar:", path); }

    /// "a/b" of "a/b/c" and of "a/b/c/"; empty when nothing is left.
    static std::string RemoveLastPathComponent(std::string_view path) { return Before('/', path); }
    /// The same with points: empty, too, when there is none.
    static std::string RemovePathExtension(std::string_view path) { return Before('.', path); }
    static std::string ShellString(const std::string& text) { return '"' + text + '"'; }
    /// "a/b/c" of "a//b\c/".
    static std::string ValidatePathSeparators(std::string_view path);

    /// The first below the data that is called so: "configs/ui/*.json". The folders are named in full.
    static std::string FindPathByPattern(std::string_view pathPattern, PathPatternType pathPatternType);
    /// Whether the last folders of a path are these.
    static bool IsDirectoryInDirectoriesPattern(std::string_view directory, std::string_view directoriesPattern);

private:
    static std::string Prefixed(const std::string& prefix, const std::string& path);
    static std::string Before(char separator, std::string_view path);
};

} // namespace Modules::General::HelperClasses
