/*
 * Opens the event's screen over the board and settles what the player claims there. The board is
 * hidden while the screen is open and comes back when the screen reports that it is hidden. A
 * claim changes the save and pays first, and only then plays its animation, so the prize window at
 * the end shows what the player already owns.
 */
#include "features/merge/MergeEventScreenController.h"

#include "app/economy/Consumables.h"
#include "app/storage/StorageManager.h"
#include "features/merge/MergeEventScreen.h"
#include "features/merge/MergeFeatureController.h"
#include "meta/MainManager.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardsWindow.h"

namespace Dodi {

void MergeEventScreenController::Show() {
    if (!feature.CurrentEvent()) return;
    game.ui.Windows->Show<MergeEventScreen>("MergeEventScreen", [this](MergeEventScreen* screen) {
        // Looked up again, because the outer check says nothing about the moment when this
        // callback runs.
        EventInstance* const event = feature.CurrentEvent();
        if (!screen || !event) return;
        screen->OnClaim = [this, screen](int stage) { Claim(stage, *screen); };
        board.SetShown(false); // must come first: ends all flights
        screen->Show(*event);
        feature.MarkForSaving();
        closed = screen->OnHidden.Subscribe([this] { board.SetShown(true); });
    });
}

void MergeEventScreenController::Claim(int stage, MergeEventScreen& screen) {
    EventInstance* const event = feature.CurrentEvent();
    if (!event) return;
    // Compared with the count after the claim: 4 cards before and 5 after mean that this stage
    // gave one.
    const std::size_t cardCount = event->Save.CollectedCards.size();
    const auto rewards = event->ClaimRewardsStage(stage);
    if (!rewards) return;
    const bool hasNewCard = event->Save.CollectedCards.size() > cardCount;
    if (hasNewCard) game.consumables.Add(ConsumableType::MergeAlbumCard, 1, ExpenseType::Free, "merge_card_reward");
    feature.Pay(*rewards, "MergeEventRewards");
    std::vector<RewardInfo> greatPrize; // for the complete album
    // Without the check for a new card, each later claim with a full album would pay the great
    // prize again.
    if (hasNewCard && !event->NextGivingCard()) greatPrize = {event->Config.CardsCollectionsCompleteReward};
    if (!greatPrize.empty()) feature.Pay(greatPrize, "merge_collections_complete");
    // Name and window are copied, as the event may be gone when the animation ends. The screen is
    // tested for the same reason.
    const auto done = [this, screen = Engine::Ref(&screen), greatPrize, name = event->Config.NameKey,
                       window = event->Config.AlbumCompleteWindow] {
        constexpr float GreatPrizeDelay = 0.3f;
        if (greatPrize.empty() || !screen) return;
        Engine::CallAfter(GreatPrizeDelay, *screen, [=, this] {
            RewardsWindow::Open(
                game,
                {.titleTerm = name, .rewards = greatPrize, .from = screen->Object().Position(), .window = window});
        });
    };
    screen.PlayClaim(stage, *rewards, hasNewCard, done);
}

} // namespace Dodi
