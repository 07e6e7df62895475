/*
 * Plays a small marble level for twenty ticks, so that the damage tests get two kinds of valid
 * starting file: the level itself and the save of a game in progress.
 */
#include "fuzz/Fuzz.h"
#include "puzzle/levels/DataSerializer.h"
#include "tests/puzzle/game/Marbles.h"

#include <gtest/gtest.h>

TEST(DamagedLevels, ArePlayedAsFarAsTheyAreValid) {
    const auto level = Marbles::MakeLevel(3, 4, 10);
    Marbles::Game game(Marbles::MakeRules(), level);
    game.Start();
    for (int tick = 0; tick < 20; ++tick) game.Tick(Marbles::DeltaTime(50));
    const Fuzz::File files[] = {Puzzle::DataSerializer::Serialize(level.get()),
                                Puzzle::DataSerializer::Serialize(game.SaveData(false, true).get())};
    Fuzz::ReadDamaged(files); // ends the process if a file does harm
}
