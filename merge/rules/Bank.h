#pragma once

#include "base/Lifetime.h"
#include "merge/rules/BankConfig.h"
#include "merge/rules/Stack.h"

#include <algorithm>

namespace MergeGame {

/// Interface to the store for purchases with real money.
class IPurchaser {
public:
    virtual ~IPurchaser() = default;
    /// Callback of a purchase: gets whether it succeeded, and returns whether the player has received the goods.
    using Result = std::function<bool(bool bought)>;
    /// Starts a purchase. `data` is saved until the player has received the goods, if necessary in a later session.
    virtual void TryBuy(const std::string& id, const PurchasePendingData& data, Result result) = 0;
    /// Returns the price as a text for the player, or an empty one while it is unknown.
    virtual std::string TryGetPrice(const std::string& /*id*/) const { return ""; }

    /// Returns the host's current special offer. Null if there is none, or if it was bought.
    virtual const OfferInfo* MergeOfferState() const { return nullptr; }
    /// Called when the player has bought the special offer.
    virtual void MarkPurchased() {}
};

/// Which of the offers for real money are to be replaced.
enum class BigBundleUpdateType : std::int32_t { First = 1, Second, Both, None = 100 };

/// Bought goods, for the animation that brings them to their places on the screen. They stay reserved until they arrive
/// there.
struct Purchase {
    std::vector<StackItemInfo> Items;
    int Energy = 0, Coins = 0;
    int Price = 0;               // in coins, if a small bundle was bought; otherwise 0
    const char* Source = "";     // of a small bundle: where it was bought, for analytics
    bool IsFromTutorial = false; // bought as a part of the shop's tutorial
    /// True: all goods are first shown in a row over the board. False: there are only currencies, which fly to their
    /// counters at once.
    bool IsShownInRow = false;
};

/// Shop of the merge board. Sells items for coins (small bundles), and bundles of items, energy and coins for real
/// money (big bundles). Bought items are put on the stack, and stay reserved until their animation arrives there.
class BankController {
public:
    /// Without `data` from a save, all periods start now.
    BankController(BoardLogic& board, StackLogic& stack, const BankConfig& config, const FeatureBankConfig& feature,
                   IPurchaser& purchaser, const BankData* data);

    /// Raised when the small bundles, their prices or their numbers have changed.
    Base::Signal<> OnSmallPurchasesRefresh;
    /// Raised when the player has too few coins for something they tried to buy.
    Base::Signal<> NotEnoughHard;
    /// Raised when goods were delivered, also for purchases of earlier sessions.
    Base::Signal<const Purchase&> Delivered;
    /// Raised when the state should be saved.
    Base::Signal<> Saving;

    /// Replaces offers whose period has ended. Must be called once per frame, also while the shop is closed, as its
    /// button shows that there are new offers.
    void UpdateBank();
    double TimeToUpdateSmallSeconds() const { return SecondsUntil(data.Save.SmallBankUpdateTime); }
    /// Seconds until the first and the second offer for real money are replaced.
    double TimeToUpdateBigSecondsFirst() const { return SecondsUntil(data.Save.BigBankUpdateTimeFirst); }
    double TimeToUpdateBigSecondsSecond() const { return SecondsUntil(data.Save.BigBankUpdateTimeSecond); }
    bool UserHasSeenOffers() const { return data.Save.UserHasSeenOffers; }
    void UserSawOffers();

    /// Stages of items by their chains: all that the shop can ever sell, and those that it sells now. `onlySmall`
    /// leaves out the big bundles. A stage may be listed more than once.
    using Goods = std::map<ObjectType, std::vector<int>>;
    Goods CanBuy(bool onlySmall) const;
    Goods CanBuyRightNow(bool onlySmall) const;
    /// True if the shop can ever sell such an item. For what it sells now, see IsExistsInShop().
    bool IsInShop(ObjectType type, bool onlySmall) const { return CanBuy(onlySmall).contains(type); }
    bool IsInShop(ObjectType type, int stage, bool onlySmall) const;

    // --- for coins

    /// Chooses small bundles if there are none in this period yet, and shuffles them. Prefers items that quests need,
    /// then those that could be merged. Returns false if there are bundles already.
    bool FillSmallBundles();
    void SetCurrentSmallBundles(const std::vector<std::string>& ids);
    /// True if a reset would bring other bundles, or refill those that were bought.
    bool IsShopRefreshAvailable() const;
    /// Set by the owner: true if a quest needs such an item.
    std::function<bool(ObjectType type, int stage)> IsQuestTarget = [](ObjectType, int) { return false; };
    std::vector<const SmallBankBundle*> SmallItems() const;
    int PriceInHardCurrencyFor(const std::string& id) const;
    /// Makes the next purchase of this bundle free, for the tutorial of the shop. An empty id ends that.
    void SetFreeBundle(const std::string& id);
    /// True while the tutorial of the shop runs.
    bool IsTutorialActive = false;
    /// Returns how often the bundle can still be bought in this period.
    int AvailableHardBundleCount(const std::string& id) const;
    /// Returns the small bundle that sells this item now, or null.
    const SmallBankBundle* FindOnSale(ObjectType type, int stage) const;
    /// Returns the id of the first small bundle in the config with an item of this chain, or an empty text.
    std::string GetBundleIdByType(ObjectType type) const;
    /// True if a small bundle sells this item now.
    bool IsExistsInShop(ObjectType type, int stage) const { return FindOnSale(type, stage); }
    /// Buys a small bundle for coins. Returns false if it is sold out, or if there are not enough coins.
    bool TryBuyHardCurrency(const std::string& id, const char* source = "merge_shop");
    /// Removes the small bundles before their time, for coins; FillSmallBundles() then chooses new ones. Returns false
    /// if there are not enough coins.
    bool ResetSmallBundles();

