#pragma once

#include "match3/rules/elements/Element.h"
#include "match3/rules/elements/HealthData.h"

#include <memory>
#include <string>
#include <vector>

namespace Puzzle::Match3 {

class ICellObjectEmitIterator;
class ITargetsManagerBoardComponent;
class SlotMachineCellObjectFeature;

class SlotMachineCellObjectData : public CellObjectData<SlotMachineCellObjectData> {
public:
    static constexpr std::string_view Name = "SlotMachine", Guid = "3CB459EA-D28E-45EF-B3ED-939BE7382A5C";
    std::int32_t Health, MaxHealth; // hits don't reduce them
    std::string PresetId;           // spawner preset of the level with the prizes

    explicit SlotMachineCellObjectData(std::string presetId = {}, std::int32_t health = 2)
        : Health(health), MaxHealth(health), PresetId(std::move(presetId)) {}

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(Health, MaxHealth, PresetId); }
    std::vector<std::shared_ptr<ICellObjectComponentData>> BuildComponents() const override {
        return {HealthRecord(Health)};
    }

protected:
    bool EqualsByContent(const IEntityData&) const override { return true; }
};

/// Slot machine. An explosion opens it, and each further hit spins one of its reels. When the last reel has stopped,
/// the machine dies and leaves three prizes. After a turn without a hit, the reels are reset, and the prize changes.
class ISlotMachineCellObject : public Element<SlotMachineCellObjectData> {
public:
    /// Raised for each hit that counts, before the grade changes.
    mutable Base::Signal<const IHealthCellObjectComponent&, const Damage&> DamageApplied;
    mutable Base::Signal<> GradeUpdated;
    mutable Base::Signal<const ICellObjectData* /*prize until then*/> GradeReset;

    ISlotMachineCellObject(const Origin& origin, const SlotMachineCellObjectFeature& feature);
    ~ISlotMachineCellObject() override;

    /// 0: the machine is closed. 1: it is open. Each reel that has been spun adds 1.
    int Grade() const { return grade; }

    /// Prize that the machine will leave, or null if the level doesn't have the preset.
    const ICellObjectData* SpawnData() const { return prize; }

    /// How long the last reel spins.
    DeltaTime SpinTime() const;

    void Die() override;
    void AddState(StateDigest& digest) const override;

protected:
    void OnInit() override;
    void OnDie() override;

private:
    void OnHit(const Damage& damage);
    void SetGrade(int newGrade);
    void OnMoveSpent();
    void OnBoardStable();
    void ResetReels();
    void ChoosePrize();

    const SlotMachineCellObjectFeature& feature;
    IRichSeekerTargetCellObjectComponent* seekerTarget;
    ITargetsManagerBoardComponent* targets = nullptr;
    std::unique_ptr<ICellObjectEmitIterator> prizes;
    const ICellObjectData* prize = nullptr;
    int grade = 0;

    bool isOpening = false;
    std::vector<Damage> delayedHits; // that arrive while the machine opens

    // In the current turn.
    bool isHit = false, isMoveSpent = false, isBonusPlayed = false;
};

class SlotMachineCellObjectFeature : public CellObjectFeature<SlotMachineCellObjectFeature, ISlotMachineCellObject> {
public:
    static constexpr std::string_view Guid = "1994748F-B0A8-4090-BDA5-C0F432B773EE";
    std::int32_t MaxGrade = 4;
    ValueRef<DeltaTime> SpinTime = DeltaTime(800); // from the last hit until the last reel stops
    /// Time from the stop of the last reel to the death of the machine, and from its death to the prizes.
    ValueRef<DeltaTime> ReleaseTime = DeltaTime(500);
    ValueRef<DeltaTime> OpenDelay = DeltaTime(500);                 // how long hits wait while it opens
    ValueRef<DeltaTime> AfterMatchResetImmuneDelay = DeltaTime(60); // not used yet

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        CellObjectFeature::Serialize(s);
        s.AddAny(ReleaseTime, OpenDelay);
    }

protected:
    void CheckGameState(const Game& game, ProblemList& reporter) const override;
    std::vector<std::shared_ptr<ICellObjectActions>> GetEditorActions(Game& game) const override;
};

} // namespace Puzzle::Match3
