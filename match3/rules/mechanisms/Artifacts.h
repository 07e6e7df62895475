#pragma once

#include "match3/rules/elements/Element.h"
#include "match3/rules/elements/HealthData.h"

#include <memory>
#include <vector>

// Receivers, which collect certain pieces that reach their cells, and the large artifact, which needs two of them.
namespace Puzzle::Match3 {

class ArtifactReceiverCellObjectData : public CellObjectData<ArtifactReceiverCellObjectData> {
public:
    static constexpr std::string_view Name = "ArtifactReceiver", Guid = "aba4ed7b-74b6-455d-be17-0b3e2bd59b17";
};

/// Marks a cell where artifacts and similar pieces are collected. Levels have receivers where pieces can't fall any
/// further.
class IArtifactReceiverCellObject : public CellObject<ArtifactReceiverCellObjectData> {
public:
    explicit IArtifactReceiverCellObject(const Origin& origin) : CellObject(origin, -1) {}

    /// Direction of gravity in the receiver's cell.
    Match3::Direction Direction() const;

    static bool IsIn(const Cell* cell) { return cell && cell->GetFirstObject<IArtifactReceiverCellObject>(); }
    static int CountOn(const Board& board);
};

class ArtifactReceiverCellObjectFeature
    : public CellObjectFeature<ArtifactReceiverCellObjectFeature, IArtifactReceiverCellObject> {
public:
    static constexpr std::string_view Guid = "25c19008-aea0-4cc2-8117-070b215b0ca3";

    /// Returns a tool for single receivers, and one that places receivers wherever pieces can't fall any further.
    std::vector<FeatureControl> GetEditorControls(Game& game) const override;
};

class Artifact2x2CellObjectData : public CellObjectData<Artifact2x2CellObjectData> {
public:
    static constexpr std::string_view Name = "Artifact2x2", Guid = "c39f22f3-2477-4553-9668-296f69e883f4";
    std::int32_t MaxHealth;

    explicit Artifact2x2CellObjectData(std::int32_t maxHealth = 6) : MaxHealth(maxHealth) {}
    std::uint8_t Version() const override { return 1; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
    std::vector<std::shared_ptr<ICellObjectComponentData>> BuildComponents() const override {
        return {HealthRecord(MaxHealth)};
    }
};

class Artifact2x2CellObjectFeature;

/// Piece of two by two cells that falls. Hits uncover it step by step. When it is uncovered and both of its lower cells
/// have receivers, it is collected. Nothing else removes it from the board.
class IArtifact2x2CellObject : public Element<Artifact2x2CellObjectData> {
public:
    mutable Base::Signal<int /*grade*/, int /*old*/> OnGradeChanged;

    IArtifact2x2CellObject(const Origin& origin, const Artifact2x2CellObjectFeature& feature);

    /// Number of steps by which the artifact is uncovered. `MaxGrade()` means that it has been collected.
    int Grade() const { return grade; }
    int MaxGrade() const { return Data().MaxHealth; }

    void Die() override;
    void AddState(StateDigest& digest) const override;

protected:
    void OnPreInit() override;
    void OnChangeOwner(Cell* oldOwner, Cell* newOwner) override;

private:
    void Uncover(int steps);
    void SetGrade(int newGrade);
    void TryCollect();

    const ValueRef<DeltaTime>& releaseTime;
    IRichSeekerTargetCellObjectComponent* seekerTarget;
    int grade = 0;
};

class Artifact2x2CellObjectFeature : public CellObjectFeature<Artifact2x2CellObjectFeature, IArtifact2x2CellObject> {
public:
    static constexpr std::string_view Guid = "17340e96-a97c-4322-b724-01c4b79e8681";
    ValueRef<DeltaTime> ReleaseTime = DeltaTime(333); // from its collection until it disappears
    std::int32_t MaxHealth = 6;                       // of artifacts that the editor places

protected:
    std::vector<std::shared_ptr<ICellObjectActions>> GetEditorActions(Game& game) const override;
    void CheckObjectState(const IArtifact2x2CellObject& artifact, ProblemList& reporter) const override;
};

} // namespace Puzzle::Match3
