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

/// A feature that shows what it sells in a window of its own does so for what was paid late, too.
class ILatePurchaseWindow {
public:
    /// None for what others have sold.
    virtual std::optional<PaidRewards> WindowFor(const ShopItem& item) const = 0;

protected:
    ~ILatePurchaseWindow() = default;
};

/// What was paid late, or when the game had broken off, comes without a word while the player looks around at home. At
/// other times it waits, and he is shown it when he comes there.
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

    double nextLook = 0;
};

} // namespace Dodi
