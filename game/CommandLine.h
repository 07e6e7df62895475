#pragma once

#include <cstdint>
#include <string>
#include <vector>

/// Options of the command line, parsed.
struct CommandLine {
    struct SavedFrame {
        std::int64_t frame;
        std::string path;
    };

    struct BotRun {
        std::string level; // address of a level such as "test/0012", or a whole chain such as "test"
        int attempts = 0;  // 0 = no bot
    };

    struct ModelledStone {
        // template of a stone for sculpting, and the config file that is written from it; both empty = no stone
        std::string model, config;
    };

    bool help = false, onlyLevels = false, cheats = false, editor = false, onlyMerge = false;
    bool offline = false;
    bool developer = false;  // --developer: the whole game with cheats, a movable clock and the log
    std::string environment; // server environment: "Dev", "Stage" or "Prod"; empty = the one in the game's settings
    std::int64_t frames = 0; // number of frames until the game ends; 0 = until the player leaves
    std::vector<SavedFrame> savedFrames;
    std::string craft;
    std::string script;       // --input: path of the script that plays the game; empty = none
    std::string link;         // deep link with which the game was opened, such as "game://?open=pinata"
    std::string levelsFolder; // folder or download address of the levels that the editor opens
    std::string firstLevel;   // address of the level to begin with; empty = the one that the player reached last
    BotRun bot;
    ModelledStone stone;
    int width = 1125, height = 2436;

    /// True if the whole game is played, with the player's save, rather than levels, crafts or the merge board alone.
    bool IsWholeGame() const { return craft.empty() && !onlyMerge && !editor && !onlyLevels; }

    /// Throws std::invalid_argument with a message for the user if the options are wrong.
    static CommandLine Parse(int count, char** arguments);
    static const char* const Help;
};
