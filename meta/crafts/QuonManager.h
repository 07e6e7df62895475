#pragma once

#include "engine/content/Json.h"
#include "meta/crafts/SavedCrafts.h"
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

/// Runs the crafts, in which the player makes objects for the rooms.
class QuonManager final {
public:
    /// `isCovered` returns true while the cover over the start of a craft can still be seen.
    QuonManager(Modules::Sound::SoundManager& sounds, const Analytics& analytics, SettingsManager& settings,
                std::function<bool()> isCovered);
    ~QuonManager();

    /// Returns true if the action is a craft.
    static bool CanPlay(const QuestActionData& action);

    /// Returns the name of the craft for analytics.
    static std::string MinigameId(QuonEnumGames kind);
    /// Returns the name of the craft's config in the folder "minigames".
    static std::string MinigameName(QuonEnumGames kind);
    /// Returns the name of the cover for the way into the craft.
    static std::string CoverOf(QuonEnumGames kind);
    /// Returns one kind of object for each craft.
    static std::vector<QuonEnumGames> Kinds();

    struct Run {
        /// Called with false if the craft can't be loaded. No other callback follows then.
        std::function<void(bool)> onGameLoaded;
        /// Called when the craft is about to end. It stays on the screen until `close` is called.
        std::function<void(std::function<void()> close)> onWantsToClose;
        /// Called with true if something was made. Its pictures may still be written: see IsSaving().
        std::function<void(bool)> onGameClosed;
        /// True for crafts between levels, which give a reward: the player may leave, but can't skip steps, and looks
        /// at the result as long as they like. In crafts for quests, the player can skip steps, but not leave, and is
        /// praised at the end. Repairs can always be skipped, but never left.
        bool isInCore = false;
        /// True if the craft is the first thing that a new player sees. If it is sculpting, no steps can be skipped.
        bool isFirstPlay = false;
        /// True while the player is still at the first level. Only then do experiments apply.
        bool isNewcomer = false;
    };
    /// Preload() loads a craft while the player still decides whether to play; UnloadPreloaded() frees it if they
    /// decline.
    void Preload(const QuestActionData& action);
    void UnloadPreloaded(const QuestActionData& action);

    /// `sharedValues` has the values that all analytics events of the craft share.
    void StartGame(const QuestActionData& action, Engine::Json sharedValues, Run run);
    /// True while the pictures of the last craft are being written, which takes a part of a second.
    bool IsSaving() const { return savedCrafts.IsWriting(); }
    /// Destroys the scene of the last craft. Returns false if that has been done already.
    bool DestroyLastMinigame();
    /// For developers: restarts the running craft.
    void DebugRestart();

    /// Passes the pictures and the player's choices to a room, at once.
    void GetSlotResources(const std::string& textureName, int count, const std::string& dataKey,
                          const RoomHost::OnCraftResults& onLoaded);
    void UnloadTextures(const std::string& textureName, int count) { savedCrafts.UnloadPictures(textureName, count); }

private:
    const Analytics& analytics;
    SavedCrafts savedCrafts;
    Engine::Json eventValues;
    std::function<void()> destroyLast;
    const std::unique_ptr<QuonMinigames::QuonEnvironment> environment;
};

} // namespace Dodi
