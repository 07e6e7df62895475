#pragma once

#include "puzzle/game/Features.h"

namespace Puzzle::Match3 {

class MassCellObjectComponentData : public CellObjectComponentData<MassCellObjectComponentData> {
public:
    static constexpr std::string_view Name = "Mass", Guid = "A7874122-1005-4F43-9EC0-246F1858703A";
    bool BlockDiagonalMove = false;

    MassCellObjectComponentData() = default;
    explicit MassCellObjectComponentData(bool blockDiagonalMove) : BlockDiagonalMove(blockDiagonalMove) {}

    std::uint8_t Version() const override { return 1; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        if (s.Version() >= 1) s.AddAny(BlockDiagonalMove);
    }

protected:
    bool EqualsByContent(const IEntityData&) const override { return true; }
};

/// Makes its owner solid: a cell holds at most one solid object, and gravity fills cells without any.
class IMassCellObjectComponent : public CellObjectComponent<MassCellObjectComponentData> {
public:
    using CellObjectComponent::CellObjectComponent;

    /// True if gravity moves the piece only straight, never diagonally.
    bool BlockDiagonalMove() const { return Data().BlockDiagonalMove; }

    bool CanAttachSibling(const ICellObject& cellObject) const override;
    bool CanBeAttachedTo(const Cell& cell) const override;
};

class MassCellObjectComponentFeature
    : public CellObjectComponentFeature<MassCellObjectComponentFeature, IMassCellObjectComponent> {
public:
    static constexpr std::string_view Guid = "B72C355B-8003-40BC-9CF9-86E277345C3A";
};

} // namespace Puzzle::Match3
