#pragma once

#include "puzzle/game/Features.h"
#include "puzzle/locks/LockStack.h"

#include <memory>
#include <utility>
#include <vector>

namespace Puzzle::Match3 {

class ITileGlowBoardComponent;
class MoveHintBoardComponentFeature;

class MoveHintBoardComponentData : public BoardComponentData<MoveHintBoardComponentData> {
public:
    static constexpr std::string_view Name = "MoveHint", Guid = "a8eaedf4-08ed-4835-9df9-6dec9f527b13";
};

/// Decides whether hints may be shown to the player now. Views choose the move and how to show it.
class IMoveHintBoardComponent : public BoardComponent<MoveHintBoardComponentData> {
public:
    IMoveHintBoardComponent(const Origin& origin, const MoveHintBoardComponentFeature& feature)
        : BoardComponent(origin), feature(feature) {}

    /// True while no hints may be shown: they are blocked, or tiles glow.
    bool IsBlock() const;

    /// Blocks hints while `locker` is locked. Const, so that views can call it: hints don't influence the simulation.
    void BlockHints(std::shared_ptr<const ILock> locker) const { blocks.TryAddLock(std::move(locker)); }
    void RemoveBlock(const ILock& locker) const { blocks.RemoveLock(locker); }

    /// Types of the special pieces.
    const std::vector<EntityTypeId>& BonusTypes() const;

protected:
    void OnInit() override;

private:
    const MoveHintBoardComponentFeature& feature;
    const ITileGlowBoardComponent* glowTile = nullptr;
    mutable LockStack blocks;
};

class MoveHintBoardComponentFeature
    : public BoardComponentFeature<MoveHintBoardComponentFeature, IMoveHintBoardComponent> {
public:
    static constexpr std::string_view Guid = "163cd48a-ac3e-47da-a580-f5969aaec0f8";
    std::vector<EntityTypeId> BonusTypes;
};

} // namespace Puzzle::Match3
