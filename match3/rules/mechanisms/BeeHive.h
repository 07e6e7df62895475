/*
 * Templates for a piece that releases a swarm, followed by two sets of concrete types built from
 * them, one for bees and one for birds. A hive asks the board component of its own kind how many
 * members to release, and MakeBee gives the data for each of them. A member carries its damage and
 * index in that data, while its timing and flight settings come from a model that its feature
 * holds. BeeHiveFeature ties hive data, board data and member data together through its template
 * arguments, so the editor control and the hive work with the same board component.
 */
#pragma once

#include "match3/rules/composition/RulesSettings.h"
#include "match3/rules/elements/SpawnCountSetting.h"
#include "match3/rules/mechanisms/ReceivedPiece.h"
#include "match3/rules/pieces/SpecialPiece.h"
#include "puzzle/tools/ObjectControls.h"

#include <algorithm>
#include <memory>
#include <string>
#include <utility>
#include <vector>

// Pieces from which a swarm flies out when a receiver collects them. The swarm hits the cells where hits are worth
// most.
namespace Puzzle {
class IPath;
}

namespace Puzzle::Match3 {

class ITargetsManagerBoardComponent;

// The swarm

template <class Self>
class BeeProjectileData : public CellObjectData<Self> {
public:
    std::int32_t Damage, Index; // Index: within its swarm

    explicit BeeProjectileData(std::int32_t damage = 1, std::int32_t index = 0) : Damage(damage), Index(index) {}
    // The fields are passed without names, so their order, Damage and then Index, is part of the
    // stored form.
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(Damage, Index); }
};

/// Member of a swarm. The members start one after the other.
class IBeeProjectileCellObject : public ISpecialPiece {
public:
    const Cell* Target() const { return target; }
    virtual int Index() const = 0;
    DeltaTime FlightTime() const { return flightTime; }

    /// Path relative to the cell where it starts.
    const std::shared_ptr<const IPath>& Path() const { return path; }

protected:
    // The model is kept by reference, so it must outlive the piece. BeeProjectile passes the one
    // that its feature's settings own.
    IBeeProjectileCellObject(const Origin& origin, const BeeProjectileCellObjectModel& model)
        : ISpecialPiece(origin, 25), model(model) {}

    // Supplied by BeeProjectile, because this class does not know the data type that holds the
    // damage.
    virtual int HitValue() const = 0;

    void OnChangeOwner(Cell* oldOwner, Cell* newOwner) override;
    void OnDie() override { Release(); }

private:
    void TakeOff(const Cell& from);
    void HitTarget();

    const BeeProjectileCellObjectModel& model;
    ITargetsManagerBoardComponent* targets = nullptr;
    // Null until a target is chosen, so users of Target() have to check it.
    Cell* target = nullptr;
    DeltaTime flightTime;
    std::shared_ptr<const IPath> path;
};

// A plain base for the feature. BeeProjectile takes its settings by this type and so need not name
// BeeProjectileFeature, whose own base class already names BeeProjectile.
struct BeeProjectileSettings {
    // The member has the same name as its type, so the type has to be written with Match3:: in
    // front; the bare name would change its meaning within the struct.
    std::shared_ptr<Match3::BeeProjectileCellObjectModel> BeeProjectileCellObjectModel =
        std::make_shared<Match3::BeeProjectileCellObjectModel>();
};

// Joins the untyped flight logic to one data type. TData must have the fields Damage and Index.
template <class TData>
class BeeProjectile final : public EntityOf<IBeeProjectileCellObject, TData> {
public:
    BeeProjectile(const Origin& origin, const BeeProjectileSettings& settings)
        : EntityOf<IBeeProjectileCellObject, TData>(origin, *settings.BeeProjectileCellObjectModel) {}

    int Index() const override { return this->Data().Index; }

protected:
    int HitValue() const override { return this->Data().Damage; }
};

template <class Self, class TData>
class BeeProjectileFeature : public CellObjectFeature<Self, BeeProjectile<TData>>, public BeeProjectileSettings {
public:
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        CellObjectFeature<Self, BeeProjectile<TData>>::Serialize(s);
        // BeeProjectile dereferences this pointer in its constructor without a check, so it must
        // hold a model by the time a member is built.
        s.AddRequired(BeeProjectileCellObjectModel);
    }
};

// Components of the board that store how large the swarms of all hives of a kind are

template <class Self>
class BeeHiveBoardData : public BoardComponentData<Self> {
public:
    // Upper bound both for SpawnCount() and for the editor control, so changing it here moves the
    // two together.
    static constexpr std::int32_t MaxSpawnCount = 50;
    std::int32_t SpawnCount;

