/*
 * Turns round numbers into levels of the event's chain. Play makes sure there is an order of
 * clusters, then hands the campaign a callback to ChooseLevel and switches to the branch of the
 * rounds. The order lives in the save and the round number in the progress, so calling Play again
 * continues where the player was. For a new event, BeginAnew has to come before Play.
 */
#include "features/cups/EndlessRounds.h"

#include "app/storage/StorageManager.h"
#include "base/Random.h"
#include "engine/app/Application.h"
#include "features/cups/EndContent.h"
#include "match3/screen/host/LevelPlayer.h"
#include "meta/MainManager.h"
#include "meta/home/Home.h"
#include "meta/match3/Campaign.h"
#include "meta/match3/Match3Progress.h"
#include "puzzle/levels/LevelRepository.h"

#include <algorithm>
#include <numeric>

namespace Dodi {

static constexpr const char* Branch = "endContent";
static constexpr int ClusterSize = 10;

int EndlessRounds::Number() const { return std::max(game.progress.GetLevelNumber(Branch), 1); }

void EndlessRounds::BeginAnew() {
    save.GeneratedClustersSequence.clear();
    game.progress.SetLevelNumber(1, Branch);
}

void EndlessRounds::Play() {
    ShuffleClusters();
    // The callback keeps `this`, so this object must outlive its use by the campaign. It is set
    // before UseBranch, which refreshes the home display.
    game.campaign.Rounds = {Branch, ChainOfEvent(),
                            [this](int round, int levelsCount) { return ChooseLevel(round, levelsCount); }, false};
    UseBranch(Branch);
}

void EndlessRounds::End() {
    game.progress.SetLevelNumber(1, Branch);
    game.campaign.Rounds = {};
    UseBranch("");
}

void EndlessRounds::UseBranch(const char* branch) {
    game.progress.SetActiveBranch(branch);
    if (game.CurrentHome) game.CurrentHome->Display().RefreshLevel();
}

void EndlessRounds::RoundPlayed(bool isWin) {
    // With 3 clusters, winning round 10 gives 11 - 1 = 10 and position 1; round 30 wraps to 0.
    // This is a position in the shuffled order, not the cluster found there.
    const int played = Number() - isWin; // a victory has already led to the next round
    save.LastPlayedCluster = played / ClusterSize % std::max(save.LastClustersCount, 1);
}

std::vector<std::string> EndlessRounds::AllChains() const {
    std::vector<std::string> chains;
    for (int number = 1; number <= config.ChainsCount; ++number)
        chains.push_back(config.ChainName + "_" + std::to_string(number));
    return chains;
}

std::string EndlessRounds::ChainOfEvent() const {
    // With 3 chains, event 7 gets 7 % 3 = 1, hence the suffix _2. The suffixes stay within those
    // of AllChains.
    const int number = config.ChainsCount > 0 ? save.EventId % config.ChainsCount : save.EventId;
    return config.ChainName + "_" + std::to_string(number + 1);
}

void EndlessRounds::ShuffleClusters() {
    auto* levels = game.levels.Levels().TryGetChain(ChainOfEvent());
    const int count = levels ? static_cast<int>(levels->Levels().size()) / ClusterSize : 0;
    auto& order = save.GeneratedClustersSequence;
    // An order of the right length is kept, so only a cleared one or a changed number of clusters
    // leads to a new shuffle.
    if (std::ssize(order) == count) return;
    order.resize(static_cast<std::size_t>(count));
    std::iota(order.begin(), order.end(), 0);
    Engine::App().random.Shuffle(order);
    save.LastClustersCount = count;
    save.LastPlayedCluster = 0;
    game.storage.MarkForSaving(save);
}

/// There is no level 0: the first level takes its place. Levels after the last whole cluster are played only if there
/// is no whole one.
int EndlessRounds::ChooseLevel(int round, int levelsCount) const {
    const int levelsInClusters = levelsCount / ClusterSize * ClusterSize;
    const int number = round % std::max(levelsInClusters > 0 ? levelsInClusters : levelsCount, 1);
    const auto cluster = static_cast<std::size_t>(number / ClusterSize);
    const auto& order = save.GeneratedClustersSequence;
    // Without a whole cluster both sizes are 0 and match, so the index needs its own check.
    // Example: 34 levels, order 2, 0, 1: round 37 becomes 7 in cluster 0, which is level 2 * 10 +
    // 7 = 27.
    const bool isShuffled = std::ssize(order) == levelsCount / ClusterSize && cluster < order.size();
    return std::max(isShuffled ? order[cluster] * ClusterSize + number % ClusterSize : number, 1);
}

} // namespace Dodi
