/*
 * Searches the board for moves: swaps that complete a match, swaps of pieces that fuse or react to
 * a swipe, and double taps. Each kind has its own search, which hands every move to a callback and
 * stops once that returns true. The public functions differ in their callback and in the
 * priorities that they give to swaps without a match. Matches are found by fitting prepared shapes
 * into the cells of each colour, after which the pieces themselves are checked; the slower way
 * simulates each swap instead.
 */
#include "base/Find.h"
#include "match3/rules/board/BoardState.h"
#include "match3/rules/elements/ColorComponent.h"
#include "match3/rules/elements/Fusion.h"
#include "match3/rules/elements/Health.h"
#include "match3/rules/matching/Match.h"
#include "match3/rules/playing/Selection.h"

#include <algorithm>

namespace Puzzle::Match3 {

namespace {

MatchHint MakeMatchHint(const MatchInfo& match, CellPosition from, CellPosition to, CellPosition corner) {
    return {.From = from,
            .To = to,
            .PatternPosition = corner,
            .Pattern = {match.Pattern.begin(), match.Pattern.end()},
            .Priority = match.Priority,
            .Bonus = match.BonusFactory ? &match.BonusFactory->BonusType : nullptr};
}

/// Holds all cells of a set in one 128-bit number, if the board is small enough. Quickly excludes shapes that fit
/// nowhere, but MayContain() can also return true for a shape that doesn't fit.
class PackedCells {
public:
    PackedCells(const CellSet& cells, int width)
        : stride(width + 1), height(cells.Height()), isPacked(stride * height <= 128) {
        // Rows are widened before the shift, which exceeds 64 bits on larger boards: row 8 of a
        // board 8 cells wide moves by 72.
        for (int y = 0; isPacked && y < height; ++y) bits |= Bits(cells.Row(y)) << (y * stride);
    }

    bool MayContain(const Offsets2D& shape) const {
        // Also keeps the shifts below 128, as larger ones are undefined for this type.
        if (shape.MaxX() >= stride || shape.MaxY() >= height) return false;
        if (!isPacked) return true;
        Bits corners = ~Bits{0};
        // After the loop, a bit is left only where all cells of the shape are occupied if its
        // corner is there.
        for (const CellOffset cell : shape) corners &= bits >> (cell.Y * stride + cell.X);
        return corners != 0;
    }

private:
    using Bits = unsigned __int128;

