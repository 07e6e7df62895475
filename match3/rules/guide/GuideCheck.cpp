/*
 * Finds guide steps that can't be followed by checking their stored names and then playing the
 * level. CheckGuide runs one game per seed through FindFaults, which answers each shown step with
 * the command from MakeCommandFor and collects the indexes of the steps that the guide passes
 * over. The faults of all seeds share one set and are reported after the last game.
 */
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
#include <optional>
#include <set>
#include <utility>
#include <vector>

namespace Puzzle::Match3 {

namespace {

/// Returns the command that does what the step asks for.
std::shared_ptr<const ICommand> MakeCommandFor(const GuideStepProcessor& step) {
    const GuideStepCells& cells = step.Cells();
    using enum GuideStepFinishEventType;
    // Tested before the cells, because a step that ends with a click may have cells too. The
    // command is not interrupted by default, so it triggers ClickInside, which is part of both
    // conditions.
    if (step.FinishCondition() == Click || step.FinishCondition() == (Click | DoubleTap))
        return std::make_shared<ClickTutorialCommand>();
    if (step.GuideId() == GuideStepDataIds::BoosterShuffleApply)
        return std::make_shared<ActivateJesterCapBoosterCommand>(true);
    const bool isForGlove = step.GuideId() == GuideStepDataIds::BoosterMoveApply;
    // The glove step keeps its swipe in SelectionPositions, which for other steps holds a cell to
    // tap. With fewer than two positions there is no swipe, and the tap cases below decide.
    const auto& swipe = isForGlove ? cells.SelectionPositions : cells.SwapPositions;
    if (swipe.size() > 1) return std::make_shared<SwipeCommand>(ToCell(swipe[0]), ToCell(swipe[1]));
    if (!cells.TapPositions.empty()) return std::make_shared<TapCommand>(ToCell(cells.TapPositions[0]));
    if (!cells.SelectionPositions.empty()) return std::make_shared<TapCommand>(ToCell(cells.SelectionPositions[0]));
    // Without any cells, what is left to do is to choose the booster.
    return std::make_shared<SelectBoosterCommand>(BoosterChoice{step.BoosterType()});
}

/// Returns null if the level has no guide.
const GuideBoardComponentData* FindGuide(const BoardData& board) {
    for (auto& record : board.BoardComponents)
        if (const auto* guide = dynamic_cast<const GuideBoardComponentData*>(record.get());
            guide && !guide->StepDatas.empty())
            return guide;
    return nullptr;
}

/// Reports steps whose name the game does not know, or which are stored with cells although their kind has none, or the
/// other way round.
void FindUnknownSteps(const std::vector<std::shared_ptr<GuideStepData>>& steps, ProblemList& problems) {
    for (std::size_t i = 0; i < steps.size(); ++i) {
        const GuideStepData* step = steps[i].get();
        // Missing entries and Match3GuideStepData are not checked by name.
        if (!step || dynamic_cast<const Match3GuideStepData*>(step)) continue;
        const bool hasCells = dynamic_cast<const CustomM3GuideStepData*>(step);
        // Empty for an unknown name, which is reported as such; otherwise it tells whether the
        // step should be stored with cells.
        const std::optional<bool> needsCells = NamesCells(step->GuideId());
        if (!needsCells)
            problems.Error(Base::Format("guide, step {0}: there is no step \"{1}\"", i + 1, step->GuideId()));
        else if (*needsCells != hasCells)
            problems.Error(Base::Format("guide, step {0}: \"{1}\" is a step {2} cells", i + 1, step->GuideId(),
                                        *needsCells ? "with" : "without"));
    }
}

/// Adds the steps that can't be followed when the level is played with this seed, by their index.
void FindFaults(const std::shared_ptr<const GameRules>& rules, const std::shared_ptr<const LevelData>& level, int seed,
                std::set<std::size_t>& faults) {
    // At 20 ms per tick, 3000 ticks limit a game to 60 seconds. The wait of 60 ticks is 1.2
    // seconds, longer than the default NextStepDelay of 1000 ms, during which the guide ignores
    // clicks.
    constexpr int MaxTicks = 3000, TicksBeforeCommand = 60;
    Game game(rules, level, {.RandomSeed = seed});
    const auto& guide = *game.Board().GetComponent<IGuideBoardComponent>();
    const auto& stability = *game.Board().GetComponent<IStabilityBoardComponent>();
    const GuideStepProcessor* step = nullptr;
    int ticksToCommand = 0;
    bool isOver = false;
    // Declared after the game and the variables that the handlers capture, so it is destroyed
    // before them. The handlers are added before Start, so that the first step is not missed.
    Base::Connections events;
    events += guide.ActivateGuideStep.Subscribe([&](auto& next) {
        step = &next;
        ticksToCommand = TicksBeforeCommand;
    });
    events += guide.StepPassedOver.Subscribe([&](std::size_t number) { faults.insert(number); });
    events += guide.TutorialFinished.Subscribe([&] { isOver = true; });
    // The screen deselects a finished tool. Until then, ordinary moves are blocked.
    events += game.EventBus().Subscribe<BoosterApplyEvent>(
        [&](auto&) { game.Action(std::make_shared<SelectBoosterCommand>()); });
    game.Start();
    game.Board().StartGameplay();
    // Stops at the first TutorialFinished. Additional steps are shown only after that, so they are
    // not played.
    for (int tick = 0; tick < MaxTicks && !isOver; ++tick) {
        // Counts only ticks with a stable board: from 60, the 61st such tick reaches -1 and sends
        // the command. The exchange clears the step before the action runs, so each step gets one
        // command, and a step that the action itself brings up is kept.
        if (step && stability.IsStable() && --ticksToCommand < 0)
            game.Action(MakeCommandFor(*std::exchange(step, nullptr)));
        game.Tick(DeltaTime(20));
    }
}

} // namespace

void CheckGuide(const std::shared_ptr<const GameRules>& rules, const std::shared_ptr<const LevelData>& level,
                ProblemList& problems) {
    const GameData& data = *level->GameData;
    const auto* guide = FindGuide(*data.BoardData);
    if (!guide) return;
    FindUnknownSteps(guide->StepDatas, problems);
    // Levels with random seeds are tried with five fixed ones, so that the same level gives the
    // same report each time.
    const bool isSeedRandom = data.GenerateSeed || data.SeedsList.empty();
    std::set<std::size_t> faults;
    for (const int seed : isSeedRandom ? std::vector{1, 2, 3, 4, 5} : data.SeedsList)
        FindFaults(rules, level, seed, faults);
    // A step that fails with several seeds is in the set once, so it is reported once. The set
    // holds indexes from 0: index 2 is shown as step 3.
    for (const std::size_t step : faults)
        problems.Error(Base::Format("guide, step {0}: this move is not possible, or matches nothing", step + 1));
}

} // namespace Puzzle::Match3
