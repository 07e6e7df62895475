/*
 * Ties the season pass of the current merge event to its screen, its sale and the rewards for its
 * levels. The event can end during a sale or an open window, so callbacks look the pass up again
 * instead of keeping it. OfferPremium() starts the sale, ActivatePremium() grants the benefits,
 * and `reservedCoins` links the two until the sale finishes. PresentLevelUp() starts a routine
 * that pays the rewards first, then shows them and sends the level's number to the board.
 */
#include "features/merge/MergeBattlePass.h"

#include "app/economy/LivesManager.h"
#include "app/economy/RewardEnroller.h"
#include "app/storage/StorageManager.h"
#include "base/Text.h"
#include "engine/text/Languages.h"
#include "engine/time/Ask.h"
#include "features/battlepass/BattlePassWindows.h"
#include "features/common/AlikeRewards.h"
#include "features/merge/BattlePassMergeRewardWindow.h"
#include "features/merge/MergeFeatureController.h"
#include "meta/MainManager.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardsWindow.h"
#include "ui/shop/BankWindowController.h"
#include "ui/states/GameStateManager.h"

#include <algorithm>
#include <utility>

namespace Dodi {

/// Rewards of the pass may open boxes of the board, which is therefore updated when the screen closes.
MergeBattlePass::MergeBattlePass(MainManager& game, MergeFeatureController& feature, MergeStateSwitcher& board)
    : Screen(game, {.screen = "MergeBattlePassScreen",
                    .pass = [this] { return CurrentPass(); },
                    .look = [this] { return ScreenLook(); },
                    .sell =
                        [this] {
                            const auto done = [this](bool isBought) {
                                if (isBought) ShowEventScreen(true);
                            };
                            return OfferPremium("BattlePassScreen", done); // name of the screen for analytics
                        },
                    .save = [&feature] { feature.MarkForSaving(); },
                    .closed =
                        [&board](bool hasTaken) {
                            if (hasTaken && board.Board()) board.Board()->Board().HighlightUnlockableBoxes();
                        }}),
      game(game), feature(feature), board(board) {}

// The callbacks of Screen reach `feature` through this method. Screen is declared first and so
// constructed before that member, which means that they may run only after the constructor.
BattlePassController* MergeBattlePass::CurrentPass() const {
    EventInstance* const event = feature.CurrentEvent();
    return event && event->Pass ? &*event->Pass : nullptr;
}

void MergeBattlePass::ShowEventScreen(bool isJustBought) {
    if (!CurrentPass()) return feature.Album().Show();
    // The tutorial ends here however the screen is opened, by the board's button or after a
    // purchase.
    if (auto* const merge = board.Board()) merge->Tutorials().CompleteAlbumTutorial();
    Screen.ShowScreen(isJustBought);
}

/// The golden pass raises the limit of energy.
BattlePassScreen::ScreenContent MergeBattlePass::ScreenLook() const {
    // Needs a current event, unlike CurrentPass(), which copes without one.
    const EventInstance& event = *feature.CurrentEvent();
    return {feature.TimeUntil(event.Save.EndDate), "merge/Bolt",
            Base::Format("+{0}", event.Config.BattlePassAdditionalMaxEnergy)};
}

// --- the golden pass

Engine::RoutineHandle MergeBattlePass::OfferPremium(const char* fromScreen, std::function<void(bool)> done) {
    // Without a pass, `done` is told before this method returns, and the handle is empty.
    const EventInstance* const event = feature.CurrentEvent();
    if (!event || !event->Pass) {
        done(false);
        return {};
    }
    const EventConfig& config = event->Config;
    const std::string text = Base::Format(Engine::Translate("merge.battlepass.buy.text"),
                                          config.BattlePassAdditionalMaxEnergy, config.BattlePassAdditionalEnergy);
    ShopItem item = MergeProducts::Premium(config);
    item.ViewId = OfferIdOf(*event->Pass);
    const auto finish = [this, done = std::move(done)](bool isBought) {
        // Empties the member in either case, so that the coins of one sale can't be released again
        // by the next. If 500 were reserved, a failed sale releases 500 here. A sale that never
        // reached ActivatePremium() releases 0.
        const int coins = std::exchange(reservedCoins, 0);
        if (auto* const merge = board.Board(); merge && !isBought) // after a purchase, their flight releases them
            merge->Board().Coins.ReleaseReservedAmount(coins);
        done(isBought);
    };
    return sale.Offer(
        {.fromScreen = fromScreen,
         .pass = [this] { return CurrentPass(); },
         .item = std::move(item),
         .timeLeft = feature.TimeUntil(event->Save.EndDate),
         .text = text,
         .lastText = event->Pass->Save.Closed ? Engine::Translate("merge.battlepass.lastchance.text") : text,
         .rules = "MergeBattlePassInstructionWindow",
         .congratulate =
             [this](auto onShown) {
                 if (game.states.State() == GameState::Merge)
                     ShowCongratulation(onShown);
                 else // at home, after the end of the event
                     sale.ShowCoinsOnCounter(onShown);
             }},
        finish);
}

void MergeBattlePass::ShowCongratulation(std::function<void()> done) {
    // Reached only in the Merge state, so the event is read without a check.
    const EventConfig& config = feature.CurrentEvent()->Config;
    // Read before the window opens, so that its callback needs only two numbers and not the event.
    const int maxEnergyBonus = config.BattlePassAdditionalMaxEnergy, energyBonus = config.BattlePassAdditionalEnergy;
    BattlePassPremiumActivateWindow::Open(
        game.ui, "MergeBattlePassActivateWindow", Engine::Translate("merge.battlepass.activated.text"),
        config.BattlePass.SkinId, [=](auto& window) { window.SetPremiumMergeEnergy(maxEnergyBonus, energyBonus); },
        [this, done = std::move(done)] {
            // The event may have ended while the window was open. `done` is called or handed on in
            // both cases, so that the sale learns of the end.
            EventInstance* const event = feature.CurrentEvent();
            if (event && event->Pass)
                sale.ShowPack(*event->Pass, done);
            else
                done();
        });
}

/// The limit is the usual number of lives plus the bonus of this pass. The monthly pass sets a limit of its own.
void MergeBattlePass::ApplyProfileBonuses() const {
    const EventInstance* const event = feature.CurrentEvent();
    // Gives nothing until the golden pass is active.
    if (!event || !event->Pass || !event->Save.BattlePass.IsPremiumActive) return;
    const BattlePassEventConfig& config = event->Config.BattlePass;
    // If the usual number of lives is 5 and the bonus 3, the limit becomes 8.
    if (config.HasBuyPremiumBonus)
        GiveProfileBonuses(game, PassOfMerge, LivesManager::DefaultMaxLivesCount + config.LivesLimitBonus);
}

void MergeBattlePass::RemoveProfileBonuses() const {
    // The limit of lives under PassOfMerge shows that the benefits were given; without it there is
    // nothing to take away.
    if (game.lives.HasMaxLives(PassOfMerge)) TakeProfileBonuses(game, PassOfMerge);
}

void MergeBattlePass::ActivatePremium() {
    EventInstance* const event = feature.CurrentEvent();
    // A pass that is already active is left alone, so that the energy isn't paid a second time.
    if (!event || !event->Pass || event->Save.BattlePass.IsPremiumActive) return;
    // Comes before ApplyProfileBonuses(), which gives nothing while IsPremiumActive is unset.
    sale.Activate(*event->Pass, sale.IsRunning());
    // Coins are held back only if the board is there and a sale is running, because the end of
    // that sale clears `reservedCoins` again.
    if (auto* const merge = board.Board(); merge && sale.IsRunning()) {
        reservedCoins = event->Pass->Config.CoinsForBuyers();
        merge->Board().Coins.Reserve(reservedCoins);
    }
    ApplyProfileBonuses();
    const auto pay = [this](int energy, const char* reason) {
        if (energy > 0)
            game.rewards.ApplyReward({"MergeCurrency", "MergeEnergy", energy}, reason, true, ExpenseType::Paid);
    };
    // Fills the energy up to the limit: with a limit of 120 and 70 left, 50 are paid. This comes
    // before the bonus of the pass, which would otherwise count as energy at hand and make the
    // filling smaller. Away from the board, only the bonus is paid.
    if (game.states.State() == GameState::Merge) pay(event->GetMaxEnergy() - event->Save.energy, "bp_premium_purchase");
    pay(event->Config.BattlePassAdditionalEnergy, "BattlePass");
    feature.MarkForSaving();
    Screen.RefreshAfterPurchase();
}

// --- new levels

bool MergeBattlePass::IsLevelUp() const {
    const EventInstance* const event = feature.CurrentEvent();
    const auto* const merge = board.Board();
    // `isPresenting` is needed because PresentNewLevel() updates LastReceivedLevelUpReward at its
    // start, long before the number lands.
    return isPresenting || (merge && merge->Board().IsMainTutorialCompleted && event && event->HasNewLevel());
}

void MergeBattlePass::PresentLevelUp() {
    // IsLevelUp() alone isn't enough: `isPresenting` is already false while the routine still
    // waits for the window to close. IsRunning() keeps a second presentation from starting then.
    if (!presentation.IsRunning() && IsLevelUp()) presentation.Start([this] { return PresentNewLevel(); });
}

/// Sorts energy of the board first, then its other currencies and energy of any other type, then everything else.
static int OrderOf(const RewardInfo& reward) {
    const bool isCurrency = reward.Type == "MergeCurrency", isEnergy = reward.Subtype == "MergeEnergy";
    if (isCurrency && isEnergy) return 0;
    return isCurrency || isEnergy ? 1 : 2;
}

Engine::Routine MergeBattlePass::PresentNewLevel() {
    isPresenting = true;
    EventInstance* const event = feature.CurrentEvent();
    const int level = event->ReachedLevel();
    std::vector<RewardInfo> rewards;
    // Moves the number in the save to the new level before anything is shown, so that no level is
    // paid twice. From level 3 to level 5, the loop runs for 3 and 4 and collects the rewards with
    // the numbers 2 and 3.
    for (int passed = std::exchange(event->Save.LastReceivedLevelUpReward, level); passed < level; ++passed)
        AddAlike(rewards, event->Config.LevelUp.FindReward(passed - 1));
    // Rewards of equal rank keep the order of their levels.
    std::ranges::stable_sort(rewards, {}, OrderOf);
    game.ui.Windows->Hide(); // closes whatever is open
    game.ui.Popups->Hide();
    // Must come before `rewards` is moved into the window, which only shows what has been paid
    // here.
    feature.Pay(rewards, "LevelUp");
    const MergeGame::MainConfig& config = board.Board()->Board().Config;
    // The player may be merging, and must not close the window by accident.
    auto lock = std::make_shared<const InputLock>(game.ui, "BattlePassMergeRewardWindowController",
                                                  InputManager::LockLevel::LockAllInput);
    // The empty function exists to hold the lock, which ends with it after the delay.
    Engine::CallAfter(config.levelUpWindowInputBlockDelay, game.ui, [lock = std::move(lock)] {});

    const std::string name = event->Config.LevelUpWindow;
    // Searches anew at each call, because the window may not be open yet or may have closed again.
    const auto findWindow = [this, name] {
        const BaseFrame* const window = game.ui.FindActiveFrame(name);
        return window ? window->Object().Get<BattlePassMergeRewardWindow>() : nullptr;
    };
    // The subscription must exist before RewardsWindow::Open(), so that the level block is filled
    // as soon as the window is shown. It lasts until the routine ends.
    const Base::Connection onShown =
        game.ui.Popups->OnFrameShowed.Subscribe([this, name, findWindow](const std::string& type) {
            const BattlePassController* const pass = type == name ? CurrentPass() : nullptr;
            if (const auto* window = pass ? findWindow() : nullptr) window->InitializeLevelBlock(*pass);
        });
    // Shared, because the closing callback may come long after the first wait is over.
    const auto hasClosed = std::make_shared<bool>();
    // Ends when the rewards are taken or the window closes, whichever comes first. Otherwise a
    // window closed without taking them would leave the routine waiting.
    co_await Engine::Ask<>([&](auto done) {
        RewardsWindow::Open(game,
                            {.titleTerm = "merge.levelup",
                             .rewards = std::move(rewards),
                             .chest = "",
                             .window = name,
                             .onTaken = done,
                             .leaveDelay = config.levelUpWindowRewardsHideDelay,
                             .showsWithoutRewards = true},
                            [done, hasClosed] {
                                *hasClosed = true;
                                done();
                            });
    });
    co_await Engine::Ask<>([&](auto done) { // during the flight, the rewards disappear
        const auto* window = findWindow();
        // If the window is gone, the flight starts at the zero position. ShowNewLevel() calls
        // `done` even without a board.
        board.ShowNewLevel(window ? window->HideLevelIcon() : Base::Vector3(), done);
    });
    isPresenting = false; // the album button shows the new level from now on
    if (auto* const merge = board.Board()) merge->Board().HighlightUnlockableBoxes();
    // Goes on at once if the window closed earlier. The tutorial hears of the event only when the
    // window is out of the way.
    co_await Engine::Until([hasClosed] { return *hasClosed; });
    if (auto* const merge = board.Board())
        merge->Tutorials().OnEvent(MergeGame::EventType::BattlePassNewLevelWindowClosed);
}

} // namespace Dodi
