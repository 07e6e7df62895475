/*
 * Turns signals of the board's components into events for the host while a level runs. Handlers
 * subscribed by the constructor either notify the host at once or keep state, such as the result
 * and the number of shuffles, for later reports. Progress and end reports read the goals afresh
 * through Goals(). Flags limit each type of progress and the final end to one report, although a
 * loss, a direct call and the destructor can all lead to the end.
 */
#include "match3/screen/session/LevelReports.h"

#include "engine/app/Log.h"
#include "match3/rules/boosters/InGameBoosters.h"
#include "match3/rules/elements/ColorComponent.h"
#include "match3/rules/elements/Health.h"
#include "match3/rules/events/Vantorre.h"
#include "match3/rules/events/WinStreak.h"
#include "match3/rules/finish/LevelFinishSequence.h"
#include "match3/rules/generators/Bank.h"
#include "match3/rules/guide/Guide.h"
#include "match3/rules/matching/Reshuffle.h"
#include "match3/rules/mechanisms/BasketballField.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/objectives/LevelSettings.h"
#include "match3/rules/objectives/Objective.h"
#include "match3/rules/playing/GameState.h"
#include "match3/rules/playing/Selection.h"
#include "match3/rules/spawning/EmitPreset.h"
#include "puzzle/game/Game.h"

#include <utility>

