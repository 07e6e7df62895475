#pragma once

#include "match3/rules/elements/Element.h"
#include "match3/rules/elements/HealthData.h"

#include <algorithm>

namespace Puzzle::Match3 {

enum class BoardStatus : std::int32_t;
class ITargetsManagerBoardComponent;

class ClockWithBirdCellObjectData : public HealthData<ClockWithBirdCellObjectData> {
public:
    static constexpr std::string_view Name = "ClockWithBird", Guid = "edd83617-d503-4dd0-8ea9-8b074298756a";
    explicit ClockWithBirdCellObjectData(std::int32_t health = 2) : HealthData(health) {} // hits don't reduce it

    /// Replaces a stored health of 0, with which the first hit would kill the clock.
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        HealthData::Serialize(s);
        if (!s.IsWriter()) Health = std::max(Health, 1);
    }
};

class ClockWithBirdCellObjectFeature;

/// Clock with a bird. The first hit wakes the bird, the second one lets it out and destroys the clock. The bird falls
/// asleep again if a turn of the player ends without a hit.
class IClockWithBirdCellObject : public Element<ClockWithBirdCellObjectData> {
public:
    static constexpr int MaxGrade = 1;

    mutable Base::Signal<int /*now*/, int /*before*/> OnGradeChanged;
    /// Raised for each hit that counts, before the grade changes. Hits no longer count once Grade() is above
    /// `MaxGrade`.
    mutable Base::Signal<const IHealthCellObjectComponent&, const Damage&> DamageApplied;

    IClockWithBirdCellObject(const Origin& origin, const ClockWithBirdCellObjectFeature& feature);

    /// Number of hits so far. Above `MaxGrade`, the clock is about to die.
    int Grade() const { return grade; }

    void AddState(StateDigest& digest) const override;

protected:
    void OnInit() override;
    void OnDie() override;

private:
    void OnHit(const IHealthCellObjectComponent& health, const Damage& damage);
    bool IsByBooster(const Damage& damage) const;
    void SetGrade(int newGrade);
    void OnStatusChanged(BoardStatus status);

    const ClockWithBirdCellObjectFeature& feature;
    IRichSeekerTargetCellObjectComponent* seekerTarget = nullptr;
    const ITargetsManagerBoardComponent* targets = nullptr;
    int grade = 0;
    bool isHitInTurn = false;     // by anything but a tool of the player
    bool isJesterCapUsed = false; // the shuffle tool, since the last turn
};

class ClockWithBirdCellObjectFeature
    : public CellObjectFeature<ClockWithBirdCellObjectFeature, IClockWithBirdCellObject> {
public:
    static constexpr std::string_view Guid = "9e43c7ff-63d2-4674-aabb-199e35393bdc";
    std::int32_t Health = 2;                               // of clocks that the editor places
    ValueRef<DeltaTime> ReleaseTime = DeltaTime(200);      // from the last hit to its death
    ValueRef<DeltaTime> GradeSwitchDelay = DeltaTime(300); // not used yet

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        CellObjectFeature::Serialize(s);
        s.AddAny(ReleaseTime);
    }

protected:
    std::vector<std::shared_ptr<ICellObjectActions>> GetEditorActions(Game&) const override {
        return {std::make_shared<OnOffCellObjectFeatureControl>(
            EntityType(), std::make_shared<ClockWithBirdCellObjectData>(Health), "Часы с птичкой")};
    }
};

} // namespace Puzzle::Match3
