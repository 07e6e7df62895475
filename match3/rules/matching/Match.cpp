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
constexpr DeltaTime afterEnd(10'000);

} // namespace

/// Match that is being resolved, and when each of its pieces last moved.
struct MatchBoardComponent::Group {
    const MatchInfo& Info;
    CellPosition Corner;
    Positions Cells;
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
    auto& boardStability = *board.GetComponent<IStabilityBoardComponent>();
    stability = &boardStability;
    stabilityLock = boardStability.CreateLock(this);
    connections += boardStability.BoardStabilityChanged.Subscribe([this](bool) { Wake(); });
}

void MatchBoardComponent::OnRelease() {
    stabilityLock->Release();
    BoardComponent::OnRelease();
}

void MatchBoardComponent::Tick(DeltaTime dt) {
    if (stability->IsStable()) return Rest();
    if (!gameState || gameState->IsPlaying())
        timeLeftAfterEnd = afterEnd;
    else
        timeLeftAfterEnd -= dt;
    if (timeLeftAfterEnd < DeltaTime::Zero)
        stabilityLock->Unlock();
    else
        ForceCheckMatch();
}

void MatchBoardComponent::AddState(StateDigest& digest) const {
    digest.Add(timeLeftAfterEnd.Milliseconds());
    digest.Add(stabilityLock->IsLocked());
    digest.Add(isBonusLockedOnCreate);
}

void MatchBoardComponent::ForceCheckMatch() { stabilityLock->SetState(ResolveMatches()); }

/// Pieces of one colour that form a shape. Their match may still be impossible, for example because a piece is moving.
struct MatchBoardComponent::Place {
    const MatchInfo& Info;
    int Color;
    CellPosition Corner;
    Positions Cells;
};

/// Updates `places` if colours on the board have changed. Places of shapes with a better priority come first.
void MatchBoardComponent::FindPlacesOfMatches() {
    const auto& colors = state->Colors();
    if (std::exchange(matchedVersion, state->ColorVersion()) == state->ColorVersion()) return;
    bool isAsBefore = true;
    for (std::size_t color = 0; color < colors.size(); ++color)
        if (colors[color] != seen[color]) {
            CellSet now = feature.Patterns().FindMatched(seen[color] = colors[color]);
            isAsBefore &= now == matched[color] || (now.IsEmpty() && matched[color].IsEmpty());
            matched[color] = std::move(now);
        }
    if (places && isAsBefore) return;

    auto found = std::make_shared<std::vector<Place>>();
    std::vector<std::pair<int, int>> candidates; // the colours that have any, and in how many cells
    for (std::size_t color = 0; color < colors.size(); ++color)
        if (const int count = matched[color].Count()) candidates.emplace_back(static_cast<int>(color), count);
    for (const MatchInfo* info : feature.Patterns().Infos())
        for (const auto& [color, count] : candidates)
            if (count >= info->Pattern.Length())
                FindPlaces(info->Bits, matched[static_cast<std::size_t>(color)], [&](CellPosition corner) {
                    found->push_back({*info, color, corner, info->GetCellPositions(corner)});
                    return false;
                });
    places = std::move(found);
}

/// Resolves all matches that are possible now. Returns true if there are any, including those that still have to wait.
bool MatchBoardComponent::ResolveMatches() {
    FindPlacesOfMatches();
    if (places->empty()) return false;

    const auto present = places; // resolved matches may replace `places`
    std::array<CellSet, Color::Count> taken;
    bool isFound = false;
    for (const Place& place : *present) {
        CellSet& used = taken[static_cast<std::size_t>(place.Color)];
        if (used.Height() && std::ranges::any_of(place.Cells, [&](auto cell) { return used.Has(cell); })) continue;
        const CheckResult result = CheckMatch(place.Cells);
        if (result == CheckResult::None) continue;
        isFound = true;
        if (!used.Height()) used = CellSet(matched[static_cast<std::size_t>(place.Color)].Height());
        for (const CellPosition cell : place.Cells) used.Set(cell, true);
        if (result == CheckResult::Damage) Resolve(place.Info, place.Corner, Color(place.Color));
    }
    return isFound;
}

