/*
 * Makes pieces in the spawner's cell from an emit preset, and gives the editor tools to place
 * spawners and choose their presets. Spawn() creates an iterator at the first piece, draws from
 * it, and notes in isDry whether it got anything. OnTick() combines this flag with the state of
 * the cell to decide whether the spawner holds its stability lock. The preview takes another path:
 * it is a list copied from the assigned preset, renewed when the configuration or the spawner's
 * data changes. The editor tools never alter data in place, but hand new data to ChangeData().
 */
#include "match3/rules/spawning/Spawner.h"

#include "match3/rules/board/BoardState.h"
#include "match3/rules/elements/EditorCommands.h"
#include "match3/rules/elements/Parameters.h"
#include "match3/rules/movement/GravityFlow.h"
#include "match3/rules/movement/Stability.h"
#include "match3/rules/spawning/GlobalEmitConfigure.h"
#include "match3/rules/spawning/PresetChoice.h"
#include "puzzle/game/StateDigest.h"
#include "puzzle/tools/ObjectControls.h"

namespace Puzzle::Match3 {

void SpawnerCellObject::OnInit() {
    EntityOf::OnInit();
    // Must be set before FindLikelyObjects(), which looks up the preset in it. It may be null; the
    // spawner then has no preset and makes nothing until it has an iterator.
    configuration = game.Board().GetComponent<IGlobalEmitConfigureBoardComponent>();
    FindLikelyObjects();
    stabilityLock = game.Board().GetComponent<IStabilityBoardComponent>()->CreateLock(this);
    if (game.IsEditorMode() && configuration && Data().Mode == SpawnerMode::Preset)
        connections += configuration->ConfigurationChanged.Subscribe([this] { OnConfigurationChanged(); });
}

void SpawnerCellObject::OnRelease() {
    if (stabilityLock) stabilityLock->Release(); // null if a cell has refused the spawner before OnInit()
    EntityOf::OnRelease();
}

void SpawnerCellObject::OnChangeOwner(Cell* oldOwner, Cell* newOwner) {
    EntityOf::OnChangeOwner(oldOwner, newOwner);
    // Without a new cell, the last direction is kept.
    if (newOwner) direction = GetFlowDirection(*newOwner);
}

bool SpawnerCellObject::CanBeAttachedTo(const Cell& cell) const {
    for (const ICellObject* object : cell.Objects()) {
        const auto* layer = object->TryGetParameter<LayerFeatureParameter>();
        // One object on this layer is enough to refuse the cell, so two generators of this layer
        // can't share it.
        if (layer && layer->HasLayer(LayerType::OffBoardGenerator)) return false;
    }
    return EntityOf::CanBeAttachedTo(cell);
}

void SpawnerCellObject::OnTick(DeltaTime) {
    if (game.IsEditorMode()) return;
    // A spawner that has nothing to make at the moment must not keep the board unstable.
    const bool isReady = !BoardState::Of(game.Board()).MassIn(*Owner()) &&
                         !Owner()->GetComponent<IGravityFlowCellComponent>()->IsLocked();
    // Held only while a piece could come: the cell has no mass, its gravity isn't locked, and the
    // last Spawn() made something. Since isDry begins as false, a new spawner over a free cell
    // holds the lock before its first piece.
    stabilityLock->SetState(isReady && !isDry);
}

ICellObject* SpawnerCellObject::Spawn() {
    // An iterator that is there already goes on, so a preset given by SetEmitPreset() before the
    // first piece wins over the one in the data. If no preset is found, the iterator stays null
    // and the next call looks again.
    if (!emitIterator && configuration) {
        if (Data().Mode == SpawnerMode::PointOfBirth)
            UsePreset(configuration->DefaultPreset());
        else if (const IEmitPreset* preset = AssignedPreset())
            UsePreset(*preset);
    }
    const ICellObjectData* data = emitIterator ? emitIterator->GetNext() : nullptr;
    ICellObject* object = data ? game.Factory().Build(*data) : nullptr;
    // Set anew by each call, so a spawner that ran dry counts as productive again once a call
    // succeeds.
    isDry = !object;
    if (!object) return nullptr;
    // Attached before the signal is raised, so that listeners get an object that has had its
    // chance to enter the cell.
    Owner()->Attach(*object);
    ObjectSpawned.Raise(*object);
    return object;
}

void SpawnerCellObject::SetEmitPreset(const IEmitPreset& preset) {
    // UsePreset() reads the configuration without a check, so a call without one is ignored here.
    if (configuration) UsePreset(preset);
}

// Replaces the iterator, so the progress of the former one is gone. The iterator of the default
// preset is passed along as the last argument, itself with null in that place. If the preset is
// the default one, compared by address, it gets null too, so the chain is never longer than two.
void SpawnerCellObject::UsePreset(const IEmitPreset& preset) {
    const EmitLimitApplicator* limits = configuration->LimitsApplicator();
    const EmitChancePreset& defaultPreset = configuration->DefaultPreset();
    emitIterator = preset.GetEmitIterator(
        game, limits, &preset == &defaultPreset ? nullptr : defaultPreset.GetEmitIterator(game, limits, nullptr));
}

const IEmitPreset* SpawnerCellObject::AssignedPreset() const {
    return configuration && Data().Mode == SpawnerMode::Preset ? configuration->GetEmitPreset(Data().PresetId)
                                                               : nullptr;
}

EmitPresetType SpawnerCellObject::PresetType() const {
    const IEmitPreset* preset = AssignedPreset();
    // Without an assigned preset, which includes each spawner in the mode PointOfBirth, the type
    // is Chance.
    return preset ? preset->Type() : EmitPresetType::Chance;
}

void SpawnerCellObject::FindLikelyObjects() {
    const IEmitPreset* preset = AssignedPreset();
    // Empty without an assigned preset, so a spawner in the mode PointOfBirth has no likely pieces
    // to show.
    likelyObjects = preset ? preset->GetLikelyObjects(MaxLikelyObjects) : IEmitPreset::Objects();
}

void SpawnerCellObject::OnConfigurationChanged() {
    // Before the signal, so that listeners who read LikelyObjects() get the new list.
    FindLikelyObjects();
    ConfigurationChanged.Raise();
}

void SpawnerCellObject::ChangeData(std::shared_ptr<SpawnerCellObjectData> newData) {
    // Compared before UpdateData(), after which Data() would no longer give the old values.
    const bool looksDifferent = newData->PresetId != Data().PresetId || newData->Visible != Data().Visible;
    UpdateData(std::move(newData));
    if (looksDifferent) OnConfigurationChanged();
}

void SpawnerCellObject::AddState(StateDigest& digest) const {
    // Both parts decide what the spawner does next: the flag steers the stability lock, the
    // iterator the coming pieces. Before the first piece there is only the flag.
    digest.Add(isDry);
    if (emitIterator) emitIterator->AddState(digest);
}

void SpawnerCellObjectFeature::CheckObjectState(const SpawnerCellObject& spawner, ProblemList& reporter) const {
    const CellPosition position = spawner.Owner()->Position();
    // AssignedPreset() is also null in the mode PointOfBirth, where that is normal, so the mode is
    // checked first.
    if (spawner.Data().Mode == SpawnerMode::Preset && !spawner.AssignedPreset())
        reporter.Error("Spawner([" + std::to_string(position.X) + "," + std::to_string(position.Y) +
                       "]) has no preset!");
}

namespace {

/// Editor tool: places spawners, and assigns one of the level's presets to them.
class SpawnerCellObjectFeatureControl final : public GeneralCellObjectFeatureControl<SpawnerCellObjectData> {
public:
    SpawnerCellObjectFeatureControl(Game& game, const EntityTypeId& kind, SpawnerMode mode, std::string hint)
        : GeneralCellObjectFeatureControl(
              kind, std::make_shared<SpawnerCellObjectData>(mode, "", true), std::move(hint),
              [](auto&) { return std::make_shared<SpawnerCellObjectData>(SpawnerMode::Preset, "", true); },
              [](auto& data) {
                  // Turns a spawner with a preset into a point of birth. Null for one that is a
                  // point of birth already.
                  return data.Mode == SpawnerMode::PointOfBirth
                             ? nullptr
                             : std::make_shared<SpawnerCellObjectData>(SpawnerMode::PointOfBirth, "", true);
              }),
          game(game), kind(kind) {}

