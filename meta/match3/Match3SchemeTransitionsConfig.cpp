/*
 * Picks the transition cover shown on the way into a level or out of it. ChooseLevelCover()
 * filters the state changes, lets the config choose an id and then checks that a transition with
 * this id exists. An empty string means no cover.
 */
#include "meta/match3/Match3SchemeTransitionsConfig.h"

#include "base/Random.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "online/configs/RemoteFeaturesContainer.h"
#include "ui/transitions/Transitions.h"

#include <algorithm>

namespace Dodi {

void Match3SchemeTransitionsConfig::Describe(Base::Fields& f) {
    BaseFeatureRemoteConfig::Describe(f);
    REMOTE_FIELDS(f, ForcedLoaders, RandomLoaders);
}

std::string Match3SchemeTransitionsConfig::ChooseLoader(int levelNumber) const {
    // A forced cover takes precedence over the random ones, and of several entries for one level
    // the first counts.
    const auto forced = std::ranges::find(ForcedLoaders, levelNumber, &ForcedLoaderByLevel::levelNumber);
    if (forced != ForcedLoaders.end()) return forced->loaderId;
    if (!RandomLoaders.empty()) return Engine::App().random.Pick(RandomLoaders);
    Engine::Log::Error("Random loaders is null or empty");
    return "";
}

std::string ChooseLevelCover(GameState from, GameState to, int levelNumber) {
    const auto* covers = Match3SchemeTransitionsConfig::Instance();
    const bool isLeaving = from == GameState::Match3; // the way back always has a random cover
    if (!covers || !(isLeaving || to == GameState::Match3)) return "";
    const std::string loader = covers->ChooseLoader(isLeaving ? 0 : levelNumber);
    // An empty id is passed on without another message, since ChooseLoader() has already logged
    // the lack of covers.
    if (loader.empty() || Transitions::Has(loader)) return loader;
    Engine::Log::Error("Can't find loader with id " + loader);
    return "";
}

} // namespace Dodi
