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
    PointOfBirth = 0, // from the default preset of the level
    Preset = 1,       // from a preset of its own
};

class SpawnerCellObjectData : public CellObjectData<SpawnerCellObjectData> {
public:
    static constexpr std::string_view Name = ISpawnerCellObject::Name, Guid = "1FD928A1-69ED-48F1-944A-F4932C52A3C2";
    SpawnerMode Mode = SpawnerMode::PointOfBirth;
    std::string PresetId;
    bool Visible = false; // to players, with the pieces to come

    SpawnerCellObjectData() = default;
    SpawnerCellObjectData(SpawnerMode mode, std::string presetId, bool visible)
        : Mode(mode), PresetId(std::move(presetId)), Visible(visible) {}

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(Mode, PresetId, Visible); }

protected:
    bool EqualsByContent(const IEntityData&) const override { return false; }
};

/// Makes new pieces for the board, each in its own cell, out of which gravity takes them.
class SpawnerCellObject : public EntityOf<ISpawnerCellObject, SpawnerCellObjectData> {
public:
    static constexpr int MaxLikelyObjects = 3;

    mutable Base::Signal<const ICellObject&> ObjectSpawned;
    mutable Base::Signal<> ConfigurationChanged; // what it shows has changed

    explicit SpawnerCellObject(const Origin& origin) : EntityOf(origin, -1) {}

    ICellObject* Spawn() override;

    /// Makes it go on with other pieces.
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

    /// Null in the mode without one, and when the level has no such preset.
    const IEmitPreset* OwnPreset() const;
    void Begin(const IEmitPreset& preset);
    void FindLikelyObjects();
    void OnConfigurationChanged();

    std::unique_ptr<ICellObjectEmitIterator> emitIterator; // since the first piece
    IGlobalEmitConfigureBoardComponent* configuration = nullptr;
    ILockToken* stabilityLock = nullptr;
    IEmitPreset::Objects likelyObjects; // the preset may reorder its own as it is played
    Match3::Direction direction = Direction::None;
    bool isDry = false; // there was nothing to make when gravity asked last
};

class SpawnerCellObjectFeature : public CellObjectFeature<SpawnerCellObjectFeature, SpawnerCellObject> {
public:
    static constexpr std::string_view Guid = "1E07AC0F-2ED7-42C1-8F1F-A22FF38E7EA4";

    /// Gravity has the say in when a spawner makes a piece; this is its pace, for others to know.
    ValueRef<DeltaTime> Cooldown = DeltaTime(40);

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        CellObjectFeature::Serialize(s);
        s.AddAny(Cooldown);
    }

protected:
    std::vector<std::shared_ptr<ICellObjectActions>> GetEditorActions(Game& game) const override;
    void CheckObjectState(const SpawnerCellObject& spawner, ProblemList& reporter) const override;
};

/// Names what an element leaves behind.
class SpawnerFeatureParameter : public OrderedSerializer::DataClass<SpawnerFeatureParameter, FeatureParameter> {
public:
    static constexpr std::string_view Guid = "d2e7c9b4-2cae-411e-9c32-7f9a15173157";
    std::string TypeIdOfObjectToSpawn;

    SpawnerFeatureParameter() = default;
    explicit SpawnerFeatureParameter(std::string typeId) : TypeIdOfObjectToSpawn(std::move(typeId)) {}

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(TypeIdOfObjectToSpawn); }
};

} // namespace Puzzle::Match3
