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
    int TickInterval = 10; // ticks between two moves, while the board is at rest
    int SwapChance = 100;  // percent; otherwise it taps a random cell
};

/// Plays one level to its end, with nothing but the commands that players have.
class Bot final {
public:
    using Act = std::function<void(std::shared_ptr<const ICommand>)>;

    Bot(const Game& game, Act act, std::uint32_t seed, BotStyle style = {});

    bool IsPaused = false;
    /// Must be called after each tick of the game.
    void Tick();
    /// Ends a level that does not come to an end. It counts as lost.
    void GiveUp();

    /// None until the level has been won, or lost and come to rest. The caller fills in the level and the attempt.
    const std::optional<BotAttemptResult>& Result() const { return result; }

private:
    void End(bool isWon);
    void Move();
    void RecordChoices(std::span<const MatchHint> moves);

    const Game& game;
    const Act act;
    std::mt19937 random;
    const BotStyle style;
    MoveChooser chooser;
    int ticksSinceMove;
    bool isLost = false;
    BotAttemptResult attempt;
    std::optional<BotAttemptResult> result;
    Base::Connections connections;
};

/// Plays a level without a screen, as fast as possible.
BotAttemptResult PlayAttempt(const std::shared_ptr<const GameRules>& rules,
                             const std::shared_ptr<const LevelData>& level, std::uint32_t seed, BotStyle style = {});

} // namespace Puzzle::Match3
