#include "meta/home/UnlockSequence.h"

#include "app/features/FeaturesManager.h"
#include "app/features/Unlockable.h"
#include "engine/app/Log.h"

#include <algorithm>

namespace Dodi {

/// Returns all features that can be locked, those with the lowest levels first.
static std::vector<IUnlockable*> Unlockables(const FeaturesManager& features) {
    std::vector<IUnlockable*> unlockables;
    for (auto* feature : features.GetActiveFeatures<IUnlockableHandler>())
        unlockables.push_back(&feature->Unlockable());
    std::ranges::stable_sort(unlockables, {}, &IUnlockable::GetPriority);
    return unlockables;
}

void AnnounceFeatures(const FeaturesManager& features) {
    for (auto* feature : features.GetActiveFeatures<IUnlockableHandler>())
        Engine::Guarded("RefreshWidget() of a feature", [feature] { feature->RefreshWidget(); });
    auto lockable = Unlockables(features);
    for (auto* feature : lockable)
        Engine::Guarded("Refresh() of a lockable feature", [feature] { feature->Refresh(); });
    std::erase_if(lockable, [](auto* feature) { return !feature->IsCanBeLocked(); });
    bool isNextAllowed = std::ranges::none_of(
        lockable, [](auto* feature) { return !feature->IsCanBeLockedOutOfSequence() && feature->IsUnlocking(); });
    for (auto* feature : lockable)
        if (feature->IsCanBeLockedOutOfSequence() || std::exchange(isNextAllowed, false))
            Engine::Guarded("Announce() of a lockable feature", [feature] { feature->Announce(); });
}

void RefreshAnnounced(const FeaturesManager& features) {
    for (auto* feature : features.GetActiveFeatures<IUnlockableHandler>())
        Engine::Guarded("the update of an announced feature", [feature] {
            // the button of a feature that can be unlocked waits for its animation
            const IUnlockable& lock = feature->Unlockable();
            if (lock.IsUnlocking() && lock.IsCanBeLocked()) feature->RefreshWidget();
        });
}

Engine::Routine UnlockFeatures(const FeaturesManager& features) {
    auto unlockables = Unlockables(features);
    std::ranges::reverse(unlockables);
    const auto running = std::make_shared<int>(0);
    for (auto* feature : unlockables) {
        const int runningBefore = (*running)++;
        Engine::Guarded("PlayUnlockAnimation() of a feature",
                        [&] { feature->PlayUnlockAnimation(Engine::Completion<>([running] { --*running; })); });
        if (*running > runningBefore) co_await Engine::Seconds(0.3);
    }
    co_await Engine::Until([running] { return *running == 0; });
}

} // namespace Dodi
