#pragma once

#include "engine/content/Json.h"
#include "meta/crafts/CraftedThings.h"
#include "rooms/RoomHost.h"

namespace Modules::Sound {
class SoundManager;
}
namespace QuonMinigames {
class QuonEnvironment;
}

namespace Dodi {

class Analytics;
class SettingsManager;
enum class QuonEnumGames : std::int32_t;
struct QuestActionData;

/// Lets the player make things for his rooms.
class QuonManager final {
public:
    /// `isCovered`: whether what covers the way to a craft is still seen.
    QuonManager(Modules::Sound::SoundManager& sounds, const Analytics& analytics, SettingsManager& settings,
                std::function<bool()> isCovered);
    ~QuonManager();

    /// Whether the game has a craft in which this is made.
    static bool CanPlay(const QuestActionData& action);

    /// What analysts call the craft in which things of this kind are made.
    static std::string MinigameId(QuonEnumGames kind);
    /// The config of the craft: "minigames/" and this.
    static std::string MinigameName(QuonEnumGames kind);

    struct Run {
        /// False: it could not be loaded, and nothing else will come.
        std::function<void(bool)> onGameLoaded;
        std::function<void(std::function<void()> goOn)> onWantsToClose;
        /// Whether something was made. It has been kept.
        std::function<void(bool)> onGameClosed;
        /// Between levels, for a reward: the player may leave, but skips nothing, and looks at his work for as long as
        /// he likes. What a quest wants has to be made, and is praised.
        bool isInCore = false;
        /// It is the first thing that the game shows.
        bool isFirstPlay = false;
        /// The player is still at his first level.
        bool isNewcomer = false;
    };
    /// While the player still thinks about it, so that he waits less; and when he does not want to.
    void Preload(const QuestActionData& action);
    void UnloadPreloaded(const QuestActionData& action);

    /// `events` is what all its events say.
    void StartGame(const QuestActionData& action, Engine::Json events, Run run);
    /// Takes away the scene of the one that was closed. False when it has gone already.
    bool DestroyLastMinigame();
    /// For developers: the one that is played begins anew.
    void DebugRestart();

    /// For the rooms.
    void GetSlotResources(const std::string& textureName, int count, const std::string& dataKey,
                          const RoomHost::CraftResults& onLoaded);
    void UnloadTextures(const std::string& textureName, int count) { things.UnloadPictures(textureName, count); }

private:
    const Analytics& analytics;
    CraftedThings things;
    Engine::Json eventValues;
    std::function<void()> destroyLast;
    const std::unique_ptr<QuonMinigames::QuonEnvironment> environment;
};

} // namespace Dodi
