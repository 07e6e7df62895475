#pragma once

#include "puzzle/game/Features.h"
#include "puzzle/values/FixedVector2.h"

#include <string_view>

// Shaking of the objects around a hit. It has no influence on the game; only views react to it.
namespace Puzzle::Match3 {

/// Cause of a shake. Views choose their animations by it.
struct ShakeCause {
    std::string_view Value; // must point to a constant

    friend bool operator==(ShakeCause, ShakeCause) = default;
};

struct ShakeInfo {
    ShakeCause Cause;
    CellPosition Center;                       // cell from which the shake comes
    FixedVector2 CellOffset;                   // added to Center, for causes that move
    DeltaTime Delay;                           // until the animation begins
    Fixed MaxCellDistance;                     // range, in cells
    const ICellObject* MasterObject = nullptr; // topmost object with IsMaster, once the shake has passed it
};

/// Says how an element reacts to a shake. Without this parameter, the objects below it shake as well.
class ShakableParameter : public OrderedSerializer::DataClass<ShakableParameter, FeatureParameter> {
public:
    static constexpr std::string_view Guid = "850EABB9-A9F3-40DE-8A4F-0466A3952F44";
    bool IsBlocking = false, IsMaster = false; // objects below it don't shake; it is their ShakeInfo::MasterObject
    std::int32_t ShakeType = 0;                // selects the animation; for views only

    ShakableParameter() = default;
    ShakableParameter(bool isBlocking, bool isMaster, std::int32_t shakeType = 0)
        : IsBlocking(isBlocking), IsMaster(isMaster), ShakeType(shakeType) {}

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(IsBlocking, IsMaster, ShakeType); }
};

class ShakableCellObjectComponentData : public CellObjectComponentData<ShakableCellObjectComponentData> {
public:
    static constexpr std::string_view Name = "Shaker", Guid = "F47F250E-D921-4174-A822-C1490F617C09";

    std::uint8_t Version() const override { return 2; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;

protected:
    bool EqualsByContent(const IEntityData&) const override { return true; }
};

class IShakableCellObjectComponent : public CellObjectComponent<ShakableCellObjectComponentData> {
public:
    mutable Base::Signal<const ShakeInfo&> Shaked;

    using CellObjectComponent::CellObjectComponent;

    bool IsMaster() const { return parameter.IsMaster; }
    int ShakeType() const { return parameter.ShakeType; }

    /// Shakes the owner. Returns true if the objects below must not shake.
    bool Apply(ShakeInfo& shake) const;

protected:
    void OnInit() override;

private:
    ShakableParameter parameter;
};

class ShakableCellObjectComponentFeature
    : public CellObjectComponentFeature<ShakableCellObjectComponentFeature, IShakableCellObjectComponent> {
public:
    static constexpr std::string_view Guid = "152B0F25-7343-4386-8FB6-5BEAD1F28149";
};

class ShakerCellComponentData : public CellComponentData<ShakerCellComponentData> {
public:
    static constexpr std::string_view Name = "Shaker", Guid = "4199A20B-B7A8-4FB3-B074-110A2D9FA966";
};

/// Passes a shake to the objects of its cell, from the top down, until one of them blocks it.
class IShakerCellComponent : public CellComponent<ShakerCellComponentData> {
public:
    using CellComponent::CellComponent;

    void Shake(ShakeInfo shake);
    bool HasMaster() const;
};

class ShakerCellComponentFeature : public CellComponentFeature<ShakerCellComponentFeature, IShakerCellComponent> {
public:
    static constexpr std::string_view Guid = "FDFBB1F2-0037-45D9-9176-C5CD43DBFFE6";
};

} // namespace Puzzle::Match3
