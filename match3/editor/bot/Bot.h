#pragma once

#include "base/Signal.h"
#include "match3/editor/bot/BotReports.h"
#include "match3/editor/bot/MoveChoice.h"

#include <functional>
#include <memory>
#include <optional>
#include <random>
#include <vector>

namespace Puzzle {
class Game;
class GameRules;
class ICommand;
class LevelData;
} // namespace Puzzle

namespace Puzzle::Match3 {

struct BotStyle {
    BotHand Hand = BotHand::Bot;
    int TickInterval = 10; // from move to move, while the board rests
    int SwapChance = 100;  // in percent; else it taps anywhere
};

/// Plays one level to its end, by what players can do and no more.
class Bot final {
public:
    using Act = std::function<void(std::shared_ptr<const ICommand>)>;

    Bot(const Game& game, Act act, std::uint32_t seed, BotStyle style = {});

    bool IsPaused = false;
    /// After each tick of the game.
    void Tick();
    /// A level that finds no end is lost.
    void GiveUp();

    /// Once the level has been won, or lost and come to rest. Its level and attempt are for others to fill in.
    const std::optional<BotAttemptResult>& Result() const { return result; }

private:
    void End(bool isWon);
    void Move();
    void LookAround(std::span<const MatchHint> moves);

    const Game& game;
    const Act act;
    std::mt19937 random;
    const BotStyle style;
    MoveChooser chooser;
    int ticksSinceMove;
    bool isLost = false;
    BotAttemptResult played;
    std::optional<BotAttemptResult> result;
    Base::Connections ends;
};

/// Without a screen, as fast as it goes.
BotAttemptResult PlayAttempt(const std::shared_ptr<const GameRules>& rules,
                             const std::shared_ptr<const LevelData>& level, std::uint32_t seed, BotStyle style = {});

} // namespace Puzzle::Match3
