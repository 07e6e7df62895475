/*
 * Builds the game out of its managers, connects them, and takes them down in a fixed order. The
 * constructor creates a first group, whose members take references to earlier members and reach
 * later ones through callbacks, and then a second group that receives the whole game. After that
 * it registers services, state switchers and event handlers. Start() begins the updates of each
 * frame and the start sequence, while DataArrived() brings the managers in line with the save and
 * adds the features. Most of the order here matters, in construction as well as in destruction.
 */
#include "meta/MainManager.h"

#include "app/analytics/AnalyticEventsConfig.h"
#include "app/analytics/TutorialAnalytics.h"
#include "app/configs/Environment.h"
#include "app/configs/GameConfigs.h"
#include "app/configs/Shipped.h"
#include "app/device/MemoryUsage.h"
#include "app/downloads/AssetManager.h"
#include "app/economy/BoostersManager.h"
#include "app/economy/Currencies.h"
#include "app/economy/LivesManager.h"
#include "app/economy/MultiplierManager.h"
#include "app/economy/RewardEnroller.h"
#include "app/features/FeaturesManager.h"
#include "app/features/Hooks.h"
#include "app/network/GeoManager.h"
#include "app/notifications/PushNotifications.h"
#include "app/settings/SettingsManager.h"
#include "app/storage/CommonStorage.h"
#include "app/storage/PurchasesStorage.h"
#include "app/storage/StorageManager.h"
#include "app/time/Pace.h"
#include "app/time/TimeCheckManager.h"
#include "engine/app/AllowDroppedCompletions.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/files/Preferences.h"
#include "engine/scene/Scenes.h"
#include "engine/sound/Haptics.h"
#include "engine/time/Clock.h"
#include "engine/time/Routine.h"
#include "match3/screen/host/LevelPlayer.h"
#include "match3/screen/session/Match3GameSession.h"
#include "meta/FullDisk.h"
#include "meta/GameSounds.h"
#include "meta/PlayerAbsence.h"
#include "meta/RegisterMeta.h"
#include "meta/account/AccountSwitch.h"
#include "meta/account/DeleteAccountMediator.h"
#include "meta/account/HelpshiftManager.h"
#include "meta/account/TechnicalUiManager.h"
#include "meta/account/ZephOnlineManager.h"
#include "meta/analytics/LevelAnalytics.h"
#include "meta/analytics/PlayerAnalytics.h"
#include "meta/crafts/QuonManager.h"
#include "meta/home/DeepLinkHandler.h"
#include "meta/home/Home.h"
#include "meta/home/LivesSale.h"
#include "meta/home/StateSwitchers.h"
#include "meta/home/UnlockSequence.h"
#include "meta/match3/Campaign.h"
#include "meta/match3/DodiMetaGame.h"
#include "meta/match3/LevelKinds.h"
#include "meta/match3/LevelRewards.h"
#include "meta/match3/LevelVariables.h"
#include "meta/match3/Match3SchemeTransitionsConfig.h"
#include "meta/match3/NewerLevels.h"
#include "meta/quests/MetagameManager.h"
#include "meta/start/GameStart.h"
#include "online/configs/RemoteFeaturesContainer.h"
#include "puzzle/game/Game.h"
#include "rooms/RegisterRooms.h"
#include "rooms/config/RoomsData.h"
#include "sdk/device/TargetSettings.h"
#include "sdk/metrics/Monitoring.h"
#include "sdk/player/StatisticsManager.h"
#include "sdk/services/Services.h"
#include "ui/RegisterUi.h"
#include "ui/frames/UiServicesProvider.h"
#include "ui/shop/BankWindowController.h"
#include "ui/states/GameSessionManager.h"
#include "ui/states/GameStateManager.h"
#include "ui/transitions/Transitions.h"
#include "widgets/Vibrations.h"

#include <algorithm>
#include <optional>
#include <utility>

