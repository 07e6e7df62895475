#include "match3/session/Forecast.h"

#include "match3/rules/events/EventNotification.h"
#include "match3/rules/events/Vantorre.h"
#include "match3/rules/finish/LevelFinishSequence.h"
#include "puzzle/game/Game.h"

#include <algorithm>
#include <chrono>
#include <utility>

namespace Puzzle::Match3 {

Forecast::Forecast(std::shared_ptr<const GameRules> rules, const Game& game)
    : course{std::move(rules), game.OriginData(), game.RandomSeed(), game.IsCheatMode(), {}} {}

void Forecast::Begin() { // nobody asks for its course from now on
    if (HasBegun()) return; // developers may win once more while it is celebrated
    gains = std::async(std::launch::async, [course = std::move(course)] { return Play(course); });
}

bool Forecast::IsReady() const { return gains.wait_for(std::chrono::seconds(0)) == std::future_status::ready; }

LevelGains Forecast::Play(const Course& course) {
    Game game(course.rules, course.level, {.IsCheatMode = course.isCheatMode, .RandomSeed = course.seed});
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
    for (const auto& [time, command] : course.steps) command ? game.Action(command) : game.Tick(time);
    constexpr int most = 120'000, afterwards = 500; // milliseconds
    for (int now = 0, end = most; now < end; now += Step.Milliseconds()) {
        if (std::exchange(isSeen, false)) game.Action(std::make_shared<LevelFinishSequenceContinueSequenceCommand>());
        game.Tick(Step);
        if (finish.Step() == FinishSequenceStep::Finished) end = std::min(end, now + afterwards);
    }
    gains.BonusMoney = finish.CalculatedRewardData().BonusMoney;
    return gains;
}

} // namespace Puzzle::Match3
