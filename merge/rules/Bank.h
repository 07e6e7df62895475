#pragma once

#include "base/Lifetime.h"
#include "merge/rules/BankConfig.h"
#include "merge/rules/Stack.h"

namespace MergeGame {

/// The store for real money.
class IPurchaser {
public:
    virtual ~IPurchaser() = default;
    /// Takes whether it was bought, and answers whether the player has got what it is.
    using Result = std::function<bool(bool bought)>;
    /// Keeps the data until the player has got it: if not now, then in the next game.
    virtual void TryBuy(const std::string& id, const PurchasePendingData& data, Result result) = 0;
    /// As the player reads it; empty while the store has not told it.
    virtual std::string TryGetPrice(const std::string& /*id*/) const { return ""; }

    /// A special offer that the host makes for a while. Null when there is none, or it has been bought.
    virtual const OfferInfo* MergeOfferState() const { return nullptr; }
    virtual void MarkPurchased() {}
};

/// Which of the offers for real money are to come anew.
enum class BigBundleUpdateType : std::int32_t { First = 1, Second, Both, None = 100 };

/// What was bought and is on its way to its place on the screen: until it is released there, it is reserved.
struct Purchase {
    std::vector<StackItemInfo> Items;
    int Energy = 0, Coins = 0;
    int Price = 0;           // in coins; 0 for real money
    const char* Source = ""; // what was bought for coins: where the player has found it, for statistics
    bool IsLesson = false;   // the tutorial of the shop has led to it
    /// All that came together is seen in a row over the board before it leaves. Else there is only money, which streams
    /// to its bars at once.
    bool StandsInRow = false;
};

/// Sells items for coins, and for real money what goes with them. What was bought lies on the stack, reserved until it
/// has been seen to fly there.
class BankController {
public:
    /// Without data all periods begin.
    BankController(BoardLogic& board, StackLogic& stack, const BankConfig& config, const FeatureBankConfig& feature,
                   IPurchaser& purchaser, const BankData* data);

    /// What can be bought for coins has changed.
    Base::Signal<> OnSmallPurchasesRefresh;
    /// For what the player has just tried to buy.
    Base::Signal<> NotEnoughHard;
    /// Something was bought, or came after it had been paid for.
    Base::Signal<const Purchase&> Delivered;
    /// To be saved.
    Base::Signal<> Saving;

    /// Brings what is due. Once a frame: the shop's button tells of it.
    void UpdateBank();
    double TimeToUpdateSmallSeconds() const { return SecondsTo(data.Save.SmallBankUpdateTime); }
    /// Of the first offer for real money, and of the second.
    double TimeToUpdateBigSecondsFirst() const { return SecondsTo(data.Save.BigBankUpdateTimeFirst); }
    double TimeToUpdateBigSecondsSecond() const { return SecondsTo(data.Save.BigBankUpdateTimeSecond); }
    bool UserHasSeenOffers() const { return data.Save.UserHasSeenOffers; }
    void UserSawOffers();

    /// The stages of each chain that the shop can ever sell, and those that it sells now, each as often as it has them.
    using Goods = std::map<ObjectType, std::vector<int>>;
    Goods CanBuy(bool onlySmall) const;
    Goods CanBuyRightNow(bool onlySmall) const;
    bool IsInShop(ObjectType type, bool onlySmall) const { return CanBuy(onlySmall).contains(type); }
    bool IsInShop(ObjectType type, int stage, bool onlySmall) const;

    // --- for coins

    /// Chosen when the shop opens for the first time in a period: first what a quest wants, then what could be merged.
    /// They lie there in any order. Answers whether there are new ones.
    bool FillSmallBundles();
    void SetCurrentSmallBundles(const std::vector<std::string>& ids);
    /// Whether others would come, or more of those that were bought.
    bool IsShopRefreshAvailable() const;
    std::function<bool(ObjectType type, int stage)> IsQuestTarget = [](ObjectType, int) { return false; };
    std::vector<const SmallBankBundle*> SmallItems() const;
    int PriceInHardCurrencyFor(const std::string& id) const;
    /// One of these costs nothing, while a tutorial tells of the shop; empty ends that.
    void GiveAway(const std::string& id);
    /// The tutorial of the shop is under way.
    bool IsBeingTaught = false;
    int AvailableHardBundleCount(const std::string& id) const;
    /// The bundle that sells it now, or null.
    const SmallBankBundle* FindOnSale(ObjectType type, int stage) const;
    /// The first bundle of the config with an item of this chain; empty when there is none.
    std::string GetBundleIdByType(ObjectType type) const;
    bool IsExistsInShop(ObjectType type, int stage) const { return FindOnSale(type, stage); }
    bool TryBuyHardCurrency(const std::string& id, const char* source = "merge_shop");
    /// New bundles before their time, for coins.
    bool ResetSmallBundles();

