#pragma once

#include "app/shop/PurchaseManager.h"
#include "base/Lifetime.h"
#include "features/merge/MergeBoard.h"
#include "features/merge/MergeEvent.h"

namespace Dodi {

/// What the player buys or is given for the board of a merge event. All of it is a reward, so that it is delivered
/// whatever happens in between.
class MergeProducts final : public MergeGame::IPurchaser {
public:
    MergeProducts(MainManager& game, MergeFeatureController& feature, MergeStateSwitcher& board);

    /// The golden pass of an event.
    static ShopItem Premium(const EventConfig& config);

    /// A purchase that comes through without its board is delivered there the next time. During another one nothing
    /// happens.
    void TryBuy(const std::string& id, const MergeGame::PurchasePendingData& data, Result result) override;
    std::string TryGetPrice(const std::string& id) const override;
    const MergeGame::OfferInfo* MergeOfferState() const override;
    void MarkPurchased() override;
    /// What nobody knows how to deliver stays for a version of the game that does.
    void DeliverPending(MergeGame::MergeController& merge);
    /// What the player has been promised while he was elsewhere.
    void PayKept();

private:
    /// What a product brings of which no order is known. The event that runs is asked first.
    std::optional<ShopItem> Find(const std::string& id) const;
    void RegisterRewards();
    void RegisterPurchases();
    void Push(MergeGame::StackItemInfo item, int amount, const std::string& reason);
    void PayCurrency(const RewardInfo& reward, const std::string& reason, ExpenseType expense);
    void PayPurchase(const RewardInfo& reward);
    /// The one kind of purchase that needs no board. False when it is another.
    bool PayOffer(const MergeGame::PurchasePendingData& data);
    /// False: nobody there knows how.
    bool Deliver(MergeGame::MergeController& merge, const MergeGame::PurchasePendingData& data);
    void KeepForBoard(const RewardInfo& reward);

    MainManager& game;
    MergeFeatureController& feature;
    MergeStateSwitcher& board;
    struct {
        std::string id;
        Result result;
    } waiting; // for the store
    Base::Connection selling;
    Base::Lifetime lifetime;
};

} // namespace Dodi
