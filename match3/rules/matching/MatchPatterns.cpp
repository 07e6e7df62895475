/*
 * Turns the match shapes of the rules into data prepared for fast searches. Each added shape is
 * stored with its turned forms, and for each form the arrangements one swap away from it are
 * worked out in advance. Two reduced lists then spare the queries from trying shapes whose result
 * follows from smaller ones. The lists by priority and of uncovered shapes point into `infos`, a
 * deque, because its elements stay in place when others are appended.
 */
#include "match3/rules/matching/MatchPatterns.h"

#include "base/Find.h"

#include <algorithm>
#include <stdexcept>

namespace Puzzle::Match3 {

namespace {

constexpr CellOffset steps[] = {{0, 1}, {1, 0}, {0, -1}, {-1, 0}};

/// Returns the shape that the pieces of a match have before one of them is moved from `from` to `to`.
MatchHintInfo MakeHint(const Offsets2D& match, CellOffset from, CellOffset to) {
    std::vector<CellOffset> cells(match.begin(), match.end());
    *std::ranges::find(cells, to) = from;
    Offsets2D shape(std::move(cells));
    // Has to be taken before the pivot moves, because afterwards the minimum is zero and the shift
    // would be lost.
    const CellOffset toCorner{-shape.MinX(), -shape.MinY()};
    shape.OffsetPivot(shape.MinX(), shape.MinY());
    BitPattern bits(shape);
    return {from + toCorner, to + toCorner, toCorner, std::move(shape), std::move(bits)};
}

bool Contains(const BitPattern& outer, const BitPattern& inner) {
    CellSet cells(outer.Height);
    for (int y = 0; y < outer.Height; ++y)
        for (int x = 0; x < outer.Width; ++x) cells.Set({x, y}, outer.Has(x, y));
    return FindPlaces(inner, cells, [](CellPosition) { return true; });
}

} // namespace

void MatchPatternData::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    if (s.Version() < 2) throw std::logic_error("can't deserialize MatchPatternData version < 2");
    s.AddAny(Pattern, Priority, BonusFactory, BonusPattern, Rotate, NoHint, Category);
}

MatchInfo::MatchInfo(Offsets2D pattern, Offsets2D bonusPattern, std::int32_t priority, const MatchPatternData& data)
    : Pattern(std::move(pattern)), Priority(priority), BonusFactory(data.BonusFactory),
      BonusPattern(std::move(bonusPattern)), Category(data.Category), Bits(Pattern) {
    if (data.NoHint) return;
    // If there are bonus cells, only swaps into them become hints. The moved piece must come from
    // outside the shape, as a piece inside it is needed where it stands. A row of three gives 3 +
    // 2 + 3 = 8 hints, but only 2 if its middle is the sole bonus cell.
    for (const CellOffset missing : BonusPattern.Length() ? BonusPattern : Pattern)
        for (const CellOffset step : steps)
            if (Base::Contains(Pattern, missing) && !Base::Contains(Pattern, missing + step))
                Hints.push_back(MakeHint(Pattern, missing + step, missing));
}

std::vector<CellPosition> MatchInfo::GetCellPositions(CellPosition corner, bool onlyBonus) const {
    std::vector<CellPosition> cells;
    for (const CellOffset cell : Pattern)
        if (!onlyBonus || Base::Contains(BonusPattern, cell)) cells.push_back(corner + cell);
    return cells;
}

void MatchPatterns::Add(const std::vector<std::shared_ptr<MatchPatternData>>& data) {
    for (auto& match : data) {
        if (!match) throw std::invalid_argument("A pattern is missing");
        AddRotations(*match);
    }
    // Runs after all shapes are stored, because a small shape can also cover larger ones that were
    // added earlier.
    FindUncovered();
}

