/*
 * Finds out the kind of a level by walking through the components of its stored board, and
 * remembers it by uid. Of() fills the cache when a level is first asked for, and Read() does the
 * work. A failed read is cached as well, so such a level isn't tried again until a change of the
 * levels empties the cache.
 */
#include "meta/match3/LevelKinds.h"

#include "engine/app/Log.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/objectives/LevelSettings.h"
#include "match3/rules/objectives/Objective.h"
#include "match3/screen/host/LevelPlayer.h"
#include "meta/match3/Campaign.h"
#include "puzzle/data/LevelData.h"
#include "puzzle/levels/LevelRepository.h"

#include <algorithm>
#include <stdexcept>

namespace Dodi {

LevelKinds::LevelKinds(Puzzle::Match3::LevelPlayer& levels, const Campaign& campaign)
    : levels(levels), campaign(campaign), levelChanges(levels.LevelsChanged.Subscribe([this] { cache.clear(); })) {}

LevelKind LevelKinds::Current() { return Of(campaign.CurrentLevelUid()); }

LevelKind LevelKinds::Of(const std::string& uid) {
    if (uid.empty()) return {};
    // Adds a default entry or finds the existing one in a single lookup, and only a new entry has
    // to be read.
    const auto [kind, isNew] = cache.try_emplace(uid);
    if (isNew) kind->second = Read(uid);
    return kind->second;
}

/// Reads the stored data of the board instead of building the board, which takes a good part of a frame.
LevelKind LevelKinds::Read(const std::string& uid) const {
    using namespace Puzzle::Match3;
    // Declared outside the guarded part, so that a level that isn't found still gives the default
    // kind.
    LevelKind kind;
    Engine::Guarded("reading the data of a level", [&] {
        const Puzzle::Level* level = levels.Levels().TryFindLevel(uid);
        const auto data = level ? level->Data() : nullptr;
        if (!data) throw std::invalid_argument("There is no level " + uid);
        // Applied only after the loop, because the components may come in either order: if the
        // goals came first, the settings would overwrite the type Bonus. The difficulty from the
        // settings is kept.
        bool isBonus = false;
        for (const auto& part : data->GameData->BoardData->BoardComponents) {
            if (const auto* settings = dynamic_cast<const LevelSettingsBoardComponentData*>(part.get()))
                kind = {settings->Difficulty, settings->Type};
            if (const auto* goals = dynamic_cast<const LevelObjectivesBoardComponentData*>(part.get()))
                isBonus = std::ranges::any_of(goals->ObjectivesToWin, [](const auto& goal) {
                    return dynamic_cast<const BonusLevelObjectiveData*>(goal.get()) != nullptr;
                });
        }
        if (isBonus) kind.type = LevelType::Bonus;
    });
    return kind;
}

} // namespace Dodi
