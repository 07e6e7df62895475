#include "features/Features.h"

#include "engine/content/Content.h"
#include "features/announcement/RoomAnnouncement.h"
#include "features/apology/ApologyRewards.h"
#include "features/backtogame/BackToGame.h"
#include "features/cascade/CascadeEventController.h"
#include "features/cascade/CascadeWindows.h"
#include "features/common/EventWidget.h"
#include "features/dailyreward/DailyRewardController.h"
#include "features/dailyreward/DailyRewardWindow.h"
#include "features/impassable/ImpassableLevelReward.h"
#include "features/missionbonus/MissionBonusController.h"
#include "features/missionbonus/MissionBonusWindow.h"
#include "features/outofmoves/BonusOutOfMoves.h"
#include "features/personalreward/PersonalReward.h"
#include "features/pinata/PinataController.h"
#include "features/pinata/PinataWindows.h"
#include "features/rateus/RateUs.h"
#include "features/socialmedia/SocialMedia.h"

#include <algorithm>

namespace Dodi {

// A feature has a line in each of these.

void RegisterFeatures(Engine::Content& content) {
    content.components.Add<LiveText, PrizeView, EventWidget>();
    content.configs.Add<CascadeEventControllerConfig>().Add<PinataConfig>().Add<MissionBonusConfig>();
    content.components.Add<CascadeEventStartWindow, CascadeEventWindow, CascadeEventView>();
    content.components.Add<PinataMainWindow, PinataSmallObject, PinataRewardWindow>();
    content.components.Add<MissionBonusMainWindow>();
    content.configs.Add<DailyRewardEventConfig>();
    content.configs.Add<AnnouncementConfig>().Add<SocialMediaFeatureRemoteConfig>();
    content.components.Add<AnnouncementWindow, AnnouncedCraft, SocialMediaButton>();
    content.configs.Add<ApologyRewardsFeatureConfig>().Add<BackToGameFeatureConfig>();
    content.configs.Add<ImpassableLevelRewardConfig>().Add<ABBonusOutOfMovesConfig>();
    content.configs.Add<PersonalRewardConfig>().Add<RateUsConfig>();
    content.components.Add<DailyRewardWindow, DailyRewardDaySlot, DailyRewardProgressBarSlot>();
}

static void RegisterFeatureStorages(StorageManager& storage) {
    storage.RegisterStorageType<DailyRewardStorage>();
    storage.RegisterStorageType<ApologyRewardsSave>();
    storage.RegisterStorageType<AnnouncementSave>();
    storage.RegisterStorageType<SocialMediaStorage>();
    storage.RegisterStorageType<BackToGameStorage>();
    storage.RegisterStorageType<ImpassableLevelRewardStorage>();
    storage.RegisterStorageType<BonusOutOfMovesStorage>();
    storage.RegisterStorageType<PersonalRewardStorage>();
    storage.RegisterStorageType<RateUsStorage>();
    storage.RegisterStorageType<CascadeEventStorage>();
    storage.RegisterStorageType<PinataStorage>();
    storage.RegisterStorageType<MissionBonusSave>();
}

/// A game, and which features it gets: those with these configs, or all.
struct GameToFill {
    MainManager& game;
    const std::vector<std::string>& wanted;
};

/// One without a config is not there.
template <class Feature, class Config>
static void Add(const GameToFill& to) {
    const auto* config = Config::Instance();
    const bool isWanted =
        to.wanted.empty() || std::ranges::find(to.wanted, Base::TypeName<Config>()) != to.wanted.end();
    if (config && isWanted) to.game.features.AddFeature<Feature>(to.game, *config);
}

static void AddFeatures(const GameToFill& game) {
    Add<DailyRewardEventController, DailyRewardEventConfig>(game);
    Add<AnnouncementFeatureController, AnnouncementConfig>(game);
    Add<SocialMediaFeatureController, SocialMediaFeatureRemoteConfig>(game);
    Add<ApologyRewardsFeatureController, ApologyRewardsFeatureConfig>(game);
    Add<BackToGameFeatureController, BackToGameFeatureConfig>(game);
    Add<ImpassableLevelRewardFeature, ImpassableLevelRewardConfig>(game);
    Add<BonusOutOfMovesFeatureController, ABBonusOutOfMovesConfig>(game);
    Add<PersonalRewardFeatureController, PersonalRewardConfig>(game);
    Add<RateUsController, RateUsConfig>(game);
    Add<CascadeEventController, CascadeEventControllerConfig>(game);
    Add<PinataController, PinataConfig>(game);
    Add<MissionBonusFeatureController, MissionBonusConfig>(game);
}

FeatureSet AllFeatures(std::vector<std::string> onlyWithConfigs) {
    return {RegisterFeatureStorages,
            [wanted = std::move(onlyWithConfigs)](MainManager& game) { AddFeatures({game, wanted}); }};
}

} // namespace Dodi
