#pragma once

#include "match3/session/Match3Events.h"
#include "puzzle/values/Time.h"

namespace Puzzle {
class Game;
class GameRules;
class ICommand;
class LevelData;
} // namespace Puzzle

namespace Puzzle::Match3 {

/// What the events outside a level will have got from it when its victory has been celebrated. It is known beforehand,
/// since many leave the game meanwhile.
struct LevelGains {
    int EventObjects = 0, Tickets = 0, DuelPoints = 0;
};
using LevelGainsForecast = EventWith<IMatch3Event, LevelGains>;

/// Knows the course of a level, and plays it once more to its end, without a screen.
class Forecast final {
public:
    Forecast(std::shared_ptr<const GameRules> rules, const Game& game);

    void Tick(DeltaTime dTime) { steps.push_back({dTime, nullptr}); }
    void Action(std::shared_ptr<const ICommand> command) { steps.push_back({{}, std::move(command)}); }

    /// From the step on in which it is won. Then time goes on in these steps, or other pieces would fall.
    static constexpr DeltaTime Pace{16};
    LevelGains Gains() const;

private:
    struct Step {
        DeltaTime time;
        std::shared_ptr<const ICommand> command; // in place of time
    };
    const std::shared_ptr<const GameRules> rules;
    const std::shared_ptr<const LevelData> level;
    const int seed;
    const bool isCheatMode;
    std::vector<Step> steps;
};

} // namespace Puzzle::Match3
