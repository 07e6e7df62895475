#include "features/Features.h"

#include "engine/content/Content.h"
#include "features/dailyreward/DailyRewardController.h"
#include "features/dailyreward/DailyRewardWindow.h"

namespace Dodi {

// A feature has a line in each of these.

void RegisterFeatures(Engine::Content& content) {
    content.configs.Add<DailyRewardEventConfig>();
    content.components.Add<DailyRewardWindow, DailyRewardDaySlot, DailyRewardProgressBarSlot>();
}

static void RegisterFeatureStorages(StorageManager& storage) {
    storage.RegisterStorageType<DailyRewardStorage>(); //
}

/// One without a config is not there.
template <class Feature, class Config>
static void Add(MainManager& game) {
    if (const auto* config = Config::Instance()) game.features.AddFeature<Feature>(game, *config);
}

static void AddFeatures(MainManager& game) {
    Add<DailyRewardEventController, DailyRewardEventConfig>(game); //
}

FeatureSet AllFeatures() { return {RegisterFeatureStorages, AddFeatures}; }

} // namespace Dodi
