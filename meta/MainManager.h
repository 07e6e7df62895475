#pragma once

#include "app/time/CheckedTime.h"
#include "base/Function.h"
#include "base/Signal.h"
#include "engine/time/OwnRoutine.h"

#include <memory>

namespace Engine {
class Content;
}
namespace Modules::Sound {
class SoundManager;
}
namespace Puzzle::Match3 {
class LevelPlayer;
}
namespace ZephOnline {
class RemoteFeaturesContainer;
}

namespace Dodi {

class AccountSwitch;
class Analytics;
class AssetManager;
class BankWindowController;
class BaseDataConfig;
class BoostersManager;
class Campaign;
class Consumables;
class Currencies;
class DeleteAccountMediator;
class DodiMetaGame;
class FeaturesManager;
class GameSessionManager;
class GameSounds;
class GameStateManager;
class GeoManager;
class Home;
class InternetManager;
class LevelKinds;
class LevelRewards;
class LivesManager;
class LivesSale;
class MainManager;
class Match3Progress;
class MemoryUsageManager;
class MetagameManager;
class MultiplierManager;
class PlayerAnalytics;
class PushNotificationsManager;
class QuonManager;
class RewardEnroller;
class SettingsManager;
class Shop;
class StorageManager;
class TechnicalUiManager;
class TimeCheckManager;
class Transitions;
class TutorialAnalytics;
class UiManager;
class WinStreakManager;
class ZephOnlineManager;

/// Adds the events, offers and competitions to the game: first their records to the save, later their controllers.
struct FeatureSet {
    std::function<void(StorageManager&)> registerStorageTypes;
    std::function<void(MainManager&)> addFeatures;
};

/// Creates and owns all managers of the game, in the order in which they depend on each other, and gives access to
/// them. Their headers have to be included where they are used.
class MainManager final {
public:
    /// Registers everything that the game may load with the content. Must be called before a MainManager is created.
    static void Register(Engine::Content& content);

    explicit MainManager(Modules::Sound::SoundManager& soundManager, const FeatureSet& featureSet = {});
    MainManager(const MainManager&) = delete;
    ~MainManager();

    /// Shows the loading screen and starts the game.
    void Start();
    /// Called when the player's save and configs are final, after the server has been asked: creates the features and
    /// updates what depends on the player's data. `isSaveReplaced` is true if the save came from the server.
    void DataArrived(bool isSaveReplaced);

private:
    struct Managers;
    const std::unique_ptr<Managers> managers;

public:
    ZephOnline::RemoteFeaturesContainer& configs;
    const BaseDataConfig& data;
    Analytics& analytics;
    InternetManager& internet;
    AssetManager& assets;
    StorageManager& storage;
    TimeCheckManager& time;
    const CheckedTime& now;
    SettingsManager& settings;
    Modules::Sound::SoundManager& soundManager;
    GameSounds& sounds;
    TutorialAnalytics& tutorialSteps;

    Consumables& consumables;
    Currencies& currencies;
    LivesManager& lives;
    Match3Progress& progress;
    BoostersManager& boosters;
    MultiplierManager& multiplier;
    RewardEnroller& rewards;
    FeaturesManager& features;
    PushNotificationsManager& notifications;
    WinStreakManager& winStreak;

    Puzzle::Match3::LevelPlayer& levels;
    Campaign& campaign;
    LevelKinds& levelKinds;
    const LevelRewards& levelRewards;
    DodiMetaGame& match3;
    MetagameManager& meta;
    QuonManager& crafts;

    UiManager& ui;
    Shop& shop;
    BankWindowController& bank;
    Transitions& transitions;
    MemoryUsageManager& memory;
    GameStateManager& states;
    GameSessionManager& sessions;

    GeoManager& geo;
    TechnicalUiManager& technicalWindows;
    ZephOnlineManager& online;
    DeleteAccountMediator& accountDeletion;

private:
    struct LateManagers;
    const std::unique_ptr<LateManagers> lateManagers;

public:
    AccountSwitch& account;
    LivesSale& livesSale;
    PlayerAnalytics& playerAnalytics;

    /// Home screen of the current visit. Null unless the player is at home: during the start of the game, in levels and
    /// crafts, at the merge board, and while they look at another room.
    Home* CurrentHome = nullptr;

private:
    void ReportLevelNumber() const;

    const std::function<void(MainManager&)> addFeatures;
    Engine::OwnRoutine updating;
    Base::Connections events;
};

} // namespace Dodi
