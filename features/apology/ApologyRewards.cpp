#include "features/apology/ApologyRewards.h"

#include "app/economy/RewardEnroller.h"
#include "app/storage/StorageManager.h"
#include "engine/content/JsonFields.h"
#include "engine/text/Languages.h"
#include "meta/account/ZephOnlineManager.h"
#include "ui/rewards/RewardsWindow.h"

#include <stdexcept>

namespace Dodi {

/// Stores an apology that the support team has sent: a message, and the rewards as JSON. Replaces an earlier one that
/// the player has not seen yet.
static void Receive(const std::vector<std::string>& args) {
    if (args.size() < 2)
        throw std::invalid_argument("Patch ApologyRewardsPatchHandler require 2 arguments but have empty args list");
    std::vector<RewardInfo> rewards;
    const auto read = Engine::FromJsonText(args[1], rewards, {.ignoreCase = true});
    if (!read) throw std::invalid_argument(read.GetError().ToText());
    auto& save = Storage::GetOrCreate<ApologyRewardsSave>();
    save.Message = args[0];
    save.Rewards = std::move(rewards);
    Storage::MarkForSaving<ApologyRewardsSave>();
}

ApologyRewardsFeatureController::ApologyRewardsFeatureController(MainManager& game,
                                                                 const ApologyRewardsFeatureConfig& config)
    : GameFeature("ApologyRewardsFeatureController", game, config) {
    game.online.Patcher.AddOperation("ApplyApology", Receive);
}

void ApologyRewardsFeatureController::Show(GameState, Engine::Completion<Shown> done) {
    if (save.Rewards.empty()) return done(Shown::Nothing);
    const auto [message, rewards] = std::pair(std::exchange(save.Message, ""), std::exchange(save.Rewards, {}));
    game.rewards.ApplyRewards(rewards, "apology", false);
    MarkForSaving();
    const std::string text = message.empty() ? Engine::Translate("apology.rewards.default") : message;
    RewardsWindow::Open(game, {.rewards = rewards, .text = text, .window = "ApologyRewardsWindow"},
                        [done] { done(Shown::Nothing); }); // doesn't count as a window of the show chain
}

} // namespace Dodi
