/*
 * Declares the artifact, the board component that holds the number of birds, and the birds
 * themselves. Artifact and bird keep a reference to their feature and read timing and flight
 * settings from the model it holds. The count belongs to the board, so all artifacts of a level
 * share it. Within a swarm, birds are told apart by the Index in their data.
 */
#pragma once

#include "match3/rules/mechanisms/ReceivedPiece.h"
#include "match3/rules/pieces/SpecialPiece.h"

#include <algorithm>
#include <memory>

namespace Puzzle {
class IPath;
}

namespace Puzzle::Match3 {

// Here these types are used only through references and shared pointers, so declarations are
// enough. Code that reads the models or features needs their full definitions.
class BeeHiveCellObjectModel;
class BeeProjectileCellObjectModel;
class BirdArtifactCellObjectFeature;
class BirdArtifactProjectileCellObjectFeature;

class BirdArtifactCellObjectData : public CellObjectData<BirdArtifactCellObjectData> {
public:
    static constexpr std::string_view Name = "BirdArtifact", Guid = "16a82164-a548-4cad-a5b4-60a463d36a99";
};

/// When a receiver takes it, birds fly out of it at what is most worth a hit.
class IBirdArtifactCellObject : public EntityOf<IReceivedPiece, BirdArtifactCellObjectData> {
public:
    // The feature is kept by reference and must outlive the artifact.
    IBirdArtifactCellObject(const Origin& origin, const BirdArtifactCellObjectFeature& feature)
        : EntityOf(origin), feature(feature) {}

protected:
    // Comes from the model's SpawnBeeDelay(), so the feature must have its model before a receiver
    // can take the artifact.
    DeltaTime ReceiveDelay() const override;
    void OnReceived() override;
    void OnDie() override;

private:
    const BirdArtifactCellObjectFeature& feature;
};

class BirdArtifactCellObjectFeature : public CellObjectFeature<BirdArtifactCellObjectFeature, IBirdArtifactCellObject> {
public:
    static constexpr std::string_view Guid = "0ea8b7b7-d42e-4748-833b-ebf0005c220e";
    // Starts out null and is filled by Serialize. The artifact dereferences it without a check
    // when it is received and when it dies.
    std::shared_ptr<Match3::BeeHiveCellObjectModel> BeeHiveCellObjectModel;

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
    std::vector<FeatureControl> GetEditorControls(Game& game) const override;

protected:
    void CheckGameState(const Game& game, ProblemList& reporter) const override;
};

class BirdArtifactBoardComponentData : public BoardComponentData<BirdArtifactBoardComponentData> {
public:
    static constexpr std::string_view Name = "BirdArtifact", Guid = "52BCFAF6-7207-466E-9706-96874F472979";
    static constexpr std::int32_t MaxSpawnCount = 50;
    std::int32_t SpawnCount;

    explicit BirdArtifactBoardComponentData(std::int32_t spawnCount = 0) : SpawnCount(spawnCount) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(SpawnCount); }
};

/// How many birds come out of each artifact of the level.
class IBirdArtifactBoardComponent : public BoardComponent<BirdArtifactBoardComponentData> {
public:
    using BoardComponent::BoardComponent;

    // Brings any stored number into 0 to 50: 80 gives 50 and -1 gives 0. OnReceived uses the
    // result directly as its loop bound.
    int SpawnCount() const { return std::clamp(Data().SpawnCount, 0, Data().MaxSpawnCount); }
    void ChangeData(std::shared_ptr<BirdArtifactBoardComponentData> data) { UpdateData(std::move(data)); }
};

class BirdArtifactBoardComponentFeature
    : public BoardComponentFeature<BirdArtifactBoardComponentFeature, IBirdArtifactBoardComponent> {
public:
    static constexpr std::string_view Guid = "71E12037-1E49-4CE6-B6AF-B36D4D6549DB";
    bool WorkInEditor() const override { return true; }
};

class BirdArtifactProjectileCellObjectData : public CellObjectData<BirdArtifactProjectileCellObjectData> {
public:
    static constexpr std::string_view Name = "BirdArtifactProjectile", Guid = "40A5147D-AAA0-406B-B008-E840F094CBD5";
    std::int32_t Damage, Index; // its number among those that set off together

    // Without arguments it describes a first bird that hits for 1. OnReceived passes 1 and the
    // loop number.
    explicit BirdArtifactProjectileCellObjectData(std::int32_t damage = 1, std::int32_t index = 0)
        : Damage(damage), Index(index) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(Damage, Index); }
};

/// One of the birds. They leave one after the other.
class IBirdArtifactProjectileCellObject : public SpecialPiece<BirdArtifactProjectileCellObjectData> {
public:
    IBirdArtifactProjectileCellObject(const Origin& origin, const BirdArtifactProjectileCellObjectFeature& feature);

    const Cell* Target() const { return target; }
    int Index() const { return Data().Index; }
    // Covers the hover and the arc together, but not the extra tick that passes before the hit. It
    // is set at take-off and has no meaning before that.
    DeltaTime FlightTime() const { return time; }

    /// From its first cell, over its length.
    const std::shared_ptr<const IPath>& Path() const { return path; }

protected:
    void OnChangeOwner(Cell* oldOwner, Cell* newOwner) override;
    // Undoes the HoldBoard() of TakeOff. It sits here and not in HitTarget so that it runs however
    // the bird comes to die.
    void OnDie() override { Release(); }

private:
    void TakeOff(const Cell& from);
    void HitTarget();

    const BirdArtifactProjectileCellObjectFeature& feature;
    // Stays null if the board has no cell at the chosen position. The path then ends where it
    // began, and HitTarget skips the damage and only ends the bird.
    Cell* target = nullptr;
    DeltaTime time;
    // Null until TakeOff builds it. Its points are offsets from the cell where the bird started,
    // not board positions.
    std::shared_ptr<const IPath> path;
};

class BirdArtifactProjectileCellObjectFeature
    : public CellObjectFeature<BirdArtifactProjectileCellObjectFeature, IBirdArtifactProjectileCellObject> {
public:
    static constexpr std::string_view Guid = "1632452D-3786-440F-AC42-4A3A9EA47793";
    // Read at take-off for speed, delays, start angle and the range of the arc's height. It must
    // be set before a bird gets its first cell.
    std::shared_ptr<Match3::BeeProjectileCellObjectModel> BeeProjectileCellObjectModel;

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
};

} // namespace Puzzle::Match3
