#pragma once

#include "features/EventFeature.h"
#include "features/offers/PendingPurchases.h"
#include "match3/session/BrixMetaGame.h"

namespace Dodi {

class MoneyBoxMainWindow;

class MoneyBoxConfig final : public EventControllerConfigWithInstance<MoneyBoxConfig> {
public:
    TriggerData ActivateMoneyBoxInCoreTriggerData; // from where on levels fill it
    std::int32_t MediumValue = 0, MaxValue = 0;    // it can be bought from the first on, and holds the second
    std::int32_t RewardMultiplier = 1;             // of the coins of a victory
    std::string ShopItemId;
    std::string MoneyBoxItemToShield = "ui/Coin";   // what flies to its button
    std::int32_t CountFull = 0, CountFlyToFull = 0; // so often victories show a full one, and coins on their way to it

    /// From 0 to 1; it can be bought in the middle.
    float ShareOf(int coins) const;
    void Describe(Base::Fields& f) override;
};

enum class MoneyBoxState : std::int32_t { Rest, InProgress };

class MoneyBoxStorage final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "MoneyBox";
    static constexpr int StorageVersion = 1;

    MoneyBoxState StateType = MoneyBoxState::Rest;
    std::int32_t MoneyProgress = 0;                         // coins in it
    std::int32_t MoneyGot = 0;                              // of the last victory
    std::int32_t MoneyGotSummary = 0;                       // since the player last looked into its window
    std::int32_t MoneyBoxId = 0;                            // so many were bought
    std::int32_t CountM3 = 0;                               // so many victories have shown it full
    std::int32_t LastOpenDay = 0;                           // of the year
    bool IsMoneyBoxWidgetShown = false, NeedNotify = false; // he has found it behind its button; that calls for him
    IUnlockable::UnlockState UnlockState = IUnlockable::UnlockState::None;

    void Describe(Base::Fields& f) override;
};

/// Won levels fill a piggy bank with coins. The player pays to break it, and a new one stands there.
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
    /// Empty. The next one comes when the player comes home.
    void CompleteEvent_ByCheats() override;
    std::vector<DeveloperCommand> DeveloperCommands() override;
    void AddMoney() { AddScore_ByCheats(1000); }
    /// As if he had bought it.
    void ClearMoney();

    // --- moments of the game
    void StartMatch3() override { beforeVictory.reset(); }
    std::optional<Puzzle::Match3::PiggyBankFill> FillPiggyBank(int rewardMoney) override;
    void EnterMeta(GameState from) override;
    bool HasEndLevelAnimation() const override { return (gained != 0 && button) || button.IsAboutToUnlock(); }
    void PlayEndLevelAnimation(Engine::Completion<> done) override;
    int GetPriority() const override { return config.ShowPriority; }
    bool IsNeedLockInputBeforeShowChain() const override {
        const bool opensNow = save.UnlockState == IUnlockable::UnlockState::Locked && GameFeature::IsNeedToBeActive();
        return opensNow || (IsRunning() && (isNew || HasGrownUp()));
    }
    void Show(GameState from, Engine::Completion<Shown> done) override;
    void RegisterPushNotifications() override;
    /// He breaks it.
    std::optional<PaidRewards> WindowFor(const ShopItem& item) const override;

protected:
    bool IsNeedToBeActive() const override;
    /// In this order: the first one leads to the next.
    std::vector<std::string> Windows() const override {
        return {"MoneyBoxRewardWindow", "MoneyBoxMainWindow", "MoneyBoxInstructionWindow"};
    }
    void ButtonPressed() override;

private:
    bool IsFull() const { return save.MoneyProgress >= config.MaxValue; }
    bool IsRunning() const { return save.StateType == MoneyBoxState::InProgress; }
    /// It can be bought, or is full, since the last victory.
    bool HasGrownUp() const;
    int Today() const;
    /// As many as fit in.
    void Add(int coins);

    void SetNeedNotify(bool isNeeded);
    void RefreshWidget() override;
    Engine::Routine PlayCoins();
    void ShowMainWindow();
    void Fill(MoneyBoxMainWindow& window);
    /// What is in it now.
    ShopItem Content() const;
    void Buy();
    void Delivered(const ShopItem& item, bool isLate);
    void Tell(const std::string& event, std::vector<std::pair<const char*, Engine::Json>> values = {}) const;

    /// What a victory changes.
    struct Filling {
        int MoneyProgress, MoneyGotSummary, CountM3;
    };
    std::optional<Filling> beforeVictory; // until the next level begins
    int gained = 0;                       // with the last victory, until the widget has shown it
    int addedSinceOrder = 0;              // to the one that was paid for last
    bool isNew = false;                   // the player has not seen that it has come
    Engine::Completion<Shown> turn;       // in the chain of what the player sees when he comes home
    Base::Connections events, windowEvents;
};

} // namespace Dodi
