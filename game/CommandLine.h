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

    struct BotRun {
        std::string level; // or a whole chain
        int attempts = 0;  // 0: none is wanted
    };

    struct ModelledStone {
        std::string model, config; // a template, and the file that is made of it; empty: none is wanted
    };

    bool help = false, onlyLevels = false, cheats = false, editor = false, onlyMerge = false;
    bool offline = false;
    bool developer = false;  // the whole game, with what developers need
    std::string environment; // whose servers it talks to; empty: as its content says
    std::int64_t frames = 0; // 0: until the player leaves
    std::vector<SavedFrame> savedFrames;
    std::string inputFile, craft;
    std::string link;         // by which the player has come
    std::string levelsFolder; // of the editor
    std::string firstLevel;   // empty: the first one there is
    BotRun bot;
    ModelledStone stone;
    int width = 1125, height = 2436;

    /// The player's own, with his progress.
    bool IsWholeGame() const { return craft.empty() && !onlyMerge && !editor && !onlyLevels; }

    /// Throws with a text for the one who typed it.
    static CommandLine Parse(int count, char** arguments);
    static const char* const Help;
};
