#pragma once

#include "app/features/ControllerConfig.h"
#include "app/features/FeatureAssets.h"
#include "base/Lifetime.h"
#include "engine/app/Completion.h"
#include "engine/time/OwnRoutine.h"

namespace Dodi {

class FeaturesManager;

/// Command of a feature in the developers' panel.
struct DeveloperCommand {
    std::string Text;
    std::function<void()> Do;
};

/// Runs a feature, such as an event, a competition or an offer: decides whether it is enabled for this player,
/// downloads and loads its assets, and activates it after the features that it depends on. Derived classes add what is
/// particular to a feature, and implement the interfaces of Hooks.h for the moments of the game that concern it.
class FeatureController {
public:
    /// `className` is the name of the controller's class, by which configs refer to it.
    FeatureController(std::string_view className, const ControllerConfig& config);
    FeatureController(const FeatureController&) = delete;
    virtual ~FeatureController();

    const std::string& FeatureName() const { return name; }
    bool Activated() const { return isActive; }

    bool IsNeedActivateOnStartup() const { return config.IsNeedToBeActivatedOnStartup; }
    /// Returns true if the config enables the feature for this kind of device.
    bool IsEnabled() const;
    /// Slow: checks the downloaded files.
    bool IsEnabledAndDownloaded() const { return IsEnabled() && !IsNeedDownload(); }
    /// Returns true if the player has reached the level of the trigger.
    bool HasReached(const TriggerData& trigger) const;
    /// Returns true if the player has reached the level from which the feature runs.
    bool IsAvailableByLevel() const { return HasReached(config.StartEventTriggerData); }
    /// Like IsAvailableByLevel(), but also true if a developer has started the feature.
    bool MayRun() const { return IsAvailableByLevel() || CheatActivated(); }
    int FirstLevel() const { return config.StartEventTriggerData.Match3LevelIndex; }

    // --- for developers, and never on in a build for players

    /// Returns true if a developer has started the feature: it then runs at any level and on any day.
    bool CheatActivated() const;
    void SetCheatActivated(bool isOn) const;
    /// Starts the feature now, as if the player had just entered the home screen.
    virtual void ForceStart();
    /// Returns further commands for the developers' panel.
    virtual std::vector<DeveloperCommand> DeveloperCommands() { return {}; }

    /// Downloads missing packages, if the player has reached the level for it. Returns true if a download has begun,
    /// and also if packages are still missing after a successful one: it is not repeated, only a warning is logged.
    bool TryDownload();
    /// Activates the feature if it is enabled and downloaded. Calls `done` when the feature is active or has failed;
    /// without `isNeedAwaitCallback` as soon as the activation begins.
    void TryActivate(Engine::Completion<> done, bool isNeedAwaitCallback = true);
    void TryDeactivate(Engine::Completion<> done, bool isForced);

protected:
    using Outcome = Engine::Completion<bool>;

    /// Registers the feature's assets. Calls `done` with false if the feature can't run now.
    virtual void Activate(Outcome done) = 0;
    /// Ends the feature. May call `done` with false to stay active, but not if `isForced`.
    virtual void Deactivate(Outcome done, bool isForced) = 0;

    /// Key of the preference that CheatActivated() reads.
    virtual std::string CheatKey() const { return "cheatActivated_" + name; }

    FeaturesManager& Manager() const { return *manager; }
    FeatureAssets Assets{name};

private:
    friend class FeaturesManager;

    bool IsNeedDownload() const;
    Engine::Routine ActivateAfterOthers();
    void EndActivation(bool isNowActive);
    void SetActive(bool isNowActive);

    const std::string name;
    const ControllerConfig& config;
    FeaturesManager* manager = nullptr;
    bool isActive = false, isActivating = false, isDownloading = false, hasDownloaded = false;
    ControllerConfig::SoundList sounds;        // can be played while the feature is active
    std::vector<Engine::Completion<>> waiting; // callbacks of the running activation
    Engine::OwnRoutine activating;
    Base::Lifetime lifetime; // of the callback for downloads
};

} // namespace Dodi
