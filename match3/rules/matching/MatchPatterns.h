#pragma once

#include "match3/rules/board/CellSet.h"
#include "match3/rules/matching/BitPattern.h"
#include "puzzle/data/EntityData.h"
#include "puzzle/geometry/Offsets2D.h"

#include <deque>
#include <memory>
#include <vector>

namespace Puzzle::Match3 {

/// Makes the records of the special pieces that a kind of match leaves behind.
class BonusFactory : public OrderedSerializer::IVersionedData {
public:
    std::int32_t Priority = 0;
    EntityTypeId BonusType;

    BonusFactory() = default;
    BonusFactory(std::string_view cellObject, std::int32_t priority)
        : Priority(priority), BonusType{EntityType::CellObject, std::string(cellObject)} {}

    /// A new one with each call, or null as long as the game lacks the piece.
    virtual std::shared_ptr<ICellObjectData> Construct() const = 0;

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(Priority, BonusType); }
};

enum class PatternCategory : std::uint8_t {
    Default = 0,
    InsertableOnReshuffle = 1, // a booster may put it on the board when it reorders the pieces
};

/// A shape in which pieces of one colour match.
class MatchPatternData : public OrderedSerializer::DataClass<MatchPatternData> {
public:
    static constexpr std::string_view Guid = "50EB6936-DB62-466C-8E23-90BD07FDC315";
    Offsets2D Pattern;
    std::int32_t Priority = 0; // the lowest first
    std::shared_ptr<Match3::BonusFactory> BonusFactory;
    Offsets2D BonusPattern; // the cells of the shape where the special piece comes if it can
    bool Rotate = false;    // the shape counts in all four directions
    bool NoHint = false;
    PatternCategory Category = PatternCategory::Default;

    std::uint8_t Version() const override { return 2; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
};

/// A match but for one move: one of its cells stands a step aside. All offsets count from the corner of this shape.
struct MatchHintInfo {
    CellOffset From, To; // where the piece stands, and where it is missing
    CellOffset Offset;   // the corner of the match
    Offsets2D Pattern;
    BitPattern Bits;
};

/// A shape in one of its directions, prepared for the search.
struct MatchInfo {
    Offsets2D Pattern;
    std::int32_t Priority;
    std::shared_ptr<const Match3::BonusFactory> BonusFactory;
    Offsets2D BonusPattern;
    PatternCategory Category;
    BitPattern Bits;
    std::vector<MatchHintInfo> Hints;

    MatchInfo(Offsets2D pattern, Offsets2D bonusPattern, std::int32_t priority, const MatchPatternData& data);

    std::vector<CellPosition> GetCellPositions(CellPosition corner, bool onlyBonus = false) const;
};

/// All shapes of a rule set.
class MatchPatterns {
public:
    MatchPatterns() = default;
    MatchPatterns(const MatchPatterns&) = delete;

    /// Each in all its directions. A shape that is here already is an error.
    void Add(const std::vector<std::shared_ptr<MatchPatternData>>& data);

    /// In the order in which they are looked for.
    const std::vector<const MatchInfo*>& Infos() const { return byPriority; }

    /// In the order in which they were added.
    std::vector<const MatchInfo*> OfCategory(PatternCategory category) const;

    /// Whether any shape fits somewhere. Much faster than to look for all of them.
    bool FitAnywhere(const CellSet& cells) const;

    /// Those of the cells that belong to any shape which fits. All shapes that fit lie within them.
    CellSet FindMatched(const CellSet& cells) const;

    /// Whether any shape fits that has this cell in it.
    bool FitAround(CellPosition cell, const CellSet& cells) const;

private:
    bool Has(const Offsets2D& pattern) const;
    void AddTurned(const MatchPatternData& data);
    void AddBasic(const BitPattern& shape);
    void FindThoseAround();

    std::deque<MatchInfo> infos;
    std::vector<const MatchInfo*> byPriority;
    std::vector<BitPattern> basics;       // those that contain no other shape
    std::vector<const MatchInfo*> around; // without those whose every cell lies in a smaller one, too
};

} // namespace Puzzle::Match3
