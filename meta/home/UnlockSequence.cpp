/*
 * Shows, refreshes and opens the locks of features at home. Each function collects the active
 * features with a lock anew and keeps nothing between calls. Announcing goes from the lowest
 * priority upwards, unlocking from the highest downwards. UnlockFeatures() holds plain pointers to
 * the locks while it waits, so the features must outlive the routine.
 */
#include "meta/home/UnlockSequence.h"

#include "app/features/FeaturesManager.h"
#include "app/features/Unlockable.h"
#include "engine/app/Log.h"

#include <algorithm>

namespace Dodi {

/// Returns the locks of all features, open or not. Those for the lowest levels come first.
static std::vector<IUnlockable*> LocksOf(const FeaturesManager& features) {
    std::vector<IUnlockable*> locks;
    for (auto* feature : features.GetActiveFeatures<IUnlockableHandler>()) locks.push_back(&feature->Unlockable());
    // Locks of equal priority stay in the order of their features.
    std::ranges::stable_sort(locks, {}, &IUnlockable::GetPriority);
    return locks;
}

void AnnounceFeatures(const FeaturesManager& features) {
    for (auto* feature : features.GetActiveFeatures<IUnlockableHandler>())
        Engine::Guarded("RefreshWidget() of a feature", [feature] { feature->RefreshWidget(); });
    auto locks = LocksOf(features);
    for (auto* lock : locks) Engine::Guarded("Refresh() of a lockable feature", [lock] { lock->Refresh(); });
    // Refresh() has run by now, so this filter goes by the state after it.
    std::erase_if(locks, [](auto* lock) { return !lock->IsCanBeLocked(); });
    // With sequential locks of priority 5, 8 and 12, only 5 is announced, and none of them while
    // one is unlocking.
    bool isNextAllowed = std::ranges::none_of(
        locks, [](auto* lock) { return !lock->IsCanBeLockedOutOfSequence() && lock->IsUnlocking(); });
    for (auto* lock : locks) {
        if (!lock->IsCanBeLockedOutOfSequence()) {
            if (!isNextAllowed) continue;
            isNextAllowed = false; // one at a time
        }
        Engine::Guarded("Announce() of a lockable feature", [lock] { lock->Announce(); });
    }
}

void RefreshAnnounced(const FeaturesManager& features) {
    for (auto* feature : features.GetActiveFeatures<IUnlockableHandler>())
        Engine::Guarded("the update of an announced feature", [feature] {
            // If the lock should open now, the button stays as it is until PlayUnlockAnimation().
            const IUnlockable& lock = feature->Unlockable();
            if (lock.IsUnlocking() && lock.IsCanBeLocked()) feature->RefreshWidget();
        });
}

Engine::Routine UnlockFeatures(const FeaturesManager& features) {
    auto locks = LocksOf(features);
    std::ranges::reverse(locks);
    // Shared with the completions, which may be called when this routine is gone.
    const auto running = std::make_shared<int>(0);
    for (auto* lock : locks) {
        const int runningBefore = (*running)++;
        Engine::Guarded("PlayUnlockAnimation() of a feature",
                        [&] { lock->PlayUnlockAnimation(Engine::Completion<>([running] { --*running; })); });
        // An animation that completes at once has already brought the count back, say from 3 to 2,
        // and gets no pause.
        if (*running > runningBefore) co_await Engine::Seconds(0.3);
    }
    co_await Engine::Until([running] { return *running == 0; });
}

} // namespace Dodi
