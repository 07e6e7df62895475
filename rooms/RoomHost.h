#pragma once

#include "engine/scene/Component.h"
#include "sdk/sound/SoundConfig.h"

#include <map>
#include <string>
#include <vector>

namespace Dodi {

struct SpritePair;

/// Plays the music and sounds of the rooms, by their names in the sound lists.
class IRoomSoundManager {
public:
    virtual ~IRoomSoundManager() = default;
    /// Replaces the current music; an empty name only stops it. `transitionTime` is in seconds.
    virtual void PlayMusic(const std::string& sound, float transitionTime) = 0;
    /// Calls `onFinish` at the end of the sound; never if there is no sound with this name.
    virtual void Play(const std::string& sound, std::function<void()> onFinish = {}) = 0;
    virtual void AddSoundList(std::shared_ptr<Modules::Sound::InterchangeableSoundConfigsHolder> sounds) = 0;
    virtual void RemoveSoundList(const std::shared_ptr<Modules::Sound::InterchangeableSoundConfigsHolder>& sounds) = 0;
};

/// Interface to the game around a room: sounds, quests, input and crafts. The defaults are for a room without a game,
/// as in tests.
class RoomHost {
public:
    enum class VoiceOver { Setup, RoomFinish };
    using OnCraftResults =
        std::function<void(const std::vector<SpritePair>&, const std::map<std::string, std::string>&)>;

    virtual ~RoomHost() = default;
    /// May return null; the room is silent then.
    virtual IRoomSoundManager* Sounds() { return nullptr; }
    virtual void PlayVoiceOver(VoiceOver) {}
    /// Whether all quests of the current room are done.
    virtual bool IsRoomCompleted() { return false; }
    /// Returns true while the player is in the room, and not in a level or a craft.
    virtual bool IsDesigning() { return true; }
    /// Blocks the player's input for as long as at least one holder has disabled it.
    virtual void SetInputEnabled(const Engine::Component& /*holder*/, bool /*enabled*/) {}

    /// Called when a step of unpacking a box begins, for analytics. `actionId` is the type of the step, `resultId` what
    /// it brings.
    virtual void ReportUnpacking(const std::string& /*actionId*/, const std::string& /*resultId*/) {}

    /// Calls `onLoaded` with what the player has made in a craft: up to `count` pictures with their shadows, and the
    /// choices made there. The two keys are those of the QuonVisualComponent that shows the result.
    virtual void GetSlotResources(const std::string& /*textureName*/, int /*count*/, const std::string& /*dataKey*/,
                                  const OnCraftResults& onLoaded);
    virtual void UnloadTextures(const std::string& /*textureName*/, int /*count*/) {}
};

} // namespace Dodi
