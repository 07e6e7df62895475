#pragma once

#include "app/downloads/AssetDownloads.h"
#include "app/features/FeatureController.h"
#include "app/features/FeatureHandlersProxy.h"

#include <set>

namespace Dodi {

class IMatch3LevelProvider {
public:
    virtual ~IMatch3LevelProvider() = default;
    /// The level of the main branch that is to be played next; 1 at the beginning.
    virtual int CurrentMatch3LevelIndex() const = 0;
};

/// Has the controllers of all features. Whatever happens in the game reaches them from here: each tells by the
/// interfaces it has what it wants to hear of.
class FeaturesManager {
public:
    FeaturesManager(const IMatch3LevelProvider& levels, IAssetDownloads& downloads, bool isHighQualityActive)
        : Levels(levels), Downloads(downloads), IsHighQualityActive(isHighQualityActive) {}
    FeaturesManager(const FeaturesManager&) = delete;

    const IMatch3LevelProvider& Levels;
    IAssetDownloads& Downloads;
    bool IsHighQualityActive;
    /// Who is told like a feature that is on.
    FeatureHandlersProxy Others;

    template <class T, class... Args>
    T& AddFeature(Args&&... args) {
        auto feature = std::make_unique<T>(std::forward<Args>(args)...);
        T& added = *feature;
        added.manager = this;
        features.push_back(std::move(feature));
        return added;
    }
    /// It is its owner's from now on. Not while others are being switched on or told something.
    std::unique_ptr<FeatureController> RemoveFeature(const FeatureController& feature);
    const std::vector<std::unique_ptr<FeatureController>>& Features() const { return features; }

    /// Answers whether any download has begun.
    bool TryDownload();
    /// Something is still to come.
    bool IsDownloading() const;
    /// Of all; answers when the last one has. Those that the player sees first when he comes home are on first. Without
    /// waiting each answers as soon as it begins, and one that needs it finds nobody to wait for.
    void TryActivate(std::function<void()> done, bool isNeedAwaitCallback = true);
    /// Those that cannot wait until the player has played.
    void TryActivateOnStartup(std::function<void()> done);
    void TryDeactivate(std::function<void()> done, bool isForced = false);

    // One feature that fails does not keep the others from hearing.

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
    /// Whether they are on or not.
    template <class T>
    std::vector<T*> GetFeatures() const {
        std::vector<T*> all;
        for (auto& feature : features)
            if (auto* found = dynamic_cast<T*>(feature.get())) all.push_back(found);
        return all;
    }
    /// The first, or null.
    template <class T>
    T* FindFeature() const {
        for (auto& feature : features)
            if (auto* found = dynamic_cast<T*>(feature.get())) return found;
        return nullptr;
    }

private:
    friend class FeatureController;

    enum class Dependencies { Ready, Coming, Missing };
    Dependencies LookFor(const FeatureController& feature) const;
    bool DependsOn(const FeatureController& feature, const FeatureController& other,
                   std::set<const FeatureController*>& seen) const;

    void Activate(const std::vector<FeatureController*>& chosen, std::function<void()> done, bool isNeedAwaitCallback);
    void Guarded(const FeatureController& feature, const std::function<void()>& call) const;

    template <class Hook>
    void Foreach(bool (FeatureController::*isMeant)() const, const std::function<void(Hook&)>& callback) {
        for (auto& feature : features)
            if (auto* hook = dynamic_cast<Hook*>(feature.get()); hook && (feature.get()->*isMeant)())
                Guarded(*feature, [&] { callback(*hook); });
        Others.Foreach<Hook>([&](Hook& other) {
            Engine::Guarded("somebody who hears of the game like a feature", [&] { callback(other); });
        });
    }

    /// In the pass that is under way. Stands before the features: as they are destroyed they take themselves out of it.
    std::set<const FeatureController*> toBeActivated;
    std::vector<std::unique_ptr<FeatureController>> features;
};

} // namespace Dodi
