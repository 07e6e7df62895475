/*
 * Answers a level's questions about events by asking the active features that implement a matching
 * interface and joining their answers: sums for moves, lists for pieces and losses, a single yes
 * for tickets. The win streak comes from its own manager and is added to the losses separately.
 * The queries change nothing here. Only the check before a restart keeps state: a list of waiting
 * callbacks and one routine that runs the handlers in turn and then calls them.
 */
#include "meta/match3/EventsInLevels.h"

#include "app/configs/GameConfigs.h"
#include "app/features/InTurn.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "meta/match3/LevelGains.h"

#include <algorithm>
#include <functional>
#include <utility>

namespace Dodi {

using Puzzle::Match3::LevelLoss;

int EventsInLevels::GetAdditionalMovesOnStart() const {
    int moves = 0;
    // A feature gives one signed number: positive values count here, negative ones in
    // GetReducedMovesOnStart(). Features with 3 and -2 give 3 here, and there 2 plus the sum of
    // GetReduceMoves().
    for (const auto* feature : features.GetActiveFeatures<IAdditionalMovesBeforeHandler>())
        moves += std::max(feature->GetAdditionalMoves(), 0);
    return moves;
}

int EventsInLevels::GetReducedMovesOnStart() const {
    int moves = 0;
    for (const auto* feature : features.GetActiveFeatures<IAdditionalMovesBeforeHandler>())
        moves += std::max(-feature->GetAdditionalMoves(), 0) + feature->GetReduceMoves();
    return moves;
}

std::vector<std::shared_ptr<Puzzle::ICellObjectData>> EventsInLevels::GetEventObjects() const {
    std::vector<std::shared_ptr<Puzzle::ICellObjectData>> objects;
    for (const auto* feature : features.GetActiveFeatures<ITargetMatch3CellObjectProvider>())
        if (const auto kind = feature->StatisticEventObject()) objects.push_back(LevelGains::GetCellObjectData(*kind));
    return objects;
}

bool EventsInLevels::IsEnableVantorre() const {
    return std::ranges::any_of(features.GetActiveFeatures<ITicketsProvider>(), &ITicketsProvider::HasTickets);
}

std::vector<LevelLoss> EventsInLevels::GetLosses() const {
    std::vector<LevelLoss> losses;
    for (const auto* feature : features.GetActiveFeatures<ILoseProgressProvider>())
        if (const auto loss = feature->LoseItemInfo()) losses.push_back(*loss);
    // The highest priority comes first, and features of equal priority keep their order. The
    // streak is inserted after sorting, so it leads the list whatever the priorities are.
    std::ranges::stable_sort(losses, std::greater(), &LevelLoss::Priority);
    if (const int victories = winStreak.IsEnabled() ? winStreak.GetStepIndex() : 0; victories > 0)
        losses.insert(losses.begin(), {.Icon = Engine::App().content.Load<Engine::Sprite>(winStreak.GetIcon()),
                                       .Amount = "x" + std::to_string(victories),
                                       .Name = "winstreak.lose",
                                       .View = winStreak.OutOfMovesItem()});
    return losses;
}

void EventsInLevels::CheckRestartExtraSteps(std::function<void()> onCompleted) {
    // The list stays filled until the handlers are through, so it also tells that a check is
    // running. A further call then only adds its callback, and the steps aren't started twice.
    const bool isRunning = !restartCallbacks.empty();
    restartCallbacks.emplace_back(std::move(onCompleted));
    if (isRunning) return;
    restarting.Start([this]() -> Engine::Routine {
        co_await InTurn(ByPriority<IMatch3RestartExtraStepsHandler>(features),
                        FeaturesConfig::LimitOf(&FeaturesConfig::M3ExtraStepsCountAtTime),
                        AsTurn(&IMatch3RestartExtraStepsHandler::CheckExtraStep));
        // The list is emptied before the first callback is called, so each callback is called
        // once.
        for (auto& done : std::exchange(restartCallbacks, {})) done();
    });
}

} // namespace Dodi
