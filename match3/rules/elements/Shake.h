#pragma once

#include "puzzle/game/Features.h"
#include "puzzle/values/FixedVector2.h"

#include <string_view>

/// What strikes the board shakes the objects around. Nothing in the game depends on it: views show it.
namespace Puzzle::Match3 {

/// What shakes. Views choose their animations by it.
struct ShakeCause {
    std::string_view Value; // of a constant

    friend bool operator==(ShakeCause, ShakeCause) = default;
};

struct ShakeInfo {
    ShakeCause Cause;
    CellPosition Center;                       // where it comes from
    FixedVector2 CellOffset;                   // and how far from there, for what moves
    DeltaTime Delay;                           // until it is seen
    Fixed MaxCellDistance;                     // how far it reaches, in cells
    const ICellObject* MasterObject = nullptr; // the first master above in the same cell
};

/// How an element takes part. Without it, an object shakes and lets the shake through.
class ShakableParameter : public OrderedSerializer::DataClass<ShakableParameter, FeatureParameter> {
public:
    static constexpr std::string_view Guid = "850EABB9-A9F3-40DE-8A4F-0466A3952F44";
    bool IsBlocking = false, IsMaster = false; // nothing below it shakes; others shake with it
    std::int32_t ShakeType = 0;                // for views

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
};

class IShakableCellObjectComponent : public CellObjectComponent<ShakableCellObjectComponentData> {
public:
    mutable Base::Signal<const ShakeInfo&> Shaked;

    using CellObjectComponent::CellObjectComponent;

    bool IsMaster() const { return parameter.IsMaster; }
    int ShakeType() const { return parameter.ShakeType; }

    /// Whether the shake ends here.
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

/// Passes a shake to the objects of its cell, from the top down.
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
