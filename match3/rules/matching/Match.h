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

/// Finds pieces of one colour that lie in one of the shapes of the rules, hits them, and puts a special piece in their
/// place if the shape makes one. It also knows the moves that the player has.
class MatchBoardComponent : public BoardComponent<MatchBoardComponentData>, public IMatchBoardComponent {
public:
    using Positions = std::vector<CellPosition>;

    mutable Base::Signal<const MatchDamageCustomData&> BonusCreated;
    mutable Base::Signal<const Positions&> Matched;

    MatchBoardComponent(const Origin& origin, const MatchBoardComponentFeature& feature)
        : BoardComponent(origin), feature(feature) {}

    /// Looks for matches at once, whatever state the board is in.
    void ForceCheckMatch() override;

    /// Whether there is a match that nothing holds up.
    bool HasMatchOnBoard() const;

    /// The colours that complete no match in that cell.
    std::vector<Color> GetSafeColors(CellPosition cell) const;

    /// The matches that a move would complete, by their priority; then pieces that fuse or answer to a swipe, which
    /// rank first; and if there is nothing else, pieces that answer to a double tap. Hints that the filter refuses do
    /// not count.
    std::vector<MatchHint> GetMoveHints(MatchHintHalt halt,
                                        const std::function<bool(const MatchHint&)>& filter = {}) const;

    /// All of them. Here the matches rank first.
    std::vector<MatchHint> GetAllMoveHints() const;

    /// The same by trying out every swap, from the best: much slower, but without the help of prepared shapes. So it
    /// also finds matches that no hints are given for, and only one of each swap.
    std::vector<MatchHint> GetMoveHint_OLD() const;

    /// All pairs of cells whose pieces can be exchanged, each from both sides.
    std::vector<std::pair<CellPosition, CellPosition>> GetSwaps() const;

    /// They live as long as the rules.
    std::vector<const MatchHintInfo*> GetAllHintPatterns() const;
    std::vector<const MatchInfo*> GetMatchesForCategory(PatternCategory category) const;

    /// The cell where a match makes its special piece, if it makes one. The shape is the very one of its pattern.
    std::optional<CellPosition> TryToGetBoosterSpawnCellPosition(CellPosition corner, const BitPattern& shape) const;

    /// Whether new special pieces are safe from hits for a moment. They are, unless somebody switches it off.
    void SetBonusLockedOnCreate(bool enable) { isBonusLockedOnCreate = enable; }

    void Tick(DeltaTime dt) override;
    void AddState(StateDigest& digest) const override;

protected:
    void OnInit() override;
    void OnRelease() override;

private:
    enum class CheckResult { None, Hold, Damage };
    static constexpr CellOffset adjacents[] = {{-1, 0}, {0, -1}, {0, 1}, {1, 0}};
    struct Group;
    struct Place;

    /// As it would be if that piece stood there.
    CheckResult CheckCell(const Cell& cell, const IColorCellObjectComponent* color) const;
    CheckResult CheckMatch(const Positions& cells) const;
    bool ResolveMatches();

    void Resolve(const MatchInfo& match, CellPosition corner, Color color);
    void FindPlacesOfMatches();
    void Damage(const Positions& cells, DamageType type, Color color, const MatchDamageCustomData* data);
    Positions GetAdjacentsDestroyedObjects(const Positions& cells) const;
    void AddBonus(const Group& group);
    ICellObject* BuildBonus(const Group& group);
    Cell* GetBonusCell(const Group& group, const std::function<bool(const Cell&)>& test);
    bool TrySpawnBonus(ICellObject& bonus, MatchDamageCustomData& data, Cell* cell);

    // Each hands its hints to `add` until that answers true, and then answers true as well.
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
    std::array<CellSet, Color::Count> seen, matched; // of each colour: the cells, and those that lie in a shape
    std::shared_ptr<const std::vector<Place>> places;
    std::optional<std::uint32_t> matchedVersion;
    DeltaTime timeAfterEnd;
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