    // Self is still incomplete when this template is named as its base. That works because a
    // default argument is looked up only when it is used, but each derived data class must define
    // DefaultSpawnCount.
    explicit BeeHiveBoardData(std::int32_t spawnCount = Self::DefaultSpawnCount) : SpawnCount(spawnCount) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(SpawnCount); }
};

template <class TData>
class BeeHiveBoardComponent final : public BoardComponent<TData> {
public:
    using BoardComponent<TData>::BoardComponent;

    // The stored number is not trusted to be in range: 70 gives 50, -2 gives 0, and 12 stays 12.
    // The data itself keeps its value.
    int SpawnCount() const { return std::clamp(this->Data().SpawnCount, 0, TData::MaxSpawnCount); }
    // Replaces the data object as a whole instead of editing the count in place.
    void ChangeData(std::shared_ptr<TData> data) { this->UpdateData(std::move(data)); }
};

template <class Self, class TData>
class BeeHiveBoardFeature : public BoardComponentFeature<Self, BeeHiveBoardComponent<TData>> {
public:
    bool WorkInEditor() const override { return true; }
};

// The hives

class IBeeHiveCellObject : public IReceivedPiece {
public:
    static constexpr int DefaultSpawnCount = 3; // if the board does not define it

protected:
    IBeeHiveCellObject(const Origin& origin, const BeeHiveCellObjectModel& model)
        : IReceivedPiece(origin), model(model) {}

    // This and MakeBee are left to BeeHive, because the board component and the member's data type
    // are known only from its template arguments.
    virtual int SpawnCount() const = 0;
    virtual std::shared_ptr<ICellObjectData> MakeBee(int index) const = 0;

    DeltaTime ReceiveDelay() const override { return model.SpawnBeeDelay(); }
    void OnReceived() override;
    void OnDie() override;

private:
    const BeeHiveCellObjectModel& model;
};

// Has the same role as BeeProjectileSettings: it lets the constructor of BeeHive take the model
// without naming the feature that derives from BeeHive's own feature base.
struct BeeHiveSettings {
    std::shared_ptr<Match3::BeeHiveCellObjectModel> BeeHiveCellObjectModel =
        std::make_shared<Match3::BeeHiveCellObjectModel>();
};

template <class TData, class TBoardData, class TBeeData>
class BeeHive final : public EntityOf<IBeeHiveCellObject, TData> {
public:
    BeeHive(const Origin& origin, const BeeHiveSettings& settings)
        : EntityOf<IBeeHiveCellObject, TData>(origin, *settings.BeeHiveCellObjectModel) {}

protected:
    // The component type depends on TBoardData, so bees and birds on the same board look up
    // separate components and keep separate counts.
    int SpawnCount() const override {
        const auto* board = this->game.Board().template GetComponent<BeeHiveBoardComponent<TBoardData>>();
        return board ? board->SpawnCount() : this->DefaultSpawnCount;
    }
    // TBeeData needs a constructor that takes damage and index. MakeBee(2) gives the third member,
    // with Damage 1 and Index 2.
    std::shared_ptr<ICellObjectData> MakeBee(int index) const override { return std::make_shared<TBeeData>(1, index); }
};

// TBoardData must match the data of the board component that the level uses for this kind of hive,
// since both BeeHive and the editor control find the component through it.
template <class Self, class TData, class TBoardData, class TBeeData>
class BeeHiveFeature : public CellObjectFeature<Self, BeeHive<TData, TBoardData, TBeeData>>, public BeeHiveSettings {
    using Base = CellObjectFeature<Self, BeeHive<TData, TBoardData, TBeeData>>;

public:
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        Base::Serialize(s);
        s.AddRequired(BeeHiveCellObjectModel);
    }
    // The control has two parts: a switch that places or removes the hive, and a setting for the
    // board-wide count. The range of the setting, 0 to MaxSpawnCount, is the one that SpawnCount()
    // clamps to.
    std::vector<FeatureControl> GetEditorControls(Game&) const override {
        const std::string hint(Self::EditorHint);
        using Count = SpawnCountSetting<BeeHiveBoardComponent<TBoardData>, TBoardData>;
        return {FeatureControl(
            {this->Id(), 0}, hint,
            std::make_shared<OnOffCellObjectFeatureControl>(this->EntityType(), std::make_shared<TData>(), hint),
            std::make_shared<Count>(std::string(TData::Name), "Настройка улья", "Кол-во пчел",
                                    std::make_shared<AbstractData::IntType>(0, TBoardData::MaxSpawnCount,
                                                                            IBeeHiveCellObject::DefaultSpawnCount)))};
    }

protected:
    // The checks of the base class run first, then the ones that look at hives and receivers
    // together, under the name of this kind of hive.
    void CheckGameState(const Game& game, ProblemList& reporter) const override {
        Base::CheckGameState(game, reporter);
        CheckReceivers(game, TData::Name, "You are not allowed to put artifact receiver and bee hive in the same cell",
                       "No artifact receiver for Bee-Hive was added on board", reporter);
    }
};

