#pragma once

#include <filesystem>
#include <set>
#include <string>
#include <unistd.h>

/// A place for files that no other run of the tests has. What a run that was killed had left there is gone.
inline std::string OwnFolder(const std::string& name) {
    static std::set<std::string> own;
    std::string path = std::filesystem::temp_directory_path() / (name + "-" + std::to_string(getpid()));
    if (own.insert(path).second) std::filesystem::remove_all(path);
    return path;
}
