#include "match3/rules/guide/GuideCheck.h"

#include "base/Text.h"
#include "match3/rules/boosters/JesterCap.h"
#include "match3/rules/guide/GuideSteps.h"
#include "match3/rules/movement/Stability.h"
#include "match3/rules/playing/Commands.h"
#include "puzzle/data/LevelData.h"
#include "puzzle/diagnostics/ProblemList.h"
#include "puzzle/game/Game.h"

#include <algorithm>
#include <map>
#include <utility>
#include <vector>

namespace Puzzle::Match3 {

namespace {

/// Returns the command that does what the step asks for.
std::shared_ptr<const ICommand> MakeCommandFor(const GuideStepProcessor& step) {
    const GuideStepCells& cells = step.Cells();
    using enum GuideStepFinishEventType;
    if (step.FinishCondition() == Click || step.FinishCondition() == (Click | DoubleTap))
        return std::make_shared<ClickTutorialCommand>();
    if (step.GuideId() == GuideStepDataIds::BoosterShuffleApply)
        return std::make_shared<ActivateJesterCapBoosterCommand>(true);
    const bool isForGlove = step.GuideId() == GuideStepDataIds::BoosterMoveApply;
    const auto& swipe = isForGlove ? cells.SelectionPositions : cells.SwapPositions;
    if (swipe.size() > 1) return std::make_shared<SwipeCommand>(ToCell(swipe[0]), ToCell(swipe[1]));
    if (!cells.TapPositions.empty()) return std::make_shared<TapCommand>(ToCell(cells.TapPositions[0]));
    if (!cells.SelectionPositions.empty()) return std::make_shared<TapCommand>(ToCell(cells.SelectionPositions[0]));
    return std::make_shared<SelectBoosterCommand>(BoosterChoice{step.BoosterType()});
}

bool IsGuided(const BoardData& board) {
    return std::ranges::any_of(board.BoardComponents, [](auto& record) {
        const auto* guide = dynamic_cast<const GuideBoardComponentData*>(record.get());
        return guide && !guide->StepDatas.empty();
    });
}

/// What is wrong with steps, by their index.
using Faults = std::map<std::size_t, const char*>;

/// Adds the steps that can't be followed when the level is played with this seed.
void FindFaults(const std::shared_ptr<const GameRules>& rules, const std::shared_ptr<const LevelData>& level, int seed,
                Faults& faults) {
    constexpr int MaxTicks = 3000, TicksBeforeCommand = 60;
    int ticksAfterEnd = 60; // the last swipe may still be undone
    Game game(rules, level, {.RandomSeed = seed});
    const auto& guide = *game.Board().GetComponent<IGuideBoardComponent>();
    const auto& stability = *game.Board().GetComponent<IStabilityBoardComponent>();
    const GuideStepProcessor* step = nullptr;
    std::size_t followedStep = 0;
    int ticksToCommand = 0;
    bool isOver = false;
    Base::Connections events;
    events += guide.ActivateGuideStep.Subscribe([&](auto& next) {
        step = &next;
        ticksToCommand = TicksBeforeCommand;
    });
    constexpr const char* Impossible = "this move is not possible";
    events += guide.StepPassedOver.Subscribe([&](std::size_t number) { faults.emplace(number, Impossible); });
    events += game.EventBus().Subscribe<SwipeEvent>([&](const SwipeEvent& swipe) {
        if (!swipe.IsValid) faults.emplace(followedStep, Impossible);
        if (swipe.IsReverse) faults.emplace(followedStep, "this swipe is undone, as it matches nothing");
    });
    events += guide.TutorialFinished.Subscribe([&] { isOver = true; });
    // The screen deselects a finished tool. Until then, ordinary moves are blocked.
    events += game.EventBus().Subscribe<BoosterApplyEvent>(
        [&](auto&) { game.Action(std::make_shared<SelectBoosterCommand>()); });
    game.Start();
    game.Board().StartGameplay();
    for (int tick = 0; tick < MaxTicks && ticksAfterEnd > 0; ++tick) {
        if (isOver) {
            --ticksAfterEnd;
        } else if (step && stability.IsStable() && --ticksToCommand < 0) {
            followedStep = guide.StepIndex();
            game.Action(MakeCommandFor(*std::exchange(step, nullptr)));
        }
        game.Tick(DeltaTime(20));
    }
}

} // namespace

void CheckGuide(const std::shared_ptr<const GameRules>& rules, const std::shared_ptr<const LevelData>& level,
                ProblemList& problems) {
    const GameData& data = *level->GameData;
    if (!IsGuided(*data.BoardData)) return;
    const bool isSeedRandom = data.GenerateSeed || data.SeedsList.empty();
    Faults faults;
    for (const int seed : isSeedRandom ? std::vector{1, 2, 3, 4, 5} : data.SeedsList)
        FindFaults(rules, level, seed, faults);
    for (auto& [step, fault] : faults) problems.Error(Base::Format("guide, step {0}: {1}", step + 1, fault));
}

} // namespace Puzzle::Match3
