#pragma once

#include "app/shop/PurchaseManager.h"
#include "features/GameFeature.h"
#include "ui/rewards/RewardsWindow.h"

namespace Dodi {

class PendingPurchasesConfig final : public RemoteConfigForControllerWithInstance<PendingPurchasesConfig> {
public:
    std::int32_t ShowPriority = 0;
    void Describe(Base::Fields& f) override;
};

/// Implemented by features that present their purchases in a window of their own, even those that are delivered late.
class ILatePurchaseWindow {
public:
    /// Returns nothing for items that other features have sold.
    virtual std::optional<PaidRewards> WindowFor(const ShopItem& item) const = 0;

protected:
    ~ILatePurchaseWindow() = default;
};

/// Delivers purchases that were paid late, or whose delivery was interrupted. While the player looks around at home,
/// they are delivered without a window. At other times they wait until the player comes home, and are presented there.
class PendingPurchasesController final : public GameFeature<PendingPurchasesConfig>,
                                         public IEnterMetaShowChainHandler,
                                         public IUpdatable {
public:
    PendingPurchasesController(MainManager& game, const PendingPurchasesConfig& config);
    ~PendingPurchasesController() override;

    int GetPriority() const override { return config.ShowPriority; }
    bool IsNeedLockInputBeforeShowChain() const override { return false; }
    void Show(GameState from, Engine::Completion<Shown> done) override;
    void Update() override;

protected:
    std::vector<std::string> Windows() const override { return {"PendingPurchasesWindow"}; }

private:
    PaidRewards WindowFor(const ShopItem& item) const;

    double nextCheck = 0;
};

} // namespace Dodi
