#pragma once

#include <cstdint>
#include <string>
#include <vector>

/// What was asked for on the command line.
struct CommandLine {
    struct SavedFrame {
        std::int64_t frame;
        std::string path;
    };

    bool help = false, onlyLevels = false, cheats = false, onlyMerge = false;
    std::int64_t frames = 0; // 0: until the player leaves
    std::vector<SavedFrame> savedFrames;
    std::string inputFile, craft;
    int width = 1125, height = 2436;

    /// Throws with a text for the one who typed it.
    static CommandLine Parse(int count, char** arguments);
    static const char* const Help;
};
