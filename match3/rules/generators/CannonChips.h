#pragma once

#include "match3/rules/elements/Element.h"
#include "match3/rules/movement/Direction.h"

#include <memory>
#include <vector>

namespace Puzzle::Match3 {

class CellObjectCache;
class IChipCellObject;
class ILevelObjective;

class CannonChipsCellObjectData : public CellObjectData<CannonChipsCellObjectData> {
public:
    static constexpr std::string_view Name = "CannonChips", Guid = "C6F03E91-76BD-4C1B-A74D-7657D0390A21";
    std::int32_t Health = 1, MaxHealth = 1; // only stored: the cannon can't be destroyed
    Match3::Direction Direction = Match3::Direction::None;

    CannonChipsCellObjectData() = default;
    explicit CannonChipsCellObjectData(std::int32_t health, Match3::Direction direction = Match3::Direction::None)
        : Health(health), MaxHealth(health), Direction(direction) {}

    std::uint8_t Version() const override { return 1; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;

protected:
    bool EqualsByContent(const IEntityData&) const override { return true; }
};

class CannonChipsCellObjectFeature;

/// Cannon: each hit loads it further. When it is fully loaded, it shoots chips of one colour onto the board, which
/// replace other chips. It closes for good as soon as the board has enough of them for the goal.
class ICannonChipsCellObject : public Element<CannonChipsCellObjectData> {
public:
    static constexpr int Closed = -1;

    mutable Base::Signal<> GradeUpdated;
    mutable Base::Signal<> Shoot;                                    // the first chip of a volley is shot
    mutable Base::Signal<> SpawnSequenceStarted, SpawnSequenceEnded; // around a series of successful shots
    mutable Base::Signal<const ICellObject&, DeltaTime /*flight*/> Spawn;

    ICannonChipsCellObject(const Origin& origin, const CannonChipsCellObjectFeature& feature);

    /// Returns how far the cannon is loaded (0 to MaxGrade), or `Closed`.
    int Grade() const { return grade; }
    int ReadyToSpawnCount() const { return readyToSpawnCount; }
    Match3::Direction Direction() const { return Data().Direction; }

    bool IsAtWork() const override { return isAboutToShoot || Element::IsAtWork(); }
    void OnTick(DeltaTime dt) override;
    void AddState(StateDigest& digest) const override;

protected:
    void OnInit() override;
    void OnRelease() override;

private:
    /// Flight of a chip. For the rules, the chip is in its target cell already.
    struct Flight {
        Time Arrival;
        IChipCellObject* OldChip; // destroyed on arrival; can be null
        std::shared_ptr<ReleasableLock> Lock;
    };

    void Load(int hits);
    void Close();
    bool TrySpawnNext();
    void FinishFlights();
    void SetGrade(int newGrade, int seekerLayer);

    const CannonChipsCellObjectFeature& feature;
    const ILevelObjective* goal = nullptr;               // goal that collects these chips; null = none
    const CellObjectCache* chipsOfTargetColor = nullptr; // on the board; null in the editor
    int grade = 0, readyToSpawnCount = 0;
    DeltaTime timeSinceShot;
    bool isColorIgnored = false; // reshuffles leave TargetColor alone
    bool isAboutToShoot = false; // from loading a volley until the first attempt to shoot it
    bool isShooting = false;
    std::vector<Flight> flights;
    std::shared_ptr<ReleasableLock> volleyLock; // on the cells of all flying chips
};

class CannonChipsCellObjectFeature : public CellObjectFeature<CannonChipsCellObjectFeature, ICannonChipsCellObject> {
public:
    static constexpr std::string_view Guid = "1E02C246-B05D-482C-B393-4BBF5306FAF2";
    std::int32_t MaxGrade = 3, TargetCount = 3; // hits until it is loaded; chips of a volley
    ValueRef<DeltaTime> FlyTime = DeltaTime(500);
    ValueRef<DeltaTime> SpawnDelay = DeltaTime(100), ShootDelay = DeltaTime(300); // between chips; before the first
    std::shared_ptr<ICellObjectData> TargetObjectData;
    Color TargetColor;
    DamageType DamageTypes = DamageType::Explosion | DamageType::MatchSibling;

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;

protected:
    std::vector<std::shared_ptr<ICellObjectActions>> GetEditorActions(Game& game) const override;
};

} // namespace Puzzle::Match3