    // --- for real money

    std::vector<const BigBankBundle*> ActiveBigBundles() const;
    const std::vector<BigBankBundle>& BigBundles() const { return bigBundles; }
    /// Those that suit the player as well as any other, and are not on offer.
    std::vector<std::string> GetBigBundleIds(BigBundleUpdateType kind) const;
    // For developers: these two whatever suits the player, from now on, and others in some seconds. Where one is empty
    // the player's own offer stays.
    void SetBankBundlesByCheat(const std::string& first, const std::string& second);
    void Debug_ResetOffersTimers();
    void TryBuyInApp(const std::string& id);
    /// For the host, when a purchase has come through that was left open. False when nobody knows what it was.
    bool HandlePendedPurchase(const PurchasePendingData& pended);

    BankData CollectData() const { return data; }

private:
    std::vector<std::string> ChooseSmallBundles() const;
    /// Empty when nothing suits him.
    std::string ChooseBigBundle(const std::string& avoided) const;
    const SmallBankBundle* FindSmall(const std::string& id) const;
    const BigBankBundle* FindBig(const std::string& id) const;
    int BoughtCount(const std::string& id) const;
    double SecondsTo(Base::DateTime time) const;
    /// False while it is still to come. Else the next one is due, on the grid that the first one began.
    bool TakeDue(Base::DateTime& time, int period) const;
    void UpdateBundles();
    void Deliver(const BigBankBundle& bundle);
    bool TrySpend(int price, const std::string& reason);

    BoardLogic& board;
    StackLogic& stack;
    const BankConfig& config;
    const FeatureBankConfig feature;
    const std::vector<BigBankBundle> bigBundles;
    IPurchaser& purchaser;
    BankData data;
    std::string freeBundle;
    std::pair<std::string, std::string> forcedBundles; // by a developer
    Base::Connections connections;
    Base::Lifetime lifetime; // the store may answer after the board has gone
};

/// Sells energy for coins.
class EnergyShop {
public:
    static constexpr int EnergyAddAmount = 30;

    EnergyShop(BoardLogic& board, const EnergyConfig& config, const EnergyData& data);

    Base::Signal<const Purchase&> Bought;
    Base::Signal<> Saving;

    int GetCurrentPurchasePrice() const;
    /// False when there are not enough coins.
    bool TryBuy();
    EnergyData CollectData() const { return data; }

private:
    BoardLogic& board;
    const EnergyConfig& config;
    EnergyData data;
};

/// Offers energy and coins for real money to a player who has run out of energy, but not within a day after he has
/// bought them.
class EnergyOutOfferLogic {
public:
    EnergyOutOfferLogic(BoardLogic& board, const OutOfEnergyOfferConfig& config, IPurchaser& purchaser,
                        const EnergyOutOfferData& data)
        : board(board), config(config), purchaser(purchaser), data(data) {}

    /// Somebody should show it, and call TryBuy() if the player wants it.
    Base::Signal<const OutOfEnergyOfferInfo&> Shown;
    Base::Signal<const Purchase&> Bought;
    Base::Signal<> Saving;

    void TryShow();
    void TryBuy(const OutOfEnergyOfferInfo& offer);
    /// Also for the host, when a purchase has come through that was left open.
    void HandlePendedPurchase(const OutOfEnergyOfferInfo& offer);
    EnergyOutOfferData CollectData() const { return data; }

private:
    std::optional<OutOfEnergyOfferInfo> Find() const;
    double NowInMinutes() const { return (board.Now() - Base::DateTime::Never).TotalMinutes(); }

    BoardLogic& board;
    const OutOfEnergyOfferConfig config;
    IPurchaser& purchaser;
    EnergyOutOfferData data;
    Base::Lifetime lifetime;
};

/// Sells the host's special offer.
class SpecialOfferLogic {
public:
    SpecialOfferLogic(BoardLogic& board, IPurchaser& purchaser) : board(board), purchaser(purchaser) {}

    Base::Signal<const Purchase&> Bought;

    bool SpecialOfferActive() const { return purchaser.MergeOfferState() != nullptr; }
    /// 0 when there is none.
    int SecondsLeft() const;
    void TryBuy();
    /// Also for the host, when a purchase has come through that was left open.
    void HandlePendedPurchase(const OfferInfo& offer);

private:
    BoardLogic& board;
    IPurchaser& purchaser;
    Base::Lifetime lifetime;
};

} // namespace MergeGame
