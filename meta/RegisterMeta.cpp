#include "meta/RegisterMeta.h"

#include "app/configs/GameConfigs.h"
#include "app/economy/BoostersManager.h"
#include "app/notifications/PushNotifications.h"
#include "app/storage/StorageManager.h"
#include "app/storage/StorageTypes.h"
#include "engine/content/Content.h"
#include "meta/crafts/CraftedThings.h"
#include "meta/match3/DodiMetaGame.h"
#include "meta/quests/QuestGraph.h"
#include "meta/quests/QuestTaskData.h"
#include "meta/screens/LevelWindows.h"
#include "meta/screens/MetaHudScreen.h"
#include "meta/screens/MetaScreen.h"
#include "meta/screens/NoticeWindow.h"
#include "meta/screens/RewardsWindow.h"
#include "meta/screens/SettingsScreen.h"
#include "meta/screens/TasksWindow.h"
#include "minigames/RegisterMinigames.h"
#include "rooms/save/RoomStorage.h"
#include "ui/transitions/Transitions.h"

namespace Dodi {

void RegisterMeta(Engine::Content& content) {
    QuonMinigames::RegisterMinigames(content);
    content.configs.Add<QuestGraph>().Add<QuestTaskDataConfig>();
    content.configs.Add<BaseDataConfig>().Add<FeaturesConfig>();
    content.configs.Add<PushNotificationsData>().Add<PushNotificationsConfig>().Add<FeaturePushNotificationsConfig>();
    content.components
        .Add<TransitionCover, MetaScreen, TasksWindow, QuestTaskView, EarnStarsWindow, LevelBriefingWindow, LivesWindow,
             MetaHudScreen, CommonClosePopup, SettingsScreen, RewardsWindow, NoticeWindow>();
    content.configs.Add<Match3MetaConfig>().Add<WinStreakConfig>().Add<BoostersSettings>();
}

void RegisterAllStorageTypes(StorageManager& manager) {
    RegisterStorageTypes(manager);
    RegisterRoomsStorage(manager);
    manager.RegisterStorageType<Match3Storage>();
    manager.RegisterStorageType<WinStreakStorage>();
    manager.RegisterStorageType<QuonStorage>();
}

} // namespace Dodi
