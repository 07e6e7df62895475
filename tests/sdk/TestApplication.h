#pragma once

#include "engine/app/Application.h"

#include <filesystem>
#include <unistd.h>

/// An engine that reads and writes below the system's temporary folder only.
struct TestApplication : Engine::Application {
    static std::string Folder() {
        return std::filesystem::temp_directory_path() / ("sdk_tests-" + std::to_string(getpid()));
    }

    TestApplication() : Application({.contentFolder = Folder() + "/content", .dataFolder = Folder()}) {}
    ~TestApplication() {
        Quit(); // it may still write
        std::filesystem::remove_all(Folder());
    }
};
