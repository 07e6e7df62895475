#pragma once

#include "match3/rules/mechanisms/ReceivedPiece.h"

#include <vector>

namespace Puzzle::Match3 {

class IJumpingFrogBoardComponent;
class JumpingFrogCellObjectFeature;

class JumpingFrogCellObjectData : public CellObjectData<JumpingFrogCellObjectData> {
public:
    static constexpr std::string_view Name = "JumpingFrog", Guid = "576D2A2A-5497-4C23-AD95-FD0E1BC3CCEB";
};

/// Frog. It jumps one cell up after each move of the player, and is collected when it reaches an artifact receiver. It
/// does not jump after a move that has made it fall.
class IJumpingFrogCellObject : public EntityOf<IReceivedPiece, JumpingFrogCellObjectData> {
public:
    static constexpr std::string_view JumpCause = "jump_artifact";

    mutable Base::Signal<> UpFly;

    IJumpingFrogCellObject(const Origin& origin, const JumpingFrogCellObjectFeature& feature);

    /// Sets how many jumps the frog has to make.
    void SetJumps(int count) { remainingJumps = count; }
    void ResetFall() { fallenRows = 0; }

    /// Makes a jump, if one is left: swaps the frog with the piece above. If that is impossible, the jump is lost.
    void Jump();
    bool IsAtWork() const override { return remainingJumps > 0 || EntityOf::IsAtWork(); }

    void AddState(StateDigest& digest) const override;

protected:
    void OnInit() override;
    void OnChangeOwner(Cell* oldOwner, Cell* newOwner) override;
    void OnRelease() override;
    DeltaTime ReceiveDelay() const override;
    DeltaTime UncoverDelay() const override { return DeltaTime::Zero; }

private:
    ICellObject* FindPartner();

    const JumpingFrogCellObjectFeature& feature;
    IJumpingFrogBoardComponent* frogBoard = nullptr;
    int remainingJumps = 0, fallenRows = 0;
};

class JumpingFrogCellObjectFeature : public CellObjectFeature<JumpingFrogCellObjectFeature, IJumpingFrogCellObject> {
public:
    static constexpr std::string_view Guid = "F6F38289-1DB5-4B06-B4CB-4D9592043B1E";
    ValueRef<DeltaTime> ReleaseTime = DeltaTime(300); // how long its cell stays closed after its death
    ValueRef<DeltaTime> SwapDuration = DeltaTime(200);

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        CellObjectFeature::Serialize(s);
        s.AddAny(ReleaseTime);
    }

protected:
    void CheckGameState(const Game& game, ProblemList& reporter) const override;
    std::vector<std::shared_ptr<ICellObjectActions>> GetEditorActions(Game& game) const override;
};

class JumpingFrogBoardComponentData : public BoardComponentData<JumpingFrogBoardComponentData> {
public:
    static constexpr std::string_view Name = "JumpingFrogBoard", Guid = "0982329E-3D6D-4199-87C0-6AAAFD8D89FF";
};

/// Makes all frogs jump when the board is stable after a move.
class IJumpingFrogBoardComponent : public BoardComponent<JumpingFrogBoardComponentData> {
public:
    using BoardComponent::BoardComponent;

    void Register(IJumpingFrogCellObject& frog) { frogs.push_back(&frog); }
    void Unregister(IJumpingFrogCellObject& frog) { std::erase(frogs, &frog); }

    void Tick(DeltaTime dt) override;
    void AddState(StateDigest& digest) const override;

protected:
    void OnInit() override;

private:
    std::vector<IJumpingFrogCellObject*> frogs;
    int moves = 0; // since the board was last stable
};

class JumpingFrogBoardComponentFeature
    : public BoardComponentFeature<JumpingFrogBoardComponentFeature, IJumpingFrogBoardComponent> {
public:
    static constexpr std::string_view Guid = "A46F25CB-DE30-4FF7-98D9-A86C678D60AF";
};

} // namespace Puzzle::Match3