    std::shared_ptr<AbstractData::IValue> GetConfiguration(CellPosition position) override {
        Cell* cell = game.Board().GetCell(position);
        const SpawnerCellObject* spawner = cell ? FindWithPreset(*cell) : nullptr;
        if (!spawner) return nullptr;
        return PresetChoice(Configuration(), "Spawner", spawner->Data().PresetId);
    }

    // Steps to the next preset and wraps around. With three presets, the second has index 2, which
    // picks the third at position 2; the third has index 3, equal to the count, and leads back to
    // position 0. A spawner without a preset gets the first one.
    bool Modify(Cell& cell, const ICellActionArgument& argument) override {
        SpawnerCellObject* spawner = FindWithPreset(cell);
        if (!spawner || !dynamic_cast<const FastConfigurateCellAction*>(&argument)) return false;
        const std::string& current = spawner->Data().PresetId;
        // The index is counted from 1, so it is that of the next preset, counted from 0.
        const int next = current.empty() ? 0 : Configuration().GetEmitPresetIndex(current);
        const int count = static_cast<int>(Presets().size());
        if (next < 0 || count == 0) return false;
        AssignPreset(*spawner, *Presets()[static_cast<std::size_t>(next == count ? 0 : next)]);
        return true;
    }

    bool SetConfiguration(Cell& cell, const std::shared_ptr<AbstractData::IValue>& value) override {
        SpawnerCellObject* spawner = FindWithPreset(cell);
        const IEmitPreset* preset = spawner ? ChosenPreset(Configuration(), value) : nullptr;
        if (preset) AssignPreset(*spawner, *preset);
        // True only if a spawner was found and the value named a preset, that is, if something was
        // assigned.
        return preset;
    }

private:
    SpawnerCellObject* FindWithPreset(Cell& cell) const {
        auto* spawner = cell.FindCellObject<SpawnerCellObject>(kind);
        // Points of birth are treated as not found, so configuring never touches them.
        return spawner && spawner->Data().Mode == SpawnerMode::Preset ? spawner : nullptr;
    }

