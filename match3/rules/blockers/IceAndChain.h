#pragma once

#include "match3/rules/elements/Element.h"
#include "match3/rules/elements/HealthData.h"

// Ice and chains: layers over a piece. Explosions, and matches of the piece, damage the layer instead of the piece.
namespace Puzzle::Match3 {

class IMirrorMovementCellComponent;

class IceCellObjectData : public CountedByPiece<RenewedHealthData<IceCellObjectData, 0, true>> {
public:
    static constexpr std::string_view Name = "Ice", Guid = "BEA95EDF-1C62-4FAB-90AD-DC36BDF02901";
    using CountedByPiece::CountedByPiece;
};

class IceCellObjectFeature;

/// Ice: moves along with its piece. After it broke, it stays on the board for `DieTimeout`.
class IIceCellObject : public Element<IceCellObjectData> {
public:
    IIceCellObject(const Origin& origin, const IceCellObjectFeature& feature);

    void SetSibling(ICellObject& newSibling, Cell* previousOwner) override;

protected:
    void OnChangeOwner(Cell* oldOwner, Cell* newOwner) override;
    void OnDie() override;

private:
    IMirrorMovementCellComponent* movement;
};

class IceCellObjectFeature : public CellObjectFeature<IceCellObjectFeature, IIceCellObject> {
public:
    static constexpr std::string_view Guid = "39EF2510-3A7C-4693-9BD0-02314371835B";
    ValueRef<DeltaTime> DieTimeout = DeltaTime(200);

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;

protected:
    void CheckObjectState(const IIceCellObject& ice, ProblemList& reporter) const override;
};

class ChainCellObjectData : public CountedByPiece<RenewedHealthData<ChainCellObjectData, 0, true>> {
public:
    static constexpr std::string_view Name = "Chain", Guid = "BB046A62-6486-402A-80F1-E7BE1E0EF959";
    using CountedByPiece::CountedByPiece;
};

/// Chain: holds its piece in place.
class IChainCellObject : public Element<ChainCellObjectData> {
public:
    explicit IChainCellObject(const Origin& origin);
};

class ChainCellObjectFeature : public CellObjectFeature<ChainCellObjectFeature, IChainCellObject> {
public:
    static constexpr std::string_view Guid = "1F2A41A7-0870-4C79-AFA1-3FF966F9B16E";

protected:
    void CheckObjectState(const IChainCellObject& chain, ProblemList& reporter) const override;
};

} // namespace Puzzle::Match3
