#pragma once

#include "engine/content/AssetLoad.h"
#include "engine/time/OwnRoutine.h"
#include "features/GameFeature.h"

namespace Dodi {

class CleaningWindow;
enum class RoomType : std::int32_t;

/// Dust of one room: its picture, and the coins for wiping it off.
struct RoomSettings {
    Engine::AssetLink<Engine::Sprite> DirtSpriteRef;
    std::int32_t HardCurrencyReward = 0; // coins
    void Describe(Base::Fields& f) { FIELDS(f, DirtSpriteRef, HardCurrencyReward); }
};

struct RoomSettingsPair {
    RoomType RoomId{};
    Dodi::RoomSettings RoomSettings;
    void Describe(Base::Fields& f);
};

class CleaningUpMinigameConfig final : public RemoteConfigForControllerWithInstance<CleaningUpMinigameConfig> {
public:
    std::string minigame = "CleaningWindow";              // name of the window
    std::vector<RoomSettingsPair> roomDirtSpritePairs;    // rooms that are not listed here never get dusty
    std::int32_t OfflineMinutesDurationStartMinigame = 0; // minutes between two cleanings
    float ProgressToFinish = 1;                           // fraction of the dust that has to be wiped off, from 0 to 1
    float TutorialInactiveInterval = 5; // seconds without a touch, after which the tutorial hand appears

    const RoomSettings* TryGetRoomSettings(RoomType roomId) const;
    void Describe(Base::Fields& f) override;
};

class CleaningUpMinigameStorage final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "CleaningUpMinigame";
    static constexpr int StorageVersion = 1;

    bool FirstLaunchTutorialShowed = false;
    Base::DateTime LastCleaningUpTime;

    void Describe(Base::Fields& f) override {
        f("FirstLaunchTutorialShowed", FirstLaunchTutorialShowed)("LastCleaningUpTime", LastCleaningUpTime);
    }
};

/// Minigame for players who come back after a while: the room is dusty, and they are paid for wiping it clean.
class RoomCleaningUpMinigameController final : public GameFeature<CleaningUpMinigameConfig, CleaningUpMinigameStorage>,
                                               public IEnterMetaHandler,
                                               public IEnterMetaShowChainHandler,
                                               public IPauseHandler {
public:
    RoomCleaningUpMinigameController(MainManager& game, const CleaningUpMinigameConfig& config)
        : GameFeature("RoomCleaningUpMinigameController", game, config) {}

    void EnterMeta(GameState from) override;
    /// Comes last in the show chain. Show() does something only after the start of the game, and only if no other
    /// feature has shown anything.
    int GetPriority() const override { return std::numeric_limits<int>::min(); }
    bool IsNeedLockInputBeforeShowChain() const override { return false; }
    void Show(GameState from, Engine::Completion<Shown> done) override;
    void OnApplicationPause(bool isPaused, GameState gameState, bool isNothingHappens) override;

private:
    /// Returns true if the last cleaning was long enough ago.
    bool IsDue() const;
    /// Returns true if the current room can get dusty and the last cleaning was long enough ago.
    bool CanLaunch() const;
    /// Moves the time of the last cleaning to now if the device's clock was ahead then.
    void CorrectLastCleaning();
    const RoomSettings* DustOfRoom() const;
    Base::DateTime LastCleaning() const;
    void Clean(Engine::Completion<Shown> done);
    /// Shows the dust, if there is any, as soon as it is known how long the player was away. Shows none if that takes
    /// too long, or if the player has begun something else by then.
    void CleanWhenTimeIsConfirmed();
    void Cleaned(CleaningWindow& window, int coins, std::function<void(Shown)> done);

    bool isLaunched = false; // the window is open, or the reward is being shown
    Engine::OwnRoutine returning;
};

} // namespace Dodi