auto MatchBoardComponent::CheckCell(const Cell& cell, const IColorCellObjectComponent* color) const -> CheckResult {
    if (cell.IsLocked()) return CheckResult::None;
    if (!color || color->IsLocked()) return CheckResult::None;
    const ICellObject& piece = *color->Owner();
    const auto* move = piece.GetComponent<IMoveCellObjectComponent>();
    if (move && (move->IsMoving() || move->IsHolding())) return CheckResult::Hold;
    if (IsCovered(cell, piece.Priority())) return CheckResult::None;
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

std::vector<Color> MatchBoardComponent::GetSafeColors(CellPosition cell) const {
    std::vector<Color> safe;
    const auto& colors = state->Colors();
    CellSet cells;
    for (int color = 0; color < Color::Count; ++color) {
        cells = colors[static_cast<std::size_t>(color)];
        cells.Set(cell, true);
        if (!feature.Patterns().FitAround(cell, cells)) safe.push_back(Color(color));
    }
    return safe;
}

void MatchBoardComponent::Resolve(const MatchInfo& info, CellPosition corner, Color color) {
    Group group{
        info, corner, info.GetCellPositions(corner), {}, *game.Make<MatchDamageCustomData>(!!info.BonusFactory)};
    for (const CellPosition cell : group.Cells) {
        const auto* move = game.Board().GetCell(cell)->FindObjectComponent<IMoveCellObjectComponent>();
        group.LastMoves.push_back(move ? move->LastMoveTime() : Time::Zero);
    }
    Damage(group.Cells, DamageType::Match, color, &group.Data);
    Damage(GetAdjacentsDestroyedObjects(group.Cells), DamageType::MatchSibling, color, nullptr);
    Matched.Raise(group.Cells);
    if (info.BonusFactory) AddBonus(group);
}

/// Hits several cells. All hits have the same id, so that an element in two of the cells can ignore the second hit.
void MatchBoardComponent::Damage(const Positions& cells, DamageType type, Color color,
                                 const MatchDamageCustomData* data) {
    const Match3::Damage damage(game, type, 1, data, {.Color = color});
    if (targets)
        for (const CellPosition cell : cells) targets->ReserveCell(cell);
    for (const CellPosition cell : cells) Hit(game.Board().GetCell(cell), damage);
    if (targets)
        for (const CellPosition cell : cells) targets->ReleaseCell(cell);
}

/// Returns the neighbours of the cells whose pieces were destroyed. A neighbour of two such cells is listed twice.
auto MatchBoardComponent::GetAdjacentsDestroyedObjects(const Positions& cells) const -> Positions {
    Positions found;
    for (const CellPosition cell : cells) {
        if (game.Board().GetCell(cell)->FindObjectComponent<IColorCellObjectComponent>()) continue;
        for (const CellOffset step : adjacents)
            if (game.Board().GetCell(cell + step) && !Base::Contains(cells, cell + step)) found.push_back(cell + step);
    }
    return found;
}

void MatchBoardComponent::AddBonus(const Group& group) {
    ICellObject* bonus = BuildBonus(group);
    if (!bonus) return;
    if (TrySpawnBonus(*bonus, group.Data,
                      GetBonusCell(group, [&](const Cell& cell) { return cell.CanAttach(*bonus); })))
        return;
    bonus->Release();

    Cell* locked = GetBonusCell(group, [](const Cell& cell) {
        return cell.IsLocked() && !cell.FindObjectComponent<IMassCellObjectComponent>();
    });
    if (!locked) return;
    game.Make<LockedCellSpawn>(*locked, [this, group, locked] {
        ICellObject* late = BuildBonus(group);
        if (late && !TrySpawnBonus(*late, group.Data, locked)) late->Release();
    });
}

ICellObject* MatchBoardComponent::BuildBonus(const Group& group) {
    const auto record = group.Info.BonusFactory->Construct();
    return record ? game.Factory().Build(*record) : nullptr;
}

/// Returns the cell for the special piece: of the cells that pass `test`, the one whose piece moved last and so
/// completed the match. Cells of the shape's `BonusPattern` are preferred. Null if no cell passes.
Cell* MatchBoardComponent::GetBonusCell(const Group& group, const std::function<bool(const Cell&)>& test) {
    for (const bool onlyBonus : {true, false}) {
        const Positions allowed = group.Info.GetCellPositions(group.Corner, onlyBonus);
        std::vector<Cell*> latest;
        Time best;
        for (std::size_t i = 0; i < group.Cells.size(); ++i) {
            Cell* cell = game.Board().GetCell(group.Cells[i]);
            if (!Base::Contains(allowed, group.Cells[i]) || !test(*cell)) continue;
            if (group.LastMoves[i] > best) latest.clear();
            best = std::max(best, group.LastMoves[i]);
            if (group.LastMoves[i] == best) latest.push_back(cell);
        }
        if (latest.empty()) continue;
        game.RandomShuffle(latest);
        return latest[0];
    }
    return nullptr;
}

bool MatchBoardComponent::TrySpawnBonus(ICellObject& bonus, MatchDamageCustomData& data, Cell* cell) {
    if (!cell || !cell->CanAttach(bonus)) return false;
    data.SetBonusPosition(cell->Position(), bonus);
    cell->Attach(bonus);
    if (auto* health = bonus.GetComponent<IHealthCellObjectComponent>(); health && isBonusLockedOnCreate)
        health->LockStack.AddLock(
            std::make_shared<TimeoutLock>(game, game.CurrentTime() + feature.BonusCreateDelay.Value()));
    BonusCreated.Raise(data);
    return true;
}

void MatchBoardComponentFeature::AddMatches(std::vector<std::shared_ptr<MatchPatternData>> data) {
    patterns.Add(data);
    matches.insert(matches.end(), data.begin(), data.end());
}

void MatchBoardComponentFeature::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    BoardComponentFeature::Serialize(s);
    s.AddAny(BonusCreateDelay);
    auto stored = matches;
    s.AddAny(stored);
    if (!s.IsWriter()) AddMatches(std::move(stored));
}

} // namespace Puzzle::Match3
