#include "match3/tools/Replay.h"

#include "puzzle/data/LevelData.h"
#include "puzzle/game/Game.h"
#include "puzzle/game/GameRules.h"
#include "serializer/DataClasses.h"

#include <stdexcept>

namespace Replays {

void StartStep::Invoke(Puzzle::Game& game) const { game.Start(); }
void StopStep::Invoke(Puzzle::Game& game) const { game.Stop(); }
void TickStep::Invoke(Puzzle::Game& game) const { game.Tick(dTime); }
void ActionStep::Invoke(Puzzle::Game& game) const {
    if (command) game.Action(command);
}

void ReplayHistory::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    if (s.Version() > 1) throw std::runtime_error("Unexpected version: " + std::to_string(s.Version()));
    if (s.Version() == 1) s.Add(Seed);
    s.AddAny(Steps);
}

void ReplayMeta::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    if (s.Version() < 1 || s.Version() > 3) return;
    std::string dropped;
    for (int i = 0; i < 3 && s.Version() == 1; ++i) s.Add(dropped);
    s.AddAny(Name, Stamp, OriginalLevelId, AppVersion, Platform, SystemLanguage);
    if (s.Version() == 1) return;
    try {
        s.Add(RulesSettings);
    } catch (const std::out_of_range&) {
        RulesSettings.clear(); // the file has none
    }
}

void ReplayData::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    s.AddAny(ReplayMeta, LevelData, Rules, ReplayHistory);
}

void AddReplayClasses(OrderedSerializer::DataClasses& classes) {
    classes.Add<ReplayData, ReplayMeta, ReplayHistory, StartStep, StopStep, TickStep, ActionStep>();
}

} // namespace Replays
