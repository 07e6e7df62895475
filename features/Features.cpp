#include "features/Features.h"

#include "engine/content/Content.h"
#include "features/apology/ApologyRewards.h"
#include "features/backtogame/BackToGame.h"
#include "features/dailyreward/DailyRewardController.h"
#include "features/dailyreward/DailyRewardWindow.h"
#include "features/impassable/ImpassableLevelReward.h"
#include "features/outofmoves/BonusOutOfMoves.h"
#include "features/personalreward/PersonalReward.h"
#include "features/rateus/RateUs.h"

namespace Dodi {

// A feature has a line in each of these.

void RegisterFeatures(Engine::Content& content) {
    content.configs.Add<DailyRewardEventConfig>();
    content.configs.Add<ApologyRewardsFeatureConfig>().Add<BackToGameFeatureConfig>();
    content.configs.Add<ImpassableLevelRewardConfig>().Add<ABBonusOutOfMovesConfig>();
    content.configs.Add<PersonalRewardConfig>().Add<RateUsConfig>();
    content.components.Add<DailyRewardWindow, DailyRewardDaySlot, DailyRewardProgressBarSlot>();
}

static void RegisterFeatureStorages(StorageManager& storage) {
    storage.RegisterStorageType<DailyRewardStorage>();
    storage.RegisterStorageType<ApologyRewardsSave>();
    storage.RegisterStorageType<BackToGameStorage>();
    storage.RegisterStorageType<ImpassableLevelRewardStorage>();
    storage.RegisterStorageType<BonusOutOfMovesStorage>();
    storage.RegisterStorageType<PersonalRewardStorage>();
    storage.RegisterStorageType<RateUsStorage>();
}

/// One without a config is not there.
template <class Feature, class Config>
static void Add(MainManager& game) {
    if (const auto* config = Config::Instance()) game.features.AddFeature<Feature>(game, *config);
}

static void AddFeatures(MainManager& game) {
    Add<DailyRewardEventController, DailyRewardEventConfig>(game);
    Add<ApologyRewardsFeatureController, ApologyRewardsFeatureConfig>(game);
    Add<BackToGameFeatureController, BackToGameFeatureConfig>(game);
    Add<ImpassableLevelRewardFeature, ImpassableLevelRewardConfig>(game);
    Add<BonusOutOfMovesFeatureController, ABBonusOutOfMovesConfig>(game);
    Add<PersonalRewardFeatureController, PersonalRewardConfig>(game);
    Add<RateUsController, RateUsConfig>(game);
}

FeatureSet AllFeatures() { return {RegisterFeatureStorages, AddFeatures}; }

} // namespace Dodi
