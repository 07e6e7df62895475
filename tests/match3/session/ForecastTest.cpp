/*
 * Plays one fixed level in a live game and checks that a forecast knows the final number of event
 * objects long before the game gets there. Commands and time steps pass through two helpers that
 * feed the forecast first and the game second. When the game raises RewardPredicted, the forecast
 * begins, and from then on only the game is ticked. The two counts are compared after the game has
 * played out the rest.
 */
#include "match3/session/Forecast.h"

#include "match3/rules/board/Chip.h"
#include "match3/rules/composition/LevelText.h"
#include "match3/rules/composition/Rules.h"
#include "match3/rules/composition/RulesSettings.h"
#include "match3/rules/events/EventNotification.h"
#include "match3/rules/finish/LevelFinishSequence.h"
#include "match3/rules/playing/GameCommands.h"
#include "puzzle/game/Game.h"

#include <gtest/gtest.h>

using namespace Puzzle;
using namespace Puzzle::Match3;

/// In this course pieces fall and match once more when the board has rested already and all is celebrated.
TEST(Forecast, KnowsWhatComesUntilNothingMovesAnyMore) {
    const auto rules = ConstructRules(std::make_shared<const RulesSettings>());
    const auto level = ReadLevelText(R"(moves 13
goal all safe
goal 2 oyster
goal all treasuremap
colors red yellow green blue

s = safe 2
o = oyster 1
m = treasuremap 2 2, chip
B = bottle 1
| = chip, wall right
1 = chip, portal in 1
2 = chip, portal in 2
3 = chip, portal in 3
4 = chip, portal in 4
a = chip, portal out 1
b = chip, portal out 2
c = chip, portal out 3
d = chip, portal out 4

board
##****##
##.|..##
##B|.B##
##1234##
########
**abcd**
........
.B....B.
.o.s..o.
#......#
##.m..##
)");
    // The fixed seed keeps the course repeatable, since other random chips might not give the late
    // matches this test needs.
    Game game(rules, level, {.RandomSeed = 95});
    Forecast forecast(rules, game);
    const auto tell = [&]<class Command>(Command command) {
        const auto told = std::make_shared<Command>(std::move(command));
        forecast.Action(told);
        game.Action(told);
    };
    // As the forecast steps first, an event raised inside game.Tick() finds it already at the same
    // moment.
    const auto tick = [&] {
        if (!forecast.HasBegun()) forecast.Tick(Forecast::Step);
        game.Tick(Forecast::Step);
    };
    int counted = 0;
    // Declared after the counter, so the handlers are disconnected before the variable they write
    // to goes away.
    Base::Connections events;
    events += game.Board().GetComponent<ILevelFinishSequenceBoardComponent>()->RewardPredicted.Subscribe(
        [&](auto&) { forecast.Begin(); });
    events += game.Board().GetComponent<IEventNotificationBoardComponent>()->AffectedObject.Subscribe(
        [&](auto&) { ++counted; });

    game.Start();
    tell(LevelFinishSequenceEnableCommand(true));
    for (const ColorEnum color : {ColorEnum::Red, ColorEnum::Blue})
        tell(RegisterEventNotificationObjectCommand(EventNotificationType::Destroyed,
                                                    std::make_shared<ChipCellObjectData>(color)));
    tell(StartGameplayCommand());
    for (int now = 0; now < 3'000; now += Forecast::Step.Milliseconds()) tick();
    tell(ChangeGameStateCommand(true));
    while (!forecast.HasBegun()) tick();
    // Goes to the game alone, because the forecast has begun by now.
    game.Action(std::make_shared<LevelFinishSequenceContinueSequenceCommand>());
    for (int now = 0; now < 15'000; now += Forecast::Step.Milliseconds()) tick();
    EXPECT_EQ(forecast.Gains().EventObjects, counted);
}
