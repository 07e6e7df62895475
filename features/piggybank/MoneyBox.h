#pragma once

#include "engine/time/OwnRoutine.h"
#include "features/EventFeature.h"
#include "features/offers/PendingPurchases.h"
#include "match3/session/BrixMetaGame.h"

namespace Dodi {

class MoneyBoxMainWindow;

class MoneyBoxConfig final : public EventControllerConfigWithInstance<MoneyBoxConfig> {
public:
    TriggerData ActivateMoneyBoxInCoreTriggerData; // level from which on victories fill the piggy bank
    std::int32_t MediumValue = 0, MaxValue = 0;    // coins with which it can be bought, and with which it is full
    std::int32_t RewardMultiplier = 1;             // factor for the coins of a victory
    std::string ShopItemId;
    std::string MoneyBoxItemToShield = "ui/Coin"; // icon that flies to the button
    /// Number of victories that show a full piggy bank, and of those in which coins still fly to it.
    std::int32_t CountFull = 0, CountFlyToFull = 0;

    /// Returns the fill of the bar from 0 to 1. MediumValue is in the middle.
    float FractionOf(int coins) const;
    void Describe(Base::Fields& f) override;
};

enum class MoneyBoxState : std::int32_t { Rest, InProgress };

class MoneyBoxStorage final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "MoneyBox";
    static constexpr int StorageVersion = 1;

    MoneyBoxState StateType = MoneyBoxState::Rest;
    std::int32_t MoneyProgress = 0;     // coins in the piggy bank
    std::int32_t MoneyGot = 0;          // coins from the last victory
    std::int32_t MoneyGotSummary = 0;   // coins since the player has last opened the window
    std::int32_t MoneyBoxId = 0;        // number of purchases
    std::int32_t CountM3 = 0;           // number of victories that have shown it full
    std::int32_t LastOpenDay = 0;       // day of the year on which the window was last opened
    bool IsMoneyBoxWidgetShown = false; // the player has opened the piggy bank with its button
    bool NeedNotify = false;            // the button has an exclamation mark
    IUnlockable::UnlockState UnlockState = IUnlockable::UnlockState::None;

    void Describe(Base::Fields& f) override;
};

/// Piggy bank that fills with coins from won levels. The player pays to break it, and then a new one begins.
class MoneyBoxController final : public EventFeature<MoneyBoxConfig, MoneyBoxStorage>,
                                 public IPiggyBank,
                                 public IMatch3LevelStartHandler,
                                 public IEnterMetaHandler,
                                 public IEnterMetaShowChainHandler,
                                 public ILatePurchaseWindow {
public:
    MoneyBoxController(MainManager& game, const MoneyBoxConfig& config);

    // --- for developers
    Progress GetProgress() const override { return {IsRunning(), save.MoneyProgress}; }
    void AddScore_ByCheats(int score) override;
    /// Empties the piggy bank. A new one begins when the player comes home.
    void CompleteEvent_ByCheats() override;
    std::vector<DeveloperCommand> DeveloperCommands() override;
    void AddMoney() { AddScore_ByCheats(1000); }
    /// Empties the piggy bank as if the player had bought it.
    void ClearMoney();

    // --- moments of the game
    void StartMatch3() override { beforeVictory.reset(); }
    std::optional<Puzzle::Match3::PiggyBankFill> FillPiggyBank(int rewardMoney) override;
    void EnterMeta(GameState from) override;
    bool HasEndLevelAnimation() const override { return (newCoins != 0 && button) || button.IsAboutToUnlock(); }
    void PlayEndLevelAnimation(Engine::Completion<> done) override;
    int GetPriority() const override { return config.ShowPriority; }
    bool IsNeedLockInputBeforeShowChain() const override {
        const bool opensNow = save.UnlockState == IUnlockable::UnlockState::Locked && GameFeature::IsNeedToBeActive();
        return opensNow || (IsRunning() && (isNew || HasReachedMark()));
    }
    void Show(GameState from, Engine::Completion<Shown> done) override;
    void RegisterPushNotifications() override;
    /// Returns the window in which the player breaks the piggy bank. Empty for other items.
    std::optional<PaidRewards> WindowFor(const ShopItem& item) const override;

protected:
    bool IsNeedToBeActive() const override;
    /// The reward window comes first, because it opens the main window when it closes.
    std::vector<std::string> Windows() const override {
        return {"MoneyBoxRewardWindow", "MoneyBoxMainWindow", "MoneyBoxInstructionWindow"};
    }
    void ButtonPressed() override;

private:
    bool IsFull() const { return save.MoneyProgress >= config.MaxValue; }
    bool IsRunning() const { return save.StateType == MoneyBoxState::InProgress; }
    /// Returns true if the last victory has made the piggy bank purchasable, or has filled it up.
    bool HasReachedMark() const;
    int Today() const;
    /// Adds as many coins as there is room for.
    void Add(int coins);

    void SetNeedNotify(bool isNeeded);
    void RefreshWidget() override;
    Engine::Routine PlayCoins();
    void Open(Engine::Completion<Shown> done = {});
    Engine::Routine ShowMainWindow(Engine::Completion<Shown> done);
    void Fill(MoneyBoxMainWindow& window);
    /// Returns the present content as an item of the shop.
    ShopItem Content() const;
    /// Ends the turn in the show chain by `done`, so that no other window follows until the purchase is over.
    void Buy(const Engine::Completion<Shown>& done);
    void OnDelivered(const ShopItem& item, bool isLate);
    void SendAnalytics(const std::string& event, std::vector<std::pair<const char*, Engine::Json>> values = {}) const;

    /// Values that a victory changes.
    struct Filling {
        int MoneyProgress, MoneyGotSummary, CountM3;
    };
    /// Values before the last victory, until the next level begins. FillPiggyBank() is called several times for a
    /// victory: with the expected coins, and with the final ones.
    std::optional<Filling> beforeVictory;
    int newCoins = 0;        // coins of the last victory that the button has not shown yet
    int addedSinceOrder = 0; // coins that were added between the last order and its delivery
    bool isNew = false;      // the player has not seen the new piggy bank yet
    Base::Connections events;
    Engine::OwnRoutine showing;
};

} // namespace Dodi