namespace Dodi {

using Engine::App;
using Modules::General::TargetSettings;

namespace {

/// Returns a shipped config, which is never unloaded, or one with default values if it is missing.
template <class T>
const T& LoadPermanent(const char* address) {
    // There is one default object for each type, and it lives until the program ends. A reference
    // to it can therefore be kept by a manager, just like one to a shipped config.
    static const T defaults;
    const auto config = LoadRecord<T>(address);
    return config ? *config : defaults;
}

/// Loads all configs that the server may override. Each part of the game keeps them in a folder of its own.
auto LoadRemoteConfigs(bool hasFeatures) {
    std::vector<std::shared_ptr<ZephOnline::BaseFeatureRemoteConfig>> configs;
    std::vector<const char*> folders{"meta", "rooms", "shop"};
    // The flag is true if the feature set brings a function that adds features. Without one, the
    // configs of features would have nothing to apply to.
    if (hasFeatures) folders.push_back("features");
    for (const char* folder : folders)
        std::ranges::copy(App().content.LoadAll<ZephOnline::BaseFeatureRemoteConfig>(folder),
                          std::back_inserter(configs));
    return configs;
}

// Makes a new checker for each call, so none has to be kept. As a plain function without
// parameters, it can serve directly as a CheckedTime callback.
template <class Checker>
Base::DateTime CurrentDate() {
    return Checker().CheckedDateUtc();
}

/// The player's save, loaded from disk.
struct SavedGame final : StorageManager {
    explicit SavedGame(const FeatureSet& featureSet)
        : StorageManager(SaveFile(App().settings.dataFolder + "/storage.json", TargetSettings::Instance().saveKey)) {
        // All types are registered before Load() reads the file, including those that the feature
        // set brings along. A new type of saved data belongs above that call, too.
        RegisterAllStorageTypes(*this);
        if (featureSet.registerStorageTypes) featureSet.registerStorageTypes(*this);
        Load();
        // Works on the data that was just loaded, so it comes last. DataArrived() repeats this
        // step when another save has taken the place of this one.
        CommonSavedData::Prepare(TargetSettings::Instance().versionName);
    }
};

} // namespace

void MainManager::Register(Engine::Content& content) {
    Puzzle::Match3::Match3Service::Register(content);
    RegisterUi(content);
    RegisterRooms(content);
    RegisterMeta(content);
}

/// All managers. They are created in this order and destroyed in reverse.
struct MainManager::Managers {
    // Only members that depend on the arguments are set here; the others have initializers at
    // their declarations. The order of the declarations decides, not this list: `storage` is
    // created after `internet` and `assets`, although those aren't mentioned here.
    Managers(const MainManager& game, Modules::Sound::SoundManager& soundManager, const FeatureSet& featureSet)
        : game(game), soundManager(soundManager), configs(LoadRemoteConfigs(bool(featureSet.addFeatures))),
          storage(featureSet) {}

    /// Silences warnings about unanswered callbacks during destruction.
    std::optional<Engine::AllowDroppedCompletions> ignoreUnanswered;
    const MainManager& game; // for callbacks that run when the game is complete
    Modules::Sound::SoundManager& soundManager;

    ZephOnline::RemoteFeaturesContainer configs;
    const BaseDataConfig& data = LoadPermanent<BaseDataConfig>("meta/BaseDataConfig");
    // Neither `progress` nor `campaign` exists yet when this is created. The callbacks may run
    // only after both have been constructed, so no manager declared before them may cause a
    // question for the level in its constructor.
    Analytics analytics{[this] { return progress.GetActiveBranchLevelNumber(); },
                        [this](int level) { return campaign.LevelUid(level); }};
    InternetManager internet;
    AssetManager assets{internet, analytics};
    SavedGame storage;
    /// Saves when the game is paused. Subscribed before all other handlers of the pause, since the system may end the
    /// game while those run.
    const Base::Connection saving = App().Paused.Subscribe([this] { storage.Flush(); });
    TimeCheckManager time{internet, Environment::Settings().isCheatPanelEnabled};
    // Fetches the checker on each call instead of keeping the one that was current during
    // construction.
    const CheckedTime now = [this] { return time.TimeChecker().CheckedDateUtc(); };
    // Doesn't go through `time`; the function is chosen once, by the cheat panel setting. Lives
    // and boosters run on this clock, while the multiplier and the shop get `now`. Exchanging the
    // two would change which clock their timers follow.
    const CheckedTime deviceTime =
        Environment::Settings().isCheatPanelEnabled ? CurrentDate<TimeCheckerCheatable> : CurrentDate<DumpyTimeChecker>;
    SettingsManager settings;
    GameSounds sounds{soundManager};
    AnalyticsRouting analyticsRouting{analytics, LoadPermanent<AnalyticEventsConfig>("meta/AnalyticEventsConfig")};
    TutorialAnalytics tutorialSteps{analytics, LoadPermanent<TutorialEventsConfig>("meta/TutorialEventsConfig")};