void MatchPatterns::AddRotations(const MatchPatternData& data) {
    if (!data.Pattern.Length()) throw std::invalid_argument("A pattern has no cells");
    if (Has(data.Pattern)) throw std::invalid_argument("Pattern already added. Check input.");
    const std::int32_t priority = std::clamp(data.Priority, -1'000'000, 1'000'000); // avoids an overflow below
    Offsets2D pattern = data.Pattern, bonusPattern = data.BonusPattern;
    // Ends early when a turned shape equals a stored one, so symmetric shapes don't appear twice.
    // A shape with priority 3 gets 300 to 303 for its turns, which all stay ahead of priority 4
    // with 400.
    for (int turns = 0; turns < (data.Rotate ? 4 : 1) && !Has(pattern); ++turns) {
        const MatchInfo& info = infos.emplace_back(pattern, bonusPattern, priority * 100 + turns, data);
        byPriority.insert(std::ranges::upper_bound(byPriority, info.Priority, {}, &MatchInfo::Priority), &info);
        AddBasic(info.Bits);

        pattern = pattern.RotateRight();
        bonusPattern = bonusPattern.RotateRight();
        // Both patterns move by the minimum of the shape, so that the bonus cells keep their place
        // in it. The shape must move last, since its minimum is needed for both.
        bonusPattern.OffsetPivot(pattern.MinX(), pattern.MinY());
        pattern.OffsetPivot(pattern.MinX(), pattern.MinY());
    }
}

std::vector<const MatchInfo*> MatchPatterns::OfCategory(PatternCategory category) const {
    std::vector<const MatchInfo*> found;
    for (const MatchInfo& info : infos)
        if (info.Category == category) found.push_back(&info);
    return found;
}

bool MatchPatterns::FitAnywhere(const CellSet& cells) const {
    // Any shape that fits brings along a basic shape inside it, so the basic ones suffice.
    return std::ranges::any_of(
        basics, [&](const BitPattern& shape) { return FindPlaces(shape, cells, [](CellPosition) { return true; }); });
}

CellSet MatchPatterns::FindMatched(const CellSet& cells) const {
    CellSet matched(cells.Height());
    for (const MatchInfo* info : uncovered)
        for (int y = 0; y + info->Bits.Height <= cells.Height(); ++y)
            if (const std::uint64_t corners = FindCorners(info->Bits, cells, y))
                for (const CellOffset cell : info->Pattern) matched.Add(y + cell.Y, corners << cell.X);
    return matched;
}

bool MatchPatterns::FitAround(CellPosition cell, const CellSet& cells) const {
    // Tries each cell of a shape as the one that lies on `cell`. The corner can be outside the
    // board: offset {2,0} on cell {0,0} gives {-2,0}.
    return std::ranges::any_of(uncovered, [&](const MatchInfo* info) {
        return std::ranges::any_of(info->Pattern,
                                   [&](CellOffset offset) { return Fits(info->Bits, cells, cell + offset * -1); });
    });
}

bool MatchPatterns::Has(const Offsets2D& pattern) const {
    return std::ranges::find(infos, pattern, &MatchInfo::Pattern) != infos.end();
}

void MatchPatterns::FindUncovered() {
    uncovered.clear();
    for (const MatchInfo& info : infos) {
        CellSet shapeCells(info.Bits.Height), covered(info.Bits.Height);
        for (const CellOffset cell : info.Pattern) shapeCells.Set({cell.X, cell.Y}, true);
        // Places all shapes with fewer cells inside this one and collects what they cover. A row
        // of four is covered by a row of three at x = 0 and x = 1, so searching for it would find
        // no further cells.
        for (const MatchInfo& smaller : infos)
            if (smaller.Pattern.Length() < info.Pattern.Length())
                FindPlaces(smaller.Bits, shapeCells, [&](CellPosition corner) {
                    for (const CellPosition cell : smaller.GetCellPositions(corner)) covered.Set(cell, true);
                    return false;
                });
        if (covered != shapeCells) uncovered.push_back(&info);
    }
}

void MatchPatterns::AddBasic(const BitPattern& shape) {
    // Keeps `basics` minimal whatever the order of adding: a row of four is ignored after a row of
    // three, and removed if the row of three comes later.
    if (std::ranges::any_of(basics, [&](const BitPattern& basic) { return Contains(shape, basic); })) return;
    std::erase_if(basics, [&](const BitPattern& basic) { return Contains(basic, shape); });
    basics.push_back(shape);
}

} // namespace Puzzle::Match3
