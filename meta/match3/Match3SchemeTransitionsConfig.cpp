#include "meta/match3/Match3SchemeTransitionsConfig.h"

#include "base/Random.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"

#include <algorithm>

namespace Dodi {

void Match3SchemeTransitionsConfig::Describe(Base::Fields& f) {
    BaseFeatureRemoteConfig::Describe(f);
    REMOTE_FIELDS(f, ForcedLoaders, RandomLoaders);
}

std::string Match3SchemeTransitionsConfig::ChooseLoader(int levelNumber) const {
    const auto forced = std::ranges::find(ForcedLoaders, levelNumber, &ForcedLoaderByLevel::levelNumber);
    if (forced != ForcedLoaders.end()) return forced->loaderId;
    if (!RandomLoaders.empty()) return Engine::App().random.Pick(RandomLoaders);
    Engine::Log::Error("Random loaders is null or empty");
    return "";
}

} // namespace Dodi
