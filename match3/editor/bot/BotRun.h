#pragma once

#include "match3/editor/bot/BotReports.h"
#include "match3/tools/DeveloperTools.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Puzzle::Match3 {

/// A bot that plays on the screen, level after level: each until it is won or was lost so many times. It is started and
/// stopped among the cheats.
class BotRun final {
public:
    /// The preference with that number, and what it is at first.
    static constexpr std::string_view MaxAttemptsKey = "Bot.MaxAttempts";
    static constexpr int MaxAttempts = 3;

    explicit BotRun(DeveloperTools& tools);

private:
    void Toggle(const PlayedLevel& level);
    void Play(const PlayedLevel& level);
    void End(const PlayedLevel& level, BotAttemptResult result);

    DeveloperTools& tools;
    std::vector<std::unique_ptr<IBotAttemptProcess>> processes; // none: nobody wants it to play
    int attempts = 0;                                           // that were lost in this level
    bool goesOn = false;                                        // with the level that comes next
    Base::Connection starting;
};

/// Without a screen, on all cores or so many threads: lets each hand of the bot play a level, or all of a chain, so
/// many times. Answers a line for each level; the attempts of the best hand are written into a file below the folder.
/// Throws when there is no such level.
std::string PlayLevels(const std::string& levelOrChain, int attempts, const std::string& reportFolder,
                       std::size_t threads = 0);

} // namespace Puzzle::Match3
