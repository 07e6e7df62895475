/*
 * Forwards what the room asks for to the managers of sounds, quests, states, analytics and crafts.
 * Its only state of its own is the input locks, each of which lives as long as its entry in the
 * map.
 */
#include "meta/home/HomeRoomHost.h"

#include "app/analytics/Analytics.h"
#include "meta/GameSounds.h"
#include "meta/MainManager.h"
#include "meta/crafts/QuonManager.h"
#include "meta/quests/MetagameManager.h"
#include "ui/frames/UiManager.h"
#include "ui/states/GameStateManager.h"

namespace Dodi {

IRoomSoundManager* HomeRoomHost::Sounds() { return &game.sounds; }

// Any voice other than Setup plays the one for a finished room.
void HomeRoomHost::PlayVoiceOver(VoiceOver voice) {
    game.sounds.PlayVoiceOver(voice == VoiceOver::Setup ? &VoiceOverConfig::setup : &VoiceOverConfig::roomFinish);
}

bool HomeRoomHost::IsRoomCompleted() { return game.meta.Quests().IsRoomComplete(); }
bool HomeRoomHost::IsDesigning() { return game.states.State() == GameState::Design; }

// A holder has at most one lock: disabling twice keeps the first, and a single enabling removes
// it. Locks of other holders stay, and enabling without a lock does nothing.
void HomeRoomHost::SetInputEnabled(const Engine::Component& holder, bool enabled) {
    const std::int32_t id = holder.Id();
    if (enabled)
        inputLocks.erase(id);
    else
        inputLocks.try_emplace(id, game.ui, "Room" + std::to_string(id), InputManager::LockLevel::LockAllInput);
}

void HomeRoomHost::ReportUnpacking(const std::string& actionId, const std::string& resultId) {
    game.analytics.SendMetaEvent("minigame_unpack",
                                 game.analytics.WithCommonValues({{"action_id", actionId}, {"result_id", resultId}}));
}

void HomeRoomHost::GetSlotResources(const std::string& textureName, int count, const std::string& dataKey,
                                    const OnCraftResults& onLoaded) {
    game.crafts.GetSlotResources(textureName, count, dataKey, onLoaded);
}

void HomeRoomHost::UnloadTextures(const std::string& textureName, int count) {
    game.crafts.UnloadTextures(textureName, count);
}

} // namespace Dodi
