#pragma once

#include "base/Curve.h"
#include "match3/rules/objectives/TargetsManager.h"
#include "match3/rules/pieces/SpecialPiece.h"
#include "puzzle/movement/Path.h"

#include <optional>
#include <span>

// Helicopters that seekers send out. Each chooses a cell, flies there, and hits it or drops its cargo.
namespace Puzzle::Match3 {

class IColorlessSeekerCellObject;
class ITargetsManagerBoardComponent;
struct HelicopterPath2Settings;

/// Index of a helicopter among those that start together, and their number.
struct HelicopterLaunch {
    std::int32_t ComboIndex = 0, ComboCount = 1;
    bool ShouldLockBoardState = false; // the player's turn lasts until it has landed
};

/// Record of both kinds of helicopters, those with and those without cargo.
template <class Self>
class HelicopterData : public CellObjectData<Self> {
public:
    std::shared_ptr<ICellObjectData> Cargo;
    bool CargoOnTop = false; // for views: the cargo is in front of the helicopter at the start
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

/// Flight settings of helicopters.
struct HelicopterSettings {
    ValueRef<Fixed> FlyLinear = Fixed(3);     // factor for the speed of the whole flight
    ValueRef<Fixed> FlySpeedStart = Fixed(1); // cells per second, before the factor
    std::shared_ptr<Match3::HelicopterPath2Settings> HelicopterPath2Settings = DefaultPathSettings();
    /// Milliseconds from the appearance of the helicopter to its start, before the factors: with FlyLinear 3, 600 means
    /// 200. Merged: if several start together.
    ValueRef<int> FlyAnimationOverhead = 600, FlyAnimationOverheadMerged = 600;
    /// Another factor, only for the flight to the first target. The curve gives it for the seconds that this flight
    /// would take without any factors. Empty: 1.
    ValueRef<Base::Curve> FlyDistanceRatioCurve;

    static std::shared_ptr<Match3::HelicopterPath2Settings> DefaultPathSettings();
};

/// Returns the range of a cargo: which cells it hits if it is dropped in a certain one.
ITargetsManagerBoardComponent::CellRange RangeOfCargo(const ICellObjectData& cargo);

/// Returns the cell where the cargo is worth most, or `Invalid` if there is none.
CellPosition ChooseCargoTarget(ITargetsManagerBoardComponent& targets, const ICellObjectData& cargo,
                               std::span<const CellPosition> ignored);

/// Returns the cell where the hit of a helicopter, or its cargo, is worth most. If there is none, returns `from` for a
/// cargo, and the first cell of the board for a hit.
CellPosition ChooseSeekerTarget(ITargetsManagerBoardComponent& targets, const Cell& from, const ICellObjectData* cargo);

class IHelicopter : public ISpecialPiece {
public:
    /// Raised when the helicopter gets a path to its first or to another target.
    mutable Base::Signal<> UpdateTarget;
    mutable Base::Signal<> BeforeDamage;

    /// Seeker that has sent the helicopter, for views. Null if the seeker has sent several.
    const IColorlessSeekerCellObject* Base = nullptr;

    CellPosition Source() const { return source ? source->Position() : CellPosition(); }
    CellPosition Target() const { return target ? target->Position() : CellPosition(); }
    FixedVector2 TargetCenter() const;
    /// Path of the current flight, or null until there is a target. Time() is the duration of the whole path.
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
    /// Starts a flight to the target. Without `hover`, the helicopter is in the air already.
    void Fly(FixedVector2 from, FixedVector2 heading, Fixed speed, std::optional<DeltaTime> hover);
    /// Returns the parameter of `path` for a remaining flight time.
    Fixed PathParameterAt(DeltaTime remaining) const;
    FixedVector2 PositionAt(DeltaTime remaining) const { return path->GetPos(PathParameterAt(remaining)); }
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

template <class Self, class TData>
class HelicopterFeature : public CellObjectFeature<Self, Helicopter<TData>>, public HelicopterSettings {
public:
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        CellObjectFeature<Self, Helicopter<TData>>::Serialize(s);
        s.AddAny(FlyLinear, FlyAnimationOverhead, FlyAnimationOverheadMerged);
    }
};

class ColorlessHelicopterInstanceCellObjectFeature
    : public HelicopterFeature<ColorlessHelicopterInstanceCellObjectFeature,
                               ColorlessHelicopterInstanceCellObjectData> {
public:
    static constexpr std::string_view Guid = "CA8F7ED9-6468-4BA2-9A3D-A5C639D57134";
};

class ColorlessHelicopterWithCargoInstanceCellObjectFeature
    : public HelicopterFeature<ColorlessHelicopterWithCargoInstanceCellObjectFeature,
                               ColorlessHelicopterWithCargoInstanceCellObjectData> {
public:
    static constexpr std::string_view Guid = "7C6F0619-764B-4223-9F08-C43B120ED812";
};

} // namespace Puzzle::Match3
