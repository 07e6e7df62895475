#pragma once

#include "engine/app/Application.h"

#include <filesystem>

/// An engine that writes below the system's temporary folder only.
struct TestApplication : Engine::Application {
    TestApplication() : Application({.dataFolder = std::filesystem::temp_directory_path() / "sdk_tests"}) {}
};
