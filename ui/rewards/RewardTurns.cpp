/*
 * Shows rewards one request after another. RewardsWindow::Open() adds a request to a queue that
 * lives on the object of the UiManager, ShowFirst() opens the window for the front one, and when
 * that closes, Finish() removes it and starts the next. The front request stays queued while it is
 * shown, so HiddenCoins() and HasPendingReward() include it.
 */
#include "app/economy/Currencies.h"
#include "engine/app/Log.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardsWindow.h"

#include <algorithm>
#include <deque>

namespace Dodi {

/// Queue of the calls of RewardsWindow::Open(). The rewards of the first request are on the screen.
struct RewardTurns final : Engine::Component {
    struct Request {
        UiManager* ui;
        Currencies* currencies;
        PaidRewards paid;
        std::function<void()> done;
    };
    // Adding to the end of a deque leaves references to its elements valid, so Open() may be
    // called while the front request is in use.
    std::deque<Request> requests;

    /// Returns the coins that have been paid, but must not be seen in the counters yet.
    int HiddenCoins() const {
        int coins = 0;
        for (const Request& request : requests)
            for (const RewardInfo& reward : request.paid.rewards)
                if (reward.IsHardCurrency() && !request.paid.isPaidLater && !request.paid.areCoinsCounted)
                    coins += reward.Amount;
        return coins;
    }

    void ShowFirst() {
        const auto play = [this](RewardsWindow* window) {
            if (requests.empty()) return;
            const Request& request = requests.front();
            // With a balance of 500 and requests of 30 and 20 coins in the queue, the counter
            // begins at 450.
            if (window)
                window->Play(request.paid, std::max(request.currencies->GetHardCurrency() - HiddenCoins(), 0));
            else if (request.paid.onTaken)
                request.paid.onTaken();
        };
        // Holds a Ref instead of a plain pointer, because this component may be gone when the
        // window closes.
        const auto closed = [turns = Engine::Ref(this)] {
            if (turns) turns->Finish();
        };
        const Request& request = requests.front();
        request.ui->Popups->Show<RewardsWindow>(request.paid.window, ShowingQueueType::EndOfQueue, play, closed);
    }

    void Finish() {
        if (requests.empty()) return;
        const Request request = std::move(requests.front());
        requests.pop_front();
        // Decided before `done` runs, because that may call Open() again. If the queue is empty
        // now, Open() shows the new request itself, and showing it here as well would open it
        // twice.
        const bool isNextWaiting = !requests.empty();
        // The counters are told only after the last request. Earlier, they would include coins
        // that still wait for their turn.
        if (!request.paid.hasMore && !isNextWaiting) request.currencies->NotifyCurrenciesUpdated();
        if (request.done) Engine::Guarded("the callback of a taken reward", request.done);
        if (isNextWaiting) ShowFirst();
    }
};

/// Returns false if no reward has a picture: the window would be empty.
static bool HasPicture(const PaidRewards& paid) {
    // An own picture counts by its address alone; it is not loaded here.
    return std::ranges::any_of(paid.pictures, [](auto& address) { return !address.empty(); }) ||
           !WithPictures(paid.rewards).empty();
}

bool RewardsWindow::HasPendingReward(const UiManager& ui, std::string_view type) {
    const auto* turns = ui.Object().Get<RewardTurns>();
    return turns && std::ranges::any_of(turns->requests, [type](const auto& request) {
               return !request.paid.isPaidLater && std::ranges::count(request.paid.rewards, type, &RewardInfo::Type);
           });
}

void RewardsWindow::Open(UiManager& ui, Currencies& currencies, PaidRewards rewards, std::function<void()> done) {
    if (!HasPicture(rewards) && !rewards.showsWithoutRewards) {
        // Both callbacks run at once, so the caller can go on as it does after a window.
        if (rewards.onTaken) rewards.onTaken();
        if (done) done();
        return;
    }
    auto& requests = ui.Object().GetOrAdd<RewardTurns>().requests;
    requests.push_back({&ui, &currencies, std::move(rewards), std::move(done)});
    // With more than one request a window is already under way, and Finish() gets to the new one
    // later.
    if (requests.size() == 1) ui.Object().Get<RewardTurns>()->ShowFirst();
}

} // namespace Dodi
