#include "match3/rules/matching/Reshuffle.h"

#include "match3/rules/board/CellModifiers.h"
#include "match3/rules/board/Chip.h"
#include "match3/rules/matching/Match.h"
#include "match3/rules/matching/ShuffleIgnore.h"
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
    board.GetComponent<IUserInputLockBoardComponent>()->AddLock(
        std::make_shared<PredicateLock>([this] { return IsBusy(); }));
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
    const ILevelObjective* moves = objectives ? objectives->UserActionObjective() : nullptr;
    return !gameState->IsPlaying() || locks.IsLocked() || (moves && moves->Progress() == 0);
}

void ReshuffleBoardComponent::Tick(DeltaTime) {
    if (IsIdle()) {
        state = stability->IsStable() ? State::WaitForStable : State::WaitForUnstable;
        return;
    }
    switch (state) {
    case State::WaitForUnstable:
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
        isForced = false;
        since = game.CurrentTime();
        ShuffleBefore.Raise();
        break;
    case State::Shuffle:
        if (game.CurrentTime() - since <= delayBefore.Value()) break;
        state = State::WaitForUnstable;
        Reshuffle();
        break;
    }
}

void ReshuffleBoardComponent::AddState(StateDigest& digest) const {
    digest.Add(static_cast<int>(state));
    digest.Add(since.Milliseconds);
    digest.Add(isForced);
    digest.Add(locks.IsLocked());
}

// PatternBasedReshuffle

PatternBasedReshuffle::PatternBasedReshuffle(const Origin& origin,
                                             const PatternBasedReshuffleBoardComponentFeature& feature)
    : ReshuffleBoardComponent(origin, feature.DelayBefore), bonusTypes(feature.BonusTypes) {}

void PatternBasedReshuffle::OnInit() {
    ReshuffleBoardComponent::OnInit();
    stabilityLock = stability->CreateLock(this);
    hintPatterns = match->GetAllHintPatterns();
    std::ranges::stable_sort(hintPatterns, {},
                             [](const MatchHintInfo* shape) { return shape->Bits.Width * shape->Bits.Height; });
}

void PatternBasedReshuffle::OnRelease() {
    stabilityLock->Release();
    ReshuffleBoardComponent::OnRelease();
}

void PatternBasedReshuffle::Tick(DeltaTime dt) {
    if (plannedAt && !isRecolored && game.CurrentTime() - *plannedAt >= RecolorDelay) ChangeColors();
    if (plannedAt && game.CurrentTime() - *plannedAt >= ExchangeDelay) SwapObjects();
    ReshuffleBoardComponent::Tick(dt);
}

void PatternBasedReshuffle::Reshuffle() {
    game.RandomShuffle(hintPatterns);
    ReshuffleUtils::Pieces pieces = ReshuffleUtils::GetSuitableObjects(game.Board(), bonusTypes);
    if (const auto* ignored = game.Board().GetComponent<IShuffleIgnoreBoardComponent>())
        for (auto piece = pieces.begin(); piece != pieces.end();) {
            const auto* chip = dynamic_cast<const IChipCellObject*>(piece->second);
            piece = chip && ignored->ContainsColor(chip->Color()) ? pieces.erase(piece) : std::next(piece);
        }

    plan.clear();
    const bool isInserted = InsertPattern(pieces);
    std::vector<std::pair<CellPosition, ICellObject*>> others(pieces.begin(), pieces.end());
    game.RandomShuffle(others);
    for (std::size_t i = others.size(); i >= 2; i -= 2) {
        const auto& [from, piece] = others[i - 1];
        const auto& [to, other] = others[i - 2];
        plan.push_back({from, to, piece, other, Color()});
    }
    failures = isInserted ? 0 : failures + 1;
    plannedAt = game.CurrentTime();
    isRecolored = false;
    stabilityLock->Lock();
    Shuffled.Raise(plan);
    Shuffle.Raise();
    if (failures > 10) gameState->ForceLoseWithoutContinue();
}

