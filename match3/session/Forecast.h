#pragma once

#include "match3/session/Match3Events.h"
#include "puzzle/values/Time.h"

#include <future>
#include <memory>
#include <vector>

namespace Puzzle {
class Game;
class GameRules;
class ICommand;
class LevelData;
} // namespace Puzzle

namespace Puzzle::Match3 {

/// What a level will have brought when its victory has been celebrated: coins to the player, the rest to events outside.
/// It is known beforehand, since many leave the game meanwhile.
struct LevelGains {
    int BonusMoney = 0, EventObjects = 0, Tickets = 0, DuelPoints = 0;
};
using LevelGainsForecast = EventWith<IMatch3Event, LevelGains>;

/// Knows the course of a level, and plays it once more to its end, without a screen and beside the game.
class Forecast final {
public:
    /// So far the game goes at once after a victory, however long its frames are: else the celebration would be another
    /// one. Before that it waits until the player has seen that he has won.
    static constexpr DeltaTime Step{10};

    Forecast(std::shared_ptr<const GameRules> rules, const Game& game);

    void Tick(DeltaTime dTime) { course.steps.push_back({dTime, nullptr}); }
    void Action(std::shared_ptr<const ICommand> command) { course.steps.push_back({{}, std::move(command)}); }

    /// In the step in which it is won.
    void Begin();
    bool HasBegun() const { return gains.valid(); }
    bool IsReady() const;
    /// Waits for them.
    const LevelGains& Gains() const { return gains.get(); }

private:
    struct Moment {
        DeltaTime time;
        std::shared_ptr<const ICommand> command; // in place of time
    };
    struct Course {
        std::shared_ptr<const GameRules> rules;
        std::shared_ptr<const LevelData> level;
        int seed;
        bool isCheatMode;
        std::vector<Moment> steps;
    };
    static LevelGains Play(const Course& course);

    Course course;
    std::shared_future<LevelGains> gains;
};

} // namespace Puzzle::Match3