    // --- for real money

    std::vector<const BigBankBundle*> ActiveBigBundles() const;
    const std::vector<BigBankBundle>& BigBundles() const { return bigBundles; }
    /// Returns random big bundles that suit the player and are not on offer now: at most one, or at most two for
    /// `Both`.
    std::vector<std::string> GetBigBundleIds(BigBundleUpdateType kind) const;
    // For developers. SetBankBundlesByCheat() forces these two offers; an empty id keeps the player's own offer.
    // Debug_ResetOffersTimers() lets all periods end in a few seconds.
    void SetBankBundlesByCheat(const std::string& first, const std::string& second);
    void Debug_ResetOffersTimers();
    void TryBuyInApp(const std::string& id);
    /// Delivers the goods of a purchase. Also called by the host for purchases of earlier sessions. Returns false if
    /// the bundle is unknown.
    bool HandlePendedPurchase(const PurchasePendingData& pended);

    BankData CollectData() const { return data; }

private:
    std::vector<std::string> ChooseSmallBundles() const;
    /// Returns the id of a random big bundle that suits the player, or an empty text. Never returns `avoided`.
    std::string ChooseBigBundle(const std::string& avoided) const;
    const SmallBankBundle* FindSmall(const std::string& id) const;
    const BigBankBundle* FindBig(const std::string& id) const;
    int BoughtCount(const std::string& id) const;
    double SecondsUntil(Base::DateTime time) const;
    /// Returns false if `time` is in the future. Otherwise moves `time` into the future by whole periods (in seconds).
    /// Also corrects `time` if the clock has been changed since it was set.
    bool AdvanceIfDue(Base::DateTime& time, int period) const;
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
    std::pair<std::string, std::string> forcedBundles; // set by a developer
    Base::Connections connections;
    Base::Lifetime lifetime; // the store may answer after this object has been destroyed
};

/// Sells energy for coins.
class EnergyShop {
public:
    static constexpr int EnergyAddAmount = 30;

    EnergyShop(BoardLogic& board, const EnergyConfig& config, const EnergyData& data);

    Base::Signal<const Purchase&> Bought;
    Base::Signal<> Saving;

    int GetCurrentPurchasePrice() const;
    /// Returns false if there are not enough coins.
    bool TryBuy();
    EnergyData CollectData() const { return data; }

private:
    BoardLogic& board;
    const EnergyConfig& config;
    EnergyData data;
};

/// Offers energy and coins for real money to players who have run out of energy, but not within a day after their last
/// such purchase.
class EnergyOutOfferLogic {
public:
    EnergyOutOfferLogic(BoardLogic& board, const OutOfEnergyOfferConfig& config, IPurchaser& purchaser,
                        const EnergyOutOfferData& data);

    /// Raised when the offer should be shown. The handler calls TryBuy() if the player accepts it.
    Base::Signal<const OutOfEnergyOfferInfo&> Offered;
    Base::Signal<const Purchase&> Bought;
    Base::Signal<> Saving;

    void TryShow();
    void TryBuy(const OutOfEnergyOfferInfo& offer);
    /// Also called by the host for purchases of earlier sessions.
    void HandlePendedPurchase(const OutOfEnergyOfferInfo& offer);
    EnergyOutOfferData CollectData() const { return data; }

private:
    std::optional<OutOfEnergyOfferInfo> FindOffer() const;

    BoardLogic& board;
    const OutOfEnergyOfferConfig config;
    IPurchaser& purchaser;
    EnergyOutOfferData data;
    Base::Lifetime lifetime;
};

/// Sells the host's special offer, which brings coins and energy.
class SpecialOfferLogic {
public:
    SpecialOfferLogic(BoardLogic& board, IPurchaser& purchaser) : board(board), purchaser(purchaser) {}

    Base::Signal<const Purchase&> Bought;

    bool SpecialOfferActive() const { return purchaser.MergeOfferState() != nullptr; }
    void TryBuy();
    /// Also called by the host for purchases of earlier sessions.
    void HandlePendedPurchase(const OfferInfo& offer);

private:
    BoardLogic& board;
    IPurchaser& purchaser;
    Base::Lifetime lifetime;
};

} // namespace MergeGame
