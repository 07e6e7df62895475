/*
 * Plans a reshuffle and carries it out. The planning functions pass on one map of movable pieces:
 * GetSuitableObjects() fills it, InsertPattern() chooses cells and a colour for a shape,
 * CompletePattern() plans the moves that fill it and removes those pieces, and ExchangeInPairs()
 * pairs up the rest. Apart from a fallback that recolours at once, planning leaves the board as it
 * is. PieceShuffle then applies the plan by time, first the colours and later the cells, and skips
 * pieces that have left the board meanwhile. Random choices use the game's own generator, so their
 * order affects replays.
 */
#include "match3/rules/matching/ReshuffleUtils.h"

#include "base/Find.h"
#include "match3/rules/board/CellModifiers.h"
#include "match3/rules/board/Chip.h"
#include "match3/rules/board/Handling.h"
#include "match3/rules/elements/ColorComponent.h"
#include "match3/rules/matching/Match.h"
#include "match3/rules/matching/ShuffleIgnore.h"
#include "puzzle/diagnostics/Debug.h"
#include "puzzle/game/StateDigest.h"

#include <algorithm>
#include <utility>

namespace Puzzle::Match3::ReshuffleUtils {

namespace {

bool IsSwappable(const Board& board, CellPosition position) {
    const Cell* cell = board.GetCell(position);
    const ICellObject* piece = cell ? cell->FindTopObject() : nullptr;
    return piece && piece->TryGetOwnParameter<SwappableFeatureParameter>();
}

/// Returns a random place where the shape lies on free cells. The search ends at the first place whose `swapCell` holds
/// no piece that can be swapped; places behind it are ignored.
std::optional<CellPosition> ChooseCorner(const Positions& freeCells, const BitPattern& shape, CellOffset swapCell,
                                         Board& board) {
    CellSet free(board.Height());
    for (const CellPosition cell : freeCells) free.Set(cell, true);
    Positions corners;
    FindPlaces(shape, free, [&](CellPosition corner) {
        // Returning true ends the search, false continues it. Corners found before the end stay
        // valid candidates.
        if (!IsSwappable(board, corner + swapCell)) return true;
        corners.push_back(corner);
        return false;
    });
    // Guards the modulo below against zero, and no random number is drawn if the shape has no
    // place. With 2 corners and the random number 5, the second one is taken (5 % 2 = 1).
    if (corners.empty()) return std::nullopt;
    return corners[static_cast<std::size_t>(board.Game().GetRandom()) % corners.size()];
}

/// Returns the cells of a shape, column by column.
Positions CellsOf(const BitPattern& shape, CellPosition corner) {
    // CompletePattern() fills the cells in this order. A full 2x2 shape at (3, 4) gives (3, 4),
    // (3, 5), (4, 4), (4, 5).
    Positions cells;
    for (int x = 0; x < shape.Width; ++x)
        for (int y = 0; y < shape.Height; ++y)
            if (shape.Has(x, y)) cells.push_back(corner + CellOffset{x, y});
    return cells;
}

} // namespace

Pieces GetSuitableObjects(Board& board, std::span<const EntityTypeId> bonusTypes) {
    const auto* ignored = board.GetComponent<IShuffleIgnoreBoardComponent>();
    const auto isIgnored = [&](const ICellObject& piece) {
        const auto* chip = dynamic_cast<const IChipCellObject*>(&piece);
        // Without the ignore component nothing is ignored. Pieces that aren't chips, and
        // colourless chips, are never left out by this rule.
        return ignored && chip && !chip->Color().IsColorless() && ignored->ContainsColor(chip->Color());
    };
    Pieces pieces;
    for (int y = 0; y < board.Height(); ++y)
        for (int x = 0; x < board.Width(); ++x) {
            Cell& cell = *board.GetCell(CellPosition{x, y});
            // Only the top object of a cell counts; a coloured piece below another object isn't
            // found.
            ICellObject* piece = cell.FindTopObject();
            const auto* modifiers = cell.GetComponent<ICellModifierCellComponent>();
            if (piece &&
                (piece->GetComponent<IColorCellObjectComponent>() || Base::Contains(bonusTypes, piece->TypeId())) &&
                !(modifiers && modifiers->Has(CellModifier::NoReshuffle)) && !isIgnored(*piece))
                pieces.try_emplace({x, y}, piece);
        }
    return pieces;
}

ColoredCells FindColorCells(const Pieces& pieces) {
    ColoredCells found;
    for (const auto& [cell, piece] : pieces)
        if (const auto* color = piece->GetComponent<IColorCellObjectComponent>()) {
            // Each colour is listed once, so InsertPattern() picks a frequent colour no more often
            // than a rare one.
            if (!Base::Contains(found.Colors, color->Color())) found.Colors.push_back(color->Color());
            found.Cells.push_back(cell);
        }
    return found;
}

PlacedPattern InsertPattern(const Positions& cells, std::vector<Color> colors,
                            std::span<const MatchHintInfo* const> patterns, Board& board,
                            const MatchBoardComponent& match, bool withoutSafeColorsCheck) {
    for (const MatchHintInfo* shape : patterns) {
        const auto corner = ChooseCorner(cells, shape->Bits, shape->To, board);
        if (!corner) continue;
        const Positions placed = CellsOf(shape->Bits, *corner);
        Color color;
        while (!colors.empty()) {
            // Draws without putting back: `colors` is a copy, and every colour is tried at most
            // once. With 3 colours and the random number 7, index 1 is tried first, then one of
            // the other two.
            const std::size_t index = static_cast<std::size_t>(board.Game().GetRandom()) % colors.size();
            color = colors[index];
            colors.erase(colors.begin() + static_cast<std::ptrdiff_t>(index));
            if (withoutSafeColorsCheck || std::ranges::all_of(placed, [&](CellPosition cell) {
                    return Base::Contains(match.GetSafeColors(cell), color);
                }))
                return {placed, color};
        }
        // No colour suits this place. Neither another place nor the remaining shapes are tried;
        // empty `Cells` tell the caller that it failed.
        return {{}, color};
    }
    return {};
}

Positions InsertPattern(const Positions& allAvailableCells, const BitPattern& pattern, Board& board) {
    const auto corner = ChooseCorner(allAvailableCells, pattern, CellOffset::Zero, board);
    return corner ? CellsOf(pattern, *corner) : Positions();
}

ShuffleSource GetObjectToShuffleFrom(const Positions& patternCells, const Pieces& pieces, Color targetColor) {
    // Doesn't look at `patternCells`. CompletePattern() has already removed the pattern's pieces
    // of the right colour, so a hit there lies outside the pattern.
    for (const auto& [cell, piece] : pieces)
        if (const auto* color = piece->GetComponent<IColorCellObjectComponent>();
            color && color->Color() == targetColor)
            return {cell, false};
    // Second choice, only if the colour has run out. Pieces on cells that are still to be filled
    // are no use as a source, since their own cells need a piece as well.
    for (const auto& [cell, piece] : pieces)
        if (piece->GetComponent<IColorCellObjectComponent>() && !Base::Contains(patternCells, cell))
            return {cell, true};
    return {CellPosition::Invalid, true};
}

void CompletePattern(const PlacedPattern& pattern, Pieces& pieces, std::vector<ShuffleObjectData>& plan,
                     Replaced replaced) {
    const auto colorOf = [&](CellPosition cell) -> IColorCellObjectComponent* {
        const auto piece = pieces.find(cell); // missing if an earlier move has taken it from there
        return piece == pieces.end() ? nullptr : piece->second->GetComponent<IColorCellObjectComponent>();
    };
    Positions cellsToFill;
    // Cells that already have the right colour need no move. Their pieces are removed from
    // `pieces`, so that neither a later move nor ExchangeInPairs() takes them away.
    for (const CellPosition cell : pattern.Cells)
        if (const auto* colorComponent = colorOf(cell); colorComponent && colorComponent->Color() == pattern.Color)
            pieces.erase(cell);
        else
            cellsToFill.push_back(cell);
    for (const CellPosition to : cellsToFill) {
        const auto [from, colorChange] = GetObjectToShuffleFrom(cellsToFill, pieces, pattern.Color);
        if (from == CellPosition::Invalid) { // no piece is left outside the pattern
            // Recolours the piece where it lies, at once and without an entry in the plan, so it
            // doesn't wait for PieceShuffle.
            if (auto* colorComponent = colorOf(to))
                Recolor(*colorComponent, pattern.Color);
            else
                Debug::Warning("Cant find color cell to finish match pattern, will reshuffle again probably.");
            pieces.erase(to);
            continue;
        }
        const bool isExchange = replaced == Replaced::Exchanged;
        plan.push_back({.From = from,
                        .To = to,
                        .CellObjectFrom = pieces.at(from),
                        .CellObjectTo = isExchange ? pieces.at(to) : nullptr,
                        .ColorTo = colorChange ? pattern.Color : Color()});
        pieces.erase(from);
        if (isExchange) pieces.erase(to);
    }
}

void ExchangeInPairs(Game& game, const Pieces& pieces, std::vector<ShuffleObjectData>& plan) {
    std::vector<std::pair<CellPosition, ICellObject*>> shuffledPieces(pieces.begin(), pieces.end());
    game.RandomShuffle(shuffledPieces);
    // Takes pairs from the end. With 5 pieces these are the indices 4 and 3, then 2 and 1, and
    // index 0 stays. One entry covers both pieces, as the partner goes to `From`.
    for (std::size_t i = shuffledPieces.size(); i >= 2; i -= 2) {
        const auto& [from, piece] = shuffledPieces[i - 1];
        const auto& [to, partner] = shuffledPieces[i - 2];
        plan.push_back({.From = from, .To = to, .CellObjectFrom = piece, .CellObjectTo = partner});
    }
}

} // namespace Puzzle::Match3::ReshuffleUtils

