#pragma once

#include "match3/rules/board/CellSet.h"
#include "match3/rules/matching/BitPattern.h"
#include "puzzle/data/EntityData.h"
#include "puzzle/geometry/Offsets2D.h"

#include <deque>
#include <memory>
#include <vector>

namespace Puzzle::Match3 {

/// Creates the record of the special piece that belongs to a match shape.
class BonusFactory : public OrderedSerializer::IVersionedData {
public:
    std::int32_t Priority = 0;
    EntityTypeId BonusType;

    BonusFactory() = default;
    BonusFactory(std::string_view cellObject, std::int32_t priority)
        : Priority(priority), BonusType{EntityType::CellObject, std::string(cellObject)} {}

    /// Returns a new record with each call. With null, the match makes no special piece.
    virtual std::shared_ptr<ICellObjectData> Construct() const = 0;

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(Priority, BonusType); }
};

enum class PatternCategory : std::uint8_t {
    Default = 0,
    InsertableOnReshuffle = 1, // the player's shuffle tool may place such a match
};

/// Shape in which pieces of one colour match, as the rules store it.
class MatchPatternData : public OrderedSerializer::DataClass<MatchPatternData> {
public:
    static constexpr std::string_view Guid = "50EB6936-DB62-466C-8E23-90BD07FDC315";
    Offsets2D Pattern;
    std::int32_t Priority = 0; // shapes with the lowest number are matched first
    std::shared_ptr<Match3::BonusFactory> BonusFactory;
    Offsets2D BonusPattern; // cells of the shape in which the special piece preferably appears
    bool Rotate = false;    // the shape also matches after quarter turns
    bool NoHint = false;    // moves that complete it are not suggested to the player
    PatternCategory Category = PatternCategory::Default;

    std::uint8_t Version() const override { return 2; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
};

/// Shape of pieces that one swap turns into a match: one of them still stands beside its cell. All offsets are relative
/// to the lower left corner of this shape.
struct MatchHintInfo {
    CellOffset From, To; // where the piece stands, and where the match needs it
    CellOffset Offset;   // corner of the match
    Offsets2D Pattern;
    BitPattern Bits;
};

/// MatchPatternData in one of its rotations, prepared for the search.
struct MatchInfo {
    Offsets2D Pattern;
    std::int32_t Priority;
    std::shared_ptr<const Match3::BonusFactory> BonusFactory;
    Offsets2D BonusPattern;
    PatternCategory Category;
    BitPattern Bits;
    std::vector<MatchHintInfo> Hints;

    MatchInfo(Offsets2D pattern, Offsets2D bonusPattern, std::int32_t priority, const MatchPatternData& data);

    /// Returns the cells of a match with this corner, or only those in `BonusPattern`.
    std::vector<CellPosition> GetCellPositions(CellPosition corner, bool onlyBonus = false) const;
};

/// All match shapes of a rule set.
class MatchPatterns {
public:
    MatchPatterns() = default;
    MatchPatterns(const MatchPatterns&) = delete;

    /// Adds shapes, with their rotations if `Rotate` is set. Throws if a shape has been added before.
    void Add(const std::vector<std::shared_ptr<MatchPatternData>>& data);

    /// Sorted by priority, the best first.
    const std::vector<const MatchInfo*>& Infos() const { return byPriority; }

    /// In the order in which they were added.
    std::vector<const MatchInfo*> OfCategory(PatternCategory category) const;

    /// Whether any shape fits somewhere in `cells`. Much faster than a search for each shape.
    bool FitAnywhere(const CellSet& cells) const;

    /// Returns the cells that belong to at least one fitting shape.
    CellSet FindMatched(const CellSet& cells) const;

    /// Whether any shape fits that contains `cell`.
    bool FitAround(CellPosition cell, const CellSet& cells) const;

private:
    bool Has(const Offsets2D& pattern) const;
    void AddRotations(const MatchPatternData& data);
    void AddBasic(const BitPattern& shape);
    void FindUncovered();

    std::deque<MatchInfo> infos;
    std::vector<const MatchInfo*> byPriority;
    std::vector<BitPattern> basics;          // shapes that contain no other shape
    std::vector<const MatchInfo*> uncovered; // all shapes except those that smaller ones cover completely
};

} // namespace Puzzle::Match3
