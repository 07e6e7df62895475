/*
 * Connects the pass screen with the game: it opens, fills and closes the screen, and turns a claim
 * on it into paid rewards. The pass is fetched from the owner each time, because it may end while
 * a window is still waiting or open.
 */
#include "features/battlepass/BattlePassScreenController.h"

#include "app/economy/RewardEnroller.h"
#include "app/shop/Shop.h"
#include "engine/app/Log.h"
#include "features/battlepass/PassReports.h"
#include "meta/MainManager.h"
#include "ui/frames/UiManager.h"
#include "ui/shop/BankWindowController.h"

namespace Dodi {

void BattlePassScreenController::PrewarmScreenAsync() const {
    if (!owner.pass()) return;
    // The frame may be ready much later, so the pass is looked up again inside the callback.
    game.ui.Windows->Prewarm(owner.screen, [pass = lifetime.Guard(owner.pass)](BaseFrame* frame) {
        auto* screen = dynamic_cast<BattlePassScreen*>(frame);
        const auto* running = screen ? pass() : nullptr;
        if (running)
            screen->PrewarmLevelsAsync(running->LevelCount());
        else if (screen)
            Engine::Log::Error("Pass is Empty. Cannot prewarm");
    });
}

void BattlePassScreenController::ShowScreen(bool isJustBought) {
    // Copies of this function share the flag through the pointer, so the locks break once however
    // often the screen is filled.
    const auto fill = [this, breaksLocks = std::make_shared<bool>(isJustBought)](BattlePassScreen* screen) {
        const auto* pass = owner.pass();
        if (!screen || !pass) return;
        screen->OnClaim = [this, screen](int level, auto track) { Claim(level, track, *screen); };
        screen->OnBuy = owner.sell;
        owner.opened();
        Fill(*pass, *screen);
        screen->Present(*pass, owner.save);
        if (std::exchange(*breaksLocks, false)) screen->AnimatePremiumUnlocked(); // only the first time
    };
    // Tells the owner whether anything was claimed during this visit, and resets the flag for the
    // next one.
    game.ui.Windows->Show<BattlePassScreen>(owner.screen, ShowingQueueType::ReplaceServed, fill,
                                            lifetime.Guard([this] { owner.closed(std::exchange(hasClaimed, false)); }));
}

void BattlePassScreenController::Fill(const BattlePassController& pass, BattlePassScreen& screen) const {
    const auto price = [&store = game.shop.store, id = pass.Config.InAppId] { return store.GetPrice(id); };
    screen.Show(pass, price, owner.look());
}

void BattlePassScreenController::Claim(int level, BattlePassController::Track track, BattlePassScreen& screen) {
    auto* const pass = owner.pass();
    const auto rewards = pass ? pass->Claim(level, track) : std::vector<RewardInfo>();
    // Nothing is reported, paid or saved unless the pass has handed out rewards.
    if (rewards.empty()) return;
    hasClaimed = true;
    ReportClaim(game, *pass, rewards);
    game.rewards.ApplyRewards(rewards, "BattlePass");
    // Follows the claim and the payment, so that what is saved includes them.
    owner.save();
    Fill(*pass, screen);
    screen.PlayRewardsRise(level, track, rewards);
}

void BattlePassScreenController::RefreshAfterPurchase() const {
    const auto* pass = owner.pass();
    auto* screen = game.ui.FindActiveFrame<BattlePassScreen>(owner.screen);
    if (!pass || !screen) return;
    // Replaces the offer with the look for owners: no buy button, no price, and a ticket that
    // can't be pressed.
    Fill(*pass, *screen);
    // ShowScreen() breaks the locks after a purchase for which the player has waited.
    if (!game.bank.Activity.IsPurchaseInProgress()) screen->AnimatePremiumUnlocked();
}

void BattlePassScreenController::CloseScreen() const {
    auto* screen = game.ui.FindActiveFrame<BattlePassScreen>(owner.screen);
    if (!screen) return;
    // Must come before hiding, which calls OnHide() and would otherwise mark the progress as seen.
    screen->Forget();
    game.ui.HideActiveFrame(*screen);
}

} // namespace Dodi
