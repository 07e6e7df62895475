#pragma once

#include "match3/rules/elements/Color.h"
#include "match3/rules/matching/MatchContract.h"
#include "match3/rules/matching/MatchHint.h"
#include "match3/rules/matching/MatchPatterns.h"
#include "puzzle/game/Features.h"
#include "puzzle/values/ValueRef.h"

#include <array>
#include <functional>
#include <memory>
#include <optional>
#include <utility>
#include <vector>

namespace Puzzle::Match3 {

class BoardState;
class IColorCellObjectComponent;
class IGameStateBoardComponent;
class ILockToken;
class ISelectionBoardComponent;
class IStabilityBoardComponent;
class ITargetsManagerBoardComponent;
class MatchBoardComponentFeature;
class MatchDamageCustomData;
enum class DamageType : std::int64_t;

class MatchBoardComponentData : public BoardComponentData<MatchBoardComponentData> {
public:
    static constexpr std::string_view Name = "Match", Guid = "7E995A0C-4A6C-4942-8508-4F248E5AF6EC";
};

/// Resolves matches: finds pieces of one colour that form one of the rules' shapes, hits them, and puts a special piece
/// in their place if the shape has one. Also finds the moves that the player can make.
class MatchBoardComponent : public BoardComponent<MatchBoardComponentData>, public IMatchBoardComponent {
public:
    using Positions = std::vector<CellPosition>;

    mutable Base::Signal<const MatchDamageCustomData&> BonusCreated;
    mutable Base::Signal<const Positions&> Matched;

    MatchBoardComponent(const Origin& origin, const MatchBoardComponentFeature& feature)
        : BoardComponent(origin), feature(feature) {}

    /// Resolves the matches on the board at once, even if the board is stable or the level has ended.
    void ForceCheckMatch() override;

    /// Whether the board has a match that can be resolved now: none of its pieces moves, is covered or is locked.
    bool HasMatchOnBoard() const;

    /// Returns the colours that a piece in `cell` can have without completing a match.
    std::vector<Color> GetSafeColors(CellPosition cell) const;

    /// Returns moves that the player can make. Swaps that complete a match come first, the best at the front. Swaps of
    /// pieces that fuse or react to a swipe follow, although their `Priority` (1 or 2) is better than that of matches.
    /// Pieces that react to a double tap are only listed if there is nothing else. Moves for which `filter` returns
    /// false are ignored.
    std::vector<MatchHint> GetMoveHints(MatchHintHalt halt,
                                        const std::function<bool(const MatchHint&)>& filter = {}) const;

    /// Returns all moves, including all double taps. Unlike in GetMoveHints(), matches have the best priorities.
    std::vector<MatchHint> GetAllMoveHints() const;

    /// Like GetAllMoveHints(), but tries out every swap instead of searching for prepared shapes, which is much slower.
    /// Also finds matches of shapes with `NoHint`, and returns only the best match of each swap. Sorted by priority.
    std::vector<MatchHint> GetMoveHint_OLD() const;

    /// Returns all pairs of neighbouring cells whose pieces can be swapped, each pair in both directions.
    std::vector<std::pair<CellPosition, CellPosition>> GetSwaps() const;

    /// The returned pointers are valid as long as the rules.
    std::vector<const MatchHintInfo*> GetAllHintPatterns() const;
    std::vector<const MatchInfo*> GetMatchesForCategory(PatternCategory category) const;

    /// Returns the cell for the special piece of a match with this corner, or nothing if the shape makes no special
    /// piece. `shape` must be the `Bits` member of a MatchInfo of these rules, not a copy.
    std::optional<CellPosition> TryToGetBoosterSpawnCellPosition(CellPosition corner, const BitPattern& shape) const;

    /// Sets whether new special pieces are safe from hits for `BonusCreateDelay`. Default: true.
    void SetBonusLockedOnCreate(bool enable) { isBonusLockedOnCreate = enable; }

    void Tick(DeltaTime dt) override;
    void AddState(StateDigest& digest) const override;

protected:
    void OnInit() override;
    void OnRelease() override;

private:
    /// None: there is no match. Hold: the match has to wait for pieces that move or die. Damage: it can be resolved
    /// now.
    enum class CheckResult { None, Hold, Damage };
    static constexpr CellOffset adjacents[] = {{-1, 0}, {0, -1}, {0, 1}, {1, 0}};
    struct ResolvedMatch;
    struct MatchCandidate;

    /// Checks whether the cell can be part of a match if `color` belongs to the piece in it.
    CheckResult CheckCell(const Cell& cell, const IColorCellObjectComponent* color) const;
    CheckResult CheckMatch(const Positions& cells) const;
    bool ResolveMatches();

    void Resolve(const MatchInfo& match, CellPosition corner, Color color);
    void UpdateCandidates();
    void Damage(const Positions& cells, DamageType type, Color color, const MatchDamageCustomData* data);
    Positions GetAdjacentsDestroyedObjects(const Positions& cells) const;
    void AddBonus(const ResolvedMatch& match);
    ICellObject* BuildBonus(const ResolvedMatch& match);
    Cell* GetBonusCell(const ResolvedMatch& match, const std::function<bool(const Cell&)>& test);
    bool TrySpawnBonus(ICellObject& bonus, MatchDamageCustomData& data, Cell* cell);

    // Each of these calls `add` for the moves that it finds until `add` returns true, and then returns true as well.
    template <class Add>
    bool FindMatches(const Add& add) const;
    template <class Add>
    bool FindSwaps(std::int32_t priority, const Add& add) const;
    template <class Add>
    bool FindTaps(const Add& add) const;

    std::optional<MatchHint> TryHint(const MatchInfo& match, const MatchHintInfo& shape, CellPosition corner) const;
    std::optional<MatchHint> PredictMatch(CellPosition from, CellPosition to) const;
    bool IsHurtBy(DamageType type, Cell& cell) const;
    std::int32_t LastPriority() const;

    const MatchBoardComponentFeature& feature;
    BoardState* state = nullptr;
    const ISelectionBoardComponent* selection = nullptr;
    const IStabilityBoardComponent* stability = nullptr;
    const IGameStateBoardComponent* gameState = nullptr;
    ITargetsManagerBoardComponent* targets = nullptr;
    ILockToken* stabilityLock = nullptr;
    /// State at the last check, by colour: all cells of the colour, and those of them that are part of a match shape.
    std::array<CellSet, Color::Count> checkedCells, matchedCells;
    std::shared_ptr<const std::vector<MatchCandidate>> candidates;
    std::optional<std::uint32_t> matchedVersion; // BoardState::ColorVersion() at the last check
    DeltaTime remainingTimeAfterEnd;
    bool isBonusLockedOnCreate = true;
};

class MatchBoardComponentFeature : public BoardComponentFeature<MatchBoardComponentFeature, MatchBoardComponent> {
public:
    static constexpr std::string_view Guid = "014d8a13-578a-4e49-9c34-2bfb284f3166";

    /// How long a new special piece is safe from hits.
    ValueRef<DeltaTime> BonusCreateDelay = DeltaTime(200);

    void AddMatches(std::vector<std::shared_ptr<MatchPatternData>> data);
    const MatchPatterns& Patterns() const { return patterns; }

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;

private:
    std::vector<std::shared_ptr<MatchPatternData>> matches;
    MatchPatterns patterns;
};

} // namespace Puzzle::Match3
