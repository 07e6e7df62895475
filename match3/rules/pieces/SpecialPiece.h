#pragma once

#include "match3/rules/elements/Element.h"
#include "match3/rules/elements/Explosion.h"

namespace Puzzle::Match3 {

class FusionTimings;
class ILockToken;

/// Base of pieces that begin their work when they die. Such a piece stays in its cell until the work is done.
class ISpecialPiece : public IElement {
public:
    using IElement::IElement;

    /// Keeps the player's turn from ending until this piece is released.
    void HoldTurn();
    bool HoldsTurn() const { return turnLock; }

protected:
    /// Keeps the board unstable until ReleaseBoard() is called or this piece is released.
    void HoldBoard();
    void ReleaseBoard();

    /// Makes the piece call HoldTurn() when the player sets it off with a tap or swipe.
    void HoldTurnWhenPlayed();

    /// Stops gravity in the cell of this piece for a while.
    void CloseCell(DeltaTime duration);

    /// Lets the piece fuse with rockets and bombs when the player swaps them. The piece that the player has not moved
    /// creates the combination in its own cell and sets it off. Both pieces disappear without any other effect.
    void AllowFusionWithRocketsAndBombs(const std::shared_ptr<FusionTimings>& timings);
    bool IsMerged() const { return isMerged; }

    void OnDie() override {} // stays on the board: derived classes begin their work here, and call Release() after it
    void OnRelease() override;

private:
    void OnMerged(ICellObject& other, bool isFirstRole, const FusionTimings* timings);

    ILockToken *turnLock = nullptr, *boardLock = nullptr; // of HoldTurn() and HoldBoard(); null = not held
    bool isMerged = false;
};

template <class TData>
class SpecialPiece : public EntityOf<ISpecialPiece, TData> {
public:
    using EntityOf<ISpecialPiece, TData>::EntityOf;
};

/// Times of an explosion. Features of pieces that explode derive from it. TimeTillDestroy: how long the piece stays on
/// the board after it has gone off. DamageDelay: until the centre is hit. DamageTimePerCell: added for each cell of
/// distance from the centre. ReleaseDelay: from the last hit until gravity works again. The times of shakes are stored,
/// but not used.
struct ExplosionTimes {
    ValueRef<DeltaTime> TimeTillDestroy = DeltaTime(500);
    ValueRef<DeltaTime> ShakeDelay = DeltaTime(150), DamageDelay = DeltaTime(150);
    ValueRef<DeltaTime> ShakeTimePerCell = DeltaTime(20), DamageTimePerCell = DeltaTime(20);
    ValueRef<DeltaTime> ReleaseDelay = DeltaTime(100);

    void SerializeTimes(OrderedSerializer::IOrderedSerializer& s);

    /// Returns the settings of an explosion over a square of cells.
    ExplosionSettings Square(int radius, std::string_view shakeCause) const;
};

/// Shortest delay of an action: it runs in the next tick.
inline constexpr DeltaTime NextTick(1);

} // namespace Puzzle::Match3