/// Plans a place where the player will have a move, and takes its pieces out of the map.
bool PatternBasedReshuffle::InsertPattern(ReshuffleUtils::Pieces& pieces) {
    const auto colored = ReshuffleUtils::FindColorCells(pieces);
    const auto [cells, color] =
        ReshuffleUtils::InsertPattern(colored.Cells, colored.Colors, hintPatterns, game.Board(), *match, false);
    const auto colorOf = [&](CellPosition cell) -> IColorCellObjectComponent& {
        return *pieces.at(cell)->GetComponent<IColorCellObjectComponent>();
    };
    ReshuffleUtils::Positions toFill;
    for (const CellPosition cell : cells)
        if (colorOf(cell).Color() == color)
            pieces.erase(cell);
        else
            toFill.push_back(cell);
    for (const CellPosition to : toFill) {
        const auto [from, colorChange] = ReshuffleUtils::GetObjectToShuffleFrom(toFill, pieces, color);
        if (from == CellPosition::Invalid) {
            colorOf(to).SetColor(color); // nothing else is left
        } else {
            plan.push_back({from, to, pieces.at(from), pieces.at(to), colorChange ? color : Color()});
            pieces.erase(from);
        }
        pieces.erase(to);
    }
    return !cells.empty();
}

void PatternBasedReshuffle::ChangeColors() {
    isRecolored = true;
    for (const ShuffleObjectData& move : plan)
        if (!move.ColorTo.IsColorless())
            move.CellObjectFrom->GetComponent<IColorCellObjectComponent>()->SetColor(move.ColorTo);
}

void PatternBasedReshuffle::SwapObjects() {
    plannedAt.reset();
    for (const ShuffleObjectData& move : plan) Cell::Swap(*move.CellObjectFrom, *move.CellObjectTo);
    stabilityLock->Unlock();
}

void PatternBasedReshuffle::AddState(StateDigest& digest) const {
    ReshuffleBoardComponent::AddState(digest);
    digest.Add(plannedAt ? plannedAt->Milliseconds : -1);
    digest.Add(isRecolored);
    digest.Add(failures);
    for (const ShuffleObjectData& move : plan) {
        digest.Add(move.CellObjectFrom->Id().Id);
        digest.Add(move.CellObjectTo->Id().Id);
    }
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

    for (int pass = 0; pass < 10; ++pass) {
        for (Cell* cell : cells) {
            auto& piece = *cell->FindObjectComponent<IColorCellObjectComponent>();
            std::vector<Color> colors = match->GetSafeColors(cell->Position());
            std::erase_if(colors, [&](Color color) { return std::ranges::count(available, color) == 0; });
            if (colors.size() > 1) std::erase(colors, piece.Color());
            if (!colors.empty()) piece.SetColor(colors[static_cast<std::size_t>(game.GetRandom()) % colors.size()]);
        }
        if (!match->GetMoveHints(MatchHintHalt::Any).empty()) return Shuffle.Raise();
    }
    gameState->ForceLoseWithoutContinue();
}

/// Colours that an open goal asks for stay as they are, and no more of them come.
std::vector<Cell*> RecoloringReshuffle::FindCells() const {
    std::vector<Color> wanted;
    if (objectives)
        for (const ILevelObjective* goal : objectives->ObjectivesToWin())
            if (goal->State() != ObjectiveState::Completed)
                for (auto& record : goal->EntityData().CellObjectDatas())
                    if (const auto* chip = dynamic_cast<const ChipCellObjectData*>(record.get()))
                        if (chip->ColorComponent) wanted.push_back(chip->ColorComponent->Color);

    Board& board = game.Board();
    const auto& selection = *board.GetComponent<ISelectionBoardComponent>();
    std::vector<Cell*> cells;
    for (int y = 0; y < board.Height(); ++y)
        for (int x = 0; x < board.Width(); ++x) {
            const CellPosition position{x, y};
            Cell& cell = *board.GetCell(position);
            const auto* piece = cell.FindObjectComponent<IColorCellObjectComponent>();
            if (!piece || piece->Owner()->TypeId() != pieceType || std::ranges::count(wanted, piece->Color())) continue;
            const auto* modifiers = cell.GetComponent<ICellModifierCellComponent>();
            if (modifiers && modifiers->Has(CellModifier::NoReshuffle)) continue;
            constexpr CellOffset steps[] = {{-1, 0}, {1, 0}, {0, -1}, {0, 1}};
            if (std::ranges::any_of(steps, [&](auto step) { return selection.CanSwap(position, position + step); }))
                cells.push_back(&cell);
        }
    return cells;
}

} // namespace Puzzle::Match3
