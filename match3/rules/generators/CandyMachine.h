#pragma once

#include "match3/rules/board/Chip.h"
#include "puzzle/movement/Path.h"

#include <deque>
#include <memory>
#include <vector>

// Candy machine: it throws candies all over the board, which are matched like chips.
namespace Puzzle::Match3 {

class EmitChanceData;
class ILockToken;
class ISeekerTargetCellObjectComponent;

class CandyCellObjectData : public ColoredPieceData<CandyCellObjectData> {
public:
    static constexpr std::string_view Name = "Candy", Guid = "7E642FAB-053C-4A4B-AFD1-59739E4C2D1D";
    using ColoredPieceData::ColoredPieceData;
};

/// Returns the records that count for the goal. The first one has no colour: it provides the picture of the goal.
std::vector<std::shared_ptr<ICellObjectData>> CandiesOfAllColors();

class CandyCellObjectFeature;

class ICandyCellObject : public EntityOf<IColoredPiece, CandyCellObjectData> {
public:
    ICandyCellObject(const Origin& origin, const CandyCellObjectFeature& feature);
};

class CandyCellObjectFeature : public CellObjectFeature<CandyCellObjectFeature, ICandyCellObject> {
public:
    static constexpr std::string_view Guid = "4B438A06-E32D-41DA-9E7A-45687096AAF9";
    ValueRef<DeltaTime> DeathDuration = DeltaTime(333); // nothing falls into its cell for this time after its death

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        CellObjectFeature::Serialize(s);
        s.AddAny(DeathDuration);
    }

protected:
    void CheckObjectState(const ICandyCellObject& object, ProblemList& reporter) const override;
};

/// Reserved target of a flying candy.
struct CandySpawnReport {
    Puzzle::Cell* Cell;
    IChipCellObject* ChipToReplace; // null = the cell is empty
    ICandyCellObject* Candy;
    std::shared_ptr<ReleasableLock> Lock; // on gravity in the cell, and on the chip's colour
};
using CandySpawnReports = std::vector<std::shared_ptr<const CandySpawnReport>>;

class CandyMachineConfigurationBoardComponentData
    : public BoardComponentData<CandyMachineConfigurationBoardComponentData> {
public:
    static constexpr std::string_view Name = "CandyMachineConfiguration", Guid = "DAA74C34-CD13-4138-919B-52A2666E38AF";
    std::int32_t SpawnCount = 2; // candies per hit

    explicit CandyMachineConfigurationBoardComponentData(std::int32_t spawnCount = 2) : SpawnCount(spawnCount) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(SpawnCount); }

protected:
    bool EqualsByContent(const IEntityData& other) const override {
        return SpawnCount == static_cast<const CandyMachineConfigurationBoardComponentData&>(other).SpawnCount;
    }
};

/// Chooses the targets of candies, so that no two candies fly to the same cell.
class ICandyMachineConfigurationBoardComponent : public BoardComponent<CandyMachineConfigurationBoardComponentData> {
public:
    using BoardComponent::BoardComponent;

    int SpawnCount() const { return Data().SpawnCount; }

    /// Reserves targets for the candies of one hit. Returns an empty list if there is no room for all of them.
    CandySpawnReports GetCandy();

    /// Whether a candy is flying to this cell. Nothing else may be put there.
    bool IsReserved(const Cell& cell) const;

    /// Must be called when the candy has arrived.
    void RemoveReserve(const CandySpawnReport& report);

    /// For the level editor.
    void ChangeData(std::shared_ptr<CandyMachineConfigurationBoardComponentData> data);

    /// Returns how many candies the level will contain in total, with those that the machines will throw.
    int CountCandies() const;

protected:
    void OnInit() override;

private:
    Color GetRandomColor();
    void Reserve(Cell& cell, IChipCellObject* chip, Color color);
    void UpdateLevelObjectives();

    std::vector<std::shared_ptr<EmitChanceData>> colors; // colours of the level, with their chances
    CandySpawnReports reserved;
};

class CandyMachineConfigurationBoardComponentFeature
    : public BoardComponentFeature<CandyMachineConfigurationBoardComponentFeature,
                                   ICandyMachineConfigurationBoardComponent> {
public:
    static constexpr std::string_view Guid = "31721BDE-BAD6-46DA-9814-16DB15764E00";

    bool WorkInEditor() const override { return true; }
    std::vector<FeatureControl> GetEditorControls(Game& game) const override;

protected:
    void CheckComponentState(const ICandyMachineConfigurationBoardComponent& component,
                             ProblemList& reporter) const override;
};

