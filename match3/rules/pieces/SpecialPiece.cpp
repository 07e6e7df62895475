/*
 * Gives special pieces their holds on the turn and the board, and handles the merge of two of
 * them. A hold is a lock that the piece takes at most once at a time and gives back in OnRelease
 * at the latest, so a piece that holds something must come to its release. In a merge, the piece
 * without the first role builds the combination, while OnMerged schedules the release of the
 * merged piece itself.
 */
#include "match3/rules/pieces/SpecialPiece.h"

#include "match3/rules/elements/Fusion.h"
#include "match3/rules/movement/GravityFlow.h"
#include "match3/rules/movement/Stability.h"
#include "match3/rules/pieces/Combos.h"
#include "match3/rules/playing/BoardStatus.h"

namespace Puzzle::Match3 {

void ISpecialPiece::HoldTurn() {
    auto* status = game.Board().GetComponent<IBoardStatusBoardComponent>();
    // A released piece must not take a lock, since OnRelease has already run and wouldn't give it
    // back. On a board without a status component there is no turn to hold.
    if (turnLock || !status || IsReleased()) return;
    turnLock = status->CreateLock(this);
    turnLock->Lock();
}

void ISpecialPiece::HoldBoard() {
    if (boardLock || IsReleased()) return;
    boardLock = game.Board().GetComponent<IStabilityBoardComponent>()->CreateLock(this);
    boardLock->Lock();
}

void ISpecialPiece::ReleaseBoard() {
    // The exchange empties the member, so a second call does nothing and HoldBoard can take a new
    // lock later.
    if (boardLock) std::exchange(boardLock, nullptr)->Release();
}

void ISpecialPiece::HoldTurnWhenPlayed() {
    connections +=
        GetComponent<IHealthCellObjectComponent>()->DamageApplied.Subscribe([this](const auto&, const Damage& damage) {
            // Explosion isn't in the list: a piece set off by a blast doesn't hold the turn
            // through this handler.
            if (HasAny(DamageType::Tap | DamageType::DoubleTap | DamageType::Swipe, damage.Type)) HoldTurn();
        });
}

void ISpecialPiece::CloseCell(DeltaTime duration) { LockGravity(Owner(), duration); }

void ISpecialPiece::AllowFusionWithRocketsAndBombs(const std::shared_ptr<FusionTimings>& timings) {
    auto* fusion = Add<IFusionCellObjectComponent>();
    fusion->SetFuseCriteria([](const ICellObject& other) {
        return dynamic_cast<const IColorlessRocketCellObject*>(&other) ||
               dynamic_cast<const IColorlessBombCellObject*>(&other);
    });
    // The handler keeps a plain pointer, so the owner of the timings, such as the rocket's
    // feature, must outlive the piece.
    connections += fusion->Merged.Subscribe([this, timings = timings.get()](ICellObject& other, bool isFirstRole) {
        OnMerged(other, isFirstRole, timings);
    });
}

void ISpecialPiece::OnMerged(ICellObject& other, bool isFirstRole, const FusionTimings* timings) {
    HoldTurn();
    isMerged = true;
    const DeltaTime releaseDelay = timings ? timings->DestroyDelay(TypeId(), other.TypeId(), isFirstRole) : NextTick;
    After(releaseDelay, "Release", [this] { Release(); });
    CloseCell(releaseDelay);
    // One role alone may build the combination, or the pair would make two. `other` has the first
    // role here and is passed first. Null means that there is nothing to build.
    if (const auto combo = isFirstRole ? nullptr : ComboOf(other, *this)) {
        ICellObject* comboPiece = game.Factory().Build(*combo);
        Owner()->Attach(*comboPiece);
        // Dying is what sets the combination off. It is attached first, so that it has a cell when
        // it dies.
        comboPiece->Die();
    }
    CloseCell(timings ? timings->CellLockDelay(TypeId(), other.TypeId()) : NextTick);
}

void ISpecialPiece::OnRelease() {
    IElement::OnRelease();
    if (turnLock) std::exchange(turnLock, nullptr)->Release();
    ReleaseBoard();
}

void ExplosionTimes::SerializeTimes(OrderedSerializer::IOrderedSerializer& s) {
    s.AddAny(TimeTillDestroy, ShakeDelay, DamageDelay, ShakeTimePerCell, DamageTimePerCell, ReleaseDelay);
}

ExplosionSettings ExplosionTimes::Square(int radius, std::string_view shakeCause) const {
    // The shake reaches one step further than the damage. For radius 1, the damage uses a square
    // of 1, the shake a square of 2, and the last number is 2 * (1 + 2) = 6.
    return {.Pattern = Offsets2D::FromSquare(radius),
            .Delay = DamageDelay.Value(),
            .TimePerCell = DamageTimePerCell.Value(),
            .ReleaseDelay = ReleaseDelay.Value(),
            .Shake = {Offsets2D::FromSquare(radius + 1),
                      ShakeDelay.Value(),
                      ShakeTimePerCell.Value(),
                      {shakeCause},
                      2 * (radius + 2)}};
}

} // namespace Puzzle::Match3
