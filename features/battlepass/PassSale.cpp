/*
 * Sells the golden pass and hands out what comes with it. Offer() starts a routine that opens the
 * offer window, waits for the purchase, shows the congratulation and then reports the outcome.
 * Activate() grants the premium state and the pack. Two members link these steps: soldFrom carries
 * the screen of the offer to the purchase report, and unseenCoins marks granted coins that the
 * counter does not show yet, until ShowPack(), ShowCoinsOnCounter() or the end of the offer clears
 * it.
 */
#include "features/battlepass/PassSale.h"

#include "app/economy/Currencies.h"
#include "app/economy/LivesManager.h"
#include "app/storage/CommonStorage.h"
#include "engine/app/Application.h"
#include "engine/scene/Scenes.h"
#include "engine/text/Languages.h"
#include "engine/time/Ask.h"
#include "features/battlepass/BattlePass.h"
#include "features/battlepass/BattlePassWindows.h"
#include "features/battlepass/PassReports.h"
#include "meta/MainManager.h"
#include "ui/rewards/RewardsWindow.h"
#include "ui/shop/BankWindowController.h"

namespace Dodi {

std::string OfferIdOf(const BattlePassController& pass) {
    return Base::Format("{0}_{1}", pass.Save.ConfigId, pass.Save.InstanceId);
}

/// Returns false if the player has got the pass meanwhile, by a late payment, or if it has gone.
static bool IsForSale(const GoldenPassOffer& offer) {
    // Asked anew each time, because the pass may end while the offer waits for the player.
    const BattlePassController* const pass = offer.pass();
    return pass && !pass->Save.IsPremiumActive && (!offer.isForSale || offer.isForSale());
}

/// Opens the offer; outside of levels and the merge board, above the current window. If no more levels of the pass can
/// be won, it shows the golden rewards of all completed levels.
static void AskForGoldenPass(MainManager& game, const GoldenPassOffer& offer, std::function<void(bool)> onAnswered) {
    const BattlePassController& pass = *offer.pass();
    // Inside a level both flags are false, so the normal window opens there even for a closed or
    // completed pass. Elsewhere a closed pass gets the last chance, and a completed one that is
    // still open gets the rewards window.
    const bool isOver = pass.Save.Closed && !offer.isInLevel;
    const bool isLast = isOver || (pass.AllLevelsCompleted() && !offer.isInLevel);
    BattlePassBuyWindow::Open(offer.isInLevel ? *game.ui.Windows : *game.ui.Popups,
                              isOver   ? "BattlePassBuyPremiumLastChance"
                              : isLast ? "BattlePassBuyPremiumRewardsWindow"
                                       : "BattlePassBuyPremiumWindow",
                              offer.isInLevel ? ShowingQueueType::OutOfQueue : ShowingQueueType::ReplaceServed,
                              {.name = Engine::Translate(pass.Config.NameKey),
                               .text = isLast ? offer.lastText : offer.text,
                               .skin = pass.Config.SkinId,
                               .timeLeft = offer.timeLeft,
                               .price = [&game, id = offer.item.Id] { return game.shop.store.GetPrice(id); },
                               .hasPrices = [&game] { return game.shop.store.IsPricesReady(); },
                               .isForSale = [offer] { return IsForSale(offer); },
                               .packs = isLast ? pass.PacksForBuyers() : std::vector{pass.Config.PackForBuyers()},
                               .rules = offer.rules,
                               .moves = offer.moves,
                               .hasPlayer = pass.Config.HasBuyPremiumBonus && !isOver,
                               .answer = std::move(onAnswered)});
}

// The offer is taken by value because the routine outlives the call. Each way out calls `done`
// once, with true only after a successful purchase.
static Engine::Routine Sell(MainManager& game, GoldenPassOffer offer, std::function<void(bool)> done) {
    if (!IsForSale(offer)) co_return done(false);
    const auto ask = [&](auto respond) { AskForGoldenPass(game, offer, std::move(respond)); };
    const bool isWanted = (co_await Engine::Ask<bool>(ask)).value_or(false);
    // Checked again after the wait for the answer; the next line also relies on the pass still
    // being there.
    if (!isWanted || !IsForSale(offer)) co_return done(false);
    // Copied now, since the pass may be gone when the purchase ends and the log needs both.
    const std::string name = Engine::Translate(offer.pass()->Config.NameKey), product = offer.item.Id;
    if (!game.shop.store.GetStoreItem(product)) Engine::Log::Error("Can`t find store item " + product);
    const auto buy = [&](auto respond) {
        // Waits until the message about the purchase is closed.
        game.bank.Activity.Buy({.item = offer.item, .onMessageClosed = std::move(respond)});
    };
    const std::optional<PurchaseResult> result = co_await Engine::Ask<PurchaseResult>(buy);
    Engine::Log::Message(Base::Format("{0} {1} {2} {3}", name, result.value_or(PurchaseResult::Fail),
                                      game.bank.Activity.FailureReason, product));
    // If the pass has ended during the payment, there is nothing to congratulate on, and the
    // outcome is false despite the success.
    const bool isBought = result == PurchaseResult::Success && offer.pass();
    if (isBought && !offer.isInLevel) // other windows must not cover the congratulation
        for (auto* layer : {game.ui.Windows.get(), game.ui.Popups.get()}) layer->HideAll();
    if (isBought) co_await Engine::Ask<>(offer.congratulate);
    done(isBought);
}

Engine::RoutineHandle PassSale::Offer(GoldenPassOffer offer, std::function<void(bool)> done) {
    // Set before the routine starts, because Activate() reads it for the report.
    soldFrom = offer.fromScreen;
    const auto finish = [this, done = std::move(done)](bool isBought) {
        // After a purchase Activate() has already reset it. Without one it is reset here, so that
        // a later payment is not credited to this screen.
        if (!isBought) soldFrom = DefaultScreen;
        // An earlier order may have been paid while the offer was open. Nothing presents its pack.
        if (std::exchange(unseenCoins, 0) > 0) game.currencies.NotifyCurrenciesUpdated();
        done(isBought);
    };
    running = Engine::App().scenes.routines.Start(
        &game.ui, [&game = game, offer = std::move(offer), finish] { return Sell(game, offer, finish); });
    return running;
}

// With isShownSoon, the coins of the pack are granted but held back from the counter, and
// unseenCoins remembers them. The caller then has to follow with ShowPack() or
// ShowCoinsOnCounter(). Otherwise unseenCoins is 0 and nothing is left to present.
void PassSale::Activate(BattlePassController& pass, bool isShownSoon) {
    pass.ActivatePremium();
    unseenCoins = isShownSoon ? pass.Config.CoinsForBuyers() : 0;
    game.rewards.ApplyRewards(pass.Config.PackForBuyers().RewardInfos, PassOfMonth, !isShownSoon);
    // Takes the screen and puts the default back in one step, so the next purchase does not
    // inherit it.
    ReportPurchase(game, pass, std::exchange(soldFrom, DefaultScreen), OfferIdOf(pass));
}

void PassSale::ShowPack(const BattlePassController& pass, std::function<void()> done) {
    const FeatureRewardPackConfig pack = pass.Config.PackForBuyers();
    // True if no coins were held back, which means that the counter includes them already.
    const bool areCoinsCounted = std::exchange(unseenCoins, 0) == 0;
    RewardsWindow::Open(game,
                        {.titleTerm = "battlepass.bonus",
                         .rewards = pack.RewardInfos,
                         .chest = pack.PackRewardViewId,
                         .areCoinsCounted = areCoinsCounted,
                         .window = "BattlePassRewardWindow"},
                        std::move(done));
}

void PassSale::ShowCoinsOnCounter(std::function<void()> done) {
    constexpr double Duration = 1; // seconds, before the next window covers the counter
    // The delayed callback below owns this lock, so input stays blocked during the wait.
    auto lock = std::make_shared<const InputLock>(game.ui, "ShowCoinsOnCounter", InputManager::LockLevel::LockAllInput);
    unseenCoins = 0;
    game.currencies.NotifyCurrenciesUpdated();
    Engine::CallAfter(Duration, game.ui, [lock = std::move(lock), done = std::move(done)] { done(); });
}

void GiveProfileBonuses(MainManager& game, const std::string& pass, int maxLives) {
    // Raised before the refill, so that the lives fill up to the new maximum.
    game.lives.SetNewMaxLives(maxLives, pass);
    game.lives.RefillLivesCount();
    CommonSavedData::SetProfileFrame("avatar_frame_violet");
    CommonSavedData::SetProfileNameColor("gold_name");
}

void TakeProfileBonuses(MainManager& game, const std::string& pass) {
    game.lives.RemoveMaxLives(pass);
    // The passes of the month and of merge events share one frame and name colour, so these stay
    // while either still raises the maximum of lives. The entry of the ending pass has to be
    // removed first, or it would be found here.
    if (game.lives.HasMaxLives(PassOfMonth) || game.lives.HasMaxLives(PassOfMerge)) return;
    CommonSavedData::SetProfileFrame("");
    CommonSavedData::SetProfileNameColor("");
}

} // namespace Dodi
