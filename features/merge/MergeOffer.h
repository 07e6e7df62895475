#pragma once

#include "base/Lifetime.h"
#include "features/merge/MergeBoard.h"
#include "features/merge/MergeEvent.h"

namespace Dodi {

/// Energy and coins for real money, for a while of a merge event: with a button at home, and a window that proposes it
/// once.
class MergeOfferFeatureSubController {
public:
    MergeOfferFeatureSubController(MainManager& game, MergeFeatureController& feature, MergeStateSwitcher& board);

    /// Null when there is none, or the player has bought it.
    const MergeGame::OfferInfo* State() const;
    /// An offer ends, or another one begins; the button comes and goes with it.
    void CheckState();
    /// When the player comes to the board.
    void Propose();
    /// Was paid for, perhaps long ago.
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
    Base::Lifetime lifetime; // windows may outlive this
};

} // namespace Dodi
