/*
 * Finds shapes of equally coloured pieces, damages them and their neighbours, and may leave a
 * special piece behind. While the board is unstable, Tick() drives the chain: UpdateCandidates()
 * caches the possible matches, ResolveMatches() goes through them by priority, CheckMatch() tells
 * whether their pieces are ready, and Resolve() deals the damage and adds the bonus. The outcome
 * sets the stability lock, which ties the stability of the board to matches that are still
 * pending. The feature class at the end owns the patterns and stores them.
 */
#include "match3/rules/matching/Match.h"

#include "base/Find.h"
#include "match3/rules/board/BoardState.h"
#include "match3/rules/elements/ColorComponent.h"
#include "match3/rules/elements/Health.h"
#include "match3/rules/elements/HideContent.h"
#include "match3/rules/matching/MatchDamage.h"
#include "match3/rules/movement/Mass.h"
#include "match3/rules/movement/Move.h"
#include "match3/rules/movement/Stability.h"
#include "match3/rules/objectives/TargetsManager.h"
#include "match3/rules/playing/GameState.h"
#include "match3/rules/playing/Selection.h"
#include "match3/rules/spawning/LockedCellSpawn.h"
#include "puzzle/game/StateDigest.h"

#include <algorithm>
#include <utility>

namespace Puzzle::Match3 {

namespace {

/// How long matches are still resolved after the end of the level.
constexpr DeltaTime MatchTimeAfterEnd(10'000);

} // namespace

/// Match that is being resolved, and when each of its pieces last moved.
struct MatchBoardComponent::ResolvedMatch {
    // `Info` and `Data` are references, and AddBonus() copies this struct into a delayed callback.
    // Both objects must therefore outlive that callback.
    const MatchInfo& Info;
    CellPosition Corner;
    Positions Cells;
    // Has one entry for each entry of `Cells`, at the same index.
    std::vector<Time> LastMoves;
    MatchDamageCustomData& Data;
};

void MatchBoardComponent::OnInit() {
    BoardComponent::OnInit();
    Board& board = game.Board();
    state = &BoardState::Of(board);
    selection = board.GetComponent<ISelectionBoardComponent>();
    gameState = board.GetComponent<IGameStateBoardComponent>();
    targets = board.GetComponent<ITargetsManagerBoardComponent>();
    // The stability component is required, while the game state and the targets manager may be
    // missing and are tested for null before use.
    auto& boardStability = *board.GetComponent<IStabilityBoardComponent>();
    stability = &boardStability;
    stabilityLock = boardStability.CreateLock(this);
    // Tick() goes to Rest() on a stable board, so this subscription is what wakes the component
    // again.
    connections += boardStability.BoardStabilityChanged.Subscribe([this](bool) { Wake(); });
}

void MatchBoardComponent::OnRelease() {
    stabilityLock->Release();
    BoardComponent::OnRelease();
}

void MatchBoardComponent::Tick(DeltaTime dt) {
    if (stability->IsStable()) return Rest();
    // The time is refilled on each tick during play, and also if the board has no game state.
    // After the end it runs down: with ticks of 4,000 it goes from 10,000 to 6,000, 2,000 and
    // -2,000, and the third tick stops the matching.
    if (!gameState || gameState->IsPlaying())
        remainingTimeAfterEnd = MatchTimeAfterEnd;
    else
        remainingTimeAfterEnd -= dt;
    if (remainingTimeAfterEnd < DeltaTime::Zero)
        stabilityLock->Unlock();
    else
        ForceCheckMatch();
}

// The cached candidates are left out, because they are derived from the colours on the board.
void MatchBoardComponent::AddState(StateDigest& digest) const {
    digest.Add(remainingTimeAfterEnd.Milliseconds());
    digest.Add(stabilityLock->IsLocked());
    digest.Add(isBonusLockedOnCreate);
}

void MatchBoardComponent::ForceCheckMatch() { stabilityLock->SetState(ResolveMatches()); }

/// Pieces of one colour that form a shape. Their match may still be impossible, for example because a piece is moving.
struct MatchBoardComponent::MatchCandidate {
    // Refers to an entry of the feature's patterns, so a cached candidate is valid only as long as
    // that entry exists.
    const MatchInfo& Info;
    int Color;
    CellPosition Corner;
    Positions Cells;
};

/// Updates `candidates` if colours on the board have changed. Shapes with a better priority come first.
void MatchBoardComponent::UpdateCandidates() {
    const auto& colors = state->Colors(); // also updates ColorVersion()
    if (matchedVersion == state->ColorVersion()) return;
    matchedVersion = state->ColorVersion();
    bool isUnchanged = true;
    for (std::size_t color = 0; color < colors.size(); ++color) {
        if (colors[color] == checkedCells[color]) continue;
        checkedCells[color] = colors[color];
        // A changed colour often has the same matched cells as before, for example when a single
        // piece lands away from its colour. Then the old candidates can be kept.
        CellSet newMatchedCells = feature.Patterns().FindMatched(colors[color]);
        // Before the first check, `matchedCells` has no rows, and so differs from an empty set of the board's height.
        const bool areBothEmpty = newMatchedCells.IsEmpty() && matchedCells[color].IsEmpty();
        if (!areBothEmpty && newMatchedCells != matchedCells[color]) isUnchanged = false;
        matchedCells[color] = std::move(newMatchedCells);
    }
    // `candidates` is null until the first list is built. That list is created even if it is
    // empty, because ResolveMatches() dereferences the pointer.
    if (candidates && isUnchanged) return;

    auto newCandidates = std::make_shared<std::vector<MatchCandidate>>();
    std::vector<std::pair<int, int>> colorCounts; // the colours that have any, and in how many cells
    for (std::size_t color = 0; color < colors.size(); ++color)
        if (const int count = matchedCells[color].Count()) colorCounts.emplace_back(static_cast<int>(color), count);
    // Patterns form the outer loop, so a better shape of one colour comes before a lesser shape of
    // another. Colours with too few matched cells are skipped: 4 cells can't hold a pattern of
    // length 5.
    for (const MatchInfo* info : feature.Patterns().Infos())
        for (const auto& [color, count] : colorCounts)
            if (count >= info->Pattern.Length())
                FindPlaces(info->Bits, matchedCells[static_cast<std::size_t>(color)], [&](CellPosition corner) {
                    newCandidates->push_back({*info, color, corner, info->GetCellPositions(corner)});
                    // Returning false makes the search go on, so overlapping places are listed
                    // too: in a row of four, a row of three fits at two corners. ResolveMatches()
                    // chooses between them.
                    return false;
                });
    // Replaces the pointer and leaves the old list untouched, because a loop in ResolveMatches()
    // may still be reading it.
    candidates = std::move(newCandidates);
}

/// Resolves all matches that are possible now. Returns true if there are any, including those that still have to wait.
bool MatchBoardComponent::ResolveMatches() {
    UpdateCandidates();
    if (candidates->empty()) return false;

    const auto currentCandidates = candidates; // resolved matches may replace `candidates`
    // Cells of the matches found so far. The set of a colour has no rows until its first match.
    std::array<CellSet, Color::Count> usedByColor;
    bool isFound = false;
    for (const MatchCandidate& candidate : *currentCandidates) {
        CellSet& usedCells = usedByColor[static_cast<std::size_t>(candidate.Color)];
        if (usedCells.Height() && std::ranges::any_of(candidate.Cells, [&](auto cell) { return usedCells.Has(cell); }))
            continue;
        // Checked at this point because the list knows only colours: pieces may have started to
        // move since it was built, or an earlier match in this loop may have hit them. An
        // impossible match claims no cells, which leaves them to lesser shapes.
        const CheckResult result = CheckMatch(candidate.Cells);
        if (result == CheckResult::None) continue;
        isFound = true;
        if (!usedCells.Height()) usedCells = CellSet(matchedCells[static_cast<std::size_t>(candidate.Color)].Height());
        // A match on hold claims its cells as well. Otherwise a smaller shape could use up the
        // pieces of a better one that is only waiting for a piece to land.
        for (const CellPosition cell : candidate.Cells) usedCells.Set(cell, true);
        if (result == CheckResult::Damage) Resolve(candidate.Info, candidate.Corner, Color(candidate.Color));
    }
    return isFound;
}

// None means that the cell can't take part as it is, and Hold that the match should be tried again
// later. A locked cell or colour gives None even if the piece is moving, because the locks are
// tested first.
auto MatchBoardComponent::CheckCell(const Cell& cell, const IColorCellObjectComponent* color) const -> CheckResult {
    if (cell.IsLocked()) return CheckResult::None;
    if (!color || color->IsLocked()) return CheckResult::None;
    const ICellObject& piece = *color->Owner();
    const auto* move = piece.GetComponent<IMoveCellObjectComponent>();
    // A piece without a move component counts as standing still.
    if (move && (move->IsMoving() || move->IsHolding())) return CheckResult::Hold;
    if (IsCovered(cell, piece.Priority())) return CheckResult::None;
    // Any dead object in the cell delays the match, not just a dead coloured piece.
    for (const ICellObject* object : cell.Objects())
        if (object->IsDead()) return CheckResult::Hold;
    return CheckResult::Damage;
}

auto MatchBoardComponent::CheckMatch(const Positions& cells) const -> CheckResult {
    for (const CellPosition position : cells) {
        const Cell& cell = *game.Board().GetCell(position);
        const CheckResult result = CheckCell(cell, cell.FindObjectComponent<IColorCellObjectComponent>());
        if (result != CheckResult::Damage) return result;
    }
    return CheckResult::Damage;
}

// Works on the current colours and leaves the cached candidates alone. FitAnywhere() spares
// colours without any shape the slower search. Matches on hold don't count, only those that could
// be resolved now.
bool MatchBoardComponent::HasMatchOnBoard() const {
    for (const CellSet& cells : state->Colors())
        if (feature.Patterns().FitAnywhere(cells))
            for (const MatchInfo* info : feature.Patterns().Infos())
                if (FindPlaces(info->Bits, cells, [&](CellPosition corner) {
                        return CheckMatch(info->GetCellPositions(corner)) == CheckResult::Damage;
                    }))
                    return true;
    return false;
}

// Tries each colour in the cell and keeps those that complete no shape there. With a pattern of
// three in a row and two red pieces to the left of the cell, red is left out. The result is empty
// if each colour would match.
std::vector<Color> MatchBoardComponent::GetSafeColors(CellPosition cell) const {
    std::vector<Color> safe;
    const auto& colors = state->Colors();
    CellSet cells;
    for (int color = 0; color < Color::Count; ++color) {
        // Works on a copy, since the trial piece must not show up in the colours of the board.
        cells = colors[static_cast<std::size_t>(color)];
        cells.Set(cell, true);
        if (!feature.Patterns().FitAround(cell, cells)) safe.push_back(Color(color));
    }
    return safe;
}

void MatchBoardComponent::Resolve(const MatchInfo& info, CellPosition corner, Color color) {
    auto& data = *game.Make<MatchDamageCustomData>(info.BonusFactory != nullptr);
    ResolvedMatch match{info, corner, info.GetCellPositions(corner), {}, data};
    // The times must be read before the damage, which can destroy the pieces. A piece that can't
    // move gets Time::Zero.
    for (const CellPosition cell : match.Cells) {
        const auto* move = game.Board().GetCell(cell)->FindObjectComponent<IMoveCellObjectComponent>();
        match.LastMoves.push_back(move ? move->LastMoveTime() : Time::Zero);
    }
    Damage(match.Cells, DamageType::Match, color, &match.Data);
    // Must follow the first Damage(), because the neighbours are collected around cells that have
    // lost their coloured piece by then.
    Damage(GetAdjacentsDestroyedObjects(match.Cells), DamageType::MatchSibling, color, nullptr);
    Matched.Raise(match.Cells);
    // Comes last, so that the bonus can use a cell that the hits have emptied.
    if (info.BonusFactory) AddBonus(match);
}

/// Hits several cells. All hits have the same id, so that an element in two of the cells can ignore the second hit.
void MatchBoardComponent::Damage(const Positions& cells, DamageType type, Color color,
                                 const MatchDamageCustomData* data) {
    const Match3::Damage damage(game, type, 1, data, {.Color = color});
    // All cells are reserved before the first hit and released after the last one. A cell that is
    // listed twice is reserved twice and released twice, so the calls stay balanced.
    if (targets)
        for (const CellPosition cell : cells) targets->ReserveCell(cell);
    for (const CellPosition cell : cells) Hit(game.Board().GetCell(cell), damage);
    if (targets)
        for (const CellPosition cell : cells) targets->ReleaseCell(cell);
}

/// Returns the neighbours of the cells whose pieces were destroyed. A neighbour of two such cells is listed twice.
auto MatchBoardComponent::GetAdjacentsDestroyedObjects(const Positions& cells) const -> Positions {
    Positions neighbours;
    for (const CellPosition cell : cells) {
        // The coloured piece has survived the hit, so its neighbours are spared.
        if (game.Board().GetCell(cell)->FindObjectComponent<IColorCellObjectComponent>()) continue;
        for (const CellOffset step : adjacents)
            if (game.Board().GetCell(cell + step) && !Base::Contains(cells, cell + step))
                neighbours.push_back(cell + step);
    }
    return neighbours;
}

// Builds the piece first, because CanAttach() needs it to test the cells. If no cell takes it, the
// bonus is handed to a locked cell of the match that has no piece with mass; without such a cell,
// the match leaves no bonus.
void MatchBoardComponent::AddBonus(const ResolvedMatch& match) {
    ICellObject* bonus = BuildBonus(match);
    if (!bonus) return;
    if (TrySpawnBonus(*bonus, match.Data,
                      GetBonusCell(match, [&](const Cell& cell) { return cell.CanAttach(*bonus); })))
        return;
    // The piece was not attached to a cell, so it has to be released here.
    bonus->Release();

    Cell* lockedCell = GetBonusCell(match, [](const Cell& cell) {
        return cell.IsLocked() && !cell.FindObjectComponent<IMassCellObjectComponent>();
    });
    if (!lockedCell) return;
    game.Make<LockedCellSpawn>(*lockedCell, [this, match, lockedCell] {
        // The first piece is gone by now, so a new one is built. It is released in turn if the
        // cell still doesn't take it.
        ICellObject* delayedBonus = BuildBonus(match);
        if (delayedBonus && !TrySpawnBonus(*delayedBonus, match.Data, lockedCell)) delayedBonus->Release();
    });
}

// Needs a match whose pattern has a BonusFactory, which Resolve() has checked. The caller must
// attach or release the piece.
ICellObject* MatchBoardComponent::BuildBonus(const ResolvedMatch& match) {
    const auto record = match.Info.BonusFactory->Construct();
    return record ? game.Factory().Build(*record) : nullptr;
}

/// Returns the cell for the special piece: of the cells that pass `test`, the one whose piece moved last and so
/// completed the match. Cells of the shape's `BonusPattern` are preferred. Null if no cell passes.
Cell* MatchBoardComponent::GetBonusCell(const ResolvedMatch& match, const std::function<bool(const Cell&)>& test) {
    // The first round allows only the preferred cells, and the second any cell of the match.
    for (const bool onlyBonus : {true, false}) {
        const Positions allowed = match.Info.GetCellPositions(match.Corner, onlyBonus);
        std::vector<Cell*> latestCells;
        Time lastMoveTime;
        for (std::size_t i = 0; i < match.Cells.size(); ++i) {
            Cell* cell = game.Board().GetCell(match.Cells[i]);
            // Cells that fail are skipped before their time is compared, so a late move into an
            // unsuitable cell doesn't rule out the others.
            if (!Base::Contains(allowed, match.Cells[i]) || !test(*cell)) continue;
            // A later time discards the cells collected so far, and an equal time adds to them.
            // Moves at 5, 9 and 9 leave the second and third cell, and the shuffle below decides
            // between them.
            if (match.LastMoves[i] > lastMoveTime) latestCells.clear();
            lastMoveTime = std::max(lastMoveTime, match.LastMoves[i]);
            if (match.LastMoves[i] == lastMoveTime) latestCells.push_back(cell);
        }
        if (latestCells.empty()) continue;
        game.RandomShuffle(latestCells);
        return latestCells[0];
    }
    return nullptr;
}

bool MatchBoardComponent::TrySpawnBonus(ICellObject& bonus, MatchDamageCustomData& data, Cell* cell) {
    // The cell is null if GetBonusCell() found none. CanAttach() is tested again for the delayed
    // bonus, whose cell was chosen for being locked. On false, the piece still belongs to the
    // caller.
    if (!cell || !cell->CanAttach(bonus)) return false;
    data.SetBonusPosition(cell->Position(), bonus);
    cell->Attach(bonus);
    // Locks the health of the new piece for a while: created at time 1,000 with a delay of 200, it
    // stays locked until 1,200. A piece without health gets no lock.
    if (auto* health = bonus.GetComponent<IHealthCellObjectComponent>(); health && isBonusLockedOnCreate)
        health->LockStack.AddLock(
            std::make_shared<TimeoutLock>(game, game.CurrentTime() + feature.BonusCreateDelay.Value()));
    // Raised only after the piece is in its cell and locked, so that listeners find it in its
    // final state.
    BonusCreated.Raise(data);
    return true;
}

// `patterns` is what the search uses, and `matches` keeps the same data for Serialize(). Both must
// be extended together.
void MatchBoardComponentFeature::AddMatches(std::vector<std::shared_ptr<MatchPatternData>> data) {
    patterns.Add(data);
    matches.insert(matches.end(), data.begin(), data.end());
}

void MatchBoardComponentFeature::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    BoardComponentFeature::Serialize(s);
    s.AddAny(BonusCreateDelay);
    // Reading fills a copy, because loaded matches have to pass through AddMatches() to reach
    // `patterns` too.
    auto stored = matches;
    s.AddAny(stored);
    if (!s.IsWriter()) AddMatches(std::move(stored));
}

} // namespace Puzzle::Match3
