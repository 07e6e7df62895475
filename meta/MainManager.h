#pragma once

#include "app/analytics/AnalyticEventsConfig.h"
#include "app/analytics/TutorialAnalytics.h"
#include "app/device/MemoryUsage.h"
#include "app/downloads/AssetManager.h"
#include "app/economy/BoostersManager.h"
#include "app/economy/Currencies.h"
#include "app/economy/LivesManager.h"
#include "app/economy/MultiplierManager.h"
#include "app/economy/RewardEnroller.h"
#include "app/features/FeaturesManager.h"
#include "app/log/LogTransmitter.h"
#include "app/network/GeoManager.h"
#include "app/notifications/PushNotifications.h"
#include "app/settings/SettingsManager.h"
#include "app/storage/StorageManager.h"
#include "app/time/TimeCheckManager.h"
#include "engine/time/Routine.h"
#include "match3/screen/host/LevelPlayer.h"
#include "meta/GameSounds.h"
#include "meta/account/AccountSwitch.h"
#include "meta/account/DeleteAccountMediator.h"
#include "meta/account/HelpshiftManager.h"
#include "meta/account/TechnicalUiManager.h"
#include "meta/account/ZephOnlineManager.h"
#include "meta/analytics/PlayerAnalytics.h"
#include "meta/crafts/QuonManager.h"
#include "meta/home/DeepLinkHandler.h"
#include "meta/home/LivesSale.h"
#include "meta/match3/DodiMetaGame.h"
#include "meta/match3/LevelVariables.h"
#include "meta/quests/MetagameManager.h"
#include "meta/start/GameStart.h"
#include "online/configs/RemoteFeaturesContainer.h"
#include "ui/shop/BankWindowController.h"
#include "ui/states/GameSessionManager.h"
#include "ui/states/GameStateManager.h"
#include "ui/transitions/Transitions.h"

namespace Dodi {

class BaseDataConfig;
class Home;
class MainManager;

/// The events, offers and competitions of the game. Each has records in the save and a controller.
struct FeatureSet {
    std::function<void(StorageManager&)> registerStorageTypes;
    std::function<void(MainManager&)> addFeatures;
};

/// The whole game: it makes all managers, in an order in which each finds those that it needs, and starts at home.
class MainManager final {
public:
    /// Tells the content of everything that the game may load. Before the first manager.
    static void Register(Engine::Content& content);

    explicit MainManager(Modules::Sound::SoundManager& soundManager, const FeatureSet& featureSet = {});
    MainManager(const MainManager&) = delete;
    ~MainManager();

    /// Shows the first picture, and goes on from there.
    void Start();
    /// The save and the configs are those that the player goes on with. He has not seen anything of the old ones.
    void DataArrived(bool isSaveReplaced);

private:
    /// As the player has left it.
    struct SavedGame final : StorageManager {
        explicit SavedGame(const FeatureSet& featureSet);
    };

public:
    LogTransmitter log;
    ZephOnline::RemoteFeaturesContainer configs;
    const BaseDataConfig& data;
    Analytics analytics;
    InternetManager internet;
    AssetManager assets{internet, analytics};
    SavedGame storage;
    TimeCheckManager time;
    CheckedTime now = [this] { return time.TimeChecker().CheckedDateUtc(); };
    SettingsManager settings;
    Modules::Sound::SoundManager& soundManager;
    GameSounds sounds{soundManager};
    AnalyticsRouting analyticsRouting;
    TutorialAnalytics tutorialSteps;

    Consumables consumables;
    Currencies currencies;
    LivesManager lives;
    Match3Progress progress;
    BoostersManager boosters;
    MultiplierManager multiplier{now};
    RewardEnroller rewards{currencies, lives, boosters, multiplier};
    FeaturesManager features{progress, assets, IsHighQualityDevice()};
    PushNotificationsManager notifications{lives, features};
    WinStreakManager winStreak;

    Puzzle::Match3::LevelPlayer levels{soundManager, Puzzle::Match3::LevelPlayer::Covers::OfTheHost};
    DodiMetaGame match3;
    MetagameManager meta;
    QuonManager crafts{soundManager, analytics};

    UiManager& ui;
    Shop shop;
    LevelVariables levelVariables{shop.variables, progress, [this](int level) { return DifficultyOf(level); }};
    BankWindowController bank{ui, shop, currencies, features};
    Transitions transitions{sounds};
    MemoryUsageManager memory{
        [this] { return states.State() != GameState::Design || !states.IsNothingHappensInCurrentState(true); }};
    GameStateManager states{features, transitions, memory};
    GameSessionManager sessions{states, now};

    MetaLowpassManager musicSteps;

    GeoManager geo{internet, storage};
    TechnicalUiManager technicalWindows{*ui.UiInput};
    ZephOnlineManager online;
    DeleteAccountMediator accountDeletion{online, storage, technicalWindows, internet, analytics};
    AccountSwitch account{*this};
    HelpshiftManager support{online, storage, progress, [this](int level) { return match3.GetLevelUid(level); }};

    LivesSale livesSale{*this};
    PlayerAnalytics playerAnalytics{*this};

    /// Null while the player is somewhere else.
    Home* CurrentHome = nullptr;

private:
    /// None where the levels end.
    std::optional<LevelDifficulty> DifficultyOf(int levelNumber);

    void LoadNextRoom();
    void LookForLevels();
    void TellLevelNumber() const;
    void ApplySettings();
    /// The player turns to something else, or back; that may be told twice.
    void HandlePause(bool isNowPaused);
    /// How long, and how far, he has played: when he turns to something else, and when he leaves.
    void SendLeaving(const char* event) const;

    const std::function<void(MainManager&)> addFeatures;
    GameStart start{*this};
    DeepLinkHandler links{*this};
    std::map<std::string, LevelDifficulty> difficulties; // by level
    bool isPaused = false;
    Engine::RoutineHandle updating;
    Base::Connections events;
};

} // namespace Dodi
