#include "features/apology/ApologyRewards.h"

#include "engine/text/Languages.h"
#include "meta/screens/NoticeWindow.h"
#include "ui/rewards/RewardsWindow.h"

namespace Dodi {

void ApologyRewardsFeatureController::Show(GameState, Engine::Completion<Shown> done) {
    if (save.Rewards.empty()) return done(Shown::Nothing);
    const auto [message, rewards] = std::pair(std::exchange(save.Message, ""), std::exchange(save.Rewards, {}));
    game.rewards.ApplyRewards(rewards, "apology", false);
    MarkForSaving();
    game.storage.Flush();
    const auto answer = std::make_shared<Engine::Completion<Shown>>(std::move(done));
    const std::string text =
        message.empty() ? Engine::App().languages.GetLocalizedText("apology.rewards.default") : message;
    NoticeWindow::Open(game.ui, "ApologyRewardsWindow",
                       {text, {}, [this, answer, rewards](bool) {
                            RewardsWindow::Open(game, {"apology.title", rewards, "features/dailyreward/ChestSilver"},
                                                [answer] { (*answer)(Shown::Nothing); }); // it takes nobody's turn
                        }});
}

} // namespace Dodi
