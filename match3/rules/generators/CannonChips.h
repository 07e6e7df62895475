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
    std::int32_t Health = 1, MaxHealth = 1; // stored, but hits only load it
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

/// Every hit loads it a little more. Fully loaded, it shoots chips of one colour onto the board, each in place of
/// another chip. It closes for good as soon as the board has enough of them for the goal.
class ICannonChipsCellObject : public Element<CannonChipsCellObjectData> {
public:
    static constexpr int Closed = -1;

    mutable Base::Signal<> GradeUpdated;
    mutable Base::Signal<> Shoot;                                    // the first chip of a volley sets off
    mutable Base::Signal<> SpawnSequenceStarted, SpawnSequenceEnded; // around a run of shots that all found a place
    mutable Base::Signal<const ICellObject&, DeltaTime /*flight*/> Spawn;

    ICannonChipsCellObject(const Origin& origin, const CannonChipsCellObjectFeature& feature);

    /// How far it is loaded, or `Closed`.
    int Grade() const { return grade; }
    int ReadyToSpawnCount() const { return readyToSpawnCount; }
    Match3::Direction Direction() const { return Data().Direction; }

    void OnTick(DeltaTime dt) override;
    void AddState(StateDigest& digest) const override;

protected:
    void OnInit() override;
    void OnRelease() override;

private:
    /// A chip on its way, which is in its cell for the rules already.
    struct Flight {
        Time Arrival;
        IChipCellObject* OldChip; // goes when it arrives; may be null
        std::shared_ptr<ReleasableLock> Lock;
    };

    void Load(int shots);
    void Close();
    bool TrySpawnNext();
    void Land();
    void ShowGrade(int newGrade, int seekerLayer);

    const CannonChipsCellObjectFeature& feature;
    const ILevelObjective* goal = nullptr; // the one that it helps with, if there is one
    const CellObjectCache* targets = nullptr;
    int grade = 0, readyToSpawnCount = 0;
    DeltaTime sinceShot;
    bool isColorIgnored = false; // by reshuffles
    bool isShooting = false;
    std::vector<Flight> flights;
    std::shared_ptr<ReleasableLock> volleyLock; // on the cells of all that fly
};

class CannonChipsCellObjectFeature : public CellObjectFeature<CannonChipsCellObjectFeature, ICannonChipsCellObject> {
public:
    static constexpr std::string_view Guid = "1E02C246-B05D-482C-B393-4BBF5306FAF2";
    std::int32_t MaxGrade = 3, TargetCount = 3; // hits to load it, and chips of a volley
    ValueRef<DeltaTime> FlyTime = DeltaTime(500);
    ValueRef<DeltaTime> SpawnDelay = DeltaTime(100), ShootDelay = DeltaTime(300); // between chips, and before the first
    std::shared_ptr<ICellObjectData> TargetObjectData;
    Color TargetColor;
    DamageType DamageTypes = DamageType::Explosion | DamageType::MatchSibling;

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;

protected:
    std::vector<std::shared_ptr<ICellObjectActions>> GetEditorActions(Game& game) const override;
};

} // namespace Puzzle::Match3