    // Refers to the main branch, unlike the callback of `analytics`, which asks for the active
    // one. It is declared before `progress`, so those who receive it must not call it before that
    // exists.
    const std::function<int()> mainLevel = [this] { return progress.GetMainBranchLevelNumber(); };
    Consumables consumables;
    Currencies currencies{consumables, data};
    LivesManager lives{deviceTime, consumables, data};
    Match3Progress progress;
    BoostersManager boosters{LoadPermanent<BoostersSettings>("meta/BoostersSettings"), mainLevel, deviceTime,
                             consumables};
    // The icons are asked for through a callback, because `features` is created later and the set
    // of active features can change while the game runs.
    MultiplierManager multiplier{now, [this] { return FindCollectionIcons(); }};
    RewardEnroller rewards{currencies, lives, boosters, multiplier};
    FeaturesManager features{progress, assets, IsHighQualityDevice()};
    PushNotificationsManager notifications{lives, features,
                                           [this](auto& placement) { return shop.ads.AdsWait(placement); }};
    WinStreakManager winStreak{LoadPermanent<WinStreakConfig>("meta/WinStreakConfig"), data, progress, analytics};

    // Declared before `campaign`, which needs its list of levels, and so also before its host
    // `match3`. Members are destroyed in reverse, which means that it outlives the host; the
    // destructor of MainManager therefore stops it explicitly.
    Puzzle::Match3::LevelPlayer levels{soundManager, Puzzle::Match3::LevelPlayer::Covers::ByHost};
    Campaign campaign{progress, levels.Levels()};
    LevelKinds levelKinds{levels, campaign};
    LevelRewards levelRewards{LoadPermanent<Match3MetaConfig>("meta/Match3MetaConfig"), progress, campaign, multiplier};
    LevelAnalytics levelAnalytics{analytics, progress, currencies, levels};
    // The plain fields refer to managers declared above. The callbacks at the end lead to ones
    // that come later: `meta`, `bank` and, through SellLives(), the UI and the late managers. They
    // must not be called from the constructor of `match3`.
    DodiMetaGame match3{{.currencies = currencies,
                         .lives = lives,
                         .boosters = boosters,
                         .multiplier = multiplier,
                         .progress = progress,
                         .winStreak = winStreak,
                         .features = features,
                         .settings = settings,
                         .analytics = analytics,
                         .levelAnalytics = levelAnalytics,
                         .data = data,
                         .campaign = campaign,
                         .kinds = levelKinds,
                         .rewards = levelRewards,
                         .now = now,
                         .currentRoom = [this] { return meta.CurrentRoomType(); },
                         .openBank = [this](bool isOpenByUser, auto hasEnough,
                                            auto closed) { bank.ShowBankUntil(isOpenByUser, hasEnough, closed); },
                         .sellLives = [this] { SellLives(); }}};
    MetagameManager meta{
        {currencies, analytics}, RoomsData::Instance(), LoadPermanent<QuestTaskDataConfig>("meta/QuestTaskDataConfig")};
    // `transitions` is created further down, so its state can only be asked for through a
    // callback.
    QuonManager crafts{soundManager, analytics, settings, [this] { return transitions.IsAnyVisible(); }};

    // Just a reference: the destruction of this struct doesn't destroy the UI through this member,
    // unlike the managers around it.
    UiManager& ui = UiManager::Create(nullptr, sounds);
    // must outlive `online` and `accountDeletion`, which open its windows
    TechnicalUiManager technicalWindows{*ui.UiInput};
    // `online` needs `technicalWindows` and is created after the shop, hence the callback for the
    // owner of the progress. The number of times the player ran out of moves is likewise read at
    // the moment of use.
    Shop shop{{storage, analytics, consumables, currencies, lives, rewards, now, mainLevel,
               [this] { return match3.OutOfMoveCount(); }, [this] { return online.OwnerOfProgress(); }}};
    // Difficulty is found in two steps: `campaign` turns the number of the level into its uid, and
    // `levelKinds` looks up the kind by that uid.
    LevelVariables levelVariables{shop.variables, progress,
                                  [this](int level) { return levelKinds.Of(campaign.LevelUid(level)).difficulty; }};
    BankWindowController bank{ui, shop, currencies, features};
    Transitions transitions{sounds};
    // This manager and `states` need each other. `states` takes a reference, so it has to come
    // second, and the question in the other direction goes through this callback. It is true
    // during a level and also while the game is still switching to one.
    MemoryUsageManager memory{
        [this] { return states.State() == GameState::Match3 || states.IsSwitchingTo(GameState::Match3); }};
    // The level number is read when a cover is chosen, not when this object is created, so the
    // cover fits the level that is active by then.
    GameStateManager states{features, transitions, memory, [this](GameState from, GameState to) {
                                return ChooseLevelCover(from, to, progress.GetActiveBranchLevelNumber());
                            }};
    GameSessionManager sessions{states, now, deviceTime};

