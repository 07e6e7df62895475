#include "meta/MainManager.h"

#include "app/configs/GameConfigs.h"
#include "app/storage/CommonStorage.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/scene/Scenes.h"
#include "meta/RegisterMeta.h"
#include "meta/home/StateSwitchers.h"
#include "rooms/RegisterRooms.h"
#include "rooms/config/RoomsData.h"
#include "sdk/device/TargetSettings.h"
#include "ui/RegisterUi.h"

#include <algorithm>
#include <utility>

namespace Dodi {

using Engine::App;
using Modules::General::TargetSettings;

namespace {

/// Stays until the end. What was not shipped has the values of its class.
template <class T>
const T& Shipped(const char* address) {
    static const T standard;
    const auto config = App().content.Load<T>(address);
    return config ? *config : standard;
}

/// All that the server may change. Each part of the game has its own folder.
auto LoadRemoteConfigs() {
    std::vector<std::shared_ptr<ZephOnline::BaseFeatureRemoteConfig>> all;
    for (const char* folder : {"meta", "rooms", "features"})
        std::ranges::copy(App().content.LoadAll<ZephOnline::BaseFeatureRemoteConfig>(folder), std::back_inserter(all));
    return all;
}

} // namespace

void MainManager::Register(Engine::Content& content) {
    Puzzle::Match3::Match3Service::Register(content);
    RegisterUi(content);
    RegisterRooms(content);
    RegisterMeta(content);
}

MainManager::SavedGame::SavedGame(const FeatureSet& featureSet)
    : StorageManager(SaveFile(App().settings.dataFolder + "/storage.json", TargetSettings::Instance().saveKey)) {
    RegisterAllStorageTypes(*this);
    if (featureSet.registerStorageTypes) featureSet.registerStorageTypes(*this);
    Load();
    CommonSavedData::Prepare(TargetSettings::Instance().versionName);
}

MainManager::MainManager(Modules::Sound::SoundManager& soundManager, const FeatureSet& featureSet)
    : configs(LoadRemoteConfigs()), data(Shipped<BaseDataConfig>("meta/BaseDataConfig")), storage(featureSet),
      time(false), soundManager(soundManager),
      currencies(consumables, data.SoftCurrencyDefault, data.HardCurrencyDefault),
      lives(now, consumables, data.LivesRestoreTime),
      boosters(
          Shipped<BoostersSettings>("meta/BoostersSettings"), [this] { return progress.GetMainBranchLevelNumber(); },
          now, consumables),
      winStreak(Shipped<WinStreakConfig>("meta/WinStreakConfig"), progress, analytics,
                data.LevelThatActivatesWinstreakEvents),
      match3({currencies, lives, boosters, multiplier, progress, winStreak, features, settings, analytics,
              levels.Levels(), now},
             Shipped<Match3MetaConfig>("meta/Match3MetaConfig")),
      meta({currencies, progress, analytics}, RoomsData::Instance(),
           Shipped<QuestTaskDataConfig>("meta/QuestTaskDataConfig")),
      ui(UiManager::Create(nullptr, sounds)) {
    states.AddSwitcher<GameStateSwitcher>(GameState::Initializing);
    states.AddSwitcher<DesignStateSwitcher>(GameState::Design, *this);
    states.AddSwitcher<Match3StateSwitcher>(GameState::Match3, *this);
    states.AddSwitcher<QuonStateSwitcher>(GameState::Quon, *this);

    soundManager.SetSoundEnabled(settings.IsSoundActive());
    soundManager.SetMusicEnabled(settings.IsMusicActive());
    events += settings.OnSoundActiveChanged.Subscribe([&](bool isOn) { soundManager.SetSoundEnabled(isOn); });
    events += settings.OnMusicActiveChanged.Subscribe([&](bool isOn) { soundManager.SetMusicEnabled(isOn); });
    if (featureSet.addFeatures) featureSet.addFeatures(*this);
    if (std::exchange(storage.GetOrCreateItem<CommonStorage>().SkipFirstLaunchNotification, false))
        storage.MarkForSaving<CommonStorage>();
    else
        notifications.Initialize();

    events += App().Paused.Subscribe([this] {
        storage.GetOrCreateItem<CommonStorage>().LastSessionEndDate = now();
        storage.MarkForSaving<CommonStorage>();
        storage.Flush();
    });
    events += states.GameStateSwitched.Subscribe([this](GameState from, GameState to) {
        const int level = progress.GetActiveBranchLevelNumber();
        analytics.SendEvent("change_screen", Engine::Json::Object({{"lvl_nm", level},
                                                                   {"lvl_uid", match3.GetLevelUid(level)},
                                                                   {"from_screen", Base::NameOf(from)},
                                                                   {"to_screen", Base::NameOf(to)}}));
    });
}

MainManager::~MainManager() { levels.Stop(); } // while its host is there

void MainManager::Start() {
    App().scenes.routines.Start([this]() -> Engine::Routine {
        co_await transitions.Show("QuonLogo", 0);
        states.SwitchToState(GameState::Initializing);
        co_await Engine::While([this] { return states.IsStateSwitching(); });
        states.SwitchToState(GameState::Design, {}, [this] {
            storage.GetOrCreateItem<CommonStorage>().HasProgress = true;
            storage.MarkForSaving<CommonStorage>();
        });
    });
}

} // namespace Dodi
