#include "match3/editor/bot/MoveChoice.h"

#include "match3/rules/matching/MatchHint.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/objectives/TargetsManager.h"
#include "match3/rules/pieces/Bomb.h"
#include "match3/rules/pieces/ColorLightning.h"
#include "match3/rules/pieces/Rocket.h"
#include "match3/rules/pieces/Seeker.h"
#include "puzzle/board/CellNeighbours.h"

#include <algorithm>
#include <array>
#include <unordered_set>

namespace Puzzle::Match3 {

namespace {

using Type = BoosterDamagePatternType;

constexpr int Width = 9, Height = 11; // of the largest board

struct SpecialPieceWorth {
    std::string_view Name;
    int Worth;
};
constexpr SpecialPieceWorth Worths[] = {{ColorlessSeekerCellObjectData::Name, 2},
                                        {ColorlessRocketCellObjectData::Name, 2},
                                        {ColorlessBombCellObjectData::Name, 5},
                                        {ColorLightningCellObjectData::Name, 10}};

int WorthOf(std::string_view piece, int ofOthers) {
    const auto found = std::ranges::find(Worths, piece, &SpecialPieceWorth::Name);
    return found == std::end(Worths) ? ofOthers : found->Worth;
}

/// A vertical and a horizontal bar through the middle, so many cells wide to each side.
Offsets2D Cross(int vertical, int horizontal) {
    std::vector<CellOffset> offsets;
    for (int x = -Width; x <= Width; ++x)
        for (int y = -Height; y <= Height; ++y)
            if (std::abs(x) <= vertical || std::abs(y) <= horizontal) offsets.push_back({x, y});
    return Offsets2D(std::move(offsets));
}

Type PatternAt(const Cell* cell) {
    const ICellObject* top = cell ? cell->FindTopObject() : nullptr;
    if (!top) return Type::None;
    const std::string_view name = top->TypeId().Id;
    if (name == ColorlessSeekerCellObjectData::Name) return Type::Seeker;
    if (name == ColorlessBombCellObjectData::Name) return Type::Bomb;
    if (name != ColorlessRocketCellObjectData::Name) return Type::None;
    const auto* rocket = static_cast<const IColorlessRocketCellObject*>(top);
    return rocket->CurrentDirection() == ColorlessRocketCellObjectDirection::Vertical ? Type::RocketV : Type::RocketH;
}

int WorthAt(const Cell* cell) {
    if (!cell) return -1;
    const ICellObject* top = cell->FindTopObject();
    return top ? WorthOf(top->TypeId().Id, 1) : 1;
}

bool IsRocket(Type type) { return type == Type::RocketV || type == Type::RocketH; }

/// The goals in the area, also in those of the special pieces that are set off there.
int CountGoals(const Cell* center, Type type) {
    if (!center || type == Type::None) return 0;
    const auto& objectives = *center->Owner().GetComponent<ILevelObjectivesBoardComponent>();
    std::vector<std::pair<const Cell*, Type>> explosions{{center, type}};
    std::unordered_set<const Cell*> hit;
    int goals = 0;
    for (std::size_t i = 0; i < explosions.size(); ++i) {
        const auto [middle, pattern] = explosions[i];
        const CellNeighbours area(GetPattern(pattern));
        for (const Cell& cell : area.Enumerate(*middle, true)) {
            const ICellObject* top = cell.FindTopObject();
            if (!top || !hit.insert(&cell).second) continue;
            if (objectives.IsObjective(*top, false))
                ++goals;
            else if (const Type own = PatternAt(&cell); own != Type::None && &cell != center)
                explosions.emplace_back(&cell, own);
        }
    }
    return goals;
}

/// Where a seeker would carry it, as far as one can tell.
const Cell* FindTarget(const Board& board, Type cargo) {
    const auto weights = board.GetComponent<ITargetsManagerBoardComponent>()->Weights();
    const CellNeighbours area(GetPattern(cargo));
    const Cell* best = nullptr;
    int bestSum = 0;
    for (std::size_t i = 0; i < weights.size(); ++i) {
        int sum = 0;
        for (const Cell& cell : area.Enumerate(board.AllCells()[i], true))
            sum += weights[static_cast<std::size_t>(&cell - board.AllCells().data())].Value;
        if (sum <= bestSum) continue;
        bestSum = sum;
        best = &board.AllCells()[i];
    }
    return best;
}

int CountGoals(const Board& board, const MatchHint& move) {
    constexpr int TwoSeekers = 3;
    const Cell *from = board.GetCell(move.From), *to = board.GetCell(move.To);
    const Type first = PatternAt(from), second = PatternAt(to);
    if (from == to) return CountGoals(from, first);
    if (first == Type::None) return CountGoals(from, second); // it goes off where it lands
    if (second == Type::None) return CountGoals(to, first);
    if (first == Type::Seeker && second == Type::Seeker) return TwoSeekers;
    if (first != Type::Seeker && second != Type::Seeker) return CountGoals(to, GetSuperPattern(first, second));
    const Type cargo = first == Type::Seeker ? second : first;
    return CountGoals(FindTarget(board, cargo), cargo);
}

} // namespace

const Offsets2D& GetPattern(BoosterDamagePatternType type) {
    static const std::array patterns{Offsets2D(),
                                     Cross(0, -1),
                                     Cross(-1, 0),
                                     Offsets2D::FromSquare(2),
                                     Offsets2D::FromRadiusSquare(1),
                                     Cross(0, 0),
                                     Offsets2D::FromSquare(4),
                                     Cross(1, 1)};
    return patterns[static_cast<std::size_t>(type)];
}

BoosterDamagePatternType GetSuperPattern(BoosterDamagePatternType a, BoosterDamagePatternType b) {
    if (IsRocket(a) && IsRocket(b)) return Type::RocketCross;
    if (a == Type::Bomb && b == Type::Bomb) return Type::BombDouble;
    const bool isMixed = (a == Type::Bomb && IsRocket(b)) || (IsRocket(a) && b == Type::Bomb);
    return isMixed ? Type::BombCross : Type::None;
}

int WeightOf(const Board& board, const MatchHint& move) {
    int weight = WorthAt(board.GetCell(move.From)) + CountGoals(board, move);
    if (move.To != move.From) weight += WorthAt(board.GetCell(move.To));
    return move.Bonus ? weight + WorthOf(move.Bonus->Id, 0) : weight;
}

const MatchHint* ChooseMove(const Board& board, std::span<const MatchHint> moves, std::mt19937& random) {
    if (moves.size() < 2) return moves.empty() ? nullptr : &moves.front();
    std::vector<const MatchHint*> best;
    int most = 0;
    for (const MatchHint& move : moves) {
        const int weight = WeightOf(board, move);
        if (weight < most) continue;
        if (weight > most) best.clear();
        most = weight;
        best.push_back(&move);
    }
    return best.empty() ? nullptr : best[random() % best.size()];
}

} // namespace Puzzle::Match3
