#include "meta/MainManager.h"

#include "app/configs/AbTestConfigs.h"
#include "app/configs/Environment.h"
#include "app/configs/GameConfigs.h"
#include "app/features/Hooks.h"
#include "app/storage/CommonStorage.h"
#include "app/storage/OldSave.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/files/Files.h"
#include "engine/scene/Scenes.h"
#include "engine/sound/Haptics.h"
#include "engine/time/Clock.h"
#include "match3/rules/objectives/LevelType.h"
#include "match3/session/levels/Match3LevelManager.h"
#include "meta/RegisterMeta.h"
#include "meta/home/LevelStart.h"
#include "meta/home/StateSwitchers.h"
#include "meta/match3/Match3SchemeTransitionsConfig.h"
#include "meta/screens/MetaScreen.h"
#include "puzzle/game/Game.h"
#include "rooms/RegisterRooms.h"
#include "rooms/config/RoomsData.h"
#include "sdk/device/TargetSettings.h"
#include "sdk/metrics/Monitoring.h"
#include "sdk/player/StatisticsManager.h"
#include "sdk/services/ServiceContainer.h"
#include "sdk/services/Services.h"
#include "ui/RegisterUi.h"

#include <algorithm>
#include <utility>

namespace Dodi {

using Engine::App;
using Modules::General::TargetSettings;
using Puzzle::Match3::DeployType;

namespace {

/// Stays until the end. What was not shipped has the values of its class.
template <class T>
const T& Lasting(const char* address) {
    static const T standard;
    const auto config = App().content.Load<T>(address);
    return config ? *config : standard;
}

/// All that the server may change. Each part of the game has its own folder.
auto LoadRemoteConfigs(bool hasFeatures) {
    std::vector<std::shared_ptr<ZephOnline::BaseFeatureRemoteConfig>> all;
    std::vector<const char*> folders{"meta", "rooms", "shop"};
    if (hasFeatures) folders.push_back("features");
    for (const char* folder : folders)
        std::ranges::copy(App().content.LoadAll<ZephOnline::BaseFeatureRemoteConfig>(folder), std::back_inserter(all));
    return all;
}

/// The first versions of the game had another file. Once there is a save, it must not come back.
void LoadSave(StorageManager& storage) {
    const std::string path = App().settings.dataFolder + "/save.json";
    const bool isThere = storage.Load();
    const auto first = Engine::Files::Read(path);
    if (first && (isThere || (MigrateOldSave(storage, *first) && storage.Save()))) Engine::Files::Delete(path);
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
    LoadSave(*this);
    CommonSavedData::Prepare(TargetSettings::Instance().versionName);
}

MainManager::MainManager(Modules::Sound::SoundManager& soundManager, const FeatureSet& featureSet)
    : configs(LoadRemoteConfigs(bool(featureSet.addFeatures))), data(Lasting<BaseDataConfig>("meta/BaseDataConfig")),
      storage(featureSet), time(internet, Environment::Settings().isCheatPanelEnabled), soundManager(soundManager),
      analyticsRouting(analytics, Lasting<AnalyticEventsConfig>("meta/AnalyticEventsConfig")),
      tutorialSteps(analytics, settings, Lasting<TutorialEventsConfig>("meta/TutorialEventsConfig")),
      currencies(consumables, data), lives(now, consumables, data),
      boosters(
          Lasting<BoostersSettings>("meta/BoostersSettings"), [this] { return progress.GetMainBranchLevelNumber(); },
          now, consumables),
      winStreak(Lasting<WinStreakConfig>("meta/WinStreakConfig"), data, progress, analytics),
      match3({currencies, lives, boosters, multiplier, progress, winStreak, features, settings, analytics,
              levels.Levels(), now},
             Lasting<Match3MetaConfig>("meta/Match3MetaConfig")),
      meta({currencies, analytics}, RoomsData::Instance(), Lasting<QuestTaskDataConfig>("meta/QuestTaskDataConfig")),
      ui(UiManager::Create(nullptr, sounds)), shop({storage, analytics, consumables, currencies, lives, rewards, now,
                                                    [this] { return progress.GetMainBranchLevelNumber(); }}),
      musicSteps(App().content.Load<MetaLowpassSettings>("meta/MetaLowpassSettings"), ui, sounds),
      online({storage, configs, currencies, progress, analytics, technicalWindows,
              [this] { return states.State() == GameState::Match3 || states.State() == GameState::Quon; }}),
      addFeatures(featureSet.addFeatures) {
    multiplier.FindCollections = [this] {
        std::vector<std::shared_ptr<Engine::Sprite>> icons;
        for (const auto* feature : features.GetActiveFeatures<IMultiplierBonusIconProvider>())
            if (auto icon = feature->CollectionItemIcon()) icons.push_back(std::move(icon));
        return icons;
    };
    Modules::General::Services::Container().AddSingletonService<IMultiplierTooltipContextProvider>(multiplier);
    analytics.ActiveLevel = [this] { return progress.GetActiveBranchLevelNumber(); };
    analytics.LevelUid = [this](int level) { return match3.GetLevelUid(level); };
    shop.bank.UpdateCurrentSegment(); // now all conditions can be checked
    shop.ads.OutOfMoveCount = [this] { return match3.OutOfMoveCount(); };
    shop.ads.PlayerNumbers[PlacementStartReason::RoomNumber] = [this] { return meta.CurrentRoomIndex(); };
    match3.FindLevelType = [this] {
        const std::string uid = match3.GetLevelUid(progress.GetActiveBranchLevelNumber());
        return uid.empty() ? Puzzle::Match3::LevelType::Common : KindOfLevel(*this, uid).type;
    };
    match3.SellLives = [this] { livesSale.ShowWindow([this] { ui.Windows->Hide(); }); };
    notifications.AdsCooldownTimeLeft = [this](const std::string& placement) {
        const auto left = shop.ads.TryGetAdsCooldownTimeLeft(placement);
        const bool isWaiting = left && *left > Base::TimeSpan() && shop.ads.IsAdsAvailableByStartReason(placement);
        return isWaiting ? left : std::nullopt;
    };
    match3.OpenBank = [this](int wanted, const std::function<void()>& closed) {
        const auto goBack = [this, wanted](PurchaseResult result) {
            const auto* window = ui.Windows->Served();
            const bool isEnough = wanted > 0 && currencies.GetHardCurrency() >= wanted;
            if (result != PurchaseResult::Success || !isEnough || !window || window->Type() != "BankScreen") return;
            ui.Windows->Hide();
        };
        bank.ShowBankWindow(wanted == 0, ShowingQueueType::OutOfQueue, goBack, closed);
    };

    states.ChooseTransition = [this](GameState from, GameState to) -> std::string {
        const auto* covers = Match3SchemeTransitionsConfig::Instance();
        const bool isLevel = to == GameState::Match3;
        if (!covers || !(isLevel || from == GameState::Match3)) return "";
        return covers->ChooseLoader(isLevel ? progress.GetActiveBranchLevelNumber() : 0);
    };
    states.AddSwitcher<GameStateSwitcher>(GameState::Initializing);
    states.AddSwitcher<DesignStateSwitcher>(GameState::Design, *this);
    states.AddSwitcher<Match3StateSwitcher>(GameState::Match3, *this);
    states.AddSwitcher<QuonStateSwitcher>(GameState::Quon, *this);

    ApplySettings();
    for (auto* changed :
         {&settings.OnSoundActiveChanged, &settings.OnMusicActiveChanged, &settings.OnHapticActiveChanged})
        events += changed->Subscribe([this](bool) { ApplySettings(); });
    events += levels.LevelsChanged.Subscribe([this] { difficulties.clear(); });
    events += progress.OnLevelNumberChanged.Subscribe([this](int) { TellLevelNumber(); });
    events += memory.Cleaning.Subscribe([this] {
        for (const char* window : {"EarnStarsWindow", "LevelBriefingBonus", "Match3PromoBriefingWindow"})
            if (!ui.FindActiveFrame(window)) ui.Windows->Unload(window);
    });
    events += Engine::Files::DiskFull().Subscribe([this] { technicalWindows.Open(TechnicalWindow::DiskFull); });

    for (auto* gone : {&App().Paused, &App().FocusLost}) events += gone->Subscribe([this] { HandlePause(true); });
    for (auto* back : {&App().Resumed, &App().FocusGained}) events += back->Subscribe([this] { HandlePause(false); });
    events += App().Quitting.Subscribe([this] { SendLeaving("game_exit"); });
    using Modules::General::Monitoring;
    events += states.GameStateChanging.Subscribe([](auto, auto) { Monitoring::Instance().SendMetricsNow(); });
    events += states.GameStateChangedFadeOutAfterSwitchingCompleted.Subscribe(
        [](auto, auto) { Monitoring::Instance().SendMetricsNow(); });
    events += states.GameStateChangedFadeOutCompleted.Subscribe([this](GameState from, GameState to) {
        if (to == GameState::Design) LoadNextRoom();
        playerAnalytics.SendEvent("change_screen", Engine::Json::Object({{"from_screen", Base::NameOf(from)},
                                                                         {"to_screen", Base::NameOf(to)}}));
    });
}

MainManager::~MainManager() {
    updating.Stop();
    levels.Stop(); // while its host is there
    Modules::General::Services::Container().RemoveService<MultiplierManager>();
}

std::optional<LevelDifficulty> MainManager::DifficultyOf(int levelNumber) {
    const std::string uid = match3.GetLevelUid(levelNumber);
    if (uid.empty()) return {};
    const auto [difficulty, isNew] = difficulties.try_emplace(uid);
    if (isNew) difficulty->second = static_cast<LevelDifficulty>(KindOfLevel(*this, uid).difficulty);
    return difficulty->second;
}

void MainManager::Start() {
    updating = App().scenes.routines.Start([this]() -> Engine::Routine {
        for (;; co_await Engine::NextFrame()) {
            lives.Update(); // they come back in levels, too
            features.ForeachActiveFeatures<IUpdatable>([](auto& feature) { feature.Update(); });
        }
    });
    start.Begin();
}

void MainManager::DataArrived(bool isSaveReplaced) {
    if (isSaveReplaced) {
        CommonSavedData::Prepare(TargetSettings::Instance().versionName);
        ApplySettings();
    }
    TellLevelNumber();
    features.IsHighQualityActive = IsHighQualityDevice();
    meta.Reload();
    shop.bank.UpdateCurrentSegment();
    tutorialSteps.ResetMinigameAndMatch3();
    if (addFeatures) addFeatures(*this);
    LookForLevels();
    shop.purchases.FinishPendingPurchases(); // some of it may be for features
    if (std::exchange(storage.GetOrCreateItem<CommonStorage>().SkipFirstLaunchNotification, false))
        storage.MarkForSaving<CommonStorage>();
    else
        notifications.Initialize();
}

/// So that nobody has to wait for it.
void MainManager::LoadNextRoom() {
    if (const RoomType next = meta.GetNextRoomType(); next != RoomType::None)
        assets.DownloadAssetsByLabels(Base::NameOf(next), meta.Rooms()[next].AddressableAssetLabels);
}

/// Newer ones, of the chains that this player can get to.
void MainManager::LookForLevels() {
    const auto* source = Match3FutureRemoteConfig::Instance();
    if (source && !source->RulesId.empty()) levels.UseRules(source->RulesId);
    if (!source || source->Match3LevelsUrl.empty()) return;
    std::vector<std::string> chains;
    const auto add = [&](const std::string& chain) {
        if (std::ranges::find(chains, chain) == chains.end()) chains.push_back(chain);
    };
    add(source->Chain);
    add("main");
    add(std::string(Match3FutureRemoteConfig::Match3DefaultChain));
    for (auto& feature : features.Features())
        if (const auto* rounds = dynamic_cast<const IEndContentEvent*>(feature.get()))
            std::ranges::for_each(rounds->AllChains(), add);
    levels.LookForUpdates({.host = source->Match3LevelsUrl,
                           .deployType = Environment::IsProd() ? DeployType::prod : DeployType::stable,
                           .version = source->LevelsVersion,
                           .chains = std::move(chains)});
}

/// Ads, among others, depend on it.
void MainManager::TellLevelNumber() const {
    if (auto* statistics = Modules::General::Services::StatisticsManager())
        statistics->SetCurrentLevelNumber(progress.GetMainBranchLevelNumber());
}

void MainManager::ApplySettings() {
    soundManager.SetSoundEnabled(settings.IsSoundActive());
    soundManager.SetMusicEnabled(settings.IsMusicActive());
    App().haptics.SetOn(settings.IsHapticActive());
}

void MainManager::HandlePause(bool isNowPaused) {
    if (std::exchange(isPaused, isNowPaused) == isNowPaused) return;
    if (isPaused) {
        storage.Flush();
        log.Flush();
    }
    if (states.State() <= GameState::Initializing) return;
    sessions.HandlePause(isPaused);
    SendLeaving("game_pause");
    const bool isNothingHappens =
        states.IsNothingHappensInCurrentState(true) && dynamic_cast<MetaScreen*>(ui.Tabs->Served());
    features.ForeachActiveFeatures<IPauseHandler>(
        [&](auto& feature) { feature.OnApplicationPause(isPaused, states.State(), isNothingHappens); });
}

void MainManager::SendLeaving(const char* event) const {
    const int minutes = static_cast<int>(App().clock.UnscaledNow() / 60) % 60;
    playerAnalytics.SendEvent(event, Engine::Json::Object({{"is_paused", isPaused ? "1" : "0"},
                                                           {"lives", std::to_string(lives.CurrentLivesCount())},
                                                           {"session_length", std::to_string(minutes)}}));
}

} // namespace Dodi
