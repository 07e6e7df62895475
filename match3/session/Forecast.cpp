#include "match3/session/Forecast.h"

#include "match3/rules/events/EventNotification.h"
#include "match3/rules/events/Vantorre.h"
#include "match3/rules/finish/LevelFinishSequence.h"
#include "match3/rules/movement/Stability.h"
#include "puzzle/game/Game.h"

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
    // The game goes on until the player has seen all fly to its goal, and elements may be at work until then though the
    // board rests: a chest that opens late lets pieces fall.
    const auto& stability = *board.GetComponent<IStabilityBoardComponent>();
    constexpr int most = 120'000, quiet = 5'000; // milliseconds
    for (int now = 0, rest = 0; now < most && rest < quiet; now += Step.Milliseconds()) {
        if (std::exchange(isSeen, false)) game.Action(std::make_shared<LevelFinishSequenceContinueSequenceCommand>());
        game.Tick(Step);
        const bool isOver = finish.Step() == FinishSequenceStep::Finished && stability.IsStable();
        rest = isOver ? rest + Step.Milliseconds() : 0;
    }
    gains.BonusMoney = finish.CalculatedRewardData().BonusMoney;
    return gains;
}

} // namespace Puzzle::Match3
