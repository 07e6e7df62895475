#pragma once

#include "match3/rules/elements/Element.h"
#include "match3/rules/elements/Explosion.h"

namespace Puzzle::Match3 {

class FusionTimings;
class ILockToken;

/// A piece that does its work when it dies. Until that is done it stays in its cell, and the board does not rest.
class ISpecialPiece : public IElement {
public:
    using IElement::IElement;

    /// From now until it goes, the turn of the player goes on.
    void HoldTurn();
    bool HoldsTurn() const { return turn; }

protected:
    /// From now until it goes or lets it rest, the board counts as moving.
    void HoldBoard();
    void LetBoardRest();

    /// What the player sets off by hand belongs to the turn.
    void HoldTurnWhenPlayed();

    /// Nothing falls into its cell, or out of it, for so long.
    void CloseCell(DeltaTime duration);

    /// It fuses with rockets and bombs, by a swipe. The one that was swiped onto puts in its own place what the two
    /// make together and sets that off; they themselves go without doing anything.
    void FuseWithRocketsAndBombs(const std::shared_ptr<FusionTimings>& timings);
    bool IsMerged() const { return isMerged; }

    void OnDie() override {}
    void OnRelease() override;

private:
    void OnMerged(ICellObject& other, bool isFirstRole, const FusionTimings* timings);

    ILockToken *turn = nullptr, *board = nullptr;
    bool isMerged = false;
};

template <class TData>
class SpecialPiece : public EntityOf<ISpecialPiece, TData> {
public:
    using EntityOf<ISpecialPiece, TData>::EntityOf;
};

/// What explodes has these times.
struct ExplosionTimes {
    ValueRef<DeltaTime> TimeTillDestroy = DeltaTime(500);
    ValueRef<DeltaTime> ShakeDelay = DeltaTime(150), DamageDelay = DeltaTime(150);
    ValueRef<DeltaTime> ShakeTimePerCell = DeltaTime(20), DamageTimePerCell = DeltaTime(20);
    ValueRef<DeltaTime> ReleaseDelay = DeltaTime(100);

    void SerializeTimes(OrderedSerializer::IOrderedSerializer& s);

    /// An explosion of a square of cells, and the shaking around it.
    ExplosionSettings Square(int radius, std::string_view shakeCause) const;
};

/// Nearly no time: until the next tick.
inline constexpr DeltaTime NextTick(1);

} // namespace Puzzle::Match3
