#pragma once

#include "puzzle/game/Features.h"

#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace Base {
class Fields;
}

namespace Puzzle::Match3 {

class FusionCellObjectComponentData : public CellObjectComponentData<FusionCellObjectComponentData> {
public:
    static constexpr std::string_view Name = "Fusion", Guid = "F3B830D5-B53D-4D98-BCF7-A443C8079F6D";
};

/// Lets its owner fuse with another piece when the player swaps the two. The pieces subscribe to Merged and do the rest
/// themselves.
class IFusionCellObjectComponent : public CellObjectComponent<FusionCellObjectComponentData> {
public:
    /// `isFirstRole` is true for the piece that the player has moved. BeforeMerge is raised for both pieces, then
    /// Merged for both.
    mutable Base::Signal<ICellObject& /*other*/, bool /*isFirstRole*/> BeforeMerge, Merged;

    using CellObjectComponent::CellObjectComponent;

    /// Says which pieces the owner accepts; without criteria none. It is enough if one of the two pieces accepts the
    /// other.
    void SetFuseCriteria(std::function<bool(const ICellObject&)> newCriteria) { criteria = std::move(newCriteria); }
    bool HasFuseCriteria() const { return static_cast<bool>(criteria); }
    bool CanFuse(const ICellObject& other) const { return criteria && criteria(other); }

private:
    std::function<bool(const ICellObject&)> criteria;
};

/// Fuses two pieces if one of them accepts the other. Returns whether it did. Either can be null.
bool TryFuseWith(IFusionCellObjectComponent* moved, IFusionCellObjectComponent* other);

class FusionCellObjectComponentFeature
    : public CellObjectComponentFeature<FusionCellObjectComponentFeature, IFusionCellObjectComponent> {
public:
    static constexpr std::string_view Guid = "D1D69153-6630-456A-8A3C-F7978E407794";
};

/// Durations of the fusion of two kinds of pieces.
class DefaultFusionTimings : public OrderedSerializer::DataClass<DefaultFusionTimings> {
public:
    static constexpr std::string_view Guid = "2949AF21-EA43-4AC7-A2AE-321BAA0DCC73";
    std::string Type1, Type2;                                // names of the elements, in any order
    std::int32_t DestroyDelay1Ms = -1, DestroyDelay2Ms = -1; // of the moved piece, and of the other; below 1 = 1 ms
    std::int32_t CellLockDelayMs = 1000;

    DefaultFusionTimings() = default;
    DefaultFusionTimings(std::string type1, std::string type2, std::int32_t cellLockDelayMs)
        : Type1(std::move(type1)), Type2(std::move(type2)), CellLockDelayMs(cellLockDelayMs) {}

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        s.AddAny(Type1, Type2, DestroyDelay1Ms, DestroyDelay2Ms, CellLockDelayMs);
    }
    void Describe(Base::Fields& f);
};

/// List of all fusions whose durations differ from the default.
class FusionTimings : public OrderedSerializer::DataClass<FusionTimings> {
public:
    static constexpr std::string_view Guid = "5E0B3791-5A57-4E7A-B9FE-737EC00B8224";
    std::vector<std::shared_ptr<DefaultFusionTimings>> Data;

    /// Returns the first entry for these two elements, in either order, or null.
    const DefaultFusionTimings* Find(const EntityTypeId& a, const EntityTypeId& b) const;

    /// DestroyDelay: how long a piece stays after the fusion. CellLockDelay: how long the cells stay locked. Fusions
    /// that are not in the list get the shortest possible time.
    DeltaTime DestroyDelay(const EntityTypeId& a, const EntityTypeId& b, bool isFirstRole) const;
    DeltaTime CellLockDelay(const EntityTypeId& a, const EntityTypeId& b) const;

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(Data); }
};

} // namespace Puzzle::Match3
