#pragma once

#include "match3/editor/bot/BotReports.h"
#include "match3/tools/DeveloperTools.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Puzzle::Match3 {

/// Lets a bot play on the screen, level after level. It goes on when it has won a level, or lost it too often.
/// Developers start and stop it with the cheats.
class BotRun final {
public:
    /// Preference with the number of attempts for each level, and its default.
    static constexpr std::string_view MaxAttemptsKey = "Bot.MaxAttempts";
    static constexpr int MaxAttempts = 3;

    explicit BotRun(DeveloperTools& tools);

private:
    void Toggle(const PlayedLevel& level);
    void Play(const PlayedLevel& level);
    void End(const PlayedLevel& level, BotAttemptResult result);

    DeveloperTools& tools;
    std::vector<std::unique_ptr<IBotAttemptProcess>> processes; // empty: the bot is not running
    int attempts = 0;                                           // so far, at the current level
    bool playsNextLevel = false;                                // the bot also plays the next level that starts
    Base::Connection levelStart;
};

/// Lets bots play a level, or all levels of a chain, without a screen: `attempts` times for each BotHand. `threads`: 0
/// = one for each core. Returns a line for each level. The attempts of BotHand::Bot are also written to a file, see
/// CsvBotAttemptProcess. Throws if there is no such level.
std::string PlayLevels(const std::string& levelOrChain, int attempts, const std::string& reportFolder,
                       std::size_t threads = 0);

} // namespace Puzzle::Match3