    const IGlobalEmitConfigureBoardComponent& Configuration() const {
        return *game.Board().GetComponent<IGlobalEmitConfigureBoardComponent>();
    }
    const std::vector<std::shared_ptr<IEmitPreset>>& Presets() const { return Configuration().Presets(); }

    static void AssignPreset(SpawnerCellObject& spawner, const IEmitPreset& preset) {
        // The mode is kept, while the visibility comes from the preset. ChangeData() compares this
        // new object with the old data to see whether the preview must be renewed.
        spawner.ChangeData(std::make_shared<SpawnerCellObjectData>(spawner.Data().Mode, preset.Id, preset.Visible));
    }

    Game& game;
    const EntityTypeId kind;
};

} // namespace

// Both tools work on the same entity type and differ in the mode of the spawners they place and in
// their hint.
std::vector<std::shared_ptr<ICellObjectActions>> SpawnerCellObjectFeature::GetEditorActions(Game& game) const {
    return {std::make_shared<SpawnerCellObjectFeatureControl>(game, EntityType(), SpawnerMode::PointOfBirth,
                                                              "Точка рождения"),
            std::make_shared<SpawnerCellObjectFeatureControl>(game, EntityType(), SpawnerMode::Preset, "Генератор")};
}

} // namespace Puzzle::Match3
