#pragma once

#include "match3/rules/movement/Direction.h"
#include "match3/rules/spawning/EmitPreset.h"
#include "match3/rules/spawning/SpawnerContract.h"
#include "puzzle/game/Features.h"
#include "puzzle/values/ValueRef.h"

#include <memory>
#include <string>

namespace Puzzle::Match3 {

class IGlobalEmitConfigureBoardComponent;
class ILockToken;
class SpawnerCellObjectFeature;

enum class SpawnerMode : std::int32_t {
    PointOfBirth = 0, // uses the default preset of the level
    Preset = 1,       // uses the preset `PresetId`
};

class SpawnerCellObjectData : public CellObjectData<SpawnerCellObjectData> {
public:
    static constexpr std::string_view Name = ISpawnerCellObject::Name, Guid = "1FD928A1-69ED-48F1-944A-F4932C52A3C2";
    SpawnerMode Mode = SpawnerMode::PointOfBirth;
    std::string PresetId;
    bool Visible = false; // players see it with a preview of its pieces

    SpawnerCellObjectData() = default;
    SpawnerCellObjectData(SpawnerMode mode, std::string presetId, bool visible)
        : Mode(mode), PresetId(std::move(presetId)), Visible(visible) {}

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(Mode, PresetId, Visible); }

protected:
    bool EqualsByContent(const IEntityData&) const override { return false; }
};

/// Spawner. It makes new pieces in its own cell, from which they fall onto the board.
class SpawnerCellObject : public EntityOf<ISpawnerCellObject, SpawnerCellObjectData> {
public:
    static constexpr int MaxLikelyObjects = 3;

    mutable Base::Signal<const ICellObject&> ObjectSpawned;
    mutable Base::Signal<> ConfigurationChanged; // its preview or visibility has changed

    explicit SpawnerCellObject(const Origin& origin) : EntityOf(origin, -1) {}

    ICellObject* Spawn() override;

    /// Makes the spawner continue with another preset.
    void SetEmitPreset(const IEmitPreset& preset);

    /// For the editor.
    void ChangeData(std::shared_ptr<SpawnerCellObjectData> newData);

    // For its view.
    EmitPresetType PresetType() const;
    Match3::Direction Direction() const { return direction; }
    const IEmitPreset::Objects& LikelyObjects() const { return likelyObjects; }

    void OnTick(DeltaTime dt) override;
    bool CanBeAttachedTo(const Cell& cell) const override;
    bool CanAttachSibling(const ICellObject&) const override { return true; }
    void AddState(StateDigest& digest) const override;

protected:
    void OnInit() override;
    void OnChangeOwner(Cell* oldOwner, Cell* newOwner) override;
    void OnRelease() override;

private:
    friend SpawnerCellObjectFeature;

    /// Returns null in the mode `PointOfBirth`, and if the level has no preset with this id.
    const IEmitPreset* AssignedPreset() const;
    void UsePreset(const IEmitPreset& preset);
    void FindLikelyObjects();
    void OnConfigurationChanged();

    std::unique_ptr<ICellObjectEmitIterator> emitIterator; // null until the first piece
    IGlobalEmitConfigureBoardComponent* configuration = nullptr;
    ILockToken* stabilityLock = nullptr;
    IEmitPreset::Objects likelyObjects; // a copy: the preset may shuffle its list
    Match3::Direction direction = Direction::None;
    bool isDry = false; // the last call of Spawn() has made nothing
};

class SpawnerCellObjectFeature : public CellObjectFeature<SpawnerCellObjectFeature, SpawnerCellObject> {
public:
    static constexpr std::string_view Guid = "1E07AC0F-2ED7-42C1-8F1F-A22FF38E7EA4";

    /// Time between two pieces. Only informative: gravity decides when a spawner makes a piece.
    ValueRef<DeltaTime> Cooldown = DeltaTime(40);

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        CellObjectFeature::Serialize(s);
        s.AddAny(Cooldown);
    }

protected:
    std::vector<std::shared_ptr<ICellObjectActions>> GetEditorActions(Game& game) const override;
    void CheckObjectState(const SpawnerCellObject& spawner, ProblemList& reporter) const override;
};

/// Parameter of elements that leave another element behind: the type of that element.
class SpawnerFeatureParameter : public OrderedSerializer::DataClass<SpawnerFeatureParameter, FeatureParameter> {
public:
    static constexpr std::string_view Guid = "d2e7c9b4-2cae-411e-9c32-7f9a15173157";
    std::string TypeIdOfObjectToSpawn;

    SpawnerFeatureParameter() = default;
    explicit SpawnerFeatureParameter(std::string typeId) : TypeIdOfObjectToSpawn(std::move(typeId)) {}

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(TypeIdOfObjectToSpawn); }
};

} // namespace Puzzle::Match3