    // `isPacked` is computed from these two, so it must stay declared after them.
    int stride, height;
    bool isPacked;
    Bits bits = 0;
};

/// Returns null for pieces that don't fuse with others.
const IFusionCellObjectComponent* FusionOf(const ICellObject* piece) {
    const auto* fusion = piece ? piece->GetComponent<IFusionCellObjectComponent>() : nullptr;
    return fusion && fusion->HasFuseCriteria() ? fusion : nullptr;
}

/// Returns a function that adds every move to `hints`. It leaves out `FromCell`, which is needed only to show a hint.
auto AddTo(std::vector<MatchHint>& hints) {
    // Keeps a reference to `hints`, which must outlive the function. Returning false makes the
    // searches run to their end.
    return [&hints](const MatchHint& hint) {
        hints.push_back(hint);
        hints.back().FromCell = nullptr;
        return false;
    };
}

} // namespace

std::vector<MatchHint> MatchBoardComponent::GetMoveHints(MatchHintHalt halt,
                                                         const std::function<bool(const MatchHint&)>& filter) const {
    std::vector<MatchHint> hints;
    const auto add = [&](const MatchHint& hint) {
        // A refused move counts as not found: it neither ends the search nor keeps the double taps
        // from being searched.
        if (filter && !filter(hint)) return false;
        hints.push_back(hint);
        return halt == MatchHintHalt::Any;
    };
    if (FindMatches(add)) return hints;
    if (halt == MatchHintHalt::Priority && std::ranges::any_of(hints, &MatchHint::Bonus)) return hints;
    if (!FindSwaps(1, add) && hints.empty()) FindTaps(add);
    return hints;
}

std::vector<MatchHint> MatchBoardComponent::GetAllMoveHints() const {
    std::vector<MatchHint> hints;
    const auto add = AddTo(hints);
    FindMatches(add);
    // Fusions get the number after the worst match, simple swaps the next and taps the one after
    // that. If the worst match has 303, these are 304, 305 and 306.
    FindSwaps(LastPriority() + 1, add);
    FindTaps(add);
    return hints;
}

std::vector<MatchHint> MatchBoardComponent::GetMoveHint_OLD() const {
    std::vector<MatchHint> hints;
    const auto add = AddTo(hints);
    // Each pair occurs in both directions, so PredictMatch() only has to follow the piece that
    // starts in `from`.
    for (const auto [from, to] : GetSwaps())
        if (const auto match = PredictMatch(from, to)) hints.push_back(*match);
    // The copy holds matches alone. Comparing with the growing `hints` would drop the simple swap
    // of a pair that has just been added as a fusion.
    const auto matches = hints;
    FindSwaps(LastPriority() + 1, [&](const MatchHint& hint) {
        const auto isSame = [&](const MatchHint& match) { return match.From == hint.From && match.To == hint.To; };
        return std::ranges::none_of(matches, isSame) && add(hint);
    });
    FindTaps(add);
    std::ranges::stable_sort(hints, {}, &MatchHint::Priority);
    return hints;
}

template <class Add>
bool MatchBoardComponent::FindMatches(const Add& add) const {
    std::vector<std::pair<PackedCells, const CellSet*>> colors;
    for (const CellSet& cells : state->Colors())
        if (!cells.IsEmpty()) colors.emplace_back(PackedCells(cells, game.Board().Width()), &cells);
    // Shapes form the outer loop so that moves are found in order of priority, whatever their
    // colour. The same swap can be reported more than once if it completes several shapes.
    for (const MatchInfo* match : feature.Patterns().Infos())
        for (const MatchHintInfo& shape : match->Hints)
            for (const auto& [packed, cells] : colors)
                if (packed.MayContain(shape.Pattern) && FindPlaces(shape.Bits, *cells, [&](CellPosition corner) {
                        const auto hint = TryHint(*match, shape, corner);
                        return hint && add(*hint);
                    }))
                    return true;
    return false;
}

/// Finds swaps of pieces that fuse, with this priority, and of pieces that react to a swipe, with the next worse one.
template <class Add>
bool MatchBoardComponent::FindSwaps(std::int32_t priority, const Add& add) const {
    Board& board = game.Board();
    for (int y = 0; y < board.Height(); ++y)
        for (int x = 0; x < board.Width(); ++x) {
            const CellPosition from{x, y};
            Cell& cell = *board.GetCell(from);
            const IFusionCellObjectComponent* fusion = FusionOf(selection->GetSwapObject(from));
            const bool isSwipable = IsHurtBy(DamageType::Swipe, cell);
            if (!fusion && !isSwipable) continue;
            for (const CellOffset step : adjacents) {
                const CellPosition to = from + step;
                // Beyond the edge of the board there is no cell and so no neighbour to fuse with.
                const ICellObject* neighbour = fusion && board.GetCell(to) ? selection->GetSwapObject(to) : nullptr;
                const bool canFuse = neighbour && fusion->CanFuse(*neighbour);
                if (!(canFuse || isSwipable) || !selection->CanSwap(from, to)) continue;
                MatchHint hint{
                    .From = from, .To = to, .PatternPosition = from, .Priority = priority, .FromCell = &cell};
                // A piece can both fuse and react to the swipe. Then the same swap is reported
                // twice, first as a fusion and then with the next number as a simple swap.
                if (canFuse && add(hint)) return true;
                ++hint.Priority;
                hint.IsSimpleSwap = true;
                if (isSwipable && add(hint)) return true;
            }
        }
    return false;
}

template <class Add>
bool MatchBoardComponent::FindTaps(const Add& add) const {
    Board& board = game.Board();
    for (int y = 0; y < board.Height(); ++y)
        for (int x = 0; x < board.Width(); ++x) {
            const CellPosition cell{x, y};
            if (IsHurtBy(DamageType::DoubleTap, *board.GetCell(cell)) && selection->CanTap(cell) &&
                add({.From = cell, .To = cell, .PatternPosition = cell, .Priority = LastPriority() + 3}))
                return true;
        }
    return false;
}

// Checks a place where the colours fit. With `corner` {2,5}, From {0,0}, To {1,0} and Offset
// {1,0}, the piece moves from {2,5} to {3,5}, where the match has its corner. The target cell
// isn't part of the shape, so CanSwap() alone judges it.
std::optional<MatchHint> MatchBoardComponent::TryHint(const MatchInfo& match, const MatchHintInfo& shape,
                                                      CellPosition corner) const {
    const CellPosition from = corner + shape.From, to = corner + shape.To;
    if (!selection->CanSwap(from, to)) return std::nullopt;
    for (const CellOffset offset : shape.Pattern) {
        const Cell& cell = *game.Board().GetCell(corner + offset);
        // Pieces that still have to be waited for don't count, since the move must be possible
        // now.
        if (CheckCell(cell, cell.FindObjectComponent<IColorCellObjectComponent>()) != CheckResult::Damage)
            return std::nullopt;
    }
    return MakeMatchHint(match, from, to, corner + shape.Offset);
}

/// Returns the best match that the piece in `from` would complete in `to`.
std::optional<MatchHint> MatchBoardComponent::PredictMatch(CellPosition from, CellPosition to) const {
    const Board& board = game.Board();
    const auto* moved = board.GetCell(from)->FindObjectComponent<IColorCellObjectComponent>();
    if (!moved || moved->Color().IsColorless()) return std::nullopt;
    // A copy, in which the swap is carried out without touching the board. The cell `from` keeps
    // the colour only if the other piece has it too.
    CellSet cells = state->Colors()[static_cast<std::size_t>(moved->Color().ColorId())];
    const auto* replaced = board.GetCell(to)->FindObjectComponent<IColorCellObjectComponent>();
    cells.Set(from, replaced && replaced->Color() == moved->Color());
    cells.Set(to, true);

    std::optional<MatchHint> hint;
    // Shapes are sorted, so the first one that passes is the best.
    for (const MatchInfo* match : feature.Patterns().Infos())
        if (FindPlaces(match->Bits, cells, [&](CellPosition corner) {
                const Positions matchCells = match->GetCellPositions(corner);
                const auto isReady = [&](CellPosition position) {
                    const Cell& cell = *board.GetCell(position);
                    // The moved piece still stands in `from` on the board, so for `to` it has to
                    // be supplied by hand.
                    const auto* piece = position == to ? moved : cell.FindObjectComponent<IColorCellObjectComponent>();
                    return CheckCell(cell, piece) == CheckResult::Damage;
                };
                // Matches that don't include the target cell aren't caused by this swap.
                if (!Base::Contains(matchCells, to) || !std::ranges::all_of(matchCells, isReady)) return false;
                hint = MakeMatchHint(*match, from, to, corner);
                return true;
            }))
            break;
    return hint;
}

bool MatchBoardComponent::IsHurtBy(DamageType type, Cell& cell) const {
    const Match3::Damage damage(0, type, 1);
    for (const ICellObject* object : cell.Objects()) {
        const auto* health = object->GetComponent<IHealthCellObjectComponent>();
        // Tries the damage on a copy, as `damage` is needed again for the next objects and for
        // CanHit().
        if (!health || !health->DryApplyDamage(Match3::Damage(damage)).Result.DamageApplied) continue;
        // The answer depends only on the cell and the damage, so the first object that would be
        // damaged settles it.
        return CanHit(&cell, damage); // other objects may stop the hit
    }
    return false;
}

std::int32_t MatchBoardComponent::LastPriority() const {
    const auto& infos = feature.Patterns().Infos();
    // The list is sorted, so the last shape has the worst priority. Without shapes the result is
    // 0, and other moves are numbered from 1.
    return infos.empty() ? 0 : infos.back()->Priority;
}

std::vector<std::pair<CellPosition, CellPosition>> MatchBoardComponent::GetSwaps() const {
    std::vector<std::pair<CellPosition, CellPosition>> swaps;
    for (int y = 0; y < game.Board().Height(); ++y)
        for (int x = 0; x < game.Board().Width(); ++x)
            for (const CellOffset step : adjacents) {
                const CellPosition from{x, y};
                // At the edge this also asks about cells outside the board, so CanSwap() has to
                // refuse them.
                if (selection->CanSwap(from, from + step)) swaps.emplace_back(from, from + step);
            }
    return swaps;
}

std::vector<const MatchHintInfo*> MatchBoardComponent::GetAllHintPatterns() const {
    std::vector<const MatchHintInfo*> hints;
    // Shapes with `NoHint` add nothing here, because their `Hints` stay empty.
    for (const MatchInfo* info : feature.Patterns().Infos())
        for (const MatchHintInfo& hint : info->Hints) hints.push_back(&hint);
    return hints;
}

std::vector<const MatchInfo*> MatchBoardComponent::GetMatchesForCategory(PatternCategory category) const {
    return feature.Patterns().OfCategory(category);
}

std::optional<CellPosition> MatchBoardComponent::TryToGetBoosterSpawnCellPosition(CellPosition corner,
                                                                                  const BitPattern& shape) const {
    for (const MatchInfo* info : feature.Patterns().Infos())
        if (&info->Bits == &shape)
            if (const Positions cells = info->GetCellPositions(corner, true); !cells.empty()) return cells[0];
    return std::nullopt;
}

} // namespace Puzzle::Match3
