#pragma once

#include <filesystem>
#include <string>
#include <unistd.h>

/// A place for files that no other run of the tests has.
inline std::string OwnFolder(const std::string& name) {
    return std::filesystem::temp_directory_path() / (name + "-" + std::to_string(getpid()));
}
