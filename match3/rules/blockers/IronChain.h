#pragma once

#include "match3/rules/elements/Element.h"
#include "match3/rules/elements/HealthData.h"

namespace Puzzle::Match3 {

class IronChainCellObjectData : public CountedByPiece<HealthData<IronChainCellObjectData>> {
public:
    static constexpr std::string_view Name = "IronChain", Guid = "A817287B-D196-4F1F-8F8A-05AB77A39E21";
    using CountedByPiece::CountedByPiece;
};

class IronChainCellObjectFeature;

/// Iron chain: hangs in front of its cell until an explosion breaks it. Chains in neighbouring cells are shown as
/// connected.
class IIronChainCellObject : public Element<IronChainCellObjectData> {
public:
    mutable Base::Signal<> NeighbourChanged;
    mutable Base::Signal<> ObjectFallThrough; // the chain swings, because a piece of its column falls

    IIronChainCellObject(const Origin& origin, const IronChainCellObjectFeature& feature);

    /// Whether another iron chain hangs at that offset from this one.
    bool IsHaveNeighbour(CellOffset offset) const;
    bool HasNeighbours() const; // in any of the eight cells around

protected:
    void OnChangeOwner(Cell* oldOwner, Cell* newOwner) override;
    void OnDie() override;

private:
    Base::Connection departures; // to the signal that a piece has left the cell
};

class IronChainCellObjectFeature : public CellObjectFeature<IronChainCellObjectFeature, IIronChainCellObject> {
public:
    static constexpr std::string_view Guid = "5CE42621-20AC-4549-AEC9-C272E21341AB";
    ValueRef<DeltaTime> DelayDie = DeltaTime(300);

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;

protected:
    std::vector<std::shared_ptr<ICellObjectActions>> GetEditorActions(Game& game) const override;
};

class IronChainBoardComponentData : public BoardComponentData<IronChainBoardComponentData> {
public:
    static constexpr std::string_view Name = "IronChainBoard", Guid = "2B940465-3C56-41AE-81B4-F6D0B2C10699";
};

class IronChainBoardComponentFeature;

/// Lets connected chains of a column swing one after the other, from the top down, when a piece falls behind one of
/// them.
class IIronChainBoardComponent : public BoardComponent<IronChainBoardComponentData> {
public:
    IIronChainBoardComponent(const Origin& origin, const IronChainBoardComponentFeature& feature)
        : BoardComponent(origin), feature(feature) {}

    /// Called when a solid piece has left the cell of a chain.
    void ObjectFall(CellPosition position);

    void Tick(DeltaTime dt) override;

private:
    /// Lets the chain in this cell swing, and after `DelayDrag` the one below it.
    void FallCell(CellPosition position);

    const IronChainBoardComponentFeature& feature;
    ActionScheduler actions;
    int lastActionNumber = 0;
};

class IronChainBoardComponentFeature
    : public BoardComponentFeature<IronChainBoardComponentFeature, IIronChainBoardComponent> {
public:
    static constexpr std::string_view Guid = "31554492-2359-4A57-AE07-3B97FB0C244F";
    ValueRef<DeltaTime> DelayDrag = DeltaTime(100); // from one chain to the next
};

} // namespace Puzzle::Match3
