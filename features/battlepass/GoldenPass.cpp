/*
 * Runs the purchase of the golden pass from the first offer to the last congratulation. Each of
 * the entry points for lives, moves and the bank copies a prefab into its window and hands it to
 * SetUp(), whose button leads to Offer() and so to PassSale, which gets the conditions and texts
 * as callbacks. Activate() is separate from that path because a payment can arrive without an open
 * offer. The controller's current pass is looked up anew in callbacks that run later, since it may
 * be gone by then. The only state kept here between windows is the debt of moves and the reference
 * to the item for lives.
 */
#include "features/battlepass/GoldenPass.h"

#include "app/economy/LivesManager.h"
#include "app/features/FeaturesManager.h"
#include "app/shop/Shop.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/scene/Copy.h"
#include "engine/text/Languages.h"
#include "features/battlepass/BattlePassFeatureController.h"
#include "features/battlepass/BattlePassWindows.h"
#include "meta/MainManager.h"
#include "meta/home/Home.h"
#include "meta/match3/DodiMetaGame.h"
#include "meta/match3/LevelKinds.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardsWindow.h"
#include "ui/shop/BankWindowController.h"
#include "ui/states/GameStateManager.h"

#include <utility>

namespace Dodi {

using Engine::App;

// Without a pass, `done` gets false before this returns, and the handle is empty. Otherwise `done`
// is handed on to the sale.
Engine::RoutineHandle GoldenPass::Offer(const char* fromScreen, std::function<void(bool)> done, int moves,
                                        bool isLastChance) {
    const BattlePassController* const pass = feature.Pass();
    if (!pass) {
        done(false);
        return {};
    }
    // Read once, so the offer keeps the kind of level in which it was opened; the callbacks below
    // ask for the state again, as the player may have moved on.
    const GameState state = game.states.State();
    const auto text = [pass](const char* term) {
        return Base::Format(Engine::Translate(term), pass->Config.LivesLimitBonus,
                            Engine::Translate(pass->Config.NameKey));
    };
    // Each way through this must end in `onShown`: directly if the pass is gone or the player is
    // not at home, otherwise after the window and the box or coins.
    const auto congratulate = [this, isLastChance](auto onShown) { // players in a level continue, and see it at home
        if (!feature.Pass() || game.states.State() != GameState::Design) return onShown();
        game.ui.Tabs->ShowTab("MetaScreen", true); // the pass may have been bought in the shop
        const auto showBox = [this, isLastChance, onShown] {
            if (isLastChance)
                sale.ShowCoinsOnCounter(onShown);
            else
                ShowBoxAndScreen(onShown);
        };
        Congratulate(showBox, isLastChance);
    };
    // `wasClosed` is a copy from the moment of the offer. If the pass closes while the offer is
    // open, the two values differ and this turns false, even though the pass may still be for sale
    // at home.
    const auto isForSale = [this, wasClosed = pass->Save.Closed] { // the last chance has other contents
        return IsForSale() && feature.Pass()->Save.Closed == wasClosed;
    };
    return sale.Offer({.fromScreen = fromScreen,
                       .pass = [this] { return feature.Pass(); },
                       .isForSale = isForSale,
                       .item = Item(pass->Config),
                       .timeLeft = feature.TimeLeft(),
                       .text = text("battlepass.buy.text"),
                       .lastText = text("battlepass.lastchance.text"),
                       .moves = moves,
                       .isInLevel = state == GameState::Match3 || state == GameState::Merge,
                       .congratulate = congratulate},
                      std::move(done));
}

// The product id comes from `passConfig`, but the offer id from the running pass; without one it
// is empty.
ShopItem GoldenPass::Item(const BattlePassEventConfig& passConfig) const {
    const BattlePassController* const pass = feature.Pass();
    return {passConfig.InAppId, {{RewardType, "Premium", 1}}, pass ? OfferIdOf(*pass) : ""};
}

// May be called again for the same pass: once the premium flag is set, nothing is given a second
// time.
void GoldenPass::Activate() {
    BattlePassController* const pass = feature.Pass();
    if (!pass || pass->Save.IsPremiumActive) return;
    // Levels count the coins at once. A late payment that has waited until the player came home is presented soon.
    const bool isShownSoon = game.states.State() == GameState::Design &&
                             (sale.IsRunning() || (game.CurrentHome && game.CurrentHome->IsRewardsChainShowing()));
    sale.Activate(*pass, isShownSoon);
    ApplyProfileBonuses();
    feature.MarkForSaving();
    // After a late payment, nothing that is open may sell the pass any more.
    if (livesItem) livesItem->Object().Destroy();
    feature.Screen.RefreshAfterPurchase();
    game.bank.RefreshItems();
}

/// The bonus is added to the present limit, which a merge event may have raised.
void GoldenPass::ApplyProfileBonuses() const {
    // Needs a running pass. With a present limit of 5 and a bonus of 3, for example, 8 is passed
    // on.
    const BattlePassEventConfig& passConfig = feature.Pass()->Config;
    if (passConfig.HasBuyPremiumBonus)
        GiveProfileBonuses(game, PassOfMonth, game.lives.MaxLivesCount() + passConfig.LivesLimitBonus);
}

// Needs no running pass, unlike its counterpart, because the key alone tells which bonuses to take
// away.
void GoldenPass::RemoveProfileBonuses() const { TakeProfileBonuses(game, PassOfMonth); }

// True implies that a pass exists, so callers may dereference feature.Pass() right after it.
bool GoldenPass::IsForSale() const {
    const BattlePassController* const pass = feature.Pass();
    if (!pass || pass->Save.IsPremiumActive) return false;
    // After its month, the pass is only sold at home, for the golden presents of completed levels.
    return game.now() < pass->Save.EndDate || game.states.State() == GameState::Design;
}

// Call only while a pass exists. The price callback keeps its own copy of the product id, so it
// does not depend on the config later.
void GoldenPass::SetUp(BattlePassActivatePremiumItem& item, ItemOffer offer) {
    const BattlePassEventConfig& passConfig = feature.Pass()->Config;
    item.SetData(
        Engine::Translate(passConfig.NameKey), offer.text, offer.badge,
        [&store = game.shop.store, id = passConfig.InAppId] { return store.GetPrice(id); }, feature.TimeLeft());
    // `offer` is moved only here, after SetData() has read its text and badge.
    item.OnActivateButtonPressed
        .Subscribe([this, offer = std::move(offer), &object = item.Object()] {
            if (!IsForSale()) return object.Destroy(); // the month has ended while the offer was open
            // After a refusal nothing happens, and the item stays as it is.
            const auto onAnswered = [bought = offer.bought](bool isBought) {
                if (isBought) bought();
            };
            Offer(offer.fromScreen, onAnswered, offer.moves);
        })
        .Release();
}

/// At home the offer replaces the window for lives; in a level it opens above that.
void GoldenPass::AddToLivesWindow(Engine::SceneObject& place) {
    const auto original = App().content.Load<BattlePassActivatePremiumItem>(config.Data.ActivatePremiumItemPrefab);
    if (!IsForSale() || !original) return;
    const auto isAtHome = [this] { return game.states.State() == GameState::Design; };
    // The state is asked when the purchase ends. At home the window was already closed by the
    // touch on the button, so only a level has something to hide.
    const auto bought = [this, isAtHome] {
        if (!isAtHome()) game.ui.Windows->Hide();
    };
    auto& item = Engine::Copy(*original, &place);
    // The badge appears only if there are bonus moves: with 2 it shows 5 + 2 = 7, with none it
    // stays hidden, while the text names 5.
    SetUp(item, {.fromScreen = "LivesWindow",
                 .text = FreeMovesText(),
                 .badge = game.match3.BonusMoves() > 0 ? FreeMoves() : 0,
                 .bought = bought});
    const auto closeLivesWindow = [this, isAtHome] {
        if (isAtHome()) game.ui.HideActiveFrame("LivesWindow");
    };
    item.OnActivateButtonPressed.Subscribe(closeLivesWindow).Release();
    // Remembered so that Activate() can remove the item when a payment arrives late.
    livesItem = &item;
}

/// Players who buy the pass here, or have just bought it in the shop, continue the level at once.
void GoldenPass::AddToOutOfMovesWindow(Engine::SceneObject& place) {
    // Must come before the check of IsForSale(), which is false once the pass is bought. The
    // exchange clears the debt, so the moves are given once.
    if (std::exchange(owesMoves, false)) {
        Engine::CallAfter(0, game.ui, lifetime.Guard([this] { GoOnWithMoves(FreeMoves()); }));
        return;
    }
    const auto original = App().content.Load<BattlePassActivatePremiumItem>(config.Data.OutOfMovesBuyPremiumPrefab);
    if (!IsForSale() || !original) return;
    // Kept in a variable so that text badge, offer and the moves finally given use the same
    // number.
    const int moves = FreeMoves();
    const bool isBank = game.levelKinds.Current().type == Puzzle::Match3::LevelType::Bank;
    const auto bought = [this, moves] { GoOnWithMoves(moves); };
    SetUp(Engine::Copy(*original, &place),
          {.fromScreen = isBank ? "Match3OutOfMovesRobberyWindow" : "Match3OutOfMovesWindow",
           .text = FreeMovesText(),
           .badge = moves,
           .moves = moves,
           .bought = bought});
}

int GoldenPass::FreeMoves() const {
    constexpr int baseMoves = 5;
    return baseMoves + game.match3.BonusMoves();
}

std::string GoldenPass::FreeMovesText() const {
    return Base::Format(Engine::Translate("battlepass.out_of_moves_item.free_moves.additional"), FreeMoves());
}

void GoldenPass::GoOnWithMoves(int moves) const {
    game.match3.GoOnWith({.Price = 0, .StepsNumber = moves, .Boosters = {}});
}

/// During a level, a purchase in the shop also brings extra moves, as soon as none is left.
void GoldenPass::AddToBank(BankScreen& bank) {
    const auto original = App().content.Load<BattlePassActivatePremiumItem>(config.Data.BattlePassBankItemPrefab);
    if (!IsForSale() || !original) return;
    const BattlePassController& pass = *feature.Pass();
    // The id contains the instance of the pass, so items of different passes have different ids.
    const std::string id = Base::Format("BattlePassBankItemControl{0}", pass.Save.InstanceId);
    auto& item = bank.AddSpecialItem(id, original->Object(), config.Data.BankItemOrder);
    // The bank is held by a Ref because its screen may be gone when the purchase ends; then, as at
    // home, only the items are refreshed.
    const auto bought = [this, bank = Engine::Ref(&bank)] {
        if (!bank || game.states.State() == GameState::Design) return game.bank.RefreshItems();
        // Only a match-3 level creates a debt; a merge level just closes the bank.
        // AddToOutOfMovesWindow() pays it, and OnEnterHome() cancels it.
        owesMoves = game.states.State() == GameState::Match3;
        if (const auto close = bank->OnCloseRequestedByBackButton()) close();
    };
    SetUp(*item.Get<BattlePassActivatePremiumItem>(),
          {.fromScreen = "BankScreen",
           .text = Base::Format(Engine::Translate("battlepass.item.lives"),
                                game.lives.MaxLivesCount() + pass.Config.LivesLimitBonus),
           .bought = bought});
}

// Needs a running pass. The flag is set before the window opens, so the presentation counts as
// shown even if it is interrupted.
void GoldenPass::Congratulate(std::function<void()> done, bool isLastChance) {
    const BattlePassController& pass = *feature.Pass();
    pass.Save.IsPremiumActivateWindowShown = true;
    feature.MarkForSaving();
    BattlePassPremiumActivateWindow::Open(
        game.ui, "BattlePassPremiumActivateWindow", feature.Text("battlepass.activated.text"), pass.Config.SkinId,
        [this, isOver = isLastChance || pass.Save.Closed](auto& window) {
            window.SetLives(isOver ? std::nullopt : std::optional(game.lives.MaxLivesCount()));
        },
        [this, done = std::move(done)] {
            game.bank.RefreshTab();
            done();
        });
}

void GoldenPass::ShowBox(std::function<void()> done) { sale.ShowPack(*feature.Pass(), std::move(done)); }

void GoldenPass::ShowBoxAndScreen(std::function<void()> done) {
    if (!feature.Pass()) return done();
    // The pass is checked again after the box, as it may end meanwhile; `done` follows either way.
    ShowBox(lifetime.Guard([this, done = std::move(done)] {
        if (feature.Pass()) feature.Screen.ShowScreen(true);
        done();
    }));
}

} // namespace Dodi
