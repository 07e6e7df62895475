#pragma once

#include "engine/time/OwnRoutine.h"
#include "merge/rules/Bank.h"

#include <optional>

/// A store for developers: after a short wait everybody has what he wants.
class TestPurchaser final : public MergeGame::IPurchaser {
public:
    void TryBuy(const std::string& id, const MergeGame::PurchasePendingData& data, Result result) override;
    /// Some seconds after the first question.
    std::string TryGetPrice(const std::string& id) const override;

private:
    mutable std::optional<double> askedAt;
    Engine::OwnRoutine buying;
};
