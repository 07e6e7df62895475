/*
 * Turns level numbers into uids. LevelUid() tries ChosenLevel, the rounds of a contest, the chain
 * named like the active branch and at last the campaign chains. Nothing is cached, so a change of
 * the progress or of the public fields counts from the next call on.
 */
#include "meta/match3/Campaign.h"

#include "app/configs/AbTestConfigs.h"
#include "engine/text/Languages.h"
#include "meta/match3/Match3Progress.h"
#include "online/configs/RemoteFeaturesContainer.h"
#include "puzzle/levels/LevelRepository.h"

#include <algorithm>

namespace Dodi {

std::string Campaign::UidAt(const std::string& name, int position) const {
    auto* chain = levels.TryGetChain(name);
    // Position 3 is index 2. Zero and negative positions give the first level, and those past the
    // end an empty uid.
    const auto index = static_cast<std::size_t>(std::max(position, 1) - 1);
    return chain && index < chain->Levels().size() ? chain->Levels()[index].Uid() : "";
}

std::string Campaign::LevelUid(int number) const {
    if (!ChosenLevel.uid.empty() && number == ChosenLevel.number) return ChosenLevel.uid;
    const std::string branch = progress.GetActiveBranch();
    // An empty result for a round is final. Only if the chain of the rounds doesn't exist does the
    // search go on below.
    if (Rounds.chooseLevel && branch == Rounds.branch)
        if (auto* chain = levels.TryGetChain(Rounds.chain))
            return UidAt(Rounds.chain, Rounds.chooseLevel(number, static_cast<int>(chain->Levels().size())));
    if (std::string uid = UidAt(branch, number); !uid.empty()) return uid;
    for (const std::string& name : CampaignChains())
        if (std::string uid = UidAt(name, number); !uid.empty()) return uid;
    return "";
}

std::string Campaign::CurrentLevelUid() const { return LevelUid(progress.GetActiveBranchLevelNumber()); }

int Campaign::LastLevel() const {
    std::size_t maxCount = 0;
    // Both chains count from level 1, so the longer one decides: 50 and 80 levels make 80, not
    // 130.
    for (const std::string& name : CampaignChains())
        if (auto* chain = levels.TryGetChain(name)) maxCount = std::max(maxCount, chain->Levels().size());
    return static_cast<int>(maxCount);
}

std::array<std::string, 2> CampaignChains() {
    const std::string defaultChain(Match3FutureRemoteConfig::Match3DefaultChain);
    const auto* config = Match3FutureRemoteConfig::Instance();
    return {config ? config->Chain : defaultChain, defaultChain};
}

std::string LevelName(int number, bool isRound) {
    return Engine::Translate(isRound ? "endcontent.round" : "metascreen.level") + " " + std::to_string(number);
}

} // namespace Dodi
