/*
 * Keeps the list of features, and runs downloads, activation and deactivation over it. Activate()
 * marks its features as pending before it starts them, and the mark goes when a feature's
 * completion is called. A feature with dependencies asks CheckDependencies() once per frame, which
 * reads these marks to tell whether waiting is still worthwhile. A shared counter calls the
 * caller's `done` after the last feature.
 */
#include "app/features/FeaturesManager.h"

#include "app/features/Hooks.h"
#include "base/Text.h"
#include "engine/app/Log.h"

#include <algorithm>

namespace Dodi {

void FeaturesManager::Guarded(const FeatureController& feature, const std::function<void()>& callback) const {
    Engine::Guarded("feature", feature.FeatureName(), callback);
}

std::unique_ptr<FeatureController> FeaturesManager::RemoveFeature(const FeatureController& feature) {
    const auto found = std::ranges::find(features, &feature, &std::unique_ptr<FeatureController>::get);
    if (found == features.end()) return nullptr;
    auto removed = std::move(*found);
    features.erase(found);
    toBeActivated.erase(&feature);
    return removed;
}

// The returned pointer is dropped, so each feature is destroyed only after it has left the list.
void FeaturesManager::RemoveFeatures() {
    while (!features.empty()) RemoveFeature(*features.front());
}

bool FeaturesManager::TryDownload() {
    bool hasStarted = false;
    // `|=` doesn't short-circuit, so the remaining features are still asked after one has started.
    for (auto& feature : features) Guarded(*feature, [&] { hasStarted |= feature->TryDownload(); });
    return hasStarted;
}

bool FeaturesManager::IsDownloading() const {
    return std::ranges::any_of(features, [](auto& feature) { return feature->isDownloading; });
}

void FeaturesManager::TryActivate(std::function<void()> done, bool isNeedAwaitCallback) {
    // Highest first. The leading 1 puts features with a turn at home before the others, even at a
    // negative priority: 5, none, -3 becomes 5, -3, none. This reorders `features` itself, so
    // hooks are later called in the same order.
    std::ranges::stable_sort(features, std::greater(), [](auto& feature) {
        const auto* handler = dynamic_cast<const IEnterMetaShowChainHandler*>(feature.get());
        return handler ? std::pair(1, handler->GetPriority()) : std::pair(0, 0);
    });
    std::vector<FeatureController*> controllers;
    for (auto& feature : features) controllers.push_back(feature.get());
    Activate(controllers, std::move(done), isNeedAwaitCallback);
}

void FeaturesManager::TryActivateOnStartup(std::function<void()> done) {
    std::vector<FeatureController*> early;
    for (auto& feature : features)
        if (feature->IsNeedActivateOnStartup()) early.push_back(feature.get());
    Activate(early, std::move(done), true);
}

void FeaturesManager::Activate(const std::vector<FeatureController*>& chosen, std::function<void()> done,
                               bool isNeedAwaitCallback) {
    // All features are marked first, so that each can wait for others that are activated after it.
    toBeActivated.insert(chosen.begin(), chosen.end());
    // The extra one is for this call: `done` can't run before the loop has ended, and it also runs
    // if `chosen` is empty.
    const auto countDown = Engine::AfterAll(chosen.size() + 1, std::move(done));
    for (FeatureController* feature : chosen)
        Guarded(*feature, [&] {
            const auto onFinished = [this, countDown, feature] {
                // Also done after a failure, so that dependent features stop waiting and fail too.
                toBeActivated.erase(feature);
                countDown();
            };
            feature->TryActivate(Engine::Completion<>(onFinished), isNeedAwaitCallback);
        });
    countDown();
}

void FeaturesManager::TryDeactivate(std::function<void()> done, bool isForced) {
    const auto countDown = Engine::AfterAll(features.size() + 1, std::move(done));
    for (auto& feature : features)
        try {
            feature->TryDeactivate(Engine::Completion<>(countDown), isForced);
        } catch (...) {
            Engine::Log::Exception("Catch exception in feature \"" + feature->FeatureName() + '"');
        }
    countDown();
}

// --- dependencies

auto FeaturesManager::CheckDependencies(const FeatureController& feature) const -> Dependencies {
    const auto& names = feature.config.DependenceOnFeaturesNames;
    // The first dependency that isn't active decides. A name that no feature in the list has holds
    // nothing back.
    for (auto& other : features) {
        if (other->Activated() || std::ranges::find(names, other->FeatureName()) == names.end()) continue;
        std::set<const FeatureController*> visited;
        // If A and B need each other, A finds B pending but dependent on A, and fails. B then
        // finds A neither active nor pending, and fails as well.
        if (toBeActivated.contains(other.get()) && !DependsOn(*other, feature, visited))
            return Dependencies::Activating;
        Engine::Log::Warning(Base::Format("[FeaturesManager] Trying to activate {0} and it has dependece on {1} but no "
                                          "one start to activate this dependence!",
                                          feature.FeatureName(), other->FeatureName()));
        return Dependencies::Missing;
    }
    return Dependencies::Ready;
}

/// Returns true if `feature` depends on `other`, directly or through others. Two features that depend on each other
/// would wait forever. `visited` has the features that were checked already.
bool FeaturesManager::DependsOn(const FeatureController& feature, const FeatureController& other,
                                std::set<const FeatureController*>& visited) const {
    if (&feature == &other) return true;
    // Ends the search in circles that don't include `other`, such as B and C needing each other
    // when the question is about A.
    if (!visited.insert(&feature).second) return false;
    const auto& names = feature.config.DependenceOnFeaturesNames;
    return std::ranges::any_of(features, [&](auto& needed) {
        return std::ranges::find(names, needed->FeatureName()) != names.end() && DependsOn(*needed, other, visited);
    });
}

} // namespace Dodi