// Inherits the constructor with damage and index, which BeeHive::MakeBee calls.
class BeeProjectileCellObjectData : public BeeProjectileData<BeeProjectileCellObjectData> {
public:
    static constexpr std::string_view Name = "BeeProjectile", Guid = "20C6E62D-92EA-4C15-865F-1DF28E0F178B";
    using BeeProjectileData::BeeProjectileData;
};
class BeeProjectileCellObjectFeature
    : public BeeProjectileFeature<BeeProjectileCellObjectFeature, BeeProjectileCellObjectData> {
public:
    static constexpr std::string_view Guid = "D79B2AC2-E7FE-4096-9690-12CB66B8F009";
};

class BeeHiveBoardComponentData : public BeeHiveBoardData<BeeHiveBoardComponentData> {
public:
    static constexpr std::string_view Name = "BeeHive", Guid = "904B191F-EA97-4CC7-912F-DE713B5D48E8";
    // Tied to the fallback of the hive, so a board with default data and a board without the
    // component both give 3 bees.
    static constexpr int DefaultSpawnCount = IBeeHiveCellObject::DefaultSpawnCount;
    using BeeHiveBoardData::BeeHiveBoardData;
};
class BeeHiveBoardComponentFeature
    : public BeeHiveBoardFeature<BeeHiveBoardComponentFeature, BeeHiveBoardComponentData> {
public:
    static constexpr std::string_view Guid = "6604050F-CB7B-4058-A334-07222825D1CD";
};

class BeeHiveCellObjectData : public CellObjectData<BeeHiveCellObjectData> {
public:
    static constexpr std::string_view Name = "BeeHive", Guid = "2C7F01C5-B472-41EB-B5EB-B7DC775C67D5";
};
// These arguments make the hive read BeeHiveBoardComponentData and release members with
// BeeProjectileCellObjectData.
class BeeHiveCellObjectFeature : public BeeHiveFeature<BeeHiveCellObjectFeature, BeeHiveCellObjectData,
                                                       BeeHiveBoardComponentData, BeeProjectileCellObjectData> {
public:
    static constexpr std::string_view Guid = "E1C1CF55-1C37-47CA-A59E-99B83783FE79", EditorHint = "Улей пчел";
};

// A cat with birds. There are no birds unless the level sets their number

class BirdArtifactProjectileCellObjectData : public BeeProjectileData<BirdArtifactProjectileCellObjectData> {
public:
    static constexpr std::string_view Name = "BirdArtifactProjectile", Guid = "40A5147D-AAA0-406B-B008-E840F094CBD5";
    using BeeProjectileData::BeeProjectileData;
};
class BirdArtifactProjectileCellObjectFeature
    : public BeeProjectileFeature<BirdArtifactProjectileCellObjectFeature, BirdArtifactProjectileCellObjectData> {
public:
    static constexpr std::string_view Guid = "1632452D-3786-440F-AC42-4A3A9EA47793";
};

class BirdArtifactBoardComponentData : public BeeHiveBoardData<BirdArtifactBoardComponentData> {
public:
    static constexpr std::string_view Name = "BirdArtifact", Guid = "52BCFAF6-7207-466E-9706-96874F472979";
    // Becomes the default argument of the inherited constructor, so data built without a number
    // makes SpawnCount() return 0.
    static constexpr int DefaultSpawnCount = 0;
    using BeeHiveBoardData::BeeHiveBoardData;
};
class BirdArtifactBoardComponentFeature
    : public BeeHiveBoardFeature<BirdArtifactBoardComponentFeature, BirdArtifactBoardComponentData> {
public:
    static constexpr std::string_view Guid = "71E12037-1E49-4CE6-B6AF-B36D4D6549DB";
};

class BirdArtifactCellObjectData : public CellObjectData<BirdArtifactCellObjectData> {
public:
    static constexpr std::string_view Name = "BirdArtifact", Guid = "16a82164-a548-4cad-a5b4-60a463d36a99";
};
// Differs from the bee hive in its data types and constants. Receiving, releasing and flying are
// shared code, so a change to the templates or their bases affects both kinds.
class BirdArtifactCellObjectFeature
    : public BeeHiveFeature<BirdArtifactCellObjectFeature, BirdArtifactCellObjectData, BirdArtifactBoardComponentData,
                            BirdArtifactProjectileCellObjectData> {
public:
    static constexpr std::string_view Guid = "0ea8b7b7-d42e-4748-833b-ebf0005c220e", EditorHint = "Кот (артефакт)";
};

} // namespace Puzzle::Match3
