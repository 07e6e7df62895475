#pragma once

#include "base/EnumNames.h"
#include "match3/rules/movement/LockGroup.h"
#include "puzzle/game/Features.h"

namespace Puzzle::Match3 {

class IStabilityBoardComponent;

enum class BoardStatus : std::int32_t {
    DoNothing = 0,
    PlayerTurn = 1,    // the player has made a move, and its effects still run
    PlayerTurnEnd = 2, // lasts one tick at most
    Cascade = 3,       // the turn is over, but the board is not stable yet
};
ENUM_NAMES(BoardStatus, DoNothing, PlayerTurn, PlayerTurnEnd, Cascade);

class BoardStatusBoardComponentData : public BoardComponentData<BoardStatusBoardComponentData> {
public:
    static constexpr std::string_view Name = "BoardStatus", Guid = "9573FD9F-9DB5-41E2-A89E-CA336CFDC914";

protected:
    bool EqualsByContent(const IEntityData&) const override { return false; }
};

/// Divides the game into turns, for rules that act once per turn.
class IBoardStatusBoardComponent : public BoardComponent<BoardStatusBoardComponentData> {
public:
    mutable Base::Signal<BoardStatus /*old*/, BoardStatus /*now*/> StatusChanged;

    using BoardComponent::BoardComponent;

    BoardStatus Status() const { return status; }

    /// Creates a token that keeps the player's turn from ending while it is locked.
    ILockToken* CreateLock(const IEntity* owner) { return locks.CreateLock(owner); }

    void Tick(DeltaTime dt) override;
    void AddState(StateDigest& digest) const override;

protected:
    void OnInit() override;

private:
    void SwitchStatus(BoardStatus newStatus);
    void BeginTurn();
    void OnStabilityChanged(bool isStable);

    const IStabilityBoardComponent* stability = nullptr;
    IntBasedLockGroup locks;
    BoardStatus status = BoardStatus::DoNothing;
};

class BoardStatusBoardComponentFeature
    : public BoardComponentFeature<BoardStatusBoardComponentFeature, IBoardStatusBoardComponent> {
public:
    static constexpr std::string_view Guid = "287D03C3-B11E-48CD-AFBC-E809C4F0E7A5";
    void Serialize(OrderedSerializer::IOrderedSerializer&) override {}
};

} // namespace Puzzle::Match3
