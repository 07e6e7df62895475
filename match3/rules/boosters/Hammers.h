#pragma once

#include "match3/rules/boosters/InGameBoosters.h"
#include "puzzle/values/ValueRef.h"

#include <vector>

namespace Puzzle::Match3 {

class IDamageCustomData;

/// Times from the tap to the hit, and to the end of the booster; in milliseconds, without fractions.
struct StrikeTimes {
    ValueRef<Fixed> DamageDelay = Fixed(333), ActivationTime = Fixed(334);

    void SerializeTimes(OrderedSerializer::IOrderedSerializer& s) { s.AddAny(DamageDelay, ActivationTime); }
};

/// Base of boosters that hit the tapped cell, and maybe others, at once. Without anything to damage there, the booster
/// is not used up.
class IStrikingBooster : public ITargetedBooster {
public:
    mutable Base::Signal<CellPosition> BoosterActivated;

    IStrikingBooster(const Origin& origin, const StrikeTimes& times) : ITargetedBooster(origin), times(times) {}

    void ActivateBooster(CellPosition cell) override;

protected:
    /// Returns the cells to hit, the tapped one first.
    virtual std::vector<Cell*> FindTargets(CellPosition tapped) const = 0;

    /// Returns additional data for the hits, or null.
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

/// Only exists because recordings may contain it; no rule executes it, so Game::Action() throws. To use the booster,
/// the player selects it and then taps a cell.
class HammerBoosterCommand : public Command<HammerBoosterCommand> {
public:
    static constexpr std::string_view FeatureName = "HammerBooster", Guid = "250DECB2-85ED-4E9F-89E4-53DD53FD5342";
    CellPosition Cell;

    explicit HammerBoosterCommand(CellPosition cell = {}) : Cell(cell) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(Cell); }
};

/// Booster that hits one cell.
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

/// Only exists because recordings may contain it, like HammerBoosterCommand.
class JackHammerBoosterCommand : public Command<JackHammerBoosterCommand> {
public:
    static constexpr std::string_view FeatureName = "JackHammerBooster", Guid = "BD0FCCD2-C2E4-4250-8022-12D64F3C1DDE";
    CellPosition Cell;

    explicit JackHammerBoosterCommand(CellPosition cell = {}) : Cell(cell) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(Cell); }
};

/// Booster that hits the whole row and column of a cell.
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
