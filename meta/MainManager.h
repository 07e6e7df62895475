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

/// The events, offers and competitions of the game. Each has records in the save and a controller.
struct FeatureSet {
    std::function<void(StorageManager&)> registerStorageTypes;
    std::function<void(MainManager&)> addFeatures;
};

/// The whole game: it makes all managers, in an order in which each finds those that it needs, and starts at home.
/// Whoever uses one of them includes its header.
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
    struct Guides;
    const std::unique_ptr<Guides> guides;

public:
    AccountSwitch& account;
    LivesSale& livesSale;
    PlayerAnalytics& playerAnalytics;

    /// Null while the player is somewhere else, also when he looks at another room.
    Home* CurrentHome = nullptr;

private:
    void TellLevelNumber() const;

    const std::function<void(MainManager&)> addFeatures;
    Engine::OwnRoutine updating;
    Base::Connections events;
};

} // namespace Dodi
