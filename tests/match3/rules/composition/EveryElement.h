#pragma once

#include "match3/rules/composition/LevelText.h"
#include "match3/rules/playing/Commands.h"
#include "puzzle/data/LevelData.h"
#include "puzzle/game/Game.h"

#include <memory>
#include <string>

// Levels for tests of all elements.
namespace Puzzle::Match3 {

/// The elements as level texts name them.
inline constexpr const char* Elements[] = {
    "box 2",          "egg",        "oyster",       "bottle",          "vase",
    "watermelon",     "nut",        "log",          "sculpture",       "ice",
    "chain",          "tile",       "purpletile",   "grass",           "flower",
    "growingice",     "ironchain",  "gembox",       "hydrant",         "colorbox Red",
    "rocket across",  "bomb",       "seeker",       "lightning",       "firework",
    "ball Red",       "discoball",  "safe",         "pinata",          "sandcastle",
    "donuts",         "targets",    "dishwasher",   "colorbar",        "receiver",
    "artifact",       "frog",       "shredder up",  "slotmachine all", "tesla",
    "conveyor right", "lamps 2 2",  "bombstones 2", "clock",           "mailbox",
    "cups",           "flowerpot",  "basket",       "drill up Red 1",  "birdartifact",
    "treasuremap 2",  "cannon",     "coinmaker up", "candymachine",    "candy Red",
    "shop",           "vault 9 1",  "vaultdefense", "vaultgate",       "vaultfence",
    "coin",           "fridge Red", "dynamite Red", "target",          "dart Red",
    "void",           "spawner",    "portal in 1",  "basketball 2 2",  "beehive",
    "birdhouse",
};

/// Returns a level with the element in the middle of the board, twice in one cell, in a hole, and in two corners, where
/// a large one may not fit.
inline std::shared_ptr<LevelData> LevelWith(const std::string& element) {
    return ReadLevelText("seeds 1\nmoves 9\ngoal 9 Red\npreset all = bomb\ne = " + element + "\nd = " + element + ", " +
                         element + "\nh = hole, " + element +
                         "\nboard\n******e\n.......\n..e....\n.......\n.....d.\n.h.....\ne......\n");
}

/// Starts the game, and swipes and taps all over the board for 6 seconds of game time.
inline void StartAndPlay(Game& game) {
    game.Start();
    game.Board().StartGameplay();
    for (int x = 0; x < 6; ++x)
        for (int y = 0; y < 7; y += 2) {
            game.Action(std::make_shared<SwipeCommand>(CellPosition{x, y}, CellPosition{x + 1, y}));
            game.Action(std::make_shared<TapCommand>(CellPosition{x, y}));
            for (int tick = 0; tick < 5; ++tick) game.Tick(DeltaTime(50));
        }
}

} // namespace Puzzle::Match3
