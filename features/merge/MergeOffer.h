#pragma once

#include "base/Lifetime.h"
#include "features/merge/MergeBoard.h"
#include "features/merge/MergeEvent.h"

namespace Dodi {

/// Offer of energy and coins for real money, during a merge event: a button at home, and a window that opens by itself
/// once.
class MergeOfferFeatureSubController {
public:
    MergeOfferFeatureSubController(MainManager& game, MergeFeatureController& feature, MergeStateSwitcher& board);

    /// Returns the current offer. Null if there is none, or if the player has bought it.
    const MergeGame::OfferInfo* State() const;
    /// Begins or ends an offer when it is time, and updates its button.
    void CheckState();
    /// Shows the window once for each offer. Called when the player comes to the board.
    void Propose();
    /// Pays out a purchased offer, even if it has ended since.
    void Pay(const MergeGame::OfferInfo& offer);
    void MarkPurchased();
    void Close() { button.Close(); }

private:
    void Renew(EventInstance& event) const;
    void ShowWindow();
    void TryBuy();

    MainManager& game;
    MergeFeatureController& feature;
    MergeStateSwitcher& board;
    EventButton button;
    Base::Connection buying;
    Base::Lifetime lifetime; // windows may outlive this object
};

} // namespace Dodi
