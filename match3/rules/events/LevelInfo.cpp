/*
 * Keeps a tally of equal objects on the board and a list of what its spawners are likely to
 * create. InitLevelInfoCache(), which StartLevelInfoCommand calls, counts the present objects and
 * then follows the board's signals to keep the tally current. The spawner list is built once and
 * doesn't follow later changes. Each part has its own signal, raised after the part has been
 * updated.
 */
#include "match3/rules/events/LevelInfo.h"

#include "base/Find.h"
#include "match3/rules/elements/Parameters.h"
#include "match3/rules/spawning/GlobalEmitConfigure.h"
#include "match3/rules/spawning/Spawner.h"

#include <algorithm>

namespace Puzzle::Match3 {

LevelCompletionReward ILevelInfoCheatBoardComponent::GetCurrentLevelCompletionReward() const {
    return Owner()->GetComponent<IMetaGameBoardComponent>()->CurrentLevelCompletionReward;
}

void ILevelInfoCheatBoardComponent::InitLevelInfoCache() {
    // A second run would count the present objects again and connect the handlers twice.
    if (isEnabled) return;
    isEnabled = true;
    Board& board = *Owner();
    for (const Cell& cell : board.AllCells())
        for (const ICellObject* object : cell.Objects()) Count(*object, 1);
    BoardCacheChanged.Raise();
    connections += board.CellObjectAdded.Subscribe([this](ICellObject& object) {
        Count(object, 1);
        BoardCacheChanged.Raise();
    });
    connections += board.CellObjectDestroyed.Subscribe([this](ICellObject& object) {
        Count(object, -1);
        BoardCacheChanged.Raise();
    });
    ListSpawnable();
    SpawnerCacheChanged.Raise();
}

void ILevelInfoCheatBoardComponent::Count(const ICellObject& object, int change) {
    const auto* layer = object.TryGetParameter<LayerFeatureParameter>();
    // Objects of the special layer are left out of the tally, both when they appear and when they
    // go.
    if (layer && layer->HasLayer(LayerType::Special)) return;
    const auto isSame = [&](const ObjectInfoData& info) { return info.ObjectData->Equals(&object.GetData()); };
    // Objects with equal records share one entry. It stays in the list with 0 when the last of
    // them goes, and the removal of an unlisted object adds no entry.
    const auto found = std::ranges::find_if(objects, isSame);
    if (found != objects.end())
        found->Count = std::max(found->Count + change, 0);
    else if (change > 0)
        objects.push_back({object.ShareData(), change});
}

void ILevelInfoCheatBoardComponent::ListSpawnable() {
    const auto& emit = *Owner()->GetComponent<IGlobalEmitConfigureBoardComponent>();
    std::vector<const IEmitPreset*> presets;
    for (const Cell& cell : Owner()->AllCells()) {
        const auto* spawner = cell.GetFirstObject<SpawnerCellObject>();
        if (!spawner) continue;
        // A spawner in the mode PointOfBirth uses the default preset, whatever its PresetId says.
        const IEmitPreset* preset = spawner->Data().Mode == SpawnerMode::PointOfBirth
                                        ? &emit.DefaultPreset()
                                        : emit.GetEmitPreset(spawner->Data().PresetId);
        // A preset shared by several spawners is listed once. Objects that two different presets
        // have in common are still appended for both.
        if (!preset || Base::Contains(presets, preset)) continue;
        presets.push_back(preset);
        const auto likely = preset->GetLikelyObjects();
        spawnable.insert(spawnable.end(), likely.begin(), likely.end());
    }
}

void StartLevelInfoCommand::Execute(Game& game) const {
    if (auto* info = game.Board().GetComponent<ILevelInfoCheatBoardComponent>()) info->InitLevelInfoCache();
}

} // namespace Puzzle::Match3
