#include "match3/session/Forecast.h"

#include "match3/rules/events/EventNotification.h"
#include "match3/rules/events/Vantorre.h"
#include "match3/rules/finish/LevelFinishSequence.h"
#include "puzzle/game/Game.h"

#include <algorithm>
#include <utility>

namespace Puzzle::Match3 {

Forecast::Forecast(std::shared_ptr<const GameRules> rules, const Game& game)
    : rules(std::move(rules)), level(game.OriginData()), seed(game.RandomSeed()), isCheatMode(game.IsCheatMode()) {}

LevelGains Forecast::Gains() const {
    Game game(rules, level, {.IsCheatMode = isCheatMode, .RandomSeed = seed});
    LevelGains gains;
    bool isSeen = false;
    Base::Connections events;
    const Board& board = game.Board();
    if (const auto* counted = board.GetComponent<IEventNotificationBoardComponent>()) {
        events += counted->AffectedObject.Subscribe([&](auto&) { ++gains.EventObjects; });
        events += counted->PvpAffectedObject.Subscribe([&](int points) { gains.DuelPoints += points; });
    }
    if (const auto* tickets = board.GetComponent<IVantorreBoardComponent>())
        events += tickets->TicketDestroyed.Subscribe([&] { ++gains.Tickets; });
    const auto& finish = *board.GetComponent<ILevelFinishSequenceBoardComponent>();
    events += finish.ShowCompletePanel.Subscribe([&] { isSeen = true; });

    game.Start();
    for (const auto& [time, command] : steps) command ? game.Action(command) : game.Tick(time);
    constexpr int most = 120'000, afterwards = 500; // milliseconds
    for (int now = 0, end = most; now < end; now += Pace.Milliseconds()) {
        if (std::exchange(isSeen, false)) game.Action(std::make_shared<LevelFinishSequenceContinueSequenceCommand>());
        game.Tick(Pace);
        if (finish.Step() == FinishSequenceStep::Finished) end = std::min(end, now + afterwards);
    }
    return gains;
}

} // namespace Puzzle::Match3
