/*
 * Repeats a recorded game as calls on a Puzzle::Game, and reads and writes the recording. A step
 * forwards one call, so invoking the steps of a ReplayHistory in order plays the game again. The
 * Serialize methods accept several file versions; once ReplayData has been read, settings found in
 * an older ReplayMeta are moved into the level, where RulesSettings() looks for them.
 */
#include "match3/tools/Replay.h"

#include "puzzle/data/LevelData.h"
#include "puzzle/game/Game.h"
#include "puzzle/game/GameRules.h"
#include "serializer/DataClasses.h"

#include <stdexcept>
#include <utility>

namespace Replays {

void StartStep::Invoke(Puzzle::Game& game) const { game.Start(); }
void StopStep::Invoke(Puzzle::Game& game) const { game.Stop(); }
void TickStep::Invoke(Puzzle::Game& game) const { game.Tick(dTime); }
void ActionStep::Invoke(Puzzle::Game& game) const {
    // Without a command nothing is called, but the step keeps its place, so step numbers don't
    // shift.
    if (command) game.Action(command);
}

void ReplayHistory::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    if (s.Version() > 1) throw std::runtime_error("Unexpected version: " + std::to_string(s.Version()));
    // Files of version 0 have no seed, so Seed keeps its default of 0.
    if (s.Version() == 1) s.Add(Seed);
    s.AddAny(Steps);
}

void ReplayMeta::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    if (s.Version() < 1 || s.Version() > 3) return;
    std::string dropped;
    // Version 1 begins with three strings that aren't kept. They must still be read, or the fields
    // below would get their values.
    for (int i = 0; i < 3 && s.Version() == 1; ++i) s.Add(dropped);
    s.AddAny(Name, Stamp, OriginalLevelId, AppVersion, Platform, SystemLanguage);
    if (s.IsWriter() || s.Version() == 1) return;
    try {
        s.Add(OldRulesSettings);
    } catch (const std::out_of_range&) { // files of version 2 may lack the settings
        if (s.Version() == 3) *this = {};
    }
}

static constexpr auto SettingsKey = "RulesSettings";

std::string ReplayData::RulesSettings() const {
    if (!LevelData || !LevelData->MetaData) return {};
    const auto found = LevelData->MetaData->Data.find(SettingsKey);
    if (found == LevelData->MetaData->Data.end()) return {};
    const auto* item = dynamic_cast<const Puzzle::MetaDataStringListItem*>(found->second.get());
    return item && !item->Value.empty() ? item->Value[0] : "";
}

void ReplayData::SetRulesSettings(std::string settings) {
    // LevelData must not be null here. Settings stored earlier under the same key are replaced.
    auto& metaData = LevelData->MetaData;
    if (!metaData) metaData = std::make_shared<Puzzle::MetaData>();
    metaData->Data[SettingsKey] = std::make_shared<Puzzle::MetaDataStringListItem>(std::vector{std::move(settings)});
}

void ReplayData::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    s.AddAny(ReplayMeta, LevelData, Rules, ReplayHistory);
    // Either part may be null after reading an incomplete file. The exchange empties the old
    // field, so the settings remain in one place only.
    if (!s.IsWriter() && ReplayMeta && LevelData && !ReplayMeta->OldRulesSettings.empty())
        SetRulesSettings(std::exchange(ReplayMeta->OldRulesSettings, {}));
}

void AddReplayClasses(OrderedSerializer::DataClasses& classes) {
    classes.Add<ReplayData, ReplayMeta, ReplayHistory, StartStep, StopStep, TickStep, ActionStep>();
}

} // namespace Replays
