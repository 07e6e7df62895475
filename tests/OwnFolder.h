#pragma once

#include <filesystem>
#include <set>
#include <string>
#include <unistd.h>

/// Returns a path for temporary files that no other running process uses. The first call with each name deletes what a
/// killed run may have left there.
inline std::string OwnFolder(const std::string& name) {
    static std::set<std::string> knownPaths;
    std::string path = std::filesystem::temp_directory_path() / (name + "-" + std::to_string(getpid()));
    if (knownPaths.insert(path).second) std::filesystem::remove_all(path);
    return path;
}
