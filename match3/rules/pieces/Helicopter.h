#pragma once

#include "base/Curve.h"
#include "match3/rules/objectives/TargetsManager.h"
#include "match3/rules/pieces/SpecialPiece.h"
#include "puzzle/movement/Path.h"

#include <optional>
#include <span>

/// What seekers send out: it chooses a cell, flies there and hits it, or drops its cargo there.
namespace Puzzle::Match3 {

class IColorlessSeekerCellObject;
class ITargetsManagerBoardComponent;
struct HelicopterPath2Settings;

/// Its place among those that leave together.
struct HelicopterLaunch {
    std::int32_t ComboIndex = 0, ComboCount = 1;
    bool ShouldLockBoardState = false;
};

/// What both kinds store.
template <class Self>
class HelicopterData : public CellObjectData<Self> {
public:
    std::shared_ptr<ICellObjectData> Cargo;
    bool CargoOnTop = false;
    HelicopterLaunch Launch;
    bool IsFanAlreadySpinning = false; // for views

    explicit HelicopterData(const HelicopterLaunch& launch = {}, std::shared_ptr<ICellObjectData> cargo = nullptr,
                            bool cargoOnTop = false)
        : Cargo(std::move(cargo)), CargoOnTop(cargoOnTop), Launch(launch) {}

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        s.AddAny(Cargo, Launch.ComboIndex, Launch.ComboCount, CargoOnTop, Launch.ShouldLockBoardState);
        s.AddAny(IsFanAlreadySpinning);
    }

protected:
    bool EqualsByContent(const IEntityData&) const override { return true; }
};

class ColorlessHelicopterInstanceCellObjectData : public HelicopterData<ColorlessHelicopterInstanceCellObjectData> {
public:
    static constexpr std::string_view Name = "ColorlessHelicopterInstance",
                                      Guid = "887BDD5F-2B83-49CC-B3DC-8BE53D3CD30A";
    using HelicopterData::HelicopterData;
};

class ColorlessHelicopterWithCargoInstanceCellObjectData
    : public HelicopterData<ColorlessHelicopterWithCargoInstanceCellObjectData> {
public:
    static constexpr std::string_view Name = "ColorlessHelicopterWithCargoInstance",
                                      Guid = "C1959FF4-7096-4F48-A779-D73334C3363A";
    using HelicopterData::HelicopterData;
};

/// How they fly.
struct HelicopterSettings {
    ValueRef<Fixed> FlyLinear = Fixed(3);     // times faster than their path says
    ValueRef<Fixed> FlySpeedStart = Fixed(1); // cells a second
    std::shared_ptr<Match3::HelicopterPath2Settings> HelicopterPath2Settings = DefaultPathSettings();
    ValueRef<int> FlyAnimationOverhead = 600, FlyAnimationOverheadMerged = 600; // ms before they leave, alone or not
    ValueRef<Base::Curve> FlyDistanceRatioCurve; // times faster, by the length of the way; empty: no faster

    static std::shared_ptr<Match3::HelicopterPath2Settings> DefaultPathSettings();

    void SerializeSettings(OrderedSerializer::IOrderedSerializer& s) {
        s.AddAny(FlyLinear, FlyAnimationOverhead, FlyAnimationOverheadMerged);
    }
};

/// What the cargo hits.
ITargetsManagerBoardComponent::CellRange RangeOfCargo(const ICellObjectData& cargo);

/// Where it hits most, or `Invalid`.
CellPosition ChooseCargoTarget(ITargetsManagerBoardComponent& targets, const ICellObjectData& cargo,
                               std::span<const CellPosition> ignored);

/// Where the hit is worth most, or the cargo. Without any such place it is the cell where the seeker stands.
CellPosition ChooseSeekerTarget(ITargetsManagerBoardComponent& targets, const Cell& from, const ICellObjectData* cargo);

class IHelicopter : public ISpecialPiece {
public:
    /// It has another way to fly.
    mutable Base::Signal<> UpdateTarget;
    mutable Base::Signal<> BeforeDamage;

    /// The seeker that has sent it alone, for views.
    const IColorlessSeekerCellObject* Base = nullptr;

    CellPosition Source() const { return source ? source->Position() : CellPosition(); }
    CellPosition Target() const { return target ? target->Position() : CellPosition(); }
    FixedVector2 TargetCenter() const;
    /// Null until it has a target. `Time` is what all of it takes.
    const std::shared_ptr<const IPath>& Path() const { return path; }
    DeltaTime Time() const { return flightTime; }

    const std::shared_ptr<ICellObjectData>& Cargo() const { return *cargo; }
    bool CargoOnTop() const { return cargoOnTop; }
    const HelicopterLaunch& Launch() const { return *launch; }

    void OnChangeOwner(Cell* oldOwner, Cell* newOwner) override;
    void OnTick(DeltaTime dt) override;
    void AddState(StateDigest& digest) const override;

protected:
    explicit IHelicopter(const Origin& origin) : ISpecialPiece(origin) {}
    void SetUp(const std::shared_ptr<ICellObjectData>& newCargo, bool newCargoOnTop, const HelicopterLaunch& newLaunch,
               const HelicopterSettings& newSettings);
    void OnRelease() override;

private:
    void FindTarget();
    void SetTarget(Cell& cell);
    void LoseTarget();
    void FindAnotherTarget();
    /// Without a time to hover it is on its way already.
    void Fly(FixedVector2 from, FixedVector2 heading, Fixed speed, std::optional<DeltaTime> hover);
    Fixed WayAt(DeltaTime left) const;
    FixedVector2 PositionAt(DeltaTime left) const { return path->GetPos(WayAt(left)); }
    void HitTarget();

    const std::shared_ptr<ICellObjectData>* cargo = nullptr;
    const HelicopterLaunch* launch = nullptr;
    const HelicopterSettings* settings = nullptr;
    bool cargoOnTop = false;
    ITargetsManagerBoardComponent* targets = nullptr;
    Cell *source = nullptr, *target = nullptr;
    Base::Connection targetHit;
    std::shared_ptr<const IPath> path;
    DeltaTime flightTime, timeLeft;
};

template <class TData>
class Helicopter : public EntityOf<IHelicopter, TData> {
public:
    Helicopter(const Origin& origin, const HelicopterSettings& settings) : EntityOf<IHelicopter, TData>(origin) {
        this->SetUp(this->Data().Cargo, this->Data().CargoOnTop, this->Data().Launch, settings);
    }
};

class ColorlessHelicopterInstanceCellObjectFeature
    : public CellObjectFeature<ColorlessHelicopterInstanceCellObjectFeature,
                               Helicopter<ColorlessHelicopterInstanceCellObjectData>>,
      public HelicopterSettings {
public:
    static constexpr std::string_view Guid = "CA8F7ED9-6468-4BA2-9A3D-A5C639D57134";
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
};

class ColorlessHelicopterWithCargoInstanceCellObjectFeature
    : public CellObjectFeature<ColorlessHelicopterWithCargoInstanceCellObjectFeature,
                               Helicopter<ColorlessHelicopterWithCargoInstanceCellObjectData>>,
      public HelicopterSettings {
public:
    static constexpr std::string_view Guid = "7C6F0619-764B-4223-9F08-C43B120ED812";
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
};

} // namespace Puzzle::Match3
