#pragma once

#include "engine/time/OwnRoutine.h"
#include "merge/rules/Bank.h"

#include <optional>

/// Store for developers: each purchase succeeds after three seconds and costs nothing.
class TestPurchaser final : public MergeGame::IPurchaser {
public:
    void TryBuy(const std::string& id, const MergeGame::PurchasePendingData& data, Result result) override;
    /// Returns an empty text during the first five seconds, as a real store does until its prices have arrived.
    std::string TryGetPrice(const std::string& id) const override;

private:
    mutable std::optional<double> firstPriceRequest; // in seconds of Clock::UnscaledNow()
    Engine::OwnRoutine buying;
};
