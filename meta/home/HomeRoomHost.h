#pragma once

#include "rooms/RoomHost.h"
#include "ui/frames/InputManager.h"

#include <map>

namespace Dodi {

class MainManager;

/// Connects the room at home with the rest of the game: sounds, input, analytics and crafts.
class HomeRoomHost final : public RoomHost {
public:
    explicit HomeRoomHost(MainManager& game) : game(game) {}

    IRoomSoundManager* Sounds() override;
    void PlayVoiceOver(VoiceOver voice) override;
    bool IsRoomCompleted() override;
    bool IsDesigning() override;
    void SetInputEnabled(const Engine::Component& holder, bool enabled) override;
    void ReportUnpacking(const std::string& actionId, const std::string& resultId) override;
    void GetSlotResources(const std::string& textureName, int count, const std::string& dataKey,
                          const OnCraftResults& onLoaded) override;
    void UnloadTextures(const std::string& textureName, int count) override;

private:
    MainManager& game;
    std::map<std::int32_t, InputLock> inputLocks; // by the ids of their holders
};

} // namespace Dodi
