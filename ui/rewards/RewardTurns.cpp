#include "app/economy/Currencies.h"
#include "engine/app/Log.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardsWindow.h"

#include <algorithm>
#include <deque>

namespace Dodi {

/// Queue of the calls of RewardsWindow::Open(). The rewards of the first one are on the screen.
struct RewardTurns final : Engine::Component {
    struct Turn {
        UiManager* ui;
        Currencies* currencies;
        PaidRewards paid;
        std::function<void()> done;
    };
    std::deque<Turn> turns;

    /// Returns the coins that have been paid, but must not be seen in the counters yet.
    int HiddenCoins() const {
        int coins = 0;
        for (const Turn& turn : turns)
            for (const RewardInfo& reward : turn.paid.rewards)
                if (reward.IsHardCurrency() && !turn.paid.isPaidLater) coins += reward.Amount;
        return coins;
    }

    void ShowFirst() {
        const auto play = [this](RewardsWindow* window) {
            if (turns.empty()) return;
            const Turn& shown = turns.front();
            if (window)
                window->Play(shown.paid, std::max(shown.currencies->GetHardCurrency() - HiddenCoins(), 0));
            else if (shown.paid.taken)
                shown.paid.taken();
        };
        const auto closed = [self = Engine::Ref(this)] {
            if (self) self->Finish();
        };
        const Turn& turn = turns.front();
        turn.ui->Popups->Show<RewardsWindow>(turn.paid.window, ShowingQueueType::EndOfQueue, play, closed);
    }

    void Finish() {
        if (turns.empty()) return;
        const Turn turn = std::move(turns.front());
        turns.pop_front();
        const bool isNextWaiting = !turns.empty();
        if (!turn.paid.hasMore && !isNextWaiting) turn.currencies->NotifyCurrenciesUpdated();
        if (turn.done) Engine::Guarded("the callback of a taken reward", turn.done);
        if (isNextWaiting) ShowFirst();
    }
};

/// Returns false if no reward has a picture: the window would be empty.
static bool HasPicture(const PaidRewards& paid) {
    return std::ranges::any_of(paid.pictures, [](auto& own) { return !own.empty(); }) ||
           !WithPictures(paid.rewards).empty();
}

bool RewardsWindow::IsToCome(const UiManager& ui, std::string_view type) {
    const auto* waiting = ui.Object().Get<RewardTurns>();
    return waiting && std::ranges::any_of(waiting->turns, [type](const auto& turn) {
               return !turn.paid.isPaidLater && std::ranges::count(turn.paid.rewards, type, &RewardInfo::Type);
           });
}

void RewardsWindow::Open(UiManager& ui, Currencies& currencies, PaidRewards rewards, std::function<void()> done) {
    if (!HasPicture(rewards) && !rewards.hasOtherNews) {
        if (rewards.taken) rewards.taken();
        if (done) done();
        return;
    }
    auto& turns = ui.Object().GetOrAdd<RewardTurns>().turns;
    turns.push_back({&ui, &currencies, std::move(rewards), std::move(done)});
    if (turns.size() == 1) ui.Object().Get<RewardTurns>()->ShowFirst();
}

} // namespace Dodi