class CandyMachineCellObjectData : public CellObjectData<CandyMachineCellObjectData> {
public:
    static constexpr std::string_view Name = "CandyMachine", Guid = "AF1B5413-595D-475D-A520-FA8229AAF852";
};

class CandyMachineCellObjectFeature;

/// Throws candies after each hit, and disappears after `DamageToDie` hits.
class ICandyMachineCellObject : public Element<CandyMachineCellObjectData> {
public:
    static constexpr int DamageToDie = 5;

    mutable Base::Signal<> Damaged; // raised for hits that throw candies: there was room on the board

    ICandyMachineCellObject(const Origin& origin, const CandyMachineCellObjectFeature& feature);

    int DamageCount() const { return damageCount; }

    void OnTick(DeltaTime dt) override;
    void AddState(StateDigest& digest) const override;

protected:
    void OnInit() override;
    void OnRelease() override;

private:
    struct Throw {
        Time Due;
        std::shared_ptr<const CandySpawnReport> Target;
    };

    void Activate();
    /// While the machine waits for room, hits have no effect. Also sets the priority of its
    /// ISeekerTargetCellObjectComponent.
    void SetWaitingForRoom(bool isWaiting);

    const CandyMachineCellObjectFeature& feature;
    ISeekerTargetCellObjectComponent* seekerTarget = nullptr;
    int damageCount = 0;
    bool isWaitingForRoom = false;
    Time nextThrowTime;
    std::deque<Throw> pendingThrows;
    ILockToken* stabilityLock = nullptr;
};

class CandyMachineCellObjectFeature : public CellObjectFeature<CandyMachineCellObjectFeature, ICandyMachineCellObject> {
public:
    static constexpr std::string_view Guid = "2E22D133-5328-468D-A9C2-0F1A86FB2B43";
    ValueRef<DeltaTime> ReleaseTime = DeltaTime(333); // nothing falls into its cells for this time after it broke
    ValueRef<FixedVector2> OffsetCandySpawn;          // start of the candies, in cells from the machine's cell

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        CellObjectFeature::Serialize(s);
        s.AddAny(ReleaseTime, OffsetCandySpawn);
    }

protected:
    void CheckObjectState(const ICandyMachineCellObject& object, ProblemList& reporter) const override;
};

class CandyInstanceCellObjectData : public CellObjectData<CandyInstanceCellObjectData> {
public:
    static constexpr std::string_view Name = "CandyInstance", Guid = "5ECEC856-CA8A-41FD-8855-878AECADD201";
};

class CandyInstanceCellObjectFeature;

/// Flying candy.
class ICandyInstanceCellObject : public CellObject<CandyInstanceCellObjectData> {
public:
    ICandyInstanceCellObject(const Origin& origin, const CandyInstanceCellObjectFeature& feature);

    /// Must be called before the object is put on the board.
    void InitData(CellPosition source, std::shared_ptr<const CandySpawnReport> newReport, FixedVector2 offset);

    DeltaTime FlightTime() const { return flightTime; }
    const BezierPath& Path() const { return path; } // in cells of the board
    Color TargetColor() const { return report ? report->Candy->Color() : Color(); }

    void OnTick(DeltaTime dt) override;
    void AddState(StateDigest& digest) const override;

private:
    void Land();

    DeltaTime flightTime, timeLeft;
    std::shared_ptr<const CandySpawnReport> report; // null = object was stored in a level; it has no target
    BezierPath path{FixedVector2(), FixedVector2(), FixedVector2()};
};

class CandyInstanceCellObjectFeature
    : public CellObjectFeature<CandyInstanceCellObjectFeature, ICandyInstanceCellObject> {
public:
    static constexpr std::string_view Guid = "E195F2DA-876F-4168-95E1-98E92C12CC89";
    ValueRef<Fixed> FlyLinear = Fixed(3); // duration of the flight, seconds

    // Only stored, nothing uses these.
    ValueRef<Fixed> FlyOffset = Fixed(3);
    ValueRef<int> FlyAngleStart = 45, FlyAngleEnd = -40, FlyAngular = 90;

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        CellObjectFeature::Serialize(s);
        s.AddAny(FlyOffset, FlyAngleStart, FlyAngleEnd, FlyAngular, FlyLinear);
    }
};

} // namespace Puzzle::Match3
