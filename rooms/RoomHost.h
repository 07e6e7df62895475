#pragma once

#include "engine/scene/Component.h"
#include "sdk/sound/SoundConfig.h"

#include <map>
#include <string>
#include <vector>

namespace Dodi {

struct SpritePair;

/// Plays what is heard in the rooms.
class IRoomSoundManager {
public:
    virtual ~IRoomSoundManager() = default;
    /// In place of the music that plays; an empty name is silence.
    virtual void PlayMusic(const std::string& sound, float transitionTime) = 0;
    /// The callback comes at the end of the sound, and not for one that cannot be played.
    virtual void Play(const std::string& sound, std::function<void()> onFinish = {}) = 0;
    virtual void AddSoundList(std::shared_ptr<Modules::Sound::InterchangeableSoundConfigsHolder> sounds) = 0;
    virtual void RemoveSoundList(const std::shared_ptr<Modules::Sound::InterchangeableSoundConfigsHolder>& sounds) = 0;
};

/// What the rooms ask of the game around them. The answers that stand here are those of a room that is on its own.
class RoomHost {
public:
    enum class VoiceOver { Setup, RoomFinish };
    using CraftResults = std::function<void(const std::vector<SpritePair>&, const std::map<std::string, std::string>&)>;

    virtual ~RoomHost() = default;
    /// None: nothing is heard.
    virtual IRoomSoundManager* Sounds() { return nullptr; }
    virtual void PlayVoiceOver(VoiceOver) {}
    /// Whether all quests of the current room are done.
    virtual bool IsRoomCompleted() { return false; }
    /// The player is in the room, and not in a level or a craft.
    virtual bool IsDesigning() { return true; }
    /// The screens over the room take no touches while somebody holds them.
    virtual void SetInputEnabled(const Engine::Component& /*holder*/, bool /*enabled*/) {}

    /// A step of unpacking a box has begun: its kind, and what comes of it.
    virtual void ReportUnpacking(const std::string& /*actionId*/, const std::string& /*resultId*/) {}

    /// What the player has made in a craft: so many pairs of pictures, and what he has chosen.
    virtual void GetSlotResources(const std::string& /*textureName*/, int /*count*/, const std::string& /*dataKey*/,
                                  const CraftResults& onLoaded);
    virtual void UnloadTextures(const std::string& /*textureName*/, int /*count*/) {}
};

} // namespace Dodi
