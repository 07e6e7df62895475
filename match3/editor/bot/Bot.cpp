/*
 * Plays a level by sending commands and gathers what happened into a result. Tick() waits for a
 * stable board, then either ends a lost attempt or, after enough ticks, lets Move() send a tap or
 * a swipe through `act`. A win ends the attempt at once, while a loss only sets a flag for Tick(),
 * so the board comes to rest first. End() moves the gathered data into `result`, after which the
 * bot makes no more moves. PlayAttempt() runs a game and a bot together in a loop.
 */
#include "match3/editor/bot/Bot.h"

#include "match3/rules/board/CellType.h"
#include "match3/rules/guide/Guide.h"
#include "match3/rules/matching/Match.h"
#include "match3/rules/movement/GravityFlow.h"
#include "match3/rules/movement/Stability.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/objectives/Objective.h"
#include "match3/rules/playing/Commands.h"
#include "match3/rules/playing/GameState.h"
#include "match3/rules/playing/Selection.h"
#include "puzzle/game/Game.h"

#include <algorithm>
#include <set>
#include <utility>

namespace Puzzle::Match3 {

// The tick counter starts at the full interval, so the first move comes on the first tick with a
// stable board.
Bot::Bot(const Game& game, Act act, std::uint32_t seed, BotStyle style)
    : game(game), act(std::move(act)), random(seed), style(style), chooser(style.Hand),
      ticksSinceMove(style.TickInterval) {
    const auto& state = *game.Board().GetComponent<IGameStateBoardComponent>();
    connections += state.Win.Subscribe([this](auto) { End(true); });
    connections += state.Lose.Subscribe([this](auto) { isLost = true; });
    // Needs `this->`, because the parameter of the same name has been moved from.
    this->act(std::make_shared<DisableTutorialCommand>());
}

void Bot::Tick() {
    const Board& board = game.Board();
    if (result || !board.GetComponent<IStabilityBoardComponent>()->IsStable()) return;
    if (isLost) // a bonus level ends with its moves, and is never lost
        return End(board.GetComponent<ILevelObjectivesBoardComponent>()->BonusLevelObjective() != nullptr);
    // The counter stands still during a pause and while the board moves. With an interval of 10,
    // the next move comes on the tenth resting tick.
    if (IsPaused || ++ticksSinceMove < style.TickInterval) return;
    ticksSinceMove = 0;
    Move();
}

/// Makes no move if the result is certain: the goals, or what the level is lost by, are complete. So the bot can't play
/// levels that have no goals or no limit: an empty list counts as complete.
void Bot::Move() {
    const Board& board = game.Board();
    const auto& objectives = *board.GetComponent<ILevelObjectivesBoardComponent>();
    for (const auto& list : {objectives.ObjectivesToWin(), objectives.ObjectivesToLose()})
        if (std::ranges::all_of(list, [](auto* objective) { return objective->State() == ObjectiveState::Completed; }))
            return;
    // The remainder is 0 to 99, so a chance of 100 never taps at random and 30 swaps for 0 to 29.
    // Random taps return before RecordChoices() and don't count as turns there.
    if (static_cast<int>(random() % 100) >= style.SwapChance) {
        const auto cells = board.AllCells();
        return act(std::make_shared<TapCommand>(cells[random() % cells.size()].Position()));
    }
    const auto moves = board.GetComponent<MatchBoardComponent>()->GetAllMoveHints();
    RecordChoices(moves);
    const MatchHint* move = chooser.Choose(board, moves, random);
    if (!move) return;
    // A hint whose two ends are the same cell stands for a tap.
    if (move->From == move->To)
        act(std::make_shared<TapCommand>(move->To));
    else if (board.GetComponent<ISelectionBoardComponent>()->CanSwap(move->From, move->To))
        act(std::make_shared<SwipeCommand>(move->From, move->To));
}

void Bot::RecordChoices(std::span<const MatchHint> moves) {
    using Place = std::pair<int, int>;
    if (moves.empty()) return;                   // the board is about to be shuffled
    std::set<std::pair<Place, Place>> different; // swapping back is the same move
    for (const MatchHint& move : moves) {
        const Place from(move.From.X, move.From.Y), to(move.To.X, move.To.Y);
        // Sorting the two ends makes both directions equal: (2,3) to (1,3) and (1,3) to (2,3) are
        // both stored as (1,3), (2,3).
        different.insert({std::min(from, to), std::max(from, to)});
    }
    // BotSummary divides the gap counts by the number of these entries, so both must be recorded
    // in the same call.
    attempt.Choices.push_back(static_cast<int>(different.size()));
    for (const Cell& cell : game.Board().AllCells())
        if (cell.IsActive() && cell.Objects().Count() == 0 &&
            cell.GetComponent<ICellTypeCellComponent>()->Type() == CellType::Common &&
            !cell.GetComponent<IGravityFlowCellComponent>()->IsPinned())
            ++attempt.Gaps[{cell.Position().X, cell.Position().Y}];
}

void Bot::End(bool isWon) {
    // The first end counts; later signals change nothing.
    if (result) return;
    result.emplace(std::move(attempt)).Win = isWon;
    const auto& objectives = *game.Board().GetComponent<ILevelObjectivesBoardComponent>();
    const auto add = [this](bool isForWin, auto goals) {
        for (const ILevelObjective* goal : goals)
            result->Status.push_back(
                {EntityTypeId{EntityType::CellObject, std::string(TypeIdOf(goal->EntityData()))}.ToString(), isForWin,
                 goal->Progress(), goal->InitialValue()});
    };
    add(true, objectives.ObjectivesToWin());
    add(false, objectives.ObjectivesToLose());
    // Without such an objective, the moves left stay 0.
    if (const auto* moves = objectives.UserActionObjective()) result->MovesLeft = moves->Progress();
}

void Bot::GiveUp() {
    if (result) return;
    End(false);
    // Set after End(), which creates the result.
    result->HasEnded = false;
}

BotAttemptResult PlayAttempt(const std::shared_ptr<const GameRules>& rules,
                             const std::shared_ptr<const LevelData>& level, std::uint32_t seed, BotStyle style) {
    // Gives 18,181 ticks, or about ten minutes of game time, before the bot gives up.
    constexpr int Step = 33, MaxTicks = 600'000 / Step; // milliseconds per tick, as on a slow device
    Game game(rules, level, {.RandomSeed = static_cast<int>(seed % 99'999)});
    // The game must be declared before the bot, which refers to it and sends its first command
    // while being constructed.
    Bot bot(
        game, [&](auto command) { game.Action(std::move(command)); }, seed, style);
    game.Start();
    game.Board().StartGameplay();
    for (int tick = 0; tick < MaxTicks && !bot.Result(); ++tick) {
        game.Tick(DeltaTime(Step));
        bot.Tick();
    }
    // Does nothing if the attempt has ended; otherwise it creates the result that the next line
    // needs.
    bot.GiveUp();
    return *bot.Result();
}

} // namespace Puzzle::Match3
