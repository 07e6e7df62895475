#pragma once

#include "engine/content/AssetLoad.h"
#include "features/GameFeature.h"

namespace Dodi {

class CleaningWindow;
enum class RoomType : std::int32_t;

/// How dirty a room gets.
struct RoomSettings {
    Engine::AssetLink<Engine::Sprite> DirtSpriteRef;
    std::int32_t HardCurrencyReward = 0; // for cleaning it
    void Describe(Base::Fields& f) { FIELDS(f, DirtSpriteRef, HardCurrencyReward); }
};

struct RoomSettingsPair {
    RoomType RoomId{};
    Dodi::RoomSettings RoomSettings;
    void Describe(Base::Fields& f);
};

class CleaningUpMinigameConfig final : public RemoteConfigForControllerWithInstance<CleaningUpMinigameConfig> {
public:
    std::string minigame = "CleaningWindow";              // the frame in which he wipes
    std::vector<RoomSettingsPair> roomDirtSpritePairs;    // other rooms never get dusty
    std::int32_t OfflineMinutesDurationStartMinigame = 0; // between two cleanings
    float ProgressToFinish = 1;
    float TutorialInactiveInterval = 5; // seconds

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

/// The room gets dusty while the player is away. He wipes it clean when he is back, and is paid for it.
class RoomCleaningUpMinigameController final : public GameFeature<CleaningUpMinigameConfig, CleaningUpMinigameStorage>,
                                               public IEnterMetaShowChainHandler,
                                               public IPauseHandler {
public:
    RoomCleaningUpMinigameController(MainManager& game, const CleaningUpMinigameConfig& config)
        : GameFeature("RoomCleaningUpMinigameController", game, config) {}

    /// After all others, and only when they had nothing to show.
    int GetPriority() const override { return std::numeric_limits<int>::min(); }
    bool IsNeedLockInputBeforeShowChain() const override { return false; }
    void Show(GameState from, Engine::Completion<Shown> done) override;
    void OnApplicationPause(bool isPaused, GameState gameState, bool isNothingHappens) override;

private:
    /// There is dust, and it is time.
    bool CanLaunch() const;
    const RoomSettings* DustOfRoom() const;
    Base::DateTime LastCleaning() const;
    void Clean(Engine::Completion<Shown> done);
    void Cleaned(CleaningWindow& window, int coins, std::function<void(Shown)> done);

    bool isLaunched = false;
};

} // namespace Dodi