namespace Puzzle::Match3 {

std::string GetObjectiveName(const ILevelObjective& objective) {
    const auto& kinds = objective.EntityData().CellObjectDatas();
    return GetObjectiveName(kinds.empty() ? nullptr : kinds.front().get());
}

std::string GetObjectiveName(const ICellObjectData* element) {
    if (!element) return "";
    static constexpr std::string_view prefixes[] = {"red", "orange", "yellow", "green", "blue", "violet"};
    std::string name(element->TypeId());
    // ColorId() must be an index into `prefixes`, 0 to 5. A Chip with colour 0 becomes "red Chip";
    // colourless elements keep the bare type name.
    if (const Color color = ColorOf(*element); !color.IsColorless())
        name.insert(0, std::string(prefixes[color.ColorId()]) + " ");
    return name;
}

// The board must have an objectives component. The handlers capture `this`, so the object must
// stay at its address while `events` holds them.
LevelReports::LevelReports(IMetaGame& host, const Game& game, Parts parts)
    : host(host), game(game), parts(parts), objectives(*game.Board().GetComponent<ILevelObjectivesBoardComponent>()) {
    const Board& board = game.Board();
    if (parts.Course) SendStart();

    int index = 0;
    for (const ILevelObjective* goal : objectives.ObjectivesToWin()) {
        // The index is copied into each handler and tells the host the goal's position in
        // ObjectivesToWin(), counted from 0.
        events += goal->Updated.Subscribe([this, index](const ILevelObjective& updated, auto*) {
            this->host.Notify(LevelObjectivesUpdatedEvent(index, updated.InitialValue(), updated.Progress()));
        });
        ++index;
    }
    if (!objectives.ObjectivesToLose().empty())
        events += objectives.ObjectivesToLose()[0]->Updated.Subscribe(
            [this](const ILevelObjective& updated, const LevelObjectiveUpdateData* data) {
                // An update counts as a spent move only if its data names a reason. `this->` is
                // needed because the constructor's parameter hides the member.
                if (this->parts.Player && data && !data->ReasonToIncrement.empty())
                    this->host.Notify(MoveSpentEvent(updated.Progress()));
                // An update without data is taken as the first one and triggers the progress
                // report of the level's start.
                FollowMoves(updated, !data);
            });
    events += board.CellObjectObserverAdded.Subscribe(
        [this](const ICellObject& object) { this->host.Notify(CellObjectCreatedEvent(object.ShareData())); });
    events += board.CellObjectObserverDestroyed.Subscribe(
        [this](const ICellObject& object) { this->host.Notify(CellObjectDestroyedEvent(object.ShareData())); });

    FollowRules(board);
    if (parts.Course) FollowCourse(board);
}

void LevelReports::SendStart() const {
    const auto moves = objectives.ObjectivesToLose();
    host.Notify(StartLevelEvent(game.RandomSeed(), moves.empty() ? -1 : moves[0]->InitialValue(), TypeOf(game.Board()),
                                static_cast<int>(DifficultyOf(game.Board()))));
}

void LevelReports::FollowRules(const Board& board) {
    if (const auto* state = board.GetComponent<IGameStateBoardComponent>()) {
        // These handlers only store the result for SendFinish(). Continue withdraws it, so a level
        // that goes on after a loss is undecided again.
        events += state->Win.Subscribe([this](auto) { result = Won; });
        events += state->Lose.Subscribe([this](auto) { result = Lost; });
        events += state->Continue.Subscribe([this] { result = Undecided; });
    }
    if (const auto* boosters = board.GetComponent<IInGameBoostersBoardComponent>())
        events += boosters->BoosterActivated.Subscribe([this](BoosterChoice used) {
            if (parts.Player && used.HasSelected()) host.Notify(BoosterUsedEvent());
        });
    if (const auto* guide = board.GetComponent<IGuideBoardComponent>()) {
        events += guide->ActivateGuideStep.Subscribe([this](auto&) {
            // exchange() returns the old flag, so only the first step also opens the tutorial: two
            // steps give ActivateGuide, ActivateGuideStep, ActivateGuideStep.
            if (!std::exchange(isGuided, true)) host.Notify(ActivateGuideEvent());
            host.Notify(ActivateGuideStepEvent());
        });
        events += guide->TutorialStepFinished.Subscribe([this] { host.Notify(FinishedGuideStepEvent()); });
        events += guide->TutorialFinished.Subscribe([this] {
            // If no step has been shown, the host knows of no tutorial to close.
            if (!std::exchange(isGuided, false)) return;
            host.Notify(FinishedGuideStepEvent());
            host.Notify(FinishedGuideEvent());
        });
    }
    if (const auto* counted = board.GetComponent<IEventNotificationBoardComponent>()) {
        events += counted->AffectedObject.Subscribe(
            [this](const auto& data) { host.Notify(CellObjectEventAffectedEvent(data)); });
        events += counted->PvpAffectedObject.Subscribe([this](int points) { host.Notify(CellObjectPvpEvent(points)); });
    }
}

void LevelReports::FollowCourse(const Board& board) {
    // The inner handler outlives this function, so it copies `event`. The signal's values are
    // passed on to it: PlayContinues with 5 moves becomes PlayContinuesEvent(5).
    const auto notifyOn = [&](auto& signal, auto event) {
        events += signal.Subscribe([this, event](auto&&... values) { host.Notify(event(values...)); });
    };
    if (const auto* tickets = board.GetComponent<IVantorreBoardComponent>())
        notifyOn(tickets->TicketDestroyed, [] { return CellObjectVantorre(); });
    if (const auto* streak = board.GetComponent<IWinStreakBoardComponent>())
        notifyOn(streak->UserUnlocked, [] { return EndPreGameActivity(); });
    if (const auto* finish = board.GetComponent<ILevelFinishSequenceBoardComponent>()) {
        notifyOn(finish->PlayContinues, [](int moves) { return PlayContinuesEvent(moves); });
        // SendProgress() lets each type through once, so a second loss after bought moves adds no
        // report.
        events += finish->ShowOutOfMovesPanel.Subscribe([this] { SendProgress(GoalProgressType::LevelLose); });
    }
    if (const auto* input = board.GetComponent<ISelectionBoardComponent>(); input && parts.Input) {
        notifyOn(input->Tapped, [](auto&) { return TapInputEvent(); });
        notifyOn(input->Swap, [](auto&) { return SwipeInputEvent(); });
    }
    if (const auto* reshuffle = board.GetComponent<ReshuffleBoardComponent>())
        events += reshuffle->Shuffle.Subscribe([this] { ++shuffleCount; });
}

LevelReports::~LevelReports() {
    if (reasonExit == "pause") return; // the game ends, and Pause() has reported the level
    // SendFinish() still reads the board, so the game and the host must outlive this object. An
    // exception leaving a destructor would terminate the program, hence the guard.
    Engine::Guarded("the report of a level's end", [this] { SendFinish(); });
}

int LevelReports::MovesLeft() const {
    return objectives.ObjectivesToLose().empty() ? -1 : objectives.ObjectivesToLose()[0]->Progress();
}

std::optional<int> LevelReports::CountOnBoard(const ILevelObjective& goal) const {
    struct Row {
        std::string_view goal, element = goal;
    };
    // A row with one name uses it for both fields, through the default of `element`. The last two
    // goals are counted on objects of another type, such as DishWasher for DishWasherTargetDart.
    constexpr Row rows[] = {{"ChineseShop"},
                            {"Sandcastle"},
                            {"Shredder"},
                            {"SafeBox"},
                            {"Pinata"},
                            {"TreasureMap"},
                            {"BasketballField"},
                            {"DishWasherTargetDart", "DishWasher"},
                            {"BoxTargetDart", "BoxWithTargets"}};
    const auto* row = std::ranges::find(rows, TypeIdOf(goal.EntityData()), &Row::goal);
    // No value differs from 0 here: SendProgress() falls back to Progress only when there is no
    // value.
    if (row == std::end(rows)) return std::nullopt;
    int remaining = 0;
    for (const Cell& cell : game.Board().AllCells())
        for (const ICellObject* object : cell.Objects()) {
            if (object->TypeId().Id != row->element) continue;
            // A basketball field is counted by CurrentCount(), even if it has health, too. For
            // other objects health is added up: two Pinata objects with 3 and 2 left give 5.
            if (const auto* field = dynamic_cast<const IBasketballFieldCellObject*>(object))
                remaining += field->CurrentCount();
            else if (const auto* health = object->GetComponent<IHealthCellObjectComponent>())
                remaining += health->Health();
        }
    return remaining;
}

std::vector<LevelReports::Goal> LevelReports::Goals() const {
    std::vector<Goal> goals;
    if (!IsBankLevel(game.Board())) {
        for (const ILevelObjective* goal : objectives.ObjectivesToWin())
            goals.push_back({GetObjectiveName(*goal), goal->Progress(), goal->InitialValue(), CountOnBoard(*goal)});
    } else if (const auto* bank = game.Board().GetComponent<IBankGoalsBoardComponent>()) {
        for (auto& part : bank->GetBankGoals())
            goals.push_back({std::string(part.Name), part.Health, part.InitialHealth, {}});
    }
    return goals;
}

// --- end of the level

void LevelReports::SendFinish() {
    if (isFinishSent || !parts.Course) return;
    // The flag stays false for a pause, so each pause can report and a later call can still send
    // the final end.
    isFinishSent = reasonExit != "pause";
    // Two goals named "red Chip" with 3 of 10 and 4 of 5 become one entry with 7 and 15.
    Base::OrderedMap<std::string, std::pair<int, int>> targets;
    for (const Goal& goal : Goals()) {
        auto& [progress, initial] = targets[goal.Name]; // goals of the same name are added up
        progress += goal.Progress;
        initial += goal.Initial;
    }
    host.Notify(FinishLevelEvent(game.RandomSeed(), int(result), shuffleCount, MovesLeft(), purchasedMoves, reasonExit,
                                 std::move(targets)));
}

void LevelReports::FailLevel(bool byMenu) {
    if (byMenu) reasonExit = "menu";
    // Must be set before SendFinish(), which reads it and ignores further calls once the end is
    // reported.
    result = Lost;
    SendFinish();
}

void LevelReports::Pause(bool isPaused) {
    // After a pause the reason is "game" again, which also lets the destructor report the end.
    reasonExit = isPaused ? "pause" : "game";
    if (isPaused) SendFinish();
}

// --- progress

void LevelReports::FollowMoves(const ILevelObjective& moves, bool isFirst) {
    if (isFirst) SendProgress(GoalProgressType::LevelStart);
    // Doubling avoids the rounding of a division: with 12 of 25 moves left, 24 < 25 reports, while
    // 10 of 20 does not yet. This runs on every update, and SendProgress() drops the repeats.
    if (2 * moves.Progress() < moves.InitialValue()) SendProgress(GoalProgressType::HalfTurns);
}

void LevelReports::SendOutOfMoves() const { host.Notify(OutOfMovesShowEvent(std::max(MovesLeft(), 0))); }

void LevelReports::SendProgress(GoalProgressType type) {
    // Without Course, || stops early and the flag stays untouched. The type is an index into
    // isProgressSent, so its values must be 0 to 2.
    if (!parts.Course || std::exchange(isProgressSent[static_cast<int>(type)], true)) return;
    std::vector<GoalProgressData> goals;
    for (Goal& goal : Goals()) goals.push_back({std::move(goal.Name), goal.LeftOnBoard.value_or(goal.Progress)});
    host.Notify(GoalProgressEvent(type, std::move(goals), isSimplified));
}

} // namespace Puzzle::Match3
