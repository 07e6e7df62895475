/*
 * Gathers the level chains that the campaign and the features use, and asks the level player to
 * look for updates of them. Host and rules come from the remote config; without one, nothing
 * happens at all.
 */
#include "meta/match3/NewerLevels.h"

#include "app/configs/AbTestConfigs.h"
#include "app/configs/Environment.h"
#include "app/features/FeaturesManager.h"
#include "app/features/Hooks.h"
#include "engine/app/Application.h"
#include "engine/app/Device.h"
#include "match3/screen/host/LevelPlayer.h"
#include "match3/session/levels/Match3LevelManager.h"
#include "meta/match3/Campaign.h"

#include <algorithm>

namespace Dodi {

using Puzzle::Match3::DeployType;

void LookForNewerLevels(Puzzle::Match3::LevelPlayer& levels, const FeaturesManager& features) {
    const auto* config = Match3FutureRemoteConfig::Instance();
    if (!config) return;
    // An empty id leaves the rules of the level player as they are. Otherwise they are set before
    // the request below.
    if (!config->RulesId.empty()) levels.UseRules(config->RulesId);
    std::vector<std::string> chains;
    // Campaign chains a, b and event chains b, c give a, b, c.
    const auto add = [&](const std::string& chain) {
        if (std::ranges::find(chains, chain) == chains.end()) chains.push_back(chain);
    };
    std::ranges::for_each(CampaignChains(), add);
    for (auto& feature : features.Features())
        if (const auto* rounds = dynamic_cast<const IEndContentEvent*>(feature.get()))
            std::ranges::for_each(rounds->AllChains(), add);
    // Any platform but Android asks for the Desktop levels.
    const bool isAndroid = Engine::App().device.platform == Engine::PlatformKind::Android;
    levels.LookForUpdates({.host = config->Match3LevelsUrl,
                           .deployType = Environment::IsProd() ? DeployType::prod : DeployType::stable,
                           .platform = isAndroid ? "Android" : "Desktop",
                           .chains = std::move(chains)});
}

} // namespace Dodi