namespace Puzzle::Match3 {

void PieceShuffle::Begin(Plan newPlan, Time now, DeltaTime newDuration) {
    plan = std::move(newPlan);
    startedAt = now;
    duration = newDuration;
    isRecolored = false;
}

bool PieceShuffle::Tick(Time now) {
    if (!startedAt) return false;
    const auto isOnBoard = [](const ICellObject* piece) { return !piece->IsReleased() && piece->Owner(); };
    // The time is tested first, so the flag is set only when half the duration is over, and the
    // colours change once. For 1000 ms that is at 500 ms; if a late tick passes both times,
    // recolouring still precedes the swaps.
    if (now - *startedAt >= DeltaTime(duration.Milliseconds() / 2) && !std::exchange(isRecolored, true))
        for (const ShuffleObjectData& move : plan)
            if (!move.ColorTo.IsColorless() && isOnBoard(move.CellObjectFrom))
                Recolor(*move.CellObjectFrom->GetComponent<IColorCellObjectComponent>(), move.ColorTo);
    if (now - *startedAt < duration) return false;
    startedAt.reset();
    for (const ShuffleObjectData& move : plan) {
        if (!isOnBoard(move.CellObjectFrom)) continue;
        ICellObject* partner = move.CellObjectTo;
        // Hits may have destroyed the piece that was there, and then something else is on top, such as a spawner.
        Board& board = move.CellObjectFrom->Owner()->Owner();
        // Only an open partner is looked up. If a partner named in the plan has gone, the move is
        // dropped and the first piece stays in its cell.
        if (!partner && ReshuffleUtils::IsSwappable(board, move.To)) partner = board.GetCell(move.To)->FindTopObject();
        // An earlier move of the plan may have brought the piece to `To` already, and then it
        // would be its own partner.
        if (partner && partner != move.CellObjectFrom && isOnBoard(partner)) Cell::Swap(*move.CellObjectFrom, *partner);
    }
    return true;
}

void PieceShuffle::AddState(StateDigest& digest) const {
    // -1 stands for no running shuffle.
    digest.Add(startedAt ? startedAt->Milliseconds : -1);
    digest.Add(isRecolored);
    for (const ShuffleObjectData& move : plan) {
        digest.Add(move.CellObjectFrom->Id().Id);
        if (move.CellObjectTo) digest.Add(move.CellObjectTo->Id().Id);
    }
}

} // namespace Puzzle::Match3
