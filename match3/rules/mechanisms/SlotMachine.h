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
    std::int32_t Health, MaxHealth; // which hits do not wear down
    std::string PresetId;           // of the presets of the level, for the prizes

    explicit SlotMachineCellObjectData(std::string presetId = {}, std::int32_t health = 2)
        : Health(health), MaxHealth(health), PresetId(std::move(presetId)) {}

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(Health, MaxHealth, PresetId); }
    std::vector<std::shared_ptr<ICellObjectComponentData>> BuildComponents() const override {
        return {HealthRecord(Health)};
    }

protected:
    bool EqualsByContent(const IEntityData&) const override { return true; }
};

/// An explosion opens it, and each further hit sets one of its reels going. When the last one stands still, it goes and
/// leaves three prizes. After a turn without a hit the reels start anew, for another prize.
class ISlotMachineCellObject : public Element<SlotMachineCellObjectData> {
public:
    /// A hit takes effect, before the steps that it brings.
    mutable Base::Signal<const IHealthCellObjectComponent&, const Damage&> DamageApplied;
    mutable Base::Signal<> GradeUpdated;
    mutable Base::Signal<const ICellObjectData* /*prize until then*/> GradeReset;

    ISlotMachineCellObject(const Origin& origin, const SlotMachineCellObjectFeature& feature);
    ~ISlotMachineCellObject() override;

    /// 0 is a closed machine, 1 an open one.
    int Grade() const { return grade; }

    /// What it will leave. Null when the level has no such preset.
    const ICellObjectData* SpawnData() const { return prize; }

    /// For which the last reel turns.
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
    void OnRest();
    void StartAnew();
    void DrawPrize();

    const SlotMachineCellObjectFeature& feature;
    IRichSeekerTargetCellObjectComponent* seekerTarget;
    ITargetsManagerBoardComponent* targets = nullptr;
    std::unique_ptr<ICellObjectEmitIterator> prizes;
    const ICellObjectData* prize = nullptr;
    int grade = 0;

    bool isOpening = false;
    std::vector<Damage> heldHits; // while it opens

    // This turn.
    bool isHit = false, isMoveSpent = false, isBonusPlayed = false;
};

class SlotMachineCellObjectFeature : public CellObjectFeature<SlotMachineCellObjectFeature, ISlotMachineCellObject> {
public:
    static constexpr std::string_view Guid = "1994748F-B0A8-4090-BDA5-C0F432B773EE";
    std::int32_t MaxGrade = 4;
    ValueRef<DeltaTime> SpinTime = DeltaTime(800);    // from its last step to the end of the game
    ValueRef<DeltaTime> ReleaseTime = DeltaTime(500); // from the end of the game to its death, and to the prizes
    ValueRef<DeltaTime> OpenDelay = DeltaTime(500);   // for which hits wait
    ValueRef<DeltaTime> AfterMatchResetImmuneDelay = DeltaTime(60); // used by nobody yet

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        CellObjectFeature::Serialize(s);
        s.AddAny(ReleaseTime, OpenDelay);
    }

protected:
    void CheckGameState(const Game& game, ProblemList& reporter) const override;
    std::vector<std::shared_ptr<ICellObjectActions>> GetEditorActions(Game& game) const override;
};

} // namespace Puzzle::Match3
