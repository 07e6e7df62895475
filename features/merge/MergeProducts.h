#pragma once

#include "app/shop/PurchaseManager.h"
#include "base/Lifetime.h"
#include "features/merge/MergeBoard.h"
#include "features/merge/MergeEvent.h"

namespace Dodi {

/// Delivers what the player buys or receives for the board of a merge event. Purchases are rewards, too, so that the
/// store can deliver them later if something interrupts them.
class MergeProducts final : public MergeGame::IPurchaser {
public:
    MergeProducts(MainManager& game, MergeFeatureController& feature, MergeStateSwitcher& board);

    /// Returns the golden pass of an event as a product of the store.
    static ShopItem Premium(const EventConfig& config);

    /// Does nothing while another purchase is in progress. If the board is closed when the payment arrives, the
    /// purchase is delivered at the next visit.
    void TryBuy(const std::string& id, const MergeGame::PurchasePendingData& data, Result result) override;
    std::string TryGetPrice(const std::string& id) const override;
    const MergeGame::OfferInfo* MergeOfferState() const override;
    void MarkPurchased() override;
    /// Delivers a purchase that was paid while the board was closed. If this version of the game cannot deliver it, the
    /// purchase is kept.
    void DeliverPending(MergeGame::MergeController& merge);
    /// Pays rewards that the player received while the board was closed.
    void PayKeptRewards();

private:
    /// Returns the content of a product, for payments whose order is unknown. The running event is searched before the
    /// others.
    std::optional<ShopItem> Find(const std::string& id) const;
    void RegisterRewards();
    void RegisterPurchases();
    void Push(MergeGame::StackItemInfo item, int amount, const std::string& reason);
    void PayCurrency(const RewardInfo& reward, const std::string& reason, ExpenseType expense);
    void PayPurchase(const RewardInfo& reward);
    /// Delivers the purchase if it is the event's offer (see MergeOfferConfig), which needs no board. Returns false if
    /// it is anything else.
    bool PayOffer(const MergeGame::PurchasePendingData& data);
    /// Returns false if the board cannot deliver the purchase.
    bool Deliver(MergeGame::MergeController& merge, const MergeGame::PurchasePendingData& data);
    void KeepForBoard(const RewardInfo& reward);

    MainManager& game;
    MergeFeatureController& feature;
    MergeStateSwitcher& board;
    struct {
        std::string id;
        Result result;
    } pendingPurchase; // purchase that the store has not answered yet
    Base::Connection selling;
    Base::Lifetime lifetime;
};

} // namespace Dodi
