#pragma once

#include "app/downloads/AssetDownloads.h"
#include "app/features/FeatureController.h"
#include "app/features/FeatureHandlersProxy.h"

#include <set>
#include <type_traits>

namespace Dodi {

class IAdditionalMovesAfterHandler;
class IAdditionalMovesBeforeHandler;

class IMatch3LevelProvider {
public:
    virtual ~IMatch3LevelProvider() = default;
    /// The level of the main branch that is to be played next; 1 at the beginning.
    virtual int CurrentMatch3LevelIndex() const = 0;
};

/// Owns the controllers of all features, and calls them at the moments of the game: those that implement the interface
/// of that moment (see Hooks.h).
class FeaturesManager {
public:
    FeaturesManager(const IMatch3LevelProvider& levels, IAssetDownloads& downloads, bool isHighQualityActive)
        : Levels(levels), Downloads(downloads), IsHighQualityActive(isHighQualityActive) {}
    FeaturesManager(const FeaturesManager&) = delete;

    const IMatch3LevelProvider& Levels;
    IAssetDownloads& Downloads;
    bool IsHighQualityActive;
    /// Objects that are called like active features.
    FeatureHandlersProxy Listeners;

    template <class T, class... Args>
    T& AddFeature(Args&&... args) {
        static_assert(!std::is_base_of_v<IAdditionalMovesBeforeHandler, T> ||
                          !std::is_base_of_v<IAdditionalMovesAfterHandler, T>,
                      "GetAdditionalMoves() would serve both interfaces, and give the moves twice");
        auto feature = std::make_unique<T>(std::forward<Args>(args)...);
        T& added = *feature;
        added.manager = this;
        features.push_back(std::move(feature));
        return added;
    }
    /// Returns the feature to the caller, or null if it isn't known. Must not be called while features are being
    /// activated or called.
    std::unique_ptr<FeatureController> RemoveFeature(const FeatureController& feature);
    /// Destroys all features. Called at the end of the game, while everything that they use still exists.
    void RemoveFeatures();
    const std::vector<std::unique_ptr<FeatureController>>& Features() const { return features; }

    /// Starts all downloads that are due. Returns true if any has begun.
    bool TryDownload();
    /// Returns true while any download is running.
    bool IsDownloading() const;
    /// Activates all features, in the order of their turns at home (see IEnterMetaShowChainHandler), and calls `done`
    /// after the last. If `isNeedAwaitCallback` is false, `done` doesn't wait until they are active, and features that
    /// depend on one that isn't active yet fail.
    void TryActivate(std::function<void()> done, bool isNeedAwaitCallback = true);
    /// Activates only the features that are needed at the start (IsNeedToBeActivatedOnStartup).
    void TryActivateOnStartup(std::function<void()> done);
    void TryDeactivate(std::function<void()> done, bool isForced = false);

    // Call `callback` for all features that have this interface, and for `Listeners`. An exception in one of them is
    // logged, and the others are still called.

    template <class Hook>
    void ForeachActiveFeatures(const std::function<void(Hook&)>& callback) {
        Foreach(&FeatureController::Activated, callback);
    }
    template <class Hook>
    void ForeachEnabledFeature(const std::function<void(Hook&)>& callback) {
        Foreach(&FeatureController::IsEnabled, callback);
    }
    template <class Hook>
    void ForeachReadyFeature(const std::function<void(Hook&)>& callback) {
        Foreach(&FeatureController::IsEnabledAndDownloaded, callback);
    }
    template <class Hook>
    std::vector<Hook*> GetActiveFeatures() const {
        std::vector<Hook*> active;
        for (auto& feature : features)
            if (auto* hook = dynamic_cast<Hook*>(feature.get()); hook && feature->Activated()) active.push_back(hook);
        return active;
    }
    /// Returns all features of a type, also those that are not active.
    template <class T>
    std::vector<T*> GetFeatures() const {
        std::vector<T*> result;
        for (auto& feature : features)
            if (auto* found = dynamic_cast<T*>(feature.get())) result.push_back(found);
        return result;
    }
    /// Returns the first feature of a type, active or not, or null.
    template <class T>
    T* FindFeature() const {
        for (auto& feature : features)
            if (auto* found = dynamic_cast<T*>(feature.get())) return found;
        return nullptr;
    }

private:
    friend class FeatureController;

    enum class Dependencies { Ready, Activating, Missing };
    Dependencies CheckDependencies(const FeatureController& feature) const;
    bool DependsOn(const FeatureController& feature, const FeatureController& other,
                   std::set<const FeatureController*>& visited) const;

    void Activate(const std::vector<FeatureController*>& chosen, std::function<void()> done, bool isNeedAwaitCallback);
    void Guarded(const FeatureController& feature, const std::function<void()>& callback) const;

    template <class Hook>
    void Foreach(bool (FeatureController::*isIncluded)() const, const std::function<void(Hook&)>& callback) {
        for (auto& feature : features)
            if (auto* hook = dynamic_cast<Hook*>(feature.get()); hook && (feature.get()->*isIncluded)())
                Guarded(*feature, [&] { callback(*hook); });
        Listeners.Foreach<Hook>([&](Hook& other) {
            Engine::Guarded("a listener registered in FeaturesManager::Listeners", [&] { callback(other); });
        });
    }

    /// Features that are being activated. Must be declared before `features`: when these are destroyed, they remove
    /// themselves from this set.
    std::set<const FeatureController*> toBeActivated;
    std::vector<std::unique_ptr<FeatureController>> features;
};

} // namespace Dodi
