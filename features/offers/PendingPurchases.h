#pragma once

#include "features/GameFeature.h"

namespace Dodi {

class PendingPurchasesConfig final : public RemoteConfigForControllerWithInstance<PendingPurchasesConfig> {
public:
    std::int32_t ShowPriority = 0;
    void Describe(Base::Fields& f) override;
};

/// Shows what has arrived outside the game: it was paid late, or the game has broken off meanwhile.
class PendingPurchasesController final : public GameFeature<PendingPurchasesConfig>, public IEnterMetaShowChainHandler {
public:
    PendingPurchasesController(MainManager& game, const PendingPurchasesConfig& config);

    int GetPriority() const override { return config.ShowPriority; }
    bool IsNeedLockInputBeforeShowChain() const override { return !arrived.empty(); }
    void Show(GameState from, Engine::Completion<Shown> done) override;

private:
    std::vector<RewardInfo> arrived;
    Base::Connection delivering;
};

} // namespace Dodi