    GeoManager geo{internet, storage};
    // The callback is true in the states Match3 and Quon. Unlike the one of `memory`, it doesn't
    // count a switch that is still on its way there.
    ZephOnlineManager online{{storage, configs, currencies, progress, analytics, technicalWindows, [this] {
                                  return states.State() == GameState::Match3 || states.State() == GameState::Quon;
                              }}};
    DeleteAccountMediator accountDeletion{online, storage, technicalWindows, internet, analytics};
    HelpshiftManager support{online, storage, progress, [this](int level) { return campaign.LevelUid(level); }};

private:
    /// Returns the icons of what events collect in levels.
    MultiplierManager::Icons FindCollectionIcons() const {
        // A feature that returns null adds nothing, so the list holds no null pointers. With three
        // active providers, one of them without an icon, the result has two entries.
        MultiplierManager::Icons icons;
        for (const auto* feature : features.GetActiveFeatures<IMultiplierBonusIconProvider>())
            if (auto icon = feature->CollectionItemIcon()) icons.push_back(std::move(icon));
        return icons;
    }

    void SellLives() {
        // `livesSale` belongs to the late managers, so it is reached through `game`, and only when
        // that is complete. The callback passed along hides the current window.
        game.livesSale.ShowWindow([this] { ui.Windows->Hide(); }, LivesSale::Place::Level);
    }
};

/// Objects that need the complete game: account windows, start, links and others.
struct MainManager::LateManagers {
    // The constructor of MainManager is still running at this point. Its references to late
    // managers, such as `game.account` and `game.livesSale`, aren't bound yet, and the event
    // handlers in its body aren't subscribed. The constructors called here may keep `game`, but
    // must not use those parts of it.
    explicit LateManagers(MainManager& game)
        : account(game), livesSale(game), playerAnalytics(game), start(game), links(game), absence(game),
          fullDisk(game) {}

