#pragma once

#include "match3/rules/elements/Element.h"
#include "match3/rules/objectives/GoalSource.h"
#include "match3/rules/objectives/Tokens.h"

#include <memory>
#include <vector>

// Elements that consist of parts, each of which covers one cell and has its own health.
namespace Puzzle::Match3 {

/// Element with one part in each of its cells. Each part that breaks releases a piece of a goal.
class IKit : public IElement, public IGoalSource {
public:
    struct Part {
        ICellObject* Object;
        CellOffset Offset;
        int Health;        // points that it can still lose; 0 = broken
        int HitsAhead = 0; // hits of seekers on their way, if the kit counts them
    };

    mutable Base::Signal<const Part&> Damaged, Destroyed;

    /// All parts, including broken ones. Empty in the editor, and before the element is on the board.
    const std::vector<Part>& Parts() const { return parts; }
    /// Number of parts that are not broken yet.
    int CurrentCount() const;
    int GoalYield() const override { return 1 + static_cast<int>(SlavesOffsets().size()); }

    /// Seekers aim at single parts, not at the middle of the element.
    FixedVector2 AimPoint(const Cell& chosen) const override { return CenterOf(chosen); }

    bool CanBeAttachedTo(const Cell& cell) const override;
    void AddState(StateDigest& digest) const override;

protected:
    explicit IKit(const Origin& origin) : IElement(origin, 10) {}
    /// `offsets` has the cells of the other parts, relative to the element's own cell.
    void SetUp(int partHealth, std::vector<CellOffset> offsets, bool hidesFromSeekers);
    void OnChangeOwner(Cell* oldOwner, Cell* newOwner) override;

    static IRichSeekerTargetCellObjectComponent& SeekerTargetOf(const Part& part);
    /// Marks the part as broken, and releases a piece of the goal.
    void Break(Part& part);
    void StopTakingHits() { hitConnections.Clear(); }

    /// Called when the element has been put onto the board.
    virtual void PrepareParts() = 0;
    virtual void OnPartHit(Part& part) = 0;
    virtual std::shared_ptr<ICellObjectData> MakeGoal() const = 0;

    std::vector<Part> parts; // the first one is in the element's own cell

private:
    void OnHit(Part& part, const Damage& damage);

    int partHealth = 1;
    Base::Connections hitConnections;
};

// Lamps

class LampObjectiveCellObjectData : public CellObjectData<LampObjectiveCellObjectData> {
public:
    static constexpr std::string_view Name = "Lamp", Guid = "7B442B31-AD91-4877-81DD-FD71A1487D23";
};
class LampObjectiveCellObjectFeature
    : public AutoObjectiveCellObjectFeature<LampObjectiveCellObjectFeature, LampObjectiveCellObjectData> {
public:
    static constexpr std::string_view Guid = "CBFEABC7-8A08-4A9A-87E2-139A1C653664";
};

class LampKitCellObjectData : public CellObjectData<LampKitCellObjectData> {
public:
    static constexpr std::string_view Name = "LampKit", Guid = "AA56E89F-513B-471E-A387-DBD6801494A3";
    std::int32_t SizeX, SizeY;

    explicit LampKitCellObjectData(std::int32_t sizeX = 1, std::int32_t sizeY = 1) : SizeX(sizeX), SizeY(sizeY) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(SizeX, SizeY); }
};

class LampKitCellObjectFeature;

/// Rectangle of lamps. Each lamp goes out with the first hit. When all are out, the element dies.
class ILampKitCellObject : public EntityOf<IKit, LampKitCellObjectData> {
public:
    ILampKitCellObject(const Origin& origin, const LampKitCellObjectFeature& feature);

protected:
    void PrepareParts() override;
    void OnPartHit(Part& part) override;
    std::shared_ptr<ICellObjectData> MakeGoal() const override;
};

class LampKitCellObjectFeature : public CellObjectFeature<LampKitCellObjectFeature, ILampKitCellObject> {
public:
    static constexpr std::string_view Guid = "7F773151-A605-49CF-A899-6A59285E0061";
    ValueRef<DeltaTime> ReleaseTime = DeltaTime(300); // how long its cells stay closed after its death
    std::shared_ptr<CellObjectGroupData> GoalCellObjectData = GoalFor<LampObjectiveCellObjectData>();

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;

protected:
    std::vector<std::shared_ptr<ICellObjectActions>> GetEditorActions(Game& game) const override;
    void CheckGameState(const Game& game, ProblemList& reporter) const override;
};

// Bombs in stone

class BombStoneObjectiveCellObjectData : public CellObjectData<BombStoneObjectiveCellObjectData> {
public:
    static constexpr std::string_view Name = "BombStone", Guid = "45F27C3C-2D2E-4045-B7D9-377824A2BA68";
};
class BombStoneObjectiveCellObjectFeature
    : public AutoObjectiveCellObjectFeature<BombStoneObjectiveCellObjectFeature, BombStoneObjectiveCellObjectData> {
public:
    static constexpr std::string_view Guid = "4F600EBF-B93F-4E77-8EAD-663298D8EADE";
};

class BombStoneKitCellObjectData : public CellObjectData<BombStoneKitCellObjectData> {
public:
    static constexpr std::string_view Name = "BombStoneKit", Guid = "F889B72B-6ACC-4FE3-B27C-C57CA4A807EF";
    std::vector<CellOffset> CellOffsets; // with that of its own cell, {0, 0}

    explicit BombStoneKitCellObjectData(std::vector<CellOffset> cellOffsets = {{0, 0}})
        : CellOffsets(std::move(cellOffsets)) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(CellOffsets); }

protected:
    bool EqualsByContent(const IEntityData&) const override { return true; }
};

class BombStoneKitCellObjectFeature;

/// Group of stones in any shape, with a bomb in each stone. The first stone that breaks sets off its neighbours, and
/// these set off theirs.
class IBombStoneKitCellObject : public EntityOf<IKit, BombStoneKitCellObjectData> {
public:
    IBombStoneKitCellObject(const Origin& origin, const BombStoneKitCellObjectFeature& feature);

protected:
    void PrepareParts() override;
    void OnPartHit(Part& part) override;
    std::shared_ptr<ICellObjectData> MakeGoal() const override;

private:
    /// Breaks some stones, and their neighbours a little later.
    void BreakAll(const std::vector<Part*>& stones);

    const BombStoneKitCellObjectFeature& feature;
};

class BombStoneKitCellObjectFeature : public CellObjectFeature<BombStoneKitCellObjectFeature, IBombStoneKitCellObject> {
public:
    static constexpr std::string_view Guid = "1682F355-3D30-47EA-A581-229FF28B2C83";
    ValueRef<DeltaTime> ReleaseTime = DeltaTime(300);         // how long the cell of a broken stone stays closed
    ValueRef<DeltaTime> DelayDestroyBombTime = DeltaTime(50); // from stone to stone
    std::int32_t MaxHealthForBomb = 5;
    std::shared_ptr<CellObjectGroupData> GoalCellObjectData = GoalFor<BombStoneObjectiveCellObjectData>();

    std::uint8_t Version() const override { return 1; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;

protected:
    std::vector<std::shared_ptr<ICellObjectActions>> GetEditorActions(Game& game) const override;
    void CheckGameState(const Game& game, ProblemList& reporter) const override;
};

} // namespace Puzzle::Match3
