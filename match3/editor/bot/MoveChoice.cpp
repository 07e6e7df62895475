#include "match3/editor/bot/MoveChoice.h"

#include "match3/rules/matching/MatchHint.h"
#include "match3/rules/objectives/Collect.h"
#include "match3/rules/objectives/GoalParameters.h"
#include "match3/rules/pieces/Cargo.h"
#include "match3/rules/pieces/ColorLightning.h"
#include "match3/rules/pieces/Helicopter.h"
#include "match3/rules/pieces/Seeker.h"
#include "puzzle/board/CellNeighbours.h"

#include <algorithm>
#include <array>

namespace Puzzle::Match3 {

namespace {

using Type = BoosterDamagePatternType;

/// Reach of a rocket to each side, in cells. On larger boards, the far end of its row or column may be left out.
constexpr int HorizontalReach = 9, VerticalReach = 11;

struct SpecialPieceWorth {
    std::string_view Name;
    int Worth;
};
constexpr SpecialPieceWorth Worths[] = {{ColorlessSeekerCellObjectData::Name, 2},
                                        {ColorlessRocketCellObjectData::Name, 2},
                                        {ColorlessBombCellObjectData::Name, 5},
                                        {ColorLightningCellObjectData::Name, 10}};

int WorthOf(std::string_view piece, int defaultWorth) {
    const auto found = std::ranges::find(Worths, piece, &SpecialPieceWorth::Name);
    return found == std::end(Worths) ? defaultWorth : found->Worth;
}

/// Returns a vertical and a horizontal bar through the middle. The numbers are cells to each side of the middle line;
/// -1 = no such bar.
Offsets2D Cross(int vertical, int horizontal) {
    std::vector<CellOffset> offsets;
    for (int x = -HorizontalReach; x <= HorizontalReach; ++x)
        for (int y = -VerticalReach; y <= VerticalReach; ++y)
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

/// Whether the piece, or what comes out of it, counts for a goal or for another element on the board.
bool IsWanted(const ICellObject& object) {
    const auto& collect = *object.Owner()->Owner().GetComponent<ICollectBoardComponent>();
    if (collect.TryCollect(object.GetData())) return true;
    const auto* goal = object.GetFeature().TryGetParameter<GoalFeatureParameter>();
    if (!goal) return false;
    for (auto& group : goal->GoalsGroups)
        for (auto& data : group->CellObjectDatas()) {
            if (data->TypeId() == object.TypeId().Id) return false;
            if (collect.TryCollect(*data)) return true;
        }
    return false;
}

/// Returns how many wanted pieces are in the area that `type` hits around the center, including special pieces that
/// would be triggered.
int CountGoals(const Cell* center, Type type) {
    if (!center || type == Type::None) return 0;
    const CellNeighbours area(GetPattern(type));
    int goals = 0;
    for (const Cell& cell : area.Enumerate(*center, true)) {
        const ICellObject* top = cell.FindTopObject();
        if (top && (IsWanted(*top) || PatternAt(&cell) != Type::None)) ++goals;
    }
    return goals;
}

/// Returns the cell to which a seeker would carry the special piece.
const Cell* FindTarget(const Board& board, Type cargo) {
    using enum ColorlessRocketCellObjectDirection;
    const auto& targets = *board.GetComponent<ITargetsManagerBoardComponent>();
    const auto best = targets.GetPrioritizedTargets(
        cargo == Type::Bomb ? RangeOfCargo(ColorlessSeekerCargoBombCellObjectData())
                            : RangeOfCargo(ColorlessSeekerCargoRocketCellObjectData(
                                  std::make_shared<ColorlessRocketCellObjectData>(
                                      cargo == Type::RocketH ? Horizontal : Vertical))),
        {});
    return best.empty() ? nullptr : board.GetCell(best.front());
}

int CountGoals(const Board& board, const MatchHint& move) {
    constexpr int TwoSeekers = 3;
    const Cell *from = board.GetCell(move.From), *to = board.GetCell(move.To);
    const Type first = PatternAt(from), second = PatternAt(to);
    if (first == Type::Seeker && second == Type::Seeker) return TwoSeekers; // also for a tap on a single seeker
    if (from == to) return CountGoals(from, first);
    if (first == Type::None) return CountGoals(from, second); // the special piece is triggered where it lands
    if (second == Type::None) return CountGoals(to, first);
    if (first != Type::Seeker && second != Type::Seeker) return CountGoals(to, GetSuperPattern(first, second));
    const Type cargo = first == Type::Seeker ? second : first;
    return CountGoals(FindTarget(board, cargo), cargo);
}

} // namespace

const Offsets2D& GetPattern(BoosterDamagePatternType type) {
    // In the order of BoosterDamagePatternType.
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
    int bestWeight = 0;
    for (const MatchHint& move : moves) {
        const int weight = WeightOf(board, move);
        if (weight < bestWeight) continue;
        if (weight > bestWeight) best.clear();
        bestWeight = weight;
        best.push_back(&move);
    }
    return best.empty() ? nullptr : best[random() % best.size()];
}

const MatchHint* MoveChooser::Choose(const Board& board, std::span<const MatchHint> moves, std::mt19937& random) {
    wasCareless = hand == BotHand::Beginner || (hand == BotHand::Casual && !wasCareless);
    if (!wasCareless) return ChooseMove(board, moves, random);
    return moves.empty() ? nullptr : &moves[random() % moves.size()];
}

} // namespace Puzzle::Match3