    AccountSwitch account;
    LivesSale livesSale;
    PlayerAnalytics playerAnalytics;
    // Created with the others, but it does its work only after MainManager::Start() has called
    // Begin().
    GameStart start;
    DeepLinkHandler links;
    PlayerAbsence absence;
    // Subscribes to the signal of a full disk as soon as it exists, while its warning waits until
    // IsFreeAtHome() holds.
    FullDisk fullDisk;
};

// The public references lead into the two structs on the heap, so `managers` has to be set before
// they are bound, and `lateManagers` before its own three. `managers` receives `*this` when hardly
// anything in it is set, and may therefore only store the reference. A new manager needs both a
// member in a struct and a reference here.
MainManager::MainManager(Modules::Sound::SoundManager& soundManager, const FeatureSet& featureSet)
    : managers(std::make_unique<Managers>(*this, soundManager, featureSet)), configs(managers->configs),
      data(managers->data), analytics(managers->analytics), internet(managers->internet), assets(managers->assets),
      storage(managers->storage), time(managers->time), now(managers->now), settings(managers->settings),
      soundManager(soundManager), sounds(managers->sounds), tutorialSteps(managers->tutorialSteps),
      consumables(managers->consumables), currencies(managers->currencies), lives(managers->lives),
      progress(managers->progress), boosters(managers->boosters), multiplier(managers->multiplier),
      rewards(managers->rewards), features(managers->features), notifications(managers->notifications),
      winStreak(managers->winStreak), levels(managers->levels), campaign(managers->campaign),
      levelKinds(managers->levelKinds), levelRewards(managers->levelRewards), match3(managers->match3),
      meta(managers->meta), crafts(managers->crafts), ui(managers->ui), shop(managers->shop), bank(managers->bank),
      transitions(managers->transitions), memory(managers->memory), states(managers->states),
      sessions(managers->sessions), geo(managers->geo), technicalWindows(managers->technicalWindows),
      online(managers->online), accountDeletion(managers->accountDeletion),
      lateManagers(std::make_unique<LateManagers>(*this)), account(lateManagers->account),
      livesSale(lateManagers->livesSale), playerAnalytics(lateManagers->playerAnalytics),
      addFeatures(featureSet.addFeatures) {
    Modules::General::Services::Container().AddSingletonService<IMultiplierTooltipContextProvider>(multiplier);
    auto& widgetServices = UiServicesProvider::Instance();
    // The properties are raw pointers that are looked up by name. They don't keep the managers
    // alive, so the destructor has to clear them.
    widgetServices.SetProperty("CoroutineRunnerUI", &App().scenes.routines);
    widgetServices.SetProperty("SoundManagerUI", &sounds);
    // If the config is missing, a default one is used. Its three lists are null, and
    // GameSounds::Add() skips those, so the game starts without these sounds instead of failing.
    sounds.Add(*LoadOrDefault<SoundConfigData>("Records/SoundConfig"));
    widgetServices.SetProperty("TimeCheckerManager", &time);
    // `settings` is created before `notifications`, so it can't get them in its constructor.
    settings.Initialize(notifications);
    shop.bank.UpdateCurrentSegment(); // needs all managers above, since segments have conditions
    shop.ads.PlayerNumbers[PlacementStartReason::RoomNumber] = [this] { return meta.CurrentRoomIndex(); };
    bank.Chest.IsAtHome = [this] { return states.State() == GameState::Design; };

    // One switcher for each of the four states. They receive the whole game and use features,
    // which is why the destructor removes them before the features.
    states.AddSwitcher<InitializeStateSwitcher>(GameState::Initializing, *this);
    states.AddSwitcher<DesignStateSwitcher>(GameState::Design, *this);
    states.AddSwitcher<Match3StateSwitcher>(GameState::Match3, *this);
    states.AddSwitcher<QuonStateSwitcher>(GameState::Quon, *this);

    // Capturing a reference by reference binds to the sound manager itself and not to the
    // parameter, so the handler stays valid after the constructor has returned.
    events +=
        settings.OnSoundActiveChanged.Subscribe([&soundManager](bool isOn) { soundManager.SetSoundEnabled(isOn); });
    events +=
        settings.OnMusicActiveChanged.Subscribe([&soundManager](bool isOn) { soundManager.SetMusicEnabled(isOn); });
    events += settings.OnHapticActiveChanged.Subscribe([](bool isOn) {
        App().haptics.SetOn(isOn);
        // Kept in the preferences as 1 or 0, apart from the player's save.
        App().preferences.SetInteger("TAPTIC_ENABLED", isOn);
    });
    App().haptics.period = MinigameTapticSettings::Period();
    // Has to follow the three subscriptions above, or sound, music and haptics would miss the
    // values that are broadcast here.
    settings.BroadcastSettingsEvents();
    // Until the features exist, nobody can tell the player what has arrived.
    shop.purchases.MayDeliverQuietly = [] { return false; };
    // delivers pending purchases into the old save and the new one
    for (auto* change : {&online.AccountChanging, &online.SaveReplaced})
        events += change->Subscribe([this] { shop.purchases.FinishPendingPurchases(); });
    events += online.AccountDeleted.Subscribe([this] {
        notifications.SetNotificationsEnabled(false); // until the next start: the player may have left for good
    });
    // Levels show the coins and boosters of the player. Rewards may bring some during a level, too.
    events +=
        shop.purchases.OnPurchaseComplete.Subscribe([this](PurchaseResult, auto&) { match3.NeedRefresh.Raise(); });
    events += boosters.InGameBoosterCountChanged.Subscribe([this](auto, int) { match3.NeedRefresh.Raise(); });
    events += boosters.StartBoosterCountChanged.Subscribe([this](auto, int) { match3.NeedRefresh.Raise(); });
    events += boosters.StartInfinityBoosterEndTimeChanged.Subscribe([this](auto, auto) { match3.NeedRefresh.Raise(); });
    events += shop.purchases.RestorePurchasesComplete.Subscribe([this](auto&) { match3.NeedRefresh.Raise(); });
    // The number that comes with the signal is ignored, since ReportLevelNumber() asks for the
    // number of the main branch itself.
    events += progress.OnLevelNumberChanged.Subscribe([this](int) { ReportLevelNumber(); });
    // When memory is cleaned, these windows are unloaded unless they are active at that moment,
    // since an open window still needs what it has loaded.
    events += memory.Cleaning.Subscribe([this] {
        for (const char* window : {"EarnStarsWindow", "LevelBriefingBonus", "Match3PromoBriefingWindow"})
            if (!ui.FindActiveFrame(window)) ui.Windows->Unload(window);
    });

    using Modules::General::Monitoring;
    // Metrics are sent at both signals, so what is measured between the two goes out on its own,
    // apart from what came before and after.
    for (auto* changed : {&states.GameStateChanging, &states.GameStateChangedFadeOutAfterSwitchingCompleted})
        events += changed->Subscribe([this](auto, auto) { // until here, measurements belong to the previous state
            Monitoring::Instance().SendMetricsNow();
            Monitoring::Instance().SetTag("gameState", std::string(Base::NameOf(states.State())));
        });
}

// The body runs before any member is destroyed, so each step still finds all managers alive. Keep
// the order of the steps: what uses others is ended first.
MainManager::~MainManager() {
    // This is the first member of Managers to be declared and so the last to be destroyed. It thus
    // covers the steps below as well as the destruction of every manager.
    managers->ignoreUnanswered.emplace();
    levels.Stop(); // must end while its host `match3` exists
    // The screens of the states use features, and both use most managers.
    states.RemoveSwitchers();
    features.RemoveFeatures();
    Modules::General::Services::Container().RemoveService<MultiplierManager>();
    // Drops the pointers to `sounds` and `time` before those managers are destroyed.
    UiServicesProvider::Instance() = {};
}

void MainManager::Start() {
    // The routine does one round per frame and ends as soon as the game is blocked. It doesn't
    // resume by itself if the block is lifted.
    updating.Start([this]() -> Engine::Routine {
        // When the game is blocked, features would begin new events, and ask the server about the former player.
        for (Pace everySecond{1}; !online.IsBlocked(); co_await Engine::NextFrame()) {
            lives.Update(); // lives are also restored during levels
            features.ForeachActiveFeatures<IUpdatable>([](auto& feature) { feature.Update(); });
            // The order of the conditions counts: away from home TakeTurn() isn't called, so no
            // turn is used up there.
            if (CurrentHome && everySecond.TakeTurn(now())) RefreshAnnounced(features);
        }
    });
    lateManagers->start.Begin();
}

// Only the first block depends on whether the save was replaced; the rest runs each time. Level
// number, rooms and segments are brought up to date before the features are added. Patches, newer
// levels and purchases come afterwards, because they concern features that must exist by then.
void MainManager::DataArrived(bool isSaveReplaced) {
    if (isSaveReplaced) {
        // The save from disk went through this in the constructor of SavedGame, but a replaced one
        // did not.
        CommonSavedData::Prepare(TargetSettings::Instance().versionName);
        settings.BroadcastSettingsEvents();
        winStreak.EndUnfinished();
    }
    // The definitions depend on whether the player is a payer according to the save, so they are
    // made again for the present one.
    consumables.DefineAll(PurchasesSavedData::IsPayer());
    // Otherwise this class reports the number only when it changes, and the statistics would not
    // learn where the save begins.
    ReportLevelNumber();
    features.IsHighQualityActive = IsHighQualityDevice();
    meta.Reload();
    shop.bank.UpdateCurrentSegment();
    tutorialSteps.ResetMinigameAndMatch3();
    // Removes the callback from the constructor that has answered false until now. The call of
    // DeliverIfAllowed() still waits until the features have been added.
    shop.purchases.MayDeliverQuietly = {};
    if (addFeatures) addFeatures(*this);
    online.Patcher.SkipWaiting(); // patches for unknown features can be dropped now that all features exist
    LookForNewerLevels(levels, features);
    shop.purchases.DeliverIfAllowed(); // purchases for features can be delivered now
    // Reads the flag and clears it in one step. If it is true, this call skips the notifications
    // and marks the storage, so that the cleared flag gets saved; the next call finds false and
    // initializes them.
    if (std::exchange(storage.GetOrCreateItem<CommonStorage>().SkipFirstLaunchNotification, false))
        storage.MarkForSaving<CommonStorage>();
    else
        notifications.Initialize();
}

/// Passes the number of the main level to the statistics, which ads depend on.
void MainManager::ReportLevelNumber() const {
    // Without a statistics service there is nobody to tell, and the number is dropped.
    if (auto* statistics = Modules::General::Services::StatisticsManager())
        statistics->SetCurrentLevelNumber(progress.GetMainBranchLevelNumber());
}

} // namespace Dodi
