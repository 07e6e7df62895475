#include "meta/match3/Match3SchemeTransitionsConfig.h"

#include "base/Random.h"
#include "engine/app/Application.h"

#include <algorithm>

namespace Dodi {

void Match3SchemeTransitionsConfig::Describe(Base::Fields& f) {
    BaseFeatureRemoteConfig::Describe(f);
    f.Remote("ForcedLoaders", ForcedLoaders);
    f.Remote("RandomLoaders", RandomLoaders);
}

std::string Match3SchemeTransitionsConfig::ChooseLoader(int levelNumber) const {
    const auto forced = std::ranges::find(ForcedLoaders, levelNumber, &ForcedLoaderByLevel::levelNumber);
    return forced != ForcedLoaders.end() ? forced->loaderId : Engine::App().random.Pick(RandomLoaders);
}

} // namespace Dodi
