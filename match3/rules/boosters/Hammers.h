#pragma once

#include "match3/rules/boosters/InGameBoosters.h"
#include "puzzle/values/ValueRef.h"

#include <vector>

namespace Puzzle::Match3 {

class IDamageCustomData;

/// In whole milliseconds from the tap.
struct StrikeTimes {
    ValueRef<Fixed> DamageDelay = Fixed(333), ActivationTime = Fixed(334);

    void SerializeTimes(OrderedSerializer::IOrderedSerializer& s) { s.AddAny(DamageDelay, ActivationTime); }
};

/// Strikes where the player taps, if there is anything to hit.
class IStrikingBooster : public ITargetedBooster {
public:
    mutable Base::Signal<CellPosition> BoosterActivated;

    IStrikingBooster(const Origin& origin, const StrikeTimes& times) : ITargetedBooster(origin), times(times) {}

    void ActivateBooster(CellPosition cell) override;

protected:
    /// The first is the tapped one.
    virtual std::vector<Cell*> FindTargets(CellPosition tapped) const = 0;

    /// What the hits carry; null: nothing.
    virtual const IDamageCustomData* CustomData() { return nullptr; }
    virtual std::string_view LogName() const = 0;
    virtual void Strike(CellPosition tapped);

private:
    const StrikeTimes& times;
    bool hasHit = false;
};

class HammerBoosterBoardComponentData : public BoardComponentData<HammerBoosterBoardComponentData> {
public:
    static constexpr std::string_view Name = "HammerBooster", Guid = "1799E25D-56E6-4949-80B8-4BA1C9695AB6";

protected:
    bool EqualsByContent(const IEntityData&) const override { return false; }
};

/// Of recordings. Nothing carries it out: the player selects the booster, and then taps.
class HammerBoosterCommand : public Command<HammerBoosterCommand> {
public:
    static constexpr std::string_view FeatureName = "HammerBooster", Guid = "250DECB2-85ED-4E9F-89E4-53DD53FD5342";
    CellPosition Cell;

    explicit HammerBoosterCommand(CellPosition cell = {}) : Cell(cell) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(Cell); }
};

/// Hits the cell.
class IHammerBoosterBoardComponent : public EntityOf<IStrikingBooster, HammerBoosterBoardComponentData> {
public:
    mutable Base::Signal<CellPosition> BeforeDamaged;

    using EntityOf::EntityOf;
    InGameBoosterType BoosterType() const override { return InGameBoosterType::Single; }

protected:
    void Strike(CellPosition tapped) override;
    std::vector<Cell*> FindTargets(CellPosition tapped) const override;
    const IDamageCustomData* CustomData() override;
    std::string_view LogName() const override { return "Hammer"; }
};

class HammerBoosterBoardComponentFeature
    : public BoardComponentFeature<HammerBoosterBoardComponentFeature, IHammerBoosterBoardComponent>,
      public StrikeTimes {
public:
    static constexpr std::string_view Guid = "6F1BE658-F540-4611-BF4C-DAA110F94F1F";
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
};

class JackHammerBoosterBoardComponentData : public BoardComponentData<JackHammerBoosterBoardComponentData> {
public:
    static constexpr std::string_view Name = "JackHammerBooster", Guid = "575E100A-50A8-4710-9412-4C17EED93E9B";

protected:
    bool EqualsByContent(const IEntityData&) const override { return false; }
};

/// Of recordings, as `HammerBoosterCommand`.
class JackHammerBoosterCommand : public Command<JackHammerBoosterCommand> {
public:
    static constexpr std::string_view FeatureName = "JackHammerBooster", Guid = "BD0FCCD2-C2E4-4250-8022-12D64F3C1DDE";
    CellPosition Cell;

    explicit JackHammerBoosterCommand(CellPosition cell = {}) : Cell(cell) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(Cell); }
};

/// Hits the cell with all of its row and column.
class IJackHammerBoosterBoardComponent : public EntityOf<IStrikingBooster, JackHammerBoosterBoardComponentData> {
public:
    using EntityOf::EntityOf;
    InGameBoosterType BoosterType() const override { return InGameBoosterType::Aoe; }

protected:
    std::vector<Cell*> FindTargets(CellPosition tapped) const override;
    std::string_view LogName() const override { return "JackHammer"; }
};

class JackHammerBoosterBoardComponentFeature
    : public BoardComponentFeature<JackHammerBoosterBoardComponentFeature, IJackHammerBoosterBoardComponent>,
      public StrikeTimes {
public:
    static constexpr std::string_view Guid = "37F2EDBF-0C71-4682-985E-110E8629F0A3";
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
};

} // namespace Puzzle::Match3
