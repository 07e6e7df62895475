#pragma once

#include "match3/rules/composition/LevelText.h"
#include "match3/rules/composition/Rules.h"
#include "match3/rules/composition/RulesSettings.h"
#include "match3/rules/guide/Guide.h"
#include "match3/rules/matching/Match.h"
#include "match3/rules/matching/Reshuffle.h"
#include "match3/rules/movement/Stability.h"
#include "match3/rules/playing/Commands.h"
#include "match3/rules/playing/GameState.h"
#include "puzzle/data/LevelData.h"
#include "puzzle/game/Game.h"

#include <filesystem>
#include <fstream>
#include <iterator>
#include <map>
#include <memory>
#include <string>

// Plays whole levels by commands, without a screen.
namespace Puzzle::Match3 {

/// Reads the texts of all levels of a chain. The keys are "chain/file", and only "file" for the chain "test".
inline std::map<std::string, std::shared_ptr<const LevelData>> ReadLevels(const std::string& chain) {
    std::map<std::string, std::shared_ptr<const LevelData>> levels;
    for (auto& file : std::filesystem::directory_iterator("content/levels/" + chain)) {
        std::ifstream text(file.path());
        const std::string name = (chain == "test" ? "" : chain + "/") + file.path().stem().string();
        levels[name] = ReadLevelText(std::string(std::istreambuf_iterator<char>(text), {}));
    }
    return levels;
}

/// Returns all levels of the game.
inline const std::map<std::string, std::shared_ptr<const LevelData>>& GameLevels() {
    static const auto levels = ReadLevels("test");
    return levels;
}

/// Returns all levels of the game, and the rounds that follow them.
inline std::map<std::string, std::shared_ptr<const LevelData>> GameLevelsAndRounds() {
    std::map<std::string, std::shared_ptr<const LevelData>> levels;
    for (auto& chain : std::filesystem::directory_iterator("content/levels"))
        if (chain.is_directory()) levels.merge(ReadLevels(chain.path().filename().string()));
    return levels;
}

/// Returns every fourth level of the game, for tests that play each level: all of them would take too long.
inline const std::map<std::string, std::shared_ptr<const LevelData>>& SomeGameLevels() {
    static const auto levels = [] {
        auto selected = GameLevels();
        std::erase_if(selected, [number = 0](const auto&) mutable { return number++ % 4 != 0; });
        return selected;
    }();
    return levels;
}

inline const std::shared_ptr<const GameRules>& GameLevelRules() {
    static const auto rules = ConstructRules(std::make_shared<RulesSettings>());
    return rules;
}

/// Player whose random moves follow from a seed. Mostly makes possible moves on a board at rest, and sometimes swipes,
/// taps or drags anywhere. Switches guides off.
class SeededPlayer {
public:
    SeededPlayer(Game& game, int seed) : game(game), random(seed) {}

    /// Returns the next command, mostly null. Call it before each tick.
    std::shared_ptr<const ICommand> Decide() {
        if (guide.HasActiveTutorialStep()) return std::make_shared<DisableTutorialCommand>();
        if (!stability.IsStable()) return OnceIn(200) ? Swipe(AnyCell()) : nullptr;
        if (!OnceIn(8)) return nullptr;
        switch (random.GetRandom(0, 16)) {
        case 0: return Swipe(AnyCell());
        case 1: return std::make_shared<TapCommand>(AnyCell());
        case 2: return std::make_shared<DragCommand>(AnyCell());
        }
        const auto hints = match.GetMoveHints(MatchHintHalt::None);
        if (hints.empty()) return nullptr;
        const MatchHint& hint = hints[static_cast<std::size_t>(random.GetRandom()) % hints.size()];
        return std::make_shared<SwipeCommand>(hint.From, hint.To);
    }

private:
    /// Returns true at random, on average once in `count` calls.
    bool OnceIn(int count) { return random.GetRandom(0, count) == 0; }

    CellPosition AnyCell() {
        const int x = random.GetRandom(0, game.Board().Width());
        const int y = random.GetRandom(0, game.Board().Height());
        return {x, y};
    }

    std::shared_ptr<const ICommand> Swipe(CellPosition from) {
        const CellOffset step = OnceIn(2) ? CellOffset{1, 0} : CellOffset{0, 1};
        return std::make_shared<SwipeCommand>(from, from + step);
    }

    Game& game;
    EntropySource random;
    const IStabilityBoardComponent& stability = *game.Board().GetComponent<IStabilityBoardComponent>();
    const IGuideBoardComponent& guide = *game.Board().GetComponent<IGuideBoardComponent>();
    const MatchBoardComponent& match = *game.Board().GetComponent<MatchBoardComponent>();
};

enum class LevelEnd { Won, Lost, NeverRests, NeverEnds };

struct SeededGame {
    LevelEnd End;
    int Ticks;
    int Reshuffles;
};

/// Plays a level until it is won or lost and the board is at rest. Gives up after a minute without rest, or after an
/// hour of game time.
inline SeededGame PlayLevel(const std::shared_ptr<const LevelData>& level, int seed) {
    constexpr int maxTicksWithoutRest = 60'000 / 16, maxTicks = 3'600'000 / 16;
    Game game(GameLevelRules(), level, {.RandomSeed = seed});
    const auto& stability = *game.Board().GetComponent<IStabilityBoardComponent>();
    const auto& state = *game.Board().GetComponent<IGameStateBoardComponent>();
    auto end = LevelEnd::NeverEnds;
    const auto won = state.Win.Subscribe([&](auto) { end = LevelEnd::Won; });
    const auto lost = state.Lose.Subscribe([&](auto) { end = LevelEnd::Lost; });

    int reshuffles = 0;
    const auto reshuffled =
        game.Board().GetComponent<PatternBasedReshuffle>()->ShuffleBefore.Subscribe([&] { ++reshuffles; });

    game.Start();
    game.Board().StartGameplay();
    SeededPlayer player(game, seed);
    int ticks = 0;
    for (int ticksWithoutRest = 0; ticks < maxTicks; ++ticks) {
        if (state.IsPlaying())
            if (auto command = player.Decide()) game.Action(std::move(command));
        game.Tick(DeltaTime(16));
        ticksWithoutRest = stability.IsStable() ? 0 : ticksWithoutRest + 1;
        if (ticksWithoutRest > maxTicksWithoutRest) return {LevelEnd::NeverRests, ticks, reshuffles};
        if (end != LevelEnd::NeverEnds && stability.IsStable()) break;
    }
    return {end, ticks, reshuffles};
}

} // namespace Puzzle::Match3
