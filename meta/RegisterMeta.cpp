/*
 * Lists the types that the home part of the game can load or save. One function gives config and
 * component types to the content, the other gives record types to the storage of the save. They
 * work on different objects and don't call each other. Both hand part of the work to the
 * registration functions of other modules and add their own types one by one.
 */
#include "meta/RegisterMeta.h"

#include "app/analytics/AnalyticEventsConfig.h"
#include "app/analytics/TutorialAnalytics.h"
#include "app/configs/AbTestConfigs.h"
#include "app/configs/GameConfigs.h"
#include "app/configs/StorePages.h"
#include "app/device/MemoryUsage.h"
#include "app/downloads/AssetManager.h"
#include "app/economy/BoostersManager.h"
#include "app/network/GeoManager.h"
#include "app/notifications/PushNotifications.h"
#include "app/storage/StorageManager.h"
#include "app/storage/StorageTypes.h"
#include "engine/content/Content.h"
#include "meta/GameAbTestConfig.h"
#include "meta/GameSounds.h"
#include "meta/account/HelpshiftManager.h"
#include "meta/account/TechnicalUiManager.h"
#include "meta/account/ZephOnlineManager.h"
#include "meta/crafts/SavedCrafts.h"
#include "meta/home/RoomCoins.h"
#include "meta/match3/DodiMetaGame.h"
#include "meta/match3/LevelRewards.h"
#include "meta/match3/LevelVariables.h"
#include "meta/match3/Match3Backgrounds.h"
#include "meta/match3/Match3SchemeTransitionsConfig.h"
#include "meta/match3/MovesOffers.h"
#include "meta/quests/QuestGraph.h"
#include "meta/quests/QuestTaskData.h"
#include "meta/screens/CommonWinstreakView.h"
#include "meta/screens/EventWidgets.h"
#include "meta/screens/FoundCoinLabel.h"
#include "meta/screens/LabelX2Control.h"
#include "meta/screens/LevelCompletePopup.h"
#include "meta/screens/LevelLabels.h"
#include "meta/screens/LevelWindows.h"
#include "meta/screens/MetaButtons.h"
#include "meta/screens/MetaHudScreen.h"
#include "meta/screens/MetaScreen.h"
#include "meta/screens/MetaScreenMergeButton.h"
#include "meta/screens/NoticeWindow.h"
#include "meta/screens/RoomCompleteScreen.h"
#include "meta/screens/SettingsScreen.h"
#include "meta/screens/TasksWindow.h"
#include "meta/screens/WinStreak.h"
#include "meta/start/LoadingQuotes.h"
#include "meta/start/PerfmonConfig.h"
#include "minigames/RegisterMinigames.h"
#include "rooms/save/RoomStorage.h"
#include "sdk/flow/AppFlowGraph.h"
#include "ui/transitions/ImageTransition.h"
#include "ui/transitions/StillPicture.h"
#include "ui/transitions/TransitionCover.h"

namespace Dodi {

// No type is listed twice in this function. A new config goes to content.configs and a new
// component to content.components; nothing here finds types by itself, so one that is left out
// stays unknown to the content.
void RegisterMeta(Engine::Content& content) {
    // The minigames add their own types to the same content, so theirs don't belong in the lists
    // below.
    QuonMinigames::RegisterMinigames(content);
    // The node types are registered with Node itself and not with the content, which isn't passed
    // here. A new kind of quest node has to be added to this call as well as being written.
    GraphModule::Node::Register<BeginNode, EndNode, QuestNode>();
    content.configs.Add<QuestGraph>().Add<QuestTaskDataConfig>();
    // The chains below all start from the same content.configs, so the split into groups helps the
    // reader and means nothing to the code.
    content.configs.Add<BaseDataConfig>()
        .Add<FeaturesConfig>()
        .Add<ApplicationStoreLinksConfig>()
        .Add<RateUsManagerConfig>()
        .Add<StartFlowFeature>()
        .Add<AbQuestsRemoteConfig>()
        .Add<Match3FutureRemoteConfig>()
        .Add<GameAbTestConfig>();
    content.configs.Add<ZephOnline::NetworkConfig>()
        .Add<ZephOnline::StorageConfig>()
        .Add<ZephOnline::VersionerConfig>();
    content.configs.Add<ZephOnline::RemoteConfigsConfig>().Add<ZephOnline::SocialTournamentsConfig>();
    content.configs.Add<AppFlow::AppFlowGraph>().Add<PerfmonConfig>();
    content.configs.Add<InternetConfig>()
        .Add<HelpshiftConfig>()
        .Add<GeoConfig>()
        .Add<AssetPackagesConfig>()
        .Add<DeviceSpecificationConfig>()
        .Add<MemoryUsageConfig>()
        .Add<MetaLowpassSettings>()
        .Add<VoiceOverConfig>()
        .Add<SoundConfigData>();
    content.configs.Add<AnalyticEventsConfig>()
        .Add<AnalyticsConfigData>()
        .Add<AnalyticsManagerData>()
        .Add<TutorialEventsConfig>();
    content.configs.Add<PushNotificationsData>().Add<PushNotificationsConfig>();
    // Components are named as template arguments of one call, while configs take one Add each.
    // Either way the class must be declared at this point, which is why the headers of so many
    // screens are included above.
    content.components.Add<
        TransitionCover, ImageTransition, BlurredPicture, LoadingLabelAnimation, MetaScreen, TasksWindow, QuestTaskView,
        EarnStarsWindow, ExtraMovesLabel, LabelX2Control, LevelBriefingWindow, LivesWindow, MetaHudScreen, ClansScreen,
        CommonClosePopup, SettingsScreen, TechInfoItemView, GeneralAuthorizationButtons, RatingButtons, NoticeWindow,
        TechnicalWindowView, MetaEventWidgetContainer, EventWidgetController, WinStreakPanel, WinStreakStage,
        WinStreakInfoWindow, RoomCompleteScreen, RoomOpenScreen, LevelCompletePopup, MetaScreenMergeButton,
        MetaScreenMergeSkinComponent, CommonWinstreakView, WinStreakInfoView>();
    // Goes to the same registry as the list before it; a component needs to be in only one of the
    // two.
    content.components.Add<MetaScreenLevelButton, MetaScreenTasksButton, MetaScreenEndContentButton,
                           MetaScreenNewButton, MetaLockChainControl, FoundCoinLabel, HelpshiftButton>();
    content.configs.Add<Match3SchemeTransitionsConfig>().Add<RoomCoinsConfig>();
    content.configs.Add<Match3MetaConfig>()
        .Add<Match3BackgroundsConfigDataCollection>()
        .Add<Match3SpecialBackgroundsConfig>()
        .Add<OutOfMovesEconomicsConfig>()
        .Add<WinStreakConfig>()
        .Add<BoostersSettings>()
        .Add<ABMatch3LevelStickersConfig>();
}

// Two other modules register their records first, then the six records of the home part follow.
// Records of events and offers don't belong here: they come through
// FeatureSet::registerStorageTypes.
void RegisterAllStorageTypes(StorageManager& manager) {
    RegisterStorageTypes(manager);
    RegisterRoomsStorage(manager);
    manager.RegisterStorageType<Match3Storage>();
    manager.RegisterStorageType<TriggersStorage>();
    manager.RegisterStorageType<MetaSystemStorage>();
    manager.RegisterStorageType<WinStreakStorage>();
    manager.RegisterStorageType<QuonStorage>();
    manager.RegisterStorageType<LoadingQuotesStorage>();
}

} // namespace Dodi
