#include "features/Features.h"

namespace Dodi {

// A feature has a line in each of these.

void RegisterFeatures(Engine::Content&) {}

static void RegisterFeatureStorages(StorageManager&) {}

static void AddFeatures(MainManager&) {}

FeatureSet AllFeatures() { return {RegisterFeatureStorages, AddFeatures}; }

} // namespace Dodi
