/*
 * Detects that the player is out of moves and rearranges the board. The base class runs a small
 * state machine in Tick(): it waits for the board to come to rest, asks the match component for
 * move hints and, if there are none or a reshuffle was forced, waits for a delay and calls the
 * virtual Reshuffle(). One subclass plans exchanges around a shape that gives a move, and
 * PieceShuffle carries them out over time; the other recolours pieces in place at once. Both
 * declare the game lost after repeated failure.
 */
#include "match3/rules/matching/Reshuffle.h"

#include "base/Find.h"
#include "match3/rules/board/CellModifiers.h"
#include "match3/rules/board/Chip.h"
#include "match3/rules/matching/Match.h"
#include "match3/rules/movement/Stability.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/objectives/Objective.h"
#include "match3/rules/playing/GameState.h"
#include "match3/rules/playing/Selection.h"
#include "match3/rules/playing/UserInputLock.h"
#include "puzzle/game/StateDigest.h"

#include <algorithm>

namespace Puzzle::Match3 {

void ReshuffleBoardComponent::OnInit() {
    BoardComponent::OnInit();
    Board& board = game.Board();
    stability = board.GetComponent<IStabilityBoardComponent>();
    match = board.GetComponent<MatchBoardComponent>();
    gameState = board.GetComponent<IGameStateBoardComponent>();
    objectives = board.GetComponent<ILevelObjectivesBoardComponent>();
    input = board.GetComponent<IUserInputLockBoardComponent>();
    // The lock reads `state`, so nobody has to remove it: input is blocked exactly while the delay
    // runs, even if IsIdle() cuts the delay short.
    input->AddLock(std::make_shared<PredicateLock>([this] { return state == State::Shuffle; }));
    connections += stability->BoardStabilityChanged.Subscribe([this](bool) { Wake(); });
}

void ReshuffleBoardComponent::Force() {
    isForced = true;
    Wake();
}

void ReshuffleBoardComponent::Lock(std::shared_ptr<const ILock> lock) {
    locks.AddLock(std::move(lock));
    Wake();
}

bool ReshuffleBoardComponent::IsIdle() const {
    // `objectives` may be null, and so may its user action objective; the check for remaining
    // moves is skipped then.
    const ILevelObjective* moves = objectives ? objectives->UserActionObjective() : nullptr;
    return !gameState->IsPlaying() || locks.IsLocked() || (moves && moves->Progress() == 0);
}

void ReshuffleBoardComponent::Tick(DeltaTime) {
    if (IsIdle()) {
        // Leaves a started delay, too. A stable board is put into WaitForStable, so that the first
        // tick after the idle time looks for moves at once instead of waiting for the next
        // disturbance.
        state = stability->IsStable() ? State::WaitForStable : State::WaitForUnstable;
        return;
    }
    switch (state) {
    case State::WaitForUnstable:
        // Rest() is reached only on a stable board without a forced request. Whatever can end this
        // wait calls Wake(): a change of stability, Force() and Lock().
        if (!stability->IsStable() || isForced)
            state = State::WaitForStable;
        else
            Rest();
        break;
    case State::WaitForStable:
        if (!stability->IsStable()) break;
        if (!isForced && !match->GetMoveHints(MatchHintHalt::Any).empty()) {
            state = State::WaitForUnstable;
            break;
        }
        state = State::Shuffle;
        // Cleared at the start of the delay, so a Force() that arrives during it leads to another
        // reshuffle afterwards.
        isForced = false;
        shuffleStartTime = game.CurrentTime();
        ShuffleBefore.Raise();
        break;
    case State::Shuffle:
        if (game.CurrentTime() - shuffleStartTime <= delayBefore.Value()) break;
        // Left before Reshuffle() runs, which ends the input lock from OnInit(). The next search
        // for moves has to wait until the board has been unstable, unless one is forced.
        state = State::WaitForUnstable;
        Reshuffle();
        ShuffleAfter.Raise();
        break;
    }
}

void ReshuffleBoardComponent::AddState(StateDigest& digest) const {
    digest.Add(static_cast<int>(state));
    digest.Add(shuffleStartTime.Milliseconds);
    digest.Add(isForced);
    digest.Add(locks.IsLocked());
}

// PatternBasedReshuffle

PatternBasedReshuffle::PatternBasedReshuffle(const Origin& origin,
                                             const PatternBasedReshuffleBoardComponentFeature& feature)
    : ReshuffleBoardComponent(origin, feature.DelayBefore), feature(feature) {}

void PatternBasedReshuffle::OnInit() {
    ReshuffleBoardComponent::OnInit();
    hintPatterns = match->GetAllHintPatterns();
    // Reshuffle() shuffles this list, and the result depends on its initial order: with another one, replays of stored
    // games would differ.
    std::ranges::stable_sort(hintPatterns, {},
                             [](const MatchHintInfo* shape) { return shape->Bits.Width * shape->Bits.Height; });
}

void PatternBasedReshuffle::Tick(DeltaTime dt) {
    // The state machine stands still while pieces are moving. Once they have changed cells,
    // Disturb() reports it, so that matches and missing moves are looked for again.
    if (!shuffle.IsRunning()) return ReshuffleBoardComponent::Tick(dt);
    if (shuffle.Tick(game.CurrentTime())) stability->Disturb();
}

void PatternBasedReshuffle::Reshuffle() {
    game.RandomShuffle(hintPatterns);
    ReshuffleUtils::Pieces pieces = ReshuffleUtils::GetSuitableObjects(game.Board(), feature.BonusTypes);
    PieceShuffle::Plan plan;
    const auto colored = ReshuffleUtils::FindColorCells(pieces);
    const auto pattern = ReshuffleUtils::InsertPattern(colored.Cells, colored.Colors, hintPatterns, game.Board(),
                                                       *match, /*withoutSafeColorsCheck*/ false);
    // Must come before ExchangeInPairs(): it takes the pieces of the pattern out of `pieces`, and
    // otherwise the random pairs could tear the new move apart. With an empty pattern it does
    // nothing, and all pieces are just exchanged.
    ReshuffleUtils::CompletePattern(pattern, pieces, plan);
    ReshuffleUtils::ExchangeInPairs(game, pieces, plan);
    failures = pattern.Cells.empty() ? failures + 1 : 0;
    constexpr DeltaTime ReshuffleAnimationDuration(400);
    // Shorter than the default AnimationDelay: input is free again after 400 ms, while the pieces
    // change cells only after 1000 ms.
    input->AddLock(std::make_shared<TimeoutLock>(game, game.CurrentTime() + ReshuffleAnimationDuration));
    // Has to precede Begin(), which moves the plan away.
    Shuffled.Raise(plan, feature.AnimationDelay.Value());
    Shuffle.Raise();
    shuffle.Begin(std::move(plan), game.CurrentTime(), feature.AnimationDelay.Value());
    // A single success resets the counter, so it takes 11 failures in a row to lose.
    if (failures > 10) gameState->ForceLoseWithoutCountinue();
}

void PatternBasedReshuffle::AddState(StateDigest& digest) const {
    ReshuffleBoardComponent::AddState(digest);
    digest.Add(failures);
    shuffle.AddState(digest);
}

// RecoloringReshuffle

RecoloringReshuffle::RecoloringReshuffle(const Origin& origin, const RecoloringReshuffleBoardComponentFeature& feature)
    : ReshuffleBoardComponent(origin, feature.DelayBefore), pieceType(feature.PieceType) {}

void RecoloringReshuffle::Reshuffle() {
    const std::vector<Cell*> cells = FindCells();
    std::vector<CellPosition> positions;
    std::vector<Color> available;
    for (Cell* cell : cells) {
        positions.push_back(cell->Position());
        available.push_back(cell->FindObjectComponent<IColorCellObjectComponent>()->Color());
    }
    ShuffleList.Raise(positions);

    // Each piece is recoloured with regard to the colours its neighbours have got by then, so a
    // further pass can give another result. The first pass that leaves a move ends the search.
    for (int pass = 0; pass < 10; ++pass) {
        for (Cell* cell : cells) {
            auto& piece = *cell->FindObjectComponent<IColorCellObjectComponent>();
            std::vector<Color> colors = match->GetSafeColors(cell->Position());
            // FindCells() leaves out pieces in goal colours, so `available` has none of them and
            // no piece can turn into one here.
            std::erase_if(colors, [&](Color color) { return !Base::Contains(available, color); });
            // The present colour is dropped only if there is another choice. With red and blue
            // left, a red piece turns blue; with red alone, it stays red.
            if (colors.size() > 1) std::erase(colors, piece.Color());
            if (!colors.empty()) Recolor(piece, colors[static_cast<std::size_t>(game.GetRandom()) % colors.size()]);
        }
        if (!match->GetMoveHints(MatchHintHalt::Any).empty()) return Shuffle.Raise();
    }
    gameState->ForceLoseWithoutCountinue();
}

std::vector<Color> RecoloringReshuffle::GoalColors() const {
    std::vector<Color> goalColors;
    if (!objectives) return goalColors;
    for (const ILevelObjective* goal : objectives->ObjectivesToWin()) {
        if (goal->State() == ObjectiveState::Completed) continue;
        for (auto& record : goal->EntityData().CellObjectDatas()) {
            const auto* chip = dynamic_cast<const ChipCellObjectData*>(record.get());
            if (chip && chip->ColorComponent) goalColors.push_back(chip->ColorComponent->Color);
        }
    }
    return goalColors;
}

/// Returns the cells whose pieces may be recoloured. Pieces of colours that unfinished goals ask for are left out, so
/// none of them disappear and none are added.
std::vector<Cell*> RecoloringReshuffle::FindCells() const {
    const std::vector<Color> goalColors = GoalColors();
    Board& board = game.Board();
    const auto& selection = *board.GetComponent<ISelectionBoardComponent>();
    std::vector<Cell*> cells;
    for (int y = 0; y < board.Height(); ++y)
        for (int x = 0; x < board.Width(); ++x) {
            const CellPosition position{x, y};
            Cell& cell = *board.GetCell(position);
            const auto* piece = cell.FindObjectComponent<IColorCellObjectComponent>();
            if (!piece || piece->Owner()->TypeId() != pieceType || Base::Contains(goalColors, piece->Color())) continue;
            const auto* modifiers = cell.GetComponent<ICellModifierCellComponent>();
            if (modifiers && modifiers->Has(CellModifier::NoReshuffle)) continue;
            constexpr CellOffset steps[] = {{-1, 0}, {1, 0}, {0, -1}, {0, 1}};
            // A piece that can't be swapped with any of its four neighbours keeps its colour.
            if (std::ranges::any_of(steps, [&](auto step) { return selection.CanSwap(position, position + step); }))
                cells.push_back(&cell);
        }
    return cells;
}

} // namespace Puzzle::Match3
