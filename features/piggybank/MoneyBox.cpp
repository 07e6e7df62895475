/*
 * Collects coins from victories in a piggy bank and empties it when its content is sold.
 * FillPiggyBank() changes the saved progress during the victory and keeps the coins of that
 * victory in newCoins, so that the button at home can count them up later in PlayCoins(). At home,
 * EnterMeta() begins a new piggy bank if none is running and sets the reminder, while Show()
 * decides whether the window opens by itself. Buy() only places the order; the reset happens in
 * OnDelivered(), which the delivery event of the shop calls for prompt and late purchases alike.
 */
#include "features/piggybank/MoneyBox.h"

#include "app/network/InternetManager.h"
#include "app/notifications/PushNotifications.h"
#include "app/shop/Shop.h"
#include "base/Numbers.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "engine/text/Languages.h"
#include "features/common/AskWindow.h"
#include "features/common/InstructionWindow.h"
#include "features/piggybank/MoneyBoxMainWindow.h"
#include "meta/home/LevelStart.h"
#include "sdk/device/Culture.h"
#include "ui/frames/UiManager.h"
#include "ui/shop/BankWindowController.h"
#include "ui/windows/MessageWindow.h"

#include <algorithm>

namespace Dodi {

using Engine::App;

static constexpr auto ViewId = "MoneyBox";

// Each half of the bar has its own scale. With MediumValue 2000 and MaxValue 5000, 1000 coins give
// (0.5 + 0) / 2 = 0.25, and 3500 coins give (1 + 0.5) / 2 = 0.75.
float MoneyBoxConfig::FractionOf(int coins) const {
    const auto fraction = [](int value, int total) {
        // A total of at least 1 prevents a division by zero, for example when both values are
        // equal. The clamp turns the negative second part below MediumValue into 0.
        return std::clamp(static_cast<float>(value) / static_cast<float>(std::max(total, 1)), 0.0f, 1.0f);
    };
    return (fraction(coins, MediumValue) + fraction(coins - MediumValue, MaxValue - MediumValue)) / 2;
}

void MoneyBoxConfig::Describe(Base::Fields& f) {
    EventControllerConfig::Describe(f);
    REMOTE_FIELDS(f, ActivateMoneyBoxInCoreTriggerData);
    f.Remote("MediumValue", MediumValue, {.atLeast = 0}).Remote("MaxValue", MaxValue, {.atLeast = 0});
    REMOTE_FIELDS(f, RewardMultiplier, ShopItemId, MoneyBoxItemToShield, CountFull, CountFlyToFull);
}

// newCoins, isNew, beforeVictory and addedSinceOrder are members of the controller and not listed
// here, so they start afresh with each controller.
void MoneyBoxStorage::Describe(Base::Fields& f) {
    f("StateType", StateType)("MoneyProgress", MoneyProgress)("MoneyGot", MoneyGot);
    f("MoneyGotSummary", MoneyGotSummary)("MoneyBoxId", MoneyBoxId)("CountM3", CountM3)("LastOpenDay", LastOpenDay);
    f("IsMoneyBoxWidgetShown", IsMoneyBoxWidgetShown)("NeedNotify", NeedNotify)("UnlockState", UnlockState);
}

MoneyBoxController::MoneyBoxController(MainManager& game, const MoneyBoxConfig& config)
    : EventFeature("MoneyBoxController", game, config) {
    // The button gets the address of the trigger, so the config has to outlive it.
    button.UnlockTrigger = &config.UnlockTriggerData;
    if (save.UnlockState == IUnlockable::UnlockState::Locked) button.StayLocked();
    events += button.OnUnlockStateChanged.Subscribe([this](IUnlockable::UnlockState state) {
        save.UnlockState = state;
        MarkForSaving();
    });
    events += game.shop.purchases.OnDelivering.Subscribe([this](const ShopItem& item, bool isLate) {
        OnDelivered(item, isLate);
        auto* window = this->game.ui.FindActiveFrame<MoneyBoxMainWindow>("MoneyBoxMainWindow");
        if (window && isLate) Fill(*window); // otherwise the window would sell the old content
    });
    events += game.shop.purchases.AddSeller(FeatureName(), [this](const std::string& id) -> std::optional<ShopItem> {
        // The item is unknown until the piggy bank can be bought, so a late payment waits for that.
        const bool isForSale = IsRunning() && save.MoneyProgress >= this->config.MediumValue;
        return id == this->config.ShopItemId && isForSale ? std::optional(Content()) : std::nullopt;
    });
}

// A piggy bank that has begun stays active even when the conditions of the base class no longer
// hold.
bool MoneyBoxController::IsNeedToBeActive() const { return IsRunning() || EventFeature::IsNeedToBeActive(); }

// --- for developers

void MoneyBoxController::AddScore_ByCheats(int score) {
    if (!IsRunning()) return;
    Add(score);
    // Without coins waiting for their flight, the button shows the new total at once.
    newCoins = 0;
    MarkForSaving();
    RefreshWidget();
}

void MoneyBoxController::CompleteEvent_ByCheats() {
    // This has to come before the change to Rest, because ClearMoney() does nothing unless the
    // piggy bank is running.
    ClearMoney();
    save.StateType = MoneyBoxState::Rest;
}

std::vector<DeveloperCommand> MoneyBoxController::DeveloperCommands() {
    return {{"1000 coins", [this] { AddMoney(); }}, {"Empty", [this] { ClearMoney(); }}};
}

void MoneyBoxController::ClearMoney() {
    // Takes the same path as a purchase, including its analytics. As isLate is false,
    // OnDelivered() hands out no coins itself.
    if (IsRunning()) OnDelivered(Content(), false);
}

// --- levels

void MoneyBoxController::Add(int coins) {
    // MoneyGot is what fits, not what was offered: with 4800 of 5000 coins, an offer of 500 adds
    // 200. The inner max keeps the upper bound of the clamp from falling below 0 if the saved
    // progress is above MaxValue.
    save.MoneyGot = std::clamp(coins, 0, std::max(config.MaxValue - save.MoneyProgress, 0));
    save.MoneyProgress += save.MoneyGot;
    save.MoneyGotSummary += save.MoneyGot;
    newCoins = save.MoneyGot;
}

std::optional<Puzzle::Match3::PiggyBankFill> MoneyBoxController::FillPiggyBank(int rewardMoney) {
    if (!IsRunning() || !HasReached(config.ActivateMoneyBoxInCoreTriggerData)) return {};
    // The first call for a victory takes the snapshot, and each call starts again from it. With
    // 1000 coins before the victory, calls with 100 and then 150 end at 1150, not at 1250.
    if (!beforeVictory) beforeVictory = {save.MoneyProgress, save.MoneyGotSummary, save.CountM3};
    save.MoneyProgress = beforeVictory->MoneyProgress;
    save.MoneyGotSummary = beforeVictory->MoneyGotSummary;
    save.CountM3 = beforeVictory->CountM3;
    // The product is formed as a double, so the multiplication cannot overflow an int.
    const int offered = Base::Truncate(static_cast<double>(rewardMoney) * config.RewardMultiplier);
    // Has to be read before Add(), so that the victory that fills the piggy bank does not count as
    // one into a full one.
    const bool wasFull = IsFull();
    Add(offered);
    const bool isShown = save.CountM3 < config.CountFull;
    // The offer is shown whole, even if only a part of it fits. With CountFlyToFull 2, the filling
    // victory raises CountM3 to 1, the next one still shows its coins and raises it to 2, and the
    // one after that shows 0.
    const int shownCoins = !wasFull || save.CountM3 < config.CountFlyToFull ? offered : 0;
    if (IsFull() && isShown) ++save.CountM3;
    MarkForSaving();
    // The coins have been added and saved by now, even if the level shows nothing of it.
    if (!isShown) return {};
    return Puzzle::Match3::PiggyBankFill{shownCoins, save.MoneyProgress, config.MaxValue};
}

// --- at home

bool MoneyBoxController::HasReachedMark() const {
    if (save.MoneyGot < 1) return false;
    // With MediumValue 2000, going from 1800 to 2100 reaches the mark, but going on from 2100 to
    // 2200 does not. A victory into a full piggy bank adds nothing, so MoneyGot is 0 and the check
    // above has already returned.
    const bool wasForSale = save.MoneyProgress - save.MoneyGot >= config.MediumValue;
    return IsFull() || (!wasForSale && save.MoneyProgress >= config.MediumValue);
}

int MoneyBoxController::Today() const { return game.now().As(Base::DateKind::Utc).ToLocal().DayOfYear(); }

void MoneyBoxController::EnterMeta(GameState) {
    // A purchase leaves the state InProgress, so this branch is for the first piggy bank and for
    // one that was put to Rest.
    if (!IsRunning() && GameFeature::IsNeedToBeActive()) {
        save.StateType = MoneyBoxState::InProgress;
        save.IsMoneyBoxWidgetShown = false;
        isNew = true;
        MarkForSaving();
        SendAnalytics("piggybank_start");
    }
    // A full piggy bank is marked again on another day, because Fill() stores the day and removes
    // the mark.
    SetNeedNotify(IsFull() && save.LastOpenDay != Today());
}

void MoneyBoxController::SetNeedNotify(bool isNeeded) {
    if (std::exchange(save.NeedNotify, isNeeded) != isNeeded) MarkForSaving();
    RefreshWidget();
}

void MoneyBoxController::ButtonPressed() {
    Open();
    save.IsMoneyBoxWidgetShown = true;
    MarkForSaving();
}

void MoneyBoxController::RefreshWidget() {
    using enum EventButton::Look;
    // Coins that have not flown yet are left out: with 5000 coins, of which 300 are new, the
    // button shows 4700. For the same reason it says "full" only once newCoins is 0.
    const auto text = [coins = save.MoneyProgress - newCoins, isFull = IsFull() && newCoins == 0] {
        return isFull ? Engine::Translate("money_box.full") : std::to_string(coins);
    };
    const bool isMarked = IsRunning() && save.NeedNotify;
    if (!button.Show(IsRunning() ? Counting : Locked, text, isMarked ? -1 : 0)) return;
    button->Bar().Show(save.MoneyProgress - newCoins, config.MaxValue);
    if (auto* full = button->Object().FindChild("Coins")) full->SetActive(save.MoneyProgress > newCoins);
}

void MoneyBoxController::PlayEndLevelAnimation(Engine::Completion<> done) {
    // Only one of the two animations runs, and it takes over `done`.
    if (newCoins == 0 || !button) return button.PlayUnlockAnimation(std::move(done));
    button.Play([this] { return PlayCoins(); }, std::move(done));
}

Engine::Routine MoneyBoxController::PlayCoins() {
    RefreshWidget(); // the content before the last level
    // Cleared before the wait, so that a refresh during the flight already shows the total. The
    // local copy keeps the number for the animation.
    const int coins = std::exchange(newCoins, 0);
    co_await button->Receive(App().content.Load<Engine::Sprite>(config.MoneyBoxItemToShield), coins);
    RefreshWidget();
    if (save.MoneyProgress >= config.MediumValue) button->PlayHit(); // the piggy bank can be bought
}

/// Opens the window if the piggy bank is new, or if the last victory has made it purchasable or full. In the second
/// case it opens at each visit at home until the next victory.
void MoneyBoxController::Show(GameState, Engine::Completion<Shown> done) {
    Engine::Log::Message(Base::Format("MONEY BOX ===> Start {0} {1}", FeatureName(), GetPriority()));
    // The exchange stands first, so isNew is used up by each call, even if no window opens.
    const bool isWanted = std::exchange(isNew, false) || HasReachedMark();
    if (!IsRunning() || !isWanted) return done(Shown::Nothing);
    Open(std::move(done));
}

void MoneyBoxController::Open(Engine::Completion<Shown> done) {
    showing.Start([this, done] { return ShowMainWindow(done); });
}

Engine::Routine MoneyBoxController::ShowMainWindow(Engine::Completion<Shown> done) {
    const auto fill = [this, done](MoneyBoxMainWindow& window, auto accept) {
        Fill(window);
        Base::Connections windowEvents;
        windowEvents += window.OnPlayPressed.Subscribe(accept);
        windowEvents += window.OnBuyPressed.Subscribe([this, done] { Buy(done); });
        windowEvents += game.shop.store.OnPricesReady.Subscribe([this, &window] {
            // Prices may arrive when another window is active. Comparing the addresses first means
            // that `window` is used only while it is the active one.
            if (game.ui.FindActiveFrame("MoneyBoxMainWindow") == &window)
                window.SetPrice(game.shop.store.GetPrice(config.ShopItemId));
        });
        windowEvents += window.OnInfoPressed.Subscribe([this] {
            InstructionWindow::Open(game.ui, "MoneyBoxInstructionWindow",
                                    {.values = {{"0", std::to_string(config.RewardMultiplier)},
                                                {"1", NumbersExtensions::ToStringSeparateThousands(config.MediumValue)},
                                                {"2", NumbersExtensions::ToStringSeparateThousands(config.MaxValue)}}});
        });
        return windowEvents;
    };
    SendAnalytics("piggybank_popup_open", {{"piggybank_score", save.MoneyProgress}});
    if (co_await AskWindow<MoneyBoxMainWindow>("MoneyBoxMainWindow", fill))
        LeaveForLevel(game, done);
    else
        done(Shown::Something);
}

void MoneyBoxController::Fill(MoneyBoxMainWindow& window) {
    // The summary is handed over once. With 2100 coins, of which 400 are new, the first opening
    // animates from 1700 to 2100, and the next one starts at 2100.
    window.Show(config, save.MoneyProgress, std::exchange(save.MoneyGotSummary, 0),
                game.shop.store.GetPrice(config.ShopItemId), !IsRunning());
    save.LastOpenDay = Today();
    MarkForSaving();
    SetNeedNotify(false);
}

// --- the purchase

ShopItem MoneyBoxController::Content() const {
    // A snapshot: coins from later victories do not change an item that was already ordered.
    // WindowFor() and OnDelivered() recognize it by its ViewId.
    return {.Id = config.ShopItemId,
            .RewardInfos = {RewardInfo::HardCurrency(save.MoneyProgress)},
            .ViewId = ViewId,
            .ReceiveReason = "money_box"};
}

void MoneyBoxController::Buy(const Engine::Completion<Shown>& done) {
    // Both checks come before done(), so a refused attempt does not end the turn in the show
    // chain.
    if (!game.shop.store.IsPricesReady()) return MessageWindow::Open(MessageType::NoInternetConnection);
    if (!game.internet.IsInternetAvailable()) return ShowNoInternetText(game);
    done(Shown::EndsTheChain);
    ShopItem item = Content();
    item.IsShownLater = true;
    // The item is captured by value because delivery sets save.MoneyProgress to 0, while the
    // reward window still needs the amount that was ordered.
    const auto onClosed = [this, item](PurchaseResult result) {
        Engine::Log::Message(
            Base::Format("MoneyBoxPurchase {0} {1} {2}", result, game.bank.Activity.FailureReason, config.ShopItemId));
        if (result != PurchaseResult::Success) // the main window is open again
            return SendAnalytics("piggybank_popup_open", {{"piggybank_score", save.MoneyProgress}});
        game.ui.HideActiveFrame("MoneyBoxMainWindow");
        // WindowFor() cannot be empty here, since Content() has set the ViewId. Closing the
        // rewards opens the main window again, now with the content after the purchase.
        RewardsWindow::Open(game, *WindowFor(item), [this] { Open(); });
    };
    game.bank.Activity.Buy({.item = item, .onMessageClosed = onClosed, .wait = 1, .showsSuccess = false});
}

std::optional<PaidRewards> MoneyBoxController::WindowFor(const ShopItem& item) const {
    if (item.ViewId != ViewId) return {};
    PaidRewards rewardsWindow{.titleTerm = "money_box.reward",
                              .rewards = item.RewardInfos,
                              .chest = "ui/PiggyBank",
                              .window = "MoneyBoxRewardWindow"};
    // Relies on OnDelivered() having run for this item. If 3000 coins were ordered and 400 came in
    // before a late delivery, the window shows 3400.
    if (!rewardsWindow.rewards.empty()) rewardsWindow.rewards.front().Amount += addedSinceOrder;
    return rewardsWindow;
}

/// Called when the purchase was delivered, maybe long after the order. The player also gets the coins that were added
/// meanwhile.
void MoneyBoxController::OnDelivered(const ShopItem& item, bool isLate) {
    // The event also reports other items of the shop.
    if (item.ViewId != ViewId) return;
    const int ordered = item.RewardInfos.empty() ? 0 : item.RewardInfos.front().Amount;
    // The max covers a piggy bank that holds less than was ordered. A prompt delivery sets 0,
    // which also removes the value of an earlier late one.
    addedSinceOrder = isLate ? std::max(save.MoneyProgress - ordered, 0) : 0;
    const int paid = ordered + addedSinceOrder;
    // Only the extra coins are given here, not the ordered ones.
    if (addedSinceOrder > 0)
        game.rewards.ApplyReward(RewardInfo::HardCurrency(addedSinceOrder), item.ReceiveReason, !item.IsShownLater,
                                 ExpenseType::Paid);
    // These two events have to precede the reset, because they report the old progress and the old
    // MoneyBoxId. The start event at the end carries the new id.
    SendAnalytics("piggybank_popup_open", {{"piggybank_score", save.MoneyProgress}});
    SendAnalytics("piggybank_reward", {{"piggybank_reward", paid}});
    save.MoneyProgress = save.MoneyGot = save.MoneyGotSummary = save.CountM3 = save.LastOpenDay = 0;
    save.NeedNotify = false;
    newCoins = 0;
    // Otherwise another FillPiggyBank() call for the same victory would bring back the coins that
    // were just sold.
    beforeVictory.reset();
    ++save.MoneyBoxId;
    MarkForSaving();
    RefreshWidget();
    SendAnalytics("piggybank_start");
}

void MoneyBoxController::RegisterPushNotifications() {
    if (!IsRunning() || !IsFull()) return;
    const std::string id = "moneybox.pushnotification.event_end";
    const auto* texts = config.PushNotificationsConfig.Find(id);
    // Texts from the config take precedence over the standard terms. The hour counts from this
    // call, not from the moment the piggy bank became full.
    game.notifications.RegisterTerms(id, texts ? texts->TitleKey : "moneybox.pushnotification.title",
                                     texts ? texts->TextKey : "moneybox.pushnotification.text",
                                     game.now() + Base::TimeSpan::FromHours(1));
}

void MoneyBoxController::SendAnalytics(const std::string& event,
                                       std::vector<std::pair<const char*, Engine::Json>> values) const {
    values.emplace(values.begin(), "piggybank_id", save.MoneyBoxId);
    EventFeature::ReportEvent(event, values, EventHead());
}

} // namespace Dodi
