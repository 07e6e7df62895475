/*
 * Lets frogs climb one row for each move of the player. The board component counts moves, hands
 * the count to all frogs once the board has become stable, and calls Jump() on them in each stable
 * tick. A frog sums up the rows it has fallen since the last move; a fall cancels its jumps.
 * Otherwise it looks for a partner above, animates both pieces and swaps their cells at the end.
 */
#include "match3/rules/mechanisms/JumpingFrog.h"

#include "match3/rules/board/Handling.h"
#include "match3/rules/elements/CellParameters.h"
#include "match3/rules/movement/Gravity.h"
#include "match3/rules/movement/GravityFlow.h"
#include "match3/rules/movement/Move.h"
#include "match3/rules/movement/Stability.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "puzzle/game/StateDigest.h"
#include "puzzle/tools/ObjectControls.h"

namespace Puzzle::Match3 {

IJumpingFrogCellObject::IJumpingFrogCellObject(const Origin& origin, const JumpingFrogCellObjectFeature& feature)
    : EntityOf(origin), feature(feature) {
    LockCellsAfterDeath(feature.ReleaseTime);
}

void IJumpingFrogCellObject::OnInit() {
    EntityOf::OnInit();
    frogBoard = game.Board().GetComponent<IJumpingFrogBoardComponent>();
    // Without the board component, the frog is never given any jumps.
    if (frogBoard) frogBoard->Register(*this);
}

void IJumpingFrogCellObject::OnChangeOwner(Cell* oldOwner, Cell* newOwner) {
    EntityOf::OnChangeOwner(oldOwner, newOwner);
    // Y grows upwards: a fall from row 5 to row 3 adds 2, and a step up subtracts 1.
    if (oldOwner && newOwner) fallenRows += oldOwner->Position().Y - newOwner->Position().Y;
}

// Slightly longer than the cell stays closed: 325 ms with the default of 300 ms.
DeltaTime IJumpingFrogCellObject::ReceiveDelay() const { return feature.ReleaseTime.Value() + DeltaTime(25); }

void IJumpingFrogCellObject::Jump() {
    if (remainingJumps <= 0) return;
    // Spent before any check, so a blocked frog doesn't try again in the next tick and IsAtWork()
    // can become false.
    --remainingJumps;
    // Reads the fall and clears it in one step. A net fall drops all remaining jumps, not just
    // this one.
    if (std::exchange(fallenRows, 0) > 0) {
        remainingJumps = 0;
        return;
    }
    ICellObject* partner = FindPartner();
    if (!partner) return;

    const auto move = [&](ICellObject& piece, int deltaY, IMoveCellObjectComponent::Handlers handlers) {
        // The trajectory takes seconds: 200 ms become 0.2.
        const Fixed seconds(feature.SwapDuration.Value().Milliseconds(), 1000);
        piece.GetComponent<IMoveCellObjectComponent>()->StartMove(
            &piece == this ? MoveCause{JumpCause} : GravityBoardComponentFeature::MoveCause,
            std::make_unique<LineTrajectory>(FixedVector2(), FixedVector2(0, deltaY), seconds, Trajectory::Linear,
                                             true),
            std::move(handlers));
    };
    move(*partner, -1, {});
    // Both pieces keep their cells during the animation. Either may die on the way, and then no
    // swap takes place.
    move(*this, 1, {.OnFinish = [this, partner](auto&) {
        if (!IsDead() && !partner->IsDead()) Cell::Swap(*this, *partner);
        // The swap itself has counted as a fall of -1. If that stayed, a later fall of one row
        // would add up to 0 and go unnoticed.
        fallenRows = 0;
    }});
    UpFly.Raise();
}

/// Returns the piece above, or null if it can't be swapped now.
ICellObject* IJumpingFrogCellObject::FindPartner() {
    Cell* above = game.Board().GetCell(Owner()->Position() + CellOffset{0, 1});
    // There is no cell above at the top edge of the board. A cell locked for gravity is left alone
    // too.
    if (!above || !above->IsActive() || above->GetComponent<IGravityFlowCellComponent>()->IsLocked()) return nullptr;
    auto* piece = above->GetComponent<IParametersComponent>()
                      ->FindTopObject<SwappableFeatureParameter, SwapBlockerFeatureParameter>();
    // Two frogs never swap with each other, since one would have to go down.
    if (!piece || piece->IsDead() || piece->BehaviourType() != CellObjectBehaviour::Single ||
        dynamic_cast<IJumpingFrogCellObject*>(piece))
        return nullptr;
    // A piece without a move component doesn't count as at rest. Jump() relies on this, as it uses
    // the component of both pieces unchecked.
    const auto isAtRest = [](const ICellObject& object) {
        const auto* move = object.GetComponent<IMoveCellObjectComponent>();
        return move && !move->IsMoving();
    };
    return isAtRest(*this) && isAtRest(*piece) && Cell::CanSwap(*this, *piece) ? piece : nullptr;
}

void IJumpingFrogCellObject::OnRelease() {
    // The board component holds plain pointers, so the frog must leave its list before it goes.
    if (frogBoard) frogBoard->Unregister(*this);
    EntityOf::OnRelease();
}

void IJumpingFrogCellObject::AddState(StateDigest& digest) const {
    digest.Add(remainingJumps);
    digest.Add(fallenRows);
}

void JumpingFrogCellObjectFeature::CheckGameState(const Game& game, ProblemList& reporter) const {
    CellObjectFeature::CheckGameState(game, reporter);
    CheckReceivers(game, JumpingFrogCellObjectData::Name,
                   "You are not allowed to put artifact receiver and fog-angel in the same cell",
                   "No Artifact Receiver for Frog(Angel) was added on board", reporter);
}

std::vector<std::shared_ptr<ICellObjectActions>> JumpingFrogCellObjectFeature::GetEditorActions(Game&) const {
    return {std::make_shared<OnOffCellObjectFeatureControl>(EntityType(), std::make_shared<JumpingFrogCellObjectData>(),
                                                            "Лягушка (ангел)")};
}

void IJumpingFrogBoardComponent::OnInit() {
    BoardComponent::OnInit();
    connections +=
        game.Board().GetComponent<ILevelObjectivesBoardComponent>()->MoveSpend.Subscribe([this](int, bool isPlayed) {
            // Moves that are spent without being played earn no jump.
            if (!isPlayed) return;
            ++moves;
            // Only falls after the latest move may cancel the jumps.
            for (IJumpingFrogCellObject* frog : frogs) frog->ResetFall();
        });
    connections +=
        game.Board().GetComponent<IStabilityBoardComponent>()->BoardStabilityChanged.Subscribe([this](bool isStable) {
            if (!isStable || moves == 0) return;
            // Two moves made before the board settles give two jumps. Taking the count also clears
            // it, so the next stable phase without a move gives none.
            const int count = std::exchange(moves, 0);
            for (IJumpingFrogCellObject* frog : frogs) frog->SetJumps(count);
        });
}

void IJumpingFrogBoardComponent::Tick(DeltaTime) {
    // A board in motion delays the jumps but doesn't use them up.
    if (!game.Board().GetComponent<IStabilityBoardComponent>()->IsStable()) return;
    for (IJumpingFrogCellObject* frog : frogs) frog->Jump();
}

void IJumpingFrogBoardComponent::AddState(StateDigest& digest) const { digest.Add(moves); }

} // namespace Puzzle::Match3
